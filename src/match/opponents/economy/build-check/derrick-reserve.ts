import { UPGRADE_DATA } from '../../../world/buildings';
import type { Building } from '../../../world/entity';
import { getOil } from '../../../world/oil';
import { getAllBuildings } from '../../own';
import type { Turn } from '../../turn';

import { aiDerrickReserve, aiSaveCheck, aiSaveDone, aiUpgradeCap } from '../saving';
import { startUpgrade } from '../upkeep';
import { isUpgradable } from './census';

/** Upgrades the next derrick before any tier can spend the oil. Until there is enough oil, no units are bought. */
export function upgradeNextDerrick(t: Turn): void {
  const { phase, pDef, saving } = t;
  const upgrades = UPGRADE_DATA.OIL_DERRICK;
  saving.derrickReserve = 0;
  if (!upgrades || saving.savingForTech) return;
  const cap = aiUpgradeCap(pDef, 'OIL_DERRICK', upgrades.maxLevel);
  const derricks = getAllBuildings(t, 'OIL_DERRICK').filter(isUpgradable);
  const next = lowestBelow(derricks, cap);
  const levels = derricks.map(({ upgradeLevel }) => upgradeLevel);
  const { upgradeCosts } = upgrades;
  const reserve = aiDerrickReserve(levels, phase, cap, upgradeCosts);
  if (!next || reserve === 0) return;

  const bank = getOil(t.side);
  if (bank < reserve) {
    if (aiSaveCheck(t, 'DERRICK_UPGRADE', reserve, bank, true)) saving.derrickReserve = reserve;
  } else if (startUpgrade(t, next, upgradeCosts[next.upgradeLevel - 1], next.upgradeLevel)) {
    aiSaveDone(t, 'DERRICK_UPGRADE');
  }
}

function lowestBelow(derricks: readonly Building[], cap: number): Building | null {
  let lowest: Building | null = null;
  for (const derrick of derricks) {
    if (derrick.upgradeLevel < (lowest?.upgradeLevel ?? cap)) lowest = derrick;
  }
  return lowest;
}
