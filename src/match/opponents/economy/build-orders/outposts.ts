import { BUILD_RADIUS } from '../../../economy/placement';
import { landBodyAt } from '../../../movement/path/terrain-bodies';
import { BDEF, type BuildingType } from '../../../world/buildings';
import { type Building, getLivingBuilding } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import type { Point, Tile } from '../../../world/records/geometry';
import { frame } from '../../../world/state';
import type { Turn } from '../../turn';
import { settlesLand } from '../building-kinds';
import { AI_TERRITORY_MARGIN, AI_TERRITORY_MAX, aiFoeCCs, aiTerritoryOk } from '../extractors/reach';
import { findBuildSpot } from '../site-search';
import { type BodyLookup, baseBodies } from '../site-search/placement-rules';

/*
 * When a side's home island is full, its power plants go to other islands that it has settled. Once the side is rich,
 * it also builds on new islands, beside its derricks and platforms.
 */

/** At most this many islands are tried for one building, the nearest first. */
const AI_OUTPOST_TRIES = 3;

/** A building beside which a new one could go, and how far it is from home in tiles. */
interface Candidate {
  building: Building;
  body: number;
  distance: number;
}

/** Ground for a power plant on another island that the side has settled. */
export function findPowerIsland(t: Turn, type: BuildingType): Tile | null {
  const { tx, ty } = homeTile(t);
  return findBeside(t, type, aiPowerSites(t.buildings, tx, ty, landBodyAt), false, false);
}

/** Ground beside one of the side's derricks or platforms, on an island that it has not settled. */
export function findOutpost(t: Turn, type: BuildingType, lane: boolean): Tile | null {
  const { tx, ty } = homeTile(t);
  const foeCCs = aiFoeCCs(frame.frameBuildings, t.side);
  return findBeside(t, type, aiOutpostAnchors(t.buildings, tx, ty, landBodyAt, foeCCs), lane, true);
}

function homeTile(t: Turn): Tile {
  const { baseX, baseY } = t;
  return getLivingBuilding(t.cmdCenter) ?? { tx: baseX, ty: baseY };
}

function findBeside(
  t: Turn,
  type: BuildingType,
  neighbours: readonly Building[],
  lane: boolean,
  outpost: boolean,
): Tile | null {
  const { w, h, nearWater } = BDEF[type];
  for (const { type: neighbour, tx, ty } of neighbours) {
    const spot = findBuildSpot(t, w, h, tx, ty, { nearWater, lane, outpost });
    if (!spot) continue;
    const name = EXTRACTOR_NAMES[neighbour] ?? neighbour;
    hooks.aiLog?.(t.side, `OUTPOST ${type}: home is full, building by the ${name} at (${tx},${ty})`);
    return spot;
  }
  return null;
}

const EXTRACTOR_NAMES: { readonly [type in BuildingType]?: string } = {
  OIL_DERRICK: 'derrick',
  OIL_PLATFORM: 'platform',
};

/** For each settled island except home, the side's building that is nearest to home; the nearest islands first. */
export function aiPowerSites(own: readonly Building[], cx: number, cy: number, bodyAt: BodyLookup): Building[] {
  const home = bodyAt(cx, cy);
  const candidates: Candidate[] = [];
  for (const building of own) {
    if (building.dead || building.constructing || !settlesLand(building)) continue;
    const body = bodyAt(building.tx, building.ty);
    if (body !== home) addCandidate(candidates, building, body, cx, cy);
  }
  return nearestOfEachBody(candidates);
}

/**
 * For each island that the side has not settled, its extractor that is nearest to home. Only extractors in its own
 * territory count.
 */
export function aiOutpostAnchors(
  own: readonly Building[],
  cx: number,
  cy: number,
  bodyAt: BodyLookup,
  foeCCs: readonly Point[] | null,
): Building[] {
  const base = baseBodies(own, bodyAt);
  const candidates: Candidate[] = [];
  for (const building of own) {
    if (building.dead || building.constructing) continue;
    const body = freshBodyBy(building, base, bodyAt);
    if (!base.has(body)) addCandidate(candidates, building, body, cx, cy);
  }
  const isOurs = ({ building: { tx, ty }, distance }: Candidate) =>
    !foeCCs || aiTerritoryOk(tx, ty, distance, foeCCs, AI_TERRITORY_MAX, AI_TERRITORY_MARGIN);
  return nearestOfEachBody(candidates.filter(isOurs));
}

/**
 * The island on which an extractor lets the side build: a derrick's own, or the unsettled one nearest to a platform.
 */
function freshBodyBy({ type, tx, ty }: Building, base: ReadonlySet<number>, bodyAt: BodyLookup): number {
  if (type === 'OIL_DERRICK') return bodyAt(tx, ty);
  return type === 'OIL_PLATFORM' ? nearestFreshBody(tx, ty, base, bodyAt) : 0;
}

function nearestFreshBody(tx: number, ty: number, base: ReadonlySet<number>, bodyAt: BodyLookup): number {
  let nearest = 0;
  let nearestDSq = BUILD_RADIUS ** 2 + 1;
  for (let dy = -BUILD_RADIUS; dy <= BUILD_RADIUS; dy++) {
    for (let dx = -BUILD_RADIUS; dx <= BUILD_RADIUS; dx++) {
      const dSq = dx * dx + dy * dy;
      if (dSq >= nearestDSq) continue;
      const body = bodyAt(tx + dx, ty + dy);
      if (body === 0 || base.has(body)) continue;
      nearest = body;
      nearestDSq = dSq;
    }
  }
  return nearest;
}

function addCandidate(candidates: Candidate[], building: Building, body: number, cx: number, cy: number): void {
  if (body !== 0) candidates.push({ building, body, distance: Math.hypot(building.tx - cx, building.ty - cy) });
}

function nearestOfEachBody(candidates: Candidate[]): Building[] {
  candidates.sort((a, b) => a.distance - b.distance);
  const tried = new Set<number>();
  const chosen: Building[] = [];
  for (const { building, body } of candidates) {
    if (tried.has(body) || chosen.length === AI_OUTPOST_TRIES) continue;
    tried.add(body);
    chosen.push(building);
  }
  return chosen;
}
