import type { Building, Entity, Unit } from './entity';
import { carrierInHangar } from './hangar';
import { TILE } from './match-setup';
import { perMatch } from './per-match';
import type { Point } from './records/geometry';
import { frame, ground } from './state';

/*
 * Four grids tell what is near a point. They hold the ground and sea units, the air units, all units and buildings
 * together, and the buildings by the ground they cover. The first three are filled in every frame and keep the
 * positions of that moment. The last is filled again when a building has appeared, disappeared or moved.
 *
 * A query returns every entity in the cells that its square touches. The caller checks the distance, and whether the
 * entity has died since. The next query of the same grid may overwrite the returned list. If other code could query the
 * grid while you use the list, call `combatQueryCopy`.
 */

/** The edge of a cell in px: two tiles. */
const CELL = 64;

interface CellGrid {
  cols: number;
  rows: number;
  /** Where in the grid's list the entities of each cell begin; they end where those of the next cell begin. */
  starts: Int32Array;
  /** How many entries the grid has; an entity in several cells counts once for each cell. */
  count: number;
}

/**
 * In a filled grid, `items` is sorted by cell, so the entities in one row of a query's square lie side by side. An
 * entity beyond the edge of the world is filed in the nearest cell.
 */
interface FlatGrid<T extends Entity> extends CellGrid {
  items: T[];
  /** The entities in the order in which they were filed, and the cell of each. */
  filed: T[];
  filedCells: Int32Array<ArrayBuffer>;
  /** The index in `items` of each entry of `filed`. */
  places: Int32Array<ArrayBuffer>;
  /** Reused lists for results; each has room for twice as many entities as the one before. */
  results: T[][];
}

function makeGrid<T extends Entity>(): FlatGrid<T> {
  return {
    cols: 0,
    rows: 0,
    starts: new Int32Array(2),
    items: [],
    filed: [],
    filedCells: new Int32Array(1024),
    places: new Int32Array(1024),
    count: 0,
    results: [],
  };
}

const surfaceGrid = perMatch(makeGrid<Unit>);
const airGrid = perMatch(makeGrid<Unit>);
const combatGrid = perMatch(makeGrid<Entity>);
const footprintGrid = perMatch(makeGrid<Building>);

// ---------------------------------------------------------------- filling

/** Files the frame's units by position: air units in one grid, all others in another. */
export function buildSpatialGrid(list: readonly Entity[]): void {
  beginFill(surfaceGrid);
  beginFill(airGrid);
  beginBodies(list.length);
  for (let i = 0; i < list.length; i++) {
    const unit = list[i];
    if (unit.dead || unit.isBuilding || unit.state === 'garrisoned' || unit.state === 'docked') continue;
    const grid = unit.moveType === 'air' ? airGrid : surfaceGrid;
    if (grid === surfaceGrid) noteBody(unit, grid.count);
    file(grid, unit, cellAt(grid, unit.x, unit.y));
  }
  endFill(surfaceGrid);
  endFill(airGrid);
  placeBodies();
}

/**
 * What collision checks need to know about each unit in the surface grid. They read millions of units a second, so
 * neighbours lie side by side in memory here, while the units themselves are scattered.
 */
export const bodies = perMatch(() => ({
  units: surfaceGrid.items,
  /** Four numbers for each unit: x, y and radius in px, and the pose. */
  spots: new Float64Array(1024),
}));

/** The numbers of `bodies.spots` in the order in which the units were filed. */
let filedSpots = new Float64Array(1024);

/** The bits of a pose; a busy land unit has none. */
export const IDLE = 1;
const AT_SEA = 2;
const AMPHIBIOUS = 4;

/** How a unit moves, and whether it idles. */
export function poseOf({ moveType, state }: Unit): number {
  const medium = moveType === 'land' ? 0 : moveType === 'sea' ? AT_SEA : AMPHIBIOUS;
  return state === 'idle' ? medium | IDLE : medium;
}

/**
 * The largest radius among the ships, and among all other units, in px. `bodyQuery` needs them to search far enough.
 * Ships collide only with ships, so they have a value of their own.
 */
const largest = { atSea: 0, ashore: 0 };

function beginBodies(units: number): void {
  if (filedSpots.length < units * 4) filedSpots = new Float64Array(units * 8);
  largest.atSea = 0;
  largest.ashore = 0;
}

function noteBody(unit: Unit, filedAt: number): void {
  const { radius } = unit;
  unit.bodyAt = filedAt;
  filedSpots[4 * filedAt] = unit.x;
  filedSpots[4 * filedAt + 1] = unit.y;
  filedSpots[4 * filedAt + 2] = radius;
  filedSpots[4 * filedAt + 3] = poseOf(unit);
  if (unit.moveType === 'sea') largest.atSea = Math.max(largest.atSea, radius);
  else largest.ashore = Math.max(largest.ashore, radius);
}

