/*
 * Flies missiles over an empty field and checks where they end and what they hit. `launch` pushes
 * a missile straight into `field.missiles`, so no launcher takes part, and `wait` then moves it
 * step by step. The targets come from `dummy` and have far more health than any hit takes, so that
 * `lost` gives the whole damage. The field is shared state, which is why a fresh one is opened
 * before each test. The last tests call the fuze, the missile limit, the timers and the lifetime
 * formula directly, without a flight.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { samMissileLife } from '../../src/match/strikes/anti-air-flight';
import { missileFuze } from '../../src/match/strikes/arrival';
import { makeMissile } from '../../src/match/strikes/missile';
import { updateMissiles } from '../../src/match/strikes/missile-flight';
import { T_GRASS, T_WATER } from '../../src/match/world/match-setup';
import type { Missile } from '../../src/match/world/records/strikes';
import { clock, field } from '../../src/match/world/state';
import { combatTimeout, runDueTimers } from '../../src/match/world/timers';
import type { UnitType } from '../../src/match/world/units';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

beforeEach(() => openRange(T_GRASS));

/** Puts a missile over `HERE`, aimed to the east. */
function launch(fields: Partial<Missile>, east = 500): Missile {
  // `fields` is spread last, so a test can replace the aim, the side or the damage set here. The
  // missile is also returned, because some tests read its position after it has left
  // `field.missiles`.
  const m = makeMissile({
    ...HERE,
    tx: HERE.x + east,
    ty: HERE.y,
    side: 'player',
    damage: 100,
    aoe: 40,
    ...fields,
  });
  field.missiles.push(m);
  return m;
}

const UPRIGHT = { angle: -Math.PI / 2, speed: 40 };

/** Each kind's fields at launch, its target's type and, if it follows the target, the field with the target's id. */
const KINDS: Record<string, { fields: Partial<Missile>; prey: UnitType; follows?: keyof Missile }> = {
  silo: { fields: { siloMissile: true, phase: 'rising', targetAngle: 0 }, prey: 'TANK' },
  tactical: { fields: { ...UPRIGHT, tacticalMissile: true, risingLaunch: true, cruiseAccel: 500 }, prey: 'TANK' },
  'tactical at a ship': {
    fields: { ...UPRIGHT, tacticalMissile: true, risingLaunch: true },
    prey: 'PT_BOAT',
    follows: 'homingTargetId',
  },
  battleship: {
    fields: { ...UPRIGHT, navalMissile: true, battleshipMissile: true },
    prey: 'HELICOPTER',
    follows: 'homingTargetId',
  },
  barrage: { fields: { destroyerMissile: true, angle: 0.075 }, prey: 'TANK' },
  rocket: { fields: { infantryRocket: true }, prey: 'TANK' },
  'rocket at an aircraft': { fields: { infantryRocket: true }, prey: 'HELICOPTER', follows: 'homeAirId' },
  spider: { fields: { spiderBlack: true }, prey: 'TANK', follows: 'targetId' },
  himars: { fields: { himarsRocket: true }, prey: 'TANK' },
  scud: { fields: { scudMissile: true, vx: 280 }, prey: 'TANK' },
  'anti-air': {
    fields: { fighterMissile: true, destroyerAA: true, airOnly: true },
    prey: 'HELICOPTER',
    follows: 'targetId',
  },
  torpedo: { fields: { torpedoMissile: true, torpedoLife: 8 }, prey: 'SUBMARINE', follows: 'torpTargetId' },
};

/** Seconds of a step at 60 frames a second, and at 23 frames a second with triple speed. */
const STEPS = [1 / 60, 3 / 23];

for (const [name, { fields, prey, follows }] of Object.entries(KINDS)) {
  test(`a missile reaches its target: ${name}`, () => {
    // Twelve seconds are 720 steps at 60 frames a second, but only 92 steps of 3/23 s. In a long
    // step a missile covers much more ground, so one that only compared its distance at the end of
    // a step could jump over its target.
    for (const step of STEPS) {
      // Opened again for each step length, or the target of the first run would still stand there
      // in the second. A torpedo needs water.
      openRange(fields.torpedoMissile ? T_WATER : T_GRASS);
      const target = dummy(prey, 'enemy', 500);
      launch({ ...fields, ...(follows && { [follows]: target.id }) });
      // A target that is followed drifts south at 30 px a second until it is hit, so a missile
      // that flew to its first aim would miss. Kinds without `follows` fly to a fixed aim, so
      // their target stands still.
      const drift = () => {
        if (follows && lost(target) === 0) target.y += 30 * step;
      };
      wait(12, drift, step);
      assert.equal(field.missiles.length, 0, 'the missile is still flying');
      // Exactly one full hit: a missile that exploded twice would cost the target 200.
      assert.equal(lost(target), 100, `in steps of ${step} s`);
    }
  });
}

