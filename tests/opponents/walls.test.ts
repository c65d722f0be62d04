/*
 * Checks how a computer-controlled side plans, builds, enlarges and gives up the ring of walls
 * around its base. `startSide` makes a new world and seat, `settle` adds the buildings that walls
 * wait for, and `step` runs one round of `aiWallStep`, which plans the ring and queues walls.
 * Queued walls only become buildings through `aiReleasePlacements`, which `finishRing` calls after
 * moving the clock. The plan is read from `t.walls`, and `canWalk` tests the real outcome by
 * walking over the map.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { aiReleasePlacements } from '../../src/match/opponents/economy/placement-queue';
import { findBuildSpot } from '../../src/match/opponents/economy/site-search';
import { aiWallStep } from '../../src/match/opponents/economy/wall-upkeep';
import { aiWallExitsOpen } from '../../src/match/opponents/economy/walls/exits';
import { adopt, type Phase, type Turn } from '../../src/match/opponents/turn';
import { type Building, makeBuilding } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_OIL, T_WATER, type TileKind } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import { rebuildOilCache } from '../../src/match/world/oil-spots';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';
import { clock, field, ground } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, setTime, turnOf } from './fixture';

/**
 * The map is square, and a tile is numbered `y * W + x`, so `tile % W` is its column and
 * `Math.floor(tile / W)` its row.
 */
const W = 160;
let t: Turn;
let log: string[];

beforeEach(() => startSide('defensive'));

function startSide(personality: PersonalityKey): void {
  emptyWorld();
  // The cache is derived from the map, so it is rebuilt after `emptyWorld`, and again in `lay`
  // whenever tiles change.
  rebuildOilCache();
  seedChance(7);
  // Tiles held for placements of an earlier case must not block the new side.
  ground.placementHold = new Uint8Array(W * W);
  t = seat(20, personality);
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
}

/** A Command Center with all that has to stand before the first wall. */
function settle(tx: number, ty: number): Building {
  const commandCenter = makeBuilding('COMMAND_CENTER', tx, ty, SIDE);
  // The side finds its Command Center by this id; making the building doesn't set it.
  t.cmdCenter = commandCenter.id;
  makeBuilding('BARRACKS', tx + 5, ty, SIDE);
  makeBuilding('GUN_TURRET', tx, ty + 5, SIDE);
  makeBuilding('GUN_TURRET', tx + 2, ty + 5, SIDE);
  return commandCenter;
}

function lay(kind: TileKind, left: number, top: number, w: number, rows: number): void {
  // The tiles are changed in a copy that then replaces the map, so the old array stays as it was
  // for anything else that holds it.
  const map = new Uint8Array(ground.tileMap!);
  for (let y = top; y < top + rows; y++) map.fill(kind, y * W + left, y * W + left + w);
  ground.tileMap = map;
  rebuildOilCache();
}

/**
 * Returns how many walls were queued. The oil is set anew on each call, so what an earlier step
 * spent doesn't count; `leftOver: false` stands for a turn whose money went into defences.
 */
function step({ oil = 1000, phase = 2 as Phase, leftOver = true } = {}): number {
  setOil(SIDE, oil);
  return aiWallStep(turnOf(t, { phase }), leftOver);
}

/** Lets the side build its ring of walls until the ring is finished. */
function finishRing(): void {
  // A step queues two walls at most, so 200 rounds are enough for a ring of up to 400.
  for (let i = 0; i < 200; i++) {
    step();
    // Time has to pass before the release, because queued walls are not due at once.
    setTime(t, clock.gameTime + 10);
    aiReleasePlacements(t);
  }
}

function walls(): Building[] {
  // Dead entities can still be in the list, as `remove` shows, so they are filtered out.
  return field.entities.filter((e): e is Building => e.isBuilding && !e.dead && e.type === 'WALL');
}

/** Whether one can walk from just below a building to a tile; `shut` tiles can't be entered. */
function canWalk(from: Building, toTx: number, toTy: number, shut: ReadonlySet<number> = new Set()): boolean {
  // For a Command Center at (60, 60) the walk starts at (61, 63), the middle of the row below its
  // three rows.
  const reached = new Set([(from.ty + 3) * W + from.tx + 1]);
  // A `Set` also iterates over values added during the loop, so it serves both as the queue and as
  // the memory of visited tiles.
  for (const tile of reached) {
    for (const next of [tile - 1, tile + 1, tile - W, tile + W]) {
      // Neighbours in number need not be neighbours on the map: tile 159 + 1 is column 0 of the
      // next row. The columns then differ by 159, and the step is rejected.
      const isStep = Math.abs((next % W) - (tile % W)) <= 1;
      if (isStep && isWalkable(next % W, Math.floor(next / W), 'land') && !shut.has(next)) reached.add(next);
    }
  }
  return reached.has(toTy * W + toTx);
}

