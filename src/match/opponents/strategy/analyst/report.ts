/*
 * Turns a finished strategy choice into log text and changes nothing in the match. One short line
 * goes to the console hook, then a list of lines goes to the side's log: the choice with all
 * scores, the snapshot figures, and the directive's settings. The helpers only build strings, and
 * sending them is left to the exported function, so the order of the list is the order in the log.
 */
import { hooks } from '../../../world/hooks';
import type { StrategyKey } from '../../../world/personalities';
import type { Turn } from '../../turn';
import type { Directive } from '../memory';
import type { AnalystSnapshot } from '../snapshot';

export interface ScoredStrategy {
  name: StrategyKey;
  score: number;
}

interface Plan {
  main: ScoredStrategy;
  extra: ScoredStrategy | null;
  scores: readonly ScoredStrategy[];
  directive: Directive;
}

/** Logs the chosen plan, what the side knows, and what the plan asks for. */
export function reportPlan(t: Turn, snap: AnalystSnapshot, plan: Plan): void {
  const { side } = t;
  hooks.aiConsole?.(`[AI-Analyst] ${side}: ${plan.main.name} (score:${plan.main.score})`);
  // Without a log hook, none of the longer lines are built; the console line above doesn't depend
  // on it.
  if (!hooks.aiLog) return;
  const { label } = t.pDef;
  for (const line of [choice(label, plan), ...picture(snap), ...wishes(plan.directive)]) hooks.aiLog(side, line);
}

function choice(label: string, { main, extra, scores, directive }: Plan): string {
  const beside = extra ? ` + ${extra.name} (score:${extra.score})` : '';
  const focus = directive.focusSide ? ` focus=${directive.focusSide}` : '';
  const all = scores.map(({ name, score }) => `${name}:${score}`).join(', ');
  return `ANALYST [${label}] picked ${main.name} (score:${main.score})${beside}${focus} | All scores: ${all}`;
}

function picture(s: AnalystSnapshot): string[] {
  const { air, naval, armor, missile } = s.threatProfile;
  // `airfields` is a flag, 1 or 0, not a count, and oil is rounded down.
  const own = {
    oil: Math.floor(s.myOil),
    derricks: s.myDerricks,
    units: s.myUnits,
    buildings: s.myBuildings,
    shadow: s.myShadowLaunchers,
    missiles: s.myMissileLaunchers.total,
    factories: s.myFactories,
    airfields: s.myAirfield ? 1 : 0,
    expFactory: s.myExpFactory,
    airUnits: s.myAirUnits,
    expUnits: s.myExpUnits,
  };
  const enemy = {
    units: s.enemyUnits,
    buildings: s.enemyBuildings,
    shields: s.enemyShields,
    AA: s.enemyAA,
    clustered: s.enemyClustered,
  };
  const profile = {
    air: air.toFixed(2),
    naval: naval.toFixed(2),
    armor: armor.toFixed(2),
    missile: missile.toFixed(2),
  };
  return [
    `  Snapshot: ${pairs(own)}`,
    `  Enemy: ${pairs(enemy)}`,
    `  Intel: rival~${s.enemyUnitsRival} launchers=${s.enemyLaunchers} profile ${pairs(profile)}`,
  ];
}

function wishes({ attackHold, forceNuke, unitWeightMult, buildOverrides, budgetMult }: Directive): string[] {
  const lines: string[] = [];
  if (attackHold) lines.push('  Directive: HOLD ATTACKS');
  if (forceNuke) lines.push('  Directive: FORCE NUKE');
  // A multiplier of 1 changes nothing and is left out; 0 is kept, since it differs from 1.
  const weights = Object.entries(unitWeightMult).filter(([, mult]) => mult !== 1);
  if (weights.length > 0) lines.push(`  Unit weights: ${weights.map((weight) => weight.join('×')).join(', ')}`);
  // Overrides are listed whatever their value, so a 0 shows up too.
  const counts = Object.entries(buildOverrides);
  if (counts.length > 0) lines.push(`  Build overrides: ${counts.map((count) => count.join('→')).join(', ')}`);
  // A share the directive leaves out counts as 1, so this line always shows four figures.
  const { econ = 1, prod = 1, def = 1, spec = 1 } = budgetMult;
  lines.push(`  Budget mult: ${pairs({ econ, prod, def, spec })}`);
  return lines;
}

/**
 * Joins entries in insertion order: `{ econ: 1.5, prod: 1 }` becomes `econ=1.5 prod=1`.
 */
function pairs(values: Readonly<Record<string, unknown>>): string {
  return Object.entries(values)
    .map((pair) => pair.join('='))
    .join(' ');
}
