/*
 * Checks `updateFog` against a slow model and against known radar ranges, and then checks that
 * artillery depends on what its side sees. The map has one byte per tile, row by row, and `fogMap`
 * is the very array that `updateFog` changes, so the tests read the result straight from it. Radar
 * ranges come from a cache that has to be marked by hand when a test changes research or deploys a
 * truck. The last test plays a real match and brings its own map.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { fogChangedTiles, updateFog } from '../../src/match/vision/fog';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { FOG_HIDDEN, FOG_SEEN, FOG_VISIBLE, T_GRASS, TILE } from '../../src/match/world/match-setup';
import { field, fog, ground, match, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

const SIZE = 160;
let fogMap: Uint8Array;

beforeEach(() => {
  emptyWorld({ player: { team: 1 }, player2: { type: 'ai', team: 1 } });
  fogMap = new Uint8Array(SIZE * SIZE);
  // Test and game share this array. A test that needs another size has to replace both references.
  fog.fogMap = fogMap;
});

const visibleTiles = () => fogMap.reduce((count, value) => count + Number(value === FOG_VISIBLE), 0);

/** The fog map that `updateFog` must produce, found in a slow but simple way: by the distance of every tile. */
function expected(before: Uint8Array): Uint8Array {
  // Relies on hidden < seen < visible: what was visible drops to seen, and hidden tiles stay
  // hidden until a unit sees them.
  const next = before.map((value) => Math.min(value, FOG_SEEN));
  for (const unit of field.entities) {
    if (unit.dead || unit.state === 'garrisoned' || !['player', 'player2'].includes(unit.side)) continue;
    const reach = Math.ceil(unit.vision / TILE);
    const cx = Math.floor(unit.x / TILE);
    const cy = Math.floor(unit.y / TILE);
    // Goes over the tiles of the map, not over the circle, so a unit outside the map needs no
    // special case. Distances run between whole tiles, from the one the unit stands in, and its
    // vision is rounded up to whole tiles.
    for (let i = 0; i < next.length; i++) {
      const dx = (i % SIZE) - cx;
      const dy = Math.floor(i / SIZE) - cy;
      if (dx * dx + dy * dy <= reach * reach) next[i] = FOG_VISIBLE;
    }
  }
  return next;
}

test('each update of the fog shows what the side and its allies see, and lists exactly the tiles that changed', () => {
  // A unit in the corner, one that leaves the map, and some that see nothing for the player.
  const crowd = ['player', 'player2', 'player', 'enemy', 'neutral', 'player'] as const;
  const units = crowd.map((side, i) => makeUnit(side === 'neutral' ? 'RABBIT' : 'TANK', i * 900, i * 700, side));
  makeUnit('INFANTRY', 3000, 100, 'player').state = 'garrisoned';
  updateFog();
  assert.deepEqual(fogMap, expected(new Uint8Array(SIZE * SIZE)));

  for (let pass = 0; pass < 40; pass++) {
    units.forEach((unit, i) => {
      // Each unit moves differently. The last one starts at x = 4500 and goes 51 px east each
      // time, so it crosses the edge at 5120 after 13 passes; the first one leaves to the west.
      unit.x += 17 * (i - 2);
      unit.y -= 11 * (i - 3);
    });
    // What only this unit saw must drop to seen in the next update.
    if (pass === 20) units[0].dead = true;
    // A copy, because `updateFog` overwrites the map in place.
    const before = fogMap.slice();
    updateFog();
    assert.deepEqual(fogMap, expected(before));
    // Only the first `count` entries are valid. They come in no promised order and so are sorted,
    // but a tile listed twice would still fail the comparison.
    const changed = [...fogChangedTiles.at.subarray(0, fogChangedTiles.count)].sort((a, b) => a - b);
    assert.deepEqual(
      changed,
      [...before.keys()].filter((tile) => before[tile] !== fogMap[tile]),
    );
  }
  // Nobody has moved since the last update, so it must neither list a tile nor set the flag again.
  fog.fogDirty = false;
  updateFog();
  assert.deepEqual([fogChangedTiles.count, fog.fogDirty], [0, false], 'a still scene repaints nothing');
});

