import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { hooks } from '../../src/match/world/hooks';
import { FOG_SEEN, FOG_VISIBLE } from '../../src/match/world/match-setup';
import { getSlot } from '../../src/match/world/seats';
import { clock, fog, match } from '../../src/match/world/state';
import { GAME_VERSION } from '../../src/match/world/version';
import { machine, page } from '../../src/multiplayer/hooks';
import { following, lobby, net, shared } from '../../src/multiplayer/net';
import { leaveRoom, mpConnect } from '../../src/multiplayer/session/connection';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { mpOfferSavedRejoin, mpRejoinSavedMatch } from '../../src/multiplayer/session/saved-seat';
import { startMultiplayerTimers } from '../../src/multiplayer/timers';
import { CLOSE_CODES, REJOIN_GONE, TOO_MANY_ATTEMPTS } from '../../src/relay/protocol';
import { emptyWorld } from '../world/fixture';
import { answerPing, openLine, openMachine, wait } from './machine';

/** The messages that the player has been shown, and the present text in the top bar. */
let told: string[];
let topBar: string;
/** The last message that was sent to the relay. */
let sent: object;
/** Whether the relay can be reached, and two ways to break its connection: with a notice, and silently. */
let isUp: boolean;
let breakLine: (code?: number) => void;
let killLine: () => void;
/** What the relay answers to a player who wants his seat back, and after how many ms. */
let answer: { type: string; [member: string]: unknown };
let answerMs: number;
/** Whether the relay has lost its connection to the host. */
let isHostLost: boolean;
let kept: Map<string, string>;

beforeEach(() => {
  emptyWorld({ player2: { type: 'human', name: 'Bea' } });
  openMachine();
  startMultiplayerTimers();
  told = [];
  isUp = true;
  answer = { type: 'REJOINED_ROOM', side: 'player2' };
  answerMs = 0;
  isHostLost = false;
  kept = new Map();
  hooks.showNotification = (text) => told.push(text);
  Object.assign(machine, {
    openSocket: openRelay,
    keep: (key: string, text: string | null) => (text === null ? kept.delete(key) : kept.set(key, text)),
    kept: (key: string) => kept.get(key) ?? null,
  });
  Object.assign(page, {
    getLobbyName: () => 'Bea',
    returnToMenu: () => told.push('menu'),
    offerRejoin: (code: string | null) => told.push(`offer ${code}`),
    showMatchLine: (text: string) => {
      topBar = text;
    },
    applyPause: (paused: boolean) => {
      clock.gamePaused = paused;
    },
  });
});

const RELAY = 'wss://relay.example';

const openRelay: typeof machine.openSocket = (address, { onOpen, onText, onClose }) => {
  let isOpen = false;
  let isDead = false;
  killLine = () => {
    isDead = true;
  };
  breakLine = (code = 1006) => {
    isOpen = false;
    onClose(code, '');
  };
  machine.after(0, () => {
    if (!isUp || address !== RELAY) {
      onClose(1006, '');
      return;
    }
    isOpen = true;
    onOpen();
  });
  const send = (text: string | Uint8Array) => {
    if (isDead || answerPing(text)) return;
    sent = JSON.parse(text as string);
    if ('type' in sent && sent.type === 'REJOIN_ROOM') machine.after(answerMs, welcomeBack);
  };
  const welcomeBack = () => {
    onText(JSON.stringify(answer));
    if (isHostLost) hostIs('PLAYER_DISCONNECTED');
  };
  return openLine(undefined, { isOpen: () => isOpen, send });
};

const hostIs = (type: string) => onMpMessage({ type, side: 'player', name: 'Anna' });

/** Starts a match on this machine: its own match if `isHost`, else somebody else's. */
function enterMatch(isHost: boolean): void {
  leaveRoom();
  clock.gameRunning = false;
  net.activeWsUrl = RELAY;
  mpConnect(() => {});
  wait(0);
  Object.assign(match, { isMultiplayer: false, isHost, matchState: 'lobby', localSide: isHost ? 'player' : 'player2' });
  onMpMessage({ type: isHost ? 'ROOM_CREATED' : 'JOINED_ROOM', code: 'K7QF4M', rejoinToken: 'secret' });
  onMpMessage({ type: 'GAME_START', isHost, side: match.localSide, settings: { startingOil: 500 } });
  Object.assign(clock, { gameRunning: true, gameOver: false, gamePaused: false });
  told = [];
}

function loseLine(seconds: number): void {
  isUp = false;
  breakLine();
  wait(seconds * 1000);
  isUp = true;
}

