/*
 * Pins down rules that much of the match relies on: curves for effects and missiles, research,
 * peace, garrisons, track marks, map modes and walking. Each test starts from the empty meadow and
 * writes tiles or state directly, then compares exact results. Several expected values depend on
 * the order in which a rule searches or discards, so a change of that order fails here as well.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { T_BRIDGE, T_OIL, T_WATER } from '../../src/match/world/match-setup';
import type { TrackMark } from '../../src/match/world/records/effects';
import {
  applyWallMaterial,
  pendingResearchLevel,
  researchArmorPct,
  researchFireRateBonus,
  researchRangeMult,
} from '../../src/match/world/research';
import {
  blastPower,
  effectBudget,
  ejectGarrison,
  peaceBlocked,
  peaceShields,
  samMissileLife,
  setMapMode,
  siloDoorOpen,
  siloRiseDist,
  trimTracks,
} from '../../src/match/world/rules';
import { clock, field, ground, match, sides, view } from '../../src/match/world/state';
import { findNearestOil, isWalkable, rebuildOilCache, walkableDropNear } from '../../src/match/world/tiles';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

test('curves and budgets', () => {
  // Pairs of actual and expected value. They cover the ends of the curves as well as points
  // between: the effect budget is 1 at 240, half at 420 and still 0.35 at 5000, and the silo door
  // is half open at 0.45, fully at 2, half again at 2.75 and shut at 3.2.
  const cases: [number, number][] = [
    [effectBudget(240), 1],
    [effectBudget(420), 0.5],
    [effectBudget(5000), 0.35],
    [blastPower(180), 3],
    [blastPower(10), 0.6],
    [blastPower(), 1],
    [siloDoorOpen(0.45), 0.5],
    [siloDoorOpen(2), 1],
    [siloDoorOpen(2.75), 0.5],
    [siloDoorOpen(3.2), 0],
    [siloRiseDist({ age: 9 }), 57],
    [samMissileLife(768), 3.2864],
    [samMissileLife(100), 3],
    [researchArmorPct(9), 40],
    [researchArmorPct('x'), 0],
    [researchFireRateBonus(4), 0.28],
  ];
  cases.forEach(([actual, expected], i) => {
    // The tolerance allows for rounded expectations such as 3.2864. The message gives the index,
    // as the pairs have no names; case 3 is `blastPower(180)`.
    assert.ok(Math.abs(actual - expected) < 1e-3, `case ${i}: ${actual}, not ${expected}`);
  });
});

test('research reaches its side alone, and its next price knows what is ordered anywhere', () => {
  sides.techResearch.player.tacticalRange = 2;
  assert.deepEqual(
    [researchRangeMult('player', 'tacticalRange'), researchRangeMult('enemy', 'tacticalRange')],
    [1.25, 1],
  );
  const [first, second] = [makeBuilding('TECH_CENTER', 5, 5, 'player'), makeBuilding('TECH_CENTER', 9, 5, 'player')];
  first.researchKey = 'fireControl';
  second.researchQueue = ['fireControl', 'radarRange'];
  // The level under way in the first centre and the one queued in the second add up to 2; the
  // queued `radarRange` doesn't count.
  assert.equal(pendingResearchLevel(first, 'fireControl', sides.techResearch.player), 2);
  const wall = makeBuilding('WALL', 20, 20, 'player');
  wall.hp = 50;
  sides.techResearch.player.wallMaterial = 2;
  applyWallMaterial('player', true);
  assert.deepEqual([wall.maxHp, wall.hp], [700, 175]);
});

test('the peace closes the ground of others until it ends', () => {
  match.peaceTime = 5;
  ground.peaceCells = new Array(160 * 160).fill('enemy');
  assert.deepEqual(
    [peaceBlocked('player', 3, 3), peaceBlocked('enemy', 3, 3), peaceBlocked('neutral', 3, 3)],
    [true, false, false],
  );
  assert.equal(peaceShields('player', { side: 'enemy' }), true);
  clock.gameTime = 300;
  assert.equal(peaceBlocked('player', 3, 3), false);
});

test('who finds no ground stays in the bunker, unless it is sold', () => {
  ground.tileMap?.fill(T_WATER);
  const bunker = makeBuilding('BUNKER', 50, 50, 'player');
  const crew = [makeUnit('INFANTRY', 0, 0, 'player'), makeUnit('RANGER', 0, 0, 'player')];
  for (const soldier of crew) soldier.state = 'garrisoned';
  // The bunker keeps ids, not units, so each soldier's state and this list have to be set
  // together.
  bunker.garrisoned = crew.map((soldier) => soldier.id);
  assert.equal(ejectGarrison(bunker), 0);
  // The same two soldiers can still be counted here because the refused call left the list
  // untouched. With the flag they are put out even onto water.
  assert.equal(ejectGarrison(bunker, true), 2);
  assert.deepEqual([bunker.garrisoned, crew[1].state, crew[1].x, crew[1].y], [[], 'idle', 51.5 * 32, 50.5 * 32]);
});

test('too many tracks lose those out of view first, then the oldest', () => {
  view.camX = view.camY = 0;
  const mark = (x: number, age: number): TrackMark => ({ x, y: 10, angle: 0, age, utype: 'TANK', seen: true });
  // Every fourteenth mark lies at 4000, out of view: 50 of 701. To get down to 600, another 51
  // must go from the front of the list. Indices 0 to 53 hold 51 near marks and three far ones (13,
  // 27, 41), so the first one left is 54.
  field.tracks = Array.from({ length: 701 }, (_, i) => mark(i % 14 === 13 ? 4000 : 10, i));
  trimTracks();
  assert.equal(field.tracks.length, 600);
  assert.ok(field.tracks.every(({ x }) => x === 10));
  assert.equal(field.tracks[0].age, 54, 'fifty far ones and the fifty-one oldest are gone');
});

test('only a real map mode is taken', () => {
  setMapMode('continental');
  // Plain objects inherit a `toString`, so a careless lookup by name would accept it. The mode set
  // before must remain.
  setMapMode('toString');
  assert.deepEqual([match.mapMode, match.moreOcean], ['continental', true]);
});

test('who may walk where', () => {
  const tiles = ground.tileMap as Uint8Array;
  [T_WATER, T_OIL, T_BRIDGE].forEach((kind, tx) => {
    tiles[tx] = kind;
  });
  makeBuilding('WALL', 4, 0, 'player');
  const walks = (moveType: 'land' | 'sea' | 'amphibious' | 'air') =>
    [0, 1, 2, 3, 4, -1].map((tx) => (isWalkable(tx, 0, moveType) ? 'x' : '.')).join('');
  // Water, oil, bridge, grass, a wall, and a place off the map.
  assert.deepEqual(
    [walks('land'), walks('sea'), walks('amphibious'), walks('air')],
    ['.xxx..', 'x.x...', 'xxxx..', 'xxxxxx'],
  );
});

test('a unit is put down where it was meant to be, else on the nearest ring, left column first', () => {
  const tiles = ground.tileMap as Uint8Array;
  // The point lies in tile 10, 10, which is walkable, so it comes back unchanged and isn't moved
  // to the tile's centre.
  assert.deepEqual(walkableDropNear(333, 335, 'land', 3), { x: 333, y: 335 });
  tiles.fill(T_WATER);
  assert.equal(walkableDropNear(333, 335, 'land', 3), null);
  for (const [tx, ty] of [
    [12, 8],
    [8, 12],
    [8, 11],
  ])
    tiles[ty * 160 + tx] = T_OIL;
  // All three tiles are on the second ring around 10, 10. Column 8 is searched before column 12,
  // and row 11 before row 12, so 8, 11 wins; the result is the centre of that tile.
  assert.deepEqual(walkableDropNear(333, 335, 'land', 3), { x: 8.5 * 32, y: 11.5 * 32 });
  // The tiles were written directly, so the list of oil tiles has to be built again before the
  // search.
  rebuildOilCache();
  // The last argument limits the number of results, not the distance: the tile at distance 3 is
  // included, and the one at 12, 8 is the third nearest and left out.
  assert.deepEqual(findNearestOil(8, 9, 2), [
    { tx: 8, ty: 11, dist: 2 },
    { tx: 8, ty: 12, dist: 3 },
  ]);
});
