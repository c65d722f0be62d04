import { BUILD_RADIUS } from '../../economy/placement';
import { landBodyAt } from '../../movement/path/terrain-bodies';
import { BDEF } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { type SeatKey, T_GRASS, T_OIL } from '../../world/match-setup';
import { peaceActive, peaceBlocked } from '../../world/peace';
import { random } from '../../world/random';
import type { Tile } from '../../world/records/geometry';
import { clock, frame, ground, match } from '../../world/state';
import type { Turn } from '../turn';
import { AI_BASE_TYPES, AI_LANE_TYPES } from './building-kinds';
import { aiDockSiteOk } from './dock-waters';
import type { LossSpot } from './memory';
import { AI_HOME_FULL_S, AI_HOT_SPOT_S } from './saving';
import {
  AI_SPOT_SEARCH_R,
  aiPlaceOk,
  aiPlaceRules,
  type BodyLookup,
  type PlacementRules,
} from './site-search/placement-rules';

/** What kind of ground a building needs. */
interface SiteWants {
  /** The building stands on the oil tile that the caller names, or nowhere. */
  onOil?: boolean;
  nearWater?: boolean;
  /** Two tiles around the building stay free, if its side keeps lanes. */
  lane?: boolean;
  /** The building may stand on another island than the base. */
  outpost?: boolean;
}

/** Seconds before a search that found no room is tried again. */
export const AI_NO_ROOM_S = 9;

/** Tries before the search widens by a tile. */
const TRIES_PER_RING = 20;
/** Within this many tiles of a spot, this many lost buildings make it too dangerous to build on. */
const AI_HOT_SPOT_TILES = 5;
const AI_HOT_SPOT_LOSSES = 2;

/** What one search looks for. */
interface Search {
  t: Turn;
  cx: number;
  cy: number;
  w: number;
  h: number;
  nearWater: boolean;
  lane: boolean;
  outpost: boolean;
  /** The tiles under buildings that need lanes around them; null for a side that keeps no lanes free. */
  laneTiles: ReadonlySet<number> | null;
  /** Gathered by the first try that needs them. */
  rules: PlacementRules | null;
}

/**
 * Looks for free ground: tries random tiles in squares that grow around the preferred tile, and takes the first good
 * one. A derrick stands on its oil or nowhere.
 */
export function findBuildSpot(
  t: Turn,
  w: number,
  h: number,
  preferX = t.baseX,
  preferY = t.baseY + 4,
  { onOil = false, nearWater = false, lane = false, outpost = false }: SiteWants = {},
): Tile | null {
  if (onOil) return isDepositFree(t, preferX, preferY, w, h) ? { tx: preferX, ty: preferY } : null;
  const search: Search = {
    t,
    cx: preferX,
    cy: preferY,
    w,
    h,
    nearWater,
    lane,
    outpost,
    laneTiles: aiLaneTiles(t),
    rules: null,
  };
  for (let r = 1; r < AI_SPOT_SEARCH_R; r++) {
    for (let i = 0; i < TRIES_PER_RING; i++) {
      const tx = preferX + Math.floor((random() - 0.5) * 2 * r);
      const ty = preferY + Math.floor((random() - 0.5) * 2 * r);
      if (isSiteGood(search, tx, ty)) return { tx, ty };
    }
  }
  return null;
}

function isDepositFree(t: Turn, tx: number, ty: number, w: number, h: number): boolean {
  if (!isOnMap(tx, ty, w, h)) return false;
  const index = ty * ground.MAP_W + tx;
  return (
    ground.tileMap?.[index] === T_OIL &&
    !isTaken(index) &&
    !(peaceActive() && someTile(tx, ty, w, h, 0, isPeaceClosed, t.side)) &&
    !aiOnForeignBase(t, tx, ty)
  );
}

