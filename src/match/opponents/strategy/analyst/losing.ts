import { hooks } from '../../../world/hooks';
import { aiChatEvent } from '../../chat/candidates';
import type { Turn } from '../../turn';
import type { Directive } from '../memory';
import type { AnalystSnapshot } from '../snapshot';
import { directiveAllOutAssault, directiveDefensiveTurtle, directiveSurvival } from '../strategies/directives';

/** Outnumbered: fewer units than this share of the rival's army. */
const AI_OUTNUMBERED_FRAC = 0.33;
/** Economy gone: a side that once had this many extractors has only this share of its peak left. */
const AI_COLLAPSE_MIN_PEAK = 4;
const AI_COLLAPSE_FRAC = 0.34;
/**
 * Base collapsing: a Command Center has less than this share of its health, or this share of the buildings is lost when
 * there were at least this many.
 */
const AI_BASE_CC_HP = 0.5;
const AI_BASE_LOSS_FRAC = 0.25;
const AI_BASE_LOSS_MIN = 12;

/** A side that has gained more units than this since the last run is recovering. */
const RECOVERY_UNITS = 5;
/** After this many emergency plans in a row, one normal plan is tried: the emergency plan may be what is failing. */
const EMERGENCIES_IN_A_ROW = 3;

/**
 * When a turtle is losing badly, its rage doesn't grow for this many seconds: on a land map, and on an island map. On a
 * land map, it also keeps at most this much rage.
 */
const TURTLE_REST_S = 45;
const ISLAND_TURTLE_REST_S = 20;
const TURTLE_RAGE_LEFT = 50;

/** Writes an emergency plan when the side is losing badly; false when a normal plan is due. */
export function answerCollapse(t: Turn, snap: AnalystSnapshot): boolean {
  const { side, strategy } = t;
  if (!checkForCollapse(t, snap)) {
    strategy.survivalLastUnits = null;
    strategy.survivalCount = 0;
    return false;
  }
  const recovers = snap.myUnits > (strategy.survivalLastUnits ?? snap.myUnits) + RECOVERY_UNITS;
  strategy.survivalLastUnits = snap.myUnits;
  if (recovers || strategy.survivalCount >= EMERGENCIES_IN_A_ROW) {
    strategy.survivalCount = 0;
    return false;
  }
  strategy.survivalCount++;
  strategy.directive = emergencyPlan(t, snap);
  strategy.stratBase = null;
  if (isOutnumbered(snap)) aiChatEvent(side, 'outnumbered', { n: snap.enemyUnitsRival, to: snap.enemyRivalSide });
  return true;
}

/** Two of the tests record figures for the next run, so all of them must run every time. */
function checkForCollapse(t: Turn, snap: AnalystSnapshot): boolean {
  const hasLostEconomy = aiEconCollapsed(t, snap);
  const isLosingBase = aiBaseCollapsing(t, snap);
  return isOutnumbered(snap) || hasLostEconomy || isLosingBase;
}

/** Whether the army is far smaller than the rival's; never for a side without any units. */
function isOutnumbered({ myUnits, enemyUnitsRival }: AnalystSnapshot): boolean {
  return myUnits > 0 && myUnits < enemyUnitsRival * AI_OUTNUMBERED_FRAC;
}

function aiEconCollapsed({ strategy }: Turn, snap: AnalystSnapshot): boolean {
  const extractors = snap.myDerricks + snap.myPlatforms;
  strategy.peakDerricks = Math.max(strategy.peakDerricks, extractors);
  return strategy.peakDerricks >= AI_COLLAPSE_MIN_PEAK && extractors <= strategy.peakDerricks * AI_COLLAPSE_FRAC;
}

function aiBaseCollapsing({ strategy }: Turn, snap: AnalystSnapshot): boolean {
  const before = strategy.prevBuildingsSeen ?? 0;
  strategy.prevBuildingsSeen = snap.myBuildings;
  if (snap.myCCHp < AI_BASE_CC_HP) return true;
  return before >= AI_BASE_LOSS_MIN && snap.myBuildings <= before * (1 - AI_BASE_LOSS_FRAC);
}

// ---------------------------------------------------------------- the emergency

/** A turtle defends itself, an `all_in` side attacks with everything, the others fight on with small waves. */
function emergencyPlan(t: Turn, snap: AnalystSnapshot): Directive {
  const { side, military } = t;
  const { label, turtle, survivalMode } = t.pDef;
  const report = (what: string, after = '') => {
    const sizes = `(units:${snap.myUnits} vs enemy:${snap.enemyUnits})`;
    hooks.aiLog?.(side, `ANALYST [${label}] LOSING BADLY — ${what} ${sizes}${after}`);
  };
  if (turtle) {
    calmDown(t, snap);
    const rage = Math.floor(military.rageMeter ?? 0);
    report(
      'forced defensive_turtle',
      snap.isIsland ? ` rage preserved at ${rage} (island map)` : ` rage reset to ${rage}`,
    );
    return digIn(t, snap);
  }
  if (survivalMode === 'all_in') {
    report('ALL-IN assault');
    return directiveAllOutAssault(snap);
  }
  report('survival mode');
  return directiveSurvival(snap);
}

/**
 * Keeps the rage of a losing turtle from sending out its last defenders. On island maps the enemy is far away, so the
 * meter isn't lowered.
 */
function calmDown({ military }: Turn, { isIsland, gameTime }: AnalystSnapshot): void {
  military.rageSuppressUntil = gameTime + (isIsland ? ISLAND_TURTLE_REST_S : TURTLE_REST_S);
  if (!isIsland) military.rageMeter = Math.min(TURTLE_RAGE_LEFT, military.rageMeter ?? 0);
}

function digIn(t: Turn, snap: AnalystSnapshot): Directive {
  const plan = directiveDefensiveTurtle(snap, t);
  return { ...plan, budgetMult: { ...plan.budgetMult, econ: 1.5, prod: 1.5 } };
}
