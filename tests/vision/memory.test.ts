import assert from 'node:assert/strict';
import { after, beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { updateFog } from '../../src/match/vision/fog';
import { isEntityKnown } from '../../src/match/vision/known';
import { isEntityVisible } from '../../src/match/vision/queries';
import {
  bldgMemory,
  rememberedBuildingAt,
  resetBuildingMemory,
  updateBuildingMemory,
} from '../../src/match/vision/remembered-buildings';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { TILE } from '../../src/match/world/match-setup';
import { fog, frame } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

let scout: Unit;
/** How many pictures of buildings were taken and are still kept. */
let pictures = 0;

beforeEach(() => {
  emptyWorld();
  fog.fogMap = new Uint8Array(160 * 160);
  resetBuildingMemory();
  // Zeroed after the reset: if the reset releases records of the previous test, that test's hook
  // is still in place and would lower the counter.
  pictures = 0;
  hooks.bakeBuildingGhost = ({ x, y, w, h, type, side }: Building, key) => {
    pictures++;
    return { cv: {}, half: w, dpr: 1, bytes: 1, key, x, y, w, h, type, side, tick: 0 };
  };
  hooks.releaseBuildingGhost = () => {
    pictures--;
  };
  scout = makeUnit('TANK', 0, 0, 'player');
});
after(() => {
  delete hooks.bakeBuildingGhost;
  delete hooks.releaseBuildingGhost;
});

/** Moves the scout's middle to a tile and lets the side look and remember. */
function lookFrom(tx: number, ty: number): void {
  scout.x = (tx + 0.5) * TILE;
  scout.y = (ty + 0.5) * TILE;
  // The order matters: the fog is computed for the scout's new place before the memory is updated
  // from what is in sight.
  refillFrameLists(0);
  updateFog();
  updateBuildingMemory();
}

test('a building that is destroyed in the fog is remembered until a corner of its ground is seen again', () => {
  const plant = makeBuilding('POWER_PLANT', 50, 50, 'enemy');
  // From `edge`, the scout sees the plant's left column, but not its middle, whose tile is the key in `bldgMemory`.
  const edge = 50 - Math.ceil(scout.vision / TILE);
  lookFrom(edge, 50);
  assert.equal(isEntityVisible(plant), true);
  assert.equal(rememberedBuildingAt(plant.x, plant.y), null, 'a building in sight isn’t remembered');
  lookFrom(90, 90);
  assert.equal(isEntityVisible(plant), false);
  assert.equal(isEntityKnown(plant), true);

  plant.dead = true;
  lookFrom(91, 90);
  // Asked at the middle of the right edge, not at the centre: the whole ground of the building
  // answers, although its record is filed under one tile.
  assert.equal(rememberedBuildingAt(plant.x + plant.w / 2, plant.y)?.type, 'POWER_PLANT');

  lookFrom(edge, 50);
  assert.equal(bldgMemory.size, 0);
  assert.equal(pictures, 0);
});

test('a new building in place of a remembered one stays unknown until it is seen', () => {
  const turret = makeBuilding('GUN_TURRET', 50, 50, 'enemy');
  lookFrom(50, 50);
  lookFrom(90, 90);
  turret.dead = true;
  const successor = makeBuilding('AA_TURRET', 50, 50, 'enemy');
  // The successor stands on the same tiles, so the old record must neither reveal it nor be
  // dropped while the place is in fog.
  lookFrom(91, 90);
  assert.equal(isEntityKnown(successor), false);
  assert.equal(rememberedBuildingAt(turret.x, turret.y)?.type, 'GUN_TURRET');
  lookFrom(50, 50);
  assert.equal(isEntityKnown(successor), true);
  // A leftover second record would add a comma and another type to the joined text.
  assert.equal([...bldgMemory.values()].map((record) => record.type).join(), 'AA_TURRET');
  assert.equal(pictures, 1);
});

test('the pictures of a base are taken over several updates, and again only when a building looks different', () => {
  const walls = Array.from({ length: 20 }, (_, i) =>
    makeBuilding('WALL', 50 + (i % 5), 50 + Math.floor(i / 5), 'enemy'),
  );
  makeBuilding('WALL', 49, 49, 'player');
  // At most eight pictures are taken per update, so twenty walls need three: 8, 16, 20. The fourth
  // look adds nothing, and the player's own wall gets no record, or the count would reach 21.
  for (const count of [8, 16, 20, 20]) {
    lookFrom(52, 52);
    assert.equal(bldgMemory.size, count);
  }
  const record = () => [...bldgMemory.values()].find(({ x, y }) => x === walls[0].x && y === walls[0].y);
  const first = record();
  walls[0].hp = walls[0].maxHp * 0.9;
  lookFrom(52, 52);
  assert.equal(record(), first);
  // At 90 % of its hit points the wall kept its record; at 70 % it gets a new one. The old picture
  // is released, so the count stays at 20.
  walls[0].hp = walls[0].maxHp * 0.7;
  lookFrom(52, 52);
  assert.notEqual(record(), first);
  assert.equal(pictures, 20);
});

test('a dived boat is known while it is detected, or on its way up or down', () => {
  const boat = makeUnit('SUBMARINE', 50 * TILE, 50 * TILE, 'enemy');
  boat.subSurfaced = false;
  boat.subDivePhase = null;
  lookFrom(50, 50);
  // Cleared after the look, so that whatever the updates found can't decide the result. The scout
  // is right beside the boat, yet nearness alone doesn't make it known.
  frame.detectedSubIds.clear();
  assert.equal(isEntityKnown(boat), false);
  frame.detectedSubIds.add(boat.id);
  assert.equal(isEntityKnown(boat), true);
  frame.detectedSubIds.clear();
  boat.subDivePhase = 'surfacing';
  assert.equal(isEntityKnown(boat), true);
});
