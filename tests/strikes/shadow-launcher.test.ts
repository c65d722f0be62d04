/*
 * Sends drones from launchers that are built in place, and checks their blast, their loss in
 * flight and the reasons for a refusal. `fireShadowDrone` adds the drones to `field.entities` as
 * units, where `drones` finds those still alive. `fly` then moves them, because `wait` from the
 * range only handles missiles, shells and fallout.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { leavesTurnEarly } from '../../src/match/movement/special-movers';
import { prepareFrame } from '../../src/match/step';
import { fireShadowDrone, shadowStrikeRefusal } from '../../src/match/strikes/shadow-launcher';
import { type Building, makeBuilding, type Unit } from '../../src/match/world/entity';
import { T_GRASS, TILE } from '../../src/match/world/match-setup';
import { field } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HERE, openRange } from './range';

beforeEach(() => openRange(T_GRASS));

function launcher(fields: Partial<Building> = {}): Building {
  const built = makeBuilding('SHADOW_LAUNCHER', HERE.x / TILE, HERE.y / TILE, 'player');
  return Object.assign(built, { powered: true, ammo: 1, ...fields });
}

const drones = () => field.entities.filter((e): e is Unit => e.type === 'SHADOW_DRONE' && !e.dead);

/**
 * Asks for the living drones again in every step, so one that has exploded or was shot down is not
 * moved any more.
 */
function fly(seconds: number): void {
  for (let left = seconds * 60; left > 0; left--) {
    prepareFrame(1 / 60, 1 / 60);
    for (const drone of drones()) leavesTurnEarly(drone, 1 / 60);
  }
}

test('every loaded launcher sends a drone, which explodes over its target', () => {
  const east = 400;
  const foe = dummy('TANK', 'enemy', east);
  const friend = dummy('TANK', 'player', east);
  const helicopter = dummy('HELICOPTER', 'enemy', east);
  // The blast reaches the airfield's wall, but not its middle.
  const airfield = makeBuilding('AIRFIELD', Math.floor((HERE.x + east) / TILE), HERE.y / TILE + 4, 'enemy');
  // The launcher without ammo is passed over, so two drones fly. Both explode over the same point:
  // the foe loses 2 × 300, the friend beside it half as much, and the helicopter nothing.
  fireShadowDrone([launcher(), launcher(), launcher({ ammo: 0 })], HERE.x + east, HERE.y);
  assert.equal(drones().length, 2);
  fly(7);
  assert.equal(drones().length, 0);
  assert.deepEqual([lost(foe), lost(friend), lost(helicopter)], [600, 300, 0]);
  assert.ok(lost(airfield) > 0);
});

test('a drone that is shot down harms nobody', () => {
  const foe = dummy('TANK', 'enemy', 200);
  fireShadowDrone([launcher()], foe.x, foe.y);
  fly(2);
  // Two seconds into the flight the drone must still be in the air, or `drones()[0]` would be
  // undefined. The 1000 damage destroys it, and the foe under its aim has to stay unharmed.
  doDamage(drones()[0], 1000, foe);
  fly(3);
  assert.deepEqual([drones().length, lost(foe)], [0, 0]);
});

test('launchers that cannot fire say why', () => {
  const cases: [launchers: Partial<Building>[], says: string | undefined][] = [
    [[{ ammo: 0, ammoReloadTimer: 5 }, { attackTimer: 4.2 }], 'Reloading! (5s)'],
    [[{ attackTimer: 20 }, { powered: false }], 'Cooling down! (20s)'],
    [[{ powered: false }, { constructing: true }], 'No power!'],
    [[{ constructing: true }], 'No launchers ready!'],
    [[{ powered: false }, {}], undefined],
  ];
  for (const [states, says] of cases) {
    // A refusal names a single reason for the whole group. In the first case that is the 5 s
    // reload of the empty launcher, not the 4.2 s for which the other one still cools down. One
    // launcher that is ready is enough for no refusal at all, so the text is undefined in the last
    // case.
    assert.equal(shadowStrikeRefusal(states.map(launcher), HERE.x, HERE.y)?.text, says);
  }
});
