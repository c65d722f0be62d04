import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { aiDeterrentNeed, aiTierBudgets } from '../../src/match/opponents/economy/budgets';
import { runBuildCheck } from '../../src/match/opponents/economy/build-check';
import { type BuildCheck, freshCheck } from '../../src/match/opponents/economy/build-check/findings';
import { runDefenceTier } from '../../src/match/opponents/economy/tiers/defence';
import { aiPickResearch, aiTechLotFree } from '../../src/match/opponents/economy/tiers/research';
import { runSpecialTiers } from '../../src/match/opponents/economy/tiers/special';
import type { Phase, Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { setOil } from '../../src/match/world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../../src/match/world/personalities';
import { clock, ground, match, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, turnOf } from './fixture';

let t: Turn;

beforeEach(() => settle('normal'));

/** An empty world in which the side has nothing yet. */
function settle(personality: PersonalityKey): void {
  emptyWorld();
  ground.placementHold = new Uint8Array(ground.MAP_W * ground.MAP_H);
  hooks.aiLog = undefined;
  t = seat(20, personality);
}

function tick(phase: Phase, oil: number, check: Partial<BuildCheck> = {}): Turn {
  setOil(SIDE, oil);
  Object.assign(t.economy, { placeQueue: [], placeClock: 0 });
  return turnOf(t, { phase, phaseTimer: 60, oil, check: { ...freshCheck(), ...check } });
}

/** What waits to be placed, in the order in which it was paid for. */
function ordered(): BuildingType[] {
  return t.economy.placeQueue.map(({ type }) => type);
}

/** Lets these buildings wait to be placed, as if they were paid for. */
function wait(...types: BuildingType[]): void {
  t.economy.placeQueue = types.map((type) => ({ type, side: SIDE, tx: 0, ty: 0, at: 9, onPlaced: null }));
}

function count(type: BuildingType): number {
  return ordered().filter((candidate) => candidate === type).length;
}

test('a building that is paid for is not bought again while it waits to be placed', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  runBuildCheck(tick(1, 5000));
  assert.deepEqual([count('GUN_TURRET'), count('BARRACKS'), count('RADAR')], [1, 1, 1]);
  makeBuilding('GUN_TURRET', 26, 20, SIDE).constructing = true;
  const turn = tick(1, 5000);
  wait('GUN_TURRET', 'GUN_TURRET', 'GUN_TURRET', 'BARRACKS');
  runBuildCheck(turn);
  assert.deepEqual([count('GUN_TURRET'), count('BARRACKS'), count('RADAR')], [3, 1, 1]);
});

test('a side orders no more buildings than it can soon place', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  runBuildCheck(tick(3, 50_000));
  const { placeClock } = t.economy;
  assert.ok(placeClock > clock.gameTime + 15 && placeClock < clock.gameTime + 25, `${placeClock - clock.gameTime} s`);
});

test('a base short of power gets all missing power plants at once, minus those that already wait to be placed', () => {
  const cases: [number, number, number][] = [
    [13, 0, 3],
    [13, 2, 1],
    [30, 0, 4],
  ];
  for (const [barracks, plantsWaiting, expected] of cases) {
    settle('normal');
    for (let i = 0; i < barracks; i++) makeBuilding('BARRACKS', 20 + 3 * i, 20, SIDE);
    const turn = tick(1, 5000);
    wait(...new Array<BuildingType>(plantsWaiting).fill('POWER_PLANT'));
    runBuildCheck(turn);
    // The economy tier orders one more plant.
    assert.equal(
      count('POWER_PLANT') - plantsWaiting,
      expected + 1,
      `${barracks} barracks, ${plantsWaiting} plants waiting`,
    );
  }
});

test('a rich newbie builds no more gun turrets than a poor one', () => {
  const [poor, rich] = [1_000, 200_000].map((oil) => {
    settle('newbie');
    const turn = tick(3, oil);
    runBuildCheck(turn);
    return turn.check.gunTarget;
  });
  assert.equal(rich, poor);
});

test('on island maps, a side with many oil platforms wants more docks and airfields, but a newbie does not', () => {
  const grown = (['normal', 'newbie'] as const).map((personality) => {
    const [few, many] = [0, 40].map((platforms) => {
      settle(personality);
      match.islandMaps = true;
      for (let i = 0; i < 10; i++) makeBuilding('OIL_DERRICK', 20 + 4 * i, 20, SIDE);
      for (let i = 0; i < platforms; i++)
        makeBuilding('OIL_PLATFORM', 20 + 4 * (i % 20), 40 + 4 * Math.floor(i / 20), SIDE);
      const turn = tick(3, 1000);
      runBuildCheck(turn);
      return turn.check.dockTarget + turn.check.airfieldTarget;
    });
    return many - few;
  });
  assert.ok(grown[0] >= 2, `${grown[0]} more`);
  assert.equal(grown[1], 0);
});

