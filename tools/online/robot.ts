import type { Order } from '../../src/match/order';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Building, Entity, Unit } from '../../src/match/world/entity';
import { type SeatKey, T_OIL, T_WATER, TILE } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import { UDEF, type UnitType } from '../../src/match/world/units';

/* Runs in the page of every player and plays the side of its machine, by the orders that clicks and buttons give. */

/** What it does, every so many seconds. */
const HABITS: [seconds: number, act: () => void][] = [
  [1, train],
  [2, build],
  [3, leadUnits],
  [5, improve],
  [10, strike],
];

export function play(): void {
  for (const [seconds, act] of HABITS) setInterval(() => drovane.clock.gameOver || act(), 1000 * seconds);
}

// ---------------------------------------------------------------- the base

const BUILDINGS = Object.keys(BDEF) as BuildingType[];
const TRIES = 20;
const REACH_TILES = 10;

/** Tries some places for a building of any type. */
function build(): void {
  const btype = pick(BUILDINGS)!;
  for (let tries = 0; tries < TRIES; tries++) {
    const { x, y } = BDEF[btype].onOil ? anyOil() : near(pick(ownBuildings()), REACH_TILES * TILE);
    const order: Order = { action: 'BUILD', btype, tx: Math.floor(x / TILE), ty: Math.floor(y / TILE) };
    if (drovane.command(order).refusal?.code !== 'place') return;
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
  return (producer.isBuilding ? BDEF[producer.type].canTrain : UDEF[producer.type].carrier?.canTrain) ?? [];
}

function improve(): void {
  const buildingId = pick(ownBuildings())?.id;
  if (buildingId === undefined) return;
  drovane.command({ action: 'UPGRADE', buildingId });
  drovane.command({ action: 'REPAIR', buildingId, stop: false });
  drovane.command({ action: 'SET_RALLY', buildingId, ...near(middle(), REACH_TILES * TILE) });
}

// ---------------------------------------------------------------- the army

/** Sends some of the units somewhere, mostly to where others do the same. */
function leadUnits(): void {
  const group = own().filter((one): one is Unit => !one.isBuilding && Math.random() < 0.3);
  const unitIds = group.map(({ id }) => id);
  const { x: wx, y: wy } = near(middle(), 20 * TILE);
  const foe = pick(drovane.field.entities.filter(({ side, dead }) => !dead && side !== drovane.match.localSide));
  const orders: Order[] = [
    { action: 'MOVE', unitIds, wx, wy, attackMove: true },
    { action: 'MOVE', unitIds, wx, wy, attackMove: true },
    { action: 'MOVE', unitIds, wx, wy },
    { action: 'PATROL_SET', unitIds, wx, wy },
    { action: 'WAYPOINT', unitIds, wx, wy, wpType: 'move' },
    { action: 'ATTACK', unitIds, targetId: foe?.id ?? 0 },
    { action: 'SUB_DIVE', unitIds, dive: Math.random() < 0.5 },
    { action: 'SCUD_DEPLOY', unitIds, deploy: Math.random() < 0.5 },
    { action: 'RADAR_DEPLOY', unitIds, deploy: Math.random() < 0.5 },
    { action: 'AIR_LAND', unitIds },
    { action: 'HOLD', unitIds },
  ];
  if (unitIds.length > 0) drovane.command(pick(orders)!);
}

function strike(): void {
  const { x: wx, y: wy } = near(middle(), 20 * TILE);
  const launcherIds = ownBuildings().map(({ id }) => id);
  drovane.command({ action: 'BUY_MISSILE', launcherIds });
  drovane.command({ action: 'TACTICAL', launcherIds, wx, wy });
  drovane.command({ action: 'MISSILE', launcherIds, wx, wy });
  for (const { id } of own().filter(trainsJets)) drovane.command({ action: 'CARRIER_LAUNCH', carrierId: id });
}

function trainsJets(base: Entity): boolean {
  return trainedBy(base).some((type) => UDEF[type].fixedWing);
}

// ---------------------------------------------------------------- a battle from the beginning

/** Gives every side units of all kinds, on its way to the middle of the map. Only the host can. */
export function raiseArmies(size: number): void {
  const types = (Object.keys(UDEF) as UnitType[]).filter((type) => UDEF[type].cost > 0);
  for (const { x, y, side } of drovane.field.entities.filter(({ type }) => type === 'COMMAND_CENTER')) {
    const camp = { x: (x + middle().x) / 2, y: (y + middle().y) / 2 };
    for (let i = 0; i < size; i++) raise(types[i % types.length]!, camp, side as SeatKey);
  }
}

/** Where it can move, if such a place turns up. */
function raise(type: UnitType, camp: Point, side: SeatKey): void {
  const isShip = UDEF[type].moveType === 'sea';
  for (let tries = 0; tries < 200; tries++) {
    const place = near(camp, (10 + tries / 4) * TILE);
    if (UDEF[type].moveType !== 'air' && isWater(place) !== isShip) continue;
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

/** A place on the map, at most so many px away each way. */
function near({ x, y }: Point = middle(), px: number): Point {
  const { WORLD_W, WORLD_H } = drovane.ground;
  const shift = () => px * (2 * Math.random() - 1);
  return { x: Math.max(0, Math.min(WORLD_W - 1, x + shift())), y: Math.max(0, Math.min(WORLD_H - 1, y + shift())) };
}