test('a missile that loses its target hits the place where it last saw the target', () => {
  openRange(T_WATER);
  const boat = dummy('SUBMARINE', 'enemy', 500);
  boat.subSurfaced = true;
  const m = launch({ ...UPRIGHT, navalMissile: true, zeusMissile: true, homingTargetId: boat.id });
  wait(1.2);
  // From here on the boat is dived and can't be followed. It also moves 300 px, so a missile that
  // still knew its position would end 300 px farther south than the place expected below.
  boat.subSurfaced = false;
  boat.subDivePhase = null;
  boat.y += 300;
  wait(8);
  assert.deepEqual([field.missiles.length, m.x, m.y], [0, HERE.x + 500, HERE.y]);
});

test('an anti-air missile that loses its target turns to the next aircraft, or disappears if there is none', () => {
  const first = dummy('HELICOPTER', 'enemy', 300);
  const second = dummy('HELICOPTER', 'enemy', 300, 80);
  // The tank stands right under the first helicopter, so any damage to the ground would show. The
  // second helicopter is about 310 px from the origin, within `maxRange`, and so can become the
  // new target.
  const below = dummy('TANK', 'enemy', 300);
  const sam = { fighterMissile: true, samMissile: true, originX: HERE.x, originY: HERE.y, maxRange: 400 };
  launch({ ...sam, targetId: first.id });
  wait(0.5);
  first.state = 'docked';
  wait(3);
  assert.deepEqual([first, second, below].map(lost), [0, 100, 0]);
  launch({ ...sam, targetId: second.id });
  wait(0.5);
  // Now no aircraft is left to turn to. The 100 that `second` has lost still comes from the first
  // missile and must not grow.
  second.state = 'docked';
  wait(3.1);
  assert.equal(field.missiles.length, 0);
  assert.deepEqual([first, second, below].map(lost), [0, 100, 0]);
});

test('a missile explodes at its aim, or if it misses, at the nearest point of its path', () => {
  const cases = [
    // The offsets of the aim and of the explosion from the missile, which has just flown 20 px to the east.
    { aim: [-8, 5], at: [-8, 5] },
    { aim: [-8, 30], at: [-8, 0] },
    { aim: [-60, 0], at: [-20, 0] },
    { aim: [40, 0], at: [0, 0] },
  ];
  for (const { aim, at } of cases) {
    // Seen from the missile, its last step ran from (-20, 0) to (0, 0). An aim 5 px beside that
    // line is hit exactly, one 30 px beside it gives the nearest point (-8, 0). An aim behind the
    // start is held to (-20, 0), and one still ahead leaves the missile where it is.
    const m = launch({ tx: HERE.x + aim[0], ty: HERE.y + aim[1], vx: 200 });
    missileFuze(m, 0.1, 324);
    assert.deepEqual([Math.round(m.x - HERE.x), Math.round(m.y - HERE.y)], at, `aim ${aim}`);
  }
});

test('too many missiles: the oldest cheap ones go, the expensive ones stay', () => {
  const bystander = dummy('TANK', 'enemy', 500);
  wait(1 / 60);
  // These loops and the line after them make 320 missiles, 70 more than may stay. The 69 anti-air
  // missiles aged 0.5 s or more go, and so does the plain one aged 1 s. All 200 silo missiles
  // stay, together with the 50 youngest anti-air missiles, aged 0 to 0.49 s.
  for (let i = 0; i < 200; i++) launch({ siloMissile: true, phase: 'rising' });
  for (let i = 0; i < 119; i++) launch({ fighterMissile: true, age: i / 100 });
  launch({ age: 1 });
  // A step of zero seconds: nothing flies, so only the limit can remove a missile.
  updateMissiles(0);
  assert.equal(field.missiles.length, 250);
  const chasers = field.missiles.filter((m) => m.fighterMissile);
  assert.equal(chasers.length, 50);
  assert.ok(chasers.every((m) => m.age < 0.5));
  assert.equal(lost(bystander), 100, 'the removed warhead hits its aim, anti-air missiles only disappear');
});

test('delayed actions run in game time and in order, and those that they add wait for the next frame', () => {
  const ran: string[] = [];
  combatTimeout(() => {
    ran.push('first');
    combatTimeout(() => ran.push('asked for'), 0);
  }, 400);
  combatTimeout(() => ran.push('second'), 400);
  // Nothing is due before `clock.gameTime` moves. The delays are in milliseconds and the clock in
  // seconds, so adding 0.5 passes both delays of 400. The inner action has a delay of 0, yet it
  // must wait for the next call, or actions that keep adding others could hold up a frame forever.
  runDueTimers();
  assert.deepEqual(ran, []);
  clock.gameTime += 0.5;
  runDueTimers();
  assert.deepEqual(ran, ['first', 'second']);
  runDueTimers();
  assert.equal(ran[2], 'asked for');
});

test('an anti-air missile flies 30 % longer than it needs for its range, but at least 3 s', () => {
  assert.deepEqual(
    [100, 768].map((range) => +samMissileLife(range).toFixed(3)),
    [3, 3.286],
  );
});
