import { isAirBase } from '../air/bases';
import { carrierEvacuate } from '../air/re-homing';
import { explode } from '../effects/blasts';
import { ejectGarrison } from '../movement/garrison';
import { clearTacticalStrikes } from '../strikes/tactical-launcher';
import { invalidateRadarCache } from '../vision/fog';
import { isWorking } from '../world/building-states';
import { BDEF, UPGRADE_DATA } from '../world/buildings';
import type { Building } from '../world/entity';
import { hooks } from '../world/hooks';
import { getOil, setOil } from '../world/oil';
import { type ResearchKey, TECH_RESEARCH } from '../world/research';
import { clock, match, selection, sides } from '../world/state';
import { statsOilSpent } from '../world/statistics';
import { markBuildingGrid } from '../world/tiles';
import { NEWS } from '../world/tones';
import { STARTED_SHARE, trainRefund } from './training';

/** A sale pays back this share of what the building and its upgrades cost. */
const SALE_SHARE = 0.5;

/** What a sale pays back, in whole oil. */
export interface SaleRefund {
  /** The part for the units, research and missiles in the building's queues, which were paid in advance. */
  prepaid: number;
  total: number;
}

/**
 * A building can't be sold while it is being built, nor while it is being upgraded: `sellRefund` doesn't count an
 * unfinished upgrade. A Command Center can never be sold.
 */
export function canSell(b: Building): boolean {
  return b.type !== 'COMMAND_CENTER' && isWorking(b);
}

/** Sells a building for its owner; returns the oil that this brings. */
export function doSellBuilding(b: Building): number {
  if (!canSell(b)) return 0;
  if (b.garrisoned) ejectGarrison(b, true);
  // Called while the base still stands, so that its aircraft can leave it.
  const moved = isAirBase(b) ? carrierEvacuate(b) : null;
  const { prepaid, total } = sellRefund(b);
  setOil(b.side, getOil(b.side) + total);
  // Everything in the queues was never made, so its price no longer counts as spent. The price of the building still
  // does.
  statsOilSpent(b.side, -prepaid);
  explode('explosion', b.x, b.y);
  takeDown(b);
  if (b.side === match.localSide) {
    hooks.showNotification?.(`Building sold (+⛽${total})${aircraftNote(moved)}`, NEWS);
  }
  hooks.rebuildOrderPanel?.();
  clock.uiDirty = true;
  return total;
}

/** Takes a sold building off the map. The statistics don't count a sale as a loss. */
function takeDown(b: Building): void {
  b.dead = true;
  b.hp = 0;
  clearTacticalStrikes(b);
  markBuildingGrid(b, false);
  invalidateRadarCache();
  selection.selectedIds.delete(b.id);
}

function aircraftNote(moved: { rebased: number; airborne: number } | null): string {
  const parts: string[] = [];
  if (moved?.rebased) parts.push(`${moved.rebased} aircraft rebased`);
  if (moved?.airborne) parts.push(`${moved.airborne} airborne`);
  return parts.length ? ` · ${parts.join(', ')}` : '';
}

// ---------------------------------------------------------------- what comes back

/** What selling the building would pay now. */
export function sellRefund(b: Building): SaleRefund {
  const prepaid = queuedUnits(b) + queuedResearch(b) + b.ammoQueue * (BDEF[b.type].missileCost ?? 0);
  return { prepaid, total: ownWorth(b) + prepaid };
}

function ownWorth(b: Building): number {
  let worth = Math.floor(BDEF[b.type].cost * SALE_SHARE);
  const prices = UPGRADE_DATA[b.type]?.upgradeCosts ?? [];
  for (const price of prices.slice(0, b.upgradeLevel - 1)) worth += Math.floor(price * SALE_SHARE);
  return worth;
}

function queuedUnits(b: Building): number {
  return b.trainQueue.reduce((sum, type, slot) => sum + trainRefund(type, slot), 0);
}

function queuedResearch(b: Building): number {
  const ordered = b.researchKey ? [b.researchKey, ...b.researchQueue] : b.researchQueue;
  return ordered.reduce((sum, key, i) => {
    const earlier = ordered.slice(0, i).filter((other) => other === key).length;
    const price = TECH_RESEARCH[key].costs[levelOf(b, key) + earlier] ?? 0;
    return sum + (i === 0 && b.researchKey ? Math.floor(price * STARTED_SHARE) : price);
  }, 0);
}

function levelOf(b: Building, key: ResearchKey): number {
  return b.side === 'neutral' ? 0 : Number(sides.techResearch[b.side][key]);
}
