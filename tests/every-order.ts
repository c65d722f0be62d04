import { carrierDock, carrierFreeSlot } from '../src/match/air/bases';
import { carryOut, type Order } from '../src/match/order';
import { startHeadlessMatch } from '../src/match/start';
import type { BuildingType } from '../src/match/world/buildings';
import { type Aircraft, type Entity, makeBuilding, makeUnit } from '../src/match/world/entity';
import { type Fields, give } from '../src/match/world/fields';
import { type SeatKey, T_GRASS, TILE } from '../src/match/world/match-setup';
import { setOil } from '../src/match/world/oil';
import { field, ground, selection } from '../src/match/world/state';
import { UDEF, type UnitType } from '../src/match/world/units';

export const RICH = 100_000;

let places = 0;

/** Three players on a meadow, each with only a Command Center. `player` and `player2` have much oil. */
export function openMeadow(): void {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: Array(3).fill({ type: 'human' }) });
  field.entities = field.entities.filter((e) => e.type === 'COMMAND_CENTER');
  field.entityMap = new Map(field.entities.map((e) => [e.id, e]));
  ground.tileMap = ground.tileMap!.map(() => T_GRASS);
  for (const side of ['player', 'player2'] as const) setOil(side, RICH);
  places = 0;
}

/** Makes a unit or a building where nothing else stands. */
export function make<T extends UnitType | BuildingType>(
  type: T,
  side: SeatKey = 'player',
  fields: Fields = {},
): Entity {
  const tx = 20 + 10 * (places % 12);
  const ty = 20 + 10 * Math.floor(places++ / 12);
  const isUnit = (name: string): name is UnitType => name in UDEF;
  const made = isUnit(type)
    ? makeUnit(type, tx * TILE, ty * TILE, side)
    : makeBuilding(type as BuildingType, tx, ty, side);
  return give<Entity>(made, { powered: true, ...fields });
}

/**
 * One order to try. `who` is the type of unit or building that gets the order. Its id goes into the order's field
 * `named`, and `rest` holds the other fields. `prepare` runs first. After the order, `shows` must return `then`.
 */
type Trial = [
  who: UnitType | BuildingType,
  named: 'unitIds' | 'launcherIds' | 'buildingId' | 'hawkId' | 'baseId' | 'carrierId',
  rest: object,
  shows: (one: Entity) => unknown,
  then: unknown,
  prepare?: (one: Entity) => void,
];

export const at = { wx: 1500, wy: 1400 };
const point = { x: 1500, y: 1400 };

/**
 * A trial of each order that a side gives to its units or buildings. `BUILD` and `OIL_TRANSFER` are missing, since no
 * unit or building gets them. `side` must be hostile to the side `enemy`.
 */
