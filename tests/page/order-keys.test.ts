import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { type Building, type Entity, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { getOil, setOil } from '../../src/match/world/oil';
import { selection } from '../../src/match/world/state';
import { hand } from '../../src/page/input/armed';
import { deployKeyAction, giveOrderByKey, isOrderKey } from '../../src/page/input/order-keys';
import { emptyWorld } from '../world/fixture';
import { keyDown } from './keys';

const toasts: string[] = [];

beforeEach(() => {
  emptyWorld();
  toasts.length = 0;
  hooks.showNotification = (text) => toasts.push(text);
});

function select(...entities: Entity[]): void {
  selection.selectedIds = new Set(entities.map((entity) => entity.id));
}

function press(key: string): boolean {
  return giveOrderByKey(keyDown(key));
}

test('R repairs all selected damaged buildings, a second press stops the repairs, and without damage R does nothing', () => {
  const [first, second] = [makeBuilding('BARRACKS', 10, 10, 'player'), makeBuilding('BARRACKS', 20, 10, 'player')];
  select(first, second);
  assert.equal(press('r'), false);
  first.hp = second.hp = 50;
  first.repairing = true;
  const repairing = () => [press('r'), first.repairing, second.repairing];
  assert.deepEqual(
    [repairing(), repairing()],
    [
      [true, true, true],
      [true, false, false],
    ],
  );
});

test("the player can call only his own soldiers out of an ally's bunker", () => {
  emptyWorld({ player: { team: 1 }, player2: { team: 1 } });
  const bunker = makeBuilding('BUNKER', 20, 20, 'player2');
  const squad = (['player', 'player2'] as const).map((side) => makeUnit('INFANTRY', bunker.x, bunker.y, side));
  for (const soldier of squad) soldier.state = 'garrisoned';
  bunker.garrisoned = squad.map((soldier) => soldier.id);
  select(bunker);
  assert.ok(press('j'));
  assert.deepEqual(
    squad.map((soldier) => soldier.state),
    ['idle', 'garrisoned'],
  );
  assert.equal(press('j'), false);
});

test('with little oil, the lowest levels are upgraded first', () => {
  const plants: Building[] = [2, 1, 1].map((level, i) => {
    const plant = makeBuilding('POWER_PLANT', 10 + 6 * i, 10, 'player');
    plant.upgradeLevel = level;
    return plant;
  });
  select(...plants);
  setOil('player', 1e6);
  assert.ok(press('u'));
  const [toThree, toTwo] = plants.map((plant) => plant.upgrading);
  assert.deepEqual([toThree, toTwo], [true, true]);
  const spent = 1e6 - getOil('player');

  for (const plant of plants) plant.upgrading = false;
  // One unit of oil less than all three upgrades cost.
  setOil('player', spent - 1);
  assert.ok(press('u'));
  assert.deepEqual(
    plants.map((plant) => plant.upgrading),
    [false, true, true],
  );
  for (const plant of plants) plant.upgrading = false;
  setOil('player', 0);
  assert.ok(press('u'));
  assert.deepEqual(toasts, ['Not enough oil to upgrade']);
});

test('F first aims loaded bombers, and packs up deployed launchers only when no other is still deploying', () => {
  const bomber = makeUnit('B2', 500, 500, 'player');
  const scud = makeUnit('SCUD', 700, 500, 'player');
  const second = makeUnit('SCUD', 800, 500, 'player');
  select(bomber, scud);
  assert.equal(deployKeyAction(false)?.kind, 'moab');
  const aimed = () => [press('f'), hand.armed?.kind === 'salvo'];
  assert.deepEqual(
    [aimed(), aimed()],
    [
      [true, true],
      [true, false],
    ],
  );
  bomber.ammo = 0;
  assert.deepEqual(aimed(), [true, false]);
  assert.match(toasts[0], / has no MOAB: it rearms at its Airfield$/);

  select(scud, second);
  press('f');
  assert.deepEqual([scud.deployPhase, second.deployPhase], ['deploying', 'deploying']);
  scud.deployPhase = null;
  scud.deployed = true;
  press('f');
  assert.equal(scud.deployPhase, null, 'the second is still deploying');
  second.deployPhase = null;
  press('f');
  assert.deepEqual([scud.deployPhase, second.deployPhase], ['retracting', null]);
});

test('a submarine that is diving ignores the dive key, and a patrol that isn’t placed yet ends when its soldier dies', () => {
  const boat = makeUnit('SUBMARINE', 500, 500, 'player');
  select(boat);
  assert.deepEqual([press('v'), boat.subDivePhase, press('v'), boat.subDivePhase], [true, 'diving', true, 'diving']);
  const soldier = makeUnit('INFANTRY', 600, 600, 'player');
  select(soldier);
  assert.deepEqual([press('p'), hand.armed?.kind], [true, 'patrol']);
  assert.deepEqual([press('Delete'), soldier.dead, selection.selectedIds.size, hand.armed], [false, true, 0, null]);
});

test('a key that both builds and gives an order gives the order while a selected unit can take it', () => {
  const dog = makeUnit('ROBOT_DOG', 500, 500, 'player');
  const cases: [selected: Entity[], taken: boolean[]][] = [
    [[], [false, false, false]],
    [[makeBuilding('BARRACKS', 10, 10, 'player')], [false, false, false]],
    [[makeUnit('TANK', 600, 500, 'player')], [true, false, false]],
    [[dog], [true, true, false]],
  ];
  for (const [selected, taken] of cases) {
    select(...selected);
    assert.deepEqual(['build.AIRFIELD', 'build.NUCLEAR_PLANT', 'build.BARRACKS'].map(isOrderKey), taken);
  }
  assert.ok(!dog.dead, '`isOrderKey` gives no order');
});
