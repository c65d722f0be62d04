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

/** The number of tiles in a stretch of water; 0 ashore. */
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

/** Whether (x, y) lies outside the unit's own landmass or water: the unit can shoot there, but can't go there. */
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

/** The middle of the tile that `firingTileNear` is checking. */
const middle: Point = { x: 0, y: 0 };

/**
 * The tile on the unit's own landmass or water from which it can shoot at the world point (x, y), at most `rangePx`
 * away. Units stop anywhere around the last point of their path, so the tile lies a whole tile inside the range, as
 * near to the unit as possible. If there is none, half a tile inside is enough, and the tile nearest to the target is
 * taken. If `target` is a building, the distance to its wall counts.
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
 * Which tiles are connected, worked out once for each map. Buildings are ignored, since they come and go. So there is
 * never a way between tiles with different numbers, but not always one between tiles with the same number.
 */
interface MapBodies extends Bodies {
  kinds: number;
  /** The map for which the bodies were found. */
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
