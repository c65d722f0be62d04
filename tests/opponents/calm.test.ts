import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { seekFight } from '../../src/match/combat/targeting';
import { aiTurtleWarFleet, answerShelling, leashRaid } from '../../src/match/opponents/calm/answers';
import { aiCalmCamps, aiGarrisonDefSlots, aiGarrisonShort, orderCamps } from '../../src/match/opponents/calm/camps';
import {
  aiCalmDecay,
  aiCalmNoteHit,
  aiCalmNoteStrike,
  aiCalmNukeCause,
} from '../../src/match/opponents/calm/grievances';
import type { Grudge } from '../../src/match/opponents/calm/memory';
import { aiCalmDesperation, assessPressure } from '../../src/match/opponents/calm/pressure';
import { lookAround } from '../../src/match/opponents/knowledge/sight';
import { scheduledWave } from '../../src/match/opponents/military/wave-schedule';
import type { Turn } from '../../src/match/opponents/turn';
import { letOpponentsWatch } from '../../src/match/opponents/watching';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import { AI_PERSONALITIES } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';

import { clock } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { foeOf, SIDE, seat, setTime, turnOf } from './fixture';

const FOE = 'player';
let t: Turn;
let home: Building;
let log: string[];

beforeEach(begin);

/** A calm opponent with a Command Center in the middle of a meadow. */
function begin(): void {
  seedChance(7);
  emptyWorld();
  letOpponentsWatch();
  clock.gameTime = 1000;
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
  home = makeBuilding('COMMAND_CENTER', 80, 80, SIDE);
  t = seat(80, 'calm');
  t.cmdCenter = home.id;
  t.military.rageMeter = 0;
}

function tick(): Turn {
  const turn = turnOf(t, { phase: 3 });
  lookAround(turn);
  return turn;
}

/** Units side by side, `tilesAway` tiles east of the Command Center. */
function place(type: UnitType, count: number, tilesAway: number, side: SeatKey = SIDE): Unit[] {
  return Array.from({ length: count }, (_, i) => makeUnit(type, home.x + tilesAway * TILE, home.y + i * 8, side));
}

const foe = (type: BuildingType, tx: number, ty: number) => foeOf(t, type, tx, ty);

function owed(side: SeatKey = FOE): Partial<Grudge> {
  const { ground, shelling, missile, nuke, silo } = t.calm.grudge.get(side) ?? {};
  const counters = Object.entries({ ground, shelling, missile, nuke, silo });
  return Object.fromEntries(counters.filter(([, count]) => count).map(([cls, count]) => [cls, +count!.toFixed(2)]));
}

// ---------------------------------------------------------------- the ledger

test('a calm side remembers who hurt it at home, and with what', () => {
  const cases: [what: string, victim: () => Unit | Building, amount: number, attacker: UnitType, Partial<Grudge>][] = [
    ['a tank at home', () => home, 300, 'TANK', { ground: 0.5 }],
    ['artillery', () => home, 300, 'ARTILLERY', { shelling: 0.75 }],
    ['a drone', () => home, 300, 'SHADOW_DRONE', { missile: 1 }],
    ['a building that falls', () => makeBuilding('GUN_TURRET', 86, 80, SIDE), 600, 'TANK', { ground: 1.5 }],
    ['a unit at home', () => place('HEAVY_TANK', 1, 9)[0], 60, 'TANK', { ground: 0.1 }],
    ['a unit abroad', () => place('HEAVY_TANK', 1, 11)[0], 60, 'TANK', {}],
    ['a far outpost', () => makeBuilding('RADAR', 110, 80, SIDE), 300, 'TANK', {}],
  ];
  for (const [what, victim, amount, attacker, expected] of cases) {
    begin();
    const target = victim();
    const [shooter] = place(attacker, 1, 20, FOE);
    tick();
    doDamage(target, amount, shooter);
    assert.deepEqual(owed(), expected, what);
  }
});

test("a calm side hit by a silo's missile may answer with missiles for a while, and with a warhead for longer", () => {
  tick();
  aiCalmNoteStrike(SIDE, FOE, 'nuke', home.x, home.y);
  aiCalmNoteStrike(SIDE, 'player2', 'missile', home.x, home.y);
  aiCalmNoteStrike(SIDE, 'player2', 'missile', home.x + 20 * TILE, home.y);
  assert.deepEqual(
    [owed(), owed('player2')],
    [
      { nuke: 2, missile: 1 },
      { missile: 1, silo: 2 },
    ],
  );
  aiCalmDecay({ ...t, dt: 180 });
  assert.deepEqual(owed('player2'), { missile: 0.5, silo: 1.74 });
  assert.deepEqual([aiCalmNukeCause(t, FOE), aiCalmNukeCause(t, 'player2')], ['nuke', 'silo']);
  aiCalmDecay({ ...t, dt: 9000 });
  assert.equal(t.calm.grudge.size, 0);
});

