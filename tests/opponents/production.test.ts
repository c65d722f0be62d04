import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { refillFrameLists } from '../../src/match/frame-lists';
import { detectChokePoints, updateDefenseArc } from '../../src/match/opponents/economy/defence-arc';
import { buildDerrick, buildPlatform } from '../../src/match/opponents/economy/extractors';
import { aiTileContested } from '../../src/match/opponents/economy/extractors/losses';
import { aiDropPlacements, aiReleasePlacements } from '../../src/match/opponents/economy/placement-queue';
import { buildTurret } from '../../src/match/opponents/economy/turrets';
import { aiAirPressAdd, aiAirPressAt, aiGuardAllowed } from '../../src/match/opponents/economy/turrets/raids';
import { aiShellSpot } from '../../src/match/opponents/economy/turrets/shell';
import { queueUnit } from '../../src/match/opponents/economy/unit-orders';
import { produceUnits } from '../../src/match/opponents/economy/unit-production';
import { repairAndUpgrade } from '../../src/match/opponents/economy/upkeep';
import { adopt, type Phase, type Turn } from '../../src/match/opponents/turn';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { buildSpatialGrid } from '../../src/match/world/grids';
import { hooks } from '../../src/match/world/hooks';
import { T_GRASS, T_OIL, T_WATER, TILE } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import { rebuildOilCache } from '../../src/match/world/oil-spots';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';
import { frame, ground, match } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, setTime, turnOf } from './fixture';

let t: Turn;
let log: string[];

beforeEach(() => reset());

/** An empty world with the side's Command Center, whose middle lies on tile (21, 21). */
function reset(personality: PersonalityKey = 'normal'): void {
  emptyWorld();
  seedChance(7);
  ground.placementHold = new Uint8Array(160 * 160);
  t = seat(20, personality);
  t.cmdCenter = makeBuilding('COMMAND_CENTER', 20, 20, SIDE).id;
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
}

function look(): void {
  refillFrameLists(0);
  buildSpatialGrid(frame.frameAlive);
}

function give(oil: number): void {
  setOil(SIDE, oil);
  t.oil = oil;
}

function tick(phase: Phase, oil: number): Turn {
  look();
  give(oil);
  t.phase = phase;
  t.phaseTimer = 300;
  return turnOf(t, { capLeft: 999 });
}

// ---------------------------------------------------------------- oil

/** Puts oil on some tiles and lets the side build there. Returns the tiles that it takes, in the order of building. */
function takes(kind: 'land' | 'sea', tiles: readonly (readonly [number, number])[]): string[] {
  const map = new Uint8Array(160 * 160).fill(kind === 'land' ? T_GRASS : T_WATER);
  const spots = tiles.map(([tx, ty]) => ty * 160 + tx);
  if (kind === 'land') for (const index of spots) map[index] = T_OIL;
  ground.tileMap = map;
  ground.seaOilTiles = new Set(kind === 'sea' ? spots : []);
  rebuildOilCache();
  look();
  give(10000);
  while (kind === 'land' ? buildDerrick(t) : buildPlatform(t));
  return t.economy.placeQueue.map(({ tx, ty }) => `${tx},${ty}`);
}

test('derricks are built on the nearest safe and free oil, and later also on far oil in the side’s own territory', () => {
  makeBuilding('COMMAND_CENTER', 140, 20, 'player');
  makeBuilding('GUN_TURRET', 20, 40, 'player');
  makeBuilding('OIL_DERRICK', 26, 21, 'player2').side = SIDE;
  t.economy.derrickDestroyLog.set('21,28', [0, 0, 0]);
  const oil = [[30, 21], [26, 21], [21, 28], [20, 31], [21, 15], [66, 21], [70, 21]] as const; // biome-ignore format: one row
  assert.deepEqual(takes('land', oil), ['21,15', '30,21']);
  assert.deepEqual(t.economy.derrickSkips, { far: 2, claimed: 3, hostile: 1, paused: 1 });

  setTime(t, 300);
  aiDropPlacements(t);
  // Far oil belongs to the side only if a rival's base is at least 1.6 times as far away as home: 75.5 tiles against 45
  // for the oil at (66,21), but only 71.5 against 49 for the oil at (70,21).
  assert.deepEqual(takes('land', oil), ['21,15', '21,28', '30,21', '66,21']);
  setTime(t, 400);
  aiReleasePlacements(t);
  assert.ok(log.includes('EXPAND: derrick at (66,21) 45 tiles out, in its own territory'), log.join('\n'));
});

