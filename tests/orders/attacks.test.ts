import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { processPathQueue } from '../../src/match/movement/path/queue';
import { attackGround, issueAttack } from '../../src/match/orders/attacks';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld({ enemy: { type: 'ai' } });
});

const routeEnd = (unit: Unit) => unit.path.at(-1)!;

test('each kind of unit approaches a distant target in its own way', () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W < 60 ? T_WATER : 0));
  const target = makeBuilding('BARRACKS', 70, 50, 'enemy');

  const destroyer = makeUnit('BATTLESHIP', 10 * TILE, 50 * TILE, 'player');
  issueAttack(destroyer, target.id);
  const { x, y } = routeEnd(destroyer);
  assert.ok(x < 60 * TILE, 'a ship stays on the water');
  assert.ok(Math.hypot(x - target.x, y - target.y) <= destroyer.range);

  const gunship = makeUnit('GUNSHIP', target.x + 1000, target.y, 'player');
  issueAttack(gunship, target.id);
  assert.ok(Math.abs(routeEnd(gunship).x - target.x - gunship.range * 0.75) < 1e-6, 'a gunship keeps its distance');

  const carrier = makeUnit('AIRCRAFT_CARRIER', 20 * TILE, 50 * TILE, 'player');
  carrier.state = 'moving';
  issueAttack(carrier, target.id);
  assert.deepEqual([carrier.state, carrier.targetId], ['moving', null], 'a carrier keeps moving');

  const ours = makeUnit('HIMARS', 150 * TILE, 50 * TILE, 'player');
  const theirs = makeUnit('HIMARS', 150 * TILE, 50 * TILE, 'enemy');
  const prey = makeBuilding('BARRACKS', 70, 60, 'player');
  issueAttack(ours, target.id);
  issueAttack(theirs, prey.id);
  assert.deepEqual([ours.state, theirs.state], ['idle', 'attacking'], 'only a computer’s launcher drives nearer');
});

test('a rocket launcher says why it does not fire, and fires from where it stands', () => {
  const launcher = makeUnit('HIMARS', 1000, 1000, 'player');
  const refusal = (distance: number) => attackGround([launcher], 1000 + distance, 1000).refusal?.text ?? '';
  assert.match(refusal(500), /: deploy before firing$/);
  launcher.deployPhase = 'deploying';
  assert.match(refusal(500), /: still deploying$/);
  Object.assign(launcher, { deployPhase: null, deployed: true });
  assert.match(refusal(20), /: target too close — minimum range \d+ tiles$/);
  assert.match(refusal(4000), /: target out of range — a deployed launcher cannot move$/);
  assert.equal(launcher.state, 'idle');
  assert.equal(refusal(launcher.range - 10), '');
  assert.deepEqual([launcher.state, launcher.path.length], ['attackground', 0]);
});

test('a dived boat says that it has to surface before it can fire at the ground', () => {
  ground.tileMap = ground.tileMap!.map(() => T_WATER);
  const boat = makeUnit('SUBMARINE', 1000, 1000, 'player');
  const refusal = () => attackGround([boat], 1100, 1000).refusal?.text;
  for (const [subSurfaced, subDivePhase, refuses] of [
    [false, null, true],
    [false, 'diving', true],
    [false, 'surfacing', false],
    [true, null, false],
  ] as const) {
    Object.assign(boat, { subSurfaced, subDivePhase });
    assert.equal(refusal()?.includes('surface before') ?? false, refuses, `${subSurfaced} ${subDivePhase}`);
  }
});

test("when a group is told to fire at the ground, all units that can obey do so, and the first that can't says why", () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W >= 100 ? T_WATER : 0));
  const guns = Array.from({ length: 5 }, (_, i) => makeUnit('ARTILLERY', 90 * TILE, (40 + i) * TILE, 'player'));
  const packed = Array.from({ length: 3 }, () => makeUnit('HIMARS', 2000, 2000, 'player'));
  const inside = makeUnit('MORTAR', 2000, 2000, 'player');
  inside.state = 'garrisoned';

  // A place far out at sea: no gun can drive there, but each can get within range.
  const wx = ground.WORLD_W - 24;
  const { taken, refusal } = attackGround([...packed, ...guns, inside], wx, 42 * TILE);
  for (let frame = 0; frame < 3; frame++) processPathQueue();
  for (const gun of guns) assert.deepEqual([gun.state, gun.order.attackGroundX], ['attackground', wx]);
  assert.deepEqual([taken, inside.state], [guns, 'garrisoned']);
  assert.match(refusal!.text!, /: deploy before firing$/);
});
