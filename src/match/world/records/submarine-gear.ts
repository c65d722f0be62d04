import { NEVER } from '../entity-fields';
import type { Missile } from './strikes';

/** Fields that only submarines have. */
export class SubmarineGear {
  subDiveTimer = 0;
  /** 0 dived, 1 surfaced. */
  subDiveProgress = 1;
  subMissileLoaded = true;
  /** Loaded torpedoes; undefined means a full magazine, also for `zeusLoaded`. */
  torpLoaded: number | undefined = undefined;
  torpReload = 0;

  // A Zeus Submarine's silos and their present salvo.
  weaponsHold = false;
  zeusLoaded: number | undefined = undefined;
  zeusReload = 0;
  zeusSalvoLeft = 0;
  zeusSalvoTimer = 0;
  zeusSalvoX = 0;
  zeusSalvoY = 0;
  zeusSalvoTargetId: number | null = null;
  zeusSalvoGround = false;
  zeusWaitMissile: Missile | null = null;
  zeusWaitSince = NEVER;
  zeusLastSilo = 0;
  /** Seconds since a silo last fired. */
  zeusLastSiloT = Number.POSITIVE_INFINITY;
}
