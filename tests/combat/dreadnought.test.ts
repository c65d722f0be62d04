/*
 * Checks the weapons of a Dreadnought: two main turrets, anti-air missiles, tactical tubes and
 * close-in guns. Each test gets a new ship on open sea and places targets or threats around it.
 * `sail` steps the whole match, so shells and missiles fly and land, while `fight` steps just the
 * combat and leaves them hanging where they are. Because projectiles vanish when they land, tests
 * that count shots gather them in a set after each frame.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { prepareFrame, simulateFrame } from '../../src/match/step';
import { makeMissile } from '../../src/match/strikes/missile';
import { spawnShell } from '../../src/match/strikes/shells';
import { type Dreadnought, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import type { Missile, Shell } from '../../src/match/world/records/strikes';
import { field, fog } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { fight, openField } from './field';

/** The ship's place, in the middle of the sea; its bow points along the x axis. */
const X = 1000;
const Y = 1000;

let ship: Dreadnought;

// The field is opened first because it empties the world, and the ship has to be made in the new
// one. The aft turret starts out pointing at the stern, so neither turret has to swing round for a
// target on its own end.
beforeEach(() => {
  openField(() => T_WATER);
  field.shells = [];
  fog.noFog = true;
  ship = makeUnit('DREADNOUGHT', X, Y, 'player') as Dreadnought;
  give(ship, { facingAngle: 0, turretAngle: 0, turretAngle2: Math.PI });
});

/** An enemy that does nothing and survives every hit, `dx`, `dy` tiles from the ship. */
function dummy(type: UnitType, dx: number, dy = 0): Unit {
  // The huge `knockdown` keeps the unit from acting during a test, and the hit points keep it
  // alive under fire.
  const unit = makeUnit(type, X + dx * TILE, Y + dy * TILE, 'enemy');
  return Object.assign(unit, { hp: 1e6, maxHp: 1e6, knockdown: 1e6 });
}

/** Steps the whole match; `watch` is called after each frame. */
function sail(seconds: number, watch?: () => void): void {
  const dt = 1 / 60;
  // Counts whole frames, so that rounding errors in `dt` can't add or drop one: 3.5 seconds are
  // 210 frames.
  for (let left = Math.round(seconds / dt); left > 0; left--) {
    prepareFrame(dt, dt);
    simulateFrame(dt);
    watch?.();
  }
}

/** Plays for `seconds` and returns all shells seen in the air, in the order of firing. */
function shellsOf(seconds: number): Shell[] {
  // A shell is seen in many frames but counted once, and a set keeps the order in which its
  // members were added.
  const shells = new Set<Shell>();
  sail(seconds, () => {
    for (const shell of field.shells) shells.add(shell);
  });
  return [...shells];
}

function shotsAt(shells: readonly Shell[], target: Entity): number {
  return shells.filter(({ targetId }) => targetId === target.id).length;
}

test('each main turret of a Dreadnought fires salvos of four at its own target', () => {
  const ahead = dummy('BATTLESHIP', 12);
  const astern = dummy('BATTLESHIP', -10);
  const shells = shellsOf(3.5);
  assert.deepEqual([shotsAt(shells, ahead), shotsAt(shells, astern)], [4, 4]);
  // Shells from the same barrel would share a start point, so eight different points prove that no
  // barrel fired twice.
  assert.equal(new Set(shells.map(({ startX, startY }) => `${startX} ${startY}`)).size, 8, 'from eight barrels');
});

test("a Dreadnought's main turrets share the only target, and never fire at aircraft", () => {
  // The helicopter is about 6 tiles away, half as far as the ship, so distance alone would favour
  // it.
  dummy('HELICOPTER', 3, 5);
  const abeam = dummy('BATTLESHIP', 0, 12);
  const shells = shellsOf(4);
  assert.equal(shotsAt(shells, abeam), 8);
  // The total equals the shots at the ship, so no shell went to the helicopter.
  assert.equal(shells.length, 8);
});

test("a Dreadnought's aft turret keeps to the ordered target behind it, the fore turret takes a nearer one", () => {
  const astern = dummy('BATTLESHIP', -10);
  // About 7 tiles away, nearer than the ordered target at 10.
  const abeam = dummy('BATTLESHIP', 1, 7);
  give(ship, { state: 'attacking', targetId: astern.id, orderedTargetId: astern.id, playerOrder: true });
  const shells = shellsOf(3);
  assert.deepEqual([shotsAt(shells, astern), shotsAt(shells, abeam)], [4, 4]);
});

test('the rest of a salvo falls where its target sank', () => {
  const target = dummy('BATTLESHIP', 12);
  const shells = shellsOf(0.1);
  // After six frames just the first shell is out. The target lies dead ahead, where the aft turret
  // can't point, so the whole salvo comes from the fore turret.
  assert.equal(shells.length, 1);
  target.dead = true;
  // The first shell may still be in the air and would be collected again, so it is filtered out.
  const rest = shellsOf(0.5).filter((shell) => !shells.includes(shell));
  assert.equal(rest.length, 3);
  for (const { tx, targetId } of rest) {
    assert.equal(targetId, null);
    // The remaining shells have no target id any more but still come down within 7 px of the place
    // where the ship was.
    assert.ok(Math.abs(tx - target.x) <= 7);
  }
});

