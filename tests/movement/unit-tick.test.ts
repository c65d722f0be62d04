import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { cancelQueuedPath, processPathQueue } from '../../src/match/movement/path/queue';
import { radFleePoint } from '../../src/match/movement/radiation-flee';
import { updateUnits } from '../../src/match/movement/unit-tick';
import { type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { buildSpatialGrid } from '../../src/match/world/grids';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import type { RadiationCloud } from '../../src/match/world/records/strikes';
import { clock, field, frame, ground, match } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

const DT = 1 / 60;

beforeEach(() => {
  emptyWorld();
  clock.gameTime = 10;
});

/** Steps the units until `done`, for at most `seconds`. */
function run(seconds: number, done: () => boolean = () => false): void {
  for (let t = 0; t < seconds && !done(); t += DT) {
    clock.gameTime += DT;
    refillFrameLists(DT);
    buildSpatialGrid(frame.frameAlive);
    processPathQueue();
    updateUnits(DT);
  }
}

function send(unit: Unit, ...points: [number, number][]): void {
  unit.state = 'moving';
  unit.path = points.map(([x, y]) => ({ x, y }));
  unit.pathIdx = 0;
}

/** Floods columns of the map. The tiles go into a new array, so that the game notices the change. */
function water(tx0: number, tx1: number): void {
  ground.tileMap = ground.tileMap!.map((kind, i) => {
    const tx = i % ground.MAP_W;
    return tx >= tx0 && tx <= tx1 ? T_WATER : kind;
  });
}

const near = (a: number, b: number, slack = 1e-6) => assert.ok(Math.abs(a - b) <= slack, `${a} is not ${b}`);

test('a tank slows down while it turns and before its goal, and tanks and soldiers stop near their goals', () => {
  const tank = makeUnit('TANK', 1000, 1000, 'player');
  for (const [distance, step] of [
    [100, 40 / 60 / 2],
    [30, 40 / 60 / 4],
  ] as const) {
    Object.assign(tank, { x: 1000, y: 1000, facingAngle: Math.PI / 3 });
    send(tank, [1000 + distance, 1000]);
    updateUnits(DT);
    near(Math.hypot(tank.vx, tank.vy), step);
    near(tank.facingAngle, Math.PI / 3 - 1.6 / 60);
  }

  const soldier = makeUnit('INFANTRY', 1000, 1400, 'player');
  send(tank, [700, 1000]);
  send(soldier, [700, 1400]);
  run(20, () => tank.state === 'idle' && soldier.state === 'idle');
  run(3);
  near(Math.hypot(tank.x - 700, tank.y - 1000), 20, 8);
  near(Math.hypot(soldier.x - 700, soldier.y - 1400), 10, 4);
  assert.deepEqual([tank.vx, tank.vy, soldier.vx, soldier.vy], [0, 0, 0, 0]);
});

test('a unit pushed past a waypoint goes on to the next one, but never through water', () => {
  const scout = makeUnit('SCOUT', 1050, 1030, 'player');
  for (const carriedTo of [1050, 1200]) {
    scout.x = carriedTo;
    send(scout, [1000, 1000], [1400, 1000]);
    run(0.1);
    assert.equal(scout.pathIdx, 1);
  }
  scout.x = 1050;
  water(36, 38);
  send(scout, [1000, 1000], [1400, 1000]);
  run(0.1);
  assert.equal(scout.pathIdx, 0);
});

test('a tank turns back at both ends of its patrol, whatever the direction of the patrol', () => {
  for (const [x, y] of [
    [1300, 1000],
    [700, 1000],
    [1000, 1300],
    [1000, 700],
    // The tank stops at the shore, short of this point.
    [1390, 1000],
  ] as const) {
    if (x === 1390) water(36, 50);
    const tank = makeUnit('TANK', 1000, 1000, 'player');
    give(tank, { state: 'patrol', patrolA: { x: 1000, y: 1000 }, patrolB: { x, y }, patrolDir: 1 });
    run(20, () => tank.order.patrolDir === -1);
    assert.equal(tank.order.patrolDir, -1, `to ${x}, ${y}`);
    run(20, () => tank.order.patrolDir === 1);
    assert.equal(tank.order.patrolDir, 1, `back from ${x}, ${y}`);
    tank.dead = true;
  }
});

test('a patrol goes to and fro, and ends when no way leads to its far end', () => {
  const tank = makeUnit('SCOUT', 1000, 1000, 'player');
  const order = (bx: number) =>
    give(tank, { state: 'patrol', patrolA: { x: 1000, y: 1000 }, patrolB: { x: bx, y: 1000 }, patrolDir: 1 });
  order(1300);
  run(20, () => tank.order.patrolDir === -1);
  // A vehicle comes to rest 28 px short of a point.
  assert.ok(tank.x > 1265, `${tank.x}`);
  run(20, () => tank.order.patrolDir === 1);
  assert.ok(tank.x < 1040 && tank.state === 'patrol', `${tank.x}`);

  water(50, 60);
  cancelQueuedPath(tank);
  Object.assign(tank, { x: 1000, y: 1000, path: [], pathIdx: 0 });
  order(3000);
  run(2);
  assert.equal(tank.state, 'idle');
});

test('a target out of reach is chased, and given up when no way leads there', () => {
  const hunter = makeUnit('TANK', 1000, 1000, 'player');
  const prey = makeUnit('TANK', 1600, 1000, 'enemy');
  Object.assign(hunter, { state: 'attacking', targetId: prey.id });
  run(30, () => hunter.x > 1350);
  run(5);
  assert.equal(hunter.path.length, 0);
  assert.ok(Math.hypot(hunter.x - prey.x, hunter.y - prey.y) <= hunter.range);

  water(60, 90);
  prey.x = 100 * TILE;
  Object.assign(hunter, { state: 'patrol', targetId: prey.id, path: [], pathIdx: 0 });
  run(60, () => hunter.targetId === null);
  assert.deepEqual([hunter.targetId, hunter.giveUpId, hunter.state], [null, prey.id, 'patrol']);
  near(hunter.giveUpUntil, clock.gameTime + 5);
});

test('a tank drives up to a closed ring of walls and gives up the target inside', () => {
  const prey = makeUnit('TANK', 80.5 * TILE, 80.5 * TILE, 'enemy');
  for (let i = -8; i <= 8; i++) {
    for (const [tx, ty] of [
      [80 + i, 72],
      [80 + i, 88],
      [72, 80 + i],
      [88, 80 + i],
    ] as const) {
      ground.buildingGrid![ty * ground.MAP_W + tx] = 1;
    }
  }
  const hunter = makeUnit('TANK', 62.5 * TILE, 80.5 * TILE, 'player');
  Object.assign(hunter, { state: 'attacking', targetId: prey.id });
  run(40, () => hunter.targetId === null);
  assert.equal(hunter.giveUpId, prey.id);
  near(hunter.x / TILE, 71, 2);
});

test('a tank drives to the shore to reach a ship, and gives up if the ship is still out of range', () => {
  water(40, 80);
  for (const [tilesOff, isReached] of [
    [2, true],
    [4, false],
  ] as const) {
    const tank = makeUnit('TANK', 30 * TILE, 30.5 * TILE, 'player');
    const ship = makeUnit('PT_BOAT', (40 + tilesOff) * TILE, 30.5 * TILE, 'enemy');
    Object.assign(tank, { state: 'attacking', targetId: ship.id });
    run(30, () => tank.targetId === null);
    assert.deepEqual([tank.targetId, tank.state], isReached ? [ship.id, 'attacking'] : [null, 'idle']);
    assert.equal(Math.hypot(tank.x - ship.x, tank.y - ship.y) <= tank.range, isReached);
    assert.ok(tank.x < 40 * TILE);
  }
});

test('a unit that holds its position drops a target that leaves, and comes back when it is pushed away', () => {
  const guard = makeUnit('TANK', 1000, 1000, 'player');
  const prey = makeUnit('TANK', 1000 + guard.range + 19, 1000, 'enemy');
  give(guard, { holdPos: { x: 1000, y: 1000 }, targetId: prey.id });
  run(1);
  assert.deepEqual([guard.targetId, guard.x], [prey.id, 1000]);
  prey.x += 3;
  run(0.1);
  assert.equal(guard.targetId, null);
  guard.x = 1060;
  run(4);
  assert.ok(guard.x <= 1020.5 && guard.x > 1000, `${guard.x}`);
});

test('a soldier whose position is built over stops beside the building', () => {
  const guard = makeUnit('INFANTRY', 40.3 * TILE, 40.6 * TILE, 'player');
  guard.order.holdPos = { x: guard.x, y: guard.y };
  makeBuilding('POWER_PLANT', 39, 39, 'player');
  run(5);
  const { x, y } = guard;
  assert.deepEqual([guard.vx, guard.vy], [0, 0]);
  run(1);
  assert.deepEqual([guard.x, guard.y], [x, y]);
});

test('in peace time units slide along a closed border, and a unit pushed over it gets back', () => {
  match.peaceTime = 5;
  ground.peaceCells = Array.from({ length: 160 * 160 }, (_, i) => (i % 160 < 40 ? 'player' : 'enemy'));
  const border = 40 * TILE;
  const tank = makeUnit('SCOUT', border - 40, 1000, 'player');
  tank.facingAngle = Math.PI / 4;
  send(tank, [border + 400, 1400]);
  run(5);
  assert.ok(tank.x < border && tank.x > border - 3 && tank.y > 1050, `${tank.x} ${tank.y}`);
  Object.assign(tank, { x: border + 50, y: 1000, facingAngle: 0 });
  send(tank, [border + 400, 1000]);
  run(1);
  near(tank.x, border + 50);
  tank.facingAngle = Math.PI;
  send(tank, [border - 200, 1000]);
  run(10, () => tank.state === 'idle');
  assert.ok(tank.x < border);
});

test('a transport loads as many nearby units of its own side as it can hold, and carries them along', () => {
  const transport = makeUnit('ACV', 1000, 1000, 'player');
  const radar = makeUnit('MOBILE_RADAR', 1060, 1000, 'player');
  radar.deployed = true;
  const stranger = makeUnit('TANK', 1000, 1060, 'player2');
  const late = makeUnit('TANK', 1300, 1000, 'player');
  const crowd = [0, 1, 2, 3].map((i) => makeUnit('TANK', 940, 950 + i * 30, 'player'));
  for (const unit of [radar, stranger, late, ...crowd]) unit.order.garrisonTarget = transport.id;
  transport.order.loadTargets = [radar, stranger, late, ...crowd].map((u) => u.id);
  transport.order.loadType = 'vehicle';
  send(transport, [1010, 1000]);
  run(0.1);
  assert.deepEqual(
    transport.cargo,
    [radar, ...crowd.slice(0, 3)].map((u) => u.id),
  );
  assert.deepEqual(
    [radar.state, radar.deployed, late.state, transport.order.loadTargets],
    ['garrisoned', false, 'idle', null],
  );
  near(Math.hypot(transport.x - 1010, transport.y - 1000), 0, 10);
  crowd[0].dead = true;
  send(transport, [1300, 1300]);
  run(2);
  assert.equal(transport.cargo?.length, 3);
  near(Math.hypot(radar.x - transport.x, radar.y - transport.y), 0, 2);
});

test('a soldier that enters a bunker stays in its middle', () => {
  const bunker = makeBuilding('BUNKER', 40, 40, 'player');
  const soldier = makeUnit('INFANTRY', bunker.x - bunker.w / 2 - 12, bunker.y, 'player');
  soldier.order.garrisonTarget = bunker.id;
  send(soldier, [soldier.x + 5, soldier.y]);
  run(0.5);
  assert.deepEqual([soldier.state, soldier.x, soldier.y], ['garrisoned', bunker.x, bunker.y]);
  assert.deepEqual(bunker.garrisoned, [soldier.id]);
});

test('a unit under a new building at the shore leaves it on the land side', () => {
  water(45, 60);
  const building = makeBuilding('BARRACKS', 45 - Math.round(bWidth('BARRACKS')), 40, 'player');
  const tank = makeUnit('TANK', building.x + building.w / 2 - 5, building.y, 'player');
  run(1);
  assert.ok(!tank.dead);
  const outside = Math.abs(tank.x - building.x) >= building.w / 2 || Math.abs(tank.y - building.y) >= building.h / 2;
  assert.ok(outside && tank.x < 45 * TILE, `${tank.x} ${tank.y}`);
});

function bWidth(type: 'BARRACKS'): number {
  const probe: Entity = makeBuilding(type, 100, 100, 'player');
  probe.dead = true;
  return probe.w / TILE;
}

test('a soldier flees from fallout along the shore, not into the sea', () => {
  water(0, 40);
  const soldier = makeUnit('INFANTRY', 41.5 * TILE, 1000, 'enemy');
  const cloud = { x: 42.5 * TILE, y: 1000, radius: 60 } as RadiationCloud;
  field.radiationClouds = [cloud];
  const refuge = radFleePoint(soldier, cloud)!;
  assert.ok(refuge.x > 41 * TILE && Math.hypot(refuge.x - cloud.x, refuge.y - cloud.y) >= 80);
  field.radiationClouds.push({ x: cloud.x, y: cloud.y, radius: 400 } as RadiationCloud);
  assert.equal(radFleePoint(soldier, cloud), null);
});

test('a soldier flees from fallout to a tile whose middle lies outside all clouds', () => {
  const soldier = makeUnit('INFANTRY', 1040, 1000, 'enemy');
  const cloud = { x: 1000, y: 1000, radius: 100 } as RadiationCloud;
  // The shortest way out leads to (1150, 1000). This cloud leaves that point free, but covers the middle of its tile.
  field.radiationClouds.push(cloud, { x: 1150, y: 1121, radius: 100 } as RadiationCloud);
  const { x, y } = radFleePoint(soldier, cloud)!;
  const middle = { x: (Math.floor(x / TILE) + 0.5) * TILE, y: (Math.floor(y / TILE) + 0.5) * TILE };
  for (const one of field.radiationClouds) assert.ok(Math.hypot(middle.x - one.x, middle.y - one.y) >= 120);
});

test("a computer's Robot Dog explodes only beside an enemy building", () => {
  const cases = [
    ['player', 40, true],
    ['player', 50, false],
    ['neutral', 40, false],
    ['enemy', 40, false],
  ] as const;
  for (const [owner, gap, goesOff] of cases) {
    emptyWorld();
    const building = makeBuilding('COMMAND_CENTER', 40, 40, owner);
    const dog = makeUnit('ROBOT_DOG', building.x + building.w / 2 + gap, building.y, 'enemy');
    run(DT);
    assert.equal(dog.dead, goesOff, `${owner} ${gap}`);
  }
});
