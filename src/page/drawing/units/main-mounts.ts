import { DREAD_SCALE } from '../../../match/combat/mounts';
import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitTable } from '../../../match/world/units';
import { surface } from '../surface';
import type { Surface2D, TurretArtOptions, TurretPainter, UnitLook } from '../types';
import { mountTurret } from './hull';
import { drawStill, enterShip } from './ship-pictures';
import { castTurretShadow } from './turret-shadows';
import {
  drawShearedRing,
  drawTurret_BATTLESHIP,
  drawTurret_BATTLESHIP_2,
  drawTurret_DREADNOUGHT,
  drawTurret_DREADNOUGHT_2,
} from './warship-mounts';

interface MountArt {
  painter: TurretPainter;
  /** Paints the mount with its guns at rest, at the ship's scale. */
  paint: (ctx: Surface2D, look: UnitLook) => void;
  scale: number;
  /**
   * The right half of the shadow's outline, barrels toward -y. The barrels are shortened, so that no shadow falls on
   * the water beside the deck.
   */
  shadow: readonly number[];
}

/** The fore and the aft mount of each ship. */
const MOUNTS: UnitTable<{ body: 'hull'; turreted: true }, readonly [fore: MountArt, aft: MountArt]> = {
  BATTLESHIP: [
    mountArt(drawTurret_BATTLESHIP, 1, [4.4, -14, 4.4, -10, 7, -5, 6, 7]),
    mountArt(drawTurret_BATTLESHIP_2, 1, [3.8, -12, 3.8, -9, 6, -4, 5.2, 6]),
  ],
  DREADNOUGHT: [
    mountArt(drawTurret_DREADNOUGHT, DREAD_SCALE, [6.8, -19, 6.8, -12, 10, -6, 8.4, 10]),
    mountArt(drawTurret_DREADNOUGHT_2, DREAD_SCALE, [6.8, -19, 6.8, -12, 10, -6, 8.4, 10]),
  ],
};

function mountArt(painter: TurretPainter, scale: number, shadow: readonly number[]): MountArt {
  const paint: MountArt['paint'] = (ctx, { col, lcol, acol, sc }) => {
    ctx.scale(scale, scale);
    painter(ctx, col, lcol, acol, sc);
  };
  return { painter, paint, scale, shadow };
}

/**
 * The `ring` for `drawStill`, in multiples of the mount's radius: large enough for the barrels to fit in the picture.
 */
const RING = 2;

/**
 * Draws a main gun mount, turned by `turn` from the ship's heading, or the hole that a lost mount has left. The fore
 * mount is always lost first.
 */
export function drawMainMount(
  e: Unit,
  s: Point,
  look: UnitLook,
  which: 1 | 2,
  turn: number,
  options?: TurretArtOptions,
): void {
  const { ctx } = surface;
  const { painter, paint, scale, shadow } = MOUNTS[e.type]![which - 1];
  const geo = WRECK_GEO[e.type]!;
  // `WRECK_GEO` has the bow toward -y.
  const x = -(which === 1 ? geo.ty : geo.ty2!);
  const radius = which === 1 ? geo.tr : geo.tr2!;
  const isLost = (e.death?.navalTurretsLost ?? 0) >= which;
  const isStill = !isLost && !isInRecoil(options);
  ctx.save();
  enterShip(ctx, e, s);
  ctx.scale(scale, scale);
  if (isLost) drawShearedRing(ctx, x, 0, radius, e.death?.burning ?? false);
  else drawShadow(ctx, shadow, x, turn);
  if (!isLost && !isStill) mountTurret(ctx, painter, look, x, 0, turn, options);
  ctx.restore();
  if (isStill) drawStill(e, s, look, paint, x * scale, turn, RING * radius * scale);
}

function isInRecoil(options?: TurretArtOptions): boolean {
  if (!options) return false;
  if (options.recoil) return true;
  if (options.barrels) for (const barrel of options.barrels) if (barrel > 0) return true;
  return false;
}

function drawShadow(ctx: Surface2D, shadow: readonly number[], x: number, turn: number): void {
  ctx.save();
  ctx.rotate(Math.PI / 2);
  castTurretShadow(ctx, shadow, -x, turn);
  ctx.restore();
}
