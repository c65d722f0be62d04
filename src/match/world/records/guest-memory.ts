import type { EntityRecord, SentRecord } from './guest-records';

/** What a guest remembers about an entity that its host reports. */
export class GuestNotes {
  /**
   * The host's last record of the entity, and the hit points in this record; both are empty until the first record
   * comes.
   */
  mpSe: SentRecord | null = null;
  mpWireHp: number | undefined = undefined;
  /** The host has reported the entity's death, but the guest doesn't show the death yet. */
  mpDying = false;
  /** How many full snapshots in a row have lacked the entity. */
  mpMissCount = 0;
  /** The number of the last order that this guest's player gave the entity. */
  mpOrder = 0;
  /** Where the entity's corpse comes to rest; undefined until the host has reported the place. */
  mpRestX: number | undefined = undefined;
  mpRestY: number | undefined = undefined;
}

/** What a host has told its guests about an entity. */
export class ToldRecords {
  /**
   * The entity's record for guests in this tick (null if nothing has changed), and its record in the last full tick.
   */
  mpRec: EntityRecord | null = null;
  mpFullRec: EntityRecord | null = null;
  /** The entity's record for enemies, which lacks its plans, and the complete record from which it was made. */
  mpEnRec: EntityRecord | null = null;
  mpEnSrc: EntityRecord | null = null;
  /** A hash of the state that guests were last told. */
  mpToldState = 0;
}
