import type { Entity } from '../../match/world/entity';
import type { SentRecord } from '../../match/world/records/guest-records';
import type { UnitType } from '../../match/world/units';
import type { SentFlights, SentShots } from '../wire/snapshot';

/** Where the host had a unit at the moment of a snapshot. */
export interface Sample {
  /** The snapshot's moment on the host's clock, in ms. */
  ht: number;
  x: number;
  y: number;
  /** The directions of the hull, both turrets and both close-in guns, in radians; 0 for what the unit doesn't have. */
  facing: number;
  turret: number;
  turret2: number;
  gun: number;
  gun2: number;
}

/**
 * The effects of one snapshot. They wait until the guest shows the units as they were at that moment, so that a shot
 * leaves the gun where the gun is drawn.
 */
export interface FxEntry {
  /** The snapshot's moment on the host's clock, and its arrival on this guest's clock, in ms. */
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
  /** When a transport dies: ids of the units aboard, which the record of its death no longer lists. */
  aboard?: readonly number[];
}

/** Production news that isn't announced yet: the types of units that left a queue, and of new units. */
export interface Feedback {
  deq: UnitType[];
  born: UnitType[];
}
