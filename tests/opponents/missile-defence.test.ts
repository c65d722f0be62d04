import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { seekFight } from '../../src/match/combat/targeting';
import { aiAegisWeight, aiCalmPicket, stationEscorts } from '../../src/match/opponents/military/escorts';
import {
  aiSentinelCap,
  aiSentinelSave,
  aiSentinelSpot,
  aiSentinelWeight,
  commandBatteries,
} from '../../src/match/opponents/military/sentinel-batteries';
import { notesOn } from '../../src/match/opponents/notes';
import type { Turn } from '../../src/match/opponents/turn';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';

import { clock, ground } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { flood, SIDE, seat, turnOf } from './fixture';

let t: Turn;
let centre: Building;

beforeEach(() => {
  seedChance(7);
  emptyWorld();
  clock.gameTime = 700;
  t = seat(40);
  centre = makeBuilding('COMMAND_CENTER', 40, 40, SIDE);
  t.cmdCenter = centre.id;
});

const tick = () => turnOf(t);

function place(type: UnitType, tx: number, ty: number, side: 'enemy' | 'player' = SIDE): Unit {
  return makeUnit(type, tx * TILE, ty * TILE, side);
}

/** Puts a battery where it was sent. */
function arrive(battery: Unit): void {
  const spot = battery.notes!.aiSentinelSpot!;
  Object.assign(battery, { x: (spot.x + 0.5) * TILE, y: (spot.y + 0.5) * TILE, state: 'idle' });
}

function deployed(tx: number, ty: number, covers = 5): Unit {
  const battery = place('SENTINEL', tx, ty);
  return give(battery, { deployed: true, aiSentinelCovers: covers, aiSentinelHp: battery.hp });
}

// ---------------------------------------------------------------- batteries

test('a side with a larger base wants more Sentinels, and saves for a missing one', () => {
  const caps = [
    { core: 20, army: 30, threat: true, now: 239, cap: 0 },
    { core: 20, army: 7, threat: true, now: 900, cap: 0 },
    { core: 3, army: 30, threat: true, now: 900, cap: 0 },
    { core: 9, army: 30, threat: true, now: 240, cap: 2 },
    { core: 16, army: 24, threat: true, now: 240, cap: 3 },
    { core: 16, army: 25, threat: true, now: 240, cap: 4 },
    { core: 16, army: 25, threat: false, now: 599, cap: 0 },
    { core: 16, army: 25, threat: false, now: 600, cap: 2 },
  ];
  for (const { core, army, threat, now, cap } of caps) assert.equal(aiSentinelCap(core, army, threat, now), cap);
  assert.deepEqual(
    [0, 1, 2].map((have) => aiSentinelWeight(2, have, false)),
    [3, 20, 0],
  );
  assert.deepEqual(
    [0, 1, 2].map((have) => aiSentinelSave(1, have, 2, false, false)),
    [false, true, false],
  );
});

test('a second battery covers what the first does not, but stays near the first', () => {
  const core = [
    { x: 20, y: 20, v: 5 },
    { x: 37, y: 20, v: 4 },
  ];
  const first = { x: 17, y: 20 };
  const second = aiSentinelSpot(core, [first], 0, null, null)!;
  const apart = Math.hypot(second.x - first.x, second.y - first.y);
  assert.ok(apart >= 6 && apart <= 9, `${apart} tiles apart`);
  assert.ok(Math.hypot(second.x - 37, second.y - 20) <= 14);
  assert.equal(
    aiSentinelSpot(core, [first], 0, () => false, null),
    null,
  );
});

test('new batteries drive to the base, deploy side by side and stay', () => {
  const pair = [place('SENTINEL', 60, 40), place('SENTINEL', 61, 40)];
  commandBatteries(tick());
  const [a, b] = pair.map((battery) => battery.notes!.aiSentinelSpot!);
  const apart = Math.hypot(a.x - b.x, a.y - b.y);
  assert.ok(apart >= 6 && apart <= 9, `${apart} tiles apart`);
  assert.deepEqual(
    pair.map(({ state }) => state),
    ['moving', 'moving'],
  );
  pair.forEach(arrive);
  commandBatteries(tick());
  assert.deepEqual(
    pair.map(({ deployPhase }) => deployPhase),
    ['deploying', 'deploying'],
  );
  for (const battery of pair) Object.assign(battery, { deployPhase: null, deployed: true });
  for (let i = 0; i < 5; i++) commandBatteries(tick());
  assert.deepEqual(
    pair.map(({ state }) => state),
    ['idle', 'idle'],
  );
});

test('a battery that cannot reach its place deploys where it stands', () => {
  const battery = place('SENTINEL', 80, 40);
  for (let i = 0; i < 3; i++) {
    commandBatteries(tick());
    assert.equal(battery.deployPhase, null);
  }
  commandBatteries(tick());
  assert.equal(battery.deployPhase, 'deploying');
  // The battery covers nothing there, but stays.
  Object.assign(battery, { deployPhase: null, deployed: true });
  commandBatteries(tick());
  assert.equal(battery.state, 'idle');
});

