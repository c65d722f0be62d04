import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Order } from '../../src/match/order';
import type { Building, Entity } from '../../src/match/world/entity';
import type { SeatKey } from '../../src/match/world/match-setup';
import { type Ends, joinEnds } from './ends';

const SIDE: SeatKey = 'player2';
const ROUND_TRIP_MS = 200;

let { host, guest, line, play, wait } = {} as Ends;

/** A slow line, and enough power for the guest's base. */
beforeEach(async () => {
  ({ host, guest, line, play, wait } = await joinEnds());
  line.delayMs = ROUND_TRIP_MS / 2;
  for (const end of [host, guest]) for (let i = 0; i < 8; i++) end.make('POWER_PLANT', SIDE);
});

test('a guest sees its orders begun and paid for while they still wait for the host', () => {
  const radars = Array.from({ length: 30 }, () => [host, guest].map((end) => end.make('RADAR', SIDE)));
  const { tx, ty } = radars[0][0];
  const [tank] = [host, guest].map((end) => end.make('TANK', SIDE)) as [Entity, Entity];
  play(1100);
  for (const [, own] of radars) guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  for (let i = 0; i < 200; i++) {
    const place = { tx: tx + 3 + (i % 6), ty: ty + Math.floor(i / 6) };
    assert.equal(guest.giveOrder({ action: 'BUILD', btype: 'WALL', ...place }).refusal, null, `wall ${i}`);
  }
  guest.giveOrder({ action: 'MOVE', unitIds: [tank.id], wx: 1500, wy: 1500 });
  play(ROUND_TRIP_MS);
  assert.equal(tank.state, 'moving', 'a move order doesn’t wait behind the orders for walls');
  const paid = guest.getOil(SIDE);
  for (let ms = 0; ms < 5000; ms += 100) {
    play(100);
    assert.deepEqual([radars.filter(([, own]) => own.upgrading).length, guest.getOil(SIDE)], [30, paid], `${ms} ms`);
  }
  assert.ok(radars.every(([radar]) => radar.upgrading));
  assert.equal(host.getOil(SIDE), paid);
});

test('what a guest buys isn’t lost when the host or the guest itself loses the connection', () => {
  const radars = Array.from({ length: 12 }, () => [host, guest].map((end) => end.make('RADAR', SIDE)));
  play(1100);
  const hostIs = (type: string) => guest.onMpMessage({ type, side: 'player' });
  line.cut(15_000, host);
  for (const [, own] of radars.slice(0, 6)) guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  hostIs('PLAYER_DISCONNECTED');
  for (const [, own] of radars.slice(6)) guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  wait(15_000);
  hostIs('PLAYER_RECONNECTED');
  play(1000);
  assert.equal(radars.filter(([radar]) => radar.upgrading).length, 10, 'the others wait for their turn');

  const guestIs = (type: string) => host.onMpMessage({ type, side: SIDE });
  line.cut(4000, guest);
  guestIs('PLAYER_DISCONNECTED');
  play(4000);
  guestIs('PLAYER_RECONNECTED');
  guest.onMpMessage({ type: 'REJOINED_ROOM' });
  play(1500);
  assert.equal(radars.filter(([radar]) => radar.upgrading).length, 12);
  assert.equal(guest.getOil(SIDE), host.getOil(SIDE));
});

/** Orders whose effect a guest sees only after the host's answer, since they create, destroy or move something. */
const LATER: ReadonlySet<Order['action']> = new Set([
  'SELF_DESTRUCT',
  'KILL_UNITS',
  'SELL',
  'EJECT',
  'THAWK_UNLOAD',
  'MISSILE',
  'SHADOW_DRONE',
  'TACTICAL',
]);

test('a guest sees each order and its price at once, and neither changes back later', () => {
  const trials = [host, guest].map((end) => end.trialsFor(SIDE));
  // So that no unit dies before the end.
  for (const end of [host, guest]) for (const one of end.field.entities) one.hp = one.maxHp = 1e6;
  for (const action of Object.keys(trials[0]) as (keyof (typeof trials)[0])[]) {
    const [, own] = [host, guest].map((end, i) => {
      const [who, , , , , prepare] = trials[i][action];
      const made = end.make(who, SIDE);
      made.hp *= 0.7;
      prepare?.(made);
      return made;
    }) as [Entity, Entity];
    play(1100);
    const trial = trials[1][action];
    const shown = () => JSON.stringify([trial[3](own), Math.round(guest.getOil(SIDE) / 50)]);
    const seen = [shown()];
    const made = () => [guest.field.nextEntityId, guest.field.missiles.length];
    const before = made();
    guest.giveOrder(guest.orderTo(own, action, trial));
    assert.deepEqual(made(), before, `${action}: the guest makes something that the host makes, too`);
    if (!LATER.has(action)) assert.notEqual(shown(), seen[0], action);
    for (let ms = 0; ms < 1100; ms += 10) {
      if (shown() !== seen.at(-1)) seen.push(shown());
      play(10);
    }
    assert.ok(seen.length <= 2, `${action}: ${seen.join(' ')}`);
  }
});

