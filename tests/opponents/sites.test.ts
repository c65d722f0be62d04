import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { gapSq } from '../../src/match/economy/placement';
import { refillFrameLists } from '../../src/match/frame-lists';
import { build } from '../../src/match/opponents/economy/build-orders';
import { aiOutpostAnchors, aiPowerSites } from '../../src/match/opponents/economy/build-orders/outposts';
import { AI_LANE_TYPES } from '../../src/match/opponents/economy/building-kinds';
import { aiDockSiteOk, aiDockWater } from '../../src/match/opponents/economy/dock-waters';
import { aiHomePoint, aiNearestShore } from '../../src/match/opponents/economy/docks';
import {
  aiDropPlacements,
  aiProvokeSpeedup,
  aiQueuePlacement,
  aiReleasePlacements,
} from '../../src/match/opponents/economy/placement-queue';
import { aiNoteLosses } from '../../src/match/opponents/economy/saving';
import { aiHotSpot, aiTurretRoom, findBuildSpot } from '../../src/match/opponents/economy/site-search';
import { aiPlaceOk, aiPlaceRules } from '../../src/match/opponents/economy/site-search/placement-rules';
import type { Turn } from '../../src/match/opponents/turn';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_BRIDGE, T_GRASS, T_OIL, T_WATER, TILE, type TileKind } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import { seedChance } from '../../src/match/world/random';
import type { Tile } from '../../src/match/world/records/geometry';
import { clock, field, frame, ground, match, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, setTime } from './fixture';

let t: Turn;
let log: string[];

beforeEach(() => {
  emptyWorld();
  seedChance(7);
  ground.placementHold = new Uint8Array(160 * 160);
  t = seat(20);
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
});

/** Changes the kind of all tiles in a rectangle, both corners included. */
function lay(kind: TileKind, left: number, top: number, right: number, bottom: number): void {
  const map = new Uint8Array(ground.tileMap!);
  for (let ty = top; ty <= bottom; ty++) map.fill(kind, ty * 160 + left, ty * 160 + right + 1);
  ground.tileMap = map;
}

/** A sea with square islands: left, top and size of each. */
function islands(...lands: [number, number, number][]): void {
  match.islandMaps = true;
  lay(T_WATER, 0, 0, 159, 159);
  for (const [left, top, size] of lands) lay(T_GRASS, left, top, left + size - 1, top + size - 1);
}

/** Lets the opponent's queue run for some seconds. */
function wait(seconds: number): void {
  setTime(t, clock.gameTime + seconds);
  aiReleasePlacements(t);
  refillFrameLists(0);
}

function standing(type: BuildingType): Building[] {
  return field.entities.filter((e): e is Building => e.isBuilding && !e.dead && e.type === type && e.side === SIDE);
}

test('every building is placed near home, on free ground and clear of its neighbours', () => {
  const order: BuildingType[] = ['BARRACKS', 'POWER_PLANT', 'VEHICLE_FACTORY', 'GUN_TURRET'];
  for (const personality of ['normal', 'calm'] as const) {
    emptyWorld();
    lay(T_WATER, 34, 0, 45, 60);
    lay(T_OIL, 26, 26, 27, 27);
    t = seat(20, personality);
    makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
    const foe = makeBuilding('GUN_TURRET', 20, 36, 'player');
    for (let i = 0; i < 24; i++) {
      refillFrameLists(0);
      const type = order[i % 4];
      const def = BDEF[type];
      const wantsLanes = AI_LANE_TYPES.has(type);
      const spot = findBuildSpot(t, def.w, def.h, 22, 26, { lane: wantsLanes });
      if (!spot) continue;
      const where = `${personality}: ${type} at ${spot.tx},${spot.ty}`;
      const gapTo = (b: Building) => Math.sqrt(gapSq(b, spot.tx, spot.ty, def.w, def.h));
      const own = frame.frameSideBuildings[SIDE];
      assert.ok(own.some((b) => gapTo(b) <= 12) && gapTo(foe) >= 10, where);
      for (const b of own) {
        const hasLane = personality === 'calm' && (wantsLanes || AI_LANE_TYPES.has(b.type));
        assert.ok(gapTo(b) >= (hasLane ? 2 : 1), `${where}, by the ${b.type} at ${b.tx},${b.ty}`);
      }
      makeBuilding(type, spot.tx, spot.ty, SIDE);
    }
    assert.ok(field.entities.length > 15, 'most found a place');
    assert.ok(!ground.tileMap!.some((kind, index) => kind !== T_GRASS && ground.buildingGrid![index]));
  }
});

