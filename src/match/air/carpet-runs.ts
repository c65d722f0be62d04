import { assignPlaces } from '../orders/assignment';
import type { Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { ground } from '../world/state';
import { airPointNear, WORLD_MARGIN } from '../world/tiles';
import type { UnitDef } from '../world/units';

/** The `carpetBomb` figures of a unit type; lengths are in tiles. */
type CarpetBlock = NonNullable<UnitDef['carpetBomb']>;

/** A run's strip on the ground and the way over it, in world px. */
export interface CarpetRunGeometry {
  cx: number;
  cy: number;
  ang: number;
  len: number;
  /** Half the strip's width. */
  hw: number;
  /** Where the run is entered and where it ends, on the strip's axis. */
  ip: Point;
  out: Point;
  /** Where the bombs land, in order; `along` is the distance from the centre, negative before it. */
  drops: CarpetDrop[];
}

interface CarpetDrop extends Point {
  along: number;
}

/** The bombs fall in a zigzag over this share of the strip's width. */
const ZIGZAG = 0.7;

export function carpetRunGeom(cx: number, cy: number, ang: number, cb: CarpetBlock): CarpetRunGeometry {
  const len = cb.len * TILE;
  const hw = (cb.width * TILE) / 2;
  const east = Math.cos(ang);
  const south = Math.sin(ang);
  const before = carpetLegOnMap(cx, cy, -east, -south, len / 2 + cb.approach * TILE);
  const beyond = carpetLegOnMap(cx, cy, east, south, len / 2 + cb.approach * TILE);
  const drops: CarpetDrop[] = [];
  for (let k = 0; k < cb.bombs; k++) {
    const along = ((k + 0.5) / cb.bombs - 0.5) * len;
    const aside = ((((7 * k + 3) % 5) - 2) / 2) * hw * ZIGZAG;
    drops.push({ x: cx + east * along - south * aside, y: cy + south * along + east * aside, along });
  }
  return {
    cx,
    cy,
    ang,
    len,
    hw,
    ip: { x: cx - east * before, y: cy - south * before },
    out: { x: cx + east * beyond, y: cy + south * beyond },
    drops,
  };
}

/** How far a run can go from (cx, cy) in the unit direction (dx, dy) without leaving the map, at most `want` px. */
function carpetLegOnMap(cx: number, cy: number, dx: number, dy: number, want: number): number {
  return Math.max(0, Math.min(want, roomAlong(cx, dx, ground.WORLD_W), roomAlong(cy, dy, ground.WORLD_H)));
}

function roomAlong(from: number, direction: number, size: number): number {
  if (Math.abs(direction) < 1e-9) return Number.POSITIVE_INFINITY;
  return ((direction > 0 ? size - WORLD_MARGIN : WORLD_MARGIN) - from) / direction;
}

/** How far the `k`-th bomber's strip lies to the right of the first one's, px. Sides alternate; left is negative. */
export function carpetParallelOffset(k: number, cb: CarpetBlock, spread = 1): number {
  return (k % 2 === 0 ? -1 : 1) * Math.ceil(k / 2) * cb.width * TILE * spread;
}

/** Strips side by side: one for each of `units`, in the same order. */
export function carpetPattern(
  units: readonly Unit[],
  cx: number,
  cy: number,
  ang: number,
  spread: number,
): (Point & { ip: Point })[] {
  const lead = units[0]?.def.carpetBomb;
  if (!lead) return [];
  const strips = units.map((unit, k) => {
    const cb = unit.def.carpetBomb ?? lead;
    const off = carpetParallelOffset(k, cb, spread);
    const { x, y } = airPointNear(cx - Math.sin(ang) * off, cy + Math.cos(ang) * off);
    return { x, y, ip: carpetRunGeom(x, y, ang, cb).ip };
  });
  const placeOf = assignPlaces(
    units,
    strips.map((strip) => strip.ip),
  );
  return units.map((_, i) => strips[placeOf[i]]);
}
