import { isEntityKnown } from '../vision/known';
import { BDEF, type BuildingDef, type BuildingType } from '../world/buildings';
import type { Building, Entity } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SideKey, T_BRIDGE, T_OIL, T_WATER } from '../world/match-setup';
import { canAfford } from '../world/oil';
import { peaceActive, peaceBlocked } from '../world/peace';
import { field, frame, ground } from '../world/state';
import { areAllies } from '../world/teams';
import { getTile, isSeaOil } from '../world/tiles';

/** Why a building may not stand somewhere. */
type PlacementReason =
  | 'type'
  | 'cost'
  | 'limit'
  | 'bounds'
  | 'peace'
  | 'seaOil'
  | 'needOil'
  | 'occupied'
  | 'enemy'
  | 'reach'
  | 'water'
  | 'oil'
  | 'shore'
  | 'far';

/** Receives the reason for a refusal; stays unchanged if nothing is refused. */
export interface ReasonRecord {
  reason?: PlacementReason;
}

/** The existing buildings that matter for a new one whose top-left tile lies in a certain box. */
interface PlacementPrescan {
  blockers: Building[];
  near: Building[];
}

/** No building can be placed closer than this to an enemy building, in tiles from edge to edge. */
export const ENEMY_EXCLUSION = 10;
/** A new building needs a finished friendly one at most this far away. */
export const BUILD_RADIUS = 12;
/** Buildings farther from a site than this don't matter to it. */
const PRESCAN_REACH = Math.max(ENEMY_EXCLUSION, BUILD_RADIUS);

/**
 * How many tiles from the base a derrick and a platform may stand on a map that is 160 tiles wide, and the factor for
 * both on a map of 320 tiles.
 */
const DERRICK_REACH = 60;
const PLATFORM_REACH = 90;
const EXTRACTOR_REACH_LARGE = 1.25;

/** Like `canPlaceBuildingForSide`, but also refuses what the local side can't pay for. */
export function canPlaceBuilding(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview = false,
  pre: PlacementPrescan | null = null,
  why: ReasonRecord | null = null,
): boolean {
  if (isBuildingType(type) && !canAfford(BDEF[type].cost)) {
    if (why) why.reason = 'cost';
    return false;
  }
  return canPlaceBuildingForSide(type, tx, ty, side, forPreview, pre, why);
}

/**
 * Whether `side` may put a building of this type with its top-left tile at (tx, ty). The cost isn't checked. Players
 * and computer opponents follow the same rules. A preview doesn't check the distance to enemy buildings that the player
 * doesn't know of, so that it doesn't reveal them.
 */
export function canPlaceBuildingForSide(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview = false,
  pre: PlacementPrescan | null = null,
  why: ReasonRecord | null = null,
): boolean {
  const refusal = refusalOf(type, tx, ty, side, forPreview, pre);
  if (refusal && why) why.reason = refusal;
  return !refusal;
}

/** The first rule that the site breaks. */
function refusalOf(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview: boolean,
  pre: PlacementPrescan | null,
): PlacementReason | null {
  if (!isBuildingType(type)) return 'type';
  const def = BDEF[type];
  const { w, h } = def;
  if (def.maxPerPlayer && countOwn(field.entities, type, side) >= def.maxPerPlayer) return 'limit';
  if (tx < 0 || ty < 0 || tx + w > ground.MAP_W || ty + h > ground.MAP_H) return 'bounds';
  if (peaceActive() && isBarredByPeace(side, tx, ty, w, h)) return 'peace';
  if (def.onOil || def.onSeaOil) return extractorRefusal(type, tx, ty, side, forPreview);
  return (
    groundRefusal(tx, ty, def) ??
    (def.nearWater && !touchesWater(tx, ty, w, h) ? 'shore' : null) ??
    (isOccupied(pre?.blockers ?? field.entities, tx, ty, w, h) ? 'occupied' : null) ??
    neighbourRefusal(pre?.near ?? field.entities, tx, ty, w, h, side, forPreview)
  );
}

/** A guest's order may contain any value as the type. */
function isBuildingType(type: unknown): type is BuildingType {
  return typeof type === 'string' && Object.hasOwn(BDEF, type);
}

function isBarredByPeace(side: SideKey, tx: number, ty: number, w: number, h: number): boolean {
  for (let y = ty; y < ty + h; y++) {
    for (let x = tx; x < tx + w; x++) if (peaceBlocked(side, x, y)) return true;
  }
  return false;
}

