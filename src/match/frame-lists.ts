import { moveDead } from './destruction/dead-motion';
import { isUnitInView } from './effects/in-view';
import { isLoaded } from './world/building-states';
import type { Aircraft } from './world/entity';
import { type Building, type Entity, fallen, getById, isDived, type Unit } from './world/entity';
import { distSq } from './world/geometry';
import { airGridQuery, bldgGridBegin, bldgGridEnd, bldgGridNote, gridQuery } from './world/grids';
import { carrierInHangar } from './world/hangar';
import { hooks } from './world/hooks';
import { dropAt } from './world/lists';
import { type SideKey, SLOT_SIDES, TILE } from './world/match-setup';
import { TECH_RESEARCH } from './world/research';
import { clock, field, frame, match, perSeat, selection } from './world/state';
import { type AllianceKey, areAllies, isEnemySide, seatTeamKey } from './world/teams';
import { SUBMARINE_HUNTERS } from './world/type-sets';
import { UDEF } from './world/units';

/** Game seconds between two sweeps for dead entities, and how long an entity must have been dead to be removed. */
const SWEEP_EVERY = 3;
const SWEEP_AGE = 5;

/**
 * Goes through all entities once: refills this frame's lists, notes each entity's alliance, and moves the bodies and
 * wrecks of the dead for `dt` seconds.
 */
export function refillFrameLists(dt: number): void {
  emptyLists();
  bldgGridBegin();
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    const own = ranks[entity.side];
    entity.tk = own.alliance;
    if (entity.isBuilding) {
      if (!entity.dead) listBuilding(entity, own);
    } else {
      sortByMovement(entity);
      if (!entity.dead) listUnit(entity, own);
    }
    if (entity.dead) moveDead(fallen(entity), dt);
  }
  cutLongLists();
  if (bldgGridEnd()) listWalls();
  // Set last: a missing `idMark` tells readers that the lists aren't complete yet.
  frame.frameBuildings.idMark = field.nextEntityId;
  frame.frameBuildings.ents = entities;
  frame.frameBuildings.applies = hooks.appliedSnapshots?.() ?? 0;
}

function emptyLists(): void {
  frame.frameBuildings.idMark = undefined;
  frame.frameAirfields.length = 0;
  frame.frameMissileShields.length = 0;
  frame.frameInterceptorUnits.length = 0;
  frame.frameStealthUnits.length = 0;
  frame.frameSeaUnits.length = 0;
  frame.frameAirUnits.length = 0;
  emptyVisible();
  startAgain(buildings, frame.frameBuildings);
  startAgain(landUnits, frame.frameLandUnits);
  startAgain(livingUnits, frame.frameAlive);
  for (const side of SLOT_SIDES) {
    const own = ranks[side];
    own.alliance = seatTeamKey(side);
    startAgain(own.buildings, frame.frameSideBuildings[side]);
    startAgain(own.units, frame.frameSideUnits[side]);
    startAgain(own.idle, frame.frameSideIdle[side]);
  }
}

/**
 * A list that may be long: each frame overwrites it from its start and then cuts off the rest. Emptying and refilling
 * it would allocate new memory in every frame, a megabyte in a big battle.
 */
interface LongList<T extends Entity> {
  items: T[];
  count: number;
}

const makeLongList = <T extends Entity>(): LongList<T> => ({ items: [], count: 0 });
const buildings = makeLongList<Building>();
const landUnits = makeLongList<Unit>();
const livingUnits = makeLongList<Unit>();

/** A side's alliance and lists in this frame, in one record, so that an entity's side is looked up only once. */
interface Ranks {
  alliance: AllianceKey;
  buildings: LongList<Building>;
  units: LongList<Unit>;
  idle: LongList<Unit>;
}

const makeRanks = (): Ranks => ({
  alliance: 0,
  buildings: makeLongList(),
  units: makeLongList(),
  idle: makeLongList(),
});
const ranks: Record<SideKey, Ranks> = { ...perSeat(makeRanks), neutral: makeRanks() };

function startAgain<T extends Entity>(list: LongList<T>, items: T[]): void {
  list.items = items;
  list.count = 0;
}

function add<T extends Entity>(list: LongList<T>, item: T): void {
  list.items[list.count++] = item;
}

function cutLongLists(): void {
  cut(buildings);
  cut(landUnits);
  cut(livingUnits);
  for (const side of SLOT_SIDES) {
    cut(ranks[side].buildings);
    cut(ranks[side].units);
    cut(ranks[side].idle);
  }
}

function cut<T extends Entity>({ items, count }: LongList<T>): void {
  if (items.length > count) items.length = count;
}

/** The dead are listed too: their bodies are drawn. */
function sortByMovement(unit: Unit): void {
  const inView = isUnitInView(unit);
  switch (unit.moveType) {
    case 'sea':
      frame.frameSeaUnits.push(unit);
      if (inView) frame.visibleSeaUnits.push(unit);
      break;
    case 'air':
      frame.frameAirUnits.push(unit as Aircraft);
      if (inView) frame.visibleAirUnits.push(unit);
      if (unit.def.stealth) frame.frameStealthUnits.push(unit);
      break;
    default:
      add(landUnits, unit);
      if (inView) frame.visibleLandUnits.push(unit);
  }
}