// ---------------------------------------------------------------- pressure

test('a calm side grows desperate as enemies come near and its base falls', () => {
  const well = { enemyNear: 0, ownPower: 1000, ccHp: 1, coreLost: 0, defLeft: 1 };
  const cases: [Partial<typeof well>, number][] = [
    [{}, 0],
    [{ enemyNear: 600 }, 0],
    [{ enemyNear: 2000 }, 0.45],
    [{ ccHp: 0.5 }, 0.175],
    [{ ccHp: 0.1 }, 0.35],
    [{ coreLost: 4 }, 0.36],
    [{ defLeft: 0.35 }, 0.075],
    [{ enemyNear: 9000, ccHp: 0.1, coreLost: 3 }, 1],
  ];
  for (const [change, desperation] of cases) {
    assert.equal(aiCalmDesperation({ ...well, ...change }).toFixed(3), desperation.toFixed(3), JSON.stringify(change));
  }
});

test('a calm side answers pressure on its base with missiles, until 30 s after it ends', () => {
  const tanks = place('TANK', 3, 8, FOE);
  const [copter] = place('HELICOPTER', 1, 8, FOE);
  const [, gun] = place('ARTILLERY', 2, 36, FOE);
  Object.assign(gun, { state: 'attacking', targetId: home.id });
  assessPressure(tick());
  const intruders = t.calm.calmIntruders.map(({ id }) => id);
  assert.deepEqual(
    new Set(intruders),
    new Set([...tanks, gun].map(({ id }) => id)),
    'only the gun that fires is noticed',
  );
  assert.deepEqual(t.calm.calmEsc, { level: 1, side: FOE, until: 1030 });

  for (const unit of [...tanks, copter, gun]) unit.dead = true;
  const level = (seconds: number) => {
    setTime(t, 1000 + seconds);
    assessPressure(tick());
    return t.calm.calmEsc?.level ?? 0;
  };
  assert.deepEqual([level(29), level(31)], [1, 0]);
});

// ---------------------------------------------------------------- answers

test('a calm side avenges an assault with more units than came, and they return home', () => {
  const assault = place('TANK', 14, 8, FOE);
  assessPressure(tick());
  for (const tank of assault) tank.dead = true;
  setTime(t, clock.gameTime + 9);
  assessPressure(tick());
  assert.doesNotMatch(log.join(), /REVENGE due/);
  setTime(t, clock.gameTime + 1);
  assessPressure(tick());
  assert.deepEqual(t.calm.calmRevenge?.size, 14);

  const plant = foe('POWER_PLANT', 20, 80);
  place('TANK', 40, 6);
  scheduledWave(tick());
  assert.deepEqual([t.calm.calmRaid?.revenge, t.calm.calmRaid?.ids.length, t.calm.calmRevenge], [true, 18, null]);
  leashRaid(tick());
  assert.notEqual(t.calm.calmRaid, null);
  plant.dead = true;
  leashRaid(tick());
  assert.equal(t.calm.calmRaid, null);
  assert.match(log.at(-1) ?? '', /CALM RAID over: 18\/18 home, nothing left to hit/);
});

test('a raid whose time is up goes home, past all that it could still attack', () => {
  foe('BARRACKS', 143, 80);
  const raid = place('TANK', 10, 60);
  const ids = raid.map(({ id }) => id);
  t.calm.calmRaid = { side: FOE, waveId: 1, since: clock.gameTime - 181, size: 10, revenge: false, ids };
  leashRaid(tick());
  for (const tank of raid) seekFight(tank, tank.def, 1);
  assert.ok(raid.every(({ state, targetId }) => state === 'moving' && targetId === null));
});

test('a strike group that is called home still fights the enemies that it sees near its base', () => {
  const group = place('TANK', 4, 20);
  place('ARTILLERY', 1, 23, FOE);
  t.calm.calmStrike = { targetId: -1, ids: group.map(({ id }) => id), since: clock.gameTime };
  leashRaid(tick());
  for (const tank of group) seekFight(tank, tank.def, 1);
  assert.equal(t.calm.calmStrike, null);
  assert.ok(group.every(({ state }) => state === 'attacking'));
});

