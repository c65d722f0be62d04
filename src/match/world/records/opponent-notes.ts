import { NEVER } from '../entity-fields';
import type { Point } from './geometry';

/** A computer opponent's notes on one of its units. */
export class OpponentNotes {
  // The attack wave that the unit belongs to.
  waveId = 0;
  waveAge = 0;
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
  acvAssault = false;
  acvUnloadX = 0;
  acvUnloadY = 0;
  thReady = false;
  thReadySince = NEVER;

  // The place in tiles where a Sentinel is to deploy, and its progress on the way there.
  aiSentinelSpot: Point | null = null;
  aiSentinelHp = 0;
  aiSentinelTries = 0;
  aiSentinelStall = 0;
  aiSentinelLastPos: Point | null = null;
  aiSentinelCovers = 0;
}
