import { getBuildingPower } from '../../../economy/power';
import { isFinished } from '../../../world/building-states';
import { BDEF } from '../../../world/buildings';
import { match } from '../../../world/state';
import { canAfford } from '../../own';
import type { Turn } from '../../turn';
import { build } from '../build-orders';

import { aiPowerStarved } from '../site-search';
import { rear } from './base-points';

/** Another plant is wanted if less power than this would be free once everything ordered is finished. */
const SPARE_POWER = 10;
/** No plant is wanted while the supply is at least this many times the power in use. */
const ENOUGH_SUPPLY = 2.5;
/** At most this many emergency plants in one build check. */
const AI_POWER_EMERGENCY_MAX = 4;
/** Free power that one more building needs. */
const POWER_FOR_ONE_MORE = 2;

/**
 * Adds up the power that is supplied and used. If the planned buildings will need more than there is, plants are
 * ordered at once, whatever the budgets say.
 */
export function balancePower(t: Turn): void {
  const { check } = t;
  addUpStanding(t);
  let pendingSupply = 0;
  let pendingDraw = 0;
  for (const [type, count] of check.pendingTypes) {
    const { power, needsPower } = BDEF[type];
    if (power > 0) pendingSupply += count * power;
    if (needsPower) pendingDraw -= count * power;
  }
  check.aiPowerPlanned = check.aiPowerFree + pendingSupply - pendingDraw;
  check.needMorePower =
    check.aiPowerPlanned < SPARE_POWER &&
    check.aiPowerMax + pendingSupply < ENOUGH_SUPPLY * (check.aiPowerUsed + pendingDraw);
  orderEmergencyPlants(t);
}

function addUpStanding(t: Turn): void {
  const { check } = t;
  for (const building of t.buildings) {
    if (!isFinished(building)) continue;
    const power = getBuildingPower(building);
    if (power > 0) check.aiPowerMax += power;
    else if (BDEF[building.type].needsPower) check.aiPowerUsed -= power;
  }
  check.aiPowerFree = check.aiPowerMax - check.aiPowerUsed;
}

/** Orders plants for the missing power. Plants that find no room are counted, too, which limits the searches. */
function orderEmergencyPlants(t: Turn): void {
  const { cost, power } = BDEF.POWER_PLANT;
  let gap = t.check.aiPowerPlanned;
  for (let i = 0; i < AI_POWER_EMERGENCY_MAX && gap < 0 && canAfford(t, cost); i++) {
    build(t, 'POWER_PLANT', ...rear(t, 4, 8));
    gap += power;
  }
}

/** Whether another building that draws power can run. */
export function hasPowerForMore({ check }: Turn): boolean {
  return check.aiPowerFree >= POWER_FOR_ONE_MORE;
}

/** Whether, on an island map, the side lacks power and has no room for another plant. */
export function isStarved({ now, check, economy }: Turn): boolean {
  return aiPowerStarved(match.islandMaps, check.aiPowerPlanned, economy.noRoomAt, now);
}
