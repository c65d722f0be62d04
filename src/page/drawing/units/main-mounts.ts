import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import type { Unit } from '../../../match/world/entity';
import type { Surface2D, TurretArtOptions, TurretPainter, UnitLook } from '../types';
import { mountTurret } from './hull';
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
  /** One half of the shadow that it throws, barrels toward -y: cut short, or it would lie on the water beside the deck. */
  shadow: readonly number[];
}

/** Fore and aft. */
const MOUNTS = {
  BATTLESHIP: [
    { painter: drawTurret_BATTLESHIP, shadow: [4.4, -14, 4.4, -10, 7, -5, 6, 7] },
    { painter: drawTurret_BATTLESHIP_2, shadow: [3.8, -12, 3.8, -9, 6, -4, 5.2, 6] },
  ],
  DREADNOUGHT: [
    { painter: drawTurret_DREADNOUGHT, shadow: [6.8, -19, 6.8, -12, 10, -6, 8.4, 10] },
    { painter: drawTurret_DREADNOUGHT_2, shadow: [6.8, -19, 6.8, -12, 10, -6, 8.4, 10] },
  ],
} satisfies Record<string, [MountArt, MountArt]>;

/**
 * A main mount at its station on the ship's axis, turned so far off the bow; or the hole that it left. The first to
 * go is always the fore one.
 */
export function drawMainMount(
  ctx: Surface2D,
  e: Unit,
  look: UnitLook,
  which: 1 | 2,
  turn: number,
  options?: TurretArtOptions,
): void {
  const type = e.type as keyof typeof MOUNTS;
  const geo = WRECK_GEO[type];
  // The geometry has the bow toward -y.
  const x = -(which === 1 ? geo.ty : geo.ty2!);
  if ((e.death?.navalTurretsLost ?? 0) >= which) {
    drawShearedRing(ctx, x, 0, which === 1 ? geo.tr : geo.tr2!, e.death?.burning ?? false);
    return;
  }
  const { painter, shadow } = MOUNTS[type][which - 1];
  ctx.save();
  ctx.rotate(Math.PI / 2);
  castTurretShadow(ctx, shadow, -x, turn);
  ctx.restore();
  mountTurret(ctx, painter, look, x, 0, turn, options);
}
