import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import type { Calm } from '../../src/match/opponents/calm/memory';
import { aiCompCount, aiThreatCensus } from '../../src/match/opponents/knowledge/census';
import {
  aiIntelBuildings,
  aiIntelSideArmy,
  aiIntelThreatProfile,
} from '../../src/match/opponents/knowledge/rival-intel';
import {
  aiCanTarget,
  aiKnownEnemyBuildings,
  aiMayGuess,
  aiNoteStrikeOrigin,
  aiSeenEnemyUnits,
  lookAround,
  rememberStarts,
} from '../../src/match/opponents/knowledge/sight';
import type { Military } from '../../src/match/opponents/military/memory';
import { adopt, type Turn } from '../../src/match/opponents/turn';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { frame } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, setTime, turnOf } from './fixture';

let t: Turn;

beforeEach(() => {
  emptyWorld({ enemy2: { type: 'ai', team: 0 } });
  t = seat(20);
});

/** Prepares a frame as the simulation does, and lets the side look around once. */
function look(ownArmy = 0): void {
  const units = { length: ownArmy } as Turn['units'];
  lookAround(turnOf(t, { units }));
}

test('a unit is a target while in sight, and remembered for three minutes', () => {
  const scout = makeUnit('SCOUT', 1000, 1000, SIDE);
  const tank = makeUnit('TANK', 1060, 1000, 'player');
  const hidden = makeUnit('TANK', 3000, 3000, 'player');
  assert.equal(aiCanTarget(t, tank), false, 'before the first look');
  look();
  assert.deepEqual(
    [tank, hidden, scout].map((unit) => aiCanTarget(t, unit)),
    [true, false, false],
  );

  tank.x = 4000;
  setTime(t, 2);
  look();
  assert.equal(aiCanTarget(t, tank), false);
  setTime(t, 180);
  assert.deepEqual(aiSeenEnemyUnits(t, []), [tank]);
  setTime(t, 180.1);
  assert.deepEqual(aiSeenEnemyUnits(t, []), []);
});

test('a side doesn’t know that an unseen building was destroyed until it sees the place again', () => {
  const scout = makeUnit('SCOUT', 1000, 1000, SIDE);
  const barracks = makeBuilding('BARRACKS', 32, 32, 'player');
  setTime(t, 1);
  look();
  assert.equal(t.knowledge.fogSectors.indexOf(1), 7);
  scout.x = 4000;
  barracks.dead = true;
  setTime(t, 2);
  look();
  assert.equal(aiIntelBuildings(t).total, 1);
  assert.equal(aiCanTarget(t, barracks), false);
  assert.deepEqual(aiKnownEnemyBuildings(t, []), []);
  scout.x = 1000;
  look();
  assert.equal(aiIntelBuildings(t).total, 0);
});

test('a stealth bomber is found only by a unit of the side close by, not by a radar or a sheep', () => {
  makeBuilding('RADAR', 30, 30, SIDE).powered = true;
  const bomber = makeUnit('B2', 1300, 1000, 'player');
  makeUnit('SHEEP', 1300, 1010, 'neutral');
  look();
  assert.equal(aiCanTarget(t, bomber), false);
  assert.equal(t.knowledge.seenUnitAt.size, 0);
  makeUnit('INFANTRY', 1300, 1096, SIDE);
  look();
  assert.equal(aiCanTarget(t, bomber), true);
});

test('an opponent remembers where its enemies started, not where its friends did', () => {
  emptyWorld({ enemy: { team: 1 }, enemy2: { type: 'ai', team: 1 } });
  for (const side of ['player', 'enemy', 'enemy2'] as const) makeBuilding('COMMAND_CENTER', 50, 50, side);
  rememberStarts(turnOf(t));
  assert.deepEqual(
    t.knowledge.foeSpawns?.map(({ side }) => side),
    ['player'],
  );
});

test('a strike reveals its launcher, but not that of an ally', () => {
  const silo = makeBuilding('MISSILE_LAUNCHER', 100, 100, 'player');
  const own = makeBuilding('MISSILE_LAUNCHER', 20, 20, SIDE);
  aiNoteStrikeOrigin(SIDE, silo.id);
  aiNoteStrikeOrigin(SIDE, own.id);
  aiNoteStrikeOrigin('player', own.id);
  assert.deepEqual(aiKnownEnemyBuildings(t, []), [silo]);
});

