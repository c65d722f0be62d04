import assert from 'node:assert/strict';
import { before, beforeEach, test } from 'node:test';
import { standing } from '../../src/match/combat/victory';
import type { Entity } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { getOil } from '../../src/match/world/oil';
import { getSlot } from '../../src/match/world/seats';
import { clock, field, match, sides } from '../../src/match/world/state';
import { MP_WIRE_VERSION } from '../../src/match/world/version';
import { machine, page } from '../../src/multiplayer/hooks';
import { mpSendSnapshot } from '../../src/multiplayer/host/pacing';
import { net, shared } from '../../src/multiplayer/net';
import { onMpMessage } from '../../src/multiplayer/session/dispatch';
import { startMultiplayerTimers } from '../../src/multiplayer/timers';
import { make, openMeadow, orderTo, trialsFor } from '../every-order';
import { openLine, openMachine, wait } from './machine';

/** What the host has answered. */
let answers: { [member: string]: unknown }[];

/** This machine hosts a match of three players. */
beforeEach(() => {
  openMeadow();
  openMachine();
  startMultiplayerTimers();
  answers = [];
  net.mpWs = openLine((message) => answers.push(typeof message === 'string' ? JSON.parse(message) : { type: 'frame' }));
  page.applyPause = (paused) => {
    clock.gamePaused = paused;
  };
  Object.assign(match, { isMultiplayer: true, isHost: true, localSide: 'player' });
  for (const slot of match.gameSlots) slot.mpWire = MP_WIRE_VERSION;
});

/** Gives the host an order from the guest, as the relay would. */
function send(order: object): void {
  onMpMessage({ type: 'CMD', fromSide: 'player2', fromPid: 1, ...order });
}

/** Everything that an order could change, as text. */
function world(): string {
  const { entities, missiles, nextEntityId } = field;
  return JSON.stringify([entities, missiles, nextEntityId, sides.slotOil, clock.gamePaused], (_, value) =>
    typeof value === 'number' && !Number.isFinite(value) ? String(value) : value,
  );
}

// ---------------------------------------------------------------- every kind

const NONSENSE = [undefined, null, '', 'x', 'constructor', {}, [], [null], ['x'], [{}], [['MEDIC']], -1, 1e300];
/** Orders in which a value of `NONSENSE` is valid: without a `baseId`, for example, a jet may land at any base. */
const GOOD = [
  'CANCEL_TRAIN idx -1',
  'CANCEL_TRAIN idx 1e+300',
  'CARPET_BOMB ang -1',
  'CARPET_BOMB ang 1e+300',
  'AIR_LAND baseId undefined',
  'AIR_LAND baseId null',
  'AIR_LAND baseId -1',
  'AIR_LAND baseId 1e+300',
  'SET_RALLY path undefined',
  'SET_RALLY path null',
  'SET_RALLY path []',
  'THAWK_LOAD unitIds []',
  'OIL_TRANSFER amount 1e+300',
];
const cmdId = 7;

/** Sends an order again and again, each time with one field missing or wrong, and checks that nothing changes. */
function sendNonsense(good: { action: string }, before: string): void {
  for (const field of Object.keys(good)) {
    for (const value of NONSENSE) {
      const attempt = `${good.action} ${field} ${JSON.stringify(value)}`;
      if (GOOD.includes(attempt)) continue;
      send({ ...good, [field]: value });
      assert.ok(world() === before, attempt);
    }
  }
}

before(openMeadow);
for (const action of Object.keys(trialsFor('player2')) as (keyof ReturnType<typeof trialsFor>)[]) {
  test(`a guest's ${action} works only once if sent twice, and never with nonsense or for another side's units`, () => {
    const trial = trialsFor('player2')[action];
    const [who, , , shows, then, prepare] = trial;
    const [mine, theirs] = (['player2', 'player'] as const).map((side) => make(who, side)) as [Entity, Entity];
    for (const one of [mine, theirs]) prepare?.(one);
    const good = orderTo(mine, action, trial);
    const before = world();
    sendNonsense(good, before);
    send(orderTo(theirs, action, trial));
    // Orders that came too fast are carried out with a delay.
    wait(9000);
    assert.ok(world() === before);

    send({ ...good, cmdId });
    assert.deepEqual(shows(mine), then);
    const after = world();
    answers = [];
    send({ ...good, cmdId });
    assert.ok(world() === after);
    assert.deepEqual(answers, [{ type: 'CMD_ACK', cmdId, forSide: 'player2', ht: 0 }]);
  });
}

test('nonsense builds nothing, sends no oil and pauses nothing', () => {
  const { tx, ty } = field.entities.find(({ side }) => side === 'player2')!;
  const before = world();
  const rest = [
    { action: 'BUILD', btype: 'WALL', tx: tx + 5, ty },
    { action: 'OIL_TRANSFER', target: 'enemy', amount: 100 },
    { action: 'PAUSE_TOGGLE', paused: true },
    { action: 'DEBUG', cheat: 'oil', arg: 100 },
  ];
  for (const good of rest) sendNonsense(good, before);
  wait(9000);
  assert.ok(world() === before);
  for (const good of rest) send(good);
  assert.deepEqual([field.entities.at(-1)?.type, getOil('enemy'), clock.gamePaused], ['WALL', 2600, true]);
});

