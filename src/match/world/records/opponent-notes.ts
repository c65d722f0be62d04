import { NEVER } from '../entity-fields';
import type { Point } from './geometry';

/** A computer opponent's notes on one of its units. */
export class OpponentNotes {
  // The attack wave that the unit belongs to.
  waveId = 0;
  /** Seconds since the unit joined the wave. */
  waveAge = 0;
  /** The `waveAge` at which the unit is free again; 0 means `AI_WAVE_COMMIT_MAX`. */
  waveCommit = 0;
  waveTargetId: number | null = null;
  flankTargetId: number | null = null;
  flankTimer = 0;

  // The unit's other tasks.
  aiRetreating = false;
  aiRetreatSince = NEVER;
  homeGuard = false;
  escorting: number | null = null;
  shadowLossCounted = false;

  // A transport's landing.
  /** A transport of any type is on its way to land its troops. */
  acvAssault = false;
  acvUnloadX = 0;
  acvUnloadY = 0;
  /** A Thunderhawk is loaded and may leave. */
  thReady = false;
  /** The game time since which a loaded transport of any type has waited to leave. */
  thReadySince = NEVER;

  // The place in tiles where a Sentinel is to deploy, and its progress on the way there.
  aiSentinelSpot: Point | null = null;
  aiSentinelHp = 0;
  aiSentinelTries = 0;
  aiSentinelStall = 0;
  /** Where the Sentinel was at the last check, px. */
  aiSentinelLastPos: Point | null = null;
  /** The worth, by `AI_SENTINEL_GUARD`, of the buildings that the Sentinel covered when it last deployed. */
  aiSentinelCovers = 0;
}
