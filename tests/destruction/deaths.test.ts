/*
 * Covers what a death leaves behind: the state of a body, the push on survivors, wrecks, burn
 * marks, radiation and damage to the neighbours. makeDeathContext describes the cause, the result
 * functions for infantry work out an outcome from it, and spawnDeathEffects applies a whole death
 * to the world and writes to field. The last test plays an entire battle to show that what the
 * camera sees has no influence on the outcome.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { blastPower, makeDeathContext } from '../../src/match/destruction/cause';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { infantryDeathResult, infantryShoveResult } from '../../src/match/destruction/infantry';
import { addRemains } from '../../src/match/effects/remains';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { buildCombatGrid } from '../../src/match/world/grids';
import { seedChance } from '../../src/match/world/random';
import type { DeathKind, InfantryDeathOutcome } from '../../src/match/world/records/effects';
import { field, match, view } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  seedChance(3);
  Object.assign(field, { effects: [], remains: [], radiationClouds: [], blasts: [] });
  Object.assign(view, { viewW: 800, viewH: 600, camX: 600, camY: 700, camZoom: 1 });
  Object.assign(match, { isMultiplayer: false, isHost: true });
});

test('the nearer a soldier stands to an explosion, the less is left of the body', () => {
  // Power is not in proportion to the damage: 180 gives 3, but 10 gives 0.6 and not 0.17. Without
  // a damage value it is 1.
  assert.deepEqual([blastPower(180), blastPower(10), blastPower()], [3, 0.6, 1]);
  // The last column must match exactly: within 300 draws each state listed has to turn up, and no
  // other may. More power widens the zones, so at 6.75 a soldier still turns to ash at 160, but no
  // longer at 170.
  const cases: [DeathKind, power: number, distance: number, left: InfantryDeathOutcome['corpse'][]][] = [
    ['bullet', 1, 5, ['intact']],
    ['fire', 1, 5, ['intact']],
    ['explosion', 1, 5, ['gibbed', 'dismembered', 'thrown']],
    ['explosion', 1, 15, ['dismembered', 'thrown']],
    ['explosion', 1, 30, ['thrown']],
    ['highExplosive', 1, 20, ['gibbed', 'dismembered', 'thrown']],
    ['highExplosive', 6.75, 160, ['ashed']],
    ['highExplosive', 6.75, 170, ['gibbed', 'dismembered', 'thrown']],
  ];
  for (const [kind, power, distance, left] of cases) {
    const soldier = makeUnit('INFANTRY', 1000 + distance, 1000, 'player');
    const cause = makeDeathContext(kind, { x: 1000, y: 1000, power });
    const seen = new Set<string>();
    for (let i = 0; i < 300; i++) {
      const death = infantryDeathResult(soldier, cause);
      seen.add(death.corpse);
      // The lost limbs are the bits set in one number. For 5 the text is 101, without zeros 11,
      // and its length gives 2 limbs.
      const limbs = death.lost.toString(2).replaceAll('0', '').length;
      assert.ok(limbs <= death.parts && death.blood <= 60 && death.impulse <= 190 && death.parts <= 10);
      // Limbs are missing exactly when the body counts as dismembered; the other states must leave
      // the bits at 0.
      assert.equal(limbs > 0, death.corpse === 'dismembered');
    }
    assert.deepEqual([...seen].sort(), left.sort(), `${kind} at ${distance}`);
  }
});

test('a blast throws surviving soldiers at a speed that depends on its power and distance', () => {
  const thrown = (kind: DeathKind, power: number, distance: number) => {
    const soldier = makeUnit('INFANTRY', 1000 + distance, 1000, 'player');
    // The soldier stands due east of the blast, so a push straight away from it has an ix of 1.
    // Where there is no push, the direction is 0 as well.
    const { speed, ix, down } = infantryShoveResult(soldier, makeDeathContext(kind, { x: 1000, y: 1000, power }));
    return [Math.round(speed), ix, Math.round(down * 100) / 100];
  };
  assert.deepEqual(thrown('explosion', 0.75, 5), [0, 0, 0]);
  // An explosion of power 1 throws at 30 but no longer at 45, where highExplosive still gives 154,
  // though without knocking the soldier down.
  assert.deepEqual(thrown('explosion', 1, 30), [189, 1, 0.8]);
  assert.deepEqual(thrown('explosion', 1, 45), [0, 0, 0]);
  assert.deepEqual(thrown('highExplosive', 1, 45), [154, 1, 0]);
  assert.deepEqual(thrown('bullet', 1, 5), [0, 0, 0]);
});

test('a wreck and its burn mark also appear out of view; a second death replaces them', () => {
  // At x 4000 the tank is far outside the view. The wreck and the burn mark must exist all the
  // same, since the player may look there later; the fire is left out.
  const tank = makeUnit('TANK', 4000, 1000, 'player');
  spawnDeathEffects(tank);
  assert.equal(tank.death!.wreckState, 'wrecked');
  assert.equal(field.effects.filter(({ type }) => type === 'scorch').length, 1);
  assert.equal(field.effects.filter(({ type }) => type === 'fire').length, 0);
  spawnDeathEffects(tank);
  assert.equal(field.remains.length, 1);
});

test('at most 240 remains are kept, and the oldest are removed first', () => {
  // The seed serves as a number for each entry. With 241 added, number 0 has to go and number 1
  // moves to the front.
  for (let seed = 0; seed < 241; seed++) addRemains({ kind: 'ash', x: 0, y: 0, ang: 0, seed, age: 0, life: 20 });
  assert.equal(field.remains.length, 240);
  assert.equal((field.remains[0] as { seed: number }).seed, 1);
});

test('an exploding reactor hurts the units near it, except parked aircraft; on a guest it hurts none', () => {
  const plant = makeBuilding('NUCLEAR_PLANT', 30, 30, 'player');
  const near = makeUnit('HEAVY_TANK', plant.x + 90, plant.y, 'player');
  const far = makeUnit('HEAVY_TANK', plant.x + 181, plant.y, 'player');
  const parked = makeUnit('FIGHTER', plant.x + 90, plant.y, 'player');
  parked.state = 'docked';
  // No match step runs here, so the grid is filled by hand for the explosion to find the units in
  // it.
  buildCombatGrid([near, far, parked], [plant]);
  // The guest's turn comes first, while the tank is unhurt. The host's explosion then takes 150
  // once, which shows that the first took nothing.
  Object.assign(match, { isMultiplayer: true, isHost: false });
  spawnDeathEffects(plant);
  assert.equal(near.hp, near.maxHp);
  Object.assign(match, { isMultiplayer: false, isHost: true });
  spawnDeathEffects(plant);
  assert.deepEqual(
    [near, far, parked].map((unit) => unit.maxHp - unit.hp),
    [150, 0, 0],
  );
  // Both explosions leave a cloud, so the guest gets the radiation cloud even though it deals no
  // damage.
  assert.equal(field.radiationClouds.length, 2);
});

test('a battle ends the same wherever the camera looks', () => {
  const fight = (place: { viewW: number; viewH: number; camX: number; camY: number }) => {
    startHeadlessMatch({ seed: 5, seats: ['normal', 'normal'] });
    // The camera is placed after the start and before the first step, so the whole battle runs
    // under it.
    Object.assign(view, place);
    const armies: UnitType[] = ['INFANTRY', 'TANK', 'ROCKET_LAUNCHER', 'GRENADIER'];
    for (let i = 0; i < 40; i++) {
      const row = 2400 + Math.floor(i / 8) * 25;
      makeUnit(armies[i % 4], 2400 + (i % 8) * 25, row, 'player');
      makeUnit(armies[i % 4], 2650 + (i % 8) * 25, row, 'enemy');
      if (i < 12) makeUnit('SHEEP', 2380 + i * 40, 2560, 'neutral');
    }
    // This makes 1200 steps, or 20 seconds at 60 steps per second.
    for (let i = 0; i < 20 * 60; i++) stepHeadlessMatch();
    // Survivors are compared to the last digit. If a visible effect took a number from the chance
    // that the fight uses, later shots would differ and positions and health would drift apart.
    return field.entities.filter(({ dead }) => !dead).map(({ id, x, y, hp }) => [id, x, y, hp]);
  };
  // This view covers both armies and the sheep; the other two, one of them of no size, see none of
  // the battle.
  const seen = fight({ viewW: 1600, viewH: 900, camX: 1900, camY: 2000 });
  assert.deepEqual(fight({ viewW: 0, viewH: 0, camX: 0, camY: 0 }), seen);
  assert.deepEqual(fight({ viewW: 800, viewH: 600, camX: 0, camY: 0 }), seen);
});