function placeBodies(): void {
  if (bodies.spots.length < filedSpots.length) bodies.spots = new Float64Array(filedSpots.length);
  bodies.units = surfaceGrid.items;
  const { spots } = bodies;
  const { places, count } = surfaceGrid;
  for (let i = 0; i < count; i++) {
    const place = places[i];
    spots[4 * place] = filedSpots[4 * i];
    spots[4 * place + 1] = filedSpots[4 * i + 1];
    spots[4 * place + 2] = filedSpots[4 * i + 2];
    spots[4 * place + 3] = filedSpots[4 * i + 3];
  }
}

/** A unit's index in `bodies`; -1 if the unit has appeared since `buildSpatialGrid`, for example out of a transport. */
export function bodyPlace(unit: Unit): number {
  const { filed, places } = surfaceGrid;
  return filed[unit.bodyAt] === unit ? places[unit.bodyAt] : -1;
}

/**
 * Updates a unit's position and pose in `bodies`. A unit that is now aboard a transport is moved infinitely far away,
 * so that it touches nothing.
 */
export function followBody(unit: Unit): void {
  const place = bodyPlace(unit);
  if (place < 0) return;
  const { spots } = bodies;
  spots[4 * place] = unit.state === 'garrisoned' ? Number.POSITIVE_INFINITY : unit.x;
  spots[4 * place + 1] = unit.y;
  spots[4 * place + 3] = poseOf(unit);
}

/** The alliances that are present in each cell of the combat grid: one bit for each alliance key. */
let allianceMasks = new Int32Array(0);

/** Files all living units and buildings. Both lists are nearly always sorted by id, and then each cell is, too. */
export function buildCombatGrid(units: readonly Unit[], buildings: readonly Building[]): void {
  beginFill(combatGrid);
  const cells = combatGrid.cols * combatGrid.rows;
  if (allianceMasks.length === cells) allianceMasks.fill(0);
  else allianceMasks = new Int32Array(cells);
  let u = 0;
  let b = 0;
  while (u < units.length || b < buildings.length) {
    const unitIsNext = b >= buildings.length || (u < units.length && units[u].id < buildings[b].id);
    const entity = unitIsNext ? units[u++] : buildings[b++];
    const cell = cellAt(combatGrid, entity.x, entity.y);
    file(combatGrid, entity, cell);
    // An entity without an alliance key may be an enemy of any side.
    allianceMasks[cell] |= hasBit(entity.tk) ? 1 << (entity.tk + 16) : -1;
  }
  endFill(combatGrid);
}

/** True for the alliance keys that have a bit in the masks. */
function hasBit(key: number | null | undefined): key is number {
  return key != null && key >= -15 && key <= 15;
}

/** Empties the grid and fits it to the size of the world. */
function beginFill(grid: CellGrid): void {
  grid.cols = Math.ceil(ground.WORLD_W / CELL);
  grid.rows = Math.ceil(ground.WORLD_H / CELL);
  const places = grid.cols * grid.rows + 2;
  if (grid.starts.length === places) grid.starts.fill(0);
  else grid.starts = new Int32Array(places);
  grid.count = 0;
}

function cellAt(grid: CellGrid, x: number, y: number): number {
  return heldTo(grid.rows, y) * grid.cols + heldTo(grid.cols, x);
}

/** The column or row of a coordinate; beyond the world's edge, the nearest one. */
function heldTo(cells: number, coordinate: number): number {
  // `| 0` is the fastest way to a whole number. That matters, since every unit needs several cells in every step.
  const cell = (coordinate / CELL) | 0;
  return cell >= cells ? cells - 1 : Math.max(0, cell);
}

function file<T extends Entity>(grid: FlatGrid<T>, item: T, cell: number): void {
  if (grid.count === grid.filedCells.length) grid.filedCells = twiceAsLong(grid.filedCells);
  grid.filed[grid.count] = item;
  grid.filedCells[grid.count++] = cell;
  // The count of a cell is kept two places ahead. After `endFill` has added up the counts, `starts[cell + 1]` is where
  // the cell begins. Each item placed in the cell then raises this value by 1, so it ends up as the beginning of the
  // next cell.
  grid.starts[cell + 2]++;
}

