import type { Entity } from '../world/entity';
import { cosmeticRandom } from '../world/random';
import {
  type BlastGeometry,
  DEATH_KIND,
  type DeathContext,
  type Effect,
  type VehicleDeathOutcome,
} from '../world/records/effects';

/** A blast of power 1 throws and tears apart bodies up to this far away, px. */
const REACH_PX = 55;
const LEAST_POWER = 0.1;
/** A blast nearer than this, px, has no direction, so chance picks one. */
const ON_THE_SPOT = 0.001;

/** A high explosive hits this many times as hard as another blast of the same power. */
const HIGH_EXPLOSIVE_WEIGHT = 1.7;
/** `prox` is 1 at the middle of a blast and 0 at its edge. From this value on, the blast counts as a direct hit. */
export const POINT_BLANK = 0.82;

/**
 * Works out how near an entity was to the blast that hit it, and in which direction the blast throws it. The result
 * keeps `chance` as `R`, so that later decisions use the same source. Pass `random` when living units are moved, and
 * `cosmeticRandom` when only the looks change.
 */
export function blastGeometry(
  e: Entity,
  d: DeathContext | null | undefined,
  chance: () => number = cosmeticRandom,
): BlastGeometry {
  const blast: BlastGeometry = {
    kind: d?.kind || DEATH_KIND.SPECIAL,
    power: Math.max(LEAST_POWER, d?.power || 1),
    R: chance,
    ix: 0,
    iy: 0,
    prox: 0,
  };
  if (!d || d.ox === null || d.oy === null) return blast;
  const dx = e.x - d.ox;
  const dy = e.y - d.oy;
  const distance = Math.hypot(dx, dy);
  blast.prox = Math.max(0, 1 - distance / (REACH_PX * blast.power + hullRadius(e)));
  if (distance > ON_THE_SPOT) {
    blast.ix = dx / distance;
    blast.iy = dy / distance;
  } else {
    const angle = chance() * Math.PI * 2;
    blast.ix = Math.cos(angle);
    blast.iy = Math.sin(angle);
  }
  return blast;
}

/**
 * A ship's radius in px, 0 for other entities. A hit on the bow of a long ship is close, though the ship's middle is
 * far away.
 */
function hullRadius(e: Entity): number {
  return !e.isBuilding && e.def.body === 'hull' ? e.def.ring : 0;
}

/** How hard the blast hit, on the same scale for soldiers, vehicles, aircraft and ships. */
export function blastSeverity(blast: BlastGeometry): number {
  return blast.prox * blast.power * (blast.kind === DEATH_KIND.HIGH_EXPLOSIVE ? HIGH_EXPLOSIVE_WEIGHT : 1);
}

/** A random velocity in the direction of the blast (`ix`, `iy`), turned by up to half of `spreadMax` to either side. */
export function sprayVel(
  ix: number,
  iy: number,
  spreadMax: number,
  speedMin: number,
  speedRange: number,
): { vx: number; vy: number } {
  const turn = (cosmeticRandom() - 0.5) * spreadMax;
  const speed = speedMin + cosmeticRandom() * speedRange;
  const cos = Math.cos(turn) * speed;
  const sin = Math.sin(turn) * speed;
  return { vx: ix * cos - iy * sin, vy: ix * sin + iy * cos };
}

/**
 * Throws a piece in the direction of the blast, if there was one. `least` and `more` are shares of the impulse: the
 * lowest speed, and the most that chance adds.
 */
export function sprayAlong(
  piece: Effect,
  { impulse, ix, iy }: Pick<VehicleDeathOutcome, 'impulse' | 'ix' | 'iy'>,
  cone: number,
  least: number,
  more: number,
): void {
  if (impulse > 0) Object.assign(piece, sprayVel(ix, iy, cone, least * impulse, more * impulse));
}