test('a finished ring of walls closes the base except at its gaps, whatever the ground is like', () => {
  const grounds: { name: string; at: [number, number]; prepare?: () => void }[] = [
    { name: 'a meadow', at: [60, 60] },
    { name: 'a corner of the map', at: [2, 2] },
    { name: 'oil in the way', at: [60, 60], prepare: () => lay(T_OIL, 70, 58, 2, 2) },
    { name: 'a shore', at: [60, 60], prepare: () => lay(T_WATER, 0, 66, W, 20) },
  ];
  for (const { name, at, prepare } of grounds) {
    // This comes before `prepare`, since emptying the world afterwards would wipe out the oil or
    // the water.
    startSide('defensive');
    prepare?.();
    const commandCenter = settle(...at);
    finishRing();
    assert.ok(walls().length > 5, name);
    assert.ok(canWalk(commandCenter, 120, 20), `${name}: the gaps are open`);
    // With the gaps shut, no way out may remain. The check before it would also pass for a ring
    // that was never closed.
    assert.ok(!canWalk(commandCenter, 120, 20, t.walls.wallGaps!), `${name}: only the gaps are open`);
  }
});

test('an outlying building is not walled in, though no gap is planned for it', () => {
  settle(60, 60);
  const outlier = makeBuilding('POWER_PLANT', 78, 60, SIDE);
  finishRing();
  // A wall east of column 78 shows that the ring does reach out to the plant, so the walk from
  // there is a real test.
  assert.ok(walls().some(({ tx }) => tx > 78));
  assert.ok(canWalk(outlier, 120, 20));
});

test('the first gap faces the threat, and the walls there come first', () => {
  settle(60, 60);
  // A bearing of π points towards lower columns, hence the comparisons with column 60, where the
  // Command Center begins.
  t.economy.threatBearing = Math.PI;
  step();
  const [front] = t.walls.wallGapCentres!;
  assert.ok(front % W < 60);
  for (const { tx } of t.economy.placeQueue) assert.ok(tx < 60);
});

test('walls wait for guards and a factory, and leave enough oil for a turret', () => {
  // A wall costs 100 oil and 200 must remain: 299 buys none, 300 buys one, and even 9000 buys no
  // more than two in one step. Whatever a case leaves out falls back on the defaults of `step`.
  const cases: {
    name: string;
    queued: number;
    oil?: number;
    phase?: Phase;
    leftOver?: boolean;
    change?: () => void;
  }[] = [
    { name: 'too little oil', oil: 299, queued: 0 },
    { name: 'oil for one', oil: 300, queued: 1 },
    { name: 'never more than two', oil: 9000, queued: 2 },
    { name: 'the first phase', phase: 1, queued: 0 },
    { name: 'all went into defences', leftOver: false, queued: 0 },
    { name: 'saving', queued: 0, change: () => (t.saving.savingForTech = true) },
    { name: 'one guard', queued: 0, change: () => remove('GUN_TURRET') },
    { name: 'no factory', queued: 0, change: () => remove('BARRACKS') },
    { name: 'a profile without a ring', queued: 0, change: () => adopt(t, 'normal') },
  ];
  for (const { name, queued, change, ...options } of cases) {
    startSide('defensive');
    settle(60, 60);
    // This must follow `settle`, because some changes remove a building that was just made.
    change?.();
    assert.equal(step(options), queued, name);
    assert.equal(getOil(SIDE), (options.oil ?? 1000) - 100 * queued, name);
  }
});

function remove(type: 'GUN_TURRET' | 'BARRACKS'): void {
  // Only the first match dies, so one of the two turrets is left, which is one guard too few.
  field.entities.find((e) => e.type === type)!.dead = true;
}