export function trialsFor(side: SeatKey): { [A in Exclude<Order['action'], 'BUILD' | 'OIL_TRANSFER'>]: Trial } {
  const prey = make('TANK', 'enemy');
  // The soldier sees the tank.
  const soldier = make('INFANTRY', side, { x: prey.x + 50, y: prey.y });
  const bunker = make('BUNKER', side);
  const airfield = make('AIRFIELD', side);
  return {
    MOVE: ['TANK', 'unitIds', at, (e) => e.state, 'moving'],
    ATTACK: ['TANK', 'unitIds', { targetId: prey.id }, (e) => e.targetId, prey.id],
    ATTACK_GROUND: ['ARTILLERY', 'unitIds', at, (e) => e.order?.attackGroundX, 1500],
    STOP: [
      'TANK',
      'unitIds',
      {},
      (e) => e.state,
      'idle',
      (e) => carryOut({ action: 'MOVE', unitIds: [e.id], ...at }, seatOf(e)),
    ],
    HOLD: ['TANK', 'unitIds', {}, (e) => e.order?.holdPos !== null, true],
    PATROL_SET: ['TANK', 'unitIds', at, (e) => e.order?.patrolB, point],
    WAYPOINT: ['TANK', 'unitIds', { wpType: 'move', ...at }, (e) => e.state, 'moving'],
    SUB_DIVE: ['SUBMARINE', 'unitIds', { dive: true }, (e) => e.subDivePhase, 'diving'],
    ZEUS_HOLD: ['ZEUS_SUB', 'unitIds', { hold: true }, (e) => e.submarine!.weaponsHold, true],
    SCUD_DEPLOY: ['SCUD', 'unitIds', { deploy: true }, (e) => e.deployPhase, 'deploying'],
    RADAR_DEPLOY: ['MOBILE_RADAR', 'unitIds', { deploy: true }, (e) => e.deployPhase, 'deploying'],
    SELF_DESTRUCT: ['ROBOT_DOG', 'unitIds', {}, (e) => e.dead, true],
    KILL_UNITS: ['INFANTRY', 'unitIds', {}, (e) => e.dead, true],

    GARRISON: ['INFANTRY', 'unitIds', { buildingId: bunker.id }, (e) => e.order?.garrisonTarget, bunker.id],
    EJECT: ['BUNKER', 'buildingId', {}, (e) => e.garrisoned!.length, 0, (e) => e.garrisoned!.push(squadOf(e))],
    THAWK_LOAD: [
      'ACV',
      'hawkId',
      { unitIds: [soldier.id], loadType: 'infantry' },
      (e) => e.order?.loadTargets,
      [soldier.id],
    ],
    THAWK_UNLOAD: ['THUNDERHAWK', 'hawkId', {}, (e) => e.cargo!.length, 0, (e) => e.cargo!.push(squadOf(e))],

    TRAIN: ['BARRACKS', 'buildingId', { utype: 'MEDIC' }, (e) => e.trainQueue, ['MEDIC']],
    CANCEL_TRAIN: [
      'VEHICLE_FACTORY',
      'buildingId',
      // The order's index is outdated: the tank has moved up in the queue since.
      { idx: 2, utype: 'TANK' },
      (e) => e.trainQueue,
      ['APC', 'APC'],
      (e) => e.trainQueue.push('TANK', 'APC', 'APC'),
    ],
    RESEARCH: ['TECH_CENTER', 'buildingId', { key: 'samRange' }, (e) => e.researchKey, 'samRange'],
    UPGRADE: ['RADAR', 'buildingId', {}, (e) => e.upgrading, true],
    REPAIR: ['RADAR', 'buildingId', { stop: false }, (e) => e.repairing, true],
    SELL: ['RADAR', 'buildingId', {}, (e) => e.dead, true],
    SET_RALLY: ['BARRACKS', 'buildingId', { ...point, path: [{ x: -1, y: 9 }] }, (e) => e.rallyPath, [point]],

    BUY_MISSILE: ['TACTICAL_LAUNCHER', 'launcherIds', {}, (e) => e.ammoQueue, 1],
    MISSILE: ['MISSILE_LAUNCHER', 'launcherIds', at, (e) => e.siloOrder?.tx, 1500, load],
    SHADOW_DRONE: ['SHADOW_LAUNCHER', 'launcherIds', at, (e) => e.ammo, 0, load],
    TACTICAL: ['TACTICAL_LAUNCHER', 'launcherIds', at, (e) => e.ammo, 0, load],
    TL_AUTO: ['TACTICAL_LAUNCHER', 'launcherIds', { on: false }, (e) => e.autoTarget, false, raise],

    CARPET_BOMB: ['STEALTH_BOMBER', 'unitIds', { cx: 1500, cy: 1400, ang: 0 }, (e) => e.flight!.carpetRun?.cx, 1500],
    AIR_LAUNCH: [
      'FIGHTER',
      'unitIds',
      { baseId: airfield.id, wps: [point], patrol: true },
      (e) => e.flight!.pendingOrder?.kind,
      'mission',
      (e) => park(e, airfield),
    ],
    AIR_RTB: [
      'FIGHTER',
      'unitIds',
      {},
      (e) => e.returningToBase,
      true,
      (e) => Object.assign(e, { homeBaseId: airfield.id }),
    ],
    AIR_LAND: [
      'FIGHTER',
      'unitIds',
      { baseId: airfield.id },
      (e) => e.homeBaseId,
      airfield.id,
      // Without a home, the jet would soon choose the airfield by itself.
      (e) => Object.assign(e, { homeBaseId: make('AIRFIELD', seatOf(e)).id }),
    ],
    AIR_PICK: ['AIRFIELD', 'baseId', { unitIds: [7] }, (e) => [...(selection.airPick.get(e.id) ?? [])], [7]],
    SET_AIR_OP: ['AIRFIELD', 'baseId', point, (e) => e.deck!.airOp, point],
    CARRIER_LAUNCH: [
      'AIRFIELD',
      'carrierId',
      {},
      (e) => e.deck!.launchQueue.length,
      1,
      (e) => park(make('FIGHTER', seatOf(e)), e),
    ],
    CARRIER_RECALL: ['AIRFIELD', 'carrierId', {}, (e) => e.deck!.airOp, null, (e) => give(e, { airOp: point })],
  };
}

const seatOf = (one: Entity) => one.side as SeatKey;
const squadOf = (host: Entity) => make('INFANTRY', seatOf(host), { state: 'garrisoned' }).id;

/** Gives a launcher one missile and moves it to where `at` is in range. */
function load(launcher: Entity): void {
  Object.assign(launcher, { ammo: 1, x: 1500, y: 1800 });
}

function raise(launcher: Entity): void {
  launcher.upgradeLevel = 2;
}

function park(jet: Entity, base: Entity): void {
  jet.homeBaseId = base.id;
  carrierDock(jet as Aircraft, base, carrierFreeSlot(base));
}

/** The order of a trial, given to this unit or building. */
export function orderTo<A extends Order['action']>(one: Entity, action: A, [, named, rest]: Trial): Order {
  return { action, [named]: named.endsWith('s') ? [one.id] : one.id, ...rest } as Order;
}
