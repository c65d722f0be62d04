import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { processPathQueue } from '../../src/match/movement/path/queue';
import { resetAstarState } from '../../src/match/movement/path/search';
import { issueAttack, issueAttackGroundCommand, issueSalvoFire } from '../../src/match/orders/attacks';
import { type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { ground, selection } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

let toasts: string[];
let sent: object[];

beforeEach(() => {
  emptyWorld({ enemy: { type: 'ai' } });
  resetAstarState(ground.MAP_W, ground.MAP_H);
  toasts = [];
  sent = [];
  hooks.showNotification = (text) => toasts.push(text);
  hooks.mpSendCmd = (cmd) => sent.push(cmd);
});

const select = (...units: Entity[]) => {
  selection.selectedIds = new Set(units.map((unit) => unit.id));
};
const routeEnd = (unit: Unit) => unit.path.at(-1)!;

test('everyone closes in on a distant target in a way of its own', () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W < 60 ? T_WATER : 0));
  const target = makeBuilding('BARRACKS', 70, 50, 'enemy');

  const destroyer = makeUnit('BATTLESHIP', 10 * TILE, 50 * TILE, 'player');
  issueAttack(destroyer, target.id);
  const { x, y } = routeEnd(destroyer);
  assert.ok(x < 60 * TILE, 'a ship stays on the water');
  assert.ok(Math.hypot(x - target.x, y - target.y) <= destroyer.range);

  const gunship = makeUnit('GUNSHIP', target.x + 1000, target.y, 'player');
  issueAttack(gunship, target.id);
  assert.ok(Math.abs(routeEnd(gunship).x - target.x - gunship.range * 0.75) < 1e-6, 'a gunship keeps off');

  const carrier = makeUnit('AIRCRAFT_CARRIER', 20 * TILE, 50 * TILE, 'player');
  carrier.state = 'moving';
  issueAttack(carrier, target.id);
  assert.deepEqual([carrier.state, carrier.targetId], ['moving', null], 'a carrier goes on');

  const ours = makeUnit('HIMARS', 150 * TILE, 50 * TILE, 'player');
  const theirs = makeUnit('HIMARS', 150 * TILE, 50 * TILE, 'enemy');
  const prey = makeBuilding('BARRACKS', 70, 60, 'player');
  issueAttack(ours, target.id);
  issueAttack(theirs, prey.id);
  assert.deepEqual([ours.state, theirs.state], ['idle', 'attacking'], 'only a computer drives its launcher up');
});

test('a rocket launcher says why it does not fire, and fires from where it stands', () => {
  const launcher = makeUnit('HIMARS', 1000, 1000, 'player');
  const refusal = (distance: number) => issueSalvoFire(launcher, 1000 + distance, 1000) ?? '';
  assert.match(refusal(500), /: deploy before firing$/);
  launcher.deployPhase = 'deploying';
  assert.match(refusal(500), /: still deploying$/);
  Object.assign(launcher, { deployPhase: null, himarsDeployed: true });
  assert.match(refusal(20), /: target too close — minimum range \d+ tiles$/);
  assert.match(refusal(4000), /: target out of range — a deployed launcher cannot move$/);
  assert.equal(launcher.state, 'idle');
  assert.equal(refusal(launcher.range - 10), '');
  assert.deepEqual([launcher.state, launcher.path.length], ['attackground', 0]);
});

test('a selection told to fire at the ground: who can goes, the rest speaks once, and the host hears who went', () => {
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W >= 100 ? T_WATER : 0));
  const guns = Array.from({ length: 5 }, (_, i) => makeUnit('ARTILLERY', 90 * TILE, (40 + i) * TILE, 'player'));
  const packed = Array.from({ length: 3 }, () => makeUnit('HIMARS', 2000, 2000, 'player'));
  select(...packed, makeUnit('ARTILLERY', 90 * TILE, 30 * TILE, 'enemy'), ...guns);

  // Far out at sea and beyond the edge of the map: no gun finds a way there, but each gets within reach of it.
  issueAttackGroundCommand(ground.WORLD_W + 300, 42 * TILE);
  for (let frame = 0; frame < 3; frame++) processPathQueue();
  const wx = ground.WORLD_W - 24;
  for (const gun of guns) assert.deepEqual([gun.state, gun.attackGroundX], ['attackground', wx]);
  assert.equal(toasts.length, 2);
  assert.match(toasts[0]!, /: deploy before firing$/);
  assert.deepEqual(sent, [{ action: 'ATTACK_GROUND', unitIds: guns.map((gun) => gun.id), wx, wy: 42 * TILE }]);
});