/** How a guest cancels each order: by giving it again with these fields changed. */
const BACK: { [Action in Order['action']]?: object } = {
  MOVE: { action: 'STOP' },
  HOLD: { action: 'STOP' },
  PATROL_SET: { action: 'STOP' },
  ATTACK: { action: 'STOP' },
  ATTACK_GROUND: { action: 'STOP' },
  GARRISON: { action: 'STOP' },
  SUB_DIVE: { dive: false },
  ZEUS_HOLD: { hold: false },
  SCUD_DEPLOY: { deploy: false },
  RADAR_DEPLOY: { deploy: false },
  TRAIN: { action: 'CANCEL_TRAIN', idx: 0 },
  REPAIR: { stop: true },
  SET_RALLY: { x: null, y: null, path: undefined },
  TL_AUTO: { on: true },
  SET_AIR_OP: { x: null, y: null },
};

test('a guest can cancel an order, and then guest and host show the same as before it', () => {
  const trials = [host, guest].map((end) => end.trialsFor(SIDE));
  const given = (Object.keys(BACK) as (keyof (typeof trials)[0])[]).map((action) => {
    const made = [host, guest].map((end, i) => {
      const [who, , , , , prepare] = trials[i][action];
      const one = end.make(who, SIDE);
      one.hp *= 0.7;
      prepare?.(one);
      return one;
    });
    return { action, made, order: guest.orderTo(made[1], action, trials[1][action]) };
  });
  const shown = () =>
    given.map(({ action, made }) => [action, ...made.map((one, i) => JSON.stringify(trials[i][action][3](one)))]);
  play(1100);
  const before = shown();
  for (const { order } of given) guest.giveOrder(order);
  play(1100);
  for (const [i, [action, ...seen]] of shown().entries()) {
    for (const end of [0, 1]) assert.notEqual(seen[end], before[i][end + 1], action);
  }
  for (const { action, order } of given) guest.giveOrder({ ...order, ...BACK[action] } as Order);
  play(6000);
  assert.deepEqual(shown(), before);
});

test('an order that the host refuses is undone, and the guest reads why', () => {
  const said: string[] = [];
  guest.hooks.showNotification = (text) => said.push(text);
  const [, own] = [host, guest].map((end) => end.make('RADAR', SIDE)) as [Entity, Entity];
  play(1100);
  // As if a partner had spent the oil meanwhile.
  host.setOil(SIDE, 10);
  guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  assert.ok(own.upgrading);
  play(ROUND_TRIP_MS + 100);
  assert.deepEqual([own.upgrading, guest.getOil(SIDE), said], [false, 10, ['Not enough oil to upgrade']]);
});

test('an order that is refused in a pause is undone during the pause, though no snapshot comes', () => {
  const [, own] = [host, guest].map((end) => end.make('RADAR', SIDE)) as [Entity, Entity];
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE)) as [Entity, Entity];
  const [guard, ownGuard] = [host, guest].map((end) => end.make('TANK', SIDE)) as [Entity, Entity];
  play(1100);
  const seen = () => [own.upgrading, ownTank.state, ownTank.path.length, ownGuard.order!.holdPos, guest.getOil(SIDE)];
  const before = seen();
  for (const end of [host, guest]) end.clock.gamePaused = true;
  guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  guest.giveOrder({ action: 'MOVE', unitIds: [tank.id], wx: 1500, wy: 1500 });
  guest.giveOrder({ action: 'HOLD', unitIds: [guard.id] });
  assert.notDeepEqual(seen(), before);
  wait(ROUND_TRIP_MS + 100);
  assert.deepEqual(seen(), before);
});

test('a guest sees queued waypoints until the host’s unit has begun them', () => {
  const place = { x: 1500, y: 1500 };
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, place)) as [Entity, Entity];
  play(500);
  guest.selection.selectedIds.add(tank.id);
  const unitIds = [tank.id];
  guest.giveOrder({ action: 'MOVE', unitIds, wx: 1580, wy: 1500 });
  for (const wy of [1580, 1660]) guest.giveOrder({ action: 'WAYPOINT', wpType: 'move', unitIds, wx: 1580, wy });
  const left = [ownTank.order!.waypoints?.length];
  for (let ms = 0; ms < 9000; ms += 100) {
    play(100);
    const legs = ownTank.order!.waypoints?.length;
    if (legs !== left.at(-1)) left.push(legs);
    if (ms > 500 && ownTank.state === 'moving') assert.ok(ownTank.path.length > 0, `no path at ${ms} ms`);
  }
  assert.deepEqual(left, [2, 1, undefined]);
  assert.deepEqual([tank.state, ownTank.state, ownTank.path.length], ['idle', 'idle', 0]);
});

