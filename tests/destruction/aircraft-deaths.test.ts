/*
 * Follows an aircraft from the hit to the ground: how its death is drawn, how high it rises, where
 * it comes down and which pieces it sheds. aircraftDeathResult picks the outcome by chance,
 * applyCrashTrajectory turns it into a fall, and repeated calls of moveDead carry that fall out.
 * Pieces are entries of type acPart in field.effects, which ageEffects moves on. The tests share
 * field, view and the tile map, so they empty the effects and set the ground themselves before
 * they count.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  airCrashAlt,
  airCrashPeakAlt,
  aircraftDeathResult,
  applyCrashTrajectory,
} from '../../src/match/destruction/aircraft';
import { spawnAircraftDeathParts } from '../../src/match/destruction/aircraft-parts';
import { makeDeathContext } from '../../src/match/destruction/cause';
import { moveDead } from '../../src/match/destruction/dead-motion';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { ageEffects } from '../../src/match/effects/ageing';
import { type Fallen, fallen, makeUnit } from '../../src/match/world/entity';
import { T_WATER } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import type { AircraftDeathOutcome, DeathKind } from '../../src/match/world/records/effects';
import { field, ground, view } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { countEffects, emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  // A fixed seed makes the draws repeat from run to run, so the shares and parts below can't fail
  // now and then by bad luck.
  seedChance(3);
  Object.assign(field, { effects: [], remains: [], blasts: [] });
  // The camera has 1000, 1000 in view, where the aircraft of these tests fall. Outside the view,
  // explosions and debris are left out.
  Object.assign(view, { viewW: 800, viewH: 600, camX: 600, camY: 700, camZoom: 1 });
});

test('gunfire brings an aircraft down in one piece, a near blast tears it apart, a lost rotor makes it spin', () => {
  // The last four numbers are shares of all deaths. Breakup, spin and dive need not add up to 1:
  // for a FIGHTER hit by a bullet they make 0.55, and the rest end in some other mode.
  const cases: [UnitType, DeathKind, power: number, breakup: number, spin: number, dive: number, burning: number][] = [
    ['FIGHTER', 'bullet', 1, 0, 0.15, 0.4, 0.26],
    ['FIGHTER', 'heavyBullet', 1, 0, 0.15, 0.4, 0.4],
    ['FIGHTER', 'fire', 1, 0, 0.15, 0.4, 1],
    ['FIGHTER', 'explosion', 1, 0.29, 0.39, 0.25, 0.57],
    ['FIGHTER', 'highExplosive', 1, 1, 0, 0, 0.92],
    ['HELICOPTER', 'bullet', 1, 0, 0.36, 0.3, 0.26],
    ['MINI_DRONE', 'bullet', 1, 0.72, 0.04, 0.11, 0.26],
  ];
  for (const [type, kind, power, ...expected] of cases) {
    const plane = makeUnit(type, 1000, 1000, 'player');
    const cause = makeDeathContext(kind, { x: 1000, y: 1000, power });
    // With 4000 draws the standard error of a share is at most 0.008, so the tolerance of 0.03
    // forgives chance but not a clear change of the odds.
    const all = Array.from({ length: 4000 }, () => aircraftDeathResult(plane, cause));
    const share = (fits: (death: AircraftDeathOutcome) => boolean) => all.filter(fits).length / all.length;
    const modes = (['breakup', 'spin', 'dive'] as const).map((mode) => share((death) => death.mode === mode));
    const seen = [...modes, share(({ burning }) => burning)];
    assert.ok(
      seen.every((odds, i) => Math.abs(odds - expected[i]) < 0.03),
      `${type}, ${kind}: ${seen}`,
    );
    for (const death of all) {
      assert.ok(death.parts >= 1 && death.parts <= 6 && death.rotorsLost <= 2 && Math.abs(death.spinRate) <= 9);
      // The drift is limited to 90; the small excess allows for rounding in the square root.
      assert.ok(Math.hypot(death.driftVX, death.driftVY) < 90.001 && death.fallTime <= 2.8);
      // An aircraft that breaks up has no fall of its own, so a fall time of 0 and the mode
      // 'breakup' must go together.
      assert.equal(death.fallTime === 0, death.mode === 'breakup');
      if (death.rotorsLost > 0) assert.ok(death.mode === 'spin' || death.mode === 'breakup');
    }
  }
});

test('a shot-down aircraft first rises from its flying height, then falls to the ground', () => {
  const peaks: [UnitType, number][] = [
    ['MINI_DRONE', 43.37],
    ['DEATHRAY', 129],
    ['DRONE_CARRIER', 225],
    ['FIGHTER', 250],
  ];
  for (const [type, peak] of peaks) assert.ok(Math.abs(airCrashPeakAlt(type) - peak) < 0.01, type);
  // In a fall of 2 seconds from 40 with a peak of 240, the climb takes 0.3 seconds and is half
  // done at 0.15, at 140. The remaining 1.7 seconds lead down to 0, with 120 halfway at 1.15.
  // Later times stay at 0.
  const heights = [0, 0.15, 0.3, 1.15, 2, 9].map((t) => Math.round(airCrashAlt(t, 2, 40, 240)));
  assert.deepEqual(heights, [40, 140, 240, 120, 0, 0]);
  // A short fall has a shorter climb: of 0.7 seconds it takes 30 percent, so the peak is reached
  // at 0.21 and not at 0.3.
  assert.equal(airCrashAlt(0.21, 0.7, 40, 240), 240);
});

/** An aircraft that starts to fall at 1000, 1000 and takes `seconds` to reach the ground. */
function falling(type: UnitType, seconds: number): Fallen {
  const plane = fallen(makeUnit(type, 1000, 1000, 'player'));
  plane.dead = true;
  plane.death.airDeath = aircraftDeathResult(plane, makeDeathContext('bullet'));
  // The drawn outcome may have any mode, so the trajectory is set afterwards: a dive with a drift
  // of 40 pixels per second along x.
  applyCrashTrajectory(plane, 'dive', seconds, 40, 0, 0, 0);
  return plane;
}