test('nothing else is built where the walls will stand or in the lanes through their gaps', () => {
  settle(60, 60);
  step();
  for (let i = 0; i < 40; i++) {
    refillFrameLists(0);
    const spot = findBuildSpot(t, 2, 2, 66, 66)!;
    // The range covers the 2 × 2 building and a margin of one tile around it, 16 tiles in all.
    for (let y = spot.ty - 1; y <= spot.ty + 2; y++) {
      for (let x = spot.tx - 1; x <= spot.tx + 2; x++) assert.ok(!t.walls.wallReserved!.has(y * W + x));
    }
  }
});

test('a strip between the ring and the edge of the map is no way out', () => {
  // The gap is at (2, 2). From there one can reach the left and right edges and the bottom
  // corners, but row 0 right of column 1 is sealed off.
  const map = [
    '.#....', //
    '.#####',
    '......',
    '.####.',
    '.####.',
  ].join('');
  const region = { x0: 0, y0: 0, x1: 5, y1: 4 };
  const isBlocked = (tile: number) => map[tile] === '#';
  // With five rows the region is the whole map, so its edges lead nowhere. With six, row 5 lies
  // outside the region; its tiles are past the end of the string and count as unblocked.
  const isOpen = (H: number) => aiWallExitsOpen(6, H, region, () => true, isBlocked, [2 * 6 + 2], []);
  assert.ok(!isOpen(5));
  assert.ok(isOpen(6), 'the map goes on below');
});

test('the walls never cut the base off from the rest of the land', () => {
  // The water leaves only rows 60 and 61 as a crossing to the east, where the walk ends. The
  // threat comes from the upper left, so the gap that faces it is on the wrong side for that.
  lay(T_WATER, 70, 0, 3, 60);
  lay(T_WATER, 70, 62, 3, W - 62);
  const commandCenter = settle(60, 60);
  t.economy.threatBearing = (-3 * Math.PI) / 4;
  finishRing();
  assert.ok(walls().length > 5);
  assert.ok(canWalk(commandCenter, 120, 20));
});

test('when a calm base grows, so does its ring of walls, and old walls are removed without a refund', () => {
  startSide('calm');
  settle(60, 60);
  finishRing();
  const before = walls().length;
  makeBuilding('POWER_PLANT', 72, 60, SIDE);
  makeBuilding('POWER_PLANT', 72, 64, SIDE);
  // Without left-over oil no walls are queued, so their number can only fall. The loop stops right
  // after the ring has grown, before another `step` could reset the oil and hide a refund.
  for (let i = 0; i < 8 && !log.some((line) => line.startsWith('WALLS: ring grew')); i++) step({ leftOver: false });
  assert.ok(walls().length < before);
  assert.equal(getOil(SIDE), 1000);
  finishRing();
  const { wallInside: inside, wallRing: ring } = t.walls;
  // Tile (73, 61) belongs to the first of the new plants.
  assert.ok(inside![61 * W + 73]);
  assert.deepEqual(
    walls().filter(({ tx, ty }) => !ring!.includes(ty * W + tx)),
    [],
  );
});

test('a defensive ring that would grow too long stays as it is', () => {
  settle(60, 60);
  step();
  const ring = t.walls.wallRing;
  for (let ty = 42; ty <= 82; ty += 10) for (const tx of [42, 52, 72, 82]) makeBuilding('POWER_PLANT', tx, ty, SIDE);
  for (let i = 0; i < 8; i++) step({ leftOver: false });
  // The same array, not just an equal one: the ring wasn't planned anew, though 20 plants now
  // stand far outside it.
  assert.equal(t.walls.wallRing, ring);
  assert.ok(t.walls.wallGrowMaxed);
});

test('a ring of walls is given up before its first wall if it has no way out or the Command Center is lost', () => {
  const commandCenter = settle(60, 60);
  // Without oil the ring is planned and its tiles are reserved, but no wall can be paid for.
  step({ oil: 0 });
  assert.ok(t.walls.wallReserved);
  const isInside = (tile: number) => t.walls.wallInside![tile];
  // Somebody else builds all around the ring.
  for (let tile = 0; tile < W * W; tile++) if (!isInside(tile)) ground.buildingGrid![tile] = 1;
  step();
  assert.equal(t.walls.wallReserved, null);
  ground.buildingGrid!.fill(0);
  // Eight steps pass without a new plan although the land is free again; the ninth makes one.
  for (let i = 0; i < 8; i++) step();
  assert.equal(t.walls.wallRing, null, 'it waits a while');
  step();
  assert.ok(t.walls.wallRing);
  commandCenter.dead = true;
  step();
  assert.equal(t.walls.wallRing, null);
});
