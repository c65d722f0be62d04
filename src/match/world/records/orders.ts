import type { Unit } from '../entity';
import type { MoveType } from '../units';
import type { Point } from './geometry';

/** A route: the world points still ahead, in driving order, with the search's notes on it. */
export interface Path extends Array<Point> {
  /** Search steps it cost, charged to the frame's budget; absent counts as 0. */
  iters?: number;
  /** The path ends short of its goal: it is the beginning of the best route found so far. */
  partial?: boolean;
  /** The search ran out of steps with tiles still open. */
  capped?: boolean;
}

/** 0 a player's order, 1 a computer's or an attack, 2 repaths and patrol legs; lower numbers go first. */
export type PathPriority = 0 | 1 | 2;

/** One search waiting in the path queue. */
export interface PathRequest {
  /** The unit that needs the path, by id: it may be purged before the search begins. */
  unitId: number;
  /** The goal tile. */
  gx: number;
  gy: number;
  moveType: MoveType;
  priority: PathPriority;
  callback: PathCallback | null;
  /** The unit's request number when this was queued or last renewed. */
  reqId: number;
  /** The path is wanted tile centre by tile centre, without smoothing. */
  raw: boolean;
}

/** What the queue calls with its answer; an empty path means that there is no way. */
export type PathCallback = (unit: Unit, path: Path) => void;

/** A Shift-queued leg that goes to a point. */
interface MoveLeg extends Point {
  type: 'move';
  /** Drawn as an attack: the walk to a remembered building that is gone. */
  atk?: boolean;
}

/** A Shift-queued leg that attacks an entity. */
interface AttackLeg {
  type: 'attack';
  targetId: number;
}

export type WaypointLeg = MoveLeg | AttackLeg;

/** A place in a formation: px to the right of the leg and behind it. */
export interface FormationOffset {
  r: number;
  b: number;
}

interface LaunchOrderBase {
  /** The aircraft counts as ordered by its player once it is airborne. */
  playerOrder?: boolean;
}

/** The order that a parked aircraft flies once it is airborne. */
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
        /** The base whose Air Operation sent it. */
        op?: number;
      }
    | { kind: 'carpet'; cx: number; cy: number; ang: number }
  );

/** What an airborne jet's mission ends in: a patrol, or the circling of its base's Air Operation point. */
export type AirMission = { patrolTo: Point; from: Point; op?: undefined } | { op: number; patrolTo?: undefined };

/** One point of an aircraft's way over the airfield, local to the base. */
export interface GroundPathPoint extends Point {
  /** Speed at this point, px/s. */
  v: number;
  /** The leg that starts here is the accelerating part of a take-off. */
  acc?: boolean;
}

/** A carpet run being flown. */
export interface CarpetRun {
  /** The run's centre, world px, and its heading in radians. */
  cx: number;
  cy: number;
  ang: number;
  /** The next bomb to fall, from 0. */
  next: number;
  /** 0 on the way to the run's start, 1 on the run itself; a guest doesn't know. */
  leg?: 0 | 1;
}

/** A shot of a staggered volley that is still to be fired. */
export interface DelayedRound {
  /** Game time at which it is due. */
  at: number;
  fn: () => void;
}

/** Why an order is refused, in the short words that cross the wire. */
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
  /** For a player at another machine, which words the message itself. */
  code?: RefusalCode;
  /** The details for that message, named as they cross the wire. */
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
