import type { UnitTable } from '../world/units';

/** The offset of an aircraft's shadow from the aircraft, and the two radii of the shadow's ellipse, in world pixels. */
interface GroundShadow {
  dx: number;
  dy: number;
  rx: number;
  ry: number;
}

/**
 * The shadow of each type on the ground. Only the shadow shows how high an aircraft flies, so its offset also gives the
 * height at which a fall starts. The drawing uses the same offsets.
 */
export const AIR_GROUND_SHADOW: UnitTable<{ moveType: 'air' }, Readonly<GroundShadow>> = {
  HELICOPTER: { dx: 5, dy: 8, rx: 14, ry: 7 },
  FIGHTER: { dx: 9, dy: 12, rx: 14, ry: 6 },
  BOMBER: { dx: 12, dy: 16, rx: 32, ry: 10 },
  GUNSHIP: { dx: 6, dy: 9, rx: 28, ry: 10 },
  HARPOON: { dx: 5, dy: 8, rx: 10, ry: 5 },
  SPY_DRONE: { dx: 2, dy: 2, rx: 8, ry: 4 },
  DRONE_CARRIER: { dx: 5, dy: 9, rx: 42, ry: 24 },
  MINI_DRONE: { dx: 1, dy: 1, rx: 6, ry: 3 },
  SHADOW_DRONE: { dx: 2, dy: 2, rx: 10, ry: 4 },
  THUNDERHAWK: { dx: 7, dy: 10, rx: 30, ry: 12 },
  DEATHRAY: { dx: 4.2, dy: 4.2, rx: 30.8, ry: 14 },
  STEALTH_BOMBER: { dx: 16, dy: 22, rx: 30, ry: 12 },
  B2: { dx: 16, dy: 22, rx: 30, ry: 12 },
  AWACS: { dx: 14, dy: 19, rx: 42, ry: 14 },
  RAPIER: { dx: 10, dy: 13, rx: 20, ry: 8 },
};

/** Seconds for which a crashed aircraft lies on the ground and fades. */
export const AIR_CRASH_LINGER = 1.2;
