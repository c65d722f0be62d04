import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { zeusArmSalvo } from '../../src/match/combat/strike-salvos';
import { hasArrived } from '../../src/match/movement/route';
import { setDived } from '../../src/match/movement/submarines';
import { queueWaypoint, setPatrol } from '../../src/match/orders/formations';
import { issueMove } from '../../src/match/orders/moves';
import { type HeavyUnit, makeBuilding, makeUnit, type Submarine, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { distBetween } from '../../src/match/world/geometry';
import { clock, field, fog } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { DT, flood, newStage, run } from './stage';

beforeEach(() => newStage());

const near = (a: number, b: number, slack = 0.04) => assert.ok(Math.abs(a - b) <= slack, `${a} is not ${b}`);

function deploy(unit: Unit, progress = 0): void {
  Object.assign(unit, { state: 'idle', deployPhase: 'deploying', deployProgress: progress, deployTimer: 0 });
}

test('a deployed unit packs up before it moves, and then drives to where it was last sent', () => {
  const cases: [UnitType, number, number][] = [
    ['SCUD', 1.2, 1],
    ['HIMARS', 1.5, 1.2],
    ['MOBILE_RADAR', 1.5, 1],
    ['SENTINEL', 2.5, 2],
  ];
  for (const [type, raise, lower] of cases) {
    newStage();
    const unit = makeUnit(type, 1000, 1000, 'player');
    deploy(unit);
    near(
      run(9, () => unit.deployed),
      raise,
    );
    assert.deepEqual([unit.deployProgress, unit.deployPhase], [1, null]);

    fog.radarCacheDirty = false;
    issueMove(unit, 1400, 1000);
    run(DT);
    assert.deepEqual(
      [unit.deployed, unit.deployPhase, fog.radarCacheDirty],
      [false, 'retracting', type === 'MOBILE_RADAR'],
    );
    run(0.5);
    issueMove(unit, 1000, 1300);
    const { x, y } = unit;
    near(run(9, () => unit.deployPhase === null) + 0.5, lower);
    assert.deepEqual([unit.x, unit.y], [x, y]);
    run(30, () => unit.state === 'idle');
    assert.ok(distBetween(unit, { x: 1000, y: 1300 }) < 40, `${type} ${unit.x} ${unit.y}`);
  }
});

test('a deployed unit also packs up for a patrol order, and then patrols', () => {
  for (const type of ['SCUD', 'HIMARS', 'MOBILE_RADAR', 'SENTINEL'] as const) {
    newStage();
    const unit = makeUnit(type, 1000, 1000, 'player');
    Object.assign(unit, { deployed: true, deployProgress: 1 });
    setPatrol(unit, 1400, 1000);
    run(0.5);
    assert.deepEqual([unit.deployed, unit.x], [false, 1000], type);
    run(40, () => unit.x > 1370);
    assert.ok(unit.x > 1370, `${type} is at ${unit.x}`);
  }
});

test("a Sentinel interrupted while it deploys packs up sooner, a Mobile Radar doesn't", () => {
  for (const [type, seconds] of [
    ['SENTINEL', 1.2],
    ['MOBILE_RADAR', 1],
  ] as const) {
    const unit = makeUnit(type, 1000, 1000, 'player');
    deploy(unit);
    run(9, () => unit.deployProgress >= 0.6);
    issueMove(unit, 1400, 1000);
    run(DT);
    near(
      run(9, () => unit.deployPhase === null),
      seconds,
    );
  }
});

test('a HIMARS spreads six rockets over its target, and stops firing when it is ordered to move', () => {
  const launcher = makeUnit('HIMARS', 1000, 1000, 'player');
  const arm = () => Object.assign(launcher, { salvoLeft: 6, salvoTimer: 0, salvoX: 1800, salvoY: 1000 });
  Object.assign(launcher, { deployed: true, deployProgress: 1 });
  arm();
  near(
    run(9, () => launcher.salvoLeft === 0),
    1.55,
    0.1,
  );
  assert.equal(field.missiles.length, 6);
  for (const rocket of field.missiles) {
    assert.ok(rocket.himarsRocket && distBetween({ x: rocket.tx, y: rocket.ty }, { x: 1800, y: 1000 }) <= 80);
    assert.deepEqual([Math.round(rocket.x), rocket.damage], [994, UDEF.HIMARS.attack]);
  }
  assert.equal(new Set(field.missiles.map((rocket) => rocket.tx)).size, 6);
  near(launcher.recoil, 1.5);
  run(0.2);
  assert.equal(launcher.recoil, 0);

  arm();
  run(0.5);
  const fired = field.missiles.length;
  issueMove(launcher, 500, 1000);
  run(1);
  assert.deepEqual([field.missiles.length, launcher.salvoLeft], [fired, 0]);
});

test('a Zeus fires one missile at a time, and stops when it dives, holds its fire or has no target left', () => {
  flood();
  const boat = makeUnit('ZEUS_SUB', 1000, 1000, 'player') as Submarine;
  const ship = makeUnit('DESTROYER', 1300, 1000, 'enemy');
  boat.submarine.zeusLoaded = 2;
  zeusArmSalvo(boat, UDEF.ZEUS_SUB, ship.x, ship.y, ship.id);
  run(3);
  assert.deepEqual([field.missiles.length, boat.submarine.zeusLastSilo, boat.submarine.zeusSalvoLeft], [1, 4, 1]);
  assert.deepEqual([field.missiles[0].homingTargetId, field.missiles[0].damage], [ship.id, 300]);
  field.missiles = [];
  run(0.1);
  assert.deepEqual([field.missiles.length, boat.submarine.zeusLastSilo, boat.submarine.zeusSalvoLeft], [1, 5, 0]);

  const ends: [string, () => void][] = [
    ['hold', () => (boat.submarine.weaponsHold = true)],
    ['dive', () => (boat.subSurfaced = false)],
    [
      'no target left',
      () => {
        ship.dead = true;
        field.missiles = [];
      },
    ],
  ];
  for (const [name, end] of ends) {
    give(boat, { weaponsHold: false, subSurfaced: true, subDiveProgress: 1, zeusLoaded: 6 });
    field.missiles = [];
    zeusArmSalvo(boat, UDEF.ZEUS_SUB, ship.x, ship.y, ship.id);
    run(0.1);
    assert.equal(boat.submarine.zeusSalvoLeft, 5, name);
    end();
    run(0.1);
    assert.deepEqual([boat.submarine.zeusSalvoLeft, boat.submarine.zeusLoaded], [0, 5], name);
  }
});

test('a boat that is told to dive or surface on its way goes on with those queued legs that it still can carry out', () => {
  flood();
  const boat = makeUnit('SUBMARINE', 1000, 1000, 'player') as Submarine;
  for (const [dive, x, prey] of [
    [true, 1600, makeBuilding('POWER_PLANT', 60, 60, 'enemy')],
    [false, 1000, makeUnit('DESTROYER', 2000, 2000, 'enemy')],
  ] as const) {
    issueMove(boat, 1300, 1000);
    queueWaypoint(boat, { type: 'move', x: 1300, y: 1300 });
    queueWaypoint(boat, { type: 'attack', targetId: prey.id });
    queueWaypoint(boat, { type: 'move', x, y: 1300 });
    run(1);
    assert.ok(setDived(boat, dive));
    run(40, () => hasArrived(boat) && !boat.order.waypoints);
    assert.ok(distBetween(boat, { x, y: 1300 }) < 40, `${boat.x}, ${boat.y}`);
    assert.equal(boat.subSurfaced, !dive);
  }
});

test("a computer player's submarine stays dived near a warship, and surfaces to attack once the warship is gone", () => {
  newStage({ enemy: { type: 'ai' } });
  flood();
  const boat = makeUnit('SUBMARINE', 1000, 1000, 'enemy') as Submarine;
  const hunter = makeUnit('DESTROYER', 1200, 1000, 'player');
  run(DT);
  assert.deepEqual([boat.subSurfaced, boat.subDivePhase, boat.speed], [false, 'diving', UDEF.SUBMARINE.surfaceSpeed]);
  near(
    run(9, () => boat.subDivePhase === null),
    1.5,
  );
  assert.deepEqual([boat.submarine.subDiveProgress, boat.speed], [0, UDEF.SUBMARINE.speed]);

  makeBuilding('OIL_PLATFORM', 40, 31, 'player');
  run(30);
  assert.equal(boat.submarine.subDiveProgress, 0);
  hunter.dead = true;
  const wait = run(60, () => boat.subDivePhase === 'surfacing');
  assert.ok(wait < 30, `${wait}`);
  issueMove(boat, 1000, 1400);
  run(1.6);
  assert.deepEqual([boat.subSurfaced, boat.range, boat.state], [true, 512, 'moving']);
  assert.ok(boat.path.length > 0 || boat.pathPending);
});

test('turrets turn towards their target at their own rate, and a rear turret stays out of its dead arc', () => {
  const tank = makeUnit('TANK', 1000, 1000, 'player');
  const prey = makeUnit('TANK', 900, 1000, 'enemy');
  Object.assign(tank, { facingAngle: 0, turretAngle: 0, targetId: prey.id });
  run(0.1);
  near(Math.abs(tank.turretAngle), 0.8, 1e-6);

  const mega = makeUnit('MEGA_TANK', 1000, 2000, 'player') as HeavyUnit;
  const ahead = makeUnit('TANK', 1100, 2010, 'enemy');
  give(mega, { facingAngle: 0, turretAngle: 0, turretAngle2: Math.PI, targetId: ahead.id, samAmmo: 2 });
  run(6);
  near(mega.turretAngle, Math.atan2(10, 100), 0.05);
  near(mega.armament.turretAngle2, (50 * Math.PI) / 180, 0.01);
  run(7);
  assert.equal(mega.armament.samAmmo, 3);
  ahead.dead = true;
  run(6);
  near(Math.abs(mega.armament.turretAngle2), Math.PI, 0.01);
  assert.ok(clock.gameTime > 0);
});
