import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  canPlaceBuildingForSide,
  placementPrescan,
  placementRefusalText,
  type ReasonRecord,
} from '../../src/match/economy/placement';
import { buildingRefusal } from '../../src/match/economy/purchases';
import type { BuildingType } from '../../src/match/world/buildings';
import { beginConstruction, makeBuilding } from '../../src/match/world/entity';
import { T_OIL, T_WATER } from '../../src/match/world/match-setup';
import { setOil } from '../../src/match/world/oil';
import { random, seedChance } from '../../src/match/world/random';
import { ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

function answer(type: BuildingType, tx: number, ty: number): string {
  const why: ReasonRecord = {};
  return canPlaceBuildingForSide(type, tx, ty, 'player', false, null, why) ? 'yes' : why.reason!;
}

test('a building is refused at a place where it may not stand, with the reason', () => {
  const lay = (kind: number, ...tiles: [number, number][]) => {
    for (const [tx, ty] of tiles) ground.tileMap![ty * 160 + tx] = kind;
  };
  lay(T_OIL, [80, 40], [81, 40], [20, 60], [30, 40]);
  lay(T_WATER, [23, 62], [33, 41]);
  makeBuilding('COMMAND_CENTER', 17, 40, 'player');
  makeBuilding('WALL', 20, 50, 'player');
  makeBuilding('GUN_TURRET', 40, 50, 'enemy');
  beginConstruction(makeBuilding('TECH_CENTER', 10, 42, 'player'));
  const cases: [BuildingType, number, number, string][] = [
    ['CONSTRUCTOR' as BuildingType, 20, 44, 'type'],
    ['constructor' as BuildingType, 20, 44, 'type'],
    ['TECH_CENTER', -5, 44, 'limit'],
    ['POWER_PLANT', 159, 44, 'bounds'],
    ['POWER_PLANT', 19, 42, 'occupied'],
    ['POWER_PLANT', 28, 50, 'yes'],
    ['POWER_PLANT', 29, 50, 'enemy'],
    ['POWER_PLANT', 20, 63, 'yes'],
    ['POWER_PLANT', 20, 64, 'far'],
    ['POWER_PLANT', 30, 40, 'oil'],
    ['POWER_PLANT', 32, 40, 'water'],
    // A dock may cover oil only with its top-left tile. One corner at the water is enough.
    ['NAVAL_DOCK', 20, 60, 'yes'],
    ['NAVAL_DOCK', 19, 60, 'oil'],
    ['NAVAL_DOCK', 20, 53, 'shore'],
    ['OIL_DERRICK', 80, 40, 'yes'],
    ['OIL_DERRICK', 81, 40, 'reach'],
    ['OIL_DERRICK', 20, 45, 'needOil'],
    ['OIL_PLATFORM', 23, 62, 'seaOil'],
  ];
  for (const [type, tx, ty, expected] of cases) assert.equal(answer(type, tx, ty), expected, `${type} at ${tx}, ${ty}`);
  assert.equal(placementRefusalText('limit', 'TECH_CENTER'), 'Only 1 Tech Center allowed');
  assert.equal(
    placementRefusalText('reach', 'OIL_DERRICK'),
    'Too far from your base: an Oil Derrick must be within 60 tiles of it',
  );
  // Both texts may come from another machine.
  assert.equal(placementRefusalText('constructor', 'x'), 'Cannot place here');
  assert.equal(placementRefusalText('reach', 'x'), 'Too far from your base: this must be within 60 tiles of it');
});

test("the refusal of a place out of reach doesn't reveal whether an enemy is there", () => {
  for (const tx of [92, 130]) ground.tileMap![40 * 160 + tx] = T_OIL;
  makeBuilding('COMMAND_CENTER', 17, 40, 'player');
  makeBuilding('GUN_TURRET', 90, 40, 'enemy');
  setOil('player', 9999);
  const cases: [BuildingType, number, string][] = [
    ['RADAR', 90, 'far'],
    ['RADAR', 94, 'far'],
    ['RADAR', 132, 'far'],
    ['OIL_DERRICK', 92, 'reach'],
    ['OIL_DERRICK', 130, 'reach'],
  ];
  for (const [type, tx, expected] of cases) {
    assert.equal(buildingRefusal(type, tx, 40, 'player')?.about?.refusedReason, expected, `${type} at ${tx}`);
  }
});

test('a prescan never changes where a building may stand', () => {
  seedChance(3);
  const place = () => 20 + Math.floor(random() * 60);
  for (let i = 0; i < 40; i++) makeBuilding('POWER_PLANT', place(), place(), i % 8 ? 'player' : 'enemy');
  const wide = placementPrescan('WALL', 10, 30, 90, 50);
  for (let i = 0; i < 300; i++) {
    const [tx, ty] = [place(), 30 + Math.floor(random() * 20)];
    const narrow = placementPrescan('WALL', tx - 2, ty, tx + 5, ty, wide);
    const expected = canPlaceBuildingForSide('WALL', tx, ty, 'player');
    assert.equal(canPlaceBuildingForSide('WALL', tx, ty, 'player', false, wide), expected);
    assert.equal(canPlaceBuildingForSide('WALL', tx, ty, 'player', false, narrow), expected);
  }
});
