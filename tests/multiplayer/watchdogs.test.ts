import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { clock, field, match, sides } from '../../src/match/world/state';
import { mpCheckStateHash } from '../../src/multiplayer/guest/watchdogs';
import { page } from '../../src/multiplayer/hooks';
import { following, net, newStart, starting } from '../../src/multiplayer/net';
import { startMultiplayerTimers } from '../../src/multiplayer/timers';
import type { SentSnapshot } from '../../src/multiplayer/wire/snapshot';
import { addToSum, emptySum, sumUp } from '../../src/multiplayer/wire/world-sum';
import { make, openMeadow } from '../every-order';
import { openLine, openMachine, wait } from './machine';

/** The guest's requests for the whole world. */
let requests: { needMap: boolean }[];
let reports: string[];

beforeEach(() => {
  openMeadow();
  openMachine();
  startMultiplayerTimers();
  Object.assign(match, { isMultiplayer: true, isHost: false });
  Object.assign(starting, newStart());
  net.mpResyncRequested = Number.NEGATIVE_INFINITY;
  net.mpDesyncLoggedAt = Number.NEGATIVE_INFINITY;
  requests = [];
  reports = [];
  page.logCrash = (_type, message) => reports.push(message);
  net.mpWs = openLine((text) => {
    const message = JSON.parse(text as string);
    if (message.action === 'RESYNC_REQUEST') requests.push(message);
  });
});

test('a guest asks for the whole world when no more snapshots come', () => {
  const after = (ms: number) => {
    wait(ms);
    return requests.length;
  };
  assert.equal(after(20_000), 0, 'the match is still loading');
  starting.mpRunAt = 1_020_000;
  assert.deepEqual([after(8000), after(1000)], [0, 1]);
  assert.deepEqual([requests[0].needMap, after(5000), after(1000)], [true, 1, 2], 'it asks at most every 5 s');
  following.mpSnapTime = 1_035_000;
  following.mpMapReceived = true;
  assert.deepEqual([after(2000), after(5000), requests.at(-1)!.needMap], [2, 3, false]);
  clock.gamePaused = true;
  assert.equal(after(60_000), 3, 'a paused host is silent');
  clock.gamePaused = false;
  following.mpHostLeftTimer = { cancel: () => {} };
  assert.equal(after(60_000), 3, 'a guest that waits for a disconnected host doesn’t ask');
  following.mpHostLeftTimer = null;
});

test('a guest asks for the whole world when its own differs from two full snapshots in a row', () => {
  const tank = make('TANK', 'player2', { hp: 41.7 });
  const dying = make('TANK', 'player2', { mpDying: true });
  const slotOil = { player2: 812.6 };
  sides.slotOil.player2 = 812.6;
  const sum = emptySum();
  for (const entity of field.entities) if (entity !== dying) addToSum(sum, entity);
  const stateHash = sumUp(sum, slotOil);
  const check = (hash?: number) => mpCheckStateHash({ stateHash: hash, slotOil } as SentSnapshot);

  for (let i = 0; i < 3; i++) check(stateHash + 1);
  assert.deepEqual([requests.length, reports], [0, []], 'the host’s world is still to come');
  following.mpMapReceived = true;
  for (const hash of [stateHash, stateHash + 1, stateHash, stateHash + 1, undefined]) check(hash);
  assert.deepEqual([requests.length, reports], [0, []]);
  tank.hp = 30;
  check(stateHash);
  assert.equal(requests.length, 1);
  assert.match(reports[0], /mismatch on 2 fulls in a row/);
  for (let second = 0; second < 8; second++) {
    wait(1000);
    check(stateHash);
  }
  assert.deepEqual([requests.length, reports.length], [2, 1]);
});