test('a guest sees its order all the time, even if the snapshot with the result is lost', () => {
  const [barracks, own] = [host, guest].map((end) => end.make('BARRACKS', SIDE)) as [Building, Building];
  play(1100);
  guest.giveOrder({ action: 'TRAIN', buildingId: own.id, utype: 'MEDIC' });
  line.isCongested = true;
  for (let ms = 0; ms < 2000; ms += 50) {
    play(50);
    if (barracks.trainQueue.length > 0 && ms > 200) line.isCongested = false;
    assert.deepEqual(own.trainQueue, ['MEDIC'], `${ms} ms`);
  }
});

test('a waypoint that is queued for a tank that stands and fires isn’t lost', () => {
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, { x: 1500, y: 1500 })) as [Entity, Entity];
  const [prey] = [host, guest].map((end) => end.make('COMMAND_CENTER', 'enemy', { x: 1620, y: 1500 }));
  const unitIds = [tank.id];
  guest.giveOrder({ action: 'ATTACK', unitIds, targetId: prey.id });
  play(2000);
  guest.giveOrder({ action: 'WAYPOINT', wpType: 'move', unitIds, wx: 1500, wy: 1700 });
  play(ROUND_TRIP_MS + 1200);
  assert.deepEqual([tank.state, ownTank.order!.waypoints?.length], ['attacking', 1]);
});

test('a guest sees no path for a tank that stands and fires at its target', () => {
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, { x: 1500, y: 1500 })) as [Entity, Entity];
  const [prey] = [host, guest].map((end) => end.make('COMMAND_CENTER', 'enemy', { x: 1800, y: 1500 }));
  guest.giveOrder({ action: 'ATTACK', unitIds: [tank.id], targetId: prey.id });
  play(1000);
  assert.ok(ownTank.path.length > 0);
  play(5000);
  // The guest's tank follows the host's.
  Object.assign(ownTank, { x: tank.x, y: tank.y });
  play(1000);
  assert.deepEqual([ownTank.state, ownTank.targetId, ownTank.path.length], ['attacking', prey.id, 0]);
});

test('a guest sees a patrol’s path to one end, and then to the other', () => {
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, { x: 1500, y: 1500 })) as [Entity, Entity];
  play(500);
  guest.giveOrder({ action: 'PATROL_SET', unitIds: [tank.id], wx: 1628, wy: 1500 });
  const ends: number[] = [];
  for (let ms = 0; ms < 12_000; ms += 100) {
    play(100);
    // The guest's tank follows the host's.
    Object.assign(ownTank, { x: tank.x, y: tank.y });
    const end = ownTank.path.at(-1)?.x;
    if (end !== undefined && end !== ends.at(-1)) ends.push(end);
  }
  assert.deepEqual(ends.slice(0, 3), [1616, 1488, 1616]);
});

test('an unloaded soldier holds no position, and another transport can fetch it', () => {
  const makeBoth = (type: 'ACV' | 'INFANTRY', y: number) =>
    [host, guest].map((end) => end.make(type, SIDE, { x: 1500, y })) as [Entity, Entity];
  const [[first], [soldier, ownSoldier], [second], [comrade]] = [
    makeBoth('ACV', 1500),
    makeBoth('INFANTRY', 1560),
    makeBoth('ACV', 1640),
    makeBoth('INFANTRY', 1580),
  ];
  const fetch = (hawkId: number, ...unitIds: number[]) => {
    guest.giveOrder({ action: 'THAWK_LOAD', hawkId, unitIds, loadType: 'infantry' });
    play(4000);
  };
  play(500);
  fetch(first.id, soldier.id);
  assert.deepEqual(first.cargo, [soldier.id]);
  guest.giveOrder({ action: 'THAWK_UNLOAD', hawkId: first.id });
  play(1000);
  assert.deepEqual([soldier.state, ownSoldier.state, ownSoldier.order!.holdPos], ['idle', 'idle', null]);
  fetch(second.id, soldier.id, comrade.id);
  assert.equal(second.cargo!.length, 2);
});

test('a soldier that waits for a transport stops holding its position when the transport is sent elsewhere', () => {
  const makeBoth = (type: 'ACV' | 'INFANTRY', x: number) =>
    [host, guest].map((end) => end.make(type, SIDE, { x, y: 1500 })) as [Entity, Entity];
  const [[acv], soldiers] = [makeBoth('ACV', 1500), makeBoth('INFANTRY', 2500)];
  const isHolding = () => soldiers.map(({ order }) => order!.holdPos !== null);
  play(500);
  guest.giveOrder({ action: 'THAWK_LOAD', hawkId: acv.id, unitIds: [soldiers[0].id], loadType: 'infantry' });
  play(1000);
  assert.deepEqual(isHolding(), [true, true]);
  guest.giveOrder({ action: 'MOVE', unitIds: [acv.id], wx: 1500, wy: 2500 });
  play(1500);
  assert.deepEqual(isHolding(), [false, false]);
});

test('host and guest end the match at the same game time', () => {
  play(1000);
  host.clock.gameTime = 10.9998;
  host.announceResult(null);
  wait(ROUND_TRIP_MS);
  assert.equal(guest.clock.gameTime, host.clock.gameTime);
});
