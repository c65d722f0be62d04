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
  airOpHold = false;

  // Its way home, its fuel and its repairs.
  /** Seconds of flight left; undefined on aircraft that never have to land. */
  fuel: number | undefined = undefined;
  airBingo = false;
  carrierReturn = false;
  returnRetryTimer = 0;
  /** Seconds since the aircraft lost its base; undefined while it has one. */
  airNoBaseT: number | undefined = undefined;
  airfieldRepairTimer = 0;
  airfieldHealing = 0;
  carrierRepairT = 0;

  // Take-off and landing.
  deckSlot: number | null = null;
  deckPhase: 'parked' | 'launching' | 'landing' | null = null;
  deckT = 0;
  landSlot: number | null = null;
  launchFrom: Point | null = null;
  landFrom: Point | null = null;
  airDir: 1 | -1 = 1;
  airLeg: AirLeg | null = null;
  airPath: GroundPathPoint[] | null = null;
  airPathT = 0;
  taxiStart = NEVER;

  // Its attack runs.
  airRunPh = 0;
  airRunD = 0;
  airRunTid = -1;
  airRunAway: 1 | -1 = 1;
  a2aS = 0;
  rapBay: { kind: 'S' | 'L'; t0: number; sg: 1 | -1 } | null = null;
  f6Rail: { i: number; t0: number; pi: number; pt0: number } | null = null;
  hlShot = 0;
  hlEmptyT = 0;
  sbSweep = 1;

  // An early-warning aircraft's station.
  awacsStation: Point | null = null;
  awacsResume = false;
  awacsAuto = false;
}

/**
 * The take-offs and landings at an Airfield or a carrier: which aircraft wait to take off, and which one is taking off
 * or landing now.
 */
export class AirDeck {
  launchQueue: number[] = [];
  airOp: Point | null = null;
  catCool = 0;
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
