import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { processPathQueue } from '../../src/match/movement/path/queue';
import { updateUnits } from '../../src/match/movement/unit-tick';
import { carryOut } from '../../src/match/order';
import { issueAttack } from '../../src/match/orders/attacks';
import { cargoTypeOf, sendToFetch } from '../../src/match/orders/boarding';
import { issueMoveFormation, queueWaypoint, setPatrol } from '../../src/match/orders/formations';
import { haltUnit, issueMove } from '../../src/match/orders/moves';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { buildSpatialGrid } from '../../src/match/world/grids';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { UnitOrder } from '../../src/match/world/records/unit-order';
import { clock, field, ground } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

const DT = 1 / 60;

beforeEach(() => emptyWorld());

function run(seconds: number, done: () => boolean = () => false): void {
  for (let t = 0; t < seconds && !done(); t += DT) {
    clock.gameTime += DT;
    buildSpatialGrid(field.entities);
    processPathQueue();
    updateUnits(DT);
  }
}

/** Everything from column `tx` on is sea. */
function seaFrom(tx: number): void {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W >= tx ? T_WATER : 0));
}

const group = (count: number, type: UnitType, tx: number): Unit[] =>
  Array.from({ length: count }, (_, i) => makeUnit(type, (tx + 0.5) * TILE, (10.5 + (i % 100)) * TILE, 'player'));

test('a soldier gets into a bunker from every tile beside it', () => {
  const bunker = makeBuilding('BUNKER', 20, 20, 'player');
  bunker.constructing = false;
  for (let i = 0; i < 16; i++) {
    const [tx, ty] = [19 + (i % 4), 19 + Math.floor(i / 4)];
    if (tx > 19 && tx < 22 && ty > 19 && ty < 22) continue;
    const soldier = makeUnit('INFANTRY', (tx + 0.5) * TILE, (ty + 0.5) * TILE, 'player');
    soldier.order.garrisonTarget = bunker.id;
    issueMove(soldier, bunker.x, bunker.y);
    run(5, () => soldier.state === 'garrisoned');
    assert.equal(soldier.state, 'garrisoned', `from tile ${tx}, ${ty}`);
    soldier.dead = true;
    bunker.garrisoned!.length = 0;
  }
});

test('two landing craft take twenty soldiers who stand all along the shore', () => {
  seaFrom(30);
  const soldiers = group(20, 'INFANTRY', 27);
  const craft = [makeUnit('ACV', 33 * TILE, 12 * TILE, 'player'), makeUnit('ACV', 33 * TILE, 28 * TILE, 'player')];
  for (const acv of craft) assert.equal(sendToFetch(acv, soldiers, 'infantry').length, 10);
  run(40, () => soldiers.every(({ state }) => state === 'garrisoned'));
  assert.deepEqual(
    craft.map(({ cargo }) => cargo?.length),
    [10, 10],
  );
  for (const {
    order: { garrisonTarget },
  } of soldiers)
    assert.equal(garrisonTarget, null, 'a soldier who gets out must not go back in');
});

test('a transport loads all units that it came for, even if it stops far from some and in the way of others', () => {
  const crowd = (type: UnitType, count: number, gap: number) =>
    Array.from({ length: count }, (_, i) =>
      makeUnit(type, 1311 + (i % 6) * gap, 1281 + Math.floor(i / 6) * gap, 'player'),
    );
  const loads = [() => crowd('INFANTRY', 2, 93), () => crowd('ARTILLERY', 30, 30).filter((_, i) => i % 5 === 0)];
  for (const makeLoad of loads) {
    emptyWorld();
    const load = makeLoad();
    run(2);
    const craft = makeUnit('ACV', 800, 1281, 'player');
    const fetched = sendToFetch(craft, load, cargoTypeOf(load[0])!);
    run(20, () => craft.cargo!.length === fetched.length);
    assert.equal(craft.cargo!.length, fetched.length, load[0].type);
  }
});

test('a transport flies to its next waypoint only when no unit is still on its way to board', () => {
  const [hawk] = group(1, 'THUNDERHAWK', 10);
  const [near, far, fallen] = [12, 26, 40].map((tx) => group(1, 'INFANTRY', tx)[0]);
  sendToFetch(hawk, [near, far, fallen], 'infantry');
  queueWaypoint(hawk, { type: 'move', x: 60 * TILE, y: hawk.y });
  run(10);
  fallen.dead = true;
  run(40);
  assert.deepEqual(hawk.cargo, [near.id, far.id]);
  assert.ok(hawk.x > 58 * TILE, `${hawk.x / TILE}`);
});

