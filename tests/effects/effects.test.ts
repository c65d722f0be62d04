import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { ageEffects } from '../../src/match/effects/ageing';
import { blastNear } from '../../src/match/effects/blasts';
import { effectBudget } from '../../src/match/effects/bursts';
import { ageMarks, makeWake, trimTracks, trimWakes } from '../../src/match/effects/marks';
import { allocEffect, spawnEffect, trimEffects } from '../../src/match/effects/pool';
import { blankEffect } from '../../src/match/effects/record';
import { triggerScreenShake, updateScreenShake } from '../../src/match/effects/screen-response';
import { issueAttack } from '../../src/match/orders/attacks';
import { issueMove } from '../../src/match/orders/moves';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { showImpact } from '../../src/match/strikes/impact-show';
import { makeUnit } from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { FOG_VISIBLE, T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import type { Effect, EffectKind, TrackMark } from '../../src/match/world/records/effects';
import { clock, field, fog, ground, match, options, shock, view } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  field.effects = [];
  Object.assign(view, { viewW: 800, viewH: 600, camX: 0, camY: 0, camZoom: 1 });
  shock.shakeIntensity = 0;
  Object.assign(fog, { noFog: true, fogMap: null });
});

function count(type: EffectKind): number {
  return field.effects.filter((effect) => effect.type === type).length;
}

test('when there are too many effects, scorch marks and the newest effects stay', () => {
  for (let i = 0; i < 60; i++) spawnEffect('scorch', 100, 100);
  for (let i = 0; i < 500; i++) spawnEffect('smoke', 100, 100);
  ageEffects(0.1);
  for (let i = 0; i < 100; i++) spawnEffect('debris', 100, 100);
  assert.ok(field.effects.length <= 600);
  assert.deepEqual([count('scorch'), count('debris')], [60, 100]);
  trimEffects(1000, 0);
  assert.deepEqual([count('scorch'), field.effects.length], [60, 60]);
});

test('smoke is removed before explosions when there is too much of both', () => {
  for (let i = 0; i < 50; i++) spawnEffect('explosion', 100, 100)!.age = 0.1;
  for (let i = 0; i < 2000; i++) spawnEffect('smoke', 100, 100)!.age = 0.1;
  assert.equal(count('explosion'), 50);
});

test('the blast of a MOAB stays visible however many soldiers it kills', () => {
  spawnEffect('moabblast', 100, 100);
  for (let i = 0; i < 2000; i++) spawnEffect('gore', 100, 100);
  assert.equal(count('moabblast'), 1);
});

test('the oldest scorch mark gives way to a new one, unless the new one would lie on water', () => {
  for (let i = 0; i < 60; i++) spawnEffect('scorch', i, 100)!.age = i === 17 ? 9 : 1;
  ground.tileMap!.fill(T_WATER, 0, 160);
  assert.equal(spawnEffect('scorch', 100, TILE / 2), null);
  assert.ok(field.effects.some(({ x }) => x === 17));
  spawnEffect('scorch', 1000, 1000);
  assert.equal(count('scorch'), 60);
  assert.ok(!field.effects.some(({ x }) => x === 17));
});

test('at most 16 nuclear clouds stand at once, however many warheads land', () => {
  for (let i = 0; i < 300; i++) showImpact('nuclear', 1000, 1000, 1);
  assert.equal(count('nukeblast'), 16);
  assert.equal(count('scorch'), 60);
});

test('an effect record that is used again keeps none of its old values', () => {
  const old = spawnEffect('vehTurret', 1, 1)!;
  const fresh = blankEffect();
  for (const field of Object.keys(fresh)) if (field !== 'particles') Object.assign(old, { [field]: 7 });
  old.age = 99;
  ageEffects(0.1);
  assert.equal(allocEffect(), old);
  assert.deepEqual(old, fresh);
});

test('an effect that is spawned while the others are updated removes none of them', () => {
  for (let i = 0; i < 600; i++) spawnEffect('smoke', 100, 100);
  clock.effectsIterating = true;
  spawnEffect('spark', 100, 100);
  clock.effectsIterating = false;
  assert.equal(field.effects.length, 601);
});

test('a distant blast shakes the view less, and a blast in the fog only if visible ground is near', () => {
  const shakeOf = (intensity: number, x: number, y: number) => {
    shock.shakeIntensity = 0;
    triggerScreenShake(intensity, 0.5, x, y);
    return shock.shakeIntensity;
  };
  assert.equal(shakeOf(10, 400, 300), 10);
  assert.ok(Math.abs(shakeOf(10, 1000, 300) - 2) < 1e-9);
  assert.equal(shakeOf(10, 1001, 300), 0);
  options.screenShakeEnabled = false;
  assert.equal(shakeOf(10, 400, 300), 0, 'the player has switched the shaking off');
  options.screenShakeEnabled = true;

  Object.assign(fog, { noFog: false, fogMap: new Uint8Array(160 * 160) });
  fog.fogMap![5 * 160 + 5] = FOG_VISIBLE;
  const fourTilesOff = 9.5 * TILE;
  assert.equal(shakeOf(8, fourTilesOff, 5.5 * TILE), 0);
  assert.ok(shakeOf(9, fourTilesOff, 5.5 * TILE) > 0);
  for (let i = 0; i < 60; i++) updateScreenShake(1 / 60);
  assert.deepEqual([shock.shakeIntensity, shock.shakeX], [0, 0]);
});

