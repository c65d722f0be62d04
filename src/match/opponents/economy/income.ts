import { getBuildingIncome } from '../../economy/power';
import { isWell } from '../../world/building-states';
import { setOil } from '../../world/oil';
import { getSlot } from '../../world/seats';
import { safeStats } from '../../world/statistics';
import type { Turn } from '../turn';

/** What a side without a working extractor earns, in oil a second: enough to build one again. */
const BASELINE_INCOME = 2;

/** From these match seconds on, a profile gets half of its extra income, then all of it. The opening stays fair. */
const HALF_ADVANTAGE_AT = 300;
const FULL_ADVANTAGE_AT = 1200;

/** Pays the income of the side's extractors. The game itself pays a human seat, even while an opponent plays it. */
export function earn(t: Turn): void {
  if (getSlot(t.side)?.type === 'human') return;
  const stats = safeStats(t.side);
  const share = t.dt * oilMultiplier(t);
  let paying = 0;
  for (const building of t.buildings) {
    // A building still pays for the step in which it is destroyed.
    if (!isWell(building) || building.constructing || building.upgrading) continue;
    const income = getBuildingIncome(building) * share;
    t.oil += income;
    stats.totalOilEarned += income;
    paying++;
  }
  if (paying === 0) t.oil += BASELINE_INCOME * t.dt;
  setOil(t.side, t.oil);
}

function oilMultiplier({ pDef, now }: Turn): number {
  const full = pDef.oilMultiplier;
  if (!full || now < HALF_ADVANTAGE_AT) return 1;
  return now < FULL_ADVANTAGE_AT ? 1 + (full - 1) / 2 : full;
}
