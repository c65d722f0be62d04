import { BDEF, type BuildingType } from '../../../world/buildings';
import { getOil } from '../../../world/oil';
import { match } from '../../../world/state';
import { canAfford } from '../../own';
import { aiMissileLauncherAllowed } from '../../strikes/siting';
import type { Turn } from '../../turn';
import { aiTierBudgets } from '../budgets';
import { build } from '../build-orders';
import { aiEnoughOrdered } from '../placement-queue';

import { rear } from './base-points';

/** A purchase that a tier wants to make; `fn` orders it and returns whether that worked. */
export interface QueueItem {
  type: BuildingType;
  cost: number;
  fn: () => boolean;
}

/** From phase 2 on, the least production budget of an island side that lacks a dock, airfield or factory. */
const ISLE_PROD_OPENING = 3;
/** The least production budget of an island side that has all three. */
const ISLE_PROD = 2;
/** A side saves for a Missile Launcher while its oil lies between these two. */
const MISSILE_SAVE_FROM = 400;
const MISSILE_SAVE_TO = 1200;

/** Sets how many buildings each tier may start in this check. */
export function setBudgets(t: Turn): void {
  const { check } = t;
  const base = aiTierBudgets(t.phase, getOil(t.side), t.pDef);
  const { econ = 1, prod = 1, def = 1, spec = 1 } = t.directive?.budgetMult ?? {};
  check.econBudget = Math.max(1, Math.round(base.econ * econ));
  check.prodBudget = Math.max(1, Math.round(base.prod * prod));
  check.defBudget = Math.max(1, Math.round(base.def * def));
  check.specBudget = Math.max(0, Math.round(base.spec * spec));
  if (match.islandMaps && t.phase >= 2) {
    const lacksBasics = check.numDock === 0 || check.numAirfield === 0 || check.numFactory === 0;
    check.prodBudget = Math.max(check.prodBudget, lacksBasics ? ISLE_PROD_OPENING : ISLE_PROD);
  }
  saveForMissile(t);
}

/** A side that relies on missiles spends less on other things when it can soon afford the next launcher. */
function saveForMissile(t: Turn): void {
  const { directive, phase, now, side, saving, check } = t;
  const bank = getOil(side);
  saving.savingForMissile =
    (t.pDef.techFirst || directive?.strategy === 'missile_blitz') &&
    check.numMissile < check.missileTarget &&
    phase >= 2 &&
    bank >= MISSILE_SAVE_FROM &&
    bank < MISSILE_SAVE_TO &&
    aiMissileLauncherAllowed(now);
  if (!saving.savingForMissile) return;
  check.econBudget = Math.min(check.econBudget, 1);
  check.prodBudget = Math.min(check.prodBudget, 1);
}

/**
 * Buys the items of a tier's queue in order, and returns how many buildings were ordered. Items that are too expensive
 * or find no room are skipped and cost no budget.
 */
export function execQueue(t: Turn, queue: readonly QueueItem[], budget: number): number {
  let spent = 0;
  for (const { cost, fn } of queue) {
    if (spent >= budget || aiEnoughOrdered(t)) break;
    if (canAfford(t, cost) && fn()) spent++;
  }
  return spent;
}

/** The purchase of a building behind the base. Each attempt searches from a new random point. */
export function rearItem(t: Turn, type: BuildingType, d: number, spread: number): QueueItem {
  return { type, cost: BDEF[type].cost, fn: () => build(t, type, ...rear(t, d, spread)) };
}