test('the distances to friend and foe are measured from edge to edge', () => {
  const own = [makeBuilding('COMMAND_CENTER', 20, 20, SIDE)];
  const cases: [string, Tile, Tile, boolean][] = [
    ['12 from home', { tx: 35, ty: 20 }, { tx: 99, ty: 20 }, true],
    ['13 from home', { tx: 36, ty: 20 }, { tx: 99, ty: 20 }, false],
    ['12 and 1 from home', { tx: 35, ty: 24 }, { tx: 99, ty: 20 }, false],
    ['10 from a foe', { tx: 35, ty: 20 }, { tx: 46, ty: 20 }, true],
    ['9 and 4 from a foe', { tx: 35, ty: 20 }, { tx: 45, ty: 25 }, false],
  ];
  for (const [name, { tx, ty }, at, expected] of cases) {
    const foe = makeBuilding('GUN_TURRET', at.tx, at.ty, 'player');
    const rules = aiPlaceRules(SIDE, own, [...own, foe], 30, 20, 1, 1, null);
    assert.equal(aiPlaceOk(rules, tx, ty, 1, 1), expected, name);
  }
});

test('two recent losses make a spot too hot to build on', () => {
  const losses = [
    { x: 10, y: 10, t: 0 },
    { x: 13, y: 14, t: 60 },
  ];
  const isHot = [
    [10, 10, 180],
    [10, 10, 181],
    [9, 10, 100],
  ].map(([x, y, now]) => aiHotSpot(losses, x, y, now));
  assert.deepEqual(isHot, [true, false, false]);
});

test('a building that is shot as soon as it is begun counts as lost, so the next ones go elsewhere', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  refillFrameLists(0);
  for (let i = 0; i < 2; i++) {
    aiQueuePlacement(t, 'RADAR', 30, 20);
    wait(5);
    standing('RADAR')[0].dead = true;
    refillFrameLists(0);
    aiNoteLosses({ ...t, buildings: frame.frameSideBuildings[SIDE] });
  }
  assert.ok(aiHotSpot(t.economy.lossSpots, 31, 21, clock.gameTime));
});

test('on island maps, a side builds on its home island, near far oil only as an outpost, and never near a rival', () => {
  islands([10, 10, 14], [26, 10, 14], [10, 26, 14]);
  makeBuilding('COMMAND_CENTER', 20, 14, SIDE);
  makeBuilding('OIL_DERRICK', 28, 16, SIDE);
  makeBuilding('BARRACKS', 20, 38, 'player');
  refillFrameLists(0);
  const columns = (outpost: boolean, py: number) => {
    const found = Array.from({ length: 30 }, () => findBuildSpot(t, 2, 2, 32, py, { outpost }));
    return found.filter((spot) => spot !== null);
  };
  assert.ok(columns(false, 16).every(({ tx }) => tx < 24));
  assert.ok(columns(true, 16).some(({ tx }) => tx >= 26));
  assert.ok(columns(true, 30).every(({ ty }) => ty < 24));
});

