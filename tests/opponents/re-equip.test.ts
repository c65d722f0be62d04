import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { aiReequipBuy, aiReequipPasses, reequip } from '../../src/match/opponents/economy/re-equip';
import type { Turn } from '../../src/match/opponents/turn';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { getOil, setOil } from '../../src/match/world/oil';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { ground } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, turnOf } from './fixture';

let t: Turn;

beforeEach(() => {
  emptyWorld();
  ground.placementHold = new Uint8Array(160 * 160);
});

function settle(personality: PersonalityKey): void {
  t = seat(20, personality);
  t.cmdCenter = makeBuilding('COMMAND_CENTER', 20, 20, SIDE).id;
}

function tickWith(oil: number): Turn {
  setOil(SIDE, oil);
  t.economy.reequipTimer = 3;
  return turnOf(t, { oil, phase: 3, dt: 0, capLeft: 999 });
}

function enlist(type: UnitType, count: number): void {
  for (let i = 0; i < count; i++) makeUnit(type, 900 + 10 * i, 900, SIDE);
}

test('a full army swaps its cheapest idle soldier for heavy armour, and never its engineers', () => {
  settle('defensive');
  const factory = makeBuilding('VEHICLE_FACTORY', 30, 20, SIDE);
  factory.powered = true;
  enlist('ENGINEER', 148);
  enlist('RANGER', 1);
  enlist('INFANTRY', 1);
  const tick = tickWith(9000);
  reequip(tick);
  assert.deepEqual(factory.trainQueue, ['HEAVY_TANK']);
  assert.deepEqual(
    tick.units.filter(({ dead }) => dead).map(({ type }) => type),
    ['INFANTRY'],
  );
  assert.equal(getOil(SIDE), 9000 - UDEF.HEAVY_TANK.cost);

  // Too little oil would be left over.
  reequip(tickWith(8500));
  assert.equal(factory.trainQueue.length, 1);
});

test('a full army swaps soldiers for a mix of heavy units, faster with more oil', () => {
  const buy = (owned: [UnitType, number][]) =>
    aiReequipBuy(
      50000,
      new Map(owned),
      () => true,
      (type) => UDEF[type].cost,
    );
  assert.equal(buy([]), 'HEAVY_TANK');
  assert.equal(buy([['HEAVY_TANK', 5]]), 'ARTILLERY');
  assert.notEqual(buy([['HEAVY_TANK', 300], ['ARTILLERY', 200], ['SCUD', 150], ['HIMARS', 120], ['TESLA_TANK', 100], ['PRISM_TANK', 80], ['MEGA_TANK', 8]]), 'MEGA_TANK'); // biome-ignore format: one row
  const banks = [[0, 0], [39999, 6], [40000, 0], [40000, 3], [640000, 6]] as const; // biome-ignore format: one row
  assert.deepEqual(banks.map(([bank, tier]) => aiReequipPasses(bank, tier)), [0, 1, 1, 3, 6]); // biome-ignore format: one row
});
