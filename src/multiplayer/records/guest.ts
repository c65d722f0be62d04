import type { Entity } from '../../match/world/entity';
import type { SentRecord } from '../../match/world/records/guest-records';
import type { UnitType } from '../../match/world/units';
import type { SentFlights, SentShots } from '../wire/snapshot';

/** Where the host had a unit at the moment of a snapshot. */
export interface Sample {
  /** That moment on the host's clock, in ms. */
  ht: number;
  x: number;
  y: number;
  /** Hull, both turrets and both close-in guns, in radians; 0 for what the unit doesn't have. */
  facing: number;
  turret: number;
  turret2: number;
  gun: number;
  gun2: number;
}

/**
 * What is seen and heard of one snapshot. It waits until the picture of the units has reached the snapshot's moment, so
 * that a shot leaves the gun where the gun is drawn.
 */
export interface FxEntry {
  /** That moment on the host's clock, and when the snapshot came on this one's, in ms. */
  ht: number;
  at: number;
  ev: (Hit | Death)[];
  shown: SentFlights & SentShots;
}

interface Hit {
  e: Entity;
  dmg: number;
}

interface Death {
  e: Entity;
  se: SentRecord;
  /** Whom it carried; the record of its death names nobody any more. */
  aboard?: readonly number[];
}

/** What snapshots tell of production, as long as it isn't announced: units that left a queue, and units that are new. */
export interface Feedback {
  deq: UnitType[];
  born: UnitType[];
}