/** Sorts the filed entities by cell. Within a cell, they keep their order. */
function endFill<T extends Entity>(grid: FlatGrid<T>): void {
  if (grid.places.length < grid.filedCells.length) grid.places = new Int32Array(grid.filedCells.length);
  const { starts, filed, filedCells, places, items, count } = grid;
  let sum = 0;
  for (let i = 2; i < starts.length; i++) {
    sum += starts[i];
    starts[i] = sum;
  }
  while (items.length < count) items.push(filed[items.length]);
  for (let i = 0; i < count; i++) {
    const place = starts[filedCells[i] + 1]++;
    items[place] = filed[i];
    places[i] = place;
  }
  // Left-over items would keep the entities of an earlier match in memory.
  if (items.length > count) items.length = count;
  if (filed.length > count) filed.length = count;
}

function twiceAsLong(list: Int32Array<ArrayBuffer>): Int32Array<ArrayBuffer> {
  const longer = new Int32Array(list.length * 2);
  longer.set(list);
  return longer;
}

// ---------------------------------------------------------------- the ground under buildings

/** The buildings as they stood at the last fill; each frame's pass compares them with the present ones. */
const lastFill = perMatch(() => ({
  kept: [] as { building: Building; x: number; y: number; w: number; h: number }[],
  /** How many buildings the present pass has met. */
  noted: 0,
  /** Stays true until the grid is filled again: if a pass is interrupted, the next one fills the grid. */
  isOutdated: true,
}));

/** For contact with buildings, a unit counts as a square. This is half the square's edge, in world pixels. */
export const BODY = 10;

/** 1 for each cell in which a unit may touch a building. Bytes keep this small enough for the processor's cache. */
const walled = perMatch(() => ({ cells: new Uint8Array(0) }));

/** Starts the frame's pass over the live buildings. */
export function bldgGridBegin(): void {
  lastFill.noted = 0;
}

/** Notes one live building. Every pass notes the buildings in the same order, that of the entities. */
export function bldgGridNote(building: Building): void {
  const { x, y, w, h } = building;
  const last = lastFill.kept[lastFill.noted++];
  if (!last) lastFill.kept.push({ building, x, y, w, h });
  else if (last.building === building && last.x === x && last.y === y && last.w === w && last.h === h) return;
  else {
    last.building = building;
    last.x = x;
    last.y = y;
    last.w = w;
    last.h = h;
  }
  lastFill.isOutdated = true;
}

/** Ends the pass. If a building has appeared, disappeared or moved, this fills the grid again and returns true. */
export function bldgGridEnd(): boolean {
  const { kept, noted } = lastFill;
  if (!lastFill.isOutdated && noted === kept.length) return false;
  kept.length = noted;
  beginFill(footprintGrid);
  walled.cells = new Uint8Array(footprintGrid.cols * footprintGrid.rows);
  for (let i = 0; i < kept.length; i++) {
    const { building } = kept[i];
    building.bodyAt = i;
    fileFootprint(building);
    markWalls(building);
  }
  endFill(footprintGrid);
  lastFill.isOutdated = false;
  return true;
}

function fileFootprint(building: Building): void {
  const { cols, rows } = footprintGrid;
  const lastCol = heldTo(cols, building.x + building.w / 2 - 1);
  const lastRow = heldTo(rows, building.y + building.h / 2 - 1);
  for (let row = firstRowOf(building); row <= lastRow; row++) {
    for (let col = firstColOf(building); col <= lastCol; col++) file(footprintGrid, building, row * cols + col);
  }
}

function markWalls({ x, y, w, h }: Building): void {
  const { cols, rows } = footprintGrid;
  const firstCol = heldTo(cols, x - w / 2 - BODY);
  const lastCol = heldTo(cols, x + w / 2 + BODY);
  const lastRow = heldTo(rows, y + h / 2 + BODY);
  for (let row = heldTo(rows, y - h / 2 - BODY); row <= lastRow; row++) {
    walled.cells.fill(1, row * cols + firstCol, row * cols + lastCol + 1);
  }
}

function firstColOf(building: Building): number {
  return heldTo(footprintGrid.cols, building.x - building.w / 2);
}

function firstRowOf(building: Building): number {
  return heldTo(footprintGrid.rows, building.y - building.h / 2);
}

// ---------------------------------------------------------------- queries

/** Ground and sea units. */
export function gridQuery(x: number, y: number, r: number): Unit[] {
  return query(surfaceGrid, x, y, r);
}

/** Units may have moved by this much since the frame's grid was filled, in px. */
const MOVED_SINCE = 8;

/**
 * The units that a query has found, as ranges of indices in `bodies`: one range for each row of cells, its start
 * followed by its end.
 */
const nearBodies = { runs: new Int32Array(16), count: 0 };