test('the range of a radar depends on its level, research and power, and on whether it is deployed', () => {
  const reach = () => {
    updateFog();
    const row = fogMap.subarray(80 * SIZE, 81 * SIZE);
    // Counts from column 80, where the things measured here stand, to the last visible tile in the
    // east. Tiles lost since the last call are only seen by then, so a longer range from before
    // doesn't linger.
    return row.lastIndexOf(FOG_VISIBLE) - 80;
  };
  const radar = makeBuilding('RADAR', 79, 79, 'player');
  const rival = makeBuilding('RADAR', 20, 20, 'enemy');
  for (const one of [radar, rival]) Object.assign(one, { upgradeLevel: 3, powered: true });
  assert.equal(reach(), 29);
  assert.equal(fogMap[20 * SIZE + 20], FOG_HIDDEN, 'an enemy’s radar reveals nothing to the player');
  sides.techResearch.player.radarRange = 1;
  // Needed after a direct change to the research, and again when the truck is deployed. The
  // changes of power, the losses and the docking below must take effect without it.
  fog.radarCacheDirty = true;
  assert.equal(reach(), 41);
  radar.powered = false;
  assert.equal(reach(), 14);
  radar.dead = true;

  const truck = makeUnit('MOBILE_RADAR', 80.5 * TILE, 80.5 * TILE, 'player');
  const eyes = Math.ceil(truck.vision / TILE);
  assert.equal(reach(), eyes);
  truck.deployed = true;
  fog.radarCacheDirty = true;
  assert.equal(reach(), 22);
  truck.dead = true;

  const plane = makeUnit('AWACS', 80.5 * TILE, 80.5 * TILE, 'player');
  assert.equal(reach(), 55);
  plane.state = 'docked';
  assert.equal(reach(), Math.ceil(plane.vision / TILE));
});

test('tiles in sight become visible again after the whole map was hidden, or was shown and dimmed again', () => {
  makeUnit('TANK', 800, 800, 'player');
  updateFog();
  const seen = visibleTiles();
  updateFog();
  // The map is changed behind the back of `updateFog` while the tank stands still. The update has
  // to notice that and not take the tiles in sight for visible already.
  fogMap.fill(FOG_HIDDEN);
  updateFog();
  assert.equal(visibleTiles(), seen);

  for (let pass = 0; pass < 3; pass++) {
    updateFog();
    fogMap.fill(FOG_VISIBLE);
  }
  fogMap.fill(FOG_SEEN);
  updateFog();
  assert.equal(visibleTiles(), seen);
  // All tiles were at seen, so the ones in sight are exactly those that change.
  assert.equal(fogChangedTiles.count, seen);
});

test('units see equally far on a larger map', () => {
  Object.assign(ground, { MAP_W: 320, MAP_H: 320, WORLD_W: 10240, WORLD_H: 10240 });
  fog.fogMap = fogMap = new Uint8Array(320 * 320);
  const tank = makeUnit('TANK', 300.5 * TILE, 10.5 * TILE, 'player');
  updateFog();
  const reach = Math.ceil(tank.vision / TILE);
  // The tank is in column 300 of row 10. The outermost tile of its circle is visible and the next
  // one to the west is not. Code that still counted 160 tiles to a row would light up other
  // places.
  assert.equal(fogMap[10 * 320 + 300 - reach], FOG_VISIBLE);
  assert.equal(fogMap[10 * 320 + 299 - reach], FOG_HIDDEN);
});

test('artillery aims at a tank beyond its own sight only when another unit of its side sees the tank', () => {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, { type: 'human' }] });
  match.sandboxMode = true;
  ground.tileMap!.fill(T_GRASS);
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H);
  field.entities.length = 0;
  const gun = makeUnit('ARTILLERY', 2000, 2000, 'player');
  // The gun must hold its place. The prey is one tile within its range but beyond its sight, and
  // by driving closer the gun could see it without help.
  gun.order.holdPos = { x: gun.x, y: gun.y };
  const prey = makeUnit('TANK', 2000 + gun.range - TILE, 2000, 'player2');
  prey.knockdown = 1000;
  const isFiredAt = () => {
    // Five seconds of the match; what counts is the target that the gun has at the end.
    for (let i = 0; i < 5 * 60; i++) stepHeadlessMatch();
    return gun.targetId === prey.id;
  };
  assert.equal(isFiredAt(), false);
  makeUnit('ENGINEER', prey.x, prey.y + 2 * TILE, 'player');
  assert.equal(isFiredAt(), true);
});