test('a fallen aircraft burns on the ground, and stops burning in the sea', () => {
  const land = (cameraX: number, wet: boolean) => {
    field.effects = [];
    view.camX = cameraX;
    ground.tileMap!.fill(wet ? T_WATER : 0);
    const plane = falling('AWACS', 1);
    // The aircraft starts with the opposite of what is expected at the end, so the landing itself
    // must light the fire or put it out.
    plane.death.burning = wet;
    for (let i = 0; i < 30; i++) moveDead(plane, 0.05);
    // The aircraft has drifted 40 px and come down where its shadow was.
    assert.ok(Math.abs(plane.x - 1054) < 3);
    const scorch = field.effects.find(({ type }) => type === 'scorch');
    // In the sea there is no burn mark, and the check then compares plane.x with itself and
    // passes.
    assert.equal(scorch?.x ?? plane.x, plane.x);
    return [
      plane.death.burning,
      (scorch?.scorchR ?? 0) > 24 * 0.85 * 1.7,
      countEffects('explosion'),
      countEffects('debris'),
      countEffects('splash'),
    ];
  };
  assert.deepEqual(land(600, false), [true, true, 1, 7, 0]);
  // Out of view the fire and the burn mark remain, while the explosion and the debris are dropped.
  // In the sea, one splash is left of five.
  assert.deepEqual(land(3000, false), [true, true, 0, 0, 0]);
  assert.deepEqual(land(600, true), [false, false, 0, 0, 5]);
  assert.deepEqual(land(3000, true), [false, false, 0, 0, 1]);
});