test("no derrick is built near enemy guns or near an ally's Command Center", () => {
  for (const slot of match.gameSlots) if (slot.side === SIDE || slot.side === 'enemy2') slot.team = 3;
  makeBuilding('COMMAND_CENTER', 48, 20, 'enemy2');
  makeUnit('TANK', 21 * TILE, 44 * TILE, 'player');
  makeUnit('TANK', 21 * TILE, 14 * TILE, 'enemy2');
  // The last two deposits lie 15 and 13 tiles from the ally's Command Center.
  const oil = [[21, 15], [21, 35], [34, 21], [36, 21]] as const; // biome-ignore format: one row
  assert.deepEqual(takes('land', oil), ['21,15', '34,21']);
});

test('oil platforms are built far from enemy warships and from rivals’ bases, but a helicopter doesn’t matter', () => {
  match.islandMaps = true;
  t.phase = 2;
  makeUnit('DESTROYER', 21 * TILE, 40 * TILE, 'player');
  makeUnit('HELICOPTER', 40 * TILE, 21 * TILE, 'player');
  makeBuilding('BARRACKS', 77, 35, 'player');
  const oil = [[21, 32], [36, 21], [62, 35], [66, 21]] as const; // biome-ignore format: one row
  // The rival's barracks are less than 20 tiles from both deposits in the east, and nearer than the side's own base.
  assert.deepEqual(takes('sea', oil), ['36,21']);
  assert.deepEqual([t.economy.platformSkips.hostile, getOil(SIDE)], [3, 10000 - 280]);
});

test('after several lost derricks, their oil is left alone for a while', () => {
  const lostSix = [0, 130, 260, 390, 520, 530];
  const cases: [number[], number, boolean, boolean][] = [
    [[0, 60, 110], 119, false, true],
    [[0, 60, 110], 120, false, false],
    [[0, 60, 110], 239, true, true],
    [[0, 60, 110], 240, true, false],
    [[...lostSix, 535], 599, false, true],
    [[...lostSix, 535], 660, false, false],
  ];
  for (const [losses, now, isle, expected] of cases) {
    assert.equal(aiTileContested([...losses], now, isle), expected, `${losses} at ${now}, ${isle}`);
  }
});

// ---------------------------------------------------------------- defences

test('the defence faces the rivals, and nearer rivals count more', () => {
  const degrees = (angle: number | undefined) => Math.round(((angle ?? Number.NaN) * 180) / Math.PI);
  const cases: [string, [number, number][], [number, number], [number, number] | null][] = [
    ['one', [[80, 20]], [0, 45], null], // biome-ignore format: one row each
    ['side by side', [[80, 20], [80, 40]], [9, 45], null], // biome-ignore format: as above
    ['apart', [[50, 20], [20, 140]], [14, 35], [0, 20]], // biome-ignore format: as above
  ];
  for (const [name, rivals, primary, secondary] of cases) {
    reset();
    for (const [tx, ty] of rivals) makeBuilding('COMMAND_CENTER', tx, ty, 'player');
    updateDefenseArc(t);
    const { defenseArcPrimary: first, defenseArcSecondary: second } = t.economy;
    assert.deepEqual([degrees(first?.center), degrees(first?.halfWidth)], primary, name);
    assert.deepEqual(second && [degrees(second.center), degrees(second.halfWidth)], secondary, name);
  }
  // Both rivals are in the west, where angles jump from 180 to -180 degrees, one on each side of the jump.
  reset();
  t.cmdCenter = null;
  t.baseX = 100;
  makeBuilding('COMMAND_CENTER', 40, 10, 'player');
  makeBuilding('COMMAND_CENTER', 40, 26, 'player');
  updateDefenseArc(t);
  assert.ok(Math.cos(t.economy.defenseArcPrimary!.center) < -0.99);
});