/** The rules that are cheapest to check and most often broken come first. */
function isSiteGood(search: Search, tx: number, ty: number): boolean {
  const { t, w, h } = search;
  return (
    isOnMap(tx, ty, w, h) &&
    !(peaceActive() && someTile(tx, ty, w, h, 0, isPeaceClosed, t.side)) &&
    !someTile(tx, ty, w, h, 0, isRough, null) &&
    !someTile(tx, ty, w, h, 1, isTaken, null) &&
    !(search.laneTiles && someTile(tx, ty, w, h, 2, blocksLane, search)) &&
    !(t.walls.wallReserved?.size && someTile(tx, ty, w, h, 1, isIn, t.walls.wallReserved)) &&
    !touchesTechLot(search, tx, ty) &&
    !aiHotSpot(t.economy.lossSpots, tx + w / 2, ty + h / 2, clock.gameTime) &&
    (!search.nearWater || aiDockSiteOk(tx, ty, w, h)) &&
    !aiOnForeignBase(t, tx, ty) &&
    aiPlaceOk((search.rules ??= gatherRules(search)), tx, ty, w, h)
  );
}

function gatherRules({ t, cx, cy, w, h, outpost }: Search): PlacementRules {
  return aiPlaceRules(t.side, t.buildings, frame.frameBuildings, cx, cy, w, h, outpost ? null : islandLookup());
}

/** Which landmass a building stands on matters only on island maps. */
function islandLookup(): BodyLookup | null {
  return match.islandMaps ? landBodyAt : null;
}

/** Whether a footprint, with the free tiles around it, touches the lot that is kept for the Tech Center. */
function touchesTechLot({ t, w, h, lane }: Search, tx: number, ty: number): boolean {
  const lot = t.economy.tcLot;
  if (!lot) return false;
  const p = lane ? 2 : 1;
  return tx - p < lot.tx + lot.w && lot.tx < tx + w + p && ty - p < lot.ty + lot.h && lot.ty < ty + h + p;
}

/**
 * The tiles under a side's buildings that need lanes, queued ones included; null for a side that keeps no lanes free.
 */
function aiLaneTiles(t: Turn): Set<number> | null {
  const { economy, buildings } = t;
  if (!t.pDef.lanes) return null;
  const tiles = new Set<number>();
  for (const b of buildings) if (!b.dead) addLaneTiles(tiles, b);
  for (const queued of economy.placeQueue) addLaneTiles(tiles, queued);
  return tiles;
}

function addLaneTiles(tiles: Set<number>, { type, tx, ty }: Pick<Building, 'type' | 'tx' | 'ty'>): void {
  if (!AI_LANE_TYPES.has(type)) return;
  const { w, h } = BDEF[type];
  for (let y = ty; y < ty + h; y++) for (let x = tx; x < tx + w; x++) tiles.add(y * ground.MAP_W + x);
}

// ---------------------------------------------------------------- tiles

function isOnMap(tx: number, ty: number, w: number, h: number): boolean {
  return tx >= 0 && ty >= 0 && tx + w <= ground.MAP_W && ty + h <= ground.MAP_H;
}

/** Whether a test holds for any tile of a footprint that is `margin` tiles larger on every side. */
function someTile<T>(
  tx: number,
  ty: number,
  w: number,
  h: number,
  margin: number,
  test: (index: number, context: T) => boolean,
  context: T,
): boolean {
  const left = Math.max(0, tx - margin);
  const right = Math.min(ground.MAP_W, tx + w + margin);
  const bottom = Math.min(ground.MAP_H, ty + h + margin);
  for (let y = Math.max(0, ty - margin); y < bottom; y++) {
    for (let x = left; x < right; x++) if (test(y * ground.MAP_W + x, context)) return true;
  }
  return false;
}

function isPeaceClosed(index: number, side: SeatKey): boolean {
  return peaceBlocked(side, index % ground.MAP_W, Math.floor(index / ground.MAP_W));
}

function isRough(index: number): boolean {
  return !!ground.tileMap && ground.tileMap[index] !== T_GRASS;
}

/** Whether a building stands on a tile or is queued for it. */
function isTaken(index: number): boolean {
  return isBuiltOn(index) || !!ground.placementHold?.[index];
}

function isBuiltOn(index: number): boolean {
  return !!ground.buildingGrid?.[index];
}

/** Whether a building on a tile near the footprint is too close, because it or the new building needs a lane. */
function blocksLane(index: number, { lane, laneTiles }: Search): boolean {
  return isTaken(index) && (lane || !!laneTiles?.has(index));
}

function isIn(index: number, tiles: ReadonlySet<number>): boolean {
  return tiles.has(index);
}

function isBuiltOnOrReserved(index: number, reserved: ReadonlySet<number> | null): boolean {
  return isBuiltOn(index) || !!reserved?.has(index);
}

