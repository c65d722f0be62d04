/*
 * Runs single weapons against targets that can't fight back and compares the damage, the missiles
 * and the reload timers with exact numbers. A test places its units around HERE with standIn and
 * shooter, lets combat run with fight, and then reads the lost health or the lists in field. The
 * strike and the salvo of the Battleship are called directly instead. Tests that go through
 * several cases open a new field for each, because units, missiles and shells would otherwise pile
 * up.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { updateCombat } from '../../src/match/combat/step';
import { bsVlsSalvo, strikeNextTarget } from '../../src/match/combat/strike-salvos';
import { prepareFrame } from '../../src/match/step';
import { type Entity, type HeavyUnit, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { field } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { lost, openField } from './field';

/** Its x and y differ, so that a test fails when the game mixes them up. */
const HERE = { x: 30 * TILE, y: 18 * TILE };

beforeEach(() => openField(() => T_GRASS));

function fight(seconds: number, dt = 1 / 60): void {
  // Steps are counted in advance, so adding up dt can't gain or lose one: 1.4 seconds are 28 steps
  // of 1/20, or 202 steps of 1/144.
  for (let left = Math.round(seconds / dt); left > 0; left--) {
    prepareFrame(dt, dt);
    updateCombat(dt);
  }
}

/** A unit that does nothing, `tiles` east and `south` tiles south of `HERE`. */
function standIn(type: UnitType, side: 'player' | 'enemy', tiles: number, south = 0): Unit {
  const unit = makeUnit(type, HERE.x + tiles * TILE, HERE.y + south * TILE, side);
  // With this much health a target outlasts the weapons used here, so their damage can be read in
  // full. The long knockdown is what keeps the unit from acting.
  unit.hp = unit.maxHp = 1e6;
  unit.knockdown = 1e6;
  return unit;
}

function shooter(type: UnitType, target: Entity, side: 'player' | 'enemy' = 'player'): Unit {
  const unit = makeUnit(type, HERE.x, HERE.y, side);
  give(unit, { state: 'attacking', targetId: target.id, playerOrder: true, orderedTargetId: target.id });
  return unit;
}

test('a Prism Tank charges equally fast at any frame rate, and at most two friends strengthen its beam', () => {
  for (const dt of [1 / 20, 1 / 144]) {
    openField(() => T_GRASS);
    const target = standIn('TANK', 'enemy', 6);
    shooter('PRISM_TANK', target);
    const friends = [1, 2, 3].map((south) => standIn('PRISM_TANK', 'player', 0, south));
    // Neither this enemy nor the third friend may add to the beam: 180 plus 108 for each of two
    // helpers makes 396.
    standIn('PRISM_TANK', 'enemy', 0, -1);
    // The charge ends between 1.4 and 1.6 seconds, so at both step lengths there must be no damage
    // yet.
    fight(1.4, dt);
    assert.equal(lost(target), 0);
    fight(0.2, dt);
    assert.equal(lost(target), 180 + 2 * 108, `steps of ${dt}`);
    // Helping costs a friend its own reload, so a running attackTimer tells who took part.
    assert.equal(friends.filter((friend) => friend.attackTimer > 0).length, 2);
  }
});

test('lightning jumps on to two more enemies at half the damage, never to a friend', () => {
  const target = standIn('TANK', 'enemy', 4);
  const friend = standIn('TANK', 'player', 4, 1);
  const others = [1, 2, -1, -2].map((south) => standIn(south === 1 ? 'HELICOPTER' : 'TANK', 'enemy', 4, south));
  shooter('TESLA_TANK', target);
  fight(0.1);
  assert.deepEqual([lost(target), lost(friend)], [70, 0]);
  // Two of the four take 35, half of the 70 at the target. Sorting leaves open which two the
  // lightning picks.
  assert.deepEqual(others.map(lost).sort(), [0, 0, 35, 35]);
});

test('the beam of a Deathray burns friend and foe around its target, but nothing that flies', () => {
  const target = standIn('TANK', 'enemy', 6);
  const friend = standIn('TANK', 'player', 6);
  // The damage falls with the distance: the friend at the centre takes 400, a unit 3.75 tiles away
  // still 280.
  const atTheRim = standIn('TANK', 'enemy', 6, 3.75);
  const overhead = standIn('HELICOPTER', 'enemy', 6);
  // The beam's radius reaches the factory's wall, but not its centre.
  const factory = makeBuilding('VEHICLE_FACTORY', 30 + 9, 17, 'enemy');
  factory.hp = factory.maxHp = 1e6;
  const deathray = shooter('DEATHRAY', target);
  fight(0.1);
  assert.deepEqual([target, friend, atTheRim, overhead, deathray].map(lost), [800, 400, 280, 0, 0]);
  assert.ok(lost(factory) > 280, `${lost(factory)}`);
});