test('a side that finds no site for a launcher three times in a row waits a minute', () => {
  const log: string[] = [];
  hooks.aiLog = (_side, message) => log.push(message);
  ground.buildingGrid?.fill(1);
  const failures = [400, 403, 406, 463].map((now) => {
    clock.gameTime = now;
    const budgets = { econBudget: 1, prodBudget: 1, defBudget: 1, econSpent: 1, prodSpent: 1 };
    runDefenceTier(tick(2, 5000, { missileTarget: 1, ...budgets }));
    return t.economy.mlFailCount;
  });
  assert.deepEqual(failures, [1, 2, 0, 0]);
  assert.equal(log.at(-2), 'MISSILE_LAUNCHER deferred — failed 3 times, retry in 60s');
});

test('a calm side wants soldiers before more turrets, but not on island maps', () => {
  const outcomes = [false, true].map((isIslandMap) => {
    settle('calm');
    match.islandMaps = isIslandMap;
    clock.gameTime = 480;
    makeBuilding('BARRACKS', 20, 20, SIDE);
    for (let i = 0; i < 4; i++) makeBuilding('GUN_TURRET', 30 + 2 * i, 20, SIDE);
    for (let i = 0; i < 12; i++) makeUnit('INFANTRY', 900 + 20 * i, 900, SIDE);
    const budgets = { econBudget: 1, prodBudget: 1, defBudget: 3, econSpent: 1, prodSpent: 1 };
    const targets = { numGunTurrets: 4, gunTarget: 9, numTeslaCoils: 0, teslaTarget: 1 };
    runDefenceTier(tick(3, 1000, { aiPowerPlanned: 9, ...budgets, ...targets }));
    return [t.economy.garShort, ordered().length];
  });
  assert.deepEqual(outcomes, [
    [12, 1],
    [0, 2],
  ]);
});

test('walls wait until the buildings ordered before them stand', () => {
  settle('defensive');
  t.cmdCenter = makeBuilding('COMMAND_CENTER', 40, 40, SIDE).id;
  makeBuilding('BARRACKS', 46, 40, SIDE);
  for (const ty of [34, 48]) makeBuilding('GUN_TURRET', 41, ty, SIDE);
  const walls = [9, 1].map((secondsToWait) => {
    const budgets = { econBudget: 1, prodBudget: 1, defBudget: 3, econSpent: 1, prodSpent: 1 };
    const turn = tick(2, 5000, { aiPowerPlanned: 9, ...budgets });
    t.economy.placeClock = clock.gameTime + secondsToWait;
    runDefenceTier(turn);
    return t.economy.placeQueue.length;
  });
  assert.deepEqual(walls, [0, 2]);
});

test('a side stops spending until its Experimental Factory is paid for', () => {
  const outcome = (personality: 'techer' | 'extreme', oil: number) => {
    settle(personality);
    clock.gameTime = 600;
    t.military.hasAttacked = true;
    for (let i = 0; i < 5; i++) makeBuilding('OIL_DERRICK', 30 + 3 * i, 40, SIDE);
    runBuildCheck(tick(3, oil));
    return [t.saving.freezeGoal, count('EXPERIMENTAL_FACTORY'), count('BARRACKS') > 0];
  };
  assert.deepEqual(outcome('techer', 900), ['EXPERIMENTAL_FACTORY', 0, false]);
  assert.deepEqual(outcome('techer', 5000), [null, 1, true]);
  assert.deepEqual(outcome('extreme', 1000), ['EXPERIMENTAL_FACTORY', 0, false]);
});

test('a defensive side upgrades its missile launcher toward the warhead as soon as time and oil allow', () => {
  const cases: [launcherLevel: number, now: number, oil: number, level: number][] = [
    [1, 600, 799, 0],
    [1, 600, 800, 2],
    [2, 779, 5000, 0],
    [2, 780, 5000, 3],
  ];
  for (const [launcherLevel, now, oil, level] of cases) {
    settle('defensive');
    clock.gameTime = now;
    const launcher = makeBuilding('MISSILE_LAUNCHER', 30, 30, SIDE);
    launcher.upgradeLevel = launcherLevel;
    // Nothing else can be built, so no other purchase uses up the oil.
    ground.buildingGrid?.fill(1);
    runBuildCheck(tick(2, oil));
    assert.equal(launcher.upgrading ? launcher.pendingUpgradeLevel : 0, level, `${now} s, ${oil} oil`);
  }
});

