import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { makeMissile } from '../../src/match/strikes/missile';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit, vanish } from '../../src/match/world/entity';
import { type Fields, fieldOf, give } from '../../src/match/world/fields';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { field, ground, match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';

/** Columns before this one are land, the others water. */
const SHORE = 32;

/** `prey` stands `tiles` east of the shooter. `ready` prepares the shooter, as a player's orders would. */
interface Duel {
  prey: UnitType | 'POWER_PLANT';
  tiles: number;
  ready?: (unit: Unit) => void;
}

type Duels = { readonly [type in UnitType]?: Duel[] };

const DUELS: Duels = {
  INFANTRY: [{ prey: 'TANK', tiles: 2 }],
  SNIPER: [{ prey: 'MEDIC', tiles: 10 }],
  ROBOT_DOG: [{ prey: 'INFANTRY', tiles: 1 }],
  BASTION: [{ prey: 'TANK', tiles: 4 }],
  ANTIAIR: [{ prey: 'HELICOPTER', tiles: 4 }],
  TESLA_TANK: [{ prey: 'HELICOPTER', tiles: 4 }],
  PRISM_TANK: [{ prey: 'TANK', tiles: 6 }],
  HELICOPTER: [{ prey: 'TANK', tiles: 3 }],
  DEATHRAY: [{ prey: 'HEAVY_TANK', tiles: 5 }],
  PT_BOAT: [{ prey: 'PT_BOAT', tiles: 2 }],
  ROCKET_LAUNCHER: [
    { prey: 'TANK', tiles: 4 },
    { prey: 'HELICOPTER', tiles: 4 },
  ],
  GRENADIER: [{ prey: 'TANK', tiles: 3 }],
  MORTAR: [{ prey: 'POWER_PLANT', tiles: 5 }],
  TANK: [{ prey: 'TANK', tiles: 2.5 }],
  HEAVY_TANK: [{ prey: 'POWER_PLANT', tiles: 3 }],
  ARTILLERY: [{ prey: 'POWER_PLANT', tiles: 12 }],
  SCUD: [{ prey: 'POWER_PLANT', tiles: 20, ready: (unit) => (unit.deployed = true) }],
  HIMARS: [{ prey: 'POWER_PLANT', tiles: 20, ready: (unit) => (unit.deployed = true) }],
  MEGA_TANK: [{ prey: 'HEAVY_TANK', tiles: 5 }],
  SPIDER_ARTILLERY: [{ prey: 'HEAVY_TANK', tiles: 15 }],
  GUNSHIP: [{ prey: 'HELICOPTER', tiles: 4 }],
  HARPOON: [{ prey: 'SUBMARINE', tiles: 3, ready: (unit) => (unit.x = (SHORE + 4) * TILE) }],
  DESTROYER: [
    { prey: 'PT_BOAT', tiles: 5 },
    { prey: 'SUBMARINE', tiles: 5 },
    { prey: 'HELICOPTER', tiles: 5 },
  ],
  SUBMARINE: [{ prey: 'PT_BOAT', tiles: 4, ready: dive }],
  ZEUS_SUB: [
    { prey: 'PT_BOAT', tiles: 4, ready: dive },
    { prey: 'BATTLESHIP', tiles: 10 },
  ],
  BATTLESHIP: [
    { prey: 'DESTROYER', tiles: 8 },
    { prey: 'HELICOPTER', tiles: 8 },
  ],
  DREADNOUGHT: [
    { prey: 'BATTLESHIP', tiles: 20 },
    { prey: 'HELICOPTER', tiles: 15 },
  ],
};

before(() => {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, { type: 'human' }] });
  match.sandboxMode = true;
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W < SHORE ? T_GRASS : T_WATER));
  ground.buildingGrid!.fill(0);
});

for (const [type, cases] of Object.entries(DUELS) as [UnitType, Duel[]][]) {
  for (const duel of cases) test(`${type} kills ${duel.prey}`, () => fightOut(type, duel));
}

function fightOut(type: UnitType, { prey, tiles, ready }: Duel): void {
  clearField();
  const unit = makeUnit(type, (UDEF[type].moveType === 'sea' ? SHORE + 4 : 4) * TILE, 20 * TILE, 'player');
  ready?.(unit);
  const target = place(prey, unit.x + tiles * TILE, unit.y);
  give(unit, { state: 'attacking', targetId: target.id, orderedTargetId: target.id, playerOrder: true });
  for (let i = 0; i < 120 * 60 && !target.dead; i++) stepHeadlessMatch();
  assert.ok(target.dead, `${target.hp} of ${target.maxHp} left, ${field.missiles.length} missiles in the air`);
}

function clearField(): void {
  for (const list of [field.entities, field.missiles, field.shells, field.bombs]) list.length = 0;
  field.entityMap.clear();
}

function dive(boat: Unit): void {
  boat.subSurfaced = false;
  boat.submarine!.subDiveProgress = 0;
  boat.range = boat.def.range * TILE;
}

