import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { attackGroundApproach, minRangeBackOff } from '../../src/match/combat/approach';
import { getAttackRange } from '../../src/match/combat/attack-rules';
import { doDamage } from '../../src/match/combat/damage';
import { torpedoDropPoint } from '../../src/match/combat/weapons/drops';
import { processPathQueue } from '../../src/match/movement/path/queue';
import { takePosture } from '../../src/match/movement/submarines';
import { carryOut } from '../../src/match/order';
import { attackGround, issueAttack } from '../../src/match/orders/attacks';
import { updateFog } from '../../src/match/vision/fog';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { distBetween } from '../../src/match/world/geometry';
import { type SeatKey, T_BRIDGE, T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { clock, field, fog, ground, sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { giveOrder } from '../../src/multiplayer/orders/giving';
import { lost, openField, play } from './field';

const X = 20.5 * TILE;

/** Columns 0 to 31 are land, the others sea. */
beforeEach(() => openField((tx) => (tx < 32 ? T_GRASS : T_WATER)));

test('a mortar too close to its target plans its way back to firing distance only once', () => {
  const mortar = makeUnit('MORTAR', X, X, 'player');
  const mark = { x: X - TILE, y: X };
  give(mortar, { state: 'attackground', attackGroundX: mark.x, attackGroundY: mark.y });
  const approach = () => attackGroundApproach(mortar, UDEF.MORTAR, getAttackRange(mortar));
  approach();
  processPathQueue();
  assert.equal(Math.round(distBetween(end(mortar), mark) / TILE), 5);

  const way = mortar.path;
  clock.gameTime += 1;
  approach();
  processPathQueue();
  assert.equal(mortar.path, way);
});

test('a unit backs off from a target that is too close, unless it holds its position', () => {
  const mortar = makeUnit('MORTAR', X, X, 'player');
  const foe = makeUnit('INFANTRY', X, X + TILE, 'enemy');
  mortar.targetId = foe.id;
  mortar.order.holdPos = { x: X, y: X };
  assert.equal(minRangeBackOff(mortar, UDEF.MORTAR, foe, mortar.range), false);
  mortar.order.holdPos = null;
  assert.equal(minRangeBackOff(mortar, UDEF.MORTAR, foe, mortar.range), true);
  processPathQueue();
  assert.ok(distBetween(end(mortar), foe) >= 2.5 * TILE);
});

test('a torpedo goes into the first water on the way to its target', () => {
  const from = { x: 30 * TILE, y: X };
  assert.equal(torpedoDropPoint(from, { x: 10 * TILE, y: X }), null);
  assert.equal(torpedoDropPoint(from, { x: 40 * TILE, y: X })?.x, 32 * TILE);
});

/** A new unit; a submarine begins under water. */
function dived(type: UnitType, x: number, side: SeatKey): Unit {
  const unit = makeUnit(type, x, X, side);
  unit.subSurfaced = false;
  if (unit.submarine) takePosture(unit, unit.def);
  return unit;
}

test('torpedoes are never fired across land: boats sail round a headland first', () => {
  const cases: [who: UnitType, whom: UnitType, action: 'ATTACK' | 'HOLD', hasWayRound: boolean][] = [
    ['SUBMARINE', 'AIRCRAFT_CARRIER', 'ATTACK', true],
    ['DESTROYER', 'SUBMARINE', 'ATTACK', true],
    ['HARPOON', 'AIRCRAFT_CARRIER', 'ATTACK', true],
    ['SUBMARINE', 'AIRCRAFT_CARRIER', 'HOLD', true],
    ['SUBMARINE', 'AIRCRAFT_CARRIER', 'ATTACK', false],
  ];
  for (const [who, whom, action, hasWayRound] of cases) {
    openField((tx, ty) => (tx >= 30 && tx <= 31 && (ty >= 16 || !hasWayRound) ? T_GRASS : T_WATER));
    const [hunter, target] = [dived(who, 28.5 * TILE, 'player'), dived(whom, 32.5 * TILE, 'enemy')];
    const { refusal } = giveOrder({ action, unitIds: [hunter.id], targetId: target.id });
    const told = `${who} ${action} ${hasWayRound}`;
    assert.equal(refusal?.text, hasWayRound ? undefined : 'No way there', told);
    let torpedoes = 0;
    for (let i = 0; i < 400 && lost(target) === 0; i++) {
      play(0.1);
      torpedoes += field.missiles.length;
    }
    const isHit = hasWayRound && action === 'ATTACK';
    assert.equal(lost(target) > 0, isHit, told);
    if (!isHit) assert.equal(torpedoes, 0, told);
  }
});

test('a dived Zeus attacks its ordered target again when its tubes are reloaded', () => {
  openField(() => T_WATER);
  const zeus = dived('ZEUS_SUB', X, 'player');
  const ship = makeUnit('AIRCRAFT_CARRIER', X + 4 * TILE, X, 'enemy');
  giveOrder({ action: 'ATTACK', unitIds: [zeus.id], targetId: ship.id });
  play(20);
  const before = lost(ship);
  assert.equal(zeus.submarine?.torpLoaded, 0);
  ship.x += 8 * TILE;
  play(40);
  assert.ok(before > 0 && lost(ship) > before, `${before}, ${lost(ship)}`);
});

test('a dived Zeus with empty tubes keeps its order while land blocks the way to its target', () => {
  openField((tx) => (tx === 28 ? T_GRASS : T_WATER));
  const zeus = dived('ZEUS_SUB', X, 'player');
  const ship = makeUnit('AIRCRAFT_CARRIER', X + 4 * TILE, X, 'enemy');
  giveOrder({ action: 'ATTACK', unitIds: [zeus.id], targetId: ship.id });
  for (let seconds = 0; seconds < 20 && zeus.submarine?.torpLoaded !== 0; seconds++) play(1);
  ship.x = 30 * TILE;
  play(2);
  assert.deepEqual([zeus.state, zeus.submarine?.torpLoaded], ['idle', 0]);
  ship.x = 26 * TILE;
  play(6);
  assert.equal(zeus.targetId, ship.id);
});

test('guns and ships go to the shore to fire at an aircraft beyond it', () => {
  for (const type of ['ROCKET_LAUNCHER', 'BATTLESHIP'] as const) {
    const isStrait = (tx: number) => tx >= 20 && tx < 23;
    openField((tx) => (isStrait(tx) === (type === 'ROCKET_LAUNCHER') ? T_WATER : T_GRASS));
    fog.fogMap = new Uint8Array(ground.tileMap!.length);
    const gun = makeUnit(type, 10.5 * TILE, X, 'player');
    const prey = makeUnit('SPY_DRONE', 23.5 * TILE, X, 'enemy');
    assert.deepEqual(giveOrder({ action: 'ATTACK', unitIds: [gun.id], targetId: prey.id }).taken, [gun.id]);
    for (let seconds = 0; seconds < 40 && lost(prey) === 0; seconds++) {
      updateFog();
      play(1);
    }
    assert.ok(lost(prey) > 0, type);
  }
});

test('a Battleship sails towards an aircraft that it cannot see yet, then fires', () => {
  const ship = makeUnit('BATTLESHIP', 58 * TILE, X, 'player');
  const prey = makeUnit('HELICOPTER', 40 * TILE, X, 'enemy');
  fog.fogMap = new Uint8Array(ground.tileMap!.length);
  issueAttack(ship, prey.id);
  for (let seconds = 0; seconds < 40 && lost(prey) === 0; seconds++) {
    updateFog();
    play(1);
  }
  assert.ok(lost(prey) > 0);
});

test('all guns cross a narrow bridge to fire at the ground beyond it', () => {
  openField((tx, ty) => (tx < 24 || tx > 29 ? T_GRASS : ty === 30 ? T_BRIDGE : T_WATER));
  const guns = Array.from({ length: 12 }, (_, i) =>
    makeUnit('ARTILLERY', (10 + (i % 4) * 1.5) * TILE, (25 + Math.floor(i / 4) * 1.7) * TILE, 'player'),
  );
  attackGround(guns, 55 * TILE, X);
  play(150);
  assert.equal(guns.filter(({ x }) => x > 30 * TILE).length, 12);
});

/** Builds walls along the edge of a rectangle of tiles, with a gap at (gapTx, gapTy). */
function wallIn(side: SeatKey, fromTx: number, fromTy: number, toTx: number, toTy: number, gapTx = 0, gapTy = 0) {
  const walls: Building[] = [];
  for (let tx = fromTx; tx <= toTx; tx++) {
    for (let ty = fromTy; ty <= toTy; ty++) {
      const isInside = tx > fromTx && tx < toTx && ty > fromTy && ty < toTy;
      if (!isInside && !(tx === gapTx && ty === gapTy)) walls.push(makeBuilding('WALL', tx, ty, side));
    }
  }
  for (const wall of walls) wall.constructing = false;
  return walls;
}

const attack = (units: readonly Unit[], { id: targetId }: Entity) =>
  carryOut({ action: 'ATTACK', unitIds: units.map(({ id }) => id), targetId }, 'player');

test('a whole army leaves its walls through a gap of one tile when it is ordered to attack', () => {
  openField(() => T_GRASS);
  wallIn('player', 6, 20, 20, 34, 20, 27);
  const tanks = Array.from({ length: 24 }, (_, i) =>
    makeUnit('TANK', (8 + (i % 5) * 1.3) * TILE, (23 + Math.floor(i / 5) * 1.7) * TILE, 'player'),
  );
  const target = makeBuilding('BARRACKS', 50, 26, 'enemy');
  target.hp = target.maxHp = 1e7;
  attack(tanks, target);
  play(100);
  assert.equal(tanks.filter(({ x }) => x < 21 * TILE).length, 0);
});

test('soldiers break through a ring of walls and then destroy the Barracks that they were ordered to attack', () => {
  openField(() => T_GRASS);
  wallIn('enemy', 33, 23, 47, 37);
  const barracks = makeBuilding('BARRACKS', 39, 29, 'enemy');
  const soldiers = Array.from({ length: 8 }, (_, i) => makeUnit('INFANTRY', 25 * TILE, (26 + i) * TILE, 'player'));
  attack(soldiers, barracks);
  play(60);
  assert.ok(barracks.dead);
});

for (const [what, seconds, order, setsOff] of [
  ['sets off when the walls are gone', 30, null, true],
  ['stays when the walls are gone only minutes later', 150, null, false],
  ['stays when it was ordered to stop meanwhile', 10, 'STOP', false],
] as const) {
  test(`a tank kept from its target by walls ${what}`, () => {
    openField(() => T_GRASS);
    const walls = wallIn('player', 5, 20, 15, 30);
    const tanks = [7, 8.4, 9.8, 11.2, 12.6].map((tx) => makeUnit('TANK', tx * TILE, 25 * TILE, 'player'));
    attack(tanks, makeBuilding('BARRACKS', 50, 25, 'enemy'));
    play(seconds);
    if (order) carryOut({ action: order, unitIds: tanks.map(({ id }) => id) }, 'player');
    for (const { id: buildingId } of walls) carryOut({ action: 'SELL', buildingId }, 'player');
    play(15);
    assert.deepEqual(
      tanks.map(({ state }) => state !== 'idle'),
      tanks.map(() => setsOff),
    );
  });
}

test('a gun hits a large building across the water, wherever the gun stands', () => {
  for (let tx = 19; tx < 25; tx += 0.5) {
    openField((x) => (x >= 25 && x < 33 ? T_WATER : T_GRASS));
    const gun = makeUnit('ARTILLERY', tx * TILE, X, 'player');
    const airfield = makeBuilding('AIRFIELD', 33, 18, 'enemy');
    attack([gun], airfield);
    play(15);
    assert.ok(lost(airfield) > 0, `from ${tx}`);
  }
});

test('a ship comes near enough to hit the edge of a large building', () => {
  // Four tiles of land lie between the Airfield and the sea.
  const airfield = makeBuilding('AIRFIELD', 20, 18, 'enemy');
  const ship = makeUnit('AEGIS', 40 * TILE, X, 'player');
  issueAttack(ship, airfield.id);
  play(15);
  assert.ok(lost(airfield) > 0);
});

test('a gun that follows a ship along the shore uses the extra range from research', () => {
  sides.techResearch.player.targetingOptics = 3;
  const gun = makeUnit('ARTILLERY', 12 * TILE, X, 'player');
  const ship = makeUnit('ACV', (31.5 + UDEF.ARTILLERY.range) * TILE, 10 * TILE, 'enemy');
  issueAttack(gun, ship.id);
  for (let seconds = 0; seconds < 60 && lost(ship) === 0; seconds++) {
    ship.y += TILE / 2;
    play(1);
  }
  assert.ok(lost(ship) > 0);
});

test('a submarine that is ordered to surface and then to fire inland does both', () => {
  const barracks = makeBuilding('BARRACKS', 20, 20, 'enemy');
  const boat = makeUnit('SUBMARINE', 42 * TILE, X, 'player');
  for (const dive of [true, false]) {
    giveOrder({ action: 'SUB_DIVE', unitIds: [boat.id], dive });
    if (dive) play(2);
  }
  assert.deepEqual(giveOrder({ action: 'ATTACK', unitIds: [boat.id], targetId: barracks.id }).taken, [boat.id]);
  play(20);
  assert.ok(lost(barracks) > 0);
});

function end(unit: Unit) {
  const last = unit.path.at(-1);
  assert.ok(last, 'no way out');
  return last;
}

test("a player's launcher that isn't deployed patrols past enemies", () => {
  const scud = makeUnit('SCUD', 5 * TILE, X, 'player');
  makeUnit('MEDIC', 9 * TILE, X + 2 * TILE, 'enemy');
  giveOrder({ action: 'PATROL_SET', unitIds: [scud.id], wx: 15 * TILE, wy: X });
  play(10);
  assert.ok(scud.x > 10 * TILE, `${scud.x / TILE}`);
});

test('a bomber and a SCUD save their shots for the ground that they were told to hit', () => {
  for (const type of ['BOMBER', 'SCUD'] as const) {
    openField(() => T_GRASS);
    const unit = makeUnit(type, 10 * TILE, X, 'player');
    const met = makeUnit('MEDIC', 16 * TILE, X, 'enemy');
    const mark = makeBuilding('POWER_PLANT', 28, 20, 'enemy');
    for (const one of [met, mark]) one.hp = one.maxHp = 1e6;
    giveOrder({ action: 'ATTACK_GROUND', unitIds: [unit.id], wx: mark.x, wy: mark.y });
    // A SCUD fires only once it is deployed.
    giveOrder({ action: 'SCUD_DEPLOY', unitIds: [unit.id], deploy: true });
    play(2);
    doDamage(unit, 1, met);
    play(20);
    assert.deepEqual([lost(met), lost(mark) > 0], [0, true], type);
  }
});

test('a gun shells its place before it leaves for a queued leg, even if enemies are in reach', () => {
  for (const type of ['ARTILLERY', 'SPIDER_ARTILLERY'] as const) {
    openField(() => T_GRASS);
    const gun = makeUnit(type, X, X, 'player');
    makeUnit('MEDIC', X, X + 3 * TILE, 'enemy');
    // Too far away to be seen, so that the gun doesn't stay to destroy it.
    const mark = makeBuilding('POWER_PLANT', 32, 20, 'enemy');
    giveOrder({ action: 'ATTACK_GROUND', unitIds: [gun.id], wx: mark.x, wy: mark.y });
    giveOrder({ action: 'WAYPOINT', wpType: 'move', unitIds: [gun.id], wx: X, wy: 10 * TILE });
    play(60);
    assert.deepEqual([lost(mark) > 0, gun.y < 13 * TILE], [true, true], type);
  }
});

test('a launcher that was packed up doesn’t fire at the same ground again', () => {
  for (const type of ['SCUD', 'HIMARS'] as const) {
    openField(() => T_GRASS);
    const unit = makeUnit(type, 10 * TILE, X, 'player');
    const mark = makeBuilding('POWER_PLANT', 22, 20, 'enemy');
    mark.hp = mark.maxHp = 1e6;
    const deploy = (isUp: boolean) => {
      giveOrder({ action: 'SCUD_DEPLOY', unitIds: [unit.id], deploy: isUp });
      play(3);
    };
    deploy(true);
    giveOrder({ action: 'ATTACK_GROUND', unitIds: [unit.id], wx: mark.x, wy: mark.y });
    play(10);
    assert.ok(lost(mark) > 0, type);
    deploy(false);
    mark.hp = mark.maxHp;
    deploy(true);
    play(50);
    assert.equal(lost(mark), 0, type);
  }
});