function listBuilding(building: Building, own: Ranks): void {
  add(buildings, building);
  bldgGridNote(building);
  if (building.side !== 'neutral') add(own.buildings, building);
  const { def } = building;
  if (def.airbase) frame.frameAirfields.push(building);
  if (def.missileShield && isLoaded(building)) frame.frameMissileShields.push(building);
}

/** Runs only when a building came or went, since there may be hundreds of walls. */
function listWalls(): void {
  frame.wallTileSet.clear();
  for (const { def, tx, ty } of frame.frameBuildings) if (def.wall) frame.wallTileSet.add(tx * 10000 + ty);
}

function listUnit(unit: Unit, own: Ranks): void {
  if (unit.state === 'garrisoned' || carrierInHangar(unit)) return;
  add(livingUnits, unit);
  if (unit.def.interceptors) frame.frameInterceptorUnits.push(unit);
  if (unit.side === 'neutral') return;
  add(own.units, unit);
  if (unit.state === 'idle') add(own.idle, unit);
}

// ---------------------------------------------------------------- the view

/** Lists the units in view anew. In a paused match the camera moves, but the frame's lists aren't refilled. */
export function recullVisibleUnits(): void {
  emptyVisible();
  recull(frame.frameSeaUnits, frame.visibleSeaUnits);
  recull(frame.frameLandUnits, frame.visibleLandUnits);
  recull(frame.frameAirUnits, frame.visibleAirUnits);
}

function recull(all: readonly Unit[], visible: Unit[]): void {
  for (let i = 0; i < all.length; i++) if (isUnitInView(all[i])) visible.push(all[i]);
}

function emptyVisible(): void {
  frame.visibleSeaUnits.length = 0;
  frame.visibleLandUnits.length = 0;
  frame.visibleAirUnits.length = 0;
}

// ---------------------------------------------------------------- submarines

/** No submarine hunter sees farther than this, in px. */
export const HUNTER_REACH = (farthestSight(SUBMARINE_HUNTERS) + TECH_RESEARCH.targetingOptics.maxLevel) * TILE;

function farthestSight(types: ReadonlySet<string>): number {
  const sights = Object.entries(UDEF).map(([type, { vision, surfaceVision = 0 }]) =>
    types.has(type) ? Math.max(vision, surfaceVision) : 0,
  );
  return Math.max(...sights);
}

/** Finds the dived submarines that the local side detects. A Zeus is never among them. */
export function detectSubmarines(): void {
  frame.detectedSubIds.clear();
  const boats = frame.frameSeaUnits;
  for (let i = 0; i < boats.length; i++) {
    const boat = boats[i];
    if (boat.dead || !isDived(boat) || boat.def.zeusSub) continue;
    if (!isEnemySide(boat.side)) continue;
    const isFound =
      isHunted(boat, gridQuery(boat.x, boat.y, HUNTER_REACH), match.localSide) ||
      isHunted(boat, airGridQuery(boat.x, boat.y, HUNTER_REACH), match.localSide);
    if (isFound) frame.detectedSubIds.add(boat.id);
  }
}

/**
 * Whether a submarine hunter of the side `by`, or of an ally, sees the dived boat. `slack` px are added to the hunter's
 * sight.
 */
export function isHunted(boat: Entity, near: readonly Entity[], by: SideKey, slack = 0): boolean {
  for (let i = 0; i < near.length; i++) {
    const hunter = near[i];
    if (hunter.dead || !SUBMARINE_HUNTERS.has(hunter.type) || !areAllies(hunter.side, by)) continue;
    if (distSq(hunter, boat) <= (hunter.vision + slack) ** 2) return true;
  }
  return false;
}

// ---------------------------------------------------------------- who has gone

const gone: number[] = [];

/**
 * Deselects what has died, or is inside a transport, a bunker or a Drone Carrier. Control groups keep their members,
 * which may come back.
 */
export function purgeSelection(): void {
  const { selectedIds } = selection;
  gone.length = 0;
  for (const id of selectedIds) {
    const entity = getById(id);
    if (!entity || entity.dead || entity.state === 'garrisoned') gone.push(id);
  }
  for (let i = 0; i < gone.length; i++) selectedIds.delete(gone[i]);
  if (gone.length > 0) clock.uiDirty = true;
}

/**
 * Every few seconds, removes entities that have been dead for long. Combat removes nearly all of them earlier. A guest
 * leaves this to the host's snapshots.
 */
export function sweepDeadEntities(dt: number): void {
  clock.deadCleanTimer += dt;
  if (clock.deadCleanTimer < SWEEP_EVERY) return;
  clock.deadCleanTimer = 0;
  if (match.isMultiplayer && !match.isHost) return;
  const { entities } = field;
  for (let i = entities.length - 1; i >= 0; i--) {
    const entity = entities[i];
    if (!entity.dead || entity.deadTimer <= SWEEP_AGE) continue;
    forget(entity);
    dropAt(entities, i);
  }
}

/** Empties a dead entity's references, so that whatever still holds the entity keeps nothing else in memory. */
function forget(entity: Entity): void {
  entity.cargo = undefined;
  entity.drones = null;
  entity.order = null;
  entity.trainQueue = [];
  entity.garrisoned = undefined;
  selection.selectedIds.delete(entity.id);
  field.entityMap.delete(entity.id);
}
