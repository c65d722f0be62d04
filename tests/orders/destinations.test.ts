import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carrierDock, carrierFreeSlot } from '../../src/match/air/bases';
import { carryOut, type Order } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Aircraft, type Building, type Entity, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { distBetween } from '../../src/match/world/geometry';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { field, ground, match } from '../../src/match/world/state';
import { tileOf } from '../../src/match/world/tiles';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { openMeadow } from '../every-order';

/** Columns before this one are land, the others water. */
const SHORE = 100;

type Who = UnitType | BuildingType;

/** Makes the order by which one unit or building goes to the place `wx`, `wy`, sends units there or fires at it. */
type Errand = (id: number, wx: number, wy: number) => Order;
const ORDERS = {
  move: (id, wx, wy) => ({ action: 'MOVE', unitIds: [id], wx, wy }),
  attackMove: (id, wx, wy) => ({ action: 'MOVE', attackMove: true, unitIds: [id], wx, wy }),
  patrol: (id, wx, wy) => ({ action: 'PATROL_SET', unitIds: [id], wx, wy }),
  waypoint: (id, wx, wy) => ({ action: 'WAYPOINT', wpType: 'move', unitIds: [id], wx, wy }),
  rally: (buildingId, x, y) => ({ action: 'SET_RALLY', buildingId, x, y }),
  takeOff: (id, x, y) => ({ action: 'AIR_LAUNCH', baseId: airfield.id, unitIds: [id], wps: [{ x, y }], patrol: false }),
  fire: (id, wx, wy) => ({ action: 'ATTACK_GROUND', unitIds: [id], wx, wy }),
  carpet: (id, cx, cy) => ({ action: 'CARPET_BOMB', unitIds: [id], cx, cy, ang: 1 }),
  silo: (id, wx, wy) => ({ action: 'MISSILE', launcherIds: [id], wx, wy }),
  drone: (id, wx, wy) => ({ action: 'SHADOW_DRONE', launcherIds: [id], wx, wy }),
  tactical: (id, wx, wy) => ({ action: 'TACTICAL', launcherIds: [id], wx, wy }),
} satisfies Record<string, Errand>;

const TRIPS: [who: Who, order: keyof typeof ORDERS, fields?: Fields][] = [
  ['INFANTRY', 'move'],
  ['HELICOPTER', 'move'],
  ['AWACS', 'move'],
  ['PT_BOAT', 'move'],
  ['TANK', 'attackMove'],
  ['SCOUT', 'patrol'],
  ['SCOUT', 'waypoint'],
  ['BARRACKS', 'rally', { trainQueue: ['MEDIC'] }],
  ['FIGHTER', 'takeOff'],
];

const STRIKES: typeof TRIPS = [
  ['ARTILLERY', 'fire'],
  ['MORTAR', 'fire'],
  ['SCUD', 'fire', { deployed: true }],
  ['HIMARS', 'fire', { deployed: true }],
  ['ZEUS_SUB', 'fire'],
  ['SUBMARINE', 'fire'],
  ['B2', 'fire'],
  ['STEALTH_BOMBER', 'carpet'],
  ['MISSILE_LAUNCHER', 'silo'],
  ['MISSILE_LAUNCHER', 'silo', { upgradeLevel: 2 }],
  ['SHADOW_LAUNCHER', 'drone', { ammo: 1 }],
  ['TACTICAL_LAUNCHER', 'tactical', { ammo: 1 }],
];

/** How far east and south of the unit or building the place is, in tiles. */
const EAST = 9;
const SOUTH = 6;
const SECONDS = 40;

let airfield: Building;

beforeEach(() => {
  openMeadow();
  match.sandboxMode = true;
  ground.tileMap = ground.tileMap!.map((_, i) => (i % ground.MAP_W < SHORE ? T_GRASS : T_WATER));
  airfield = give(makeBuilding('AIRFIELD', 4, 150, 'player'), { powered: true });
});

test('units reach the place to which they are sent, and shots hit the place at which they are aimed', () => {
  const errands = [...TRIPS, ...STRIKES].map((errand, i) => {
    const [who, order, fields] = errand;
    const one = station(who, i, fields);
    if (order === 'takeOff') park(one as Aircraft);
    const place = { x: one.x + EAST * TILE, y: one.y + SOUTH * TILE };
    const wall = STRIKES.includes(errand) ? makeBuilding('WALL', tileOf(place.x), tileOf(place.y), 'enemy') : null;
    if (wall) wall.hp = wall.maxHp = 1e6;
    const { refusal } = carryOut(ORDERS[order](one.id, place.x, place.y), 'player');
    assert.equal(refusal, null, `${who} ${order}`);
    const isThere = (unit: Entity) => unit.side === 'player' && distBetween(unit, place) < 3 * TILE;
    const isDone = () => (wall ? wall.hp < wall.maxHp : field.entities.some(isThere));
    return { name: `${who} ${order}`, isDone };
  });
  const onTheWay = new Set(errands);
  for (let step = 0; step < SECONDS * 60 && onTheWay.size > 0; step++) {
    stepHeadlessMatch();
    for (const errand of onTheWay) if (errand.isDone()) onTheWay.delete(errand);
  }
  assert.deepEqual(
    [...onTheWay].map(({ name }) => name),
    [],
    'these have not arrived',
  );
});

test('soldiers that leave a bunker or a transport stand beside it', () => {
  const bunker = station('BUNKER', 3);
  const transport = station('THUNDERHAWK', 2);
  const squads = [bunker.garrisoned!, transport.cargo!].map((inside) => {
    const squad = [0, 1, 2, 3].map(() => give(makeUnit('INFANTRY', 0, 0, 'player'), { state: 'garrisoned' }));
    inside.push(...squad.map(({ id }) => id));
    return squad;
  });
  carryOut({ action: 'EJECT', buildingId: bunker.id }, 'player');
  carryOut({ action: 'THAWK_UNLOAD', hawkId: transport.id }, 'player');
  for (const [i, host] of [bunker, transport].entries()) {
    for (const soldier of squads[i]) assert.ok(distBetween(soldier, host) < 4 * TILE, host.type);
  }
});

/** Makes a unit or a building with free ground or water around it. */
function station(type: Who, i: number, fields: Fields = {}): Entity {
  const isUnit = type in UDEF;
  const isShip = isUnit && UDEF[type as UnitType].moveType === 'sea';
  const tx = isShip ? SHORE + 4 + 14 * (i % 4) : 8 + 24 * (i % 4);
  const ty = 6 + 12 * Math.floor(i / 4);
  const one = isUnit
    ? makeUnit(type as UnitType, (tx + 0.5) * TILE, (ty + 0.5) * TILE, 'player')
    : makeBuilding(type as BuildingType, tx, ty, 'player');
  return give<Entity>(one, { powered: true, ...fields });
}

function park(jet: Aircraft): void {
  jet.homeBaseId = airfield.id;
  carrierDock(jet, airfield, carrierFreeSlot(airfield));
}
