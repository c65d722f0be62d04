import type { Point } from './geometry';
import type { WaypointLeg } from './orders';

/** What a transport carries or fetches: infantry or vehicles, never both. */
export type CargoType = 'infantry' | 'vehicle';

/** What a unit has been told to do. Its `state` says what it is doing right now. */
export class UnitOrder {
  /** Set by most orders of a player: until the order is done, the unit doesn't turn aside for enemies that it sees. */
  playerOrder = false;
  /** The unit leaves a fight, or is on its way to board something or to its passengers: it doesn't even fight back. */
  pressesOn = false;

  // Every step reads these three fields of every unit, so they lie side by side in memory.
  /** The queued legs of the unit's route, without the one that it is on. */
  waypoints: WaypointLeg[] | null = null;
  /** The position that the unit holds. */
  holdPos: Point | null = null;
  /** The units that a transport fetches. */
  loadTargets: number[] | null = null;

  // The tile that the unit moves to.
  pathGoalX: number | null = null;
  pathGoalY: number | null = null;

  // The ordered target, and where it was last seen. If it flees too far from there, the unit gives it up.
  orderedTargetId: number | null = null;
  orderTX: number | null = null;
  orderTY: number | null = null;
  /** Where the unit's way to the target was blocked, and since when, in game time. */
  blocked: (Point & { since: number }) | null = null;

  // The point on the ground that the unit fires at, and its patrol: toward `patrolB` while `patrolDir` is 1.
  attackGroundX: number | null = null;
  attackGroundY: number | null = null;
  /** Whether the unit has fired at that point. That is enough for it to go on to its next leg. */
  hasShelled = false;
  patrolA: Point | null = null;
  patrolB: Point | null = null;
  patrolDir: 1 | -1 = 1;
  /** The end of the patrol to which no way was found: the same object as `patrolA` or `patrolB`. */
  patrolNoPath: Point | null = null;
  /** The end of the patrol to which a stuck unit has requested another path. */
  patrolStuckLeg: Point | null = null;

  // The bunker or transport that the unit is to enter, and what a transport is to fetch.
  garrisonTarget: number | null = null;
  loadType: CargoType | null = null;
  /** The transport that the unit waits for at `holdPos`. */
  waitsFor: number | null = null;
}
