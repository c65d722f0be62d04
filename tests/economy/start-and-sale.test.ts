import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doSellBuilding, sellRefund } from '../../src/match/economy/selling';
import { firstFreeOil } from '../../src/match/economy/start-base';
import { thunderhawkUnload } from '../../src/match/movement/unloading';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { T_OIL, T_WATER } from '../../src/match/world/match-setup';
import { getOil } from '../../src/match/world/oil';
import { rebuildOilCache } from '../../src/match/world/oil-spots';
import { ground, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { listen } from './base';

beforeEach(() => emptyWorld());

test('the first derrick goes to free oil on the home side of a strait, even if oil across the strait is nearer', () => {
  const map = ground.tileMap!;
  for (let ty = 0; ty < 160; ty++) map[ty * 160 + 45] = T_WATER;
  for (const tx of [47, 25, 20]) map[40 * 160 + tx] = T_OIL;
  rebuildOilCache();
  assert.deepEqual(firstFreeOil(40, 40), { tx: 25, ty: 40, dist: 15 });
  makeBuilding('OIL_DERRICK', 25, 40, 'enemy');
  assert.equal(firstFreeOil(40, 40)?.tx, 20);
  makeBuilding('OIL_DERRICK', 20, 40, 'enemy');
  assert.equal(firstFreeOil(40, 40)?.tx, 47);
});

test('a sale pays back half the cost of the building and the full cost of its queue', () => {
  const toasts = listen();
  const factory = makeBuilding('VEHICLE_FACTORY', 50, 50, 'player');
  factory.trainQueue.push('TANK', 'TANK', 'TANK');
  const radar = makeBuilding('RADAR', 60, 50, 'player');
  radar.upgradeLevel = 3;
  const lab = makeBuilding('TECH_CENTER', 70, 50, 'player');
  lab.researchKey = 'fieldSalvage';
  lab.researchQueue.push('fieldSalvage');
  assert.deepEqual([radar, lab].map(sellRefund), [
    { prepaid: 0, total: 550 },
    { prepaid: 2750, total: 3150 },
  ]);
  const { prepaid, total } = sellRefund(factory);
  sides.gameStats.player.oilSpent = 5000;
  doSellBuilding(factory);
  assert.equal(getOil('player'), 250 + prepaid);
  assert.equal(sides.gameStats.player.oilSpent, 5000 - prepaid);
  assert.equal(ground.buildingGrid![50 * 160 + 50], 0);
  assert.deepEqual(toasts, [`Building sold (+⛽${total})`]);
  doSellBuilding(factory);
  assert.equal(getOil('player'), total);

  const before = getOil('enemy');
  const price = doSellBuilding(makeBuilding('RADAR', 80, 50, 'enemy'));
  assert.deepEqual([getOil('enemy'), getOil('player')], [before + price, total], 'the owner is paid');
});

test('a transport unloads only soldiers that can stand outside, and keeps the others in order', () => {
  const transport = makeUnit('THUNDERHAWK', 1600, 1600, 'player');
  const squad = [0, 1, 2].map(() => makeUnit('INFANTRY', 0, 0, 'player'));
  transport.cargo = squad.map((unit) => unit.id);
  squad[1].dead = true;
  ground.tileMap!.fill(T_WATER);
  assert.equal(thunderhawkUnload(transport), 0);
  assert.deepEqual(transport.cargo, [squad[0].id, squad[2].id]);
  ground.tileMap!.fill(0);
  assert.equal(thunderhawkUnload(transport), 2);
  assert.deepEqual([squad[0].x, squad[0].y, transport.cargo.length], [1650, 1600, 0]);
});

test('a transport in a strait lets everybody out on the same side', () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % 160 === 51 ? T_WATER : 0));
  const transport = makeUnit('ACV', 50.8 * 32, 1600, 'player');
  const squad = [0, 1, 2, 3, 4].map(() => makeUnit('INFANTRY', 0, 0, 'player'));
  transport.cargo = squad.map((unit) => unit.id);
  assert.equal(thunderhawkUnload(transport), 5);
  for (const { x } of squad) assert.ok(x < 51 * 32);
});