/** Derricks and platforms must stand on oil. They may be farther from the base than other buildings. */
function extractorRefusal(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  forPreview: boolean,
): PlacementReason | null {
  if (BDEF[type].onSeaOil) {
    if (getTile(tx, ty) !== T_WATER || !isSeaOil(tx, ty)) return 'seaOil';
  } else if (getTile(tx, ty) !== T_OIL) return 'needOil';
  for (const e of field.entities) if (e.isBuilding && !e.dead && e.tx === tx && e.ty === ty) return 'occupied';
  if (!extractorEnemyClear(tx, ty, side, null, forPreview)) return 'enemy';
  return extractorInReach(type, tx, ty, side) ? null : 'reach';
}

/** The building needs dry land without oil. Only a dock may have oil under its top-left tile. */
function groundRefusal(tx: number, ty: number, def: Readonly<BuildingDef>): PlacementReason | null {
  for (let y = ty; y < ty + def.h; y++) {
    for (let x = tx; x < tx + def.w; x++) {
      const tile = getTile(x, y);
      if (tile === T_WATER || tile === T_BRIDGE) return 'water';
      if (tile === T_OIL && !(def.nearWater && x === tx && y === ty)) return 'oil';
    }
  }
  return null;
}

/** Whether there is water next to the building's tiles, corners included. The tiles themselves are known to be dry. */
function touchesWater(tx: number, ty: number, w: number, h: number): boolean {
  for (let y = ty - 1; y <= ty + h; y++) {
    for (let x = tx - 1; x <= tx + w; x++) {
      const tile = getTile(x, y);
      if (tile === T_WATER || tile === T_BRIDGE) return true;
    }
  }
  return false;
}

/** Buildings that the player can't see count, too, because two buildings can never overlap. */
function isOccupied(list: readonly Entity[], tx: number, ty: number, w: number, h: number): boolean {
  for (const e of list) if (e.isBuilding && !e.dead && overlaps(e, tx, ty, w, h)) return true;
  return false;
}

/** A site needs a friendly building nearby and no enemy building too close; `'enemy'` is reported before `'far'`. */
function neighbourRefusal(
  list: readonly Entity[],
  tx: number,
  ty: number,
  w: number,
  h: number,
  side: SideKey,
  forPreview: boolean,
): PlacementReason | null {
  let isNearFriend = false;
  for (const e of list) {
    if (!e.isBuilding || e.dead) continue;
    if (areAllies(e.side, side)) {
      isNearFriend ||= !e.constructing && gapSq(e, tx, ty, w, h) <= BUILD_RADIUS ** 2;
    } else if (isEnemyTooClose(e, tx, ty, w, h, forPreview)) return 'enemy';
  }
  return isNearFriend ? null : 'far';
}

function isEnemyTooClose(e: Building, tx: number, ty: number, w: number, h: number, forPreview: boolean): boolean {
  return gapSq(e, tx, ty, w, h) < ENEMY_EXCLUSION ** 2 && !(forPreview && !isEntityKnown(e));
}

function overlaps(e: Building, tx: number, ty: number, w: number, h: number): boolean {
  const def = BDEF[e.type];
  return e.tx < tx + w && tx < e.tx + def.w && e.ty < ty + h && ty < e.ty + def.h;
}

/** Squared distance between a building and a rectangle, in tiles from edge to edge; 0 when they touch. */
export function gapSq(e: Building, tx: number, ty: number, w: number, h: number): number {
  const def = BDEF[e.type];
  const dx = Math.max(0, tx - e.tx - def.w, e.tx - tx - w);
  const dy = Math.max(0, ty - e.ty - def.h, e.ty - ty - h);
  return dx * dx + dy * dy;
}

// ---------------------------------------------------------------- extractors

/** No enemy building stands too close to an extractor on tile (tx, ty). */
export function extractorEnemyClear(
  tx: number,
  ty: number,
  side: SideKey,
  list: readonly Entity[] | null = null,
  forPreview = false,
): boolean {
  for (const e of list ?? field.entities) {
    if (!e.isBuilding || e.dead || areAllies(e.side, side)) continue;
    if (isEnemyTooClose(e, tx, ty, 1, 1, forPreview)) return false;
  }
  return true;
}

/** Whether a finished base building of the side or an ally is close enough for an extractor on tile (tx, ty). */
export function extractorInReach(
  type: BuildingType,
  tx: number,
  ty: number,
  side: SideKey,
  list: readonly Entity[] | null = null,
): boolean {
  const reachSq = extractorReach(type) ** 2;
  for (const e of list ?? field.entities) {
    if (!e.isBuilding || e.dead || e.constructing || !isBaseBuilding(e) || !areAllies(e.side, side)) continue;
    if (gapSq(e, tx, ty, 1, 1) <= reachSq) return true;
  }
  return false;
}

