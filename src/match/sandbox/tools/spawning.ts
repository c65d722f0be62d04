import { carrierRehome } from '../../air/re-homing';
import { RANK_KILLS, takeRank } from '../../combat/death-accounting';
import { canPlaceBuildingForSide, type ReasonRecord } from '../../economy/placement';
import { BDEF, type BuildingType, buildingMaxAmmo } from '../../world/buildings';
import { type Building, isAircraft, makeBuilding, makeUnit, type Unit } from '../../world/entity';
import { type SeatKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { clock, field } from '../../world/state';
import { isOnMap, isWalkable, walkableDropNear, worldToTile } from '../../world/tiles';
import { UDEF, type UnitType } from '../../world/units';
import { sbOn } from '../mode';
import { isBuildingType, type SpawnType, sbMaxLevel } from './catalogue';

/** How new units and buildings start: units with a veterancy from 0 to 3, buildings at a level from 1 to 4. */
interface SpawnRank {
  vet?: number;
  level?: number;
}

const MOST_AT_ONCE = 20;

/**
 * Places up to `count` units or buildings of a type around a point, and returns how many found room. If `count` is 1,
 * only the point itself is tried.
 */
export function sbSpawn(
  type: SpawnType,
  side: SeatKey,
  wx: number,
  wy: number,
  count: number,
  { vet = 0, level = 1 }: SpawnRank = {},
): number {
  if (!sbOn()) return 0;
  let placed = 0;
  for (const { x, y } of sbRoom(type, side, wx, wy, count)) {
    if (isBuildingType(type)) sbBuild(type, x / TILE, y / TILE, side, level);
    else muster(type, x, y, side, vet);
    placed++;
  }
  if (placed > 0) clock.uiDirty = true;
  return placed;
}

// ---------------------------------------------------------------- where

/**
 * The free spots of a stamp, which is all that one click places. Each spot is searched for only after the caller has
 * filled the previous one.
 */
export function* sbRoom(type: SpawnType, side: SeatKey, wx: number, wy: number, count: number): Generator<Point> {
  const wanted = Math.max(1, Math.min(count, MOST_AT_ONCE));
  const places = wanted === 1 ? [MIDDLE] : PLACES;
  let found = 0;
  for (const place of places) {
    const spot = sbSpotAt(type, wx, wy, place);
    if (!hasRoom(type, side, spot)) continue;
    yield spot;
    if (++found === wanted) return;
  }
}

const MIDDLE: Readonly<Point> = { x: 0, y: 0 };

/** The places of a stamp, in steps from its middle: nearest first, equally near ones in reading order. */
const PLACES = squareAround(3).sort((a, b) => a.x ** 2 + a.y ** 2 - (b.x ** 2 + b.y ** 2));

function squareAround(reach: number): Readonly<Point>[] {
  const edge = 2 * reach + 1;
  return Array.from({ length: edge * edge }, (_, i) => ({ x: (i % edge) - reach, y: Math.floor(i / edge) - reach }));
}

/** The spacing of units in a stamp: at least this many px, or this many times the unit's `ring` if that is more. */
const LEAST_SPACING = 26;
const SPACING_PER_RING = 2.2;

function spacingOf(type: UnitType): number {
  return Math.max(LEAST_SPACING, UDEF[type].ring * SPACING_PER_RING);
}

/** How far the pointer must be dragged before the next stamp is placed, in world pixels. */
export function sbPaintStep(type: SpawnType): number {
  if (!isBuildingType(type)) return spacingOf(type);
  const { w, h } = BDEF[type];
  return (Math.max(w, h) + 1) * TILE;
}

/**
 * Where a unit would stand, or the top-left corner of a building. The building in the middle of a stamp lies around the
 * tile under the point, and one tile stays free between buildings.
 */
export function sbSpotAt(type: SpawnType, wx: number, wy: number, place = MIDDLE): Point {
  if (!isBuildingType(type)) return { x: wx + place.x * spacingOf(type), y: wy + place.y * spacingOf(type) };
  const { w, h } = BDEF[type];
  const { tx, ty } = worldToTile(wx, wy);
  return {
    x: (tx - Math.floor(w / 2) + place.x * (w + 1)) * TILE,
    y: (ty - Math.floor(h / 2) + place.y * (h + 1)) * TILE,
  };
}

function hasRoom(type: SpawnType, side: SeatKey, { x, y }: Readonly<Point>): boolean {
  return isBuildingType(type) ? sbCanPlaceBuilding(type, x / TILE, y / TILE, side) : sbUnitFits(type, x, y);
}

/**
 * The sandbox ignores these reasons against a building site: no friend nearby, an enemy nearby, or no base in reach.
 */
const WAIVED: ReadonlySet<ReasonRecord['reason']> = new Set(['far', 'enemy', 'reach']);

/** Whether a building may stand here by the game's rules, apart from the distances to friends, enemies and the base. */
export function sbCanPlaceBuilding(type: BuildingType, tx: number, ty: number, side: SeatKey): boolean {
  const why: ReasonRecord = {};
  return canPlaceBuildingForSide(type, tx, ty, side, false, null, why) || WAIVED.has(why.reason);
}

/** Whether a unit of this type can stand, swim or fly at a point. */
export function sbUnitFits(type: UnitType, wx: number, wy: number): boolean {
  const { tx, ty } = worldToTile(wx, wy);
  return isOnMap(tx, ty) && isWalkable(tx, ty, UDEF[type].moveType);
}

// ---------------------------------------------------------------- what

/** Makes a building that works at once. A level above the type's highest is lowered to that. */
export function sbBuild(type: BuildingType, tx: number, ty: number, side: SeatKey, level: number): Building {
  const building = makeBuilding(type, tx, ty, side);
  building.powered = true;
  if (level > 1) sbApplyLevel(building, level);
  clearSite(building);
  return building;
}

/** How far units may be moved off a building site, in tiles. */
const ASIDE_TILES = 12;

/**
 * Moves units off the site, since nothing else moves them while time stands still. Each keeps its position within its
 * tile, so that units from one tile don't end up on the same point.
 */
function clearSite({ x, y, w, h }: Building): void {
  for (const unit of field.entities) {
    if (unit.isBuilding || unit.dead || unit.moveType === 'air' || unit.state === 'garrisoned') continue;
    if (Math.abs(unit.x - x) >= w / 2 || Math.abs(unit.y - y) >= h / 2) continue;
    const spot = walkableDropNear(unit.x, unit.y, unit.moveType, ASIDE_TILES);
    if (!spot) continue;
    const { tx, ty } = worldToTile(spot.x, spot.y);
    unit.x = tx * TILE + (unit.x % TILE);
    unit.y = ty * TILE + (unit.y % TILE);
  }
}

/** Sets the level. If this changes the size of the magazine, the magazine is filled. */
function sbApplyLevel(building: Building, level: number): void {
  const before = buildingMaxAmmo(building);
  building.upgradeLevel = Math.min(level, sbMaxLevel(building.type));
  const rounds = buildingMaxAmmo(building);
  if (rounds !== before) building.ammo = rounds;
}

function muster(type: UnitType, x: number, y: number, side: SeatKey, vet: number): void {
  const unit = makeUnit(type, x, y, side);
  // Gives a jet an airfield, to which it returns for fuel, ammunition and repairs.
  if (isAircraft(unit) && UDEF[type].fixedWing) carrierRehome(unit, true);
  // The side's research may have made the unit a veteran already.
  if (vet > unit.vetLevel) sbApplyVet(unit, vet);
}

/** Gives a new unit a veterancy level, and the kills that earn this level. */
export function sbApplyVet(unit: Unit, vet: number): void {
  takeRank(unit, vet);
  unit.kills = RANK_KILLS[vet - 1] ?? 0;
  unit.hp = unit.maxHp;
}
