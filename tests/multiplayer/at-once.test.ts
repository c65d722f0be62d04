import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Order } from '../../src/match/order';
import type { Entity } from '../../src/match/world/entity';
import type { SeatKey } from '../../src/match/world/match-setup';
import { type Ends, joinEnds } from './ends';

const SIDE: SeatKey = 'player2';
const ROUND_TRIP_MS = 200;

let { host, guest, line, play } = {} as Ends;

/** A slow line, and a base that has everything. */
beforeEach(async () => {
  ({ host, guest, line, play } = await joinEnds());
  line.delayMs = ROUND_TRIP_MS / 2;
  for (const end of [host, guest]) for (let i = 0; i < 8; i++) end.make('POWER_PLANT', SIDE);
});

test('what came too fast, and waits for its turn at the host, shows all the while', () => {
  const radars = Array.from({ length: 14 }, () => [host, guest].map((end) => end.make('RADAR', SIDE)));
  play(1100);
  for (const [, own] of radars) guest.giveOrder({ action: 'UPGRADE', buildingId: own!.id });
  const paid = guest.getOil(SIDE);
  for (let ms = 0; ms < 2500; ms += 100) {
    play(100);
    assert.deepEqual([radars.filter(([, own]) => own!.upgrading).length, guest.getOil(SIDE)], [14, paid], `${ms} ms`);
  }
  assert.ok(radars.every(([radar]) => radar!.upgrading));
});

/** What is made, blown up or moved comes from the host. */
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

test('whatever a guest orders shows at once and stays, and so does what it has paid', () => {
  const trials = [host, guest].map((end) => end.trialsFor(SIDE));
  // Nobody falls before the end.
  for (const end of [host, guest]) for (const one of end.field.entities) one.hp = one.maxHp = 1e6;
  for (const action of Object.keys(trials[0]!) as (keyof (typeof trials)[0])[]) {
    const [, own] = [host, guest].map((end, i) => {
      const [who, , , , , prepare] = trials[i]![action];
      const made = end.make(who, SIDE);
      made.hp *= 0.7;
      prepare?.(made);
      return made;
    }) as [Entity, Entity];
    play(1100);
    const trial = trials[1]![action];
    const shown = () => JSON.stringify([trial[3](own), Math.round(guest.getOil(SIDE) / 50)]);
    const seen = [shown()];
    guest.giveOrder(guest.orderTo(own, action, trial));
    if (!LATER.has(action)) assert.notEqual(shown(), seen[0], action);
    for (let ms = 0; ms < 1100; ms += 10) {
      if (shown() !== seen.at(-1)) seen.push(shown());
      play(10);
    }
    assert.ok(seen.length <= 2, `${action}: ${seen.join(' ')}`);
  }
});

test('what the host refuses is taken back, with its reason', () => {
  const said: string[] = [];
  guest.hooks.showNotification = (text) => said.push(text);
  const [, own] = [host, guest].map((end) => end.make('RADAR', SIDE)) as [Entity, Entity];
  play(1100);
  // Its partner has spent the oil meanwhile.
  host.setOil(SIDE, 10);
  guest.giveOrder({ action: 'UPGRADE', buildingId: own.id });
  assert.ok(own.upgrading);
  play(ROUND_TRIP_MS + 100);
  assert.deepEqual([own.upgrading, guest.getOil(SIDE), said], [false, 10, ['Not enough oil to upgrade']]);
});

test('queued legs and the orders of parked jets show until the host has begun them', () => {
  const place = { x: 1500, y: 1500 };
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, place)) as [Entity, Entity];
  play(500);
  guest.selection.selectedIds.add(tank.id);
  const unitIds = [tank.id];
  guest.giveOrder({ action: 'MOVE', unitIds, wx: 1580, wy: 1500 });
  for (const wy of [1580, 1660]) guest.giveOrder({ action: 'WAYPOINT', wpType: 'move', unitIds, wx: 1580, wy });
  const left = [ownTank.waypoints?.length];
  for (let ms = 0; ms < 9000; ms += 100) {
    play(100);
    const legs = ownTank.waypoints?.length;
    if (legs !== left.at(-1)) left.push(legs);
    if (ms > 500 && ownTank.state === 'moving') assert.ok(ownTank.path.length > 0, `a way at ${ms} ms`);
  }
  assert.deepEqual(left, [2, 1, undefined]);
  assert.deepEqual([tank.state, ownTank.state, ownTank.path.length], ['idle', 'idle', 0]);
});

test('who patrols shows his way to one end, and then to the other', () => {
  const [tank, ownTank] = [host, guest].map((end) => end.make('TANK', SIDE, { x: 1500, y: 1500 })) as [Entity, Entity];
  play(500);
  guest.giveOrder({ action: 'PATROL_SET', unitIds: [tank.id], wx: 1628, wy: 1500 });
  const ends: number[] = [];
  for (let ms = 0; ms < 12_000; ms += 100) {
    play(100);
    // The picture of him glides after the host's.
    Object.assign(ownTank, { x: tank.x, y: tank.y });
    const end = ownTank.path.at(-1)?.x;
    if (end !== undefined && end !== ends.at(-1)) ends.push(end);
  }
  assert.deepEqual(ends.slice(0, 3), [1616, 1488, 1616]);
});
