import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { seekFight } from '../../src/match/combat/targeting';
import { onBuildingDamaged } from '../../src/match/opponents/military/defence';
import { opportunityAttack } from '../../src/match/opponents/military/opportunity';
import { airRaid, harassmentRaid } from '../../src/match/opponents/military/raids';
import { scoutByAir, scoutByLand } from '../../src/match/opponents/military/scouting';
import { answerShips } from '../../src/match/opponents/military/sea-defence';
import { sweepCongestion } from '../../src/match/opponents/military/sorties';
import { launchStagedWave, stageWave } from '../../src/match/opponents/military/staged-waves';
import { landTransports, loadTransports } from '../../src/match/opponents/military/transports';
import { launchAttack } from '../../src/match/opponents/military/wave-launch';
import type { Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { TILE } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';

import { clock, frame, match } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { flood, foeOf, SIDE, seat, setTime, turnOf } from './fixture';

let t: Turn;

beforeEach(() => {
  seedChance(7);
  emptyWorld();
  match.islandMaps = false;
  clock.gameTime = 200;
  t = seat(20);
  t.phase = 2;
});

const tick = (changes: Partial<Turn> = {}) => turnOf(t, changes);
const foe = (type: BuildingType, tx: number, ty: number) => foeOf(t, type, tx, ty);

function army(count: number, type: UnitType = 'TANK', tx = 20, ty = 24): Unit[] {
  return Array.from({ length: count }, (_, i) => makeUnit(type, tx * TILE + i * 8, ty * TILE, SIDE));
}

test('a large wave gathers before it leaves, but units at the front don’t come back for that', () => {
  foe('BARRACKS', 140, 140);
  const force = [...army(12), ...army(2, 'TANK', 120, 120)];
  stageWave(tick(), force);
  assert.deepEqual(
    force.map(({ state }) => state),
    [...Array(12).fill('moving'), 'idle', 'idle'],
  );
  launchStagedWave(tick({ dt: 5.9 }));
  assert.equal(t.military.pendingAttackOrders.length, 0);
  launchStagedWave(tick({ dt: 0.2 }));
  assert.equal(t.military.pendingAttackOrders.length, 14);
  assert.equal(t.military.staged, false);
});

test('a crowd at home is sent to attack, except for two units', () => {
  foe('BARRACKS', 140, 140);
  army(4);
  sweepCongestion(tick());
  assert.equal(t.military.pendingAttackOrders.length, 0);
  army(8);
  sweepCongestion(tick());
  assert.equal(t.military.pendingAttackOrders.length, 10);
});

test('three idle units near a known enemy building attack it', () => {
  const barracks = foe('BARRACKS', 100, 100);
  const near = army(2, 'TANK', 95, 95);
  const attack = () => opportunityAttack(tick({ dt: 10 }));
  attack();
  assert.equal(near[0].targetId, null);
  army(1, 'TANK', 95, 95);
  attack();
  assert.deepEqual(new Set(frame.frameSideUnits[SIDE].map(({ targetId }) => targetId)), new Set([barracks.id]));
});

test('raiders attack the most isolated derrick, and the next raid uses another type of unit', () => {
  foe('BARRACKS', 100, 100);
  foe('OIL_DERRICK', 102, 100);
  const lonely = foe('OIL_DERRICK', 140, 60);
  const dogs = army(2, 'ROBOT_DOG');
  const scouts = army(2, 'SCOUT');
  for (let i = 0; i < 2; i++) {
    t.military.harassTimer = 0;
    harassmentRaid(tick());
  }
  assert.deepEqual(
    [...dogs, ...scouts].map(({ targetId }) => targetId),
    Array(4).fill(lonely.id),
  );
  assert.ok(t.military.harassTimer >= 15 && t.military.harassTimer <= 40);
});

test('four aircraft raid the target farthest from anti-air guns; those without guns or bombs take no places', () => {
  foe('AA_TURRET', 100, 100);
  foe('OIL_DERRICK', 102, 100);
  const unguarded = foe('BARRACKS', 140, 60);
  const drones = [...army(2, 'SHADOW_DRONE'), ...army(2, 'DRONE_CARRIER')];
  const helicopters = army(5, 'HELICOPTER');
  t.military.airRaidTimer = 0;
  airRaid(tick());
  assert.deepEqual(
    [...drones, ...helicopters].map(({ targetId }) => targetId),
    [...Array(4).fill(null), ...Array(4).fill(unguarded.id), null],
  );
});

test('on a land map, idle warships shell buildings near their water if there are at least three ships', () => {
  flood(60, 100);
  const plant = foe('POWER_PLANT', 102, 100);
  foe('COMMAND_CENTER', 140, 100);
  const raid = () => {
    t.military.harassTimer = 0;
    harassmentRaid(tick());
    return fleet.map(({ targetId }) => targetId);
  };
  const fleet = army(2, 'DESTROYER', 80, 60);
  assert.deepEqual(raid(), [null, null]);
  fleet.push(...army(1, 'DESTROYER', 82, 60));
  assert.deepEqual(raid(), Array(3).fill(plant.id));
});

test('scouts go to the places that have not been seen for the longest time, each to a different one', () => {
  for (const [type, scout] of [
    ['SCOUT', scoutByLand],
    ['SPY_DRONE', scoutByAir],
  ] as const) {
    t.knowledge.fogSectors = t.knowledge.fogSectors.map((_, i) => (i === 8 || i === 20 ? 1 : 150));
    t.military.scoutTimer = t.military.airScoutTimer = 0;
    const scouts = army(2, type);
    scout(tick());
    assert.deepEqual(
      scouts.map(({ state }) => state),
      ['moving', 'moving'],
    );
    assert.deepEqual([t.knowledge.fogSectors[8], t.knowledge.fogSectors[20]], [190, 190]);
  }
});

test('on island maps, ships and landed troops attack what they can reach, and the others stay at home', () => {
  flood(60, 100);
  match.islandMaps = true;
  const dock = foe('POWER_PLANT', 102, 100);
  foe('VEHICLE_FACTORY', 140, 100);
  const atHome = army(6);
  const landed = army(4, 'TANK', 130, 110);
  const fleet = army(4, 'DESTROYER', 80, 100);
  assert.equal(launchAttack(tick({ phase: 1 }), [...atHome, ...landed, ...fleet], { waveFloor: 8 }), false);
  const struck = new Map(t.military.pendingAttackOrders.map(({ u, targetId }) => [u, targetId]));
  assert.deepEqual(
    fleet.map((ship) => struck.get(ship)),
    Array(4).fill(dock.id),
  );
  assert.ok(landed.every((unit) => struck.has(unit)));
  assert.ok(!atHome.some((unit) => struck.has(unit)));
});

test('landing craft load different soldiers, cross to the best target, and their troops attack it', () => {
  flood(60, 100);
  match.islandMaps = true;
  const derrick = foe('OIL_DERRICK', 110, 24);
  foe('OIL_PLATFORM', 80, 24);
  const craft = army(2, 'ACV', 30, 24);
  army(13, 'INFANTRY');
  const load = () => loadTransports(tick({ dt: 6 }));
  load();
  assert.deepEqual(
    craft.map(({ order: { loadTargets } }) => loadTargets?.length),
    [10, 3],
  );
  assert.equal(new Set(craft.flatMap(({ order: { loadTargets } }) => loadTargets)).size, 13);

  const [full, empty] = craft;
  empty.dead = true;
  full.cargo = full.order.loadTargets ?? [];
  full.order.loadTargets = null;
  const troops = frame.frameSideUnits[SIDE].filter(({ id }) => full.cargo?.includes(id));
  for (const unit of troops) unit.state = 'garrisoned';
  load();
  assert.equal(full.notes!.acvAssault, false, 'it waits for company');
  setTime(t, clock.gameTime + 46);
  load();
  assert.deepEqual(
    [full.notes!.acvAssault, full.notes!.acvUnloadX, full.notes!.acvUnloadY],
    [true, derrick.x, derrick.y],
  );

  landTransports(tick());
  assert.equal(full.cargo?.length, 10, 'still far out');
  Object.assign(full, { x: derrick.x - 5 * TILE, y: derrick.y });
  landTransports(tick());
  assert.deepEqual([full.cargo?.length, full.notes!.acvAssault], [0, false]);
  assert.ok(troops.every(({ targetId }) => targetId === derrick.id));
});

test('troops that a disconnected player left in a landing craft are sent into the fight, even on a land map', () => {
  foe('BARRACKS', 115, 24);
  const [craft] = army(1, 'ACV', 30, 24);
  const [soldier] = army(1, 'INFANTRY');
  craft.cargo = [soldier.id];
  soldier.state = 'garrisoned';
  loadTransports(tick({ dt: 15 }));
  assert.equal(craft.notes?.acvAssault, true);
});

test('a landing craft loads the most valuable units and prefers a base to an islet; a damaged one is scrapped', () => {
  flood(60, 100);
  flood(130, 140);
  match.islandMaps = true;
  foe('OIL_DERRICK', 145, 24);
  const barracks = foe('BARRACKS', 115, 24);
  const [craft, wreck] = army(2, 'ACV', 30, 24);
  wreck.hp = 0.4 * wreck.maxHp;
  army(10, 'INFANTRY');
  const armour = army(3, 'HEAVY_TANK', 24, 24);
  loadTransports(tick({ dt: 6 }));
  assert.deepEqual(new Set(craft.order.loadTargets), new Set(armour.map(({ id }) => id)));
  assert.equal(wreck.dead, true);

  Object.assign(craft, { cargo: craft.order.loadTargets, loadTargets: null });
  for (const tank of armour) tank.state = 'garrisoned';
  loadTransports(tick({ dt: 6 }));
  setTime(t, clock.gameTime + 46);
  loadTransports(tick({ dt: 6 }));
  assert.deepEqual([craft.notes!.acvUnloadX, craft.notes!.acvUnloadY], [barracks.x, barracks.y]);
});

test('an emptied transport aircraft comes home for its next load, and attacks nothing on its way', () => {
  const barracks = foe('BARRACKS', 115, 24);
  const [hawk] = army(1, 'THUNDERHAWK', 112, 24);
  const [soldier] = army(1, 'INFANTRY', 112, 24);
  soldier.state = 'garrisoned';
  hawk.cargo = [soldier.id];
  give(hawk, { state: 'moving', acvAssault: true, acvUnloadX: barracks.x, acvUnloadY: barracks.y });
  landTransports(tick());
  seekFight(hawk, hawk.def, 1);
  assert.deepEqual([hawk.cargo?.length, hawk.state, hawk.targetId], [0, 'moving', null]);
});

test('a badly damaged transport over the sea takes its troops home and unloads them on the shore', () => {
  flood(60, 100);
  const [hawk] = army(1, 'THUNDERHAWK', 80, 80);
  const [soldier] = army(1, 'INFANTRY', 80, 80);
  Object.assign(hawk, { hp: 0.3 * hawk.maxHp, cargo: [soldier.id] });
  soldier.state = 'garrisoned';
  landTransports(tick());
  const { path } = hawk;
  landTransports(tick());
  assert.equal(hawk.path, path, 'it is not ordered anew');
  assert.equal(hawk.cargo?.length, 1);
  hawk.x = 56 * TILE;
  landTransports(tick());
  assert.deepEqual([hawk.cargo?.length, soldier.state], [0, 'idle']);
});

test('the fleet attacks ships that shell the base, once it is strong enough', () => {
  flood(60, 100);
  match.islandMaps = true;
  const barracks = makeBuilding('BARRACKS', 55, 24, SIDE);
  const raider = makeUnit('BATTLESHIP', 66 * TILE, 24 * TILE, 'player');
  const squadron = army(2, 'DESTROYER', 70, 60);
  const answer = (shelledBy = raider) => {
    const t = tick();
    onBuildingDamaged(t, barracks, shelledBy, 10);
    answerShips(t);
    return squadron.map(({ targetId }) => targetId);
  };
  assert.deepEqual(answer(), [null, null], 'two are no match for it');
  squadron.push(...army(3, 'DESTROYER', 72, 60));
  assert.deepEqual(answer(), Array(5).fill(raider.id));
  const second = makeUnit('BATTLESHIP', 66 * TILE, 120 * TILE, 'player');
  assert.deepEqual(answer(second), Array(5).fill(raider.id), 'they finish the first one before they turn round');
});

test('a shelled Command Center calls even a single warship at once', () => {
  flood(60, 100);
  match.islandMaps = true;
  const home = makeBuilding('COMMAND_CENTER', 55, 24, SIDE);
  const raider = makeUnit('BATTLESHIP', 66 * TILE, 24 * TILE, 'player');
  const [ship] = army(1, 'DESTROYER', 70, 40);
  onBuildingDamaged(tick(), home, raider, 10);
  assert.equal(ship.targetId, raider.id);
});

test('a new wave marches into the unknown only when the last one is destroyed', () => {
  makeBuilding('COMMAND_CENTER', 140, 140, 'player');
  t.knowledge.foeSpawns = [{ side: 'player', x: 4544, y: 4544, seenAt: -1, nukedAt: 0, shotAt: 0 }];
  const first = army(8);
  assert.equal(launchAttack(tick({ phase: 1 }), first), true);
  t.military.pendingAttackOrders.length = 0;
  for (const unit of first) give(unit, { state: 'moving', waveId: 1, waveAge: 30, waveCommit: 250 });
  setTime(t, clock.gameTime + 30);
  const next = army(8);
  assert.equal(launchAttack(tick({ phase: 1 }), next), false);
  for (const unit of first) unit.dead = true;
  setTime(t, clock.gameTime + 30);
  assert.equal(launchAttack(tick({ phase: 1 }), next), true);
});
