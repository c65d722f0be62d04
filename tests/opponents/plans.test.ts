import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  AI_RESEARCH_ORDER,
  evolveAdvance,
  resolveActivePersonality,
  rollEvolveSchedule,
} from '../../src/match/opponents/economy/research-plans';
import { aiMergeDirective, aiOverrideLatch, liveDirective } from '../../src/match/opponents/strategy/directive';
import type { Directive } from '../../src/match/opponents/strategy/memory';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { seat } from './fixture';

test('every research plan names each research once', () => {
  const all = Object.keys(TECH_RESEARCH).sort();
  for (const [personality, plan] of Object.entries(AI_RESEARCH_ORDER)) {
    assert.deepEqual([...plan].sort(), all, personality);
  }
});

test('an unknown or evolving personality starts as one that can be played', () => {
  const cases: [string | undefined, PersonalityKey][] = [
    ['evolving', 'newbie'],
    ['techer', 'techer'],
    ['constructor', 'normal'],
    ['', 'normal'],
    [undefined, 'normal'],
  ];
  for (const [chosen, played] of cases) assert.equal(resolveActivePersonality(chosen), played);
});

test('an evolving opponent gets stronger at the times drawn for it', () => {
  assert.deepEqual(
    rollEvolveSchedule(() => 0),
    [600, 600, 900],
  );
  const ev = { ladder: [], delays: [900, 700, 1000], stage: 0, nextAt: 900 };
  const stages = [899, 900, 1599, 1600, 2600, 9999].map((t) => evolveAdvance(ev, t).stage);
  assert.deepEqual(stages, [0, 1, 1, 2, 3, 3]);
});

function plan(parts: Partial<Directive>): Directive {
  return {
    strategy: 'fortress_garrison',
    budgetMult: {},
    buildOverrides: {},
    unitWeightMult: {},
    attackHold: false,
    aggressionOverride: null,
    forceNuke: false,
    expires: 160,
    ...parts,
  };
}

test('a secondary strategy adds to the main plan without replacing it', () => {
  const main = plan({
    budgetMult: { def: 3, spec: 0, econ: 0.2 },
    buildOverrides: { GUN_TURRET: 15, AA_TURRET: 9 },
    unitWeightMult: { ROCKET_LAUNCHER: 2 },
  });
  const extra = plan({
    strategy: 'counter_air',
    budgetMult: { def: 2, spec: 0.5 },
    buildOverrides: { AA_TURRET: 8, SAM_TOWER: 4 },
    unitWeightMult: { ROCKET_LAUNCHER: 2, FIGHTER: 3 },
    attackHold: true,
    huntLaunchers: true,
    expires: 999,
  });
  const merged = aiMergeDirective(main, extra);
  assert.deepEqual(merged, {
    ...main,
    sideStrategy: 'counter_air',
    budgetMult: { econ: 0.3, prod: 1, def: 3, spec: 0 },
    buildOverrides: { GUN_TURRET: 15, AA_TURRET: 9, SAM_TOWER: 4 },
    unitWeightMult: { ROCKET_LAUNCHER: 4, FIGHTER: 3 },
    huntLaunchers: true,
  });
  assert.equal(aiMergeDirective(main, null), main);
});

test('a strategy keeps its build target while it is chosen in every run, and gets a new one after a break', () => {
  const t = seat(20);
  const nextRun = () => {
    t.strategy.overrideLatchPrev = t.strategy.overrideLatch;
    t.strategy.overrideLatch = new Map();
  };
  const targets = [4, 2, 6].map((derricks) => {
    nextRun();
    return aiOverrideLatch(t, 'economy_boom', 'OIL_DERRICK', derricks + 5);
  });
  assert.deepEqual(targets, [9, 9, 9]);
  nextRun();
  nextRun();
  assert.equal(aiOverrideLatch(t, 'economy_boom', 'OIL_DERRICK', 11), 11);
});

test('a directive is in force until the second it expires', () => {
  const t = seat(20);
  t.strategy.directive = plan({});
  t.now = 159.9;
  assert.equal(liveDirective(t), t.strategy.directive);
  t.now = 160;
  assert.equal(liveDirective(t), null);
});