test("a side fires blindly at a rival's start position only when it has a reason to", () => {
  const cases: [string, Partial<Military & Calm>, number, boolean, boolean][] = [
    ['nothing happened', {}, 100, false, false],
    ['hit lately', { baseHitBy: 'player', baseHitAt: 50 }, 109, true, false],
    ['hit a minute ago', { baseHitBy: 'player', baseHitAt: 50 }, 110, false, false],
    ['struck by a silo', { hitByMissileSide: 'player', hitByMissile: 0 }, 119, true, false],
    ['in a rage', { rageCooldownUntil: 120 }, 100, true, true],
    ['in a rage against one side', { rageCooldownUntil: 120, calmWarSide: 'player' }, 100, true, false],
    ['pressed at home', { threatLevel: 2, threatSides: new Map([['player', 3]]) }, 100, true, false],
  ];
  for (const [name, fields, now, atPlayer, atOther] of cases) {
    const { calmWarSide = null, ...done } = fields;
    const opponent = Object.assign(seat(20), { now });
    Object.assign(opponent.military, done);
    opponent.calm.calmWarSide = calmWarSide;
    assert.deepEqual([aiMayGuess(opponent, 'player'), aiMayGuess(opponent, 'enemy2')], [atPlayer, atOther], name);
  }
});

test('a side thinks that an unseen army is as large as its own; this estimate falls slowly and rises at once', () => {
  const believed = (own: number) => aiIntelSideArmy(t, 'player', own).est;
  assert.deepEqual([believed(40), believed(60)], [40, 60]);

  makeUnit('SCOUT', 1000, 1000, SIDE);
  for (let i = 0; i < 10; i++) makeUnit(i < 5 ? 'TANK' : 'INFANTRY', 1010 + i, 1040, 'player');
  makeUnit('SHADOW_DRONE', 1010, 1040, 'player');
  look(40);
  assert.equal(t.knowledge.intel?.sides.get('player')?.army.toFixed(2), '39.40');
  assert.equal(aiIntelThreatProfile(t, ['player'], 9).armor, 0.5);
  assert.equal(aiIntelThreatProfile(t, ['enemy2'], 9).missile, 1);

  for (let i = 0; i < 60; i++) makeUnit('TANK', 1010 + i, 1060, 'player');
  look(40);
  assert.deepEqual(
    [0, 120, 180, 240, 999].map((now) => {
      t.now = now;
      return believed(30);
    }),
    [70, 70, 50, 30, 30],
  );
});

test('old sightings of buildings count half; a well-informed opponent also counts unseen shields', () => {
  for (const column of [100, 110, 120]) makeBuilding('MISSILE_SHIELD', column, 100, 'player').powered = column > 100;
  const derrick = makeBuilding('OIL_DERRICK', 90, 100, 'player');
  refillFrameLists(0);
  const [first] = frame.frameBuildings;
  aiNoteStrikeOrigin(SIDE, first.id);
  aiNoteStrikeOrigin(SIDE, derrick.id);
  const count = (now: number) => {
    t.now = now;
    const { shields, derricks, total } = aiIntelBuildings(t);
    return [shields, derricks, total];
  };
  assert.deepEqual(
    [count(180), count(181)],
    [
      [1, 1, 2],
      [1, 1, 1],
    ],
  );
  adopt(t, 'extreme');
  assert.deepEqual(count(0), [2, 1, 2]);
});

test('every unit is counted under one kind', () => {
  const types: UnitType[] = [
    'HELICOPTER',
    'DESTROYER',
    'SNIPER',
    'HIMARS',
    'HEAVY_TANK',
    'TESLA_TANK',
    'ACV',
    'RABBIT',
  ];
  assert.deepEqual(aiCompCount(types.map((type) => makeUnit(type, 500, 500, 'player'))), {
    airCount: 1,
    landCount: 7,
    air: 1,
    naval: 1,
    infantry: 1,
    artillery: 1,
    heavyVeh: 1,
    vehicles: 2,
  });
});

test('the census is counted once a frame, and again when its lists have changed', () => {
  const turret = makeBuilding('GUN_TURRET', 10, 10, 'player');
  const launcher = makeBuilding('SHADOW_LAUNCHER', 20, 10, 'player');
  const buildings = [turret, makeBuilding('BARRACKS', 30, 10, 'player')];
  assert.deepEqual(aiThreatCensus([], buildings).launchers, []);
  buildings.push(launcher);
  assert.deepEqual(aiThreatCensus([], buildings).launchers, [launcher]);
  assert.ok(aiThreatCensus([], buildings).turrets.includes(turret));
});