function partsOf(plane: Fallen, death: Partial<AircraftDeathOutcome>, offscreen = false): (string | undefined)[] {
  field.effects = [];
  // Rotors and impulse are zero unless a test asks for them, so the list returned depends on the
  // values that the test passes in.
  plane.death.airDeath = { ...plane.death.airDeath!, rotorsLost: 0, impulse: 0, ...death };
  spawnAircraftDeathParts(plane, plane.death.airDeath, offscreen, 1);
  return field.effects.filter(({ type }) => type === 'acPart').map(({ acPartId }) => acPartId);
}

test('an aircraft loses only parts that it had, and a heavy one breaks up while it falls', () => {
  const fighter = falling('FIGHTER', 2);
  fighter.id = 7;
  assert.deepEqual(partsOf(fighter, { parts: 2 }), ['fstabR', 'ffinL']);

  const carrier = falling('DRONE_CARRIER', 0);
  // Its two lost rotors come off as thruster pods too, which makes six with the four parts and
  // leaves no rotor debris.
  assert.deepEqual(partsOf(carrier, { parts: 4, rotorsLost: 2 }), Array(6).fill('thrusterpod'));
  assert.equal(countEffects('rotordebris'), 0);

  const gunship = falling('GUNSHIP', 0);
  // Two wings and two pylons are all it has to lose, so the fifth part is a plain shard. The
  // rotors are counted apart from these.
  assert.deepEqual(partsOf(gunship, { parts: 5, rotorsLost: 2 }), ['stubwing', 'stubwing', 'pylon', 'pylon', 'shard']);
  assert.equal(countEffects('rotordebris'), 2);

  const bomber = falling('BOMBER', 0.7);
  for (const offscreen of [false, true]) {
    // The first round ends with the bomber on the ground, so the second needs a new fall.
    applyCrashTrajectory(bomber, 'dive', 0.7, 0, 0, 0, 0);
    assert.equal(partsOf(bomber, { parts: 4 }, offscreen).length, offscreen ? 0 : 1);
    // One second outlasts the fall of 0.7. The counters must come out the same in both rounds,
    // although out of view no first part appears: shedding goes on whether or not it can be seen.
    for (let i = 0; i < 20; i++) moveDead(bomber, 0.05);
    // The last part was still on the bomber when it hit the ground.
    assert.deepEqual([bomber.death.crashShedIdx, bomber.death.crashShed], [3, 1]);
  }
});

test('pieces of an aircraft break again at most twice, and never in the sea', () => {
  const gunship = falling('GUNSHIP', 0);
  const generations = (wet: boolean) => {
    ground.tileMap!.fill(wet ? T_WATER : 0);
    const seen = new Set<number>();
    for (let round = 0; round < 30; round++) {
      partsOf(gunship, { parts: 6 });
      // In the sea each part is made due to break at once. If it still stays whole, that is due to
      // the water and not to chance.
      for (const part of field.effects)
        if (wet && part.type === 'acPart') Object.assign(part, { acSplitAt: -1, acShatter: true });
      for (let i = 0; i < 300; i++) {
        ageEffects(1 / 60);
        for (const { type, acGen } of field.effects) if (type === 'acPart') seen.add(acGen ?? 0);
      }
      // After 5 seconds the sea has taken the pieces; on land some may still be lying about.
      assert.ok(!field.effects.some(({ type }) => type === 'acPart') || !wet);
    }
    return [...seen].sort();
  };
  assert.deepEqual(generations(false), [0, 1, 2]);
  assert.deepEqual(generations(true), [0]);
});

test('a parked aircraft is destroyed where it stands', () => {
  const parked = makeUnit('BOMBER', 1000, 1000, 'player');
  parked.state = 'docked';
  // Bullets don't break up the flying FIGHTER in the first test, so the breakup here comes from
  // being docked. No fall follows, and no part is left to shed later.
  spawnDeathEffects(parked, makeDeathContext('bullet'));
  const { mode, parts } = parked.death!.airDeath!;
  assert.deepEqual([mode, parts >= 3, parked.death!.crashFall, parked.death!.crashShed], ['breakup', true, 0, 0]);
});
