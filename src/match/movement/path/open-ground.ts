import { TILE } from '../../world/match-setup';
import type { Path } from '../../world/records/orders';
import { DIR_X, DIR_Y, type Field, findExits, forEachDone, NO_STEP, outcome, searchGrid, stepTo } from './grid-search';

/*
 * Most moves lead over open ground. There, the way depends only on how many columns and rows the goal is away. So each
 * such way is searched once, on an empty field, and noted together with the area that the search looked at. Wherever
 * this area is free, a new search would find exactly the noted way, with the same number of iterations.
 */

/** Only ways to goals up to this far along either axis are noted, in tiles. */
const OPEN_REACH = 74;

const SPAN = 2 * OPEN_REACH + 1;
/** A search looks at the rows from the start to the goal, and at most one more on either side. */
const MOST_ROWS = OPEN_REACH + 3;
/**
 * A note holds the steps, the first row, the number of rows, and the first and last column of each row. These constants
 * are their positions, and the length of a note.
 */
const FIRST_ROW = OPEN_REACH;
const ROWS = FIRST_ROW + 1;
const COLUMNS = ROWS + 1;
const NOTE_BYTES = COLUMNS + 2 * MOST_ROWS;

const notes = new Int8Array(SPAN * SPAN * NOTE_BYTES);
/** The iterations of each search, by goal; 0 where none has been done yet. */
const iterations = new Uint16Array(SPAN * SPAN);

/** The empty field is as large as a search from its middle may need. */
const SIZE = SPAN + 2;
const MIDDLE = OPEN_REACH + 1;
const nothing = new Uint8Array(SIZE * SIZE);
const OPEN_FIELD: Field = {
  width: SIZE,
  height: SIZE,
  terrain: nothing,
  kinds: 1,
  exits: findExits(nothing, SIZE, SIZE, 1),
  built: nothing,
  barred: null,
};

/** The first and last column that a search finished in each row. */
const firstDone = new Int32Array(SIZE);
const lastDone = new Int32Array(SIZE);

/** The way over open ground to a goal (dx, dy) tiles away, or null when something is in the way or it is too far. */
export function openWay(field: Field, sx: number, sy: number, dx: number, dy: number): Path | null {
  if (dx === 0 && dy === 0) return null;
  if (Math.abs(dx) > OPEN_REACH || Math.abs(dy) > OPEN_REACH) return null;
  const index = noteIndex(dx, dy);
  const note = index * NOTE_BYTES;
  if (iterations[index] === 0) {
    searchGrid(OPEN_FIELD, MIDDLE, MIDDLE, MIDDLE + dx, MIDDLE + dy, 1);
    takeNote(index);
  }
  if (!isFree(field, sx, sy, note)) return null;

  const path: Path = [];
  const length = Math.max(Math.abs(dx), Math.abs(dy));
  let x = sx * TILE + TILE / 2;
  let y = sy * TILE + TILE / 2;
  for (let i = 0; i < length; i++) {
    const dir = notes[note + i];
    x += DIR_X[dir] * TILE;
    y += DIR_Y[dir] * TILE;
    path.push({ x, y });
  }
  path.iters = iterations[index];
  return path;
}

function noteIndex(dx: number, dy: number): number {
  return (dy + OPEN_REACH) * SPAN + dx + OPEN_REACH;
}

/** Notes the search that has just ended on the open field. */
function takeNote(index: number): void {
  const note = index * NOTE_BYTES;
  iterations[index] = outcome.iterations;
  let at = outcome.goal;
  let left = Math.max(Math.abs((at % SIZE) - MIDDLE), Math.abs(Math.floor(at / SIZE) - MIDDLE));
  for (let dir = stepTo(at); dir !== NO_STEP; dir = stepTo(at)) {
    notes[note + --left] = dir;
    at -= DIR_Y[dir] * SIZE + DIR_X[dir];
  }

  firstDone.fill(SIZE);
  lastDone.fill(-1);
  let top = SIZE;
  let bottom = 0;
  forEachDone((tile) => {
    const y = (tile / SIZE) | 0;
    const x = tile - y * SIZE;
    if (x < firstDone[y]) firstDone[y] = x;
    if (x > lastDone[y]) lastDone[y] = x;
    if (y < top) top = y;
    if (y > bottom) bottom = y;
  });
  // The search also looked at every neighbour of these tiles, so the noted area is one tile larger on every side.
  notes[note + FIRST_ROW] = top - 1 - MIDDLE;
  notes[note + ROWS] = bottom - top + 3;
  let column = note + COLUMNS;
  for (let y = top - 1; y <= bottom + 1; y++) {
    notes[column++] = Math.min(firstDone[y - 1] ?? SIZE, firstDone[y], firstDone[y + 1] ?? SIZE) - 1 - MIDDLE;
    notes[column++] = Math.max(lastDone[y - 1] ?? -1, lastDone[y], lastDone[y + 1] ?? -1) + 1 - MIDDLE;
  }
}

/** Whether every tile that the noted search looked at lies on the map and can be entered. */
function isFree(field: Field, sx: number, sy: number, note: number): boolean {
  const { width, height, terrain, built, kinds } = field;
  const top = sy + notes[note + FIRST_ROW];
  const rows = notes[note + ROWS];
  if (top < 0 || top + rows > height) return false;
  for (let row = 0; row < rows; row++) {
    const first = sx + notes[note + COLUMNS + 2 * row];
    const last = sx + notes[note + COLUMNS + 2 * row + 1];
    if (first < 0 || last >= width) return false;
    const line = (top + row) * width;
    let free = 1;
    for (let tile = line + first; tile <= line + last; tile++) free &= (kinds >> terrain[tile]) & ~built[tile];
    if (free === 0) return false;
  }
  return true;
}
