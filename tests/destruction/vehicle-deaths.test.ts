import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeDeathContext } from '../../src/match/destruction/cause';
import { spawnVehicleDeathParts } from '../../src/match/destruction/fragments';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { vehicleDeathResult } from '../../src/match/destruction/vehicles';
import { ageEffects } from '../../src/match/effects/ageing';
import { makeUnit } from '../../src/match/world/entity';
import { seedChance } from '../../src/match/world/random';
import type { DeathKind, EffectKind, VehicleDeathOutcome } from '../../src/match/world/records/effects';
import { clock, field, view } from '../../src/match/world/state';
import { runDueTimers } from '../../src/match/world/timers';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  seedChance(3);
  Object.assign(field, { effects: [], remains: [], blasts: [] });
  Object.assign(view, { viewW: 800, viewH: 600, camX: 600, camY: 700, camZoom: 1 });
});

/** 4,000 random deaths of a vehicle at 1000, 1000. */
function deaths(type: UnitType, kind: DeathKind, power: number, distance: number | null): VehicleDeathOutcome[] {
  const hull = makeUnit(type, 1000, 1000, 'player');
  const blast = distance === null ? { power } : { x: 1000 - distance, y: 1000, power };
  return Array.from({ length: 4000 }, () => vehicleDeathResult(hull, makeDeathContext(kind, blast)));
}

function share(all: VehicleDeathOutcome[], fits: (death: VehicleDeathOutcome) => boolean): number {
  return all.filter(fits).length / all.length;
}

test('the heavier the hit, the more often a vehicle loses its turret', () => {
  const cases: [UnitType, DeathKind, number, number | null, blown: number, shifted: number, burning: number][] = [
    ['TANK', 'highExplosive', 1, 0, 0.78, 0.17, 0.85],
    ['TANK', 'explosion', 1, 0, 0, 0.7, 0.48],
    ['TANK', 'explosion', 0.6, 0, 0, 0.25, 0.35],
    ['TANK', 'explosion', 1, 90, 0, 0.25, 0],
    ['TANK', 'explosion', 1, null, 0, 0.25, 0],
    ['TANK', 'heavyBullet', 1, null, 0, 0.28, 0.22],
    ['TANK', 'fire', 1, null, 0, 0, 1],
    ['SCUD', 'highExplosive', 6, 0, 0, 0, 0.86],
  ];
  for (const [type, kind, power, distance, ...expected] of cases) {
    const all = deaths(type, kind, power, distance);
    const seen = [
      share(all, ({ turret }) => turret === 'blown'),
      share(all, ({ turret }) => turret === 'shifted'),
      share(all, ({ burning }) => burning),
    ];
    const isAsExpected = seen.every((odds, i) => Math.abs(odds - expected[i]) < 0.03);
    assert.ok(isAsExpected, `${type}, ${kind} ${power} at ${distance}: ${seen}`);
    for (const death of all) {
      assert.equal(death.tracks, [0, 1, 1, 2][death.trackMask]);
      assert.ok(death.wheels <= 8 && death.panels <= 8 && death.chunks <= 6 && death.impulse <= 150);
      assert.equal(death.cookoffDelay > 0, death.catastrophic);
      if (death.catastrophic) assert.ok(death.burning && death.tracks === 2);
    }
  }
});

const COOKED_OFF: VehicleDeathOutcome = {
  ...{ catastrophic: true, turret: 'blown', turretSpin: 5, turretVZ: 220, tracks: 2, trackMask: 3 },
  ...{ wheels: 7, panels: 8, chunks: 6, cookoffDelay: 500, burning: true, impulse: 100, shove: 20 },
  ...{ ix: 1, iy: 0, hullSpin: 0, spread: 2.2 },
};

function count(kind: EffectKind, id?: string): number {
  return field.effects.filter(({ type, vehPartId }) => type === kind && (!id || vehPartId === id)).length;
}

test('a destroyed vehicle throws off only parts that its type has, and fewer in a crowded battle', () => {
  spawnVehicleDeathParts(makeUnit('TANK', 1000, 1000, 'player'), COOKED_OFF, false, 1, 5);
  assert.deepEqual([count('vehTurret'), count('vehTrack'), count('debris')], [1, 2, 11]);
  assert.deepEqual([count('vehPart', 'sprocket'), count('vehPart', 'roadwheel')], [1, 6]);
  field.effects = [];
  spawnVehicleDeathParts(makeUnit('APC', 1000, 1000, 'player'), COOKED_OFF, false, 0.35, 5);
  assert.deepEqual([count('vehTurret'), count('vehTrack'), count('debris'), count('vehPart', 'tyre')], [1, 0, 4, 3]);
});

test('a destroyed tank throws off the turret and the tracks that its wreck lacks', () => {
  for (let i = 0; i < 20; i++) {
    field.effects = [];
    const tank = makeUnit('TANK', 1000, 1000, 'player');
    spawnDeathEffects(tank, makeDeathContext('highExplosive', { x: 1000, y: 1000, power: 1 }));
    const { wreckTurret, wreckTracks } = tank.death!;
    assert.deepEqual([count('vehTurret'), count('vehTrack')], [wreckTurret === 'blown' ? 1 : 0, wreckTracks]);
  }
});

test('the pieces of a destroyed vehicle come to rest on the field and disappear 20 s after its death', () => {
  spawnVehicleDeathParts(makeUnit('TANK', 1000, 1000, 'player'), { ...COOKED_OFF, wheels: 0 }, false, 1, 5);
  const thrown = count('vehTurret') + count('vehTrack') + count('vehPart');
  const age = (seconds: number) => {
    for (let i = 0; i < seconds * 60; i++) ageEffects(1 / 60);
  };
  age(5);
  assert.equal(count('vehTurret') + count('vehTrack') + count('vehPart'), 0);
  const lying = field.remains.filter(({ kind }) => kind === 'vpart');
  assert.equal(lying.length, thrown);
  assert.ok(lying.every((piece) => Math.abs(piece.age - 5) < 0.05));
  age(15.1);
  assert.equal(field.remains.length, 0);
});

test('a tank destroyed out of view throws no pieces, but its ammunition still explodes', () => {
  spawnVehicleDeathParts(makeUnit('TANK', 1000, 1000, 'player'), COOKED_OFF, true, 1, 5);
  assert.equal(field.effects.length, 0);
  clock.gameTime += 0.6;
  runDueTimers();
  assert.equal(count('bigexplosion'), 1);
});
