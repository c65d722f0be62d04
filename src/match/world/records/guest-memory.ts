import type { EntityRecord, SentRecord } from './guest-records';

/** What a guest remembers of something that its host tells it about. */
export class GuestNotes {
  /** The host's last record of the entity, and the hit points in it; absent until one has come. */
  mpSe: SentRecord | null = null;
  mpWireHp: number | undefined = undefined;
  /** The host has reported its death, but the guest doesn't show it yet. */
  mpDying = false;
  mpMissCount = 0;
  /** The number of the last order that this guest's player gave it. */
  mpOrder = 0;
  /** Where its body comes to rest; absent until that has been told. */
  mpRestX: number | undefined = undefined;
  mpRestY: number | undefined = undefined;
}

/** What a host has told its guests of something. */
export class ToldRecords {
  /** Its record for guests in this tick, null if nothing has changed, and its record in the last full tick. */
  mpRec: EntityRecord | null = null;
  mpFullRec: EntityRecord | null = null;
  /** Its record for enemies, and the record for guests from which that was made. */
  mpEnRec: EntityRecord | null = null;
  mpEnSrc: EntityRecord | null = null;
  /** The state that guests were last told, as a number. */
  mpToldState = 0;
}
