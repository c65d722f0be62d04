import { type Bodies, findBodies, LAND, SEA } from '../../map/bodies';
import type { Entity, Unit } from '../../world/entity';
import { distSq } from '../../world/geometry';
import { reachDSq } from '../../world/grids';
import { TILE } from '../../world/match-setup';
import type { Point, Tile } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { isOnMap, isWalkable } from '../../world/tiles';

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

/** The number of the water under a point of the world. */
export function seaBodyUnder({ x, y }: Readonly<Point>): number {
  return seaBodyAt(Math.floor(x / TILE), Math.floor(y / TILE));
}

/** The number of the landmass under a point of the world. */
export function landBodyUnder({ x, y }: Readonly<Point>): number {
  return landBodyAt(Math.floor(x / TILE), Math.floor(y / TILE));
}

/** The unit's target lies beyond its own landmass or water, so it has to shoot from where it can get to. */
export function crossTerrainTarget(unit: Unit, x: number, y: number): boolean {
  if ((unit.moveType !== 'sea' && unit.moveType !== 'land') || !ground.tileMap) return false;
  const bodies = unit.moveType === 'sea' ? sea : land;
  const home = bodyAt(bodies, Math.floor(unit.x / TILE), Math.floor(unit.y / TILE));
  return home !== 0 && bodyAt(bodies, Math.floor(x / TILE), Math.floor(y / TILE)) !== home;
}

/** Where a ship sails to shoot at `target`. */
export function seaFiringTile(unit: Unit, target: Entity): Tile | null {
  return firingTileNear(unit, target.x, target.y, unit.range, 'sea', target);
}

/** The middle of the tile that is looked at. */
const middle: Point = { x: 0, y: 0 };

/**
 * The tile from which a unit can shoot at the world point (x, y), `rangePx` away at most, on its own landmass or
 * water. The nearest to the unit wins. A unit comes to rest anywhere around its last path point, so the tile lies a
 * whole tile inside the range; when none does, the one nearest the target has to do. A `target` that is a building is
 * hit at its wall, which can be in range although the point in its middle isn't.
 */
export function firingTileNear(
  unit: Unit,
  x: number,
  y: number,
  rangePx: number,
  mt: 'land' | 'sea',
  target?: Entity,
): Tile | null {
  const bodies = mt === 'land' ? land : sea;
  const home = bodyAt(bodies, Math.floor(unit.x / TILE), Math.floor(unit.y / TILE));
  const targetTx = Math.floor(x / TILE);
  const targetTy = Math.floor(y / TILE);
  const building = target?.isBuilding ? target : null;
  const r = Math.floor((rangePx + (building ? Math.max(building.w, building.h) / 2 : 0)) / TILE);
  const fullReach = rangePx - TILE;
  const looseReach = rangePx - TILE / 2;

  let firing: Tile | null = null;
  let firingDSq = Number.POSITIVE_INFINITY;
  let fallback: Tile | null = null;
  let fallbackDistance = Number.POSITIVE_INFINITY;
  for (let ty = targetTy - r; ty <= targetTy + r; ty++) {
    for (let tx = targetTx - r; tx <= targetTx + r; tx++) {
      if (!isWalkable(tx, ty, mt) || (home !== 0 && bodyAt(bodies, tx, ty) !== home)) continue;
      middle.x = (tx + 0.5) * TILE;
      middle.y = (ty + 0.5) * TILE;
      const distance = building ? Math.sqrt(reachDSq(middle, building)) : Math.hypot(middle.x - x, middle.y - y);
      if (distance <= fullReach) {
        const dSq = distSq(middle, unit);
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
 * Which tiles are connected, worked out once for each map. Buildings come and go and are left out: between tiles with
 * different numbers there is never a way, between tiles with the same number there may be one.
 */
interface MapBodies extends Bodies {
  kinds: number;
  /** The map that they were found on. */
  tileMap: Uint8Array | null;
}

const sea: MapBodies = { kinds: SEA, labels: new Int32Array(0), sizes: [], tileMap: null };
const land: MapBodies = { kinds: LAND, labels: new Int32Array(0), sizes: [], tileMap: null };

function bodyAt(bodies: MapBodies, tx: number, ty: number): number {
  const { tileMap, MAP_W } = ground;
  if (!tileMap || !isOnMap(tx, ty)) return 0;
  if (bodies.tileMap !== tileMap) Object.assign(bodies, findBodies(tileMap, MAP_W, bodies.kinds), { tileMap });
  return bodies.labels[ty * MAP_W + tx];
}