/** The ranges in `bodies` with all units that a ground or sea unit might touch. */
export function bodyQuery({ x, y, moveType, radius }: Unit): Readonly<typeof nearBodies> {
  return bodiesAround(x, y, radius + (moveType === 'sea' ? largest.atSea : largest.ashore) + MOVED_SINCE);
}

/** The ranges in `bodies` with all units that `gridQuery` would return. */
export function bodiesAround(x: number, y: number, r: number): Readonly<typeof nearBodies> {
  const { cols, starts } = surfaceGrid;
  nearBodies.count = 0;
  if (!setBox(surfaceGrid, x, y, r)) return nearBodies;
  for (let row = box.row0; row <= box.row1; row++) {
    if (nearBodies.count === nearBodies.runs.length) nearBodies.runs = twiceAsLong(nearBodies.runs);
    nearBodies.runs[nearBodies.count++] = starts[row * cols + box.col0];
    nearBodies.runs[nearBodies.count++] = starts[row * cols + box.col1 + 1];
  }
  return nearBodies;
}

/** Air units. */
export function airGridQuery(x: number, y: number, r: number): Unit[] {
  return query(airGrid, x, y, r);
}

/** Buildings by the ground they cover; a building may be listed more than once. */
export function buildingGridQuery(x: number, y: number, r: number): Building[] {
  return query(footprintGrid, x, y, r);
}

/**
 * Whether the unit may touch a building. Few units do, so for most of them, this quick test makes the exact one
 * unnecessary.
 */
export function isByWalls({ x, y }: Unit): boolean {
  return walled.cells[cellAt(footprintGrid, x, y)] === 1;
}

/** Units and buildings by their centres. */
export function combatQuery(x: number, y: number, r: number): Entity[] {
  return query(combatGrid, x, y, r);
}

/** `combatQuery` with a new list, for callers that run while an earlier result of this grid is still in use. */
export function combatQueryCopy(x: number, y: number, r: number): Entity[] {
  return query(combatGrid, x, y, r, true);
}

/** `combatQuery` without the cells that hold only neutral entities and those of the alliance `key`. */
export function combatQueryHostile(x: number, y: number, r: number, key: number | null | undefined): Entity[] {
  if (!hasBit(key)) return query(combatGrid, x, y, r);
  const strangers = ~((1 << (key + 16)) | (1 << 16));
  const { cols, starts } = combatGrid;
  beginRuns();
  if (setBox(combatGrid, x, y, r)) {
    for (let row = box.row0; row <= box.row1; row++) {
      const end = row * cols + box.col1;
      for (let cell = row * cols + box.col0; cell <= end; cell++) {
        if (allianceMasks[cell] & strangers) addRun(starts[cell], starts[cell + 1]);
      }
    }
  }
  return collectRuns(combatGrid);
}

function query<T extends Entity>(grid: FlatGrid<T>, x: number, y: number, r: number, inOwnList = false): T[] {
  const { cols, starts } = grid;
  beginRuns();
  if (setBox(grid, x, y, r)) {
    for (let row = box.row0; row <= box.row1; row++) {
      addRun(starts[row * cols + box.col0], starts[row * cols + box.col1 + 1]);
    }
  }
  return collectRuns(grid, inOwnList);
}

/** The cells that the present query's square touches. */
const box = { col0: 0, col1: 0, row0: 0, row1: 0 };

/** Sets `box` to the cells that a square touches. False before the first fill, and for invalid numbers. */
function setBox(grid: CellGrid, x: number, y: number, r: number): boolean {
  if (grid.cols === 0 || !(r >= 0) || !Number.isFinite(x + y + r)) return false;
  box.col0 = heldTo(grid.cols, x - r);
  box.col1 = heldTo(grid.cols, x + r);
  box.row0 = heldTo(grid.rows, y - r);
  box.row1 = heldTo(grid.rows, y + r);
  return true;
}

// What the present query has found: ranges of indices in `items` (each start followed by its end), how many of these
// numbers there are, and how many entities the ranges hold.
let runs = new Int32Array(512);
let runPlaces = 0;
let runTotal = 0;

function beginRuns(): void {
  runPlaces = 0;
  runTotal = 0;
}

function addRun(start: number, end: number): void {
  if (start === end) return;
  if (runPlaces === runs.length) runs = twiceAsLong(runs);
  runs[runPlaces++] = start;
  runs[runPlaces++] = end;
  runTotal += end - start;
}

/**
 * Copies the found entities into a reused list and shortens it to their number. The list stays at least half full, so
 * the engine keeps its memory, and a query allocates nothing.
 */
