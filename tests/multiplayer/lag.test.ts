import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { clock, match } from '../../src/match/world/state';
import { type Lag, page } from '../../src/multiplayer/hooks';
import { following, net } from '../../src/multiplayer/net';
import { leaveRoom } from '../../src/multiplayer/session/connection';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { mpKeepAlive, mpLagHudUpdate, mpLagReset, mpLagSocketReset } from '../../src/multiplayer/session/lag';
import { emptyWorld } from '../world/fixture';
import { openLine, openMachine, wait } from './machine';

/** The numbers of the pings that were sent. */
let pings: number[];
let shown: Lag | null;

beforeEach(() => {
  emptyWorld();
  openMachine();
  leaveRoom();
  mpLagSocketReset();
  mpLagReset();
  pings = [];
  page.showLag = (lag) => {
    shown = lag;
  };
  net.mpWs = openLine(undefined, { send: (text) => pings.push(JSON.parse(text as string).n) });
  Object.assign(match, { isMultiplayer: true, isHost: false });
  clock.gameRunning = true;
});

const onPong = (answer: object) => onMpMessage({ type: 'PONG', ...answer });
/** The host’s figures about its own connection, which come with the standings. */
const hearHost = (line: object) => onMpMessage({ type: 'SCOREBOARD', fromSide: 'player', ...line });

test('each answer is matched to its own ping, and answers to older pings no longer count', () => {
  for (let i = 0; i < 3; i++) {
    mpKeepAlive();
    wait(100);
  }
  onPong({ n: pings[1] });
  assert.equal(net.mpRelayRtt, 200);
  for (const n of [pings[0], pings[1], 'x']) onPong({ n });
  assert.equal(net.mpRelayRtt, 200);
  // Older relays answer without the ping's number.
  onPong({});
  assert.equal(net.mpRelayRtt, 160, 'smoothed');
  onPong({});
  assert.equal(net.mpRelayRtt, 160, 'an answer without a ping doesn’t count');
});

test('a guest sees the delay to the host, and whether the connection is bad', () => {
  mpKeepAlive();
  wait(50);
  onPong({ n: pings[0] });
  const lag = () => {
    mpLagHudUpdate();
    return [shown?.level, shown?.rtt];
  };
  assert.deepEqual(lag(), ['good', 50]);
  hearHost({ rtt: 71, fps: 60 });
  assert.deepEqual(lag(), ['warn', 121]);
  hearHost({ rtt: '9', fps: -1 });
  assert.deepEqual([lag()[1], net.mpHostFps], [121, 60], 'nonsense changes nothing');
  hearHost({ rtt: 70_000 });
  assert.deepEqual(lag(), ['bad', 60_050]);
  match.isHost = true;
  assert.deepEqual(lag(), ['good', 50], 'a host sees its own delay to the relay');
  match.isHost = false;

  hearHost({ rtt: 30 });
  following.mpSnapTime = 1;
  assert.deepEqual(lag(), ['bad', 80], 'no snapshot has come for long');
  clock.gamePaused = true;
  assert.deepEqual(lag(), ['good', 80]);
  const line = net.mpWs;
  net.mpWs = null;
  assert.deepEqual(lag(), [undefined, undefined], 'the line is lost');
  net.mpWs = line;
  clock.gameRunning = false;
  assert.deepEqual(lag(), [undefined, undefined]);
  mpKeepAlive();
  assert.equal(pings.length, 2, 'the relay is asked in the lobby, too');
});
