import { getById } from '../../../world/entity';
import { random } from '../../../world/random';
import type { Turn } from '../../turn';

/** Only buildings this near to the Command Center, in tiles, count for the middle of the base: far derricks don't. */
const BASE_RADIUS = 24;
/** The direction in which an unknown threat is assumed to lie: below the base. */
const UNKNOWN_BEARING = Math.PI / 2;

/** Finds the middle of the base, from which `rear` and `front` measure. */
export function findBase(t: Turn): void {
  const { buildings, baseX, baseY, check } = t;
  const commandCenter = getById(t.cmdCenter);
  const startX = commandCenter?.isBuilding ? commandCenter.tx + 1 : baseX;
  const startY = commandCenter?.isBuilding ? commandCenter.ty + 1 : baseY;
  let sumX = 0;
  let sumY = 0;
  let count = 0;
  for (const { tx, ty } of buildings) {
    if ((tx - startX) ** 2 + (ty - startY) ** 2 > BASE_RADIUS ** 2) continue;
    sumX += tx;
    sumY += ty;
    count++;
  }
  check.bcx = count > 0 ? Math.round(sumX / count) : startX;
  check.bcy = count > 0 ? Math.round(sumY / count) : startY;
}

/** A random tile about `d` tiles behind the base, on the side away from the threat: column, row. */
export function rear(t: Turn, d: number, spread: number): [tx: number, ty: number] {
  return pointAt(t, bearing(t) + Math.PI, d, spread);
}

/** A random tile about `d` tiles in front of the base, toward the threat: column, row. */
export function front(t: Turn, d: number, spread: number): [tx: number, ty: number] {
  return pointAt(t, bearing(t), d, spread);
}

function bearing({ economy }: Turn): number {
  return economy.threatBearing ?? UNKNOWN_BEARING;
}

function pointAt({ check }: Turn, angle: number, d: number, spread: number): [tx: number, ty: number] {
  return [
    check.bcx + Math.round(Math.cos(angle) * d + (random() - 0.5) * spread),
    check.bcy + Math.round(Math.sin(angle) * d + (random() - 0.5) * spread),
  ];
}
