import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { aiIsleCapExtra } from '../../src/match/opponents/economy/saving';
import { produceUnits } from '../../src/match/opponents/economy/unit-production';
import { gather } from '../../src/match/opponents/military/gather';
import { updatePhase } from '../../src/match/opponents/military/threat';
import { launchAttack } from '../../src/match/opponents/military/wave-launch';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { setOil } from '../../src/match/world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../../src/match/world/personalities';
import { clock, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { foeOf, SIDE, seat, turnOf } from './fixture';

beforeEach(() => {
  emptyWorld();
  clock.gameTime = 600;
});

function phaseOf(personality: PersonalityKey, phaseTimer: number): number {
  const t = seat(10, personality);
  t.phaseTimer = phaseTimer;
  updatePhase(t);
  return t.phase;
}

test('a newbie takes 1.5 times as long as others for each phase', () => {
  assert.deepEqual(
    [59, 60, 149, 150].map((at) => phaseOf('newbie', at)),
    [1, 2, 2, 3],
  );
  assert.deepEqual([phaseOf('normal', 40), phaseOf('normal', 100)], [2, 3]);
});

test('a newbie attacks with fewer units than others, and oil never enlarges its army', () => {
  const leaves = (personality: PersonalityKey) => {
    const t = seat(10, personality);
    foeOf(t, 'BARRACKS', 100, 100);
    const force = Array.from({ length: 8 }, (_, i) => makeUnit('TANK', 400 + 8 * i, 400, SIDE));
    return launchAttack(turnOf(t, { phase: 3 }), force);
  };
  assert.deepEqual([leaves('newbie'), leaves('normal')], [true, false]);
  assert.equal(aiIsleCapExtra(AI_PERSONALITIES.newbie, true, 3, 900, true, 300), 0);
});

test('on island maps, a newbie attacks without aircraft and builds only one landing craft at a time', () => {
  const sends = (personality: PersonalityKey) => {
    emptyWorld();
    match.islandMaps = true;
    const t = seat(10, personality);
    const producers = (['NAVAL_DOCK', 'AIRFIELD'] as const).map((type, i) =>
      Object.assign(makeBuilding(type, 40 + 10 * i, 40, SIDE), { powered: true, waterBodySize: 500 }),
    );
    for (let i = 0; i < 4; i++) for (const type of ['HELICOPTER', 'PT_BOAT'] as const) makeUnit(type, 400, 400, SIDE);
    t.economy.unitProduceTimer = 9;
    setOil(SIDE, 9000);
    const now = turnOf(t, { phase: 3, phaseTimer: 300, oil: 9000 });
    produceUnits(now);
    const flies = gather(now, now.units, 'wave').some(({ type }) => type === 'HELICOPTER');
    return { flies, orders: producers.map(({ trainQueue }) => trainQueue.join()) };
  };
  const { flies, orders } = sends('normal');
  assert.ok(flies && orders.every((queue) => queue !== ''));
  assert.deepEqual(sends('newbie'), { flies: false, orders: ['ACV', ''] }, 'only the next landing craft');
});
