import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carrierDock, carrierFreeSlot } from '../../src/match/air/bases';
import { type Aircraft, type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { match, pointer, selection } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { following } from '../../src/multiplayer/net';
import { hand } from '../../src/page/input/armed';
import { arm, pressArmed } from '../../src/page/input/arming';
import { newMission, pickAllReady } from '../../src/page/input/mission-planner';
import { giveOrderByKey } from '../../src/page/input/order-keys';
import { idsOf } from '../../src/page/input/selected';
import { selectionChanged } from '../../src/page/input/selection';
import { issueCarrierStrikeCommand, strikeSpread, strikeSpreadWheel } from '../../src/page/input/strike-clicks';
import { emptyWorld } from '../world/fixture';
import { keyDown } from './keys';

let toasts: string[] = [];

beforeEach(() => {
  emptyWorld();
  toasts = [];
  hooks.showNotification = (text) => toasts.push(text);
});

function airfield(tx = 40): Building {
  const field = makeBuilding('AIRFIELD', tx, 40, 'player');
  field.powered = true;
  return field;
}

function park(base: Building | Unit, ...types: UnitType[]): Aircraft[] {
  return types.map((type) => {
    const a = makeUnit(type, base.x, base.y, 'player') as Aircraft;
    a.homeBaseId = base.id;
    carrierDock(a, base, carrierFreeSlot(base));
    return a;
  });
}

const press = (key: string) => giveOrderByKey(keyDown(key));
const click = (x: number, y: number) => pressArmed({ x, y }, false);
const route = () => (hand.armed?.kind === 'mission' ? hand.armed.waypoints : null);

test('a route has at most eight waypoints, and F sends only picked aircraft that are ready', () => {
  const base = airfield();
  const [ready, thirsty, resting] = park(base, 'FIGHTER', 'FIGHTER', 'RAPIER') as [Aircraft, Aircraft, Aircraft];
  thirsty.flight.fuel = 10;
  selection.selectedIds = new Set([base.id]);
  assert.equal(press('f'), false, 'no aircraft is picked');

  selection.airPick.set(base.id, new Set([ready.id, thirsty.id]));
  assert.ok(press('f'));
  click(-50, 9000);
  for (let i = 1; i < 9; i++) click(100 * i, 200);
  assert.equal(route()?.length, 8);
  assert.deepEqual(route()?.[0], { x: 0, y: 5120 });

  press('p');
  press('f');
  const order = ready.flight.pendingOrder;
  assert.ok(order?.kind === 'mission' && order.patrol && order.wps.length === 8);
  assert.deepEqual(base.deck!.launchQueue, [ready.id]);
  assert.equal(resting.flight.pendingOrder, null);
  assert.equal(hand.armed, null);
  assert.equal(selection.airPick.get(base.id)!.size, 0);
});

test('a launch without any ready aircraft says so and keeps the route', () => {
  const base = airfield();
  const [jet] = park(base, 'FIGHTER') as [Aircraft];
  selection.selectedIds = new Set([base.id]);
  selection.airPick.set(base.id, new Set([jet.id]));
  arm(newMission(base.id));
  click(500, 500);
  jet.ammo = 0;
  press('f');
  assert.deepEqual(toasts, ['No picked aircraft are ready']);
  assert.equal(route()?.length, 1);
});

test('one click sets the Air Operation of all selected airfields, and names the aircraft that stay home', () => {
  const [a, b, c] = [airfield(10), airfield(30), airfield(50)] as [Building, Building, Building];
  park(a, 'BOMBER');
  const [heavy] = park(b, 'FIGHTER') as [Aircraft];
  selection.selectedIds = new Set([a.id, b.id, c.id]);
  arm({ kind: 'airOperation', baseId: a.id, baseIds: [a.id, b.id, c.id] });
  selection.selectedIds.delete(c.id);
  selectionChanged();
  click(2000, 1500);
  assert.deepEqual([a.deck!.airOp, b.deck!.airOp, c.deck!.airOp], [{ x: 2000, y: 1500 }, { x: 2000, y: 1500 }, null]);
  assert.deepEqual(toasts, ['Air Operation set for 2 bases: ready jets fly out and hold there']);
  assert.equal(hand.armed, null);

  toasts = [];
  heavy.x = b.x = -40_000;
  arm({ kind: 'airOperation', baseId: b.id, baseIds: [b.id] });
  click(2000, 1500);
  assert.deepEqual(toasts[1], 'Out of fuel reach for the F-6 Multi: it stays home');
});

test('an Air Operation keeps the picks, which stay home, but not when all aircraft are picked', () => {
  const base = airfield();
  const [resting, other] = park(base, 'FIGHTER', 'RAPIER') as [Aircraft, Aircraft];
  selection.selectedIds = new Set([base.id]);
  const keptOf = (pick: () => void) => {
    pick();
    arm({ kind: 'airOperation', baseId: base.id, baseIds: [base.id] });
    other.ammo = other.def.maxAmmo!;
    click(2000, 1500);
    return [...selection.airPick.get(base.id)!];
  };
  const pickByHand = (...picks: Aircraft[]) => selection.airPick.set(base.id, new Set(idsOf(picks)));
  assert.deepEqual(
    keptOf(() => pickByHand(resting)),
    [resting.id],
  );
  assert.deepEqual(
    keptOf(() => pickByHand(resting, other)),
    [],
  );

  other.ammo = 0;
  assert.deepEqual(
    keptOf(() => pickAllReady(base)),
    [],
    'though another one is ready at the click',
  );
  other.state = 'idle';
  assert.deepEqual(
    keptOf(() => pickByHand(resting)),
    [resting.id],
    'though the others are already out',
  );
});

test('a guest’s Air Operation also replaces picks that only the host has', (t) => {
  const base = airfield();
  Object.assign(match, { isMultiplayer: true, isHost: false });
  t.after(() => Object.assign(match, { isMultiplayer: false, isHost: true }));
  selection.selectedIds = new Set([base.id]);
  arm({ kind: 'airOperation', baseId: base.id, baseIds: [base.id] });
  click(2000, 1500);
  const sent = [...following.mpOrders.values()].map(({ message }) => message.action);
  assert.deepEqual(sent, ['SET_AIR_OP', 'AIR_PICK']);
});

test('STRIKE AT sends the whole air wing except aircraft without ammunition', () => {
  const carrier = makeUnit('AIRCRAFT_CARRIER', 2000, 2000, 'player');
  const [fit, , empty] = park(carrier, 'FIGHTER', 'RAPIER', 'FIGHTER') as [Aircraft, Aircraft, Aircraft];
  empty.ammo = 0;
  selection.selectedIds = new Set([carrier.id]);
  assert.ok(issueCarrierStrikeCommand(2600, 2000));
  assert.deepEqual(toasts, ['Air wing: strike (2 aircraft, 1 stay aboard)']);
  assert.equal(fit.order.playerOrder, false, 'it fights what it meets');
  assert.equal(empty.flight.pendingOrder, null);
  assert.deepEqual([carrier.path.length, carrier.deck!.launchQueue.length], [0, 2]);
});

test('Ctrl and the wheel set the distance between a group’s bombs, but do nothing for a single bomber', () => {
  const bombers = park(airfield(), 'B2', 'B2') as [Aircraft, Aircraft];
  arm({ kind: 'salvo', shooterIds: bombers.map(({ id }) => id) });
  const wheel = (deltaY: number) =>
    strikeSpreadWheel({ ctrlKey: true, deltaY, deltaMode: 0, timeStamp: 0 } as WheelEvent);
  assert.equal(wheel(100), false, 'a pinch on a trackpad zooms');
  pointer.strikeCtrlHeld = true;
  assert.ok(wheel(100));
  assert.equal(strikeSpread.now.toFixed(1), '1.1');
  for (let i = 0; i < 30; i++) wheel(-100);
  assert.equal(strikeSpread.now, 0);
  bombers[0].ammo = 0;
  assert.equal(wheel(100), false);
  pointer.strikeCtrlHeld = false;
});