test('a battery leaves when nothing is left to cover', () => {
  const battery = deployed(90, 90);
  const plant = makeBuilding('POWER_PLANT', 92, 92, SIDE);
  commandBatteries(tick());
  assert.equal(battery.state, 'idle');
  plant.dead = true;
  commandBatteries(tick());
  assert.equal(battery.state, 'moving');
});

test('a battery that is hit leaves only if enemy ground units are near and no combat unit defends it', () => {
  const cases: { near: [UnitType, 'enemy' | 'player'][]; leaves: boolean }[] = [
    { near: [], leaves: false },
    { near: [['TANK', 'player']], leaves: true },
    { near: [['HELICOPTER', 'player']], leaves: false },
    {
      near: [
        ['TANK', 'player'],
        ['TANK', 'enemy'],
      ],
      leaves: false,
    },
    {
      near: [
        ['TANK', 'player'],
        ['SENTINEL', 'enemy'],
      ],
      leaves: true,
    },
  ];
  makeBuilding('BARRACKS', 52, 40, SIDE);
  for (const { near, leaves } of cases) {
    const battery = deployed(44, 36);
    const others = near.map(([type, side], i) => place(type, 46 + i, 34, side));
    for (const other of others) if (other.type === 'SENTINEL') other.deployed = true;
    battery.hp -= 20;
    commandBatteries(tick());
    assert.equal(battery.state === 'moving', leaves, JSON.stringify(near));
    if (leaves) {
      const { x, y } = battery.notes!.aiSentinelSpot!;
      assert.ok(Math.hypot(x - 44, y - 36) >= 8);
    }
    for (const unit of [battery, ...others]) unit.dead = true;
  }
});

// ---------------------------------------------------------------- escorts

test('a larger fleet wants more Aegis escorts', () => {
  const weights = (fleet: number, threat = false) => [0, 1, 2].map((have) => aiAegisWeight(fleet, have, threat));
  assert.deepEqual(
    [weights(1), weights(2), weights(6)],
    [
      [0, 0, 0],
      [8, 0, 0],
      [8, 8, 0],
    ],
  );
  assert.deepEqual(weights(2, true), [30, 0, 0]);
});

test('an Aegis stays near the fleet, or follows the ships that escort a landing', () => {
  flood(60, 100);
  const aegis = place('AEGIS', 65, 40);
  const near = place('DESTROYER', 68, 44);
  const far = place('DESTROYER', 90, 100);
  const follow = () => {
    stationEscorts(tick());
    return [aegis.state, aegis.order.pathGoalX, aegis.order.pathGoalY];
  };
  assert.deepEqual(follow(), ['idle', null, null], 'it is with the fleet');
  notesOn(far).escorting = 1;
  assert.deepEqual(follow(), ['moving', 90, 100]);
  // While the Aegis is on its way, small moves of the fleet give it no new order.
  far.y += 3 * TILE;
  assert.deepEqual(follow(), ['moving', 90, 100]);
  notesOn(far).escorting = null;
  Object.assign(aegis, { state: 'attacking', x: near.x, y: near.y + 9 * TILE });
  assert.equal(follow()[0], 'attacking');
  aegis.y += 2 * TILE;
  assert.equal(follow()[0], 'moving');
  makeUnit('DESTROYER', aegis.x + 2 * TILE, aegis.y, 'player');
  tick();
  seekFight(aegis, aegis.def, 1);
  assert.equal(aegis.state, 'moving', 'it leaves the enemy to the fleet');
});

test("a calm side's idle ships wait off its shore, not at a pond that they can't reach", () => {
  t = seat(40, 'calm');
  t.cmdCenter = centre.id;
  t.economy.threatBearing = 0;
  // The pond lies between the base and the sea.
  for (let ty = 36; ty < 46; ty++) ground.tileMap?.fill(T_WATER, ty * ground.MAP_W + 48, ty * ground.MAP_W + 56);
  flood(58, 100);
  const idle = place('DESTROYER', 90, 60);
  const landing = give(place('DESTROYER', 90, 62), { escorting: 1 });
  stationEscorts(tick());
  assert.equal(Math.floor(t.military.calmPicket!.x / TILE), 60);
  assert.deepEqual([idle.state, landing.state], ['moving', 'idle']);
  assert.ok(Math.hypot(idle.order.pathGoalX! - 60, idle.order.pathGoalY! - 41) <= 5);
});

test('ships that find no room at their station stop around it', () => {
  t = seat(40, 'calm');
  t.cmdCenter = centre.id;
  t.economy.threatBearing = 0;
  flood(50, 100);
  const outer = place('DESTROYER', 61, 41);
  const isCalled = () => {
    Object.assign(outer, { state: 'idle' });
    stationEscorts(tick());
    return outer.state === 'moving';
  };
  assert.equal(isCalled(), true);
  for (let i = 0; i < 60; i++) place('DESTROYER', 52 + (i % 6), 38 + Math.floor(i / 6));
  assert.equal(isCalled(), false);
});

test('if there is no water in the direction of the threat, ships wait to the left or right of it', () => {
  const isWater = (_tx: number, ty: number) => ty >= 50;
  assert.equal(aiCalmPicket(40, 40, 0, isWater, 160, 160)?.ty, 52);
  assert.equal(aiCalmPicket(40, 40, -Math.PI / 2, isWater, 160, 160), null);
});