test('a Dreadnought fires one anti-air missile every two seconds and reloads them', () => {
  const plane = dummy('HELICOPTER', 0, 20);
  const launched = new Set<Missile>();
  const watch = () => {
    for (const missile of field.missiles) if (missile.samMissile) launched.add(missile);
  };
  sail(9.5, watch);
  // Launches at about 0, 2, 4, 6 and 8 seconds make five in 9.5 seconds and leave one of six
  // missiles. After the plane is dead, the minute that follows refills the cells without another
  // launch.
  assert.deepEqual([launched.size, ship.armament.samAmmo], [5, 1]);
  plane.dead = true;
  sail(60, watch);
  assert.deepEqual([launched.size, ship.armament.samAmmo], [5, 6]);
});

test('the tactical tubes fire first at targets beyond the reach of the guns, and last at walls', () => {
  // The wall is the nearest of the three targets, about 5 tiles away, so choosing by distance
  // would fail in the first round.
  const wall = makeBuilding('WALL', 26, 31, 'enemy');
  const near = dummy('BATTLESHIP', 8, 8);
  const far = dummy('BATTLESHIP', 0, 28);
  for (const expected of [far, near, wall]) {
    // Clearing the contact makes the tubes choose anew. The target just chosen is then marked
    // dead, which leaves the next best for the following round.
    give(ship, { contact: null });
    fight(1 / 60);
    assert.equal(ship.contact?.targetId, expected.id);
    expected.dead = true;
  }
});

test('the tactical tubes fire one missile at a time, and stop when no target is left', () => {
  const target = dummy('BATTLESHIP', 0, 26);
  let most = 0;
  const watch = () => {
    // Keeps the highest number of tactical missiles seen in the air in one frame.
    most = Math.max(most, field.missiles.filter(({ tacticalMissile }) => tacticalMissile).length);
  };
  sail(15, watch);
  assert.equal(most, 1);
  assert.equal(ship.armament.dtAmmo, 0);
  target.dead = true;
  sail(85, watch);
  // The strict comparison tells null from undefined, so the contact record must still exist, with
  // its target cleared.
  assert.deepEqual([ship.armament.dtAmmo, ship.contact?.targetId, field.missiles.length], [4, null, 0]);
});

// ---------------------------------------------------------------- close-in guns

/** An enemy missile 150 px to port of the ship. Its course is `degrees` off the straight line to the ship. */
function incoming(marks: Partial<Missile>, degrees = 0): Missile {
  // A quarter turn points from the missile to the ship, as y grows downwards. With 25 degrees
  // added, the course passes the ship at 150 * sin(25°), about 63 px; with 40 degrees, at about 96
  // px.
  const course = Math.PI / 2 + (degrees * Math.PI) / 180;
  // By default the aim point is far from the ship, so that a case is decided by the course unless
  // its `marks` set another aim.
  const missile = makeMissile({
    x: X,
    y: Y - 150,
    tx: X + 500,
    ty: Y + 500,
    vx: 100 * Math.cos(course),
    vy: 100 * Math.sin(course),
    side: 'enemy',
    damage: 10,
    aoe: 20,
    ...marks,
  });
  // `makeMissile` just builds the record, while `spawnShell` below also puts the shell into the
  // field's list.
  field.missiles.push(missile);
  return missile;
}

/** An enemy shell that will land `aimedOff` px from the ship. It has covered the share `flown` (0 to 1) of its way. */
function shell(aimedOff: number, flown: number): Shell {
  const made = spawnShell(X, Y - 150, X, Y + aimedOff, 'enemy', 10, 20);
  return Object.assign(made, { life: flown * made.travel });
}

test('the close-in guns shoot down small missiles and shells that come at the ship', () => {
  // The cruise missile flies at right angles to the ship and still counts as a threat, because its
  // aim point is the ship. The shell at 0.93 of its way comes down too soon to be stopped.
  const cases: [what: string, make: () => Missile | Shell, isShotDown: boolean][] = [
    ['a fighter missile on its way to the ship', () => incoming({ fighterMissile: true }, 25), true],
    ['a fighter missile that passes by', () => incoming({ fighterMissile: true }, 40), false],
    ['a cruise missile aimed at the ship', () => incoming({ battleshipMissile: true, tx: X, ty: Y }, 90), true],
    ['a SCUD', () => incoming({ scudMissile: true, tx: X, ty: Y }), false],
    ['a torpedo', () => incoming({ subTorpedo: true, targetId: ship.id }), false],
    ['a missile of its own side', () => incoming({ fighterMissile: true, side: 'player' }), false],
    ['a shell', () => shell(70, 0.5), true],
    ['a shell that falls elsewhere', () => shell(100, 0.5), false],
    ['a shell about to land', () => shell(0, 0.93), false],
  ];
  for (const [what, make, isShotDown] of cases) {
    field.missiles = [];
    field.shells = [];
    make();
    // Nothing flies in `fight`, so a projectile can leave the lists just by being shot down.
    fight(1);
    assert.equal(field.missiles.length + field.shells.length, isShotDown ? 0 : 1, what);
  }
});

test('both close-in guns work at once, each on a threat of its own, while they have rounds', () => {
  // The values in the array don't matter; its length gives three missiles.
  for (const fighterMissile of [true, true, true]) incoming({ fighterMissile });
  fight(0.6);
  assert.deepEqual([field.missiles.length, ship.armament.cwAmmo], [1, 38]);
  // Empties the magazine and resets the reload timer. The last missile survives 2.9 seconds and is
  // gone at 3.3, so the reload takes about three seconds.
  ship.armament.cwAmmo = 0;
  ship.armament.cwReload = 0;
  fight(2.9);
  assert.equal(field.missiles.length, 1);
  fight(0.4);
  assert.equal(field.missiles.length, 0);
});