test('a transport that is called away before its soldiers have come does not wait for them elsewhere', () => {
  const hawk = makeUnit('THUNDERHAWK', 30 * TILE, 10 * TILE, 'player');
  const [near, far] = [12, 60].map((ty) => makeUnit('INFANTRY', 30 * TILE, ty * TILE, 'player'));
  sendToFetch(hawk, [near, far], 'infantry');
  run(0.5);
  issueMoveFormation([hawk], 40 * TILE, 10 * TILE, true);
  queueWaypoint(hawk, { type: 'move', x: 60 * TILE, y: 10 * TILE });
  run(16);
  assert.ok(far.state === 'moving' && hawk.x > 58 * TILE, `${far.state} ${hawk.x / TILE}`);
});

test('a transport leaves a tank behind that has no way to where it lands', () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (Math.floor((i % ground.MAP_W) / 5) === 6 ? T_WATER : 0));
  const [craft] = group(1, 'ACV', 20);
  const [near, beyond, far] = [24, 40, 10].map((tx) => group(1, 'TANK', tx)[0]);
  assert.deepEqual(sendToFetch(craft, [near, beyond, far], 'vehicle'), [near, far]);
  assert.equal(beyond.order.garrisonTarget, null);
});

test('the next transport also takes a soldier who was running to one that has been sunk', () => {
  const [sunk, next] = group(2, 'ACV', 10);
  const soldiers = [12, 13, 24].map((tx) => group(1, 'INFANTRY', tx)[0]);
  sendToFetch(sunk, soldiers.slice(1), 'infantry');
  run(1);
  sunk.dead = true;
  assert.equal(sendToFetch(next, soldiers, 'infantry').length, 3);
});

test('a soldier who waits for a transport still obeys orders, and stops waiting if the transport won’t come', () => {
  const fates: Record<string, { befalls: (craft: Unit, first: Unit) => void; waits: boolean }> = {
    'the first is sent on': { befalls: (_, first) => issueMoveFormation([first], first.x, 12 * TILE), waits: true },
    'the first is to hold': { befalls: (_, first) => haltUnit(first, true), waits: true },
    'the craft is lost': { befalls: (craft) => (craft.dead = true), waits: false },
    'the craft is stopped': { befalls: (craft) => haltUnit(craft, false), waits: false },
    'the craft is sent elsewhere': { befalls: (craft) => issueMoveFormation([craft], 50 * TILE, 0), waits: false },
  };
  for (const [fate, { befalls, waits }] of Object.entries(fates)) {
    emptyWorld();
    seaFrom(30);
    const [first, second] = group(2, 'INFANTRY', 28);
    const craft = makeUnit('ACV', 38 * TILE, first.y, 'player');
    sendToFetch(craft, [first, second], 'infantry');
    queueWaypoint(second, { type: 'move', x: 22 * TILE, y: second.y });
    run(1);
    befalls(craft, first);
    run(12);
    assert.notEqual(first.state, 'garrisoned', fate);
    assert.equal(second.state, waits ? 'garrisoned' : 'idle', fate);
    assert.equal(second.order.holdPos, null, fate);
    assert.equal(second.x < 24 * TILE, !waits, 'without a transport, he goes on to his next waypoint');
  }
});

test('a unit visits waypoints queued with Shift in their order, and STOP cancels them all', () => {
  const scout = makeUnit('SCOUT', 1000, 1000, 'player');
  const corners = [
    [1200, 1000],
    [1200, 1200],
    [1000, 1200],
  ] as const;
  for (const [x, y] of corners) queueWaypoint(scout, { type: 'move', x, y });
  assert.equal(scout.order.waypoints?.length, 2, 'the unit sets off to the first waypoint at once');
  assert.ok(scout.pathPending, 'its path search waits its turn, since hundreds of units may set off with one click');
  for (const [x, y] of corners) {
    const isThere = () => Math.hypot(scout.x - x, scout.y - y) < 1.5 * TILE;
    run(15, isThere);
    assert.ok(isThere(), `it must reach ${x}, ${y}`);
  }

  for (const [x, y] of corners) queueWaypoint(scout, { type: 'move', x, y });
  run(1);
  haltUnit(scout, false);
  const { x, y } = scout;
  run(2);
  assert.equal(scout.state, 'idle');
  assert.ok(Math.hypot(scout.x - x, scout.y - y) < 1.5 * TILE, 'it rolls to a stop');
});

