/*
 * Runs the Tech Center part of a side's turn: it keeps a plot reserved, orders the building on it,
 * and then spends oil on research. `runResearch` drives each step in that order, and the plot in
 * `economy.tcLot` carries over from one turn to the next. Choosing a research is kept apart in
 * `aiPickResearch`, which changes nothing: it walks the personality's plan and returns the first
 * entry that is below its level cap, affordable and useful.
 */
import { buyResearch } from '../../../economy/purchases';
import { isFinished } from '../../../world/building-states';
import { BDEF } from '../../../world/buildings';
import type { Building, Unit } from '../../../world/entity';
import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { PersonalityKey } from '../../../world/personalities';
import { type ResearchKey, type SideResearch, TECH_RESEARCH } from '../../../world/research';
import { ground, match, sides } from '../../../world/state';
import { canAfford, getAllBuildings } from '../../own';
import type { Turn } from '../../turn';
import { rear } from '../build-check/base-points';
import { hasPowerForMore } from '../build-check/power';
import { build } from '../build-orders';
import type { Economy } from '../memory';
import { aiQueuedCount } from '../placement-queue';
import { AI_RESEARCH_LATE_LEVEL, AI_RESEARCH_NEEDS, AI_RESEARCH_ORDER } from '../research-plans';
import { AI_NO_ROOM_S, findBuildSpot } from '../site-search';
import { aiTechLotWanted } from '../wealth';

interface ResearchPick {
  key: ResearchKey;
  /** The level that the research buys. */
  level: number;
  cost: number;
}

/** Reserves ground for the Tech Center, builds it, and then researches one thing after another. */
export function runResearch(t: Turn): void {
  const centers = getAllBuildings(t, 'TECH_CENTER');
  const finished = centers.find(isFinished);
  // Unfinished and queued centers count too, so a second one isn't ordered while the first is on
  // its way.
  const owned = centers.length + aiQueuedCount(t, 'TECH_CENTER');
  // Runs before the check for saving, so the plot stays reserved even on turns when nothing may be
  // bought.
  holdLot(t, owned);
  if (t.saving.savingForTech) return;
  if (owned === 0) buyTechCenter(t);
  if (finished) research(t, finished);
}

// ---------------------------------------------------------------- the Tech Center

/** Reserves ground for the Tech Center. Otherwise a small island would be full before the side can pay for it. */
function holdLot(t: Turn, owned: number): void {
  const { now, pDef, economy } = t;
  if (!aiTechLotWanted(pDef, match.islandMaps, owned, t.evolve?.ladder)) {
    economy.tcLot = null;
    return;
  }
  // A plot that has been built on or claimed since is dropped first, so that a new search can
  // follow in the same turn.
  if (!isLotFree(t)) economy.tcLot = null;
  // After a failed search the side waits `AI_NO_ROOM_S` before it tries again.
  if (economy.tcLot || now - (economy.noRoomAt.get('tcLot') ?? NEVER) < AI_NO_ROOM_S) return;
  const size = BDEF.TECH_CENTER;
  const spot = findBuildSpot(t, size.w, size.h, ...rear(t, 5, 8));
  if (spot) economy.tcLot = { tx: spot.tx, ty: spot.ty, w: size.w, h: size.h };
  else economy.noRoomAt.set('tcLot', now);
}

function isLotFree({ economy, walls }: Turn): boolean {
  const { buildingGrid, placementHold, MAP_W, MAP_H } = ground;
  return (
    aiTechLotFree(economy.tcLot, buildingGrid, walls.wallReserved, MAP_W, MAP_H) &&
    aiTechLotFree(economy.tcLot, placementHold, null, MAP_W, MAP_H)
  );
}

/** Whether a lot and the tiles around it are free: not set in `grid` and not in `reserved`. */
export function aiTechLotFree(
  lot: Economy['tcLot'],
  grid: Readonly<Uint8Array> | null,
  reserved: ReadonlySet<number> | null,
  mapW: number,
  mapH: number,
): boolean {
  // Without a plot the answer is false, which sends `holdLot` on to its search.
  if (!lot) return false;
  // The scan includes a border of one tile, cut off at the map edge. A plot at tx 10 with a width
  // of 3 covers 10 to 12, so columns 9 to 13 are checked.
  const right = Math.min(mapW - 1, lot.tx + lot.w);
  const bottom = Math.min(mapH - 1, lot.ty + lot.h);
  for (let ty = Math.max(0, lot.ty - 1); ty <= bottom; ty++) {
    for (let tx = Math.max(0, lot.tx - 1); tx <= right; tx++) {
      const index = ty * mapW + tx;
      if (grid?.[index] || reserved?.has(index)) return false;
    }
  }
  return true;
}