function collectRuns<T extends Entity>(grid: FlatGrid<T>, inOwnList = false): T[] {
  const { items } = grid;
  // A new list gets its full length at once: if a single list had to grow, this loop would be slower for all queries.
  const result = inOwnList ? new Array<T>(runTotal) : resultFor(grid, runTotal);
  let n = 0;
  for (let place = 0; place < runPlaces; place += 2) {
    const end = runs[place + 1];
    for (let i = runs[place]; i < end; i++) result[n++] = items[i];
  }
  if (result.length !== n) result.length = n;
  return result;
}

function resultFor<T extends Entity>(grid: FlatGrid<T>, size: number): T[] {
  const sizeClass = 32 - Math.clz32(size);
  while (grid.results.length <= sizeClass) grid.results.push(new Array(2 ** grid.results.length));
  return grid.results[sizeClass];
}

// ---------------------------------------------------------------- around many places at once

let visited = new Uint32Array(0);
let pass = 0;
const met: Entity[] = [];

/**
 * Fills `out` with the accepted entities near any of the centres. Each is listed once, in the order in which separate
 * queries for the centres would first find it.
 */
export function combatFirstSeenInto<T extends Entity>(
  out: T[],
  centres: readonly Readonly<Point>[],
  r: number,
  accept: (entity: Entity) => entity is T,
): void {
  beginPass();
  for (let i = 0; i < centres.length; i++) meetNewcomers(centres[i].x, centres[i].y, r);
  out.length = 0;
  for (let i = 0; i < met.length; i++) {
    const entity = met[i];
    if (accept(entity)) out.push(entity);
  }
  met.length = 0;
}

/** Starts a pass over the grid that visits no cell twice. */
function beginPass(): void {
  const cells = combatGrid.cols * combatGrid.rows;
  if (visited.length !== cells) visited = new Uint32Array(cells);
  pass++;
}

/** Adds to `met` what `combatQuery` would return, except for entities in cells that this pass has already visited. */
function meetNewcomers(x: number, y: number, r: number): void {
  const { cols, starts, items } = combatGrid;
  if (!setBox(combatGrid, x, y, r)) return;
  for (let row = box.row0; row <= box.row1; row++) {
    const end = row * cols + box.col1;
    for (let cell = row * cols + box.col0; cell <= end; cell++) {
      if (visited[cell] === pass) continue;
      visited[cell] = pass;
      for (let i = starts[cell]; i < starts[cell + 1]; i++) met.push(items[i]);
    }
  }
}

// ---------------------------------------------------------------- reach of a building

/**
 * Adds the buildings that reach into the square although their centre lies outside it, so that a blast at the edge of a
 * large building hits it. `list` comes from a combat query for the same square.
 */
export function blastAddBuildings(list: Entity[], x: number, y: number, r: number): Entity[] {
  const { cols, rows, starts, items } = footprintGrid;
  if (!setBox(footprintGrid, x, y, r)) return list;
  const { col0, col1, row0, row1 } = box;
  for (let row = row0; row <= row1; row++) {
    for (let col = col0; col <= col1; col++) {
      const cell = row * cols + col;
      for (let i = starts[cell]; i < starts[cell + 1]; i++) {
        const building = items[i];
        // A building is filed under several cells: only the first of them within the square counts.
        if (
          building.dead ||
          col !== Math.max(col0, firstColOf(building)) ||
          row !== Math.max(row0, firstRowOf(building))
        ) {
          continue;
        }
        const centreCol = heldTo(cols, building.x);
        const centreRow = heldTo(rows, building.y);
        const isListed = centreCol >= col0 && centreCol <= col1 && centreRow >= row0 && centreRow <= row1;
        if (!isListed) list.push(building);
      }
    }
  }
  return list;
}

/** Squared distance from a unit to a building's footprint, shrunk by half a tile on every side. */
export function reachDSq(unit: Point, building: Building): number {
  const dx = Math.max(0, Math.abs(unit.x - building.x) - Math.max(0, (building.w - TILE) / 2));
  const dy = Math.max(0, Math.abs(unit.y - building.y) - Math.max(0, (building.h - TILE) / 2));
  return dx * dx + dy * dy;
}

// ---------------------------------------------------------------- lists by side

/** Lists a unit that was created after the frame's lists were filled, so that later steps of the frame know of it. */
export function frameSideAddUnit(unit: Entity | null | undefined): void {
  if (!unit || unit.dead || unit.isBuilding || unit.side === 'neutral') return;
  if (unit.state === 'garrisoned' || carrierInHangar(unit)) return;
  frame.frameSideUnits[unit.side]?.push(unit);
}
