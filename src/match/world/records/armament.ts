import { NEVER } from '../entity-fields';
import type { Missile, Shell } from './strikes';

/** One of a Dreadnought's two turrets of four barrels. */
export class MainGun {
  /** The target it turns toward. */
  wantedId: number | null = null;
  /**
   * The salvo under way: how many barrels still have to fire, the seconds until the next barrel fires, and the target.
   */
  left = 0;
  timer = 0;
  targetId: number | null = null;
  targetX = 0;
  targetY = 0;
  damage = 0;
  /** The recoil of each barrel. */
  tubes = [0, 0, 0, 0];
}

/** The last target that a launcher chose by itself, and the missile that it sent there. */
export class Contact {
  missile: Missile | null = null;
  since = NEVER;
  targetId: number | null = null;
  x = 0;
  y = 0;
  /** Before this time, the launcher doesn't search for another target. */
  scanAt = NEVER;
}

/** The weapons that a heavy unit has besides its main gun: their ammunition and, in seconds, their reloads. */
export class Armament {
  // A second turret.
  turretAngle2 = 0;
  targetId2: number | null = null;
  attackTimer2 = 0;
  attackTimer2Over = 0;

  // Anti-air missiles.
  samAmmo = 0;
  samReloadTimer = 0;
  samCooldown = 0;

  // A Dreadnought's tactical missiles.
  dtAmmo = 0;
  dtReload = 0;

  // A Dreadnought's close-in guns, left and right.
  cwAmmo = 0;
  cwReload = 0;
  /** The direction of each gun on the map, in radians; not relative to the ship. */
  cwAng: [number, number] = [0, 0];
  /** Seconds for which each gun's burst still lasts. */
  cwFire: [number, number] = [0, 0];
  /** The distance to each gun's present or last target, px. */
  cwLen: [number, number] = [0, 0];
  /** Seconds until each gun may start its next burst. */
  cwCd: [number, number] = [0, 0];
  cwTgt: [Missile | Shell | null, Missile | Shell | null] = [null, null];

  // A Battleship's cruise missiles. If `bsMissileAmmo` is undefined, all missiles are loaded.
  bsMissileAmmo: number | undefined = undefined;
  bsMissileReload = 0;
  bsSalvoCooldown = 0;
  bsSalvoCooldownOver = 0;
  /** Seconds until the next search for a target for the missiles. */
  bsVlsScan = 0;

  // A Spider's gun.
  spiderShellTimer = 0;
  spiderShellTimerOver = 0;
}