function buyTechCenter(t: Turn): void {
  const { phase, pDef, economy } = t;
  const from = pDef.techFirst ? 2 : 3;
  if (pDef.noTechCenter || phase < from || !hasPowerForMore(t) || !canAfford(t, BDEF.TECH_CENTER.cost)) return;
  const lot = economy.tcLot;
  // Frees the lot first: otherwise the search would keep the Tech Center off it, too.
  economy.tcLot = null;
  const [tx, ty] = lot ? [lot.tx, lot.ty] : rear(t, 5, 8);
  // If the order fails, the plot is reserved again and the ground isn't lost to other buildings.
  if (!build(t, 'TECH_CENTER', tx, ty)) economy.tcLot = lot;
}

// ---------------------------------------------------------------- research

function research(t: Turn, center: Building): void {
  const { side, buildings, units, economy } = t;
  // Gives a center nothing new while it has research running or queued.
  if (center.researchKey || center.researchQueue.length > 0) return;
  const levels = sides.techResearch[side];
  const pick = aiPickResearch(
    t.personality,
    levels,
    buildings,
    units,
    (cost) => canAfford(t, cost),
    economy.researchSink,
  );
  if (!pick) return;
  if (buyResearch(center, pick.key)) return;
  t.oil = getOil(side);
  const bank = Math.floor(getOil(side));
  hooks.aiLog?.(side, `RESEARCH ${pick.key} Lv${pick.level} cost=${pick.cost} oil=${bank}`);
}

/** The next research of a personality's plan that the side can use and pay for. */
export function aiPickResearch(
  personality: PersonalityKey,
  levels: Readonly<SideResearch>,
  buildings: readonly Building[],
  units: readonly Unit[],
  canAfford: (cost: number) => boolean,
  late: boolean,
): ResearchPick | null {
  for (const key of AI_RESEARCH_ORDER[personality] ?? AI_RESEARCH_ORDER.normal ?? []) {
    const { maxLevel, costs } = TECH_RESEARCH[key];
    const level = Number(levels[key]);
    // Until `late` is set, each research stops at `AI_RESEARCH_LATE_LEVEL`, or at its own maximum
    // if that is lower.
    if (level >= (late ? maxLevel : Math.min(maxLevel, AI_RESEARCH_LATE_LEVEL))) continue;
    // `costs` is indexed by the level already reached: at level 1, `costs[1]` is the price of
    // level 2, and the pick reports level 2.
    const cost = costs[level];
    // An entry that is too dear or of no use is passed over, so a cheaper one further down the
    // plan can be chosen before it.
    if (canAfford(cost) && aiResearchUseful(key, buildings, units)) return { key, level: level + 1, cost };
  }
  return null;
}

/** Whether a research improves anything the side owns. */
function aiResearchUseful(key: ResearchKey, buildings: readonly Building[], units: readonly Unit[]): boolean {
  // A need is either missing (always useful), a group marked with `@`, or the type name of one
  // building or unit.
  const need = AI_RESEARCH_NEEDS[key];
  switch (need) {
    case undefined:
      return true;
    case '@naval':
      return ownsType(buildings, 'NAVAL_DOCK') || ownsMover(units, 'sea');
    case '@air':
      return ownsType(buildings, 'AIRFIELD') || ownsMover(units, 'air');
    default:
      return ownsType(buildings, need) || ownsType(units, need);
  }
}

function ownsType(list: readonly (Building | Unit)[], type: string): boolean {
  // Buildings still under construction count as owned here.
  return list.some((entity) => entity.type === type && !entity.dead);
}

function ownsMover(units: readonly Unit[], moveType: 'sea' | 'air'): boolean {
  return units.some((unit) => unit.def.moveType === moveType && !unit.dead);
}
