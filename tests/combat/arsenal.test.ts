import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { type Building, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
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
  for (const list of [field.entities, field.missiles, field.shells, field.bombs]) list.length = 0;
  field.entityMap.clear();
  const unit = makeUnit(type, (UDEF[type].moveType === 'sea' ? SHORE + 4 : 4) * TILE, 20 * TILE, 'player');
  ready?.(unit);
  const target = place(prey, unit.x + tiles * TILE, unit.y);
  give(unit, { state: 'attacking', targetId: target.id, orderedTargetId: target.id, playerOrder: true });
  for (let i = 0; i < 120 * 60 && !target.dead; i++) stepHeadlessMatch();
  assert.ok(target.dead, `${target.hp} of ${target.maxHp} left, ${field.missiles.length} missiles in the air`);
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