test('a guest who is disconnected for less than 26 s keeps his seat', () => {
  const late = 'Could not reconnect — an AI will hold your seat. Rejoin from the menu.';
  const cases: [isOnline: boolean, seconds: number, ending: string[], coOf?: 'player'][] = [
    [false, 25, ['Reconnected']],
    [true, 25, ['Reconnected']],
    [false, 27, ['Could not reconnect. Rejoin from the menu.', 'menu'], 'player'],
    [false, 27, [late, 'menu']],
    [true, 27, [late, 'menu']],
  ];
  for (const [isOnline, seconds, ending, coOf = null] of cases) {
    enterMatch(false);
    net.isOnlineMode = isOnline;
    match.mpSharedControl = coOf !== null;
    getSlot('player2')!.coOf = coOf;
    loseLine(seconds);
    wait(5000);
    assert.deepEqual(told, ['Connection lost — reconnecting (1/3)...', ...ending], `${seconds} s`);
    assert.equal(lobby.mpRejoinDeadline, 0);
    assert.ok(kept.has('drovane.mpSeat'));
  }
});

test('a window whose seat was taken over in another window gives it up, but can rejoin later', () => {
  enterMatch(false);
  breakLine(CLOSE_CODES.replaced);
  wait(60_000);
  assert.deepEqual(told, ['Your seat was taken over from another window', 'menu']);
  assert.ok(kept.has('drovane.mpSeat'));

  enterMatch(false);
  answer = { type: 'REJOIN_ERROR', reason: TOO_MANY_ATTEMPTS };
  breakLine();
  wait(60_000);
  assert.deepEqual(told.slice(-2), [`Reconnect failed: ${TOO_MANY_ATTEMPTS}`, 'menu']);
  assert.ok(kept.has('drovane.mpSeat'));
});

test('a player who waits for his seat reads no warning of lag', () => {
  enterMatch(false);
  answerMs = 1500;
  wait(60_000);
  following.mpSnapTime = machine.now();
  breakLine();
  wait(4500);
  assert.deepEqual(told, ['Connection lost — reconnecting (1/3)...', 'Reconnected']);
});

test('guests and hosts notice a connection that dies silently, and open a new one', () => {
  for (const isHost of [false, true]) {
    enterMatch(isHost);
    wait(60_000);
    killLine();
    wait(20_000);
    assert.deepEqual(told, ['Connection lost — reconnecting (1/3)...', 'Reconnected'], `host: ${isHost}`);
  }
});

test('a guest may lose the line any number of times in a match', () => {
  enterMatch(false);
  for (let i = 0; i < 5; i++) {
    told = [];
    loseLine(5);
    wait(5000);
    assert.equal(told.at(-1), 'Reconnected', `break ${i + 1}`);
  }
});

test('a player whose line breaks again and again stops reconnecting', () => {
  enterMatch(false);
  answer = { type: 'PONG' };
  for (let i = 0; i < 4; i++) {
    breakLine();
    wait(2500);
  }
  assert.match(told.at(-1)!, /^Could not reconnect/);
});

test('a match is paused while its host is disconnected, and then goes on unless somebody else had paused it', () => {
  const cases: [owner: 'enemy' | null, isPausedAfter: boolean][] = [
    [null, false],
    ['enemy', true],
  ];
  for (const [owner, isPausedAfter] of cases) {
    enterMatch(true);
    shared.mpPauseOwner = owner;
    clock.gamePaused = owner !== null;
    loseLine(5);
    assert.equal(clock.gamePaused, true);
    wait(5000);
    assert.deepEqual([told.at(-1), clock.gamePaused], ['Reconnected', isPausedAfter]);
  }
});

test('a host that can’t reconnect keeps its match, and can play on against computers', () => {
  for (const reason of [null, REJOIN_GONE, TOO_MANY_ATTEMPTS]) {
    enterMatch(true);
    shared.mpPauseOwner = 'player2';
    clock.gamePaused = reason !== null;
    answer = { type: 'REJOIN_ERROR', reason };
    loseLine(reason ? 5 : 60);
    wait(10_000);
    assert.equal(told.at(-1), 'Could not reconnect to the server — the match is paused.');
    assert.deepEqual([clock.gamePaused, shared.mpPauseOwner, topBar], [true, 'player', '⚡ DISCONNECTED']);
    assert.ok(!told.includes('menu') && !told.some((text) => text.includes('resuming')), `${reason}`);
    assert.ok(shared.mpDisconnectGrace.has('player2'), 'a computer opponent will play that side');
  }
});

test('a guest waits for a disconnected host, but not for ever', () => {
  enterMatch(false);
  following.mpSnapTime = machine.now();
  net.mpResyncRequested = Number.NEGATIVE_INFINITY;
  hostIs('PLAYER_DISCONNECTED');
  wait(20_000);
  hostIs('PLAYER_RECONNECTED');
  assert.deepEqual(sent, { type: 'CMD', action: 'RESYNC_REQUEST', needMap: true }, 'the ground is asked for again');
  wait(1500);
  assert.equal(told.at(-1), 'Anna reconnected', 'no warning of lag while the host’s first snapshot is on its way');
  following.mpSnapTime = 0;
  wait(60_000);
  assert.equal(told.at(-1), 'Anna reconnected');
  hostIs('PLAYER_DISCONNECTED');
  wait(33_000);
  assert.deepEqual(told.slice(-2), ['Host did not reconnect — returning to lobby', 'menu']);
  assert.ok(!kept.has('drovane.mpSeat'));
});

