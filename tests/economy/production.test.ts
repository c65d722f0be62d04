import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { dockSeaSpawn } from '../../src/match/economy/doors';
import { issueMove } from '../../src/match/orders/moves';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { T_BRIDGE, T_GRASS, T_WATER, type TileKind } from '../../src/match/world/match-setup';
import { getSlot } from '../../src/match/world/seats';
import { field, ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { runBase } from './base';

beforeEach(() => {
  emptyWorld();
  makeBuilding('NUCLEAR_PLANT', 100, 100, 'player');
});

const units = () => field.entities.filter((e): e is Unit => !e.isBuilding);

function flood(fromTx: number, fromTy: number, toTx: number, toTy: number, kind: TileKind = T_WATER): void {
  const map = new Uint8Array(ground.tileMap!);
  for (let ty = fromTy; ty <= toTy; ty++) map.fill(kind, ty * 160 + fromTx, ty * 160 + toTx + 1);
  ground.tileMap = map;
}

test('a trained unit waits inside while all tiles at the door are blocked, and comes out when one is free', () => {
  const barracks = makeBuilding('BARRACKS', 50, 50, 'player');
  barracks.trainQueue.push('INFANTRY', 'INFANTRY');
  ground.buildingGrid!.fill(1);
  runBase(20);
  assert.equal(units().length, 0);
  assert.equal(barracks.trainQueue.length, 2);
  assert.ok(barracks.doorOpen > 0);
  ground.buildingGrid![56 * 160 + 53] = 0;
  runBase(1.1);
  assert.deepEqual([units()[0]?.x, units()[0]?.y], [53.5 * 32, 56.5 * 32]);
  assert.equal(barracks.trainQueue.length, 1);
});

test('a new soldier appears where it can walk away, not in a yard closed in by buildings', () => {
  const barracks = makeBuilding('BARRACKS', 50, 50, 'player');
  makeBuilding('POWER_PLANT', 48, 52, 'player');
  makeBuilding('POWER_PLANT', 50, 53, 'player');
  makeBuilding('POWER_PLANT', 52, 52, 'player');
  barracks.trainQueue.push('INFANTRY');
  runBase(10);
  assert.ok(issueMove(units()[0], 30 * 32, 30 * 32));
});

test('a new unit skips only the rally points that it cannot stand on', () => {
  const barracks = makeBuilding('BARRACKS', 50, 50, 'player');
  const block = makeBuilding('POWER_PLANT', 60, 60, 'player');
  const leg = (x: number, y: number) => ({ x, y });
  barracks.rallyPath = [leg(1700, 2000), leg(block.x, block.y), leg(2200, 2200), leg(-50, 40), leg(2300, 2200)];
  barracks.trainQueue.push('INFANTRY', 'INFANTRY');
  runBase(12);
  const legs = [
    { type: 'move', x: 2200, y: 2200 },
    { type: 'move', x: 2300, y: 2200 },
  ];
  assert.deepEqual(
    units().map((unit) => unit.order.waypoints),
    [legs, legs],
  );
});

test('while a computer holds a player’s seat, new soldiers don’t walk to the player’s rally point at the front', () => {
  const barracks = makeBuilding('BARRACKS', 50, 50, 'player');
  barracks.rallyPath = [{ x: 120 * 32, y: 50 * 32 }];
  const seat = getSlot('player')!;
  const goals = [true, false].map((isHeld) => {
    seat.aiTakeover = isHeld;
    barracks.trainQueue.push('INFANTRY');
    runBase(10);
    return units().at(-1)!.order.pathGoalX;
  });
  assert.deepEqual(goals, [null, 120]);
});

test('a soldier whose rally point lies in the sea goes to the shore', () => {
  flood(70, 0, 159, 159);
  const barracks = makeBuilding('BARRACKS', 50, 50, 'player');
  barracks.rallyPath = [{ x: 72.5 * 32, y: 52.5 * 32 }];
  barracks.trainQueue.push('INFANTRY');
  runBase(10);
  assert.equal(Math.floor(units()[0].path.at(-1)!.x / 32), 69);
});

test('a factory door opens, stays open for a while and shuts within two seconds', () => {
  const factory = makeBuilding('VEHICLE_FACTORY', 50, 50, 'player');
  const openAfter = (seconds: number) => {
    Object.assign(factory, { doorOpen: 0, doorOpenTimer: 2 });
    runBase(seconds);
    return factory.doorOpen;
  };
  assert.deepEqual([0.5, 1.2, 1.9, 2.1].map(openAfter), [1, 1, 0, 0]);
});

test('a new ship appears on the largest water that its dock touches', () => {
  flood(0, 0, 159, 39);
  flood(51, 43, 53, 45);
  const dock: Building = makeBuilding('NAVAL_DOCK', 50, 40, 'player');
  const pond = { x: 51.5 * 32, y: 43.5 * 32 };
  const spot = dockSeaSpawn(dock, pond.x, pond.y);
  assert.deepEqual(spot, { x: 51.5 * 32, y: 39.5 * 32 });
  assert.equal(dockSeaSpawn(dock, 20 * 32, 20 * 32), null);
});

test('new soldiers never appear across water, nor new ships across land', () => {
  // An islet of 5 by 6 tiles, two tiles off the mainland, and a dock whose door faces two tiles of land.
  flood(0, 0, 159, 99);
  flood(50, 50, 54, 55, T_GRASS);
  flood(0, 58, 159, 70, T_GRASS);
  flood(40, 20, 70, 23, T_GRASS);
  makeBuilding('BARRACKS', 51, 52, 'player').trainQueue.push('INFANTRY');
  makeBuilding('NAVAL_DOCK', 50, 20, 'player').trainQueue.push('DESTROYER');
  runBase(60);
  const at = (type: string) => Math.floor(units().find((unit) => unit.type === type)!.y / 32);
  assert.ok(at('INFANTRY') <= 55, `${at('INFANTRY')}`);
  assert.ok(at('DESTROYER') < 20, `${at('DESTROYER')}`);
});

test('large ships appear beside each other and clear of the shore', () => {
  flood(0, 0, 159, 39);
  const dock = makeBuilding('NAVAL_DOCK', 50, 40, 'player');
  dock.trainQueue.push('DREADNOUGHT', 'AIRCRAFT_CARRIER');
  runBase(190);
  const [first, second] = units();
  assert.ok(Math.hypot(first.x - second.x, first.y - second.y) >= 180);
  for (const ship of [first, second]) assert.ok(ship.y + 84 <= dock.ty * 32, `${ship.y}`);
});

test('a large ship appears clear of the shore even when another ship leaves it little room', () => {
  flood(44, 33, 58, 39);
  makeUnit('AIRCRAFT_CARRIER', 51.5 * 32, 36.5 * 32, 'player');
  makeBuilding('NAVAL_DOCK', 50, 40, 'player').trainQueue.push('DREADNOUGHT');
  runBase(112);
  const { x, y } = units()[1];
  const shore = Math.min(x - 44 * 32, 59 * 32 - x, y - 33 * 32, 40 * 32 - y);
  assert.ok(shore >= 90 && Math.abs(x - 51.5 * 32) > 100, `${x} ${y}`);
});

test('a new ship appears beside a bridge, not under it', () => {
  flood(0, 0, 159, 39);
  flood(49, 0, 55, 39, T_BRIDGE);
  makeBuilding('NAVAL_DOCK', 50, 40, 'player').trainQueue.push('DESTROYER');
  runBase(60);
  const [{ x }] = units();
  assert.ok(x + 28 <= 49 * 32 || x - 28 >= 56 * 32, `${x}`);
});
