import { BDEF } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { UDEF } from '../../world/units';
import { aiChatHurter } from '../chat/addressees';
import { aiChatEvent } from '../chat/candidates';
import type { Turn } from '../turn';
import { aiValueStats } from './analyst/ledger';

/** Losses are summed up over this many checks, 2 s apart. */
const AI_CRISIS_WINDOW = 5;
/**
 * Losses are a crisis if their value is above this and above this share of all that the side owns, or if this many
 * derricks are lost.
 */
const AI_CRISIS_VALUE_MIN = 1500;
const AI_CRISIS_VALUE_FRAC = 0.15;
const AI_CRISIS_DERRICKS = 2;
/** No crisis changes the plan for this many seconds after a run of the strategist. */
const AI_CRISIS_COOLDOWN_S = 15;

/** Whether heavy losses or a heavy attack call for a new plan at once. */
export function aiAnalystEvents(t: Turn): boolean {
  const { side, buildings, units, strategy, military, now } = t;
  const ring = strategy.crisisRing;
  const newest = { lost: aiValueStats(side).lost, derricks: countDerricks(buildings) };
  ring.push(newest);
  if (ring.length > AI_CRISIS_WINDOW + 1) ring.shift();
  const threatBefore = strategy.crisisPrevThreat;
  strategy.crisisPrevThreat = military.threatLevel;

  const lost = newest.lost - ring[0].lost;
  const derricksLost = ring[0].derricks - newest.derricks;
  let reason: string;
  if (lost > Math.max(AI_CRISIS_VALUE_MIN, AI_CRISIS_VALUE_FRAC * sumAssets(buildings, units))) {
    reason = `lost ${lost} value in 10s`;
  } else if (derricksLost >= AI_CRISIS_DERRICKS) {
    reason = `lost ${derricksLost} derricks in 10s`;
  } else if (military.threatLevel >= 3 && threatBefore <= 1) {
    reason = 'base under heavy attack';
  } else {
    return false;
  }
  if (now - strategy.lastAnalystRun < AI_CRISIS_COOLDOWN_S) return false;

  // The losses so far are forgotten, so that they cause only one new plan.
  strategy.crisisRing = [newest];
  hooks.aiLog?.(side, `CRISIS ${reason} -- re-planning now`);
  if (derricksLost >= AI_CRISIS_DERRICKS) aiChatEvent(side, 'econ_raided', { to: aiChatHurter(t) });
  return true;
}

function countDerricks(buildings: readonly Building[]): number {
  let count = 0;
  for (const { type, constructing } of buildings) if (type === 'OIL_DERRICK' && !constructing) count++;
  return count;
}

function sumAssets(buildings: readonly Building[], units: readonly Unit[]): number {
  let value = 0;
  for (const { type, constructing } of buildings) if (!constructing) value += BDEF[type].cost;
  for (const { type } of units) value += UDEF[type].cost;
  return value;
}
