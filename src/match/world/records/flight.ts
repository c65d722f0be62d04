import { NEVER } from '../entity-fields';
import type { Point } from './geometry';
import type { AirMission, CarpetRun, GroundPathPoint, LaunchOrder } from './orders';

type AirLeg = 'taxi' | 'hold' | 'roll' | 'land' | 'taxiIn' | 'stack' | 'final';

/** The state of an aircraft's flight, and of its service at a base. */
export class Flight {
  // Its orders.
  airMission: AirMission | null = null;
  carpetRun: CarpetRun | null = null;
  airLoiter: Point | null = null;
  /** The order that the aircraft carries out after take-off. */
  pendingOrder: LaunchOrder | null = null;
  launchAfterLanding = false;
  /** The aircraft was called home, or stopped while parked: its base's Air Operation doesn't send it out. */
  airOpHold = false;

  // Its way home, its fuel and its repairs.
  /** Seconds of flight left; undefined on aircraft that never have to land. */
  fuel: number | undefined = undefined;
  /** The aircraft flies home on its last fuel and takes no orders. */
  airBingo = false;
  carrierReturn = false;
  returnRetryTimer = 0;
  /** Seconds since the aircraft lost its base; undefined while it has one. */
  airNoBaseT: number | undefined = undefined;
  airfieldRepairTimer = 0;
  /** Seconds for which the repair cross is still shown. */
  airfieldHealing = 0;
  carrierRepairT = 0;

  // Take-off and landing.
  /** The number of the aircraft's parking place: -1 while it takes off or lands, null in the air. */
  deckSlot: number | null = null;
  deckPhase: 'parked' | 'launching' | 'landing' | null = null;
  /** Seconds since the take-off or landing on a carrier began. */
  deckT = 0;
  landSlot: number | null = null;
  /** Where the take-off or landing on a carrier began, px in the ship's own coordinates. */
  launchFrom: Point | null = null;
  landFrom: Point | null = null;
  /** The direction in which the aircraft lands on an Airfield: 1 for east, -1 for west. */
  airDir: 1 | -1 = 1;
  airLeg: AirLeg | null = null;
  airPath: GroundPathPoint[] | null = null;
  /** The progress along `airPath`: 2.5 is halfway from `airPath[2]` to `airPath[3]`. */
  airPathT = 0;
  taxiStart = NEVER;

  // Its attack runs.
  /** The phase of the pass: 0 flies in, 1 flies on past the target, 2 turns back, 3 breaks away before reaching it. */
  airRunPh = 0;
  /** How far the jet has come in this phase: px while it flies past the target, radians while it turns back. */
  airRunD = 0;
  /** The target's id; -1 for a place on the ground. */
  airRunTid = -1;
  /** The side to which the jet breaks away, seen toward the target: 1 for right, -1 for left. */
  airRunAway: 1 | -1 = 1;
  /** How many heat-seeking missiles a Rapier has left; `ammo` counts them together with the long-range ones. */
  a2aS = 0;
  /**
   * The bay that a Rapier last opened: `kind` is S for a short-range missile and L for a long-range one, `t0` is the
   * game time, `sg` the side of the door (-1 is left). For a long-range missile, the doors on both sides open.
   */
  rapBay: { kind: 'S' | 'L'; t0: number; sg: 1 | -1 } | null = null;
  /** An F-6's last two shots: rail and game time of the last one (`i`, `t0`) and of the one before (`pi`, `pt0`). */
  f6Rail: { i: number; t0: number; pi: number; pt0: number } | null = null;
  /** How many shots a rotorcraft has fired. After an even number, the weapon on its left is next. */
  hlShot = 0;
  /** On a guest's machine: the game time at which a Harpoon's empty rack is loaded again. */
  hlEmptyT = 0;
  /** How far a B-120's wings are swept back, from 0 to 1. */
  sbSweep = 1;

  // An early-warning aircraft's station.
  awacsStation: Point | null = null;
  awacsResume = false;
  /** Set while the game itself orders a move, so that the goal doesn't become the station. */
  awacsAuto = false;
}

/**
 * The take-offs and landings at an Airfield or a carrier: which aircraft wait to take off, and which one is taking off
 * or landing now.
 */
export class AirDeck {
  launchQueue: number[] = [];
  /** The point to which the base keeps sending aircraft: its Air Operation. */
  airOp: Point | null = null;
  /** Seconds until the next aircraft may leave its parking place. */
  catCool = 0;
  /** The ids of the aircraft on a carrier's catapult, and of the one that is landing. */
  catId: number | null = null;
  landId: number | null = null;
  lastRollAt = NEVER;
}

/** The drones of a Drone Carrier. */
export class DroneBay {
  /** Ids of the drones that are outside the carrier. */
  droneIds: number[] = [];
  droneSpawnTimer = 0;
  dronesStored = 0;
}
