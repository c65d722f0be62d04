import { extractorEnemyClear, extractorInReach } from '../../economy/placement';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Unit } from '../../world/entity';
import { gridQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { findNearestOil, findNearestSeaOil } from '../../world/oil-spots';
import { peaceBlocked } from '../../world/peace';
import type { Point, Tile } from '../../world/records/geometry';
import { frame, ground, match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { aiChatRival } from '../chat/addressees';
import { aiChatEvent } from '../chat/candidates';
import { canAfford, spend } from '../own';
import type { Phase, Turn } from '../turn';
import { baseTile } from './base-tile';
import { build } from './build-orders';
import { AI_PLATFORM_RAID_THRESH, AI_PLATFORM_RAID_WINDOW, aiRecentLosses, aiTileContested } from './extractors/losses';
import {
  AI_HOME_WATERS,
  AI_TERRITORY_MARGIN,
  AI_TERRITORY_MAX,
  AI_TERRITORY_MAX_CALM,
  aiCalmTerritory,
  aiDerrickReach,
  aiFoeCCs,
  aiPlatformRaidReach,
  aiPlatformReach,
  aiTerritoryOk,
  alliedCCs,
  type Deposit,
  isAllysOil,
  oilNearHostileBuilding,
} from './extractors/reach';
import type { OilSkips } from './memory';
import { aiCalmProvoked, aiQueuePlacement } from './placement-queue';
import { aiOnForeignBase } from './site-search';

/** From this match second on, a side also claims oil beyond its reach if its base is clearly the nearest. */
const AI_TERRITORY_AFTER_S = 300;
/** How many deposits are considered: before `AI_TERRITORY_AFTER_S`, from then on, and at sea. */
const OIL_CANDIDATES = 40;
const OIL_CANDIDATES_LATE = 60;
const SEA_OIL_CANDIDATES = 60;

/**
 * The most platforms that a side buys in a build check on island maps, and for how many seconds a free deposit, once
 * found, is assumed to stay free.
 */
export const AI_PLATFORM_PER_CHECK = 3;
export const AI_PLATFORM_SPOT_FRESH_S = 20;

/** How far out a side builds derricks in each phase: this share of the map's width, but at most this many tiles. */
const DERRICK_REACH: Readonly<Record<Phase, readonly [share: number, most: number]>> = {
  1: [0.25, 26],
  2: [0.5, 40],
  3: [0.8, 55],
};

/** Oil is left to an enemy with a building less than this many tiles away along both axes. */
const HOSTILE_OIL = 10;
/** No derrick or platform is built with an armed enemy this near, in tiles: it would soon be lost. */
const AI_EXTRACTOR_THREAT_R = 12;
/** Far oil at sea is left to an enemy with a building this near to it, in tiles, unless one of ours is nearer. */
const THEIR_OIL_R = 20;

// ---------------------------------------------------------------- derricks

/** Pays for a derrick at the nearest oil tile that the side may claim. */
export function buildDerrick(t: Turn): boolean {
  const { baseX, baseY, economy, now } = t;
  const base = baseTile(t, baseX, baseY + 2);
  const isLate = now >= AI_TERRITORY_AFTER_S;
  const deposits = findNearestOil(base.tx, base.ty, isLate ? OIL_CANDIDATES_LATE : OIL_CANDIDATES);
  const reach = derrickReach(t, deposits);
  const mayClaim = isLate ? territoryTest(t) : null;
  const claimed = claimedTiles(t, 'OIL_DERRICK', deposits);
  economy.derrickSkips = noSkips();

  for (const deposit of deposits) {
    const isFar = deposit.dist > reach;
    const refusal = isFar && !mayClaim?.(deposit) ? 'far' : derrickRefusal(t, deposit, claimed);
    if (refusal) economy.derrickSkips[refusal]++;
    else if (build(t, 'OIL_DERRICK', deposit.tx, deposit.ty, () => noteDerrick(t, deposit, isFar))) return true;
  }
  return false;
}

function derrickReach(t: Turn, deposits: readonly Deposit[]): number {
  const { derrickReach } = t.pDef;
  if (derrickReach) {
    return aiDerrickReach(derrickReach, t.now, t.economy.calmLateJitter, deposits, match.islandMaps);
  }
  const [share, most] = DERRICK_REACH[t.phase];
  return Math.min(ground.MAP_W * share, most);
}

function derrickRefusal(t: Turn, { tx, ty }: Tile, claimed: ReadonlySet<number>): keyof OilSkips | null {
  const { side, economy, now } = t;
  const all = frame.frameBuildings;
  if (claimed.has(tileIndex(tx, ty))) return 'claimed';
  if (oilNearHostileBuilding(tx, ty, HOSTILE_OIL, side)) return 'hostile';
  if (aiOnForeignBase(t, tx, ty)) return 'hostile';
  if (!extractorEnemyClear(tx, ty, side, all)) return 'hostile';
  if (!extractorInReach('OIL_DERRICK', tx, ty, side, all)) return 'far';
  const losses = economy.derrickDestroyLog.get(`${tx},${ty}`);
  if (aiTileContested(losses, now, match.islandMaps)) return 'paused';
  return isUnderGuns(side, tx, ty) ? 'hostile' : null;
}

/** Runs only when the derrick is placed, so that a dropped order isn't taken for a lost derrick. */
function noteDerrick(t: Turn, { tx, ty, dist }: Deposit, isClaim: boolean): void {
  const { side, economy, now } = t;
  economy.derrickBuiltAt.set(`${tx},${ty}`, now);
  if (!isClaim) return;
  hooks.aiLog?.(side, `EXPAND: derrick at (${tx},${ty}) ${Math.round(dist)} tiles out, in its own territory`);
  aiChatEvent(side, 'expanded', { to: aiChatRival(t) });
}

// ---------------------------------------------------------------- platforms

/** Pays for a platform at the nearest deposit at sea that the side may claim. */
export function buildPlatform(t: Turn): boolean {
  const { side, baseX, baseY, economy, now } = t;
  const base = baseTile(t, baseX, baseY);
  const deposits = findNearestSeaOil(base.tx, base.ty, SEA_OIL_CANDIDATES);
  const isRaided = aiRecentLosses(economy.platformDestroyLog, now, AI_PLATFORM_RAID_WINDOW) >= AI_PLATFORM_RAID_THRESH;
  const reach = platformReach(t.phase, isRaided, deposits);
  const mayClaim = now >= AI_TERRITORY_AFTER_S && !isRaided ? territoryTest(t) : null;
  const claimed = claimedTiles(t, 'OIL_PLATFORM', deposits);
  const isTheirs = rivalWatersTest(side);
  economy.platformSkips = noSkips();

  for (const deposit of deposits) {
    const { tx, ty, dist } = deposit;
    const isFar = dist > reach;
    const refusal = isFar && !mayClaim?.(deposit) ? 'far' : platformRefusal(t, deposit, claimed, isTheirs);
    if (refusal) economy.platformSkips[refusal]++;
    if (refusal || peaceBlocked(side, tx, ty)) continue;

    economy.platformSpotAt = now;
    const { cost } = BDEF.OIL_PLATFORM;
    if (!canAfford(t, cost)) return false;
    spend(t, cost);
    aiQueuePlacement(t, 'OIL_PLATFORM', tx, ty, () => notePlatform(t, deposit, isFar));
    return true;
  }
  return false;
}

function platformReach(phase: Phase, isRaided: boolean, deposits: readonly Deposit[]): number {
  const reach = aiPlatformReach(phase, match.islandMaps);
  return isRaided && reach > AI_HOME_WATERS ? aiPlatformRaidReach(reach, deposits) : reach;
}

function platformRefusal(
  { side, economy, now }: Turn,
  { tx, ty, dist }: Deposit,
  claimed: ReadonlySet<number>,
  isTheirs: (tx: number, ty: number) => boolean,
): keyof OilSkips | null {
  const all = frame.frameBuildings;
  const index = tileIndex(tx, ty);
  if (claimed.has(index)) return 'claimed';
  if (oilNearHostileBuilding(tx, ty, HOSTILE_OIL, side)) return 'hostile';
  if (!extractorEnemyClear(tx, ty, side, all)) return 'hostile';
  if (!extractorInReach('OIL_PLATFORM', tx, ty, side, all)) return 'far';
  if (ground.buildingGrid?.[index] || ground.placementHold?.[index]) return 'claimed';
  const losses = economy.platformDestroyLog.get(`${tx},${ty}`);
  if (aiTileContested(losses, now, match.islandMaps)) return 'paused';
  if (isUnderGuns(side, tx, ty)) return 'hostile';
  return dist > AI_HOME_WATERS && isTheirs(tx, ty) ? 'hostile' : null;
}

function isUnderGuns(side: SideKey, tx: number, ty: number): boolean {
  const x = (tx + 0.5) * TILE;
  const y = (ty + 0.5) * TILE;
  const r = AI_EXTRACTOR_THREAT_R * TILE;
  return aiArmedHostileNear(gridQuery(x, y, r), side, x, y, r);
}

/** Whether an armed enemy in `list` stands within `r` pixels of a point. */
function aiArmedHostileNear(
  list: readonly (Unit | null | undefined)[],
  side: SideKey,
  x: number,
  y: number,
  r: number,
): boolean {
  for (const unit of list) {
    if (!unit || unit.dead || unit.isBuilding || !unit.side || areAllies(side, unit.side)) continue;
    if (unit.def.attack > 0 && (unit.x - x) ** 2 + (unit.y - y) ** 2 <= r * r) return true;
  }
  return false;
}

/** Returns a test whether rivals are nearer to a deposit. The test lists the buildings when it is first called. */
function rivalWatersTest(side: SideKey): (tx: number, ty: number) => boolean {
  let own: Point[] | null = null;
  const foe: Point[] = [];
  return (tx, ty) => {
    if (!own) {
      own = [];
      for (const { dead, type, side: owner, x, y } of frame.frameBuildings) {
        if (dead || type === 'OIL_PLATFORM' || type === 'WALL') continue;
        (areAllies(side, owner) ? own : foe).push({ x: x / TILE, y: y / TILE });
      }
    }
    return aiSeaOilIsTheirs(tx, ty, own, foe, THEIR_OIL_R);
  };
}

/** Whether a hostile building is within `radius` of a deposit, and no own building is as near; all in tiles. */
function aiSeaOilIsTheirs(
  tx: number,
  ty: number,
  own: readonly Point[],
  hostile: readonly Point[],
  radius: number,
): boolean {
  const theirs = nearestSq(hostile, tx, ty);
  return theirs <= radius * radius && theirs < nearestSq(own, tx, ty);
}

function nearestSq(points: readonly Point[], x: number, y: number): number {
  let nearest = Number.POSITIVE_INFINITY;
  for (const point of points) nearest = Math.min(nearest, (point.x - x) ** 2 + (point.y - y) ** 2);
  return nearest;
}

function notePlatform(t: Turn, { tx, ty }: Deposit, isClaim: boolean): void {
  const { side, economy, now } = t;
  economy.platformBuiltAt.set(`${tx},${ty}`, now);
  if (isClaim) aiChatEvent(side, 'expanded', { to: aiChatRival(t) });
  const { cost } = BDEF.OIL_PLATFORM;
  hooks.aiLog?.(side, `BUILD OIL_PLATFORM at (${tx},${ty}) cost=${cost} oil=${Math.floor(getOil(side))} [offshore]`);
}

// ---------------------------------------------------------------- what both share

/** Tiles that are taken: by any side's extractor of the type, by an order for one, or as oil at an ally's home. */
function claimedTiles({ side, economy }: Turn, type: BuildingType, deposits: readonly Deposit[]): Set<number> {
  const claimed = new Set<number>();
  const allies = alliedCCs(frame.frameBuildings, side);
  for (const deposit of deposits) if (isAllysOil(deposit, allies)) claimed.add(tileIndex(deposit.tx, deposit.ty));
  for (const b of frame.frameBuildings) if (b.type === type) claimed.add(tileIndex(b.tx, b.ty));
  for (const b of economy.placeQueue) if (b.type === type) claimed.add(tileIndex(b.tx, b.ty));
  return claimed;
}

function tileIndex(tx: number, ty: number): number {
  return ty * ground.MAP_W + tx;
}

/** Returns a test whether a deposit lies in the side's own territory. */
function territoryTest(t: Turn): (deposit: Deposit) => boolean {
  const { side, now } = t;
  const foeCCs = aiFoeCCs(frame.frameBuildings, side);
  let max = AI_TERRITORY_MAX;
  let margin = AI_TERRITORY_MARGIN;
  if (t.pDef.derrickReach) {
    const stage = aiCalmTerritory(now, aiCalmProvoked(t));
    max = Math.max(AI_TERRITORY_MAX_CALM, stage.max);
    margin = stage.margin;
  }
  return ({ tx, ty, dist }) => aiTerritoryOk(tx, ty, dist, foeCCs, max, margin);
}

function noSkips(): OilSkips {
  return { far: 0, claimed: 0, hostile: 0, paused: 0 };
}