// ---------------------------------------------------------------- is there room at all?

/** The top-left tiles that the current call of `aiTurretRoom` has tried; shared by all sides. */
let aiRoomSeen = new Uint8Array(0);

/** Whether there is any room for a footprint. In a full base, this check saves many useless searches. */
export function aiTurretRoom({ side, walls, buildings }: Turn, w: number, h: number): boolean {
  const { MAP_W, MAP_H } = ground;
  const own = buildings;
  // With a footprint as large as the map, no building is left out as too far away.
  const everywhere = MAP_W + MAP_H;
  const rules = aiPlaceRules(side, own, frame.frameBuildings, 0, 0, everywhere, everywhere, islandLookup());
  if (aiRoomSeen.length === MAP_W * MAP_H) aiRoomSeen.fill(0);
  else aiRoomSeen = new Uint8Array(MAP_W * MAP_H);
  return rules.anchors.some((anchor) => hasRoomNear(anchor, rules, walls.wallReserved, w, h));
}

function hasRoomNear(
  anchor: Building,
  rules: PlacementRules,
  reserved: ReadonlySet<number> | null,
  w: number,
  h: number,
): boolean {
  const { MAP_W, MAP_H } = ground;
  const def = BDEF[anchor.type];
  const right = Math.min(MAP_W - w, anchor.tx + def.w + BUILD_RADIUS);
  const bottom = Math.min(MAP_H - h, anchor.ty + def.h + BUILD_RADIUS);
  for (let ty = Math.max(0, anchor.ty - BUILD_RADIUS - h); ty <= bottom; ty++) {
    for (let tx = Math.max(0, anchor.tx - BUILD_RADIUS - w); tx <= right; tx++) {
      const index = ty * MAP_W + tx;
      if (aiRoomSeen[index]) continue;
      aiRoomSeen[index] = 1;
      if (
        !someTile(tx, ty, w, h, 0, isRough, null) &&
        !someTile(tx, ty, w, h, 1, isBuiltOnOrReserved, reserved) &&
        aiPlaceOk(rules, tx, ty, w, h)
      ) {
        return true;
      }
    }
  }
  return false;
}

// ---------------------------------------------------------------- where nobody should build

/** Whether a tile lies on land where only other sides have a base. */
export function aiOnForeignBase({ side, economy, now }: Turn, tx: number, ty: number): boolean {
  const all = frame.frameBuildings;
  if (economy.foreignBodies?.t !== now || economy.foreignBodies.n !== all.length) {
    economy.foreignBodies = { t: now, n: all.length, set: aiForeignBaseBodies(side, all, landBodyAt) };
  }
  const { set } = economy.foreignBodies;
  return set.size > 0 && set.has(landBodyAt(tx, ty));
}

/** The landmasses on which other sides, allies included, have a base and this side has none. */
function aiForeignBaseBodies(side: SeatKey, all: readonly Building[], bodyAt: BodyLookup): Set<number> {
  const ours = new Set<number>();
  const theirs = new Set<number>();
  for (const b of all) {
    if (b.dead || b.side === 'neutral' || !AI_BASE_TYPES.has(b.type)) continue;
    const body = bodyAt(b.tx, b.ty);
    if (body !== 0) (b.side === side ? ours : theirs).add(body);
  }
  for (const body of ours) theirs.delete(body);
  return theirs;
}

/** Whether several buildings have lately been lost around (tx, ty). */
export function aiHotSpot(losses: readonly LossSpot[], tx: number, ty: number, now: number): boolean {
  let near = 0;
  for (const { x, y, t } of losses) {
    if (now - t > AI_HOT_SPOT_S || (x - tx) ** 2 + (y - ty) ** 2 > AI_HOT_SPOT_TILES ** 2) continue;
    if (++near >= AI_HOT_SPOT_LOSSES) return true;
  }
  return false;
}

/**
 * Whether an island side lacks power and has no room for another plant. Any new building that draws power would then
 * only switch off others.
 */
export function aiPowerStarved(
  island: boolean,
  planned: number,
  noRoomAt: ReadonlyMap<string, number>,
  now: number,
): boolean {
  return island && planned < 0 && now - (noRoomAt.get('pwrPOWER_PLANT') ?? NEVER) <= AI_HOME_FULL_S;
}