/**
 * Extractors and walls don't count as part of the base, so they can't be used to build other extractors farther out.
 */
export function isBaseBuilding({ def }: Building): boolean {
  return !def.income && !def.wall;
}

/** How far from its side's base an extractor may stand, in tiles. */
export function extractorReach(type: BuildingType): number {
  const mapScale = Math.min(2, Math.max(1, ground.MAP_W / 160));
  const reach = BDEF[type].onSeaOil ? PLATFORM_REACH : DERRICK_REACH;
  return Math.round(reach * (1 + (EXTRACTOR_REACH_LARGE - 1) * (mapScale - 1)));
}

// ---------------------------------------------------------------- what the player is told

const REFUSALS: Readonly<Record<string, string>> = {
  cost: 'Not enough oil',
  bounds: 'Cannot place here: off the map',
  peace: 'Cannot place here: outside your zone during peace time',
  seaOil: 'Must be placed on an offshore oil deposit',
  needOil: 'Must be placed on an oil deposit',
  occupied: 'Cannot place here: something is in the way',
  enemy: 'Too close to an enemy building',
  water: 'Cannot place here: water in the way',
  oil: 'Cannot place here: oil deposit in the way',
  shore: 'Must be placed next to water',
  far: 'Too far from your base',
};

/**
 * The message that tells the player about a refusal. `reason` and `type` may come from another machine, so they can be
 * any text.
 */
export function placementRefusalText(reason: PlacementReason | string | undefined, type: string): string {
  const def = isBuildingType(type) ? BDEF[type] : null;
  if (reason === 'limit') return `Only ${def?.maxPerPlayer ?? 1} ${def?.name ?? 'of these'} allowed`;
  if (reason === 'reach') {
    const reach = extractorReach(isBuildingType(type) ? type : 'OIL_DERRICK');
    return `Too far from your base: ${def ? `an ${def.name}` : 'this'} must be within ${reach} tiles of it`;
  }
  return reason !== undefined && Object.hasOwn(REFUSALS, reason) ? REFUSALS[reason] : 'Cannot place here';
}

// ---------------------------------------------------------------- many sites at once

/**
 * Collects the buildings that matter for placing this type, so that many checks can share one list. All checked
 * top-left tiles must lie in the box from (minTx, minTy) to (maxTx, maxTy). `from` is an earlier result for a larger
 * box around it.
 */
export function placementPrescan(
  type: BuildingType,
  minTx: number,
  minTy: number,
  maxTx: number,
  maxTy: number,
  from: PlacementPrescan | null = null,
): PlacementPrescan | null {
  if (!isBuildingType(type)) return null;
  const w = maxTx - minTx + BDEF[type].w;
  const h = maxTy - minTy + BDEF[type].h;
  const pre: PlacementPrescan = { blockers: [], near: [] };
  // `near` also holds all buildings that block a site.
  for (const e of from?.near ?? field.entities) {
    if (!e.isBuilding || e.dead || gapSq(e, minTx, minTy, w, h) > PRESCAN_REACH ** 2) continue;
    pre.near.push(e);
    if (overlaps(e, minTx, minTy, w, h)) pre.blockers.push(e);
  }
  return pre;
}

// ---------------------------------------------------------------- limits

/** The side's living buildings of the type, those under construction included. */
export function ownBuildingCount(type: BuildingType, side: SideKey): number {
  return countOwn(currentListOf(side) ?? field.entities, type, side);
}

/** The side's list of buildings in this frame, or null if the list may lack a living building. */
function currentListOf(side: SideKey): readonly Building[] | null {
  const { idMark, ents, applies } = frame.frameBuildings;
  const isCurrent =
    ents === field.entities && idMark === field.nextEntityId && applies === (hooks.appliedSnapshots?.() ?? 0);
  return isCurrent && side !== 'neutral' ? (frame.frameSideBuildings[side] ?? null) : null;
}

function countOwn(list: readonly Entity[], type: BuildingType, side: SideKey): number {
  let count = 0;
  for (const e of list) if (e.isBuilding && !e.dead && e.type === type && e.side === side) count++;
  return count;
}

/** The side has as many buildings of the type as it may have. */
export function atBuildCap(type: BuildingType, side: SideKey): boolean {
  const { maxPerPlayer } = BDEF[type];
  return !!maxPerPlayer && ownBuildingCount(type, side) >= maxPerPlayer;
}