// ---------------------------------------------------------------- who, when and how often

test('a guest can attack only what its team sees or remembers', () => {
  const far = { x: 4000, y: 2500 };
  const targets = [make('RADAR', 'player', far), make('TANK', 'player', far)];
  const tank = make('TANK', 'player2');
  const mayAim = () => {
    mpSendSnapshot();
    return targets.map(({ id }) => {
      send({ action: 'STOP', unitIds: [tank.id] });
      send({ action: 'ATTACK', unitIds: [tank.id], targetId: id });
      return tank.targetId === id;
    });
  };
  assert.deepEqual(mayAim(), [false, false]);
  const scout = make('TANK', 'player2', far);
  assert.deepEqual(mayAim(), [true, true]);
  scout.dead = true;
  assert.deepEqual(mayAim(), [true, false]);
});

test('the host ignores players who have no seat, are disconnected or run another version, and refuses orders in a pause', () => {
  const tank = make('TANK', 'player2');
  const order = { action: 'HOLD', unitIds: [tank.id], cmdId };
  const slot = getSlot('player2')!;
  const isIgnored = (from: object = {}) => {
    answers = [];
    send({ ...order, ...from });
    return tank.order!.holdPos === null && answers.length === 0;
  };
  assert.ok(isIgnored({ fromSide: null }));
  assert.ok(isIgnored({ fromSide: 'neutral' }));
  slot.mpWire = null;
  assert.ok(isIgnored());
  slot.mpWire = MP_WIRE_VERSION;
  shared.mpDisconnectGrace.set('player2', 0);
  assert.ok(isIgnored());
  shared.mpDisconnectGrace.clear();

  clock.gamePaused = true;
  send(order);
  clock.gamePaused = false;
  assert.equal(tank.order!.holdPos, null);
  assert.deepEqual(answers, [
    { type: 'CMD_ACK', cmdId, forSide: 'player2', ht: 0, refused: 'paused', refusedAction: 'HOLD' },
  ]);
  send(order);
  assert.ok(tank.order!.holdPos, 'an order that was refused can be sent again');
});

test('the units in an order obey even if some of its ids are nonsense', () => {
  const tank = make('TANK', 'player2');
  send({ action: 'HOLD', unitIds: [2.5, tank.id, null] });
  assert.ok(tank.order!.holdPos);
});

test('an order that fails because of a bug does no harm, and can be sent again', () => {
  const dog = make('ROBOT_DOG', 'player2');
  const order = { action: 'SELF_DESTRUCT', unitIds: [dog.id], cmdId };
  const { x } = dog;
  Object.defineProperty(dog, 'x', { configurable: true, get: () => assert.fail('A fault of the game.') });
  send(order);
  assert.deepEqual(answers, []);
  Object.defineProperty(dog, 'x', { value: x, writable: true, enumerable: true });
  send(order);
  assert.ok(dog.dead);
});

test('a player who is out of the match can’t build any more', () => {
  const derrick = make('OIL_DERRICK', 'player2');
  const build = (isOut: boolean) => {
    standing.activeTeams = new Set(['splayer', isOut ? 'senemy' : 'splayer2']);
    const before = field.entities.length;
    send({ action: 'BUILD', btype: 'POWER_PLANT', tx: derrick.tx + 4, ty: derrick.ty });
    return field.entities.length > before;
  };
  assert.deepEqual([build(true), build(false)], [false, true]);
});

test('an order sent in parts works even if parts arrive in the wrong order, twice or not at all', () => {
  const squad = Array.from({ length: 4 }, () => make('TANK', 'player2'));
  const part = (batch: number, n: number, wx: number) =>
    send({ action: 'MOVE', unitIds: [squad[n].id], wx, wy: 1400, batch, part: n, of: 4 });
  const goals = () => squad.map(({ order }) => order?.pathGoalX);
  for (const n of [2, 0, 0, 3]) part(1, n, 1500);
  assert.deepEqual(goals(), [null, null, null, null]);
  part(1, 1, 1500);
  assert.deepEqual(goals(), [46, 47, 46, 47], 'all four must stand in one formation');

  for (const n of [0, 3]) part(2, n, 2500);
  wait(200);
  assert.deepEqual(goals(), [46, 47, 46, 47]);
  wait(100);
  assert.deepEqual(goals(), [77, 47, 46, 78]);
});

test('orders that come too fast wait their turn, and those beyond a limit are rejected', () => {
  const barracks = make('BARRACKS', 'player2');
  for (let i = 0; i < 1000; i++) {
    send({ action: 'CANCEL_TRAIN', buildingId: barracks.id, utype: 'MEDIC', idx: 0 });
    send({ action: 'BUILD', btype: 'WALL', tx: 1, ty: 1, cmdId: i });
  }
  const counts = () => ['refused', 'rejected'].map((what) => answers.filter((answer) => what in answer).length);
  assert.deepEqual(counts(), [150, 450]);
  wait(7000);
  assert.deepEqual(counts(), [550, 450]);
});

