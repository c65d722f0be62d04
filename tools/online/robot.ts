import type { Order } from '../../src/match/order';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Building, Entity } from '../../src/match/world/entity';
import { type SeatKey, T_OIL, T_WATER, TILE } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import { UDEF, type UnitType } from '../../src/match/world/units';

/*
 * Runs in the page of every player and plays that player's side, with the orders that clicks and buttons give. It plays
 * badly, but it does a little of everything.
 */

/** Everything that the robot does, each at its own interval. */
const HABITS: [seconds: number, act: () => void][] = [
  [1, train],
  [2, build],
  [3, leadUnits],
  [5, improve],
  [10, strike],
];

export function play(): void {
  const { clock } = drovane;
  for (const [seconds, act] of HABITS) {
    setInterval(() => {
      if (clock.gameRunning && !clock.gameOver) act();
    }, 1000 * seconds);
  }
}

// ---------------------------------------------------------------- the base

const BUILDINGS = Object.keys(BDEF) as BuildingType[];
const TRIES = 20;
const NEIGHBOURHOOD_PX = 10 * TILE;

/** Tries to place a building of a random type, at several random places if needed. */
function build(): void {
  const btype = pick(BUILDINGS)!;
  for (let tries = 0; tries < TRIES; tries++) {
    const { x, y } = BDEF[btype].onOil ? anyOil() : near(pick(ownBuildings()), NEIGHBOURHOOD_PX);
    const { refusal } = drovane.command({
      action: 'BUILD',
      btype,
      tx: Math.floor(x / TILE),
      ty: Math.floor(y / TILE),
    });
    if (refusal?.code !== 'place') return;
  }
}

function anyOil(): Point {
  const { tileMap, MAP_W } = drovane.ground;
  const tiles = Array.from(tileMap!.keys()).filter((tile) => tileMap![tile] === T_OIL);
  const tile = pick(tiles) ?? 0;
  return { x: (tile % MAP_W) * TILE, y: Math.floor(tile / MAP_W) * TILE };
}

function train(): void {
  for (const producer of own()) {
    const utype = pick(trainedBy(producer));
    if (utype && producer.trainQueue.length < 2) drovane.command({ action: 'TRAIN', buildingId: producer.id, utype });
  }
}

function trainedBy(producer: Entity): readonly UnitType[] {
  return (producer.isBuilding ? BDEF[producer.type].canTrain : producer.def.carrier?.canTrain) ?? [];
}

function improve(): void {
  const buildingId = pick(ownBuildings())?.id;
  if (buildingId === undefined) return;
  drovane.command({ action: 'UPGRADE', buildingId });
  drovane.command({ action: 'REPAIR', buildingId, stop: false });
  drovane.command({ action: 'SET_RALLY', buildingId, ...near(middle(), FRONT_PX) });
}

// ---------------------------------------------------------------- the war

/** The sides fight within this distance of the map's middle. */
const FRONT_PX = 20 * TILE;

/** Gives some of the units an order. */
function leadUnits(): void {
  const unitIds = own()
    .filter(({ isBuilding }) => !isBuilding && Math.random() < 0.3)
    .map(({ id }) => id);
  const { x: wx, y: wy } = near(middle(), FRONT_PX);
  const foe = pick(drovane.field.entities.filter(({ side, dead }) => !dead && side !== drovane.match.localSide));
  const orders: Order[] = [
    { action: 'MOVE', unitIds, wx, wy, attackMove: true },
    { action: 'MOVE', unitIds, wx, wy, attackMove: true },
    { action: 'MOVE', unitIds, wx, wy },
    { action: 'PATROL_SET', unitIds, wx, wy },
    { action: 'WAYPOINT', unitIds, wx, wy, wpType: 'move' },
    { action: 'ATTACK', unitIds, targetId: foe?.id ?? 0 },
    { action: 'HOLD', unitIds },
    { action: 'AIR_LAND', unitIds },
    { action: 'SUB_DIVE', unitIds, dive: Math.random() < 0.5 },
    { action: 'SCUD_DEPLOY', unitIds, deploy: Math.random() < 0.5 },
    { action: 'RADAR_DEPLOY', unitIds, deploy: Math.random() < 0.5 },
  ];
  if (unitIds.length > 0) drovane.command(pick(orders)!);
}

/** Aims all launchers at a point where the sides fight, and launches jets. */
function strike(): void {
  const { x: wx, y: wy } = near(middle(), FRONT_PX);
  const launchers = (type: BuildingType) => ownBuildings().flatMap((one) => (one.type === type ? one.id : []));
  const orders: Order[] = [
    { action: 'BUY_MISSILE', launcherIds: launchers('TACTICAL_LAUNCHER') },
    { action: 'TACTICAL', launcherIds: launchers('TACTICAL_LAUNCHER'), wx, wy },
    { action: 'MISSILE', launcherIds: launchers('MISSILE_LAUNCHER'), wx, wy },
    { action: 'SHADOW_DRONE', launcherIds: launchers('SHADOW_LAUNCHER'), wx, wy },
  ];
  for (const order of orders) if ('launcherIds' in order && order.launcherIds.length > 0) drovane.command(order);
  for (const { id } of own().filter(sendsJets)) drovane.command({ action: 'CARRIER_LAUNCH', carrierId: id });
}

function sendsJets(base: Entity): boolean {
  return trainedBy(base).some((type) => UDEF[type].fixedWing);
}

// ---------------------------------------------------------------- a battle from the beginning

/** Gives every side `size` units of all kinds, half-way to the middle of the map. Works only on the host's page. */
export function raiseArmies(size: number): void {
  const types = (Object.keys(UDEF) as UnitType[]).filter((type) => UDEF[type].cost > 0);
  for (const { x, y, side } of drovane.field.entities.filter(({ type }) => type === 'COMMAND_CENTER')) {
    const camp = { x: (x + middle().x) / 2, y: (y + middle().y) / 2 };
    for (let i = 0; i < size; i++) raise(types[i % types.length], camp, side as SeatKey);
  }
}

/** Makes a unit near the camp, looking farther and farther away for a place where it can move. */
function raise(type: UnitType, camp: Point, side: SeatKey): void {
  const { moveType } = UDEF[type];
  for (let tiles = 10; tiles < 60; tiles += 0.25) {
    const place = near(camp, tiles * TILE);
    if (moveType !== 'air' && isWater(place) !== (moveType === 'sea')) continue;
    drovane.makeUnit(type, place.x, place.y, side);
    return;
  }
}

function isWater({ x, y }: Point): boolean {
  const { tileMap, MAP_W } = drovane.ground;
  return tileMap![Math.floor(y / TILE) * MAP_W + Math.floor(x / TILE)] === T_WATER;
}

// ---------------------------------------------------------------- whom and where

function own(): Entity[] {
  return drovane.field.entities.filter(({ side, dead }) => side === drovane.match.localSide && !dead);
}

function ownBuildings(): Building[] {
  return own().filter((one): one is Building => one.isBuilding);
}

function pick<Item>(list: readonly Item[]): Item | undefined {
  return list[Math.floor(Math.random() * list.length)];
}

function middle(): Point {
  return { x: drovane.ground.WORLD_W / 2, y: drovane.ground.WORLD_H / 2 };
}

/** A random place on the map, at most `px` from the given point on each axis. */
function near({ x, y }: Point = middle(), px: number): Point {
  const { WORLD_W, WORLD_H } = drovane.ground;
  const shift = () => px * (2 * Math.random() - 1);
  return { x: Math.max(0, Math.min(WORLD_W - 1, x + shift())), y: Math.max(0, Math.min(WORLD_H - 1, y + shift())) };
}
