import type { StrategyKey } from '../../world/personalities';
import type { Turn } from '../turn';
import { aiLedgerEntry, aiLedgerJudge, aiLedgerPenalty, aiLedgerStart } from './analyst/ledger';
import { answerCollapse } from './analyst/losing';
import { reportPlan, type ScoredStrategy } from './analyst/report';
import { aiMergeDirective } from './directive';
import { aiPickFocus } from './focus';
import type { StrategyBase } from './memory';
import { type AnalystSnapshot, buildAnalystSnapshot } from './snapshot';
import { AI_STRATEGIES } from './strategies';

/** The least score for the main strategy, and for a side strategy. */
const LEAST_MAIN_SCORE = 20;
const AI_SIDE_MIN_SCORE = 30;
/**
 * Another strategy must score this much more than the running one to replace it, so that the plan doesn't change all
 * the time.
 */
const AI_SWITCH_MARGIN = 8;

/** Chooses the strategy and writes the directive. */
export function runStrategicAnalyst(t: Turn): void {
  const { strategy } = t;
  const snap = buildAnalystSnapshot(t);
  strategy.lastAnalystRun = snap.gameTime;
  strategy.overrideLatchPrev = strategy.overrideLatch;
  strategy.overrideLatch = new Map();
  // This comes first, so that a plan that led into a collapse is judged, too.
  aiLedgerJudge(t, snap);
  if (answerCollapse(t, snap)) return;

  const scores = scoreStrategies(t, snap);
  const main = pickMain(scores, strategy.stratBase);
  if (!main) {
    strategy.directive = null;
    strategy.stratBase = null;
    return;
  }
  const extra = pickSide(scores);
  strategy.directive = aiMergeDirective(
    AI_STRATEGIES[main.name].directive(snap, t),
    extra && AI_STRATEGIES[extra.name].directive(snap, t),
  );
  strategy.directive.focusSide = aiPickFocus(t, snap);
  aiLedgerStart(t, snap, main.name);
  countFruitlessBlitz(t, snap, main.name);
  reportPlan(t, snap, { main, extra, scores, directive: strategy.directive });
}

/** Every strategy with its worth to this opponent, in the order of the table. */
function scoreStrategies(t: Turn, snap: AnalystSnapshot): ScoredStrategy[] {
  const { analystBias, analystBan } = t.pDef;
  return (Object.keys(AI_STRATEGIES) as StrategyKey[]).map((name) => {
    const { gate, score } = AI_STRATEGIES[name];
    if (!gate(snap) || analystBan?.includes(name)) return { name, score: 0 };
    const penalty = Math.round(aiLedgerPenalty(t.strategy.stratLedger.get(name), snap.gameTime));
    return { name, score: score(snap) + (analystBias[name] ?? 0) - penalty };
  });
}

function pickMain(scores: readonly ScoredStrategy[], running: StrategyBase | null): ScoredStrategy | null {
  const candidates = scores.filter(({ name, score }) => !AI_STRATEGIES[name].slot && score >= LEAST_MAIN_SCORE);
  const best = highest(candidates);
  const current = candidates.find(({ name }) => name === running?.name);
  return best && current && best.score - current.score < AI_SWITCH_MARGIN ? current : best;
}

function pickSide(scores: readonly ScoredStrategy[]): ScoredStrategy | null {
  return highest(scores.filter(({ name, score }) => AI_STRATEGIES[name].slot && score >= AI_SIDE_MIN_SCORE));
}

/** The strategy with the highest score; of equal ones, the first. */
function highest(scores: readonly ScoredStrategy[]): ScoredStrategy | null {
  return scores.toSorted((a, b) => b.score - a.score)[0] ?? null;
}

/** Counts how often the side has chosen `missile_blitz` since it last had a finished launcher. */
function countFruitlessBlitz(t: Turn, snap: AnalystSnapshot, main: StrategyKey): void {
  const entry = aiLedgerEntry(t, 'missile_blitz');
  if (snap.myMissileLaunchers.total > 0) entry.fruitless = 0;
  else if (main === 'missile_blitz') entry.fruitless++;
}
