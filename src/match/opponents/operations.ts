import type { BuildingType } from '../world/buildings';
import type { Building } from '../world/entity';
import type { SeatKey } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import type { AIBinding, AIHelpers, AIState } from '../world/records/opponents';
import { clock, frame } from '../world/state';
import { statsOilSpent } from '../world/statistics';
import { build } from './economy/build-orders';
import { detectChokePoints, updateDefenseArc } from './economy/defence-arc';
import { buildDerrick, buildPlatform } from './economy/extractors';
import { findBuildSpot } from './economy/site-search';
import { buildTurret } from './economy/turrets';
import { shellSpot } from './economy/turrets/shell';
import { onBuildingDamaged, tacticalRetreat } from './military/defence';
import { assessThreat, updateAggression } from './military/threat';
import { launchAttack } from './military/wave-launch';

const NONE: readonly Building[] = [];

/** Binds everything one opponent can do to its side, its start tile and its memory. */
export function makeAIHelpers(side: SeatKey, baseX: number, baseY: number, st: AIState): AIHelpers {
  const h: AIHelpers = {
    getAllBuildings: makeBuildingIndex(side),
    canAfford: (cost) => getOil(side) >= cost,
    spend(amount) {
      setOil(side, getOil(side) - amount);
      st.oil = getOil(side);
      statsOilSpent(side, amount);
    },
    findBuildSpot: (w, h, preferX, preferY, wants) => findBuildSpot(ai, w, h, preferX, preferY, wants),
    build: (type, px, py, onPlaced) => build(ai, type, px, py, onPlaced),
    buildTurret: (type) => buildTurret(ai, type),
    buildDerrick: () => buildDerrick(ai),
    buildPlatform: () => buildPlatform(ai),
    shellSpot: (type) => shellSpot(ai, type),
    launchAttack: (attackers, phase, options) => launchAttack(ai, attackers, phase, options),
    assessThreat: () => assessThreat(ai),
    updateAggression: () => updateAggression(ai),
    tacticalRetreat: (x, y) => tacticalRetreat(ai, x, y),
    onBuildingDamaged: (building, attacker, amount) => onBuildingDamaged(ai, building, attacker, amount),
    updateDefenseArc: () => updateDefenseArc(ai),
    detectChokePoints: () => detectChokePoints(ai),
  };
  const ai: AIBinding = { side, baseX, baseY, st, h };
  return h;
}

/**
 * Answers a side's buildings by type. The passes ask many times a frame, so the side's list is sorted once, and
 * again only when a placement has made it longer meanwhile.
 */
function makeBuildingIndex(side: SeatKey): (type: BuildingType) => readonly Building[] {
  const byType = new Map<BuildingType, Building[]>();
  let sortedAt = Number.NaN;
  let sortedLength = -1;
  return (type) => {
    const own = frame.frameSideBuildings[side] ?? NONE;
    if (sortedAt !== clock.gameTime || sortedLength !== own.length) {
      sortedAt = clock.gameTime;
      sortedLength = own.length;
      sortByType(own, byType);
    }
    return byType.get(type) ?? NONE;
  };
}

function sortByType(own: readonly Building[], byType: Map<BuildingType, Building[]>): void {
  for (const list of byType.values()) list.length = 0;
  for (const building of own) {
    const list = byType.get(building.type);
    if (list) list.push(building);
    else byType.set(building.type, [building]);
  }
}
