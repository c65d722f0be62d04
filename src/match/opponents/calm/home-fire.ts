import type { SideKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { Phase } from '../turn';

/*
 * To defend its home, a calm opponent fires missiles without any grievance, if the intruders are worth a missile. The
 * more desperate it is and the more it has in stock, the less they need to be worth.
 */

/** Until this match second, a calm side buys no Tactical Launcher and ignores the build targets of directives. */
export const AI_CALM_OPENING_S = 300;
/** How far from its Command Center a calm side's launchers may stand, in tiles. */
export const AI_CALM_TL_MAX_TILES = 22;
/** The oil a calm side keeps when it buys missiles, and the missiles for each launcher while it isn't desperate. */
export const AI_CALM_TL_RESERVE = 250;
export const AI_CALM_TL_STOCK = 4;
/** The desperation, 0 to 1, at which a calm side escalates to missiles, and at which it escalates to warheads. */
export const AI_CALM_ESC_ONE = 0.35;
export const AI_CALM_ESC_TWO = 0.75;
/** A target that is worth this many times `aiCalmDefendBar` gets a second missile. */
export const AI_CALM_DEFEND_DOUBLE = 1.5;

/** The value in oil that a missile must hit, the share of it that is enough in full desperation, and the minimum. */
const AI_CALM_DEFEND_VALUE = 1000;
const DESPERATE_SHARE = 0.35;
const AI_CALM_DEFEND_MIN = 350;
/** Factors for this value, by missiles in stock and by oil. The first row whose `from` is reached applies. */
const BY_ROUNDS = [
  { from: 8, factor: 0.65 },
  { from: 3, factor: 0.8 },
  { from: 2, factor: 1 },
  { from: 0, factor: 1.25 },
] as const;
const BY_OIL = [
  { from: 3000, factor: 0.8 },
  { from: 300, factor: 1 },
  { from: 0, factor: 1.2 },
] as const;

/** The income, in oil a second, that pays for one more launcher late in a match. */
const RICH_INCOME = 200;

/** How many Tactical Launchers a calm side keeps. */
export function aiCalmTacticalTarget(phase: Phase, income: number): number {
  if (phase === 3) return income >= RICH_INCOME ? 4 : 3;
  return phase === 2 ? 2 : 0;
}

/** The value in oil that a defensive missile must hit. */
export function aiCalmDefendBar(desp: number, rounds: number, oil: number): number {
  const despair = Math.min(1, Math.max(0, desp));
  const bar = AI_CALM_DEFEND_VALUE * (1 - (1 - DESPERATE_SHARE) * despair);
  return Math.max(AI_CALM_DEFEND_MIN, Math.round(bar * factorFor(BY_ROUNDS, rounds) * factorFor(BY_OIL, oil)));
}

function factorFor(steps: readonly { from: number; factor: number }[], amount: number): number {
  return steps.find(({ from }) => amount >= from)?.factor ?? steps[steps.length - 1].factor;
}

/** Something in a blast and what it is worth, in oil. */
export interface Valued extends Point {
  v: number;
}

export interface DefendTarget extends Valued {
  id: number;
  side: SideKey;
}

/**
 * The best intruder to aim at: a blast there hits the most value, less the side's own losses. Null when none reaches
 * `bar`.
 */
export function aiCalmDefendPick(
  cands: readonly DefendTarget[],
  aoe: number,
  bar: number,
  own: readonly Valued[],
): DefendTarget | null {
  let best: DefendTarget | null = null;
  for (const aim of cands) {
    const v = valueWithin(cands, aim, aoe) - valueWithin(own, aim, aoe);
    if (v >= bar && (!best || v > best.v)) best = { id: aim.id, side: aim.side, x: aim.x, y: aim.y, v };
  }
  return best;
}

function valueWithin(list: readonly Valued[], { x, y }: Point, r: number): number {
  let value = 0;
  for (const item of list) if ((item.x - x) ** 2 + (item.y - y) ** 2 <= r * r) value += item.v;
  return value;
}
