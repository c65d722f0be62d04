/*
 * Checks what a guest works out by himself between two records from the host. `mpGuestVisualTick`
 * advances timers, doors and the slide of dead units in steps of 1/60 s. Results such as a trained
 * tank or a new round of ammunition must not appear, because they have to come from the host. The
 * same tick also works out the power totals, which the last test compares with the buildings on
 * the map.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { getBuildingPower } from '../../src/match/economy/power';
import { refillFrameLists } from '../../src/match/frame-lists';
import type { Building } from '../../src/match/world/entity';
import { type Fields, fieldOf } from '../../src/match/world/fields';
import { sides } from '../../src/match/world/state';
import { UDEF } from '../../src/match/world/units';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';
import { make, openMeadow } from '../every-order';

/** An entity's type, its fields in the last record, and those to check `seconds` later. */
type Trial = [type: Parameters<typeof make>[0], told: Fields, seconds: number, shown: Fields];

/**
 * In the first trial `trainTimer` goes from 1 to 3 in 2 s; in the second it stops at the full
 * training time, however long the host is silent. Fuel falls by 1 per second, but not below -30. A
 * dead tank slides over a gap of 10, but jumps over one of 80, which is closed after two steps.
 */
const TRIALS: Trial[] = [
  // Timers run only while the host's would. Finished training, research and reloading wait for the host's result.
  ['VEHICLE_FACTORY', { trainQueue: ['TANK'], trainTimer: 1 }, 2, { trainTimer: 3 }],
  ['VEHICLE_FACTORY', { trainQueue: ['TANK'], trainTimer: 1 }, 99, { trainTimer: UDEF.TANK.trainTime }],
  ['VEHICLE_FACTORY', { trainQueue: ['TANK'], trainTimer: 1, powered: false }, 2, { trainTimer: 1 }],
  ['VEHICLE_FACTORY', { trainQueue: ['TANK'], trainTimer: 1, constructing: true }, 2, { trainTimer: 1 }],
  ['TECH_CENTER', { researchKey: 'radarRange', researchTimer: 1 }, 2, { researchTimer: 3 }],
  ['SAM_TOWER', { ammo: 1 }, 99, { ammo: 1, ammoReloadTimer: 8 }],
  ['TACTICAL_LAUNCHER', { ammoQueue: 1, attackTimer: 3 }, 4, { ammoReloadTimer: 4, attackTimer: 0 }],
  ['BARRACKS', { doorOpenTimer: 1.5 }, 1, { doorOpen: 1 }],
  ['BARRACKS', { doorOpenTimer: 1.5 }, 4, { doorOpen: 0 }],
  ['MISSILE_LAUNCHER', { siloDoorT: 0 }, 4, { siloDoorT: undefined, doorOpen: 0 }],
  ['BARRACKS', { hp: 1000, mpWireHp: 300 }, 0.8, { hp: 300 }],
  ['FIGHTER', { fuel: 10 }, 4, { fuel: 6 }],
  ['FIGHTER', { fuel: 10, state: 'docked' }, 4, { fuel: 10 }],
  ['FIGHTER', { fuel: 10 }, 99, { fuel: -30 }],
  ['PRISM_TANK', { prismCharging: true }, 3, { prismCharge: 1 }],
  ['PRISM_TANK', { prismCharge: 1 }, 1, { prismCharge: 0 }],
  ['SUBMARINE', { subDivePhase: 'diving', subDiveProgress: 1 }, 2, { subDivePhase: 'diving', subDiveProgress: 0 }],
  ['DREADNOUGHT', { dtAmmo: 1, dtReload: 0, recoil: 1 }, 99, { dtAmmo: 1, dtReload: 20, recoil: 0 }],
  ['SCUD', { scudLoaded: false, scudReloadLeft: 5, recoil: 1 }, 4, { scudLoaded: false, recoil: 0 }],
  ['SCUD', { scudLoaded: false, scudReloadLeft: 5 }, 6, { scudLoaded: true }],
  // Dead units stay until the host removes them, and slide to the place where they lie on the host.
  ['INFANTRY', { dead: true }, 99, { deadTimer: 4 }],
  ['TANK', { dead: true, x: 900, mpRestX: 910, mpRestY: 900, y: 900 }, 0.1, { mpRestX: 910 }],
  ['TANK', { dead: true, x: 900, mpRestX: 910, mpRestY: 900, y: 900 }, 2, { x: 910, mpRestX: undefined }],
  ['TANK', { dead: true, x: 900, mpRestX: 980, mpRestY: 900, y: 900 }, 0.02, { x: 980 }],
];

test('a guest keeps timers and doors running between two records, but leaves the results to the host', () => {
  for (const [type, told, seconds, shown] of TRIALS) {
    openMeadow();
    const entity = make(type, 'player', told);
    for (let step = 0; step < seconds * 60; step++) mpGuestVisualTick(1 / 60);
    for (const [name, value] of Object.entries(shown)) {
      const is = fieldOf(entity, name);
      // Sums of 1/60 s are inexact, so numbers may be off by a little. A field that is missing
      // where a number is expected gives NaN here and fails.
      const isRight = typeof value === 'number' ? Math.abs(value - (is as number)) < 0.02 : is === value;
      assert.ok(isRight, `${type}: ${name} is ${is}, not ${value}, ${seconds} s after ${JSON.stringify(told)}`);
    }
  }
});

test('a guest’s top bar shows the power that his side makes and needs', () => {
  openMeadow();
  const supply = getBuildingPower(make('POWER_PLANT') as Building);
  // `getBuildingPower` is negative for a building that needs power, hence the minus sign.
  const draw = -getBuildingPower(make('BARRACKS') as Building);
  // Neither this unfinished building nor the enemy's plant may count towards the totals.
  make('BARRACKS', 'player', { constructing: true });
  make('POWER_PLANT', 'enemy');
  // The lists are refilled once the last building is made. The tick of 0 s then moves no timer.
  refillFrameLists(0);
  mpGuestVisualTick(0);
  assert.deepEqual([sides.powerMax, sides.powerUsed], [supply, draw]);
});
