import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { issueCarpetRun } from '../../src/match/air/carpet-bombing';
import { carpetPattern } from '../../src/match/air/carpet-runs';
import { attackGround, issueAttack } from '../../src/match/orders/attacks';
import { moabPattern } from '../../src/match/orders/bomb-pattern';
import { queueWaypoint } from '../../src/match/orders/formations';
import { issueMove } from '../../src/match/orders/moves';
import { type Aircraft, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { field, ground, match } from '../../src/match/world/state';
import { buildAirfield, park, play, startFlyingDay } from './flying-day';

beforeEach(startAfresh);

function startAfresh(): void {
  startFlyingDay();
  match.sandboxMode = true;
}

/** Plays a run to its end and tells where its bombs land, in px east and south of its centre. */
function marks(bomber: Aircraft, cx: number, cy: number): [along: number, aside: number][] {
  const seen = new Set<object>();
  const landed: [number, number][] = [];
  play(40, () => {
    for (const bomb of field.bombs) {
      if (seen.has(bomb)) continue;
      seen.add(bomb);
      landed.push([Math.round(bomb.tx - cx), Math.round(bomb.ty - cy)]);
    }
    return !bomber.flight.carpetRun;
  });
  return landed;
}

test('a carpet run lays twelve bombs along its strip, wherever the bomber comes from', () => {
  for (const [x, y, facing] of [
    [1200, 2000, 0],
    [3000, 2600, 2],
    [2000, 2300, Math.PI],
  ] as const) {
    startAfresh();
    const bomber = makeUnit('STEALTH_BOMBER', x, y, 'player') as Aircraft;
    bomber.facingAngle = facing;
    assert.equal(issueCarpetRun(bomber, 2000, 2300, 0), '');
    assert.deepEqual(marks(bomber, 2000, 2300), [
      [-117, 14],
      [-96, -28],
      [-75, 0],
      [-53, 28],
      [-32, -14],
      [-11, 14],
      [11, -28],
      [32, 0],
      [53, 28],
      [75, -14],
      [96, 14],
      [117, -28],
    ]);
    assert.equal(bomber.ammo, 0);
  }
});

test('a carpet run ends when the bombs are gone or another order comes, and is refused off the map', () => {
  const bomber = makeUnit('STEALTH_BOMBER', 1400, 2000, 'player') as Aircraft;
  assert.equal(issueCarpetRun(bomber, ground.WORLD_W + 1, 10, 0), 'off the map');
  bomber.ammo = 5;
  issueCarpetRun(bomber, 2000, 2300, 0);
  assert.equal(marks(bomber, 2000, 2300).length, 5);
  assert.equal(issueCarpetRun(bomber, 2000, 2300, 0), 'no bombs left');
  bomber.ammo = 12;
  issueCarpetRun(bomber, 2000, 2300, 0);
  issueMove(bomber, 3000, 3000);
  assert.equal(bomber.flight.carpetRun, null);
});

test('a bomber drops its bombs before it flies to a queued waypoint, also when it starts from an Airfield', () => {
  const flying = makeUnit('STEALTH_BOMBER', 1400, 2000, 'player') as Aircraft;
  const bomb = (bomber: Aircraft) => {
    issueCarpetRun(bomber, 2000, 2300, 0);
    queueWaypoint(bomber, { type: 'move', x: 2000, y: 3000 });
    play(40, () => bomber.ammo === 0);
    assert.equal(bomber.ammo, 0);
  };
  bomb(flying);
  play(40, () => flying.y > 2900);
  assert.ok(flying.y > 2900, `${flying.y}`);
  bomb(park(buildAirfield(), 'STEALTH_BOMBER')[0]);
});

test('several bombers share out strips and aim points without crossing each other', () => {
  const left = makeUnit('STEALTH_BOMBER', 1000, 2200, 'player');
  const middle = makeUnit('STEALTH_BOMBER', 1000, 2300, 'player');
  const right = makeUnit('STEALTH_BOMBER', 1000, 2400, 'player');
  assert.deepEqual(
    carpetPattern([right, left, middle], 2000, 2300, 0, 1).map((strip) => strip.y),
    [2380, 2220, 2300],
  );
  const pair = [makeUnit('B2', 2000, 2900, 'player'), makeUnit('B2', 2000, 1700, 'player')];
  assert.deepEqual(
    moabPattern(pair, 2000, 2300, 1).map((aim) => Math.round(aim.y)),
    [2450, 2150],
  );
  // The pattern has 81 places, one fewer than there are bombers.
  const swarm = Array.from({ length: 82 }, (_, i) => makeUnit('B2', 300 + 40 * i, 1500, 'player'));
  const aims = moabPattern(swarm, 2000, 2300, 1);
  assert.equal(new Set(aims.map(({ x, y }) => `${x},${y}`)).size, 81);
});

test('a MOAB destroys the buildings around its target point', () => {
  const plants = [0, 1, 2].map((i) => makeBuilding('POWER_PLANT', 60 + i * 3, 60, 'player2'));
  const bomber = makeUnit('B2', 1200, 1700, 'player');
  assert.deepEqual(attackGround([bomber], plants[1].x, plants[1].y).taken, [bomber]);
  play(30, () => plants.every((plant) => plant.dead));
  assert.ok(plants.every((plant) => plant.dead));
  assert.match(attackGround([bomber], 2000, 2300).refusal!.text!, /has no MOAB/);
});

test('a bomber without bombs flies home and lands, even when it gets an attack order', () => {
  const base = buildAirfield();
  const bomber = makeUnit('STEALTH_BOMBER', 2000, 3400, 'player') as Aircraft;
  Object.assign(bomber, { homeBaseId: base.id, ammo: 0 });
  play(1);
  assert.ok(bomber.returningToBase);
  issueAttack(bomber, makeBuilding('RADAR', 62, 106, 'player2').id);
  play(40, () => bomber.state === 'docked');
  assert.equal(bomber.state, 'docked');
});
