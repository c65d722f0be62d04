import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Entity } from '../../src/match/world/entity';
import { type End, type Ends, joinEnds } from './ends';

let { host, guest, line, wait, play } = {} as Ends;

beforeEach(async () => {
  ({ host, guest, line, wait, play } = await joinEnds());
});

/** Makes the same unit or building on both machines. Returns the host's first, then the guest's. */
function make(...what: Parameters<End['make']>): [Entity, Entity] {
  return [host.make(...what), guest.make(...what)];
}

/** Gives the guest an army of tanks. */
function makeArmy(size: number): [Entity, Entity][] {
  return Array.from({ length: size }, (_, i) => {
    return make('TANK', 'player2', { x: 1000 + 30 * (i % 30), y: 1000 + 30 * Math.floor(i / 30) });
  });
}

test('even on a bad line, a guest sees its orders take effect at once, and the host carries out each exactly once', () => {
  const [barracks] = make('BARRACKS', 'player2');
  const [tank, ownTank] = make('TANK', 'player2');
  line.delayMs = 150;
  Object.assign(guest.view, { viewW: 800 });
  const marker = guest.spawnEffect('move_marker', 1500, 1400)!;
  guest.giveOrder({ action: 'MOVE', unitIds: [tank.id], wx: 1500, wy: 1400 });
  assert.deepEqual([ownTank.state, tank.state], ['moving', 'idle']);
  wait(150);
  assert.deepEqual([tank.state, marker.mpAck], ['moving', undefined]);
  wait(150);
  assert.notEqual(marker.mpAck, undefined, 'the marker shows that the host has the order');

  const purse = host.getOil('enemy');
  for (let second = 0; second < 12; second++) {
    guest.giveOrder({ action: 'TRAIN', buildingId: barracks.id, utype: 'MEDIC' });
    guest.giveOrder({ action: 'OIL_TRANSFER', target: 'enemy', amount: 100 });
    // After 200 ms the host has carried out the last two orders, but its answers are lost.
    if (second === 5) {
      wait(200);
      line.cut(2500);
    } else line.stall(500);
    wait(1000);
  }
  wait(3000);
  assert.equal(barracks.trainQueue.length, 12);
  assert.equal(host.getOil('enemy') - purse, 1200);
  assert.equal(guest.following.mpPendingAcks.size, 0);
});

test('orders that a guest gives while host or guest is disconnected are carried out afterwards, in the same order', () => {
  let said = '';
  guest.hooks.showNotification = (text) => {
    said += text;
  };
  const [tank] = make('TANK', 'player2', { x: 1000, y: 1000 });
  const go = (wx: number, wy: number) => guest.giveOrder({ action: 'MOVE', unitIds: [tank.id], wx, wy });
  for (const whose of [host, guest]) {
    play(1000);
    line.cut(4000, whose);
    // Neither machine has noticed the break yet.
    go(1000, 1400);
    play(3500);
    go(900, 900);
    play(500);
    // The relay announces the return before the first snapshot comes.
    const back = whose === guest ? { type: 'REJOINED_ROOM' } : { type: 'PLAYER_RECONNECTED', side: 'player' };
    guest.onMpMessage(back);
    go(1600, 1000);
    guest.giveOrder({ action: 'WAYPOINT', unitIds: [tank.id], wpType: 'move', wx: 1600, wy: 1300 });
    play(2000);
    const { pathGoalX, pathGoalY, waypoints } = tank.order!;
    assert.deepEqual([pathGoalX, pathGoalY, waypoints?.length], [50, 31, 1]);
    assert.equal(said.includes('your orders wait'), whose === guest);
    guest.giveOrder({ action: 'STOP', unitIds: [tank.id] });
  }
});

test('when a disconnected player is back, his stopped units move on, and no unit is trained twice', () => {
  const [tank] = make('TANK', 'player2', { x: 1000, y: 1000 });
  const [barracks] = make('BARRACKS', 'player2');
  line.delayMs = 100;
  guest.giveOrder({ action: 'MOVE', unitIds: [tank.id], wx: 1600, wy: 1000 });
  guest.giveOrder({ action: 'TRAIN', buildingId: barracks.id, utype: 'MEDIC' });
  wait(110);
  assert.equal(tank.state, 'moving');
  // The host's answers are lost.
  line.cut(20_000, guest);
  host.onMpMessage({ type: 'PLAYER_DISCONNECTED', side: 'player2' });
  assert.equal(tank.state, 'idle');
  wait(20_000);
  // With each new order, the host forgets orders that are too old to be repeated.
  host.onMpMessage({ type: 'CMD', action: 'STOP', unitIds: [], cmdId: 1, fromSide: 'enemy', fromPid: 2 });
  host.onMpMessage({ type: 'PLAYER_RECONNECTED', side: 'player2' });
  guest.onMpMessage({ type: 'REJOINED_ROOM' });
  wait(500);
  assert.deepEqual([tank.state, barracks.trainQueue.length], ['moving', 1]);
});

