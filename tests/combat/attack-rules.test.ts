import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { canAttack, getAttackRange } from '../../src/match/combat/attack-rules';
import { getAttackRate, reloadStart, reloadTick } from '../../src/match/combat/reload';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Entity, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { sides } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { openField } from './field';

/** A place on land and a place at sea, in world px. Columns 0 to 31 are land, the others sea. */
const LAND = 10 * TILE;
const SEA = 50 * TILE;

beforeEach(() => openField((tx) => (tx < 32 ? T_GRASS : T_WATER)));

const TARGETS: Readonly<Record<string, () => Entity>> = {
  S: () => enemy('INFANTRY', LAND),
  H: () => enemy('HELICOPTER', LAND),
  D: () => enemy('SHADOW_DRONE', LAND),
  P: () => enemy('PT_BOAT', SEA),
  L: () => enemy('ACV', LAND),
  W: () => enemy('ACV', SEA),
  U: () => dived(enemy('SUBMARINE', SEA)),
  u: () => enemy('SUBMARINE', SEA),
  B: () => makeBuilding('BARRACKS', 12, 12, 'enemy'),
  O: () => makeBuilding('OIL_PLATFORM', 40, 12, 'enemy'),
  C: () => enemy('CIVILIAN', LAND),
};

const ALL_BUT_DIVED = 'SHDPLWuBO';
const GROUND_AND_SURFACE = 'SPLWuBO';
const TORPEDO = 'PWUuO';

/**
 * The targets that each attacker may hit, as keys of `TARGETS`: S soldier, H helicopter, D shadow drone, P patrol boat,
 * L amphibious craft on land, W the same on water, U dived submarine, u surfaced submarine, B building, O oil platform,
 * C civilian.
 */
const MAY_ATTACK: readonly [
  attacker: UnitType | BuildingType | 'SUBMARINE dived' | 'ZEUS_SUB dived',
  targets: string,
][] = [
  ['MEDIC', ''],
  ['INFANTRY', 'SDPLWuBO'],
  ['TANK', 'SDPLWuBO'],
  ['BUNKER', 'SDPLWuBO'],
  ['ROBOT_DOG', GROUND_AND_SURFACE],
  ['MORTAR', GROUND_AND_SURFACE],
  ['ARTILLERY', GROUND_AND_SURFACE],
  ['HIMARS', GROUND_AND_SURFACE],
  ['SCUD', GROUND_AND_SURFACE],
  ['BOMBER', GROUND_AND_SURFACE],
  ['DEATHRAY', GROUND_AND_SURFACE],
  ['GUN_TURRET', GROUND_AND_SURFACE],
  ['TESLA_COIL', GROUND_AND_SURFACE],
  ['ARTILLERY_TOWER', GROUND_AND_SURFACE],
  ['ROCKET_LAUNCHER', ALL_BUT_DIVED],
  ['SPIDER_ARTILLERY', ALL_BUT_DIVED],
  ['GUNSHIP', ALL_BUT_DIVED],
  ['FIGHTER', ALL_BUT_DIVED],
  ['BATTLESHIP', ALL_BUT_DIVED],
  ['DESTROYER', `${ALL_BUT_DIVED}U`],
  ['ANTIAIR', 'HD'],
  ['RAPIER', 'HD'],
  ['SAM_TOWER', 'HD'],
  ['AA_TURRET', 'HD'],
  ['PT_BOAT', 'DPLWuO'],
  ['HARPOON', TORPEDO],
  ['SUBMARINE dived', TORPEDO],
  ['ZEUS_SUB dived', TORPEDO],
  ['SUBMARINE', 'SLWBO'],
  ['ZEUS_SUB', GROUND_AND_SURFACE],
];

test('units and towers attack only the kinds of target that their weapons can hit', () => {
  for (const [name, expected] of MAY_ATTACK) {
    const attacker = attackerOf(name);
    const allowed = Object.keys(TARGETS).filter((key) => canAttack(attacker, TARGETS[key]()));
    assert.equal(allowed.join(''), [...expected].sort(byColumn).join(''), name);
  }
});

test('no unit attacks friends, garrisoned soldiers or a stealth bomber too far away to be seen', () => {
  const soldier = makeUnit('ROCKET_LAUNCHER', LAND, LAND, 'player');
  assert.equal(canAttack(soldier, makeUnit('TANK', LAND, LAND, 'player')), false);

  const passenger = enemy('INFANTRY', LAND);
  passenger.state = 'garrisoned';
  assert.equal(canAttack(soldier, passenger), false);

  const stealth = enemy('B2', LAND);
  const radius = 3 * TILE;
  assert.equal(canAttack(soldier, stealth, radius ** 2), true);
  assert.equal(canAttack(soldier, stealth, (radius + 1) ** 2), false);

  // Units with the same team key (`tk`) are allies, whatever their sides.
  soldier.tk = -1;
  stealth.tk = -1;
  assert.equal(canAttack(soldier, stealth), false);
});

test('research increases the range and the rate of fire', () => {
  Object.assign(sides.techResearch.player, { targetingOptics: 3, fireControl: 5, himarsRange: 1, samRange: 1 });
  const himars = makeUnit('HIMARS', LAND, LAND, 'player');
  assert.equal(getAttackRange(himars), 33 * TILE * 1.25 + 48);
  assert.equal(getAttackRange(makeUnit('ROBOT_DOG', LAND, LAND, 'player')), 48);
  const sam = makeBuilding('SAM_TOWER', 5, 5, 'player');
  sam.upgradeLevel = 3;
  assert.equal(getAttackRange(sam).toFixed(3), (28 * TILE * 1.6).toFixed(3));
  const tank = makeUnit('TANK', LAND, LAND, 'player');
  const rateOfOthers = getAttackRate(makeUnit('TANK', LAND, LAND, 'enemy'));
  assert.equal((getAttackRate(tank) / rateOfOthers).toFixed(4), '1.3200');
});

test('a gun fires equally often at any frame rate', () => {
  const reload = 0.17;
  const seconds = 30;
  for (const dt of [1 / 20, 1 / 60, 1 / 144]) {
    const tank = makeUnit('TANK', LAND, LAND, 'player');
    let shots = 0;
    for (let t = 0; t < seconds; t += dt) {
      reloadTick(tank, 'attackTimer', dt);
      if (tank.attackTimer > 0) continue;
      shots++;
      reloadStart(tank, 'attackTimer', reload);
    }
    assert.ok(Math.abs(shots - seconds / reload) <= 2, `${shots} shots at ${Math.round(1 / dt)} frames a second`);
  }
});

function enemy(type: UnitType, x: number) {
  return makeUnit(type, x, LAND, 'enemy');
}

function dived<T extends Entity>(boat: T): T {
  boat.subSurfaced = false;
  return boat;
}

function attackerOf(name: string): Entity {
  const [type = '', depth] = name.split(' ');
  const isTower = ['BUNKER', 'GUN_TURRET', 'TESLA_COIL', 'ARTILLERY_TOWER', 'SAM_TOWER', 'AA_TURRET'].includes(type);
  if (isTower) return makeBuilding(type as BuildingType, 5, 5, 'player');
  const unit = makeUnit(type as UnitType, LAND, LAND, 'player');
  return depth ? dived(unit) : unit;
}

function byColumn(a: string, b: string): number {
  const columns = Object.keys(TARGETS);
  return columns.indexOf(a) - columns.indexOf(b);
}
