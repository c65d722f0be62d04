import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { aiCapCount } from '../../src/match/opponents/economy/cap-counts';
import type { SaveGoal } from '../../src/match/opponents/economy/memory';
import {
  aiDerrickReserve,
  aiExpSaveNext,
  aiIsleCapExtra,
  aiNoteLosses,
  aiSaveCheck,
  aiSaveDone,
  aiSaveRestStart,
  aiUpgradeCap,
  freeze,
} from '../../src/match/opponents/economy/saving';
import { aiArmyCap, aiRichTier, aiTechLotWanted } from '../../src/match/opponents/economy/wealth';
import type { Turn } from '../../src/match/opponents/turn';
import { type Building, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { AI_PERSONALITIES } from '../../src/match/world/personalities';
import { emptyWorld } from '../world/fixture';
import { seat } from './fixture';

let t: Turn;

beforeEach(() => {
  emptyWorld();
  t = seat(20);
});

/** Runs a build check with a single goal. Returns the goal for which all spending stops, if any. */
function check(now: number, goal: SaveGoal, bank: number, wanted = true): SaveGoal | null {
  t.now = now;
  t.saving.freezeGoal = null;
  aiSaveRestStart(t);
  if (aiSaveCheck(t, goal, 8200, bank, wanted, true)) freeze(t);
  return t.saving.freezeGoal;
}

test('saving that gets nowhere or takes too long is given up, and tried again after ten minutes', () => {
  const cases: [string, (now: number) => number, number, string][] = [
    ['the oil doesn’t grow', () => 600, 60, 'reserve not filling'],
    ['the oil grows too slowly', (now) => 600 + now, 243, 'deadline'],
    ['the oil is spent on other things', (now) => 8170 + (now % 50), 243, 'deadline'],
  ];
  for (const [name, bankAt, endsAt, reason] of cases) {
    t = seat(20);
    let now = 0;
    while (check(now, 'ZEUS_SUB', bankAt(now)) && now < 999) now += 3;
    assert.deepEqual([now, t.saving.saveAbandonReason], [endsAt, reason], name);
    for (const later of [3, 599]) assert.equal(check(endsAt + later, 'ZEUS_SUB', 700), null);
    assert.equal(check(endsAt + 600, 'ZEUS_SUB', 700), 'ZEUS_SUB');
  }
});

test('after a purchase nothing is saved for a minute, and no deadline runs', () => {
  assert.equal(check(0, 'ZEUS_SUB', 8000), 'ZEUS_SUB');
  assert.equal(check(30, 'ZEUS_SUB', 9000), 'ZEUS_SUB', 'there is enough oil, but nothing has been bought yet');
  aiSaveCheck(t, 'DERRICK_UPGRADE', 260, 100, true);
  aiSaveDone(t, 'ZEUS_SUB');
  for (let now = 33; now < 93; now += 3) assert.equal(check(now, 'RAPIER', 500), null);
  assert.equal(check(93, 'RAPIER', 500), 'RAPIER');
  assert.deepEqual(
    [...t.saving.saveFirst],
    [
      ['DERRICK_UPGRADE', 30],
      ['RAPIER', 93],
    ],
  );
});

test('a side that saves changes its goal only to a more urgent one, or to another step of the same deterrent', () => {
  const cases: [held: SaveGoal, next: SaveGoal, takesOver: boolean][] = [
    ['RAPIER', 'ZEUS_SUB', true],
    ['ZEUS_SUB', 'RAPIER', false],
    ['B2', 'DETERRENT_BUILD', false],
    ['DETERRENT_REACH', 'DETERRENT_BUILD', true],
  ];
  for (const [held, next, takesOver] of cases) {
    t = seat(20);
    check(0, held, 100);
    assert.equal(check(3, next, 200), takesOver ? next : null, `${next} after ${held}`);
  }
});

test('a unit that has left its queue but is not counted among the units yet is not ordered again', () => {
  const dock = makeBuilding('NAVAL_DOCK', 10, 10, 'enemy');
  const count = (live: number) => aiCapCount(t, 'ptOwnedLast', live, [dock], ({ type }) => type === 'PT_BOAT');
  const first = count(2);
  assert.equal(first.dropped, false);
  dock.trainQueue.push('PT_BOAT', 'DESTROYER');
  assert.equal(first.have(), 3);
  first.record();
  dock.trainQueue.shift();
  assert.deepEqual([count(2).dropped, count(3).dropped, count(3).dropped], [true, false, false]);
});

test('lost buildings, except walls, are remembered for three minutes', () => {
  const barracks = makeBuilding('BARRACKS', 10, 12, 'enemy');
  const wall = makeBuilding('WALL', 20, 12, 'enemy');
  const look = (now: number, ...buildings: Building[]) => aiNoteLosses({ ...t, now, buildings });
  look(0, barracks, wall);
  look(3);
  assert.deepEqual(t.economy.lossSpots, [{ x: 10.5, y: 12.5, t: 3 }]);
  look(184);
  assert.deepEqual(t.economy.lossSpots, []);
});

test('reserves and limits fit the phase, the oil and the personality', () => {
  const costs = [200, 350, 550];
  assert.equal(aiDerrickReserve([1, 2, 4], 2, 4, costs), 260);
  assert.equal(aiDerrickReserve([4, 4], 3, 4, costs), 0);

  assert.deepEqual([Number.NaN, 11999, 12000, 24000, 383999, 384000, 9e9].map(aiRichTier), [0, 0, 1, 2, 5, 6, 6]);
  const { normal, calm, defensive, newbie } = AI_PERSONALITIES;
  assert.deepEqual(
    [aiArmyCap(normal, 3, true, 9), aiArmyCap(calm, 3, true, 0), aiArmyCap(defensive, 3, true, 9)],
    [0, 180, 159],
  );
  assert.equal(aiIsleCapExtra(normal, true, 3, 900, true, 1150), 50);
  assert.equal(aiIsleCapExtra(normal, true, 3, 900, true, 300), 67);
  assert.deepEqual([aiUpgradeCap(newbie, 'RADAR', 3), aiUpgradeCap(newbie, 'OIL_DERRICK', 4)], [2, 1]);
  assert.deepEqual(
    [aiTechLotWanted(newbie, true, 0), aiTechLotWanted(newbie, true, 0, ['newbie', 'normal'])],
    [false, true],
  );
});

test('Deathrays and Mega Tanks are saved for in turn, up to three', () => {
  const factory = makeBuilding('EXPERIMENTAL_FACTORY', 10, 10, 'enemy');
  const units = [makeUnit('DEATHRAY', 900, 900, 'enemy')];
  assert.equal(aiExpSaveNext([], [factory]), 'DEATHRAY');
  assert.equal(aiExpSaveNext(units, [factory]), 'MEGA_TANK');
  factory.trainQueue.push('MEGA_TANK');
  assert.equal(aiExpSaveNext(units, [factory]), 'DEATHRAY');
  assert.equal(aiExpSaveNext(units, [factory], 2), null);
});
