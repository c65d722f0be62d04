import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carrierDock } from '../../src/match/air/bases';
import { carrierCanQueue } from '../../src/match/air/wing-places';
import { runSaveChain } from '../../src/match/opponents/economy/build-check/save-chain';
import { produceUnits } from '../../src/match/opponents/economy/unit-production';
import { aiRapierThreatStep } from '../../src/match/opponents/knowledge/air-threat';
import { interceptAircraft } from '../../src/match/opponents/military/scouting';
import { commandCarpetBombers } from '../../src/match/opponents/strategy/carpet-bombers';
import { commandCarriers } from '../../src/match/opponents/strategy/carrier-pass';
import { aiCarrierPlan } from '../../src/match/opponents/strategy/carrier-purchase';
import { aiRapierSaveWant, aiRapierWant } from '../../src/match/opponents/strategy/fighters';
import { commandHeavyBombers } from '../../src/match/opponents/strategy/heavy-bombers';
import type { Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Aircraft, type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { setOil } from '../../src/match/world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';

import { clock, match } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { foeOf, SIDE, seat, turnOf } from './fixture';

let t: Turn;
let log: string[];
let airfield: Building;

beforeEach(() => begin('extreme'));

/** An airfield in the north-west of an empty world, late in the match. */
function begin(personality: PersonalityKey): void {
  seedChance(3);
  emptyWorld();
  clock.gameTime = 1300;
  t = seat(18, personality);
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
  airfield = Object.assign(makeBuilding('AIRFIELD', 20, 20, SIDE), { powered: true });
}

function park(type: UnitType, base: Building | Unit = airfield, slot = 0): Aircraft {
  const aircraft = makeUnit(type, base.x, base.y, SIDE) as Aircraft;
  aircraft.homeBaseId = base.id;
  carrierDock(aircraft, base, slot);
  return aircraft;
}

const foe = (type: BuildingType, tx: number, ty: number) => foeOf(t, type, tx, ty);

function seeAll(): void {
  t.knowledge.vision = { w: 80, h: 80, grid: new Uint32Array(6400).fill(1), srcR: new Uint8Array(6400), pass: 1 };
}

/** Runs one function of the opponent once, as the simulation does. */
const command = (pass: (t: Turn) => void) => pass(turnOf(t));

// ---------------------------------------------------------------- what is bought

test('a side buys interceptors against the enemy aircraft that it has seen, and forgets those aircraft slowly', () => {
  const { normal, newbie } = AI_PERSONALITIES;
  assert.equal(aiRapierWant(newbie, 9, 0), 0);
  assert.equal(aiRapierWant(normal, 3.5, 0), 2);
  assert.equal(aiRapierWant(normal, 60, 1), 3, 'never more than it may own');
  assert.deepEqual(
    [299, 300].map((now) => aiRapierSaveWant(normal, 3.5, 1, now)),
    [false, true],
  );
  assert.equal(aiRapierSaveWant(normal, 12, 2, 600), false, 'it saves for two only');
  assert.equal(aiRapierThreatStep(6, 0, 2), 5.88);
  assert.equal(aiRapierThreatStep(2.01, 2, 2), 2);
  assert.equal(aiRapierThreatStep(0.051, 0, 2), 0);
});

test('a side saves for a carrier on island maps, and elsewhere buys one only when it is rich', () => {
  const dock = Object.assign(makeBuilding('NAVAL_DOCK', 40, 40, SIDE), { powered: true, waterBodySize: 200 });
  const plan = (oil: number, islands: boolean, units: Unit[] = []) => {
    t.oil = oil;
    t.economy.carrierAt = 900;
    match.islandMaps = islands;
    return aiCarrierPlan(turnOf(t, { phase: 3, units }), 4, [dock], [], 0);
  };
  assert.deepEqual([plan(3999, true), plan(4000, true)], ['save', 'buy']);
  assert.deepEqual([plan(5499, false), plan(5500, false)], ['none', 'buy']);
  dock.trainQueue.push('AIRCRAFT_CARRIER');
  assert.equal(plan(9000, true), 'none', 'one is being built');
  // The carrier has left the dock, but isn't among the units yet.
  dock.trainQueue.pop();
  assert.deepEqual([plan(9000, true), plan(9000, true)], ['none', 'none']);
  clock.gameTime++;
  const carrier = makeUnit('AIRCRAFT_CARRIER', 1300, 1400, SIDE);
  assert.equal(plan(9000, true, [carrier]), 'none', 'the first has room on its deck');
  while (carrierCanQueue(carrier)) carrier.trainQueue.push('FIGHTER');
  assert.equal(plan(9000, true, [carrier]), 'buy');
  dock.waterBodySize = 199;
  assert.equal(plan(9000, true), 'none');
});

test('a busy dock keeps a place for the carrier that the side saves for', () => {
  match.islandMaps = true;
  const dock = Object.assign(makeBuilding('NAVAL_DOCK', 40, 40, SIDE), { powered: true, waterBodySize: 500 });
  for (let i = 0; i < 4; i++) makeBuilding('OIL_DERRICK', 60 + i, 60, SIDE);
  Object.assign(t, { phase: 3, phaseTimer: 900 });
  t.economy.carrierAt = 900;
  const produce = (oil: number) => {
    setOil(SIDE, oil);
    t.oil = oil;
    t.economy.unitProduceTimer = 9;
    command(produceUnits);
  };
  for (let i = 0; i < 5; i++) produce(3900);
  assert.equal(dock.trainQueue.length, 2);
  produce(4000);
  assert.deepEqual(dock.trainQueue.slice(2), ['AIRCRAFT_CARRIER']);
});

test('the oil saved for a carrier is spent on nothing else before the dock has the order', () => {
  match.islandMaps = true;
  const dock = Object.assign(makeBuilding('NAVAL_DOCK', 40, 40, SIDE), { powered: true, waterBodySize: 500 });
  for (let i = 0; i < 5; i++) makeBuilding('OIL_DERRICK', 60 + i, 60, SIDE);
  Object.assign(t, { phase: 3, phaseTimer: 900 });
  t.economy.carrierAt = 900;
  t.military.hasAttacked = true;
  for (const oil of [3900, 4100]) {
    t.oil = oil;
    command(runSaveChain);
    assert.equal(t.saving.freezeGoal, 'AIRCRAFT_CARRIER', `with ${oil} oil`);
  }
  setOil(SIDE, 4100);
  t.economy.unitProduceTimer = 9;
  command(produceUnits);
  assert.deepEqual(dock.trainQueue, ['AIRCRAFT_CARRIER']);
});

// ---------------------------------------------------------------- the air patrol

test('only units that can hit aircraft are sent at them', () => {
  const [helicopter, droneCarrier] = (['HELICOPTER', 'DRONE_CARRIER'] as const).map((type) =>
    makeUnit(type, 900, 900, SIDE),
  );
  for (const { id } of [droneCarrier, helicopter]) t.military.airPatrolIds.add(id);
  const parked = park('FIGHTER');
  const intruder = makeUnit('BOMBER', 1100, 900, 'player');
  seeAll();
  command(interceptAircraft);
  assert.deepEqual(
    [helicopter, droneCarrier].map(({ state, targetId }) => [state, targetId]),
    [
      ['attacking', intruder.id],
      ['idle', null],
    ],
  );
  assert.deepEqual(parked.flight.pendingOrder, { kind: 'attack', id: intruder.id });
});

test('interceptors take off against an intruder over a far derrick; the rest of the patrol stays', () => {
  const rapier = park('RAPIER');
  const helicopter = makeUnit('HELICOPTER', 900, 900, SIDE);
  for (const { id } of [rapier, helicopter]) t.military.airPatrolIds.add(id);
  makeBuilding('OIL_DERRICK', 80, 20, SIDE);
  const intruder = makeUnit('BOMBER', 2600, 900, 'player');
  seeAll();
  command(interceptAircraft);
  assert.deepEqual(rapier.flight.pendingOrder, { kind: 'attack', id: intruder.id });
  assert.equal(helicopter.state, 'idle');
});

// ---------------------------------------------------------------- carpet bombers

test('carpet bombers wait for each other, and then bomb the best target that the side knows', () => {
  const first = park('STEALTH_BOMBER');
  const second = park('STEALTH_BOMBER', airfield, 1);
  second.flight.fuel = 10;
  const plants = [foe('POWER_PLANT', 80, 80), foe('POWER_PLANT', 83, 80), foe('POWER_PLANT', 86, 80)];
  foe('OIL_DERRICK', 120, 20);
  command(commandCarpetBombers);
  assert.equal(first.flight.pendingOrder, null);
  second.flight.fuel = first.flight.fuel;
  const escort = Object.assign(makeUnit('RAPIER', 900, 900, SIDE), { homeBaseId: airfield.id });
  t.military.airPatrolIds.add(escort.id);
  command(commandCarpetBombers);
  for (const order of [first.flight.pendingOrder, second.flight.pendingOrder]) {
    assert.equal(order?.kind, 'carpet');
    assert.ok(order?.kind === 'carpet' && plants.some(({ x, y }) => Math.hypot(x - order.cx, y - order.cy) < 90));
  }
  assert.deepEqual(airfield.deck!.launchQueue, [first.id, second.id]);
  assert.match(log.join(), /^B120 STRIKE 2 -> POWER_PLANT .*RAPIER ESCORT 1/);
  assert.equal(escort.state, 'moving');
});

test('carpet bombers avoid a target beside an anti-air turret, but not one beside a missile launcher', () => {
  const cases = [
    { guard: null, flies: true },
    { guard: 'AA_TURRET', flies: false },
    { guard: 'MISSILE_LAUNCHER', flies: true },
  ] as const;
  for (const { guard, flies } of cases) {
    begin('extreme');
    const bomber = park('STEALTH_BOMBER');
    foe('POWER_PLANT', 80, 80).hp = 100;
    if (guard) foe(guard, 86, 74);
    command(commandCarpetBombers);
    assert.equal(bomber.flight.pendingOrder !== null, flies, `guarded by ${guard}`);
  }
});

test('a calm side keeps its bombers at home until it is threatened, and then strikes the most valuable target', () => {
  begin('calm');
  const bomber = park('STEALTH_BOMBER');
  foe('POWER_PLANT', 60, 60);
  const field = foe('AIRFIELD', 100, 100);
  field.hp = 300;
  command(commandCarpetBombers);
  assert.equal(bomber.flight.pendingOrder, null);
  t.military.threatLevel = 2;
  command(commandCarpetBombers);
  assert.match(log.join(), new RegExp(`B120 STRIKE 1 -> AIRFIELD #${field.id} .*high value`));
});

test('a bomber that circles with nothing to do is called home', () => {
  const bomber = makeUnit('STEALTH_BOMBER', 2000, 2000, SIDE);
  bomber.homeBaseId = airfield.id;
  command(commandCarpetBombers);
  assert.equal(bomber.returningToBase, true);
});

// ---------------------------------------------------------------- heavy bombers

test('a heavy bomber strikes a group of buildings, but not beside a building of its own side other than a wall', () => {
  for (const own of [null, 'WALL', 'OIL_DERRICK'] as const) {
    begin('extreme');
    const bombers = [park('B2'), park('B2', airfield, 1)];
    for (const tx of [80, 82, 84]) foe('OIL_DERRICK', tx, 80);
    if (own) makeBuilding(own, 82, 84, SIDE);
    command(commandHeavyBombers);
    command(commandHeavyBombers);
    const sent = bombers.filter(({ flight: { pendingOrder: order } }) => order?.kind === 'attackground');
    assert.equal(sent.length, own === 'OIL_DERRICK' ? 0 : 1, `beside ${own}`);
  }
});

test('a heavy bomber drops nothing on dived boats, which no bomb hurts', () => {
  for (const subSurfaced of [true, false]) {
    begin('extreme');
    const bomber = park('B2');
    for (const x of [2500, 2600, 2700]) Object.assign(makeUnit('ZEUS_SUB', x, 2500, 'player'), { subSurfaced });
    seeAll();
    command(commandHeavyBombers);
    assert.equal(bomber.flight.pendingOrder !== null, subSurfaced);
  }
});

// ---------------------------------------------------------------- carriers

test("a carrier's aircraft attack any enemy that comes near, but fly to far targets only if there are at least four", () => {
  const carrier = makeUnit('AIRCRAFT_CARRIER', 1500, 1500, SIDE);
  const wing = [0, 1, 2].map((slot) => park('FIGHTER', carrier, slot));
  const derrick = foe('OIL_DERRICK', 110, 110);
  command(commandCarriers);
  assert.ok(wing.every(({ flight }) => flight.pendingOrder === null));
  wing.push(park('FIGHTER', carrier, 3));
  command(commandCarriers);
  assert.deepEqual(wing[3].flight.pendingOrder, { kind: 'attack', id: derrick.id });
  const intruder = makeUnit('HELICOPTER', 1700, 1500, 'player');
  seeAll();
  command(commandCarriers);
  assert.ok(wing.every(({ flight: { pendingOrder: order } }) => order?.kind === 'attack' && order.id === intruder.id));
  assert.match(
    log.join('\n'),
    /^CARRIER STRIKE 4 -> OIL_DERRICK #\d+ \(long range, \d+t\)\nCARRIER DEFEND 4 -> HELICOPTER/,
  );
});

test('a badly damaged carrier falls back to its dock until it is repaired', () => {
  const dock = makeBuilding('NAVAL_DOCK', 20, 60, SIDE);
  const carrier = makeUnit('AIRCRAFT_CARRIER', dock.x, dock.y, SIDE);
  for (const [health, falling] of [
    [0.39, true],
    [0.5, true],
    [0.61, false],
    [0.5, false],
  ] as const) {
    carrier.hp = health * carrier.maxHp;
    command(commandCarriers);
    assert.equal(t.strategy.carrierFallback.get(carrier.id), falling, `at ${health}`);
  }
  assert.equal(log.length, 1);
});