test('twenty tanks go round two corners in less than twice the time that two tanks need', () => {
  const seconds = [2, 20].map((count) => {
    emptyWorld();
    // Tanks with successive ids stand far from each other, as after a battle.
    const tanks = Array.from({ length: count }, (_, i) =>
      makeUnit('TANK', 1000 + ((i * 7) % 5) * 45, 1000 + ((i * 3) % 4) * 45, 'player'),
    );
    const unitIds = tanks.map(({ id }) => id);
    for (const [wx, wy] of [
      [1500, 1000],
      [1500, 1500],
      [1000, 1500],
    ] as const) {
      carryOut({ action: 'WAYPOINT', wpType: 'move', unitIds, wx, wy }, 'player');
    }
    const startedAt = clock.gameTime;
    run(200, () => clock.gameTime > startedAt + 1 && tanks.every((tank) => tank.state === 'idle'));
    for (const { x, y } of tanks) assert.ok(Math.hypot(x - 1000, y - 1500) < 7 * TILE, `${x} ${y}`);
    return clock.gameTime - startedAt;
  });
  assert.ok(seconds[1] < 2 * seconds[0], `${seconds}`);
});

test('a tank makes its way past those beside it to a free place behind them', () => {
  const [tank, ...neighbours] = [0, 1, 1, 1].map((column, i) =>
    makeUnit('TANK', 1000 + 32 * column, 1000 + 32 * column * (i - 2), 'player'),
  );
  issueMove(tank, 1140, 1000);
  run(20, () => tank.state === 'idle');
  for (const { x } of neighbours) assert.ok(tank.x > x + 32, `${tank.x} ${x}`);
});

test('a path from the queue is used only for the order that asked for it', () => {
  const [stopped, dugIn, stranded] = group(3, 'TANK', 20);
  for (const unit of [stopped, dugIn]) issueMove(unit, 2000, 2000, true);
  haltUnit(stopped, true);
  const post = { x: stopped.x, y: stopped.y };
  dugIn.state = 'idle';

  // `stranded` can't chase a ship across the sea, so it goes back to the move that the fight interrupted.
  seaFrom(100);
  const ship = makeUnit('DESTROYER', 150 * TILE, 2000, 'enemy');
  issueAttack(stranded, ship.id, true);
  stranded.interrupted = Object.assign(new UnitOrder(), { pathGoalX: 30, pathGoalY: 40 });
  run(0.1);
  assert.deepEqual([stopped.path.length, dugIn.path.length], [0, 0]);
  assert.deepEqual(stopped.order.holdPos, post);
  assert.deepEqual([stranded.state, stranded.targetId, stranded.giveUpId], ['moving', null, ship.id]);
  assert.deepEqual([stranded.order.pathGoalX, stranded.order.pathGoalY], [30, 40]);
});

test('tanks and ships of one group form up separately, and forget the units that they were to pick up', () => {
  seaFrom(80);
  const tanks = group(5, 'TANK', 20);
  const ships = group(2, 'DESTROYER', 120);
  const mixed = [tanks[0], ships[0], ...tanks.slice(1), ships[1]];
  for (const unit of mixed) unit.order.loadTargets = [1];
  issueMoveFormation(mixed, 80 * TILE, 50 * TILE, true);
  const slots = (units: Unit[]) => units.map((unit) => [unit.order.pathGoalX, unit.order.pathGoalY]);
  assert.deepEqual(slots(tanks), [
    [78, 49],
    [80, 49],
    [81, 49],
    [78, 50],
    [80, 50],
  ]);
  assert.deepEqual(slots(ships), [
    [79, 50],
    [80, 50],
  ]);
  assert.ok(mixed.every((unit) => unit.order.playerOrder && unit.order.loadTargets === null));
});

test('when 300 tanks are sent off, the first one starts at once and the last one within half a second', () => {
  const tanks = group(300, 'TANK', 20);
  const heading = tanks[0].facingAngle;
  issueMoveFormation(tanks, 60 * TILE, 60 * TILE, true);
  run(DT);
  assert.notEqual(tanks[0].facingAngle, heading);
  assert.ok(tanks[299].pathPending, 'the others wait for their turn');
  run(0.5, () => tanks.every((tank) => tank.path.length > 0));
  assert.equal(tanks.filter((tank) => tank.path.length === 0).length, 0);
});

test('an aircraft that is sent or patrols beyond the edge of the map stays just inside it', () => {
  const gunship = makeUnit('GUNSHIP', 3, 500, 'player');
  issueMove(gunship, 9000, -50);
  assert.deepEqual(gunship.path, [{ x: ground.WORLD_W - 8, y: 8 }]);
  setPatrol(gunship, 9000, 500);
  assert.deepEqual(
    [gunship.order.patrolA?.x, gunship.order.patrolB?.x, gunship.path.length],
    [8, ground.WORLD_W - 8, 0],
  );
});