test('if a side knows no enemy building, its revenge goes to the enemy’s start position', () => {
  const { x, y } = makeBuilding('COMMAND_CENTER', 10, 80, FOE);
  t.knowledge.foeSpawns = [{ side: FOE, x, y, seenAt: -1, nukedAt: 0, shotAt: 0 }];
  t.calm.calmRevenge = { side: FOE, size: 14, v: 5000 };
  place('TANK', 40, 6);
  scheduledWave(tick());
  setTime(t, clock.gameTime + 60);
  leashRaid(tick());
  assert.equal(t.calm.calmRaid?.size, 18);
  setTime(t, clock.gameTime + 60);
  leashRaid(tick());
  assert.equal(t.calm.calmRaid, null, 'the revenge ends when it finds nothing there');
});

test('a calm side raids only after many attacks, and only launchers and buildings that train units', () => {
  const cases: [ground: number, target: BuildingType, outcome: RegExp | null][] = [
    [3.9, 'BARRACKS', null],
    [4, 'BARRACKS', /CALM RAID at player with 8/],
    [4, 'POWER_PLANT', /CALM RAID at player did not launch/],
  ];
  for (const [ground, target, outcome] of cases) {
    begin();
    foe(target, 20, 80);
    place('TANK', 40, 6);
    t.calm.grudge.set(FOE, { ground, shelling: 0, missile: 0, nuke: 0, silo: 0, last: 0, shellerId: null });
    scheduledWave(tick());
    const told = log.find((line) => line.startsWith('CALM RAID'));
    if (outcome) assert.match(told ?? '', outcome);
    else assert.equal(told, undefined);
  }
});

test('a calm side sends a few units to hunt down a launcher that shelled it', () => {
  const [scud] = place('SCUD', 1, 60, FOE);
  place('TANK', 2, 6);
  const hunters = place('SCOUT', 10, 6);
  tick();
  aiCalmNoteHit(home, 480, scud);
  answerShelling(tick());
  assert.equal(hunters.filter(({ targetId }) => targetId === scud.id).length, 8);
  assert.deepEqual(owed(), { shelling: 0.2 });
  scud.dead = true;
  leashRaid(tick());
  assert.deepEqual([t.calm.calmStrike, hunters.some(({ targetId }) => targetId !== null)], [null, false]);
});

test('in a war, warships split up between the two coastal enemy buildings nearest to home', () => {
  const ships = [...place('DESTROYER', 5, 10), ...place('AIRCRAFT_CARRIER', 1, 10), ...place('AEGIS', 1, 10)];
  const coast = [50, 20, 40].map((tx) => foe('BARRACKS', tx, 80));
  const orders: number[] = [];
  const order = (_ship: Unit, building: Building) => orders.push(coast.indexOf(building)) > 0;
  assert.equal(
    aiTurtleWarFleet(ships, coast, FOE, home, () => true, order),
    5,
  );
  assert.deepEqual(orders, [0, 2, 0, 2, 0]);
});

// ---------------------------------------------------------------- at home

test('idle units leave the Command Center for camps outside the base; if they get stuck, others go next time', () => {
  const crowd = place('TANK', 30, 3);
  place('MEDIC', 2, 3);
  t.economy.threatBearing = 0;
  orderCamps(tick());
  const sent = crowd.filter(({ id, state }) => state === 'moving' && t.calm.calmCampFrom.has(id));
  assert.deepEqual([t.calm.calmCampFrom.size, sent.length], [24, 24]);
  for (const unit of crowd) unit.state = 'idle';
  orderCamps(tick());
  assert.deepEqual(
    crowd.slice(0, 6).filter(({ id }) => t.calm.calmCampFrom.has(id)),
    crowd.slice(0, 6),
  );

  const isInside = (x: number, y: number) => Math.hypot(x - 80, y - 80) < 20;
  const camps = aiCalmCamps(80, 80, 0, (x) => x < 100 || x > 102, 160, 160, isInside);
  assert.equal(camps.length, 3);
  for (const { x, y } of camps) assert.ok(!isInside(x, y) && (x < 100 || x > 102), `${x},${y}`);
});

test('a calm side trains soldiers before it builds the next turret', () => {
  const slots = (fighters: number) => aiGarrisonDefSlots(4, aiGarrisonShort(AI_PERSONALITIES.calm, 270, fighters), 16);
  assert.deepEqual([7, 10, 16].map(slots), [0, 1, 4]);
});
