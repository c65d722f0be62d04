/*
 * Places Missile Shields at `HERE` and hangs enemy missiles in the air to the east, to see when an
 * interceptor starts and what it does. Most missiles here hang still through `HANGING`, so they
 * keep their distance and disappear only when they are shot down. An interceptor is itself a
 * missile in `field.missiles`, marked by `interceptor`, so one list tells both who fired and what
 * is left.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeMissile } from '../../src/match/strikes/missile';
import { type Building, makeBuilding } from '../../src/match/world/entity';
import { type SideKey, T_GRASS, TILE } from '../../src/match/world/match-setup';
import type { Missile } from '../../src/match/world/records/strikes';
import { getSlot } from '../../src/match/world/seats';
import { field } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HANGING, HERE, openRange, wait } from './range';

beforeEach(() => openRange(T_GRASS));

const STEP = 1 / 60;

/**
 * `south` is in tiles, so that a second shield can stand beside the first one.
 */
function shield(fields: Partial<Building> = {}, south = 0): Building {
  const building = makeBuilding('MISSILE_SHIELD', 32, 20 + south, 'player');
  return Object.assign(building, { powered: true }, fields);
}

/** A missile that hangs in the air `tiles` tiles east of `HERE`. */
function threat(tiles: number, fields: Partial<Missile> = { scudMissile: true }, side: SideKey = 'enemy'): Missile {
  const at = { x: HERE.x + tiles * TILE, y: HERE.y, tx: HERE.x, ty: HERE.y };
  // `fields` comes after `HANGING`, so a test can undo the hanging and let the missile fly.
  const m = makeMissile({ ...at, ...HANGING, side, damage: 100, aoe: 40, ...fields });
  field.missiles.push(m);
  return m;
}

const interceptors = () => field.missiles.filter((m) => m.interceptor);

/**
 * `tiles` is the distance of the missile. Without a `kind` it is a SCUD, since an undefined
 * argument gives `threat` its default; a given `kind` replaces the SCUD mark instead of adding to
 * it. The pairs around the limit put the reach at level 1 between 27 and 29 tiles.
 */
const CASES: [name: string, fires: boolean, shield: Partial<Building>, tiles: number, kind?: Partial<Missile>][] = [
  ['at a SCUD in reach', true, {}, 27],
  ['at a SCUD out of reach', false, {}, 29],
  ['farther at level 2', true, { upgradeLevel: 2 }, 35],
  ['farther still at level 3', true, { upgradeLevel: 3 }, 39],
  ['at a tactical missile', true, {}, 10, { tacticalMissile: true }],
  ["at a submarine's missile", true, {}, 10, { subMissile: true }],
  ['at a HIMARS rocket', false, {}, 10, { himarsRocket: true }],
  ["at a Battleship's missile", false, {}, 10, { battleshipMissile: true }],
  ['without power', false, { powered: false }, 10],
  ['without interceptors', false, { ammo: 0 }, 10],
  ['while under construction', false, { constructing: true }, 10],
];

for (const [name, fires, fields, tiles, kind] of CASES) {
  test(`a Missile Shield ${fires ? 'fires' : 'does not fire'} ${name}`, () => {
    shield(fields);
    threat(tiles, kind);
    // A single step: a shield that may fire does so in the first frame.
    wait(STEP);
    assert.equal(interceptors().length, fires ? 1 : 0);
  });
}

test('a Missile Shield spares missiles of its own side and its allies', () => {
  shield();
  threat(5, { scudMissile: true }, 'player');
  threat(5);
  // Until here the second missile is hostile and in reach. Only the common team makes the shield
  // spare it.
  for (const side of ['player', 'enemy'] as const) getSlot(side)!.team = 1;
  wait(STEP);
  assert.equal(interceptors().length, 0);
});

test('two shields fire at different missiles, and each waits before it fires again', () => {
  shield();
  shield({}, 1);
  const threats = [threat(20), threat(20), threat(20)];
  wait(STEP);
  // One interceptor for each of the first two missiles. If both shields picked the same one, an
  // interceptor would be wasted and the second missile would get through.
  assert.deepEqual(
    interceptors().map((m) => m.targetMissileRef),
    threats.slice(0, 2),
  );
  wait(1.9);
  assert.ok(field.missiles.includes(threats[2]), 'no shield is ready for the third missile yet');
  wait(3);
  assert.equal(field.missiles.length, 0);
});

test('a Missile Shield that had run out of interceptors fires a new one at once', () => {
  const last = shield({ ammo: 1 });
  threat(20);
  threat(20);
  wait(STEP);
  // A single frame lies between the two shots, while in the test above a shield isn't ready again
  // after 1.9 s. So the wait between shots must not hold back a shield that was empty.
  last.ammo = 1;
  wait(STEP);
  assert.equal(interceptors().length, 2);
});

test('a missile that is shot down harms nobody', () => {
  shield();
  const target = dummy('TANK', 'player', 40);
  // This one really flies: `risingLaunch` is off and it heads west. At 280 px a second its 800 px
  // take about 2.9 s, so without the interceptor it would have come down beside the tank well
  // within the 5 s.
  threat(25, { scudMissile: true, risingLaunch: false, vx: -280, angle: Math.PI });
  wait(5);
  assert.deepEqual([field.missiles.length, lost(target)], [0, 0]);
});