test('a side buys only a few Shadow Launchers at a time, and none without a budget for them', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  const buy = (isRaider: boolean, numShadowLauncher: number, specBudget = 1) => {
    t.military.shadowRaidMode = isRaider;
    runSpecialTiers(tick(3, 50_000, { aiPowerFree: 9, aiPowerPlanned: 9, numShadowLauncher, specBudget }));
    return count('SHADOW_LAUNCHER');
  };
  assert.deepEqual([buy(false, 0), buy(true, 0), buy(true, 12), buy(true, 15), buy(true, 0, 0)], [2, 4, 2, 0, 0]);
});

test('a derrick gets the guard turret that it lacks, but at most three in ten minutes', () => {
  clock.gameTime = 1000;
  const derrick = makeBuilding('OIL_DERRICK', 60, 60, SIDE);
  makeBuilding('GUN_TURRET', 62, 60, SIDE);
  const guard = () => {
    runSpecialTiers(tick(2, 5000, { aiPowerPlanned: 9 }));
    return ordered();
  };
  assert.deepEqual([guard(), guard(), guard(), guard()], [['AA_TURRET'], ['AA_TURRET'], ['AA_TURRET'], []]);
  assert.equal(t.economy.guardLog.get(`${derrick.tx},${derrick.ty}`)?.length, 3);
});

test('budgets depend on the phase, the oil and the personality', () => {
  const cases: [PersonalityKey, 1 | 2 | 3, number, number[]][] = [
    ['normal', 1, 800, [2, 1, 1, 0]],
    ['normal', 3, 900, [4, 4, 4, 2]],
    ['newbie', 1, 0, [1, 1, 1, 0]],
    ['newbie', 3, 6000, [5, 5, 5, 2]],
    ['defensive', 3, 3500, [7, 7, 9, 2]],
  ];
  for (const [personality, phase, oil, expected] of cases) {
    const { econ, prod, def, spec } = aiTierBudgets(phase, oil, AI_PERSONALITIES[personality]);
    assert.deepEqual([econ, prod, def, spec], expected, `${personality} in phase ${phase} with ${oil}`);
  }
});

test('each missile launcher gets its warhead before the next one is built', () => {
  const cases: [number[], boolean, boolean, number, string | undefined][] = [
    [[], true, true, 1, 'DETERRENT_BUILD'],
    [[], false, true, 1, undefined],
    [[1, 2], true, true, 1, 'DETERRENT_REACH'],
    [[2, 2], true, false, 1, undefined],
    [[2, 2], true, true, 0, 'DETERRENT_NUKE'],
    [[3], true, true, 1, undefined],
    [[3], true, true, 2, 'DETERRENT_BUILD'],
  ];
  for (const [levels, mayBuild, mayArm, want, expected] of cases) {
    const need = aiDeterrentNeed(levels, 1200, 800, 5000, mayBuild, mayArm, want);
    assert.equal(need?.goal, expected, `${levels} of ${want}`);
  }
});

test('research follows the plan and skips what is done, useless or too expensive', () => {
  const levels = sides.techResearch[SIDE];
  const pick = (bank: number, late = false) => {
    const found = aiPickResearch('techer', levels, [], [], (cost) => cost <= bank, late);
    return found && `${found.key} ${found.level}`;
  };
  assert.equal(pick(9000), 'derrickBoost 1');
  levels.derrickBoost = 2;
  assert.deepEqual([pick(900), pick(700), pick(500)], ['targetingOptics 1', 'vehicleArmor 1', null]);
  Object.assign(levels, { overclockedPower: true, targetingOptics: 3, fireControl: 3, veteranCore: true });
  Object.assign(levels, { vehicleArmor: 3, infantryArmor: 3, buildingArmor: 3, fieldSalvage: 2 });
  assert.deepEqual([pick(9000), pick(9000, true)], [null, 'vehicleArmor 4']);
});

test('a reserved site is lost when something stands right beside it', () => {
  const grid = new Uint8Array(100);
  const lot = { tx: 0, ty: 4, w: 3, h: 3 };
  grid[4 * 10 + 4] = 1;
  grid[3 * 10 - 1] = 1;
  assert.equal(aiTechLotFree(lot, grid, null, 10, 10), true);
  assert.equal(aiTechLotFree(lot, grid, new Set([7 * 10]), 10, 10), false);
  grid[3 * 10 + 3] = 1;
  assert.equal(aiTechLotFree(lot, grid, null, 10, 10), false);
});
