import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { hooks } from '../../src/match/world/hooks';
import { getSlot } from '../../src/match/world/seats';
import { match } from '../../src/match/world/state';
import { GAME_VERSION, MP_WIRE_VERSION } from '../../src/match/world/version';
import { page } from '../../src/multiplayer/hooks';
import { lobby, net } from '../../src/multiplayer/net';
import { leaveRoom } from '../../src/multiplayer/session/connection';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { mpGuestWireOk, mpHostWireOk, mpWireBlocksStart } from '../../src/multiplayer/session/version-gate';
import { emptyWorld } from '../world/fixture';
import { openLine, openMachine, wait } from './machine';

type Sent = { type: string; [member: string]: unknown };
let sent: Sent[];
let told: string[];

beforeEach(() => {
  emptyWorld({ player2: { type: 'open' } });
  openMachine();
  leaveRoom();
  sent = [];
  told = [];
  hooks.showNotification = (text) => told.push(text);
  page.returnToMenu = () => told.push('menu');
  net.mpWs = openLine((text) => sent.push(JSON.parse(text as string)), { close: () => told.push('closed') });
  Object.assign(match, { isMultiplayer: false, isHost: true, matchState: 'lobby' });
  lobby.mpRoomCode = 'K7QF4M';
});

const takeSent = (type: string) => sent.splice(0).find((message) => message.type === type)!;
const beGuest = () => {
  match.isHost = false;
  Object.assign(lobby, { mpOwnPid: 5, mpHostWire: null });
};

test('no match starts before every guest has answered with the same version', () => {
  onMpMessage({ type: 'PLAYER_JOINED', pid: 5, name: 'Bernhard', version: GAME_VERSION });
  wait(250);
  const check = takeSent('VERSION_CHECK');
  assert.equal(mpWireBlocksStart(), true);
  assert.equal(told.at(-1), 'Waiting for Bernhard to confirm the game version…');

  beGuest();
  onMpMessage({ ...check, fromSide: 'player2' });
  assert.equal(mpHostWireOk(), false, 'another guest may not ask');
  onMpMessage({ ...check, fromSide: 'player' });
  assert.equal(mpHostWireOk(), true);
  const answer = takeSent('CMD');

  match.isHost = true;
  onMpMessage({ ...answer, fromSide: null, fromPid: 6 });
  assert.equal(mpGuestWireOk('player2'), false, 'an answer from somebody else doesn’t count');
  onMpMessage({ ...answer, fromSide: null, fromPid: 5 });
  assert.deepEqual([mpGuestWireOk('player2'), mpWireBlocksStart()], [true, false]);
});

test('players of the same version can’t play together if their wire formats differ', () => {
  const older = MP_WIRE_VERSION - 1;
  Object.assign(getSlot('player2')!, { type: 'human', name: 'Bernhard', mpPid: 5 });
  const answer = { type: 'CMD', action: 'VERSION_CHECK', version: GAME_VERSION, wire: older, fromPid: 5 };
  onMpMessage(answer);
  const v = `v${GAME_VERSION} net`;
  const warning = `You: ${v}${MP_WIRE_VERSION} / Bernhard: ${v}${older}. Cannot play together!`;
  assert.deepEqual(told, [`VERSION MISMATCH — ${warning}`]);
  const reject = { ...takeSent('VERSION_REJECT'), fromSide: 'player' };
  for (let i = 0; i < 300; i++) onMpMessage(answer);
  assert.equal(sent.length, 1, 'a flood of the same message isn’t answered each time');

  beGuest();
  told = [];
  onMpMessage(reject);
  wait(60_000);
  assert.deepEqual(told, [], 'a guest with the host’s wire format ignores the rejection');
  const other = { type: 'VERSION_CHECK', version: GAME_VERSION, wire: older, fromSide: 'player' };
  onMpMessage(other);
  wait(3000);
  assert.equal(told.at(-1), 'closed');
  match.isMultiplayer = true;
  onMpMessage(other);
  wait(3000);
  assert.deepEqual(told.slice(-2), ['Different game version — returning to lobby', 'menu']);
});