test('300 units attack together, and 900 take their places in one formation', () => {
  const [prey] = make('COMMAND_CENTER', 'enemy', { x: 1950, y: 1450 });
  const army = makeArmy(900);
  const unitIds = army.map(([unit]) => unit.id);
  guest.giveOrder({ action: 'ATTACK', unitIds: unitIds.slice(0, 300), targetId: prey.id });
  wait(20);
  assert.equal(line.orders, 1);
  assert.equal(army.filter(([unit]) => unit.targetId === prey.id).length, 300);

  guest.giveOrder({ action: 'MOVE', unitIds, wx: 2500, wy: 2500 });
  wait(20);
  assert.equal(line.orders, 4);
  const goalOf = ({ order }: Entity) => [order!.pathGoalX, order!.pathGoalY];
  for (const [unit, own] of army) assert.deepEqual(goalOf(unit), goalOf(own));
});

test('a burst of orders leaves at the pace that the relay allows, and none is repeated while it waits', () => {
  const [transport] = make('ACV', 'player2');
  for (let i = 0; i < 250; i++) guest.giveOrder({ action: 'THAWK_UNLOAD', hawkId: transport.id });
  const sent = [0, 1000, 2000, 2000].map((ms) => {
    wait(ms);
    return line.orders;
  });
  assert.deepEqual(sent, [50, 100, 200, 250]);
});

test('a pause waits for the walls ordered before it, and orders to units overtake both', () => {
  const [site] = make('RADAR', 'player2');
  const [tank] = make('TANK', 'player2');
  host.page.applyPause = () => {
    host.clock.gamePaused = true;
  };
  for (let i = 0; i < 80; i++) {
    const tile = { tx: site.tx + 3 + (i % 8), ty: site.ty + Math.floor(i / 8) };
    guest.giveOrder({ action: 'BUILD', btype: 'WALL', ...tile });
  }
  guest.mpSendCmd({ action: 'PAUSE_TOGGLE', paused: true });
  guest.giveOrder({ action: 'HOLD', unitIds: [tank.id] });
  wait(2000);
  assert.equal(host.clock.gamePaused, true);
  assert.equal(host.field.entities.filter(({ type }) => type === 'WALL').length, 80);
  assert.ok(tank.order!.holdPos);
});

test('a guest reads the same messages as in a single-player match, and equal ones only once in a burst', () => {
  const said: string[] = [];
  guest.hooks.showNotification = (text) => said.push(text);
  const [radar] = make('RADAR', 'player2');
  const [barracks] = make('BARRACKS', 'player2');
  const [lab] = make('TECH_CENTER', 'player2');
  const [transport] = make('ACV', 'player2');
  const [soldier] = make('INFANTRY', 'player2', { state: 'garrisoned' });
  transport.cargo!.push(soldier.id);
  guest.giveOrder({ action: 'THAWK_UNLOAD', hawkId: transport.id });
  guest.giveOrder({ action: 'SELL', buildingId: radar.id });
  wait(20);
  // The guest doesn't know yet that it has so little oil.
  host.setOil('player2', 37.9);
  guest.giveOrder({ action: 'RESEARCH', buildingId: lab.id, key: 'samRange' });
  for (let i = 0; i < 3; i++) guest.giveOrder({ action: 'OIL_TRANSFER', target: 'enemy', amount: 50 });
  wait(20);
  host.clock.gamePaused = true;
  for (let i = 0; i < 9; i++) guest.giveOrder({ action: 'TRAIN', buildingId: barracks.id, utype: 'MEDIC' });
  wait(5000);
  // This order is on its way when the match ends.
  guest.giveOrder({ action: 'SELL', buildingId: barracks.id });
  host.clock.gameOver = guest.clock.gameOver = true;
  wait(20);
  assert.deepEqual(said, [
    'Unloaded 1 unit',
    'Building sold (+⛽150)',
    'Not enough oil for Long Range SAM',
    'Only 37 oil was sent — the rest was already spent',
    'Oil transfer failed: not enough oil',
    'Game is paused — order not carried out',
  ]);
});
