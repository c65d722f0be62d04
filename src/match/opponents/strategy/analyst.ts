import type { Building, Unit } from '../../world/entity';
import type { SeatKey } from '../../world/match-setup';
import { AI_PERSONALITIES, type StrategyKey } from '../../world/personalities';
import type { AIState, StrategyBase } from '../../world/records/opponents';
import { aiLedgerEntry, aiLedgerJudge, aiLedgerPenalty, aiLedgerStart } from './analyst/ledger';
import { answerCollapse } from './analyst/losing';
import { reportPlan } from './analyst/report';
import { aiMergeDirective } from './directive';
import { aiPickFocus } from './focus';
import { type AnalystSnapshot, buildAnalystSnapshot } from './snapshot';
import { AI_STRATEGIES } from './strategies';

/** What a strategy must be worth to be played, as the main plan and beside it. */
const LEAST_MAIN_SCORE = 20;
const AI_SIDE_MIN_SCORE = 30;
/** By how much a challenger must beat the running strategy, so that the plan doesn't flicker. */
const AI_SWITCH_MARGIN = 8;

export interface ScoredStrategy {
  name: StrategyKey;
  score: number;
}

/** Chooses the strategy and writes the directive. */
export function runStrategicAnalyst(
  st: AIState,
  side: SeatKey,
  aiBuildings: readonly Building[],
  aiAllUnits: readonly Unit[],
): void {
  const snap = buildAnalystSnapshot(st, side, aiBuildings, aiAllUnits);
  st.lastAnalystRun = snap.gameTime;
  st.overrideLatchPrev = st.overrideLatch;
  st.overrideLatch = new Map();
  // First of all, so that the plan that led into a collapse is booked as well.
  aiLedgerJudge(st, side, snap);
  if (answerCollapse(st, side, snap)) return;

  const scores = scoreStrategies(st, snap);
  const main = pickMain(scores, st.stratBase);
  if (!main) {
    st.directive = null;
    st.stratBase = null;
    return;
  }
  const extra = pickSide(scores);
  st.directive = aiMergeDirective(
    AI_STRATEGIES[main.name].directive(snap, st),
    extra && AI_STRATEGIES[extra.name].directive(snap, st),
  );
  st.directive.focusSide = aiPickFocus(st, snap, aiBuildings);
  aiLedgerStart(st, side, snap, main.name);
  countFruitlessBlitz(st, snap, main.name);
  reportPlan(st, side, snap, { main, extra, scores, directive: st.directive });
}

/** Every strategy with its worth to this opponent, in the order of the table. */
function scoreStrategies(st: AIState, snap: AnalystSnapshot): ScoredStrategy[] {
  const { analystBias, analystBan } = AI_PERSONALITIES[st.personality];
  return (Object.keys(AI_STRATEGIES) as StrategyKey[]).map((name) => {
    const { gate, score } = AI_STRATEGIES[name];
    if (!gate(snap) || analystBan?.includes(name)) return { name, score: 0 };
    const penalty = Math.round(aiLedgerPenalty(st.stratLedger.get(name), snap.gameTime));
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

/** Of equal ones the first. */
function highest(scores: readonly ScoredStrategy[]): ScoredStrategy | null {
  return scores.toSorted((a, b) => b.score - a.score)[0] ?? null;
}

/** Counts the blitzes for which no launcher was ever finished. */
function countFruitlessBlitz(st: AIState, snap: AnalystSnapshot, main: StrategyKey): void {
  const entry = aiLedgerEntry(st, 'missile_blitz');
  if (snap.myMissileLaunchers.total > 0) entry.fruitless = 0;
  else if (main === 'missile_blitz') entry.fruitless++;
}