/** The seconds at which a line breaks and at which it is back. */
type Gap = [lost: number, back: number];

test('a guest plays on once host and guest are back, in whatever order their lines broke', () => {
  const cases: [host: Gap[], own: Gap[]][] = [
    [[[0, 10]], [[5, 15]]],
    [[[0, 15]], [[5, 10]]],
    [[[5, 10]], [[0, 15]]],
    [[[5, 15]], [[0, 10]]],
    // Here the host's 30 s to return run out while the guest is away, or start again when the guest is back.
    [[[0, 20]], [[10, 34]]],
    [
      [[0, 25]],
      [
        [1, 4],
        [6, 9],
      ],
    ],
    [
      [
        [0, 8],
        [12, 35],
      ],
      [[5, 20]],
    ],
    [
      [
        [0, 8],
        [12, 17],
      ],
      [[5, 25]],
    ],
  ];
  for (const [host, own] of cases) {
    enterMatch(false);
    for (let second = 0; second < 90; second++) {
      const isNow = (moment: 0 | 1) => (gap: Gap) => gap[moment] === second;
      if (host.some(isNow(0)) || host.some(isNow(1))) {
        isHostLost = host.some(isNow(0));
        if (net.mpWs?.isOpen()) hostIs(isHostLost ? 'PLAYER_DISCONNECTED' : 'PLAYER_RECONNECTED');
      }
      if (own.some(isNow(0))) loseLine(0);
      isUp = !own.some(([lost, back]) => second >= lost && second < back);
      wait(1000);
    }
    const order = JSON.stringify({ host, own });
    assert.ok(told.includes('Reconnected') && !told.includes('menu'), `${order}: ${told.join(' | ')}`);
  }
});

/** Acts as if the player had reloaded the page, and returns what the menu offers. */
function reload(): string | undefined {
  leaveRoom();
  Object.assign(match, {
    isMultiplayer: false,
    isHost: true,
    matchState: 'menu',
    mpNetSide: null,
    startingOil: 2500,
  });
  clock.gameRunning = false;
  told = [];
  mpOfferSavedRejoin();
  return told.shift();
}

test('after a reload of the page, the menu offers the match again for half an hour', () => {
  enterMatch(false);
  wait(60 * 60_000);
  assert.equal(reload(), 'offer K7QF4M');
  page.hideLobby = () => told.push('no menu');
  mpRejoinSavedMatch();
  wait(0);
  const { isMultiplayer, isHost, mpNetSide, startingOil } = match;
  assert.deepEqual([told, isMultiplayer, isHost], [['Rejoining your match…', 'no menu'], true, false]);
  assert.deepEqual([mpNetSide, startingOil], ['player2', 500]);

  reload();
  mpRejoinSavedMatch();
  leaveRoom();
  wait(60_000);
  assert.deepEqual(told, [], 'a player who leaves the room no longer rejoins');

  reload();
  answer = { type: 'REJOIN_ERROR', reason: 'That game session is no longer available.' };
  mpRejoinSavedMatch();
  wait(0);
  assert.deepEqual(told, ['menu', 'Reconnect failed: That game session is no longer available.']);
  assert.equal(reload(), 'offer null');

  const spoil: [how: string, () => void][] = [
    ['too old', () => wait(30 * 60_000)],
    ['unreadable', () => kept.set('drovane.mpSeat', '{')],
    ['another build’s', () => kept.set('drovane.mpSeat', kept.get('drovane.mpSeat')!.replace(GAME_VERSION, '0.0.1'))],
  ];
  for (const [how, run] of spoil) {
    enterMatch(false);
    assert.equal(reload(), 'offer K7QF4M');
    run();
    assert.equal(reload(), 'offer null', how);
  }
  enterMatch(true);
  assert.equal(reload(), 'offer null', 'a host can’t rejoin, since its world is gone');
});

test('a player who rejoins after a reload of the page still has the explored map of that match, but of no other', async () => {
  page.loadMatch = async () => {
    fog.fogMap = new Uint8Array(160 * 160);
  };
  const explored = async () => {
    reload();
    mpRejoinSavedMatch();
    wait(2000);
    await settled();
    return fog.fogMap!.reduce((sum, sight) => sum + sight, 0);
  };
  enterMatch(false);
  wait(2000);
  fog.fogMap!.fill(FOG_VISIBLE, 1000, 1100).fill(FOG_SEEN, 1100, 1133);
  wait(5000);
  assert.equal(await explored(), 133);
  enterMatch(false);
  assert.equal(await explored(), 0);
});