test('when the home island is full, no turret fits there, and a power plant goes to another island', () => {
  islands([10, 10, 8], [70, 10, 12]);
  for (const tx of [10, 13, 16]) for (const ty of [10, 13, 16]) makeBuilding('POWER_PLANT', tx, ty, SIDE);
  setOil(SIDE, 1000);
  refillFrameLists(0);
  assert.deepEqual([aiTurretRoom(t, 1, 1), build(t, 'POWER_PLANT', 12, 12)], [false, false]);
  assert.deepEqual([t.economy.powerFullAt, getOil(SIDE)], [0, 1000]);

  makeBuilding('BARRACKS', 74, 14, SIDE);
  refillFrameLists(0);
  setTime(t, 8);
  assert.equal(build(t, 'POWER_PLANT', 12, 12), false, 'a search that has just failed is not repeated');
  setTime(t, 9);
  assert.equal(build(t, 'POWER_PLANT', 12, 12), true);
  assert.deepEqual(log, ['OUTPOST POWER_PLANT: home is full, building by the BARRACKS at (74,14)']);
  assert.ok(t.economy.placeQueue[0].tx >= 70);
});

test('to expand to other islands, a side looks beside one of its buildings on each, the nearest island first', () => {
  islands([10, 10, 8], [30, 10, 8], [50, 10, 8], [70, 10, 8]);
  makeBuilding('COMMAND_CENTER', 12, 12, SIDE);
  const settled = [makeBuilding('BARRACKS', 34, 12, SIDE), makeBuilding('BARRACKS', 31, 12, SIDE)];
  const far = makeBuilding('OIL_DERRICK', 72, 12, SIDE);
  const platform = makeBuilding('OIL_PLATFORM', 46, 12, SIDE);
  makeBuilding('OIL_DERRICK', 52, 12, SIDE);
  const bodyAt = (tx: number, ty: number) =>
    ty < 10 || ty > 17 || tx % 20 < 10 || tx % 20 > 17 ? 0 : Math.floor(tx / 20) + 1;
  const own = field.entities as Building[];
  assert.deepEqual(aiPowerSites(own, 12, 12, bodyAt), [settled[1]]);
  assert.deepEqual(aiOutpostAnchors(own, 12, 12, bodyAt, null), [platform, far]);
});

test('ordered buildings are placed one after the other, and their ground is kept free until then', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  setOil(SIDE, 1000);
  refillFrameLists(0);
  assert.ok(build(t, 'BARRACKS') && build(t, 'POWER_PLANT'));
  assert.deepEqual([getOil(SIDE), standing('BARRACKS').length], [500, 0]);
  const [first, second] = t.economy.placeQueue;
  assert.ok(first.at >= 2.04 && first.at < 3.825 && second.at - first.at >= 2.04);
  assert.equal(ground.placementHold!.filter(Boolean).length, 8);

  wait(first.at);
  const [barracks] = standing('BARRACKS');
  assert.ok(barracks.constructing && barracks.rallyPoint!.y > barracks.y + 140);
  assert.deepEqual(
    [standing('POWER_PLANT').length, log],
    [0, [`BUILD BARRACKS at (${first.tx},${first.ty}) cost=300 oil=500`]],
  );

  aiProvokeSpeedup(t);
  wait((second.at - clock.gameTime) * 1.001);
  assert.equal(standing('POWER_PLANT').length, 1);
  aiQueuePlacement(t, 'RADAR', 40, 40);
  aiDropPlacements(t);
  assert.ok(!ground.placementHold!.some(Boolean));
});

test('the price is paid back when the site of a waiting building is lost', () => {
  const commandCenter = makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  aiQueuePlacement(t, 'BARRACKS', 26, 20);
  aiQueuePlacement(t, 'RADAR', 26, 26);
  aiQueuePlacement(t, 'WALL', 30, 26);
  makeBuilding('POWER_PLANT', 27, 21, 'player');
  commandCenter.dead = true;
  sides.gameStats[SIDE].oilSpent = 1000;
  wait(20);
  assert.deepEqual(log, [
    'BUILD BARRACKS at (26,20) dropped: the spot was taken, refunded 300',
    'BUILD RADAR at (26,26) dropped: the ground is no longer buildable, refunded 300',
  ]);
  assert.deepEqual([getOil(SIDE), t.oil, standing('WALL').length], [600, 600, 1]);
  assert.equal(sides.gameStats[SIDE].oilSpent, 1000);
});