test('a narrow strip of land is a choke point, open land is none', () => {
  makeBuilding('COMMAND_CENTER', 80, 20, 'player');
  updateDefenseArc(t);
  const open = new Uint8Array(160 * 160);
  const neck = new Uint8Array(160 * 160);
  for (let ty = 0; ty < 160; ty++) if (ty < 20 || ty > 22) neck.fill(T_WATER, ty * 160 + 27, ty * 160 + 30);
  const found = [neck, open].map((map) => {
    ground.tileMap = map;
    // The arc has no width, so that every ray runs through the neck.
    t.economy.defenseArcPrimary = { center: 0, halfWidth: 0 };
    detectChokePoints(t);
    return t.economy.chokePoints.map(({ x, y, width }) => [x, y, width]);
  });
  assert.deepEqual(found, [new Array(6).fill([27, 21, 4]), []]);
});

test('turrets are placed toward the threat first, then on every side, and never off the map', () => {
  const guards: { x: number; y: number; r: number }[] = [];
  const sectors: number[] = [];
  for (let i = 0; i < 20; i++) {
    const spot = aiShellSpot(30, 30, [], guards, 0, { front: 3, flank: 1 }, 5, 0.5, { w: 160, h: 160 })!;
    guards.push({ x: spot.x, y: spot.y, r: 3 });
    sectors.push(spot.sector);
  }
  // A guard counts only for its own sector. The four sectors in front get three guards each, the other eight one each.
  assert.deepEqual(new Set(sectors.slice(0, 12)), new Set([4, 5, 6, 7]));
  assert.equal(new Set(sectors).size, 12);

  const corner = Array.from({ length: 12 }, (_, i) =>
    aiShellSpot(6, 6, [], guards, (i * Math.PI) / 6, { front: 3, flank: 1 }, 5, 0.9, { w: 160, h: 160 }),
  );
  assert.ok(corner.every((spot) => spot && spot.x >= 3 && spot.y >= 3));
});

test('a turret is built where the base needs it; a side without room stops searching for a while', () => {
  reset('defensive');
  t.economy.threatBearing = 0;
  give(1000);
  look();
  assert.ok(buildTurret(t, 'GUN_TURRET'));
  assert.equal(getOil(SIDE), 800);
  setTime(t, 10);
  aiReleasePlacements(t);
  assert.match(log.at(-1)!, /^BUILD GUN_TURRET at \(\d+,\d+\) cost=200 oil=800 \[shell r=\d+ bearing=-?\d+\]$/);

  ground.tileMap = new Uint8Array(160 * 160).fill(T_WATER);
  look();
  const attempts = [10, 18, 20].map((now) => {
    setTime(t, now);
    if (now === 18) ground.tileMap = new Uint8Array(160 * 160);
    return buildTurret(t, 'GUN_TURRET');
  });
  assert.deepEqual(attempts, [false, false, true]);
});

test('raids from the air are remembered for a while, and no derrick gets a fourth guard in ten minutes', () => {
  const at = (now: number) => Object.assign(t, { now });
  aiAirPressAdd(at(100), 3000);
  assert.deepEqual([aiAirPressAt(at(220)), aiAirPressAt(at(340))], [1500, 750]);
  aiAirPressAdd(at(220), 1000);
  assert.equal(aiAirPressAt(t), 2500);
  const isAllowed = [600, 601].map((now) => aiGuardAllowed([0, 100, 200], now));
  assert.deepEqual(isAllowed, [false, true]);
});

// ---------------------------------------------------------------- training

/** Lets the side order units many times and counts what it chose. */
function train(passes: number, oil: number, phase: Phase = 1): Map<UnitType, number> {
  const chosen = new Map<UnitType, number>();
  const t = tick(phase, oil);
  for (let i = 0; i < passes; i++) {
    give(oil);
    t.economy.unitProduceTimer = 10;
    produceUnits(t);
    for (const { trainQueue } of t.buildings) {
      for (const type of trainQueue.splice(0)) chosen.set(type, (chosen.get(type) ?? 0) + 1);
    }
  }
  return chosen;
}

test('the army adapts to what the enemy has, as far as the personality allows', () => {
  makeBuilding('BARRACKS', 30, 20, SIDE).powered = true;
  makeBuilding('VEHICLE_FACTORY', 40, 20, SIDE).powered = true;
  const calm = train(400, 5000);
  t.military.playerComp = { infantry: 0, vehicles: 0, heavyVeh: 0, air: 30, artillery: 0, naval: 0, turrets: 9 };
  const alarmed = train(400, 5000);
  for (const type of ['ROCKET_LAUNCHER', 'ANTIAIR', 'SCUD', 'ARTILLERY'] as const) {
    assert.ok(alarmed.get(type)! > 1.25 * calm.get(type)!, `${type}: ${alarmed.get(type)} after ${calm.get(type)}`);
  }

  adopt(t, 'newbie');
  assert.ok(!train(400, 5000).has('HIMARS') && calm.has('HIMARS'));
});

