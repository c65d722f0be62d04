import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { AttackEvent, ShotKind, ShotRecord } from '../../src/match/world/records/guest-records';
import { mpRecordAttack, mpRecordImpact } from '../../src/multiplayer/host/events';
import { hosting } from '../../src/multiplayer/net';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

test('guests get only the details of a shot that they can show', () => {
  const ends = (count: number) => Array.from({ length: count }, (_, i) => i + 0.4);
  const cases: [ShotKind, ShotRecord, Partial<AttackEvent>][] = [
    ['TANK', { tx: 5.6, ty: 7, n: 1 }, { tx: 6, ty: 7 }],
    ['TANK', { tx: 5, ty: Number.NaN, n: 3 }, {}],
    ['GUN_TURRET', { tx: 5, ty: 7, n: 12 }, { tx: 5, ty: 7, n: 8 }],
    ['TESLA_COIL', { tx: 5, ty: 7, c: ends(5) }, { tx: 5, ty: 7, c: [0, 1, 2, 3] }],
    ['TESLA_COIL', { tx: 5, ty: 7, c: ends(20) }, { tx: 5, ty: 7, c: ends(16).map(Math.floor) }],
    ['PRISM_TANK', { tx: 5, ty: 7, c: [] }, { tx: 5, ty: 7 }],
    ['BASTION', { tx: 5, ty: 7, a: 1.2345, n: 3 }, { tx: 5, ty: 7, a: 1.2345 }],
  ];
  for (const [kind, shot] of cases) mpRecordAttack(10.4, 20.6, kind, undefined, shot);
  mpRecordAttack(10, 21, 'SILO_LAUNCH', 'enemy');
  const told = cases.map(([t, , aim]) => ({ x: 10, y: 21, t, ...aim }));
  assert.deepEqual(hosting.mpAttackEvents, [...told, { x: 10, y: 21, t: 'SILO_LAUNCH', s: 'enemy' }]);
});

test('a host that can’t send its events keeps only the first 1000', () => {
  for (let x = 0; x < 1200; x++) {
    mpRecordAttack(x, 0, 'TANK');
    mpRecordImpact({ t: 'bomb', x, y: 0 });
  }
  for (const events of [hosting.mpAttackEvents, hosting.mpImpactEvents]) {
    assert.deepEqual([events.length, events.at(-1)?.x], [1000, 999]);
  }
});
