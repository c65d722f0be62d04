import { hooks } from '../../../world/hooks';
import type { SeatKey } from '../../../world/match-setup';
import type { StrategyKey } from '../../../world/personalities';
import { sides } from '../../../world/state';
import type { Turn } from '../../turn';
import type { LedgerEntry, StrategyBase } from '../memory';
import type { AnalystSnapshot } from '../snapshot';

/*
 * Records how well each strategy has worked lately. A strategy that fails loses points for a while, so that an opponent
 * tries something else.
 */

const AI_LEDGER_BAD = -0.4;
const AI_LEDGER_FAIL_PENALTY = 20;
const AI_LEDGER_GOOD = 0.3;
const AI_LEDGER_GOOD_RELIEF = 5;
const AI_LEDGER_HALF_LIFE_S = 60;

/**
 * The least divisors for the balance of value and for the extractors gained, so that one tank or derrick can't decide a
 * verdict.
 */
const LEAST_TRADE = 500;
const LEAST_DERRICKS = 3;

/** The figures by which a strategy is judged: value destroyed, value lost and the number of extractors. */
interface Standing {
  killed: number;
  lost: number;
  derricks: number;
}

/** Judges the strategy that has run since the last analysis and updates its penalty; returns the verdict, if any. */
export function aiLedgerJudge(t: Turn, snap: AnalystSnapshot): number | null {
  const { side, strategy } = t;
  const base = strategy.stratBase;
  if (!base) return null;
  const verdict = aiLedgerVerdict(base, standingOf(side, snap));
  const entry = aiLedgerEntry(t, base.name);
  let penalty = aiLedgerPenalty(entry, snap.gameTime);
  if (verdict < AI_LEDGER_BAD) penalty += AI_LEDGER_FAIL_PENALTY;
  else if (verdict > AI_LEDGER_GOOD) penalty = Math.max(0, penalty - AI_LEDGER_GOOD_RELIEF);
  entry.penalty = penalty;
  entry.t = snap.gameTime;
  hooks.aiLog?.(side, `LEDGER ${base.name} verdict ${verdict.toFixed(2)} -> penalty ${Math.round(penalty)}`);
  return verdict;
}

/** Records the figures with which a strategy will be compared when it is judged. */
export function aiLedgerStart({ side, strategy }: Turn, snap: AnalystSnapshot, name: StrategyKey): void {
  const { killed, lost, derricks } = standingOf(side, snap);
  strategy.stratBase = { name, killed0: killed, lost0: lost, derricks0: derricks };
}

function standingOf(side: SeatKey, snap: AnalystSnapshot): Standing {
  return { ...aiValueStats(side), derricks: snap.myDerricks + snap.myPlatforms };
}

export function aiValueStats(side: SeatKey): { killed: number; lost: number } {
  const stats = sides.gameStats[side];
  return { killed: stats?.valueKilled ?? 0, lost: stats?.valueLost ?? 0 };
}

/** How well the side did since `base`, in value destroyed and extractors gained; from about -2 to 2. */
function aiLedgerVerdict(base: Readonly<StrategyBase>, now: Readonly<Standing>): number {
  const killed = now.killed - base.killed0;
  const lost = now.lost - base.lost0;
  const traded = (killed - lost) / Math.max(LEAST_TRADE, killed + lost);
  return traded + (now.derricks - base.derricks0) / Math.max(LEAST_DERRICKS, base.derricks0);
}

/** What is left of a penalty at match time `time`. */
export function aiLedgerPenalty(entry: Readonly<LedgerEntry> | undefined, time: number): number {
  if (!entry || entry.penalty <= 0) return 0;
  return entry.penalty * 0.5 ** (Math.max(0, time - entry.t) / AI_LEDGER_HALF_LIFE_S);
}

export function aiLedgerEntry({ strategy }: Turn, name: StrategyKey): LedgerEntry {
  let entry = strategy.stratLedger.get(name);
  if (!entry) {
    entry = { penalty: 0, t: 0, fruitless: 0 };
    strategy.stratLedger.set(name, entry);
  }
  return entry;
}
