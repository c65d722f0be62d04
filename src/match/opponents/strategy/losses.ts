import { getLivingBuilding } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SeatKey, type SideKey, TILE } from '../../world/match-setup';
import type { AIState } from '../../world/records/opponents';
import { clock, opponents } from '../../world/state';
import { UDEF } from '../../world/units';
import { aiChatEvent } from '../chat/candidates';
import { aiIntelSideArmy } from '../knowledge/rival-intel';

// ---------------------------------------------------------------- who hurts whom

/** Units lost within so many tiles of the own Command Center were lost at home. */
const AI_HURT_HOME_TILES = 45;

/** Books a death with the opponents of both sides; (x, y) is where the victim stood. */
export function aiOnValueLost(
  victimSide: SideKey,
  killerSide: SideKey,
  value: number,
  isBuilding: boolean,
  x: number,
  y: number,
): void {
  if (!value) return;
  const victim = opponents.aiStates.get(victimSide)?.state;
  if (victim && (isBuilding || aiLossAtHome(victimSide, x, y))) {
    add(victim.valueLostTo, killerSide, value);
    victim.lastLossBy = killerSide;
    victim.lastLossAt = clock.gameTime;
  }
  const killer = opponents.aiStates.get(killerSide)?.state;
  if (killer && !isBuilding) add(killer.armyKilledOf, victimSide, value);
}

/** Who dies farther out died attacking: the killer only defended itself. */
export function aiLossAtHome(victimSide: SideKey, x: number, y: number): boolean {
  const home = getLivingBuilding(opponents.aiStates.get(victimSide)?.state.cmdCenter);
  return !home || (home.x - x) ** 2 + (home.y - y) ** 2 <= (AI_HURT_HOME_TILES * TILE) ** 2;
}

function add(sums: Map<SideKey, number>, side: SideKey, value: number): void {
  sums.set(side, (sums.get(side) ?? 0) + value);
}

// ---------------------------------------------------------------- a rival without an army

/** Checks, 2 s apart, in which a rival's army must fall. */
const AI_PUNISH_WINDOW = 15;
/** The share of its army that must fall, and the own army by the rival's that must still stand. */
const AI_PUNISH_KILL_FRAC = 0.5;
const AI_PUNISH_ARMY_FRAC = 0.8;
const AI_PUNISH_COOLDOWN_S = 60;
const AI_PUNISH_OPEN_S = 25;

/** Opens a window to punish a rival whose army has just been destroyed; answers the rival, or null. */
export function aiAnalystPunish(st: AIState, side: SeatKey, myUnits: number): SideKey | null {
  const newest = new Map(st.armyKilledOf);
  st.punishRing.push(newest);
  if (st.punishRing.length > AI_PUNISH_WINDOW + 1) st.punishRing.shift();
  const now = clock.gameTime;
  if (now - st.lastPunishT < AI_PUNISH_COOLDOWN_S) return null;

  for (const [rival, value] of newest) {
    const killed = value - (st.punishRing[0].get(rival) ?? 0);
    const { est } = aiIntelSideArmy(st, rival, myUnits, now);
    const hasLostArmy = est > 0 && killed >= AI_PUNISH_KILL_FRAC * est * aiUnitValueMedian();
    if (!hasLostArmy || myUnits < AI_PUNISH_ARMY_FRAC * est) continue;
    st.punishSide = rival;
    st.punishUntil = now + AI_PUNISH_OPEN_S;
    st.lastPunishT = now;
    hooks.aiLog?.(side, `PUNISH ${rival} -- destroyed ${killed} of an army believed ~${est} strong`);
    aiChatEvent(side, 'punish', { name: rival });
    return rival;
  }
  return null;
}

let aiUnitValueMedianCache: number | null = null;

/** What a typical unit costs. The mean would be pulled up by a few experimental ones. */
export function aiUnitValueMedian(): number {
  aiUnitValueMedianCache ??= medianPrice();
  return aiUnitValueMedianCache;
}

function medianPrice(): number {
  const prices = Object.values(UDEF)
    .filter(({ from, critter, cost }) => from && from !== 'NONE' && !critter && cost > 0)
    .map(({ cost }) => cost)
    .sort((a, b) => a - b);
  return prices[Math.floor(prices.length / 2)];
}
