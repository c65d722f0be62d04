import { getLivingBuilding } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { clock } from '../../world/state';
import { UDEF } from '../../world/units';
import { aiChatEvent } from '../chat/candidates';
import { isInRuins } from '../defeat';
import { aiIntelSideArmy } from '../knowledge/rival-intel';
import type { Turn } from '../turn';
import { opponentOf, opponents } from '../turn';

// ---------------------------------------------------------------- who hurts whom

/** Units lost within this many tiles of their Command Center were lost at home. */
const AI_HURT_HOME_TILES = 45;

/** Records a loss if a computer opponent plays the victim's or the killer's side; (x, y) is where the victim stood. */
export function aiOnValueLost(
  victimSide: SideKey,
  killerSide: SideKey,
  value: number,
  isBuilding: boolean,
  x: number,
  y: number,
): void {
  if (!value) return;
  const victim = opponentOf(victimSide)?.strategy;
  if (victim && (isBuilding || aiLossAtHome(victimSide, x, y))) {
    add(victim.valueLostTo, killerSide, value);
    victim.lastLossBy = killerSide;
    victim.lastLossAt = clock.gameTime;
  }
  const killer = opponentOf(killerSide)?.strategy;
  if (killer && !isBuilding) add(killer.armyKilledOf, victimSide, value);
}

/** Whether a unit was lost near home. A unit lost farther away was attacking, and its killer only defended itself. */
function aiLossAtHome(victimSide: SideKey, x: number, y: number): boolean {
  const home = getLivingBuilding(opponents.aiStates.get(victimSide)?.cmdCenter);
  return !home || (home.x - x) ** 2 + (home.y - y) ** 2 <= (AI_HURT_HOME_TILES * TILE) ** 2;
}

function add(sums: Map<SideKey, number>, side: SideKey, value: number): void {
  sums.set(side, (sums.get(side) ?? 0) + value);
}

// ---------------------------------------------------------------- a rival without an army

/** A rival is punished if its army was destroyed within this many checks, 2 s apart. */
const AI_PUNISH_WINDOW = 15;
/**
 * This share of the rival's army must be destroyed, and the side's own army must have at least this share of the
 * rival's size.
 */
const AI_PUNISH_KILL_FRAC = 0.5;
const AI_PUNISH_ARMY_FRAC = 0.8;
const AI_PUNISH_COOLDOWN_S = 60;
const AI_PUNISH_OPEN_S = 25;

/**
 * Allows the side for a short time to punish a rival whose army has just been destroyed; returns the rival, or null.
 */
export function aiAnalystPunish(t: Turn, myUnits: number): SideKey | null {
  const { side, strategy, now } = t;
  const newest = new Map(strategy.armyKilledOf);
  strategy.punishRing.push(newest);
  if (strategy.punishRing.length > AI_PUNISH_WINDOW + 1) strategy.punishRing.shift();
  if (now - strategy.lastPunishT < AI_PUNISH_COOLDOWN_S) return null;

  for (const [rival, value] of newest) {
    if (isInRuins(rival)) continue;
    const killed = value - (strategy.punishRing[0].get(rival) ?? 0);
    const { est } = aiIntelSideArmy(t, rival, myUnits);
    const hasLostArmy = est > 0 && killed >= AI_PUNISH_KILL_FRAC * est * aiUnitValueMedian();
    if (!hasLostArmy || myUnits < AI_PUNISH_ARMY_FRAC * est) continue;
    strategy.punishSide = rival;
    strategy.punishUntil = now + AI_PUNISH_OPEN_S;
    strategy.lastPunishT = now;
    hooks.aiLog?.(side, `PUNISH ${rival} -- destroyed ${killed} of an army believed ~${est} strong`);
    aiChatEvent(side, 'punish', { to: rival });
    return rival;
  }
  return null;
}

/** The rival to punish now; null when the time for that is over or the rival is beaten. */
export function punishedSide({ now, strategy: { punishSide, punishUntil } }: Turn): SideKey | null {
  return punishSide && now < punishUntil && !isInRuins(punishSide) ? punishSide : null;
}

let aiUnitValueMedianCache: number | null = null;

/** The price of a typical unit. It is the median, because a few expensive experimental units would raise the mean. */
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