test('on island maps, an attacking side builds only those experimental units that fly', () => {
  match.islandMaps = true;
  makeBuilding('EXPERIMENTAL_FACTORY', 30, 20, SIDE).powered = true;
  const ofEach = ['DEATHRAY', 'MEGA_TANK', 'SPIDER_ARTILLERY'] as const;
  for (const type of ofEach) makeUnit(type, 900, 900, SIDE);
  assert.deepEqual([...train(40, 50000, 2).keys()], ['DEATHRAY']);
  adopt(t, 'defensive');
  assert.deepEqual([...train(40, 50000, 2).keys()].sort(), [...ofEach].sort());
});

test('the barracks train nothing while a factory is idle and the oil is nearly enough for a vehicle', () => {
  makeBuilding('BARRACKS', 30, 20, SIDE).powered = true;
  // Without power the factory stays idle, however much oil there is.
  makeBuilding('VEHICLE_FACTORY', 40, 20, SIDE).powered = false;
  const hasTrained = [299, 300, 549, 550].map((oil) => train(1, oil).size > 0);
  assert.deepEqual(hasTrained, [true, false, false, true]);
});

test('no side trains more units than its army cap, however rich it is, and a factory without power trains none', () => {
  reset('defensive');
  for (let i = 0; i < 145; i++) makeUnit('INFANTRY', 900, 900, SIDE);
  for (let i = 0; i < 4; i++) {
    Object.assign(makeBuilding('BARRACKS', 30 + 4 * i, 20, SIDE), { powered: true, trainQueue: i ? [] : ['MEDIC'] });
  }
  const t = tick(3, 90000);
  t.economy.unitProduceTimer = 10;
  produceUnits(t);
  const queued = t.buildings.reduce((sum, { trainQueue }) => sum + trainQueue.length, 0);
  assert.equal(queued, 5);

  const factory = makeBuilding('VEHICLE_FACTORY', 60, 20, SIDE);
  const answers = [false, true].map((powered) => {
    factory.powered = powered;
    return queueUnit({ ...t, capLeft: 1 }, factory, 'TANK');
  });
  assert.deepEqual(answers, [false, true]);
});

// ---------------------------------------------------------------- upkeep

test('derricks are upgraded first, up to the personality’s limit; repairs go on even while the side saves', () => {
  reset('normal');
  const derrick = makeBuilding('OIL_DERRICK', 30, 20, SIDE);
  const turret = makeBuilding('GUN_TURRET', 34, 20, SIDE);
  const wreck = makeBuilding('BARRACKS', 38, 20, SIDE);
  wreck.hp = 0.8 * wreck.maxHp;

  t.saving.savingForTech = true;
  repairAndUpgrade(tick(2, 2000));
  assert.deepEqual([derrick.upgrading, turret.upgrading, wreck.repairing], [false, false, true]);

  t.saving.savingForTech = false;
  const cases: [PersonalityKey, Phase, number, number, number, boolean[]][] = [
    ['normal', 1, 1, 1, 400, [false, false]],
    ['normal', 1, 1, 1, 401, [true, false]],
    ['normal', 2, 1, 1, 900, [true, true]],
    ['newbie', 2, 1, 2, 9000, [false, false]],
  ];
  for (const [personality, phase, derrickLevel, turretLevel, oil, expected] of cases) {
    adopt(t, personality);
    Object.assign(derrick, { upgradeLevel: derrickLevel, upgrading: false });
    Object.assign(turret, { upgradeLevel: turretLevel, upgrading: false });
    repairAndUpgrade(tick(phase, oil));
    assert.deepEqual([derrick.upgrading, turret.upgrading], expected, `${derrickLevel}, ${turretLevel}, ${oil} oil`);
  }
  assert.equal(log[0], 'UPGRADE: OIL_DERRICK Lv1→Lv2 cost=200 oil=201');
});
