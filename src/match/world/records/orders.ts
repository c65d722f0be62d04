import type { Unit } from '../entity';
import type { MoveType } from '../units';
import type { Point } from './geometry';

/** A route: world points in the order of travel. The path search adds the fields below. */
export interface Path extends Array<Point> {
  /** The number of steps that the search took. They count toward the frame's limit; absent means 0. */
  iters?: number;
  /** The path ends short of its goal: it is the beginning of the best route found so far. */
  partial?: boolean;
  /** The search reached its step limit before it had looked at every tile within reach. */
  capped?: boolean;
}

/** 0: moves of a group, 1: other moves and new attacks, 2: the rest, such as chases. Lower numbers go first. */
export type PathPriority = 0 | 1 | 2;

/** One search waiting in the path queue. */
export interface PathRequest {
  /** The id of the unit that needs the path. The unit may be gone before the search begins. */
  unitId: number;
  /** The goal tile. */
  gx: number;
  gy: number;
  moveType: MoveType;
  priority: PathPriority;
  callback: PathCallback | null;
  /** The unit's `pathReqId` when it made this request. Once the two differ, the request is out of date. */
  reqId: number;
  /** The path isn't smoothed: it has a point for every tile. */
  raw: boolean;
}

/** Receives the path that was found. It is empty if there is no way, or if the unit is already at the goal. */
export type PathCallback = (unit: Unit, path: Path) => void;

/** A leg queued with Shift: the unit moves to a point. */
interface MoveLeg extends Point {
  type: 'move';
  /** The leg is drawn as an attack: the player clicked a remembered building that no longer stands. */
  atk?: boolean;
}

/** A leg queued with Shift: the unit attacks an entity. */
interface AttackLeg {
  type: 'attack';
  targetId: number;
}

export type WaypointLeg = MoveLeg | AttackLeg;

/** An aircraft's place in a formation: px to the right of the leader, and px behind it. */
export interface FormationOffset {
  r: number;
  b: number;
}

interface LaunchOrderBase {
  /** Sets `order.playerOrder` after take-off, except for a patrol. */
  playerOrder?: boolean;
}

/** The order that a parked aircraft carries out after take-off. */
export type LaunchOrder = LaunchOrderBase &
  (
    | { kind: 'move'; x: number; y: number }
    | { kind: 'attack'; id: number }
    | { kind: 'patrol'; x: number; y: number }
    | { kind: 'attackground'; x: number; y: number }
    | {
        kind: 'mission';
        /** 1 to 8 waypoints. */
        wps: Point[];
        /** The route ends in a patrol. */
        patrol: boolean;
        fo: FormationOffset;
        /** The id of the base whose Air Operation sent the aircraft. */
        op?: number;
      }
    | { kind: 'carpet'; cx: number; cy: number; ang: number }
  );

/** How an airborne jet's mission ends: with a patrol, or with circling over its base's Air Operation point. */
export type AirMission = { patrolTo: Point; from: Point; op?: undefined } | { op: number; patrolTo?: undefined };

/** One point of an aircraft's path on the airfield, relative to the base's position. */
export interface GroundPathPoint extends Point {
  /** Speed at this point, px/s. */
  v: number;
  /** From this point to the next, the aircraft accelerates for take-off. */
  acc?: boolean;
}

/** A carpet-bombing run that has begun. */
export interface CarpetRun {
  /** The run's centre, world px, and its heading in radians. */
  cx: number;
  cy: number;
  ang: number;
  /** The index of the next bomb to drop. */
  next: number;
  /** 0 on the way to the run's start, 1 on the run itself; absent on a guest's machine. */
  leg?: 0 | 1;
}

/** A shot of a staggered volley that is still to be fired. */
export interface DelayedRound {
  /** Game time at which it is due. */
  at: number;
  fn: () => void;
}

/** Why an order is refused, as a short code that is sent to guests. */
export type RefusalCode =
  | 'ammo'
  | 'bingo'
  | 'busy'
  | 'cool'
  | 'full'
  | 'max'
  | 'nobase'
  | 'none'
  | 'noroom'
  | 'notake'
  | 'notready'
  | 'nowhere'
  | 'oil'
  | 'partial'
  | 'paused'
  | 'peace'
  | 'place'
  | 'power'
  | 'queue'
  | 'range'
  | 'reload';

/** A message about an order, for the player at this machine. */
export interface Saying {
  text: string;
  color: string;
}

/** Why an order is refused. A refusal with neither a code nor a text isn't shown. */
export interface Refusal extends Partial<Saying> {
  /** For a player at another machine: that machine turns the code into a message. */
  code?: RefusalCode;
  /** The details for that message, with the names that they have on the wire. */
  about?: {
    refusedReason?: string;
    refusedType?: string;
    refusedUnit?: string;
    refusedAmount?: number;
  };
}

/** What became of an order to several units or buildings: those that obey, and the first refusal of the others. */
export interface GroupOutcome<T> {
  taken: T[];
  refusal: Refusal | null;
}