function place(prey: Duel['prey'], x: number, y: number): Unit | Building {
  if (prey === 'POWER_PLANT') return makeBuilding(prey, Math.floor(x / TILE), Math.floor(y / TILE), 'enemy');
  const unit = makeUnit(prey, x, y, 'enemy');
  // The target holds still and doesn't shoot back.
  unit.knockdown = 1e6;
  if (prey === 'SUBMARINE') dive(unit);
  return unit;
}

// ---------------------------------------------------------------- limited stores

/** Stands for missiles that fly at the shooter. */
const INCOMING = 'missiles';

/** Each weapon with limited ammunition: the field that holds it, and the target with its distance. */
const STORES: [
  type: UnitType | BuildingType,
  store: keyof Fields,
  prey: Duel['prey'] | typeof INCOMING,
  tiles: number,
][] = [
  ['MISSILE_SHIELD', 'ammo', INCOMING, 0],
  ['SENTINEL', 'ammo', INCOMING, 0],
  ['AEGIS', 'ammo', INCOMING, 0],
  ['DREADNOUGHT', 'ammo', INCOMING, 0],
  ['DREADNOUGHT', 'samAmmo', 'HELICOPTER', 12],
  ['DREADNOUGHT', 'dtAmmo', 'BATTLESHIP', 14],
  ['SAM_TOWER', 'ammo', 'HELICOPTER', 8],
  ['MEGA_TANK', 'samAmmo', 'HELICOPTER', 10],
  ['SCUD', 'scudLoaded', 'POWER_PLANT', 15],
  ['BATTLESHIP', 'bsMissileAmmo', 'BATTLESHIP', 12],
  ['SUBMARINE', 'subMissileLoaded', 'POWER_PLANT', 10],
  ['ZEUS_SUB', 'zeusLoaded', 'POWER_PLANT', 12],
  ['FIGHTER', 'ammo', 'POWER_PLANT', 8],
  ['BOMBER', 'ammo', 'POWER_PLANT', 8],
  ['STEALTH_BOMBER', 'ammo', 'POWER_PLANT', 8],
  ['B2', 'ammo', 'POWER_PLANT', 8],
  ['RAPIER', 'ammo', 'HELICOPTER', 8],
];

/** Seconds within which every store must be empty, and then loaded again. Jets have to fly home first. */
const FIGHT = 60;
const RELOAD = 90;

test('every weapon with limited ammunition uses it up in a long fight, and is reloaded afterwards', () => {
  clearField();
  const airfield = give(makeBuilding('AIRFIELD', 4, 140, 'player'), { powered: true });
  const fights = STORES.map(([type, store, prey, tiles], i) => {
    const [tx, ty] = [isShip(type) ? SHORE + 4 : 4, 4 + 7 * i];
    const shooter = isUnit(type)
      ? give<Entity>(makeUnit(type, tx * TILE, ty * TILE, 'player'), {
          deployed: UDEF[type].deployable === true,
          homeBaseId: airfield.id,
        })
      : give<Entity>(makeBuilding(type, tx, ty, 'player'), { powered: true });
    const target = prey === INCOMING ? null : place(prey, shooter.x + tiles * TILE, shooter.y);
    for (const one of [shooter, target]) if (one) one.hp = one.maxHp = 1e9;
    if (target) carryOut({ action: 'ATTACK', unitIds: [shooter.id], targetId: target.id }, 'player');
    return { name: `${type} ${store}`, shooter, target, isLoaded: () => Boolean(fieldOf(shooter, store) ?? true) };
  });
  /** Plays until every store has been loaded (or empty) once, and returns the names of those that never were. */
  const missing = (isLoaded: boolean, seconds: number) => {
    const left = new Set(fights);
    for (let step = 0; step < seconds * 60 && left.size > 0; step++) {
      for (const { shooter, target } of left) if (!isLoaded && !target && step % 60 === 0) attackByMissile(shooter);
      stepHeadlessMatch();
      for (const fight of left) if (fight.isLoaded() === isLoaded) left.delete(fight);
    }
    return [...left].map(({ name }) => name);
  };
  assert.deepEqual(missing(false, FIGHT), [], 'these never run empty');
  for (const { target } of fights) if (target) vanish(target);
  assert.deepEqual(missing(true, RELOAD), [], 'these stay empty');
});

const isUnit = (type: UnitType | BuildingType): type is UnitType => type in UDEF;
const isShip = (type: UnitType | BuildingType) => isUnit(type) && UDEF[type].moveType === 'sea';

function attackByMissile({ x, y }: Entity): void {
  const flight = { x: x + 9 * TILE, y, tx: x, ty: y, vx: -80, angle: Math.PI, speed: 80, maxSpeed: 80 };
  const warhead = { damage: 1, aoe: 1, smokeTimer: 0, tacticalMissile: true } as const;
  field.missiles.push(makeMissile({ ...flight, ...warhead, side: 'enemy' }));
}