test('endless orders to a large army take little of the host’s time', () => {
  const unitIds = Array.from({ length: 400 }, () => make('TANK', 'player2', { x: 1000, y: 1000 }).id);
  // Processor time only: on a busy machine, other programs run in between.
  machine.now = () => {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  };
  const began = machine.now();
  for (let i = 0; i < 1000; i++) {
    send({ action: 'STOP', unitIds });
    // Every tank searches for its path at once.
    send({ action: 'WAYPOINT', wpType: 'move', unitIds, wx: 4000, wy: 900 + i });
  }
  assert.ok(machine.now() - began < 2000);
});

test('a unit that gets many orders at once follows the last one, however long the host takes for each', () => {
  const tank = make('TANK', 'player2', { x: 1000, y: 1000 });
  let now = machine.now();
  let isNext = true;
  machine.now = () => now;
  Object.defineProperty(tank, 'x', {
    get: () => {
      if (isNext) now += 100;
      isNext = false;
      return 1000;
    },
  });
  for (let i = 0; i < 10; i++) {
    isNext = true;
    send({ action: 'MOVE', unitIds: [tank.id], wx: 1600 + 32 * i, wy: 1000, cmdId: i });
  }
  now += 2000;
  wait(100);
  assert.equal(tank.order?.pathGoalX, 59);
  const settled = new Set(answers.flatMap(({ cmdId, waits }) => (waits ? [] : cmdId)));
  assert.equal(settled.size, 10);
});

// ---------------------------------------------------------------- beside orders

test('a guest can end only its own pause, and is told whether the match is paused', () => {
  const ask = (fromSide: string, paused: boolean) => {
    answers = [];
    send({ action: 'PAUSE_TOGGLE', paused, fromSide });
    wait(1000);
    return answers.find(({ type }) => type === 'PAUSE_SYNC')?.paused;
  };
  assert.deepEqual([ask('enemy', true), ask('player2', false), ask('enemy', false)], [true, true, false]);
  shared.mpPauseOwner = 'player';
  clock.gamePaused = true;
  assert.equal(ask('player2', false), true);
  shared.mpPauseOwner = 'player2';
  wait(1000);
  for (const paused of [false, true, false]) send({ action: 'PAUSE_TOGGLE', paused });
  wait(2000);
  assert.equal(clock.gamePaused, false, 'the last of several quick requests must count');
});

test('a guest that asks for the whole world gets it, even during a pause', () => {
  clock.gamePaused = true;
  const ask = () => {
    answers = [];
    send({ action: 'RESYNC_REQUEST' });
    return answers.map(({ type }) => type);
  };
  assert.deepEqual(ask().slice(0, 2), ['PAUSE_SYNC', 'frame']);
  wait(1500);
  assert.deepEqual(ask(), [], 'a second request within 2 s gets no answer');
});

test("guests can cheat only if the match allows it, and a co-pilot's oil cheat gives the oil to the partner", () => {
  const done: unknown[] = [];
  page.dbgApply = (cheat, side) => done.push([cheat, side]);
  page.dbgAnnounce = (seat, cheat) => done.push(`${seat}: ${cheat}`);
  const cheat = () => {
    done.length = 0;
    send({ action: 'DEBUG', cheat: 'oil', arg: 5000 });
    send({ action: 'DEBUG', cheat: 'reveal', arg: true });
    for (const [cheat, arg] of [
      ['oil', '5'],
      ['timeScale', 9],
      ['spawn', { type: 'TANK', x: -1, y: 9 }],
    ]) {
      send({ action: 'DEBUG', cheat, arg });
    }
    return done;
  };
  assert.deepEqual(cheat(), []);
  match.mpAllowCheats = true;
  assert.deepEqual(cheat(), [['oil', 'player2'], 'player2: oil', ['reveal', 'player2'], 'player2: reveal']);
  match.mpSharedControl = true;
  getSlot('player2')!.coOf = 'player';
  assert.deepEqual(cheat(), [['oil', 'player'], 'player2: oil', ['reveal', 'player2'], 'player2: reveal']);
});

test("a co-pilot can command the partner's side, and only the co-pilot is told the result", () => {
  const said: string[] = [];
  hooks.showNotification = (text) => said.push(text);
  match.mpSharedControl = true;
  getSlot('player2')!.coOf = 'player';
  const radar = make('RADAR', 'player');
  send({ action: 'SELL', buildingId: radar.id, cmdId });
  assert.ok(radar.dead);
  assert.deepEqual(said, []);
  assert.deepEqual([answers[0]?.forSide, answers[0]?.sold], ['player2', 150]);
  send({ action: 'OIL_TRANSFER', target: 'player', amount: 100, fromSide: 'enemy' });
  assert.deepEqual([said.length, answers.at(-1)?.to], [1, 'player2'], 'both partners are told of oil they receive');
});