test('when there are too many tracks, those out of view are removed first, then the oldest', () => {
  view.camX = view.camY = 0;
  const mark = (x: number, age: number): TrackMark => ({ x, y: 10, angle: 0, age, utype: 'TANK', seen: true });
  field.tracks = Array.from({ length: 701 }, (_, i) => mark(i % 14 === 13 ? 4000 : 10, i));
  trimTracks();
  assert.equal(field.tracks.length, 600);
  assert.ok(field.tracks.every(({ x }) => x === 10));
  assert.equal(field.tracks[0].age, 54, 'the 50 tracks out of view and the 51 oldest others are gone');
});

test('when a fleet leaves too much foam, the fresh foam behind each ship stays', () => {
  for (let step = 1; step <= 200; step++) {
    // A carrier's foam lasts much longer than a boat's.
    for (let ship = 0; ship < 16; ship++) {
      field.wakes.push({ ...makeWake(), x: 100, y: 100, utype: ship % 2 ? 'PT_BOAT' : 'AIRCRAFT_CARRIER' });
    }
    trimWakes();
    ageMarks(0.1);
    assert.equal(field.wakes.filter(({ age }) => age < 0.95).length, 16 * Math.min(step, 9));
  }
});

test('the more effects there are, the smaller the share of new ones that is spawned', () => {
  assert.deepEqual([240, 420, 5000].map(effectBudget), [1, 0.5, 0.35]);
});

/** Units whose shots are drawn as a flash, a streak or a beam. */
const GUNS: UnitType[] = [
  ...(['INFANTRY', 'SNIPER', 'MORTAR', 'BASTION', 'APC', 'TANK', 'ARTILLERY', 'MEGA_TANK'] as const),
  ...(['TESLA_TANK', 'PRISM_TANK', 'DEATHRAY', 'HELICOPTER', 'GUNSHIP'] as const),
];

test('every shot is drawn from its gun to its target, and all traces of a battle disappear in time', () => {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, { type: 'human' }] });
  Object.assign(view, { viewW: 3000, viewH: 3000 });
  match.sandboxMode = true;
  ground.tileMap!.fill(T_GRASS);
  ground.buildingGrid!.fill(0);
  field.entities.length = 0;
  const duels = GUNS.map((type, i) => {
    const gun = makeUnit(type, 400 + 500 * (i % 5), 400 + 500 * Math.floor(i / 5), 'player');
    const target = makeUnit('TANK', gun.x + 80 * Math.cos(i), gun.y + 80 * Math.sin(i), 'player2');
    target.knockdown = 60;
    issueAttack(gun, target.id);
    return { gun, target };
  });
  const seen = new Set<UnitType>();
  const play = (seconds: number, look = () => {}) => {
    for (let i = 0; i < seconds * 60; i++) {
      stepHeadlessMatch();
      look();
    }
  };
  play(10, () => {
    for (const { gun, target } of duels) {
      const isItsShot = ({ x, y, tx, ty }: Effect) =>
        distBetween(gun, { x, y }) < 50 && distBetween(target, { x: tx, y: ty }) < 20;
      const shots = field.effects.filter(isItsShot);
      if (shots.length > 0) seen.add(gun.type);
      for (const { x, y, angle } of shots) {
        const turn = angle === undefined ? 0 : angle - Math.atan2(target.y - y, target.x - x);
        assert.ok(Math.cos(turn) > 0.9, `the flash of ${gun.type} points to the target`);
      }
    }
  });
  assert.deepEqual([...seen].sort(), [...GUNS].sort());

  for (const { gun, target } of duels) {
    doDamage(target, target.maxHp);
    issueMove(gun, gun.x + 100, gun.y);
  }
  assert.ok(
    duels.some(({ target }) => blastNear(target, 50)),
    'explosions frighten the animals',
  );
  showImpact('nuclear', 1500, 1500, 1);
  /** Names the effects, marks and shaking that are still left of the battle. */
  const traces = () => {
    const { effects, remains, tracks } = field;
    const { screenFlashAlpha, screenVignetteAlpha, shakeIntensity } = shock;
    const lists = Object.entries({ effects, remains, tracks }).filter(([, list]) => list.length > 0);
    const levels = Object.entries({ screenFlashAlpha, screenVignetteAlpha, shakeIntensity });
    return [...lists, ...levels.filter(([, level]) => level > 0)].map(([name]) => name);
  };
  const felt = new Set<string>();
  play(2, () => {
    for (const name of traces()) felt.add(name);
  });
  assert.equal(felt.size, 6, `the battle leaves every kind of trace, not only ${[...felt]}`);
  play(100);
  assert.deepEqual(traces(), []);
});
