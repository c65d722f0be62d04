import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { interceptorNetworkText, interceptorStatusText } from '../../src/match/strikes/battery-status';
import { makeMissile } from '../../src/match/strikes/missile';
import { updateMissiles } from '../../src/match/strikes/missile-flight';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { type SideKey, T_GRASS, TILE } from '../../src/match/world/match-setup';
import type { Missile } from '../../src/match/world/records/strikes';
import { field, sides } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { HANGING, HERE, openRange, wait } from './range';

beforeEach(() => openRange(T_GRASS));

const STEP = 1 / 60;

function battery(type: UnitType, eastTiles = 0, fields: Partial<Unit> = {}, side: SideKey = 'player'): Unit {
  return Object.assign(makeUnit(type, HERE.x + eastTiles * TILE, HERE.y, side), { deployed: true }, fields);
}

/** A missile that hangs in the air `tiles` tiles south of `HERE` and is aimed at `HERE`. */
function threat(tiles: number, fields: Partial<Missile> = {}): Missile {
  const at = { x: HERE.x, y: HERE.y + tiles * TILE, tx: HERE.x, ty: HERE.y };
  const m = makeMissile({ ...at, ...HANGING, side: 'enemy', damage: 100, aoe: 40, scudMissile: true, ...fields });
  field.missiles.push(m);
  return m;
}

const interceptors = () => field.missiles.filter((m) => m.interceptor);
const chased = () => interceptors().map((m) => m.targetMissileRef);

const CASES: [type: UnitType, fires: boolean, what: string, threat: Partial<Missile>, unit?: Partial<Unit>][] = [
  ['SENTINEL', true, 'a HIMARS rocket', { scudMissile: false, himarsRocket: true }],
  ['SENTINEL', false, "a Battleship's missile", { scudMissile: false, battleshipMissile: true }],
  ['AEGIS', true, "a Battleship's missile", { scudMissile: false, battleshipMissile: true }],
  ['AEGIS', false, 'an air-to-air missile', { scudMissile: false, fighterMissile: true }],
  ['AEGIS', false, "its own side's missile", { side: 'player' }],
  ['AEGIS', false, 'a missile beyond its reach', { y: HERE.y + 23 * TILE }],
  ['AEGIS', false, 'missiles when it has no interceptors left', {}, { ammo: 0 }],
  ['SENTINEL', false, 'missiles while it is not deployed', {}, { deployed: false }],
];

for (const [type, fires, what, fields, unit] of CASES) {
  test(`${type} ${fires ? 'engages' : 'ignores'} ${what}`, () => {
    battery(type, 0, unit);
    threat(10, fields);
    wait(STEP);
    assert.equal(interceptors().length, fires ? 1 : 0);
  });
}

test('linked Sentinels fire once at each missile, and the one with the most interceptors fires first', () => {
  const line = [battery('SENTINEL', -12, { ammo: 2 }), battery('SENTINEL'), battery('SENTINEL', 12, { ammo: 1 })];
  battery('SENTINEL', 6, {}, 'enemy');
  const threats = [threat(5), threat(6), threat(7), threat(8)];
  wait(STEP);
  assert.deepEqual(chased(), threats.slice(0, 3));
  assert.deepEqual(
    interceptors().map((m) => m.sourceId),
    [line[1], line[0], line[2]].map((unit) => unit.id),
  );
  assert.deepEqual(line.map(interceptorNetworkText), Array(3).fill('Network: LINKED (3 launchers)'));

  // Without the middle Sentinel, the other two are too far apart to be linked.
  line[1].deployed = false;
  wait(STEP);
  assert.equal(interceptorNetworkText(line[0]), 'Network: STANDALONE');
  assert.equal(interceptorNetworkText(line[1]), 'Network: OFFLINE (deploy to link)');
});

test('when a Sentinel is lost, another one fires at its target; an Aegis also fires while that Sentinel is alive', () => {
  const [first, second] = [battery('SENTINEL'), battery('SENTINEL', 5)];
  const m = threat(20);
  wait(STEP);
  assert.deepEqual(chased(), [m]);
  battery('AEGIS', 2);
  wait(STEP);
  assert.deepEqual(chased(), [m, m]);
  first.dead = true;
  wait(STEP);
  assert.deepEqual(
    interceptors().map((i) => i.sourceId === second.id),
    [false, false, true],
  );
});

test('an Aegis fires first at a missile aimed at the area that it protects, even if one that flies past is nearer', () => {
  battery('AEGIS');
  threat(5, { ty: HERE.y + 60 * TILE });
  const aimedHere = threat(20);
  wait(STEP);
  assert.deepEqual(chased(), [aimedHere]);
});

test('an interceptor hits its target even when they meet between two long time steps, and destroys nothing else', () => {
  const bystander = threat(2, { side: 'player' });
  const target = threat(4);
  const fields = { damage: 0, aoe: 0, interceptor: true, vlsIntercept: true, phase: 'boost', speed: 950 } as const;
  const from = { x: HERE.x - 60, y: target.y + 15, angle: 0, targetMissileRef: target };
  field.missiles.push(makeMissile({ ...from, ...fields, side: 'player' }));
  updateMissiles(0.15);
  assert.deepEqual(field.missiles, [bystander]);
});

test('a Splitter that is shot down still releases its warheads in six of ten cases', () => {
  let opened = 0;
  for (let i = 0; i < 100; i++) {
    const { x, y } = threat(4, { siloMissile: true, siloSplitter: true });
    const targetMissileRef = field.missiles[0];
    field.missiles.push(makeMissile({ x, y, side: 'player', damage: 0, aoe: 0, interceptor: true, targetMissileRef }));
    updateMissiles(0);
    assert.ok(!field.missiles.includes(targetMissileRef));
    if (field.missiles.length > 0) opened++;
    field.missiles = [];
  }
  assert.ok(opened > 45 && opened < 75, `${opened} of 100`);
});

test('an interceptor without a target disappears, and one that misses frees its target', () => {
  battery('AEGIS', 0, { ammo: 1 });
  const m = threat(20);
  wait(1);
  field.missiles.splice(field.missiles.indexOf(m), 1);
  wait(1.9);
  assert.equal(field.missiles.length, 1);
  wait(0.2);
  assert.equal(field.missiles.length, 0);

  battery('AEGIS', 0, { ammo: 1 });
  const fleeing = threat(20, { age: -10 });
  wait(8.1, () => {
    fleeing.x = (interceptors()[0]?.x ?? HERE.x) + 300;
  });
  assert.deepEqual([field.missiles, fleeing.interceptClaims], [[fleeing], []]);
});

test('an Aegis reloads one interceptor at a time after its last launch', () => {
  const ship = battery('AEGIS', 0, { ammo: 1, ammoReloadTimer: 9 });
  threat(3);
  wait(STEP);
  assert.equal(interceptorStatusText(ship), 'Interceptors: 0/6 | RELOADING (full in 60s)');
  wait(10.1);
  assert.equal(interceptorStatusText(ship), 'Interceptors: 1/6 | READY (full in 50s)');
  wait(50);
  assert.equal(interceptorStatusText(ship), 'Interceptors: 6/6 | READY');
});

test('research speeds up the launches and the flight of interceptors', () => {
  Object.assign(sides.techResearch.player, { aegisRate: 2, aegisSpeed: 2, aegisRange: 1 });
  const ship = battery('AEGIS');
  threat(27);
  threat(27);
  wait(1.1);
  assert.equal(ship.ammo, 4);
  assert.deepEqual([interceptors()[0].phase, interceptors()[0].maxSpeed], ['boost', 1425]);
});
