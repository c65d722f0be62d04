import type { Unit } from '../../world/entity';
import { T_BRIDGE, T_WATER, TILE } from '../../world/match-setup';
import type { Point, Tile } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { isWalkable } from '../../world/tiles';

/** The number of the stretch of water that a tile belongs to; 0 ashore and off the map. */
export function seaBodyAt(tx: number, ty: number): number {
  return bodyAt(sea, tx, ty);
}

/** The tiles of a stretch of water by its number; 0 ashore. */
export function seaBodySize(body: number): number {
  return sea.sizes[body] ?? 0;
}

/** The number of the landmass that a tile belongs to; 0 on water and off the map. */
export function landBodyAt(tx: number, ty: number): number {
  return bodyAt(land, tx, ty);
}

/** The unit's target lies beyond its own landmass or water, so it has to shoot from where it can get to. */
export function crossTerrainTarget(unit: Unit, x: number, y: number): boolean {
  if ((unit.moveType !== 'sea' && unit.moveType !== 'land') || !ground.tileMap) return false;
  const bodies = unit.moveType === 'sea' ? sea : land;
  const home = bodyAt(bodies, Math.floor(unit.x / TILE), Math.floor(unit.y / TILE));
  return home !== 0 && bodyAt(bodies, Math.floor(x / TILE), Math.floor(y / TILE)) !== home;
}

/** Where a ship sails to shoot at `target`. */
export function seaFiringTile(unit: Unit, target: Point): Tile | null {
  return firingTileNear(unit, target.x, target.y, unit.range, 'sea');
}

/**
 * The tile from which a unit can shoot at the world point (x, y), `rangePx` away at most, on its own landmass or
 * water. The nearest to the unit wins. A unit comes to rest anywhere around its last path point, so the tile lies a
 * whole tile inside the range; when none does, the one nearest the target has to do.
 */
export function firingTileNear(unit: Unit, x: number, y: number, rangePx: number, mt: 'land' | 'sea'): Tile | null {
  const bodies = mt === 'land' ? land : sea;
  const home = bodyAt(bodies, Math.floor(unit.x / TILE), Math.floor(unit.y / TILE));
  const targetTx = Math.floor(x / TILE);
  const targetTy = Math.floor(y / TILE);
  const r = Math.floor(rangePx / TILE);
  const fullReach = rangePx - TILE;
  const looseReach = rangePx - TILE / 2;

  let firing: Tile | null = null;
  let firingDSq = Number.POSITIVE_INFINITY;
  let fallback: Tile | null = null;
  let fallbackDistance = Number.POSITIVE_INFINITY;
  for (let ty = targetTy - r; ty <= targetTy + r; ty++) {
    for (let tx = targetTx - r; tx <= targetTx + r; tx++) {
      if (!isWalkable(tx, ty, mt) || (home !== 0 && bodyAt(bodies, tx, ty) !== home)) continue;
      const cx = (tx + 0.5) * TILE;
      const cy = (ty + 0.5) * TILE;
      const distance = Math.hypot(cx - x, cy - y);
      if (distance <= fullReach) {
        const dSq = (cx - unit.x) ** 2 + (cy - unit.y) ** 2;
        if (dSq < firingDSq) {
          firingDSq = dSq;
          firing = { tx, ty };
        }
      } else if (distance <= looseReach && distance < fallbackDistance) {
        fallbackDistance = distance;
        fallback = { tx, ty };
      }
    }
  }
  return firing ?? fallback;
}

/**
 * Which tiles hang together, worked out once for each map. Buildings come and go and are left out: another number
 * means never reachable, the same one only maybe.
 */
interface Bodies {
  belongs: (kind: number) => boolean;
  labels: Int32Array;
  /** In tiles, by the number of the body. */
  sizes: number[];
  /** The map that the labels were made from. */
  madeFrom: Uint8Array | null;
}

// A bridge is both: ships pass below and tanks above.
const sea: Bodies = {
  belongs: (kind) => kind === T_WATER || kind === T_BRIDGE,
  labels: new Int32Array(0),
  sizes: [],
  madeFrom: null,
};
const land: Bodies = { belongs: (kind) => kind !== T_WATER, labels: new Int32Array(0), sizes: [], madeFrom: null };

function bodyAt(bodies: Bodies, tx: number, ty: number): number {
  const { tileMap, MAP_W, MAP_H } = ground;
  if (!tileMap || tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return 0;
  if (bodies.madeFrom !== tileMap || bodies.labels.length !== MAP_W * MAP_H) labelBodies(bodies, tileMap);
  return bodies.labels[ty * MAP_W + tx]!;
}

/** Numbers the bodies from 1, in the order in which their first tile comes. */
function labelBodies(bodies: Bodies, tileMap: Uint8Array): void {
  const width = ground.MAP_W;
  const count = width * ground.MAP_H;
  const labels = new Int32Array(count);
  const sizes = [0];
  const stack = new Int32Array(count);
  let body = 0;
  let waiting = 0;
  // Four neighbours, not eight: no path cuts the corner between two tiles that only touch there.
  const visit = (tile: number) => {
    if (labels[tile] !== 0 || !bodies.belongs(tileMap[tile]!)) return;
    labels[tile] = body;
    sizes[body]!++;
    stack[waiting++] = tile;
  };
  for (let first = 0; first < count; first++) {
    if (labels[first] !== 0 || !bodies.belongs(tileMap[first]!)) continue;
    body++;
    sizes.push(0);
    visit(first);
    while (waiting > 0) {
      const tile = stack[--waiting]!;
      const tx = tile % width;
      if (tx > 0) visit(tile - 1);
      if (tx < width - 1) visit(tile + 1);
      if (tile >= width) visit(tile - width);
      if (tile < count - width) visit(tile + width);
    }
  }
  bodies.labels = labels;
  bodies.sizes = sizes;
  bodies.madeFrom = tileMap;
}
