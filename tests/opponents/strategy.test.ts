import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { scheduleAnalyst } from '../../src/match/opponents/military/threat';
import { runStrategicAnalyst } from '../../src/match/opponents/strategy/analyst';
import { aiLedgerPenalty } from '../../src/match/opponents/strategy/analyst/ledger';
import { aiAnalystEvents } from '../../src/match/opponents/strategy/crisis';
import { liveDirective } from '../../src/match/opponents/strategy/directive';
import { aiPickFocus } from '../../src/match/opponents/strategy/focus';
import { aiAnalystPunish, aiOnValueLost, aiUnitValueMedian } from '../../src/match/opponents/strategy/losses';
import type { Directive } from '../../src/match/opponents/strategy/memory';
import { type AnalystSnapshot, buildAnalystSnapshot } from '../../src/match/opponents/strategy/snapshot';
import { AI_STRATEGIES } from '../../src/match/opponents/strategy/strategies';
import { adopt, newOpponent, opponents, type Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import type { PersonalityKey, StrategyKey } from '../../src/match/world/personalities';
import { clock, match, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { setTime } from './fixture';

const SIDE = 'enemy';
let t: Turn;
let log: string[];

beforeEach(() => {
  emptyWorld({ enemy2: { type: 'ai' }, player2: { type: 'ai' } });
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
  t = takeSeat(SIDE);
});

function takeSeat(side: SeatKey, personality: PersonalityKey = 'normal'): Turn {
  const opponent = newOpponent(side, 20, 20, personality);
  opponents.aiStates.set(side, opponent);
  return opponent;
}

function build(type: BuildingType, count = 1, side: SeatKey = SIDE): Building[] {
  return Array.from({ length: count }, (_, i) => {
    const building = makeBuilding(type, 10 + i * 4, 10, side);
    building.constructing = false;
    return building;
  });
}

function train(count: number, side: SeatKey = SIDE): void {
  for (let i = 0; i < count; i++) makeUnit('TANK', 400 + i * 20, 800, side);
}

/** Runs the strategist, a minute after its last run. */
function plan(): Directive | null {
  setTime(t, clock.gameTime + 60);
  refillFrameLists(0);
  runStrategicAnalyst(t);
  return t.strategy.directive;
}

function look(): AnalystSnapshot {
  refillFrameLists(0);
  return buildAnalystSnapshot(t);
}

// ---------------------------------------------------------------- the plan

test('the running strategy stays until another is clearly better', () => {
  train(7);
  assert.equal(plan()?.strategy, 'economy_boom');
  train(1);
  assert.equal(plan()?.strategy, 'economy_boom', '7 points behind');
  t.strategy.stratLedger.set('economy_boom', { penalty: 1, t: clock.gameTime + 60, fruitless: 0 });
  assert.equal(plan()?.strategy, 'early_aggression', '8 points behind');
});

test('an opponent always has a valid plan, since without one, an army that was told to wait would attack', () => {
  refillFrameLists(0);
  t.dt = 1 / 60;
  let gaps = 0;
  for (let tick = 0; tick < 300 * 60; tick++) {
    setTime(t, clock.gameTime + t.dt);
    scheduleAnalyst(t);
    if (t.strategy.directive && !liveDirective(t)) gaps++;
  }
  assert.deepEqual([t.strategy.directive?.strategy, gaps], ['economy_boom', 0]);
});

test('a strategy that fails is rated lower for a while', () => {
  plan();
  sides.gameStats[SIDE].valueLost += 400;
  plan();
  assert.match(log.join('\n'), /LEDGER economy_boom verdict -0\.80 -> penalty 20/);
  const entry = t.strategy.stratLedger.get('economy_boom');
  assert.deepEqual(
    [0, 60, 120].map((later) => aiLedgerPenalty(entry, clock.gameTime + later)),
    [20, 10, 5],
  );
});

test('a strategy changes the number of derricks that it wants only after another strategy was chosen', () => {
  const wanted = () => plan()?.buildOverrides.OIL_DERRICK;
  const derricks = build('OIL_DERRICK', 3);
  assert.equal(wanted(), 8);
  derricks[0].dead = true;
  assert.equal(wanted(), 8);
  const entry = { penalty: 999, t: clock.gameTime + 60, fruitless: 0 };
  t.strategy.stratLedger.set('economy_boom', entry);
  assert.equal(wanted(), undefined);
  entry.penalty = 0;
  assert.equal(wanted(), 7);
});

test('a strategy that comes too early or is forbidden is never chosen', () => {
  t = takeSeat(SIDE, 'techer');
  plan();
  assert.match(log.find((line) => line.startsWith('ANALYST')) ?? '', /tech_rush:0,/);
  t.phase = 3;
  plan();
  assert.equal(t.strategy.directive?.strategy, 'tech_rush');
  adopt(t, 'newbie');
  assert.notEqual(plan()?.strategy, 'tech_rush');
});

test('the worth of a strategy follows the situation', () => {
  const calm = { ...look(), myPhase: 2 as const, gameTime: 300, myDerricks: 2, myOil: 300, enemyDerricks: 5 };
  const seen = (air: number) => ({ ...calm, enemyAA: 5, threatProfile: { air, naval: 0.5, armor: 0, missile: 1 } });
  const cases: [StrategyKey, AnalystSnapshot, number][] = [
    ['economy_boom', calm, 60],
    ['economy_boom', { ...calm, threatLevel: 3, recentLosses: true }, 5],
    ['counter_air', seen(0.1), -17],
    ['counter_air', seen(1), 30],
    ['naval_dominance', { ...seen(0), isIsland: true, enemyNavalUnits: 1 }, 63],
    ['launcher_hunt', { ...seen(0), enemyLaunchers: 1 }, 0],
    ['launcher_hunt', { ...seen(0), enemyLaunchers: 6 }, 60],
    ['missile_blitz', { ...calm, myDerricks: 8 }, 0],
    ['missile_blitz', { ...calm, myDerricks: 8, gameTime: 400 }, 40],
    ['missile_blitz', { ...calm, myDerricks: 8, gameTime: 400, mlBlitzFailCount: 2 }, 0],
  ];
  for (const [name, snap, worth] of cases) assert.equal(AI_STRATEGIES[name].score(snap), worth, name);
});

test('a side that is losing badly gets three emergency plans, then one normal one', () => {
  const emergencies: [PersonalityKey, string][] = [
    ['normal', 'survival'],
    ['aggressive', 'all_out_assault'],
    ['defensive', 'defensive_turtle'],
  ];
  const [home] = build('COMMAND_CENTER');
  home.hp = home.maxHp * 0.4;
  for (const [personality, emergency] of emergencies) {
    t = takeSeat(SIDE, personality);
    t.military.rageMeter = 70;
    log.length = 0;
    for (let run = 0; run < 5; run++) plan();
    const runs = log.filter((line) => line.startsWith('ANALYST')).map((line) => line.includes('LOSING BADLY'));
    assert.deepEqual(runs, [true, true, true, false, true], personality);
    assert.equal(t.strategy.directive?.strategy, emergency);
    assert.equal(t.military.rageMeter, personality === 'defensive' ? 50 : 70);
  }
});

// ---------------------------------------------------------------- what it knows

test('an opponent compares its army with that of the strongest enemy team', () => {
  train(10);
  const armies = { player: 40, enemy2: 30, player2: 30 };
  const sighting = (army: number) => ({
    army,
    armyT: 0,
    passes: 1,
    mix: { air: 0, naval: 0, armor: 1, infantry: 0, arty: 0 },
  });
  t.knowledge.intel = { sides: new Map(), seen: new Set(), counts: new Map() };
  for (const [side, army] of Object.entries(armies) as [SeatKey, number][]) {
    train(1, side);
    t.knowledge.intel.sides.set(side, sighting(army));
  }
  const apart = look();
  assert.deepEqual([apart.enemyUnits, apart.enemyUnitsRival, apart.enemyRivalSide], [100, 40, 'player']);
  for (const slot of match.gameSlots) if (slot.side === 'enemy2' || slot.side === 'player2') slot.team = 3;
  assert.equal(look().enemyUnitsRival, 60);
});

test('three known buildings close together are a cluster', () => {
  const isClustered = (...places: [x: number, y: number][]) => {
    const known = places.map(([x, y], id) => ({ id, side: 'player' as const, x, y, type: 'WALL' as const, time: 0 }));
    t.knowledge.knownEnemyBldgMap = new Map(known.map((one) => [one.id, one]));
    return look().enemyClustered;
  };
  assert.equal(isClustered([600, 0], [0, 0], [300, 0]), true);
  assert.equal(isClustered([0, 0], [399, 0]), false);
  assert.equal(isClustered([0, 0], [400, 0], [-400, 0], [0, 400]), false);
});

// ---------------------------------------------------------------- rivals

test('opponents blame a rival for lost buildings and for units lost at home, and count the units that they kill', () => {
  const [home] = build('COMMAND_CENTER');
  t.cmdCenter = home.id;
  const rival = takeSeat('player');
  const far = home.x + 50 * TILE;
  aiOnValueLost(SIDE, 'player', 100, false, far, home.y);
  assert.deepEqual([t.strategy.lastLossBy, rival.strategy.armyKilledOf.get(SIDE)], [null, 100]);
  aiOnValueLost(SIDE, 'player', 100, false, home.x, home.y);
  aiOnValueLost(SIDE, 'player', 100, true, far, home.y);
  assert.deepEqual([t.strategy.valueLostTo.get('player'), rival.strategy.armyKilledOf.get(SIDE)], [200, 200]);
});

test('a side fights the rival that hurts it most, and changes only for a clearly worse one', () => {
  train(10);
  train(10, 'player');
  const focus = () => aiPickFocus(t, look());
  assert.equal(focus(), null, 'one rival needs no focus');
  train(10, 'player2');
  t.strategy.valueLostTo.set('player2', 1000);
  assert.equal(focus(), 'player2');
  t.strategy.valueLostTo.set('player', 600);
  assert.equal(focus(), 'player2', 'slightly worse is not enough');
  t.strategy.valueLostTo.set('player', 9000);
  assert.equal(focus(), 'player');

  for (const memory of [t.strategy.valueLostTo, t.strategy.focusLostPrev, t.strategy.focusHurt]) memory.clear();
  train(1, 'enemy2');
  takeSeat('enemy2').strategy.directive = { focusSide: 'player', expires: 100 } as Directive;
  assert.equal(focus(), 'player2', 'another opponent attacks that one already');
});

test('a rival that loses half its army within 30 s is punished, at most once a minute', () => {
  const check = (myUnits: number) => {
    setTime(t, clock.gameTime + 2);
    return aiAnalystPunish(t, myUnits);
  };
  const halfOfTen = 5 * aiUnitValueMedian();
  assert.equal(check(10), null);
  t.strategy.armyKilledOf.set('player', halfOfTen - 1);
  assert.equal(check(10), null);
  t.strategy.armyKilledOf.set('player', halfOfTen);
  assert.equal(check(10), 'player');
  assert.deepEqual([t.strategy.punishSide, t.strategy.punishUntil], ['player', clock.gameTime + 25]);
  assert.equal(check(10), null);
  setTime(t, clock.gameTime + 60);
  for (let i = 0; i < 15; i++) check(0);
  assert.equal(check(10), null, 'those losses are too long ago');
});

// ---------------------------------------------------------------- a crisis

test('a disaster leads to one new plan, but not right after the last plan', () => {
  const check = () => {
    setTime(t, clock.gameTime + 2);
    refillFrameLists(0);
    return aiAnalystEvents(t);
  };
  const derricks = build('OIL_DERRICK', 3);
  assert.equal(check(), false);
  sides.gameStats[SIDE].valueLost += 1500;
  assert.equal(check(), false, 'bad, but no disaster');
  sides.gameStats[SIDE].valueLost += 1;
  t.strategy.lastAnalystRun = clock.gameTime - 12;
  assert.deepEqual([check(), check(), check()], [false, true, false]);
  assert.match(log[0], /CRISIS lost 1501 value in 10s/);

  derricks[0].dead = true;
  derricks[1].dead = true;
  assert.deepEqual([check(), check()], [true, false]);

  t.military.threatLevel = 3;
  assert.deepEqual([check(), check()], [true, false]);
  t.military.threatLevel = 2;
  check();
  t.military.threatLevel = 3;
  assert.equal(check(), false, 'the base was in danger before');
});