test('a Destroyer fires the missiles of a barrage one after the other, and all are of the same kind', () => {
  openField(() => T_WATER);
  const boat = standIn('SUBMARINE', 'enemy', 5);
  // A submerged boat is answered with torpedoes. It surfaces after the first one, yet the second
  // is a torpedo as well, because the kind is settled when the barrage begins.
  boat.subSurfaced = false;
  const ship = shooter('DESTROYER', boat);
  fight(0.1);
  assert.equal(field.missiles.length, 1);
  boat.subSurfaced = true;
  fight(0.5);
  assert.deepEqual(
    field.missiles.map((m) => [m.torpedoMissile, m.damage]),
    [
      [true, 45],
      [true, 45],
    ],
  );

  // The next missile falls where the target sank, not around the Destroyer.
  field.missiles.length = 0;
  // Long enough for the reload and the first missile of the next barrage, but too short for its
  // second one, which has to find the boat dead.
  fight(3.6);
  assert.equal(field.missiles.length, 1);
  boat.dead = true;
  fight(0.5);
  const { tx, ty, destroyerMissile } = field.missiles[1];
  assert.ok(destroyerMissile && Math.abs(tx - boat.x) <= 15 && Math.abs(ty - boat.y) <= 15);

  field.missiles.length = 0;
  const helicopter = standIn('HELICOPTER', 'enemy', 4);
  // Clearing attackTimer skips the rest of the reload, so the barrage at the helicopter starts at
  // once.
  Object.assign(ship, { attackTimer: 0, state: 'attacking', targetId: helicopter.id });
  fight(0.6);
  assert.deepEqual(
    field.missiles.map((m) => [m.airOnly, m.damage]),
    [
      [true, 126],
      [true, 126],
    ],
  );
  ship.dead = true;
  fight(1);
  assert.equal(field.missiles.length, 2);
});

test('a Harpoon fires a torpedo only when there is water in front of it', () => {
  // The Harpoon stands in column 30 and the boat in column 33. With the shore at 64 both are on
  // grass; with the shore at 32 the water begins two tiles ahead.
  const cases: [shore: number, reloads: boolean][] = [
    [64, false],
    [32, true],
  ];
  for (const [shore, reloads] of cases) {
    openField((tx) => (tx < shore ? T_GRASS : T_WATER));
    const harpoon = shooter('HARPOON', standIn('PT_BOAT', 'enemy', 3));
    fight(0.2);
    assert.equal(harpoon.attackTimer > 0, reloads);
  }
});

test("a computer player's launchers deploy by themselves when they have a target, a player's don't", () => {
  const cases: [type: UnitType, side: 'player' | 'enemy', deploys: boolean][] = [
    ['SCUD', 'enemy', true],
    ['HIMARS', 'enemy', true],
    ['SCUD', 'player', false],
    ['HIMARS', 'player', false],
  ];
  for (const [type, side, deploys] of cases) {
    openField(() => T_GRASS);
    const launcher = shooter(type, standIn('TANK', side === 'player' ? 'enemy' : 'player', 10), side);
    fight(0.1);
    assert.equal(launcher.deployPhase, deploys ? 'deploying' : null, `${type} of ${side}`);
    assert.equal(field.missiles.length, 0);
  }
});

test('a unit that can deploy fires only when it is deployed', () => {
  const tank = shooter('TANK', standIn('TANK', 'enemy', 2));
  // The flag goes into a copy of def, so that it applies to this tank alone and not to whatever
  // else uses the same definition.
  tank.def = { ...tank.def, deployable: true };
  fight(1);
  assert.equal(field.shells.length, 0);
  tank.deployed = true;
  fight(0.1);
  assert.equal(field.shells.length, 1);
});

test('a strike keeps its target until the target is dead, then takes the one nearest to its last aim', () => {
  const zeus = standIn('ZEUS_SUB', 'player', 0);
  const near = standIn('TANK', 'enemy', 3);
  const contact = standIn('TANK', 'enemy', 10);
  const beside = standIn('TANK', 'enemy', 14);
  standIn('HELICOPTER', 'enemy', 10);
  standIn('TANK', 'player', 10);
  // One step lets prepareFrame take in the new units before the search is called directly.
  fight(1 / 60);
  const next = (lastId: number | null, aoe = 100) =>
    strikeNextTarget(zeus, 20 * TILE, aoe, lastId, contact.x, contact.y)?.id ?? null;
  assert.equal(next(contact.id), contact.id);
  contact.dead = true;
  // The last aim is 4 tiles from beside and 7 from near. The helicopter and the friendly tank are
  // right at the aim, but neither is a valid target.
  assert.equal(next(contact.id), beside.id);
  // Without an earlier target the search stays within the given radius of the aim. At 4 tiles of
  // 32 pixels, beside is 128 away and so outside 100.
  assert.equal(next(null), null);
  assert.equal(next(null, Number.POSITIVE_INFINITY), beside.id);
  // A reach of 5 tiles around the submarine rules out beside at 14, which leaves near at 3.
  assert.equal(strikeNextTarget(zeus, 5 * TILE, 100, contact.id, contact.x, contact.y)?.id, near.id);
});

test('a Battleship fires all cruise missiles that it has loaded, then pauses', () => {
  const ship = standIn('BATTLESHIP', 'player', 0) as HeavyUnit;
  ship.facingAngle = 0;
  ship.armament.bsMissileAmmo = 2;
  const target = standIn('TANK', 'enemy', 20);
  assert.equal(bsVlsSalvo(ship, UDEF.BATTLESHIP, target), true);
  assert.deepEqual(
    field.missiles.map((m) => [Math.round(m.x - ship.x), Math.round((m.y - ship.y) * 10) / 10]),
    [
      [-26, -2.5],
      [-26, 2.5],
    ],
  );
  // The missiles are topped up so that a lack of them can't explain the refusal; it is the pause
  // that holds the ship back.
  ship.armament.bsMissileAmmo = 6;
  assert.equal(bsVlsSalvo(ship, UDEF.BATTLESHIP, target), false);
});