test('a dock needs a large body of water beside it and below its door', () => {
  lay(T_WATER, 40, 0, 60, 30);
  lay(T_WATER, 80, 80, 84, 87);
  lay(T_WATER, 80, 88, 83, 88);
  // One tile of water that touches the sea only at a corner.
  lay(T_WATER, 61, 31, 61, 31);
  // The last two values: whether the site is allowed on land maps, and on island maps, where docks need more water.
  const cases: [string, number, number, boolean, boolean][] = [
    ['by the sea', 37, 10, true, true],
    ['inland', 20, 10, false, false],
    ['on a pond of 44 tiles', 77, 84, true, false],
    ['by the sea with a puddle below the door', 61, 28, false, false],
  ];
  for (const [name, tx, ty, ...expected] of cases) {
    const answers = [false, true].map((isIslandMap) => {
      match.islandMaps = isIslandMap;
      return aiDockSiteOk(tx, ty, 3, 2);
    });
    assert.deepEqual(answers, expected, name);
  }
  match.islandMaps = false;
  lay(T_BRIDGE, 40, 11, 60, 12);
  assert.equal(aiDockSiteOk(37, 10, 3, 2), false, 'in front of a bridge');
  lay(T_GRASS, 80, 87, 84, 88);
  assert.equal(aiDockSiteOk(77, 84, 3, 2), false, 'on a pond of 35 tiles');
  assert.deepEqual([aiDockWater(50 * TILE, 20 * TILE), aiDockWater(20 * TILE, 80 * TILE)], [500, 0]);
  assert.deepEqual(aiNearestShore(79, 84), { tx: 60, ty: 30 }, 'past the pond');
});

test('an inland base builds power plants nearer and nearer to the shore until a dock can stand there', () => {
  lay(T_WATER, 62, 0, 80, 60);
  t.cmdCenter = makeBuilding('COMMAND_CENTER', 20, 20, SIDE).id;
  setOil(SIDE, 799);
  refillFrameLists(0);
  assert.deepEqual(
    [build(t, 'NAVAL_DOCK'), t.economy.placeQueue.length],
    [false, 0],
    'a power plant must leave enough oil for the dock',
  );
  for (let i = 0; i < 20 && standing('NAVAL_DOCK').length === 0; i++) {
    setOil(SIDE, 1000);
    build(t, 'NAVAL_DOCK');
    wait(15);
    for (const plant of standing('POWER_PLANT')) plant.constructing = false;
  }
  const [dock] = standing('NAVAL_DOCK');
  const steps = standing('POWER_PLANT').length;
  assert.ok(dock?.tx >= 56 && steps >= 2 && steps <= 4, `${steps} steps`);
  assert.match(log[0], /^DOCK STEP POWER_PLANT at \(\d+,\d+\) toward the shore at \(62,21\)$/);
});

test('a ship that is sent home stays on its own water', () => {
  lay(T_WATER, 40, 0, 60, 30);
  lay(T_WATER, 15, 10, 16, 12);
  const home = { x: 20 * TILE, y: 20 * TILE };
  const ship = makeUnit('DESTROYER', 50 * TILE, 5 * TILE, SIDE);
  const tank = makeUnit('TANK', 30 * TILE, 5 * TILE, SIDE);
  assert.deepEqual(aiHomePoint(ship, home.x, home.y), { x: 40.5 * TILE, y: 20.5 * TILE });
  assert.deepEqual(aiHomePoint(tank, home.x, home.y), home);
});
