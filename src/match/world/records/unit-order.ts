import type { Point } from './geometry';
import type { WaypointLeg } from './orders';

/** What a transport has aboard, or is to take: never both. */
export type CargoType = 'infantry' | 'vehicle';

/** What a unit has been told to do. Its `state` says what it is doing about it. */
export class UnitOrder {
  /** The order came from the player: until it is done, the unit doesn't attack what it meets. */
  playerOrder = false;
  /** The unit leaves a fight, boards or fetches: on the way, it doesn't even fight back. */
  pressesOn = false;

  // Fields that every step reads of every unit, side by side in memory.
  /** The legs that come after this one. */
  waypoints: WaypointLeg[] | null = null;
  /** The place that it holds. */
  holdPos: Point | null = null;
  /** The units that a transport fetches. */
  loadTargets: number[] | null = null;

  // Where it goes, in tiles.
  pathGoalX: number | null = null;
  pathGoalY: number | null = null;

  // The ordered target, and where it was last seen: one that flees too far from there is given up.
  orderedTargetId: number | null = null;
  orderTX: number | null = null;
  orderTY: number | null = null;
  /** Where its way to the target was blocked, and since when, in game time. */
  blocked: (Point & { since: number }) | null = null;

  // The place that it fires at, or patrols to and fro.
  attackGroundX: number | null = null;
  attackGroundY: number | null = null;
  patrolA: Point | null = null;
  patrolB: Point | null = null;
  patrolDir: 1 | -1 = 1;
  /** The end to which no way was found: the same object as `patrolA` or `patrolB`. */
  patrolNoPath: Point | null = null;
  patrolStuckLeg: Point | null = null;

  // What it gets into, and what a transport fetches.
  garrisonTarget: number | null = null;
  loadType: CargoType | null = null;
  /** The transport that it waits for at `holdPos`. */
  waitsFor: number | null = null;
}
