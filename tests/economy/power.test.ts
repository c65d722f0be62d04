import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { getBuildingIncome, getBuildingPower } from '../../src/match/economy/power';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, beginConstruction, makeBuilding } from '../../src/match/world/entity';
import { field, match, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { runBase } from './base';

beforeEach(() => {
  emptyWorld();
  Object.assign(match, { sandboxMode: false, doubleIncome: false });
});

function build(types: BuildingType[]): Building[] {
  return types.map((type, i) => makeBuilding(type, 4 + 4 * i, 10, 'player'));
}

test('when power is short, defence gets it first, then production; what needs too much is skipped', () => {
  const plant = makeBuilding('POWER_PLANT', 10, 20, 'player');
  const base = build(['TECH_CENTER', 'BARRACKS', 'EXPERIMENTAL_FACTORY', 'RADAR', 'GUN_TURRET', 'MISSILE_SHIELD']);
  const lit = () => base.filter((b) => b.powered).map((b) => b.type);
  runBase(0.05);
  assert.deepEqual(lit(), ['TECH_CENTER', 'BARRACKS', 'GUN_TURRET', 'MISSILE_SHIELD']);
  assert.deepEqual([sides.powerMax, sides.powerUsed], [10, 19]);

  const second = makeBuilding('POWER_PLANT', 14, 20, 'player');
  beginConstruction(second);
  runBase(4);
  assert.equal(lit().length, 4);
  runBase(1.1);
  assert.equal(lit().length, 6);

  plant.dead = true;
  second.dead = true;
  runBase(0.05);
  assert.deepEqual(lit(), []);
  match.sandboxMode = true;
  runBase(0.05);
  assert.equal(lit().length, 6);
});

test('among equal buildings the oldest keep their power, whatever the order of the list', () => {
  makeBuilding('POWER_PLANT', 10, 20, 'player');
  const factories = build(['VEHICLE_FACTORY', 'VEHICLE_FACTORY', 'VEHICLE_FACTORY', 'VEHICLE_FACTORY']);
  for (let i = 0; i < 3; i++) {
    runBase(0.05);
    assert.deepEqual(
      factories.map((b) => b.powered),
      [true, true, true, false],
    );
    field.entities.reverse();
  }
});

test('upgrades, research and rules set what buildings produce', () => {
  const known = sides.techResearch.player;
  const plant = makeBuilding('POWER_PLANT', 10, 20, 'player');
  const derrick = makeBuilding('OIL_DERRICK', 20, 20, 'player');
  const platform = makeBuilding('OIL_PLATFORM', 22, 20, 'player');
  plant.upgradeLevel = 2;
  derrick.upgradeLevel = 2;
  platform.upgradeLevel = 4;
  known.overclockedPower = true;
  known.derrickBoost = 2;
  assert.equal(getBuildingPower(plant), 25);
  assert.deepEqual([derrick, platform].map(getBuildingIncome), [23, 36]);
  match.doubleIncome = true;
  assert.equal(getBuildingIncome(derrick), 46);
});
