import { BDEF } from '../../../world/buildings';
import type { Building, Unit } from '../../../world/entity';
import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { PersonalityKey } from '../../../world/personalities';
import type { AIState } from '../../../world/records/opponents';
import { type ResearchKey, type SideResearch, TECH_RESEARCH } from '../../../world/research';
import { ground, match, sides } from '../../../world/state';
import { UDEF } from '../../../world/units';
import type { BuildCheck } from '../build-check';
import { rear } from '../build-check/base-points';
import { isFinished } from '../build-check/census';
import { hasPowerForMore } from '../build-check/power';
import { aiQueuedCount } from '../placement-queue';
import { AI_RESEARCH_LATE_LEVEL, AI_RESEARCH_NEEDS, AI_RESEARCH_ORDER } from '../research-plans';
import { AI_NO_ROOM_S } from '../site-search';
import { aiTechLotWanted } from '../wealth';

interface ResearchPick {
  key: ResearchKey;
  /** The level it buys. */
  level: number;
  cost: number;
}

/** Keeps ground for the Tech Center, builds it, and has it research one thing after another. */
export function runResearch(check: BuildCheck): void {
  const { st, h } = check.t;
  const centers = h.getAllBuildings('TECH_CENTER');
  const finished = centers.find(isFinished);
  const owned = centers.length + aiQueuedCount(st, 'TECH_CENTER');
  holdLot(check, owned);
  if (st.savingForTech) return;
  if (owned === 0) buyTechCenter(check);
  if (finished) research(check, finished);
}

// ---------------------------------------------------------------- the Tech Center

/** A small island fills up long before the side can pay for its Tech Center. */
function holdLot(check: BuildCheck, owned: number): void {
  const { st, h, now, pDef } = check.t;
  if (!aiTechLotWanted(pDef, match.islandMaps, owned, st.evolve?.ladder)) {
    st.tcLot = null;
    return;
  }
  if (!isLotFree(st)) st.tcLot = null;
  if (st.tcLot || now - (st.noRoomAt.get('tcLot') ?? NEVER) < AI_NO_ROOM_S) return;
  const size = BDEF.TECH_CENTER;
  const spot = h.findBuildSpot(size.w, size.h, ...rear(check, 5, 8));
  if (spot) st.tcLot = { tx: spot.tx, ty: spot.ty, w: size.w, h: size.h };
  else st.noRoomAt.set('tcLot', now);
}

function isLotFree(st: AIState): boolean {
  const { buildingGrid, placementHold, MAP_W, MAP_H } = ground;
  return (
    aiTechLotFree(st.tcLot, buildingGrid, st.wallReserved, MAP_W, MAP_H) &&
    aiTechLotFree(st.tcLot, placementHold, null, MAP_W, MAP_H)
  );
}

/** Whether a held lot, with a tile around it, is free on a grid and of reserved tiles. */
export function aiTechLotFree(
  lot: AIState['tcLot'],
  grid: Readonly<Uint8Array> | null,
  reserved: ReadonlySet<number> | null,
  mapW: number,
  mapH: number,
): boolean {
  if (!lot) return false;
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

function buyTechCenter(check: BuildCheck): void {
  const { st, h, phase, pDef } = check.t;
  const from = st.personality === 'techer' ? 2 : 3;
  if (pDef.noTechCenter || phase < from || !hasPowerForMore(check) || !h.canAfford(BDEF.TECH_CENTER.cost)) return;
  const lot = st.tcLot;
  // The search keeps everything off the lot, this building included.
  st.tcLot = null;
  const [tx, ty] = lot ? [lot.tx, lot.ty] : rear(check, 5, 8);
  if (!h.build('TECH_CENTER', tx, ty)) st.tcLot = lot;
}

// ---------------------------------------------------------------- research

function research(check: BuildCheck, center: Building): void {
  const { st, side, h, buildings, units } = check.t;
  if (center.researchKey || center.researchQueue.length > 0) return;
  const levels = sides.techResearch[side];
  const pick = aiPickResearch(st.personality, levels, buildings, units, h.canAfford, st.researchSink);
  if (!pick) return;
  h.spend(pick.cost);
  center.researchKey = pick.key;
  center.researchTimer = 0;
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
    if (level >= (late ? maxLevel : Math.min(maxLevel, AI_RESEARCH_LATE_LEVEL))) continue;
    const cost = costs[level];
    if (canAfford(cost) && aiResearchUseful(key, buildings, units)) return { key, level: level + 1, cost };
  }
  return null;
}

/** Whether a research improves anything the side owns. */
export function aiResearchUseful(key: ResearchKey, buildings: readonly Building[], units: readonly Unit[]): boolean {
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
  return list.some((entity) => entity.type === type && !entity.dead);
}

function ownsMover(units: readonly Unit[], moveType: 'sea' | 'air'): boolean {
  return units.some((unit) => UDEF[unit.type].moveType === moveType && !unit.dead);
}
