import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { watchProgress } from '../../src/match/movement/stuck';
import { issueAttack } from '../../src/match/orders/attacks';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { TILE } from '../../src/match/world/match-setup';
import { clock } from '../../src/match/world/state';
import { DT, drive, dryLand, flood, newStage, run } from './stage';

beforeEach(() => newStage());

/** Seconds until a unit that only moves to and fro, by `step` px a frame, counts as stuck. */
function patienceOf(unit: Unit, step: number): number {
  drive(unit, unit.x + 1000, unit.y);
  unit.facingAngle = 0;
  let frames = 0;
  while (unit.path.length > 0 && frames < 3000) {
    const { x, y } = unit;
    unit.x += frames++ % 2 ? step : -step;
    watchProgress(unit, unit.def, DT, { x, y });
  }
  return frames * DT;
}

test('the slower a unit turns, the later it counts as stuck', () => {
  const near = (a: number, b: number) => assert.ok(Math.abs(a - b) < 0.06, `${a} is not ${b}`);
  near(patienceOf(makeUnit('INFANTRY', 1000, 1000, 'player'), 0), 1.5);
  near(patienceOf(makeUnit('TANK', 1000, 1000, 'player'), 0), 3);
  near(patienceOf(makeUnit('INFANTRY', 1000, 1000, 'player'), 1), 4.5);
  near(patienceOf(makeUnit('TANK', 1000, 1000, 'player'), 1), 9);
  near(patienceOf(makeUnit('ARTILLERY', 1000, 1000, 'player'), 1), Math.PI / 0.5 + 3);
  flood();
  near(patienceOf(makeUnit('DREADNOUGHT', 1000, 1000, 'player'), 1), Math.PI / 0.35 + 3);
});

test('a large ship with its bow against the shore turns round and follows its target', () => {
  flood();
  dryLand(0, 29);
  const ship = makeUnit('DREADNOUGHT', 30.1 * TILE, 2000, 'player');
  ship.facingAngle = Math.PI;
  const prey = makeUnit('DESTROYER', 80 * TILE, 2000, 'enemy');
  issueAttack(ship, prey.id);
  run(30);
  assert.ok(ship.targetId === prey.id && ship.x > 32 * TILE);
});

test('a unit that gets nowhere looks for three other ways, then gives up', () => {
  const cases: { order: (unit: Unit) => void; gaveUp: (unit: Unit) => boolean }[] = [
    { order: (unit) => drive(unit, 1600, 1000), gaveUp: (unit) => unit.state === 'idle' },
    {
      order: (unit) => {
        unit.state = 'patrol';
        unit.order.patrolA = { x: 400, y: 1000 };
        unit.order.patrolB = { x: 1600, y: 1000 };
      },
      gaveUp: (unit) => unit.order.patrolDir === -1 && unit.state === 'patrol',
    },
    {
      order: (unit) => {
        const prey = makeUnit('TANK', 1900, 1000, 'enemy');
        Object.assign(unit, { state: 'attacking', targetId: prey.id });
      },
      gaveUp: (unit) => unit.targetId === null && unit.giveUpUntil > clock.gameTime,
    },
  ];
  for (const { order, gaveUp } of cases) {
    newStage();
    const tank = makeUnit('TANK', 1000, 1000, 'player');
    order(tank);
    let tries = 0;
    let before = 0;
    const seconds = run(60, () => {
      // Keeps the tank where it is, as an obstacle would.
      Object.assign(tank, { x: 1000, y: 1000 });
      if (tank.stuckTries > before) tries++;
      before = tank.stuckTries;
      return gaveUp(tank);
    });
    assert.deepEqual([tries, gaveUp(tank)], [3, true], `${seconds} s`);
  }
});

test('a soldier beside its bunker gets in, even before the end of its path', () => {
  const bunker = makeBuilding('BUNKER', 40, 40, 'player');
  const soldier = makeUnit('INFANTRY', 0, 0, 'player');
  const spot = { x: 42 * TILE + 12, y: 42 * TILE - 2 };
  give(soldier, { ...spot, garrisonTarget: bunker.id });
  drive(soldier, 42.5 * TILE, 41.5 * TILE);
  run(5, () => {
    if (soldier.state === 'moving') Object.assign(soldier, spot);
    return soldier.state !== 'moving';
  });
  assert.equal(soldier.state, 'garrisoned');
});

test('soldiers in a halted column keep waiting, but not for ever', () => {
  const [last, next] = [0, 40].map((ahead) => makeUnit('INFANTRY', 1000 + ahead, 1000, 'player'));
  drive(last, 3000, 1000);
  drive(next, 3000, 1000);
  const hold = (seconds: number) =>
    run(seconds, () => {
      Object.assign(last, { x: 1000, y: 1000 });
      Object.assign(next, { x: 1040, y: 1000 });
      return last.state === 'idle' && next.state === 'idle';
    });
  hold(15);
  assert.deepEqual([last.state, next.state], ['moving', 'moving']);
  assert.ok(hold(60) < 45, 'the soldiers give up in the end');
});

test('landing craft that block each other give up within 45 s', () => {
  const craft = [0, 40].map((ahead) => makeUnit('ACV', 1000 + ahead, 1000, 'player'));
  for (const one of craft) drive(one, 3000, 1000);
  const seconds = run(60, () => {
    for (const [i, one] of craft.entries()) Object.assign(one, { x: 1000 + 40 * i, y: 1000 });
    return craft.every(({ state }) => state === 'idle');
  });
  assert.ok(seconds < 45, `${seconds} s`);
});
