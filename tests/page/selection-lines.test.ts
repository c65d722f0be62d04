import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { match, type VictoryCondition } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { buildingLines } from '../../src/page/hud/building-lines';
import { unitLines } from '../../src/page/hud/unit-lines';
import { emptyWorld } from '../world/fixture';

/* Each row: a type, the state of the selected unit or building, and the lines that the panel shows for it. */

const UNITS: [UnitType, Fields, string[]][] = [
  ['TANK', {}, ['ATK: 45 | RNG: 3.0', 'SPD: 40 | LAND']],
  ['TANK', { kills: 1 }, ['Vet 0 (1 kill)']],
  ['TANK', { vetLevel: 2, kills: 5 }, ['Vet 2 (5 kills)']],
  [
    'SUBMARINE',
    { subSurfaced: false, subMissileLoaded: false, attackTimer: 5 },
    ['Mode: SUBMERGED | Missile: RELOADING 70% (5s)'],
  ],
  ['SUBMARINE', {}, ['ATK: 150 | RNG: 16.0']],
  [
    'ZEUS_SUB',
    { zeusLoaded: 4, zeusReload: 9.9, torpLoaded: 1, weaponsHold: true },
    ['Mode: SURFACED | HOLD FIRE | TORP 1/2 | Silos: 4/6 RELOADING 66% (6s)'],
  ],
  ['BATTLESHIP', { bsMissileAmmo: 4, bsMissileReload: 6.1 }, ['Missiles: 4/6 (reload 50%)', 'Missile range: 34 tiles']],
  ['SCUD', { deployPhase: 'deploying', deployProgress: 0.456 }, ['Mode: DEPLOYING... 46%']],
  ['SCUD', { deployed: true }, ['Mode: DEPLOYED']],
  ['MOBILE_RADAR', {}, ['Mode: MOBILE']],
  ['FIGHTER', { fuel: UDEF.FIGHTER.fuel! / 4, returningToBase: true }, ['Fuel: 25% · returning']],
  ['AWACS', { awacsStation: { x: 420, y: 100 } }, ['State: Patrolling', 'Station: 13,3 · 10.0 tiles away']],
  ['DRONE_CARRIER', { droneSpawnTimer: 99 }, ['Building drone... 0s']],
  [
    'AIRCRAFT_CARRIER',
    { trainQueue: ['FIGHTER', 'RAPIER'], trainTimer: 99 },
    ['Building: F-6 Multi (0s) · 1 more queued'],
  ],
];

const BUILDINGS: [BuildingType, Partial<Building>, string[]][] = [
  ['BARRACKS', { constructing: true, constructProgress: 1.5 }, ['Constructing: 25% (5s left)', 'Power use: 2']],
  ['BARRACKS', { trainQueue: ['INFANTRY', 'SNIPER'], trainTimer: 1.2 }, ['Training: Infantry (4s)', 'Queue: 1 more']],
  ['OIL_DERRICK', { upgradeLevel: 2 }, ['Income: 15/s (Lv.2)']],
  ['GUN_TURRET', { upgradeLevel: 3 }, ['ATK: 30×3 | RNG: 7 (Lv.3)']],
  ['MISSILE_LAUNCHER', { upgradeLevel: 3, attackTimer: 30 }, ['Missile: RELOADING 75% (30s)', 'Type: NUCLEAR (Lv.3)']],
  ['MISSILE_LAUNCHER', {}, ['Missile: READY TO FIRE', 'Type: STANDARD (Lv.1)']],
  ['SHADOW_LAUNCHER', { ammo: 1 }, ['Drone: READY']],
  ['SAM_TOWER', { ammo: 7, ammoReloadTimer: 2.5 }, ['Missiles: 7/8 | RESTOCKING (6s)']],
  // The player buys each missile, so nothing is restocked without an order.
  ['TACTICAL_LAUNCHER', { ammo: 3 }, ['Missiles: 3/10']],
  ['TACTICAL_LAUNCHER', { ammo: 3, ammoQueue: 1, ammoReloadTimer: 2 }, ['Missiles: 3/10 | RESTOCKING (4s)']],
];

test('the selection panel shows the state of the selected unit or building', () => {
  emptyWorld();
  for (const [type, state, told] of UNITS) {
    const lines = unitLines(give(makeUnit(type, 100, 100, 'player'), state));
    assert.deepEqual(
      told.filter((line) => !lines.includes(line)),
      [],
      lines.join('\n'),
    );
  }
  for (const [type, state, told] of BUILDINGS) {
    const lines = buildingLines(Object.assign(makeBuilding(type, 20, 20, 'player'), state));
    assert.deepEqual(
      told.filter((line) => !lines.includes(line)),
      [],
      lines.join('\n'),
    );
  }
});

test('the panel warns that the match is lost with the Command Center, but only in matches with that rule', () => {
  emptyWorld();
  const cases: [VictoryCondition, sandboxMode: boolean, string][] = [
    ['command', false, 'Headquarters. Lose it and the match is lost.'],
    ['command', true, 'Headquarters.'],
    ['buildings', false, 'Headquarters.'],
  ];
  const headquarters = makeBuilding('COMMAND_CENTER', 20, 20, 'player');
  for (const [victoryCondition, sandboxMode, told] of cases) {
    Object.assign(match, { victoryCondition, sandboxMode });
    assert.deepEqual(buildingLines(headquarters), ['Vision: 10 tiles', told]);
  }
  Object.assign(match, { victoryCondition: 'command', sandboxMode: false });
});
