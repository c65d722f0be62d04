import { isBoxInView, isMapView } from '../../../match/world/camera';
import type { Building } from '../../../match/world/entity';
import { SLOT_SIDES, TILE } from '../../../match/world/match-setup';
import { perMatch } from '../../../match/world/per-match';
import { wallMaterialLevel } from '../../../match/world/research';
import { debug, frame, options, selection, view } from '../../../match/world/state';
import { drawBuildingArt } from '../buildings/pipeline';
import { wallMask } from '../buildings/walls/walls';
import { lodTryDraw } from '../impostors/draw';
import { ctlGroupOf } from '../overlays/control-groups';
import { whenPicturesAreLost } from '../pictures/lost';
import { clearPicture } from '../pictures/make';
import { grid, snap } from '../pictures/pixel-grid';
import { giveBack, takeSurface } from '../pictures/spare-surfaces';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { bldgCulled, drawBuilding, isNearBridge, isSeenClearly } from './buildings';

/*
 * Late in a match, bases have hundreds of walls that look the same for minutes, and drawing them one by one takes as
 * long as drawing all other buildings. So walls to which nothing happens are kept in pictures, one for each square of
 * the ground.
 */

/**
 * A square's side, in tiles and in px. A row may have up to `COLUMNS` squares, each with its own key: more than any map
 * needs.
 */
const TILES = 8;
const SIDE = TILES * TILE;
const COLUMNS = 4096;

/** A square's picture is taken after this many frames without a change. */
const AT_REST = 3;

const PAINTED_PER_FRAME = 3;

/**
 * Above this many screen pixels per world pixel, walls are drawn one by one: few of them are in view then, and the
 * pictures would be large.
 */
const MOST_DENSE = 2;

interface Square {
  column: number;
  row: number;
  /** The walls in the square, and a number for the look of each. */
  walls: Building[];
  looks: number[];
  /** How many of the walls were found in this frame so far, and for how many frames all have looked the same. */
  found: number;
  rest: number;
  /** The square's picture, and its pixels per world pixel: 0 while the picture is out of date. */
  pen: Surface2D;
  scale: number;
}

const kept = perMatch(() => ({ painted: 0, squares: new Map<number, Square>() }));

whenPicturesAreLost(() => kept.squares.clear());

/** Draws the walls in view, except those beside a bridge. */
export function drawWalls(): void {
  const isPlainView = debug.lodEnabled && !isMapView() && !options.alwaysHpBars;
  const isKept = isPlainView && grid.scale > 0 && grid.scale <= MOST_DENSE;
  kept.painted = 0;
  for (const square of kept.squares.values()) square.found = 0;
  for (const wall of frame.frameBuildings) {
    if (!wall.def.wall || wall.dead || !(isKept ? isSquareInView(wall) : !bldgCulled(wall))) continue;
    if (isNearBridge(wall)) continue;
    if (isKept && isPlain(wall)) note(squareOf(wall), wall);
    else drawBuilding(wall);
  }
  for (const [key, square] of kept.squares) {
    if (square.found === 0) drop(key, square);
    else drawSquare(square);
  }
}

function drop(key: number, { pen }: Square): void {
  giveBack(pen);
  kept.squares.delete(key);
}

/** Squares up to this far outside the view are drawn, px, since a wall's marks reach a little beyond its tile. */
const RIM = TILE;

function isSquareInView({ tx, ty }: Building): boolean {
  const x = Math.floor(tx / TILES) * SIDE;
  const y = Math.floor(ty / TILES) * SIDE;
  return isBoxInView(x, y, x + SIDE, y + SIDE, RIM);
}

function squareOf({ tx, ty }: Building): Square {
  const column = Math.floor(tx / TILES);
  const row = Math.floor(ty / TILES);
  const key = row * COLUMNS + column;
  let square = kept.squares.get(key);
  if (!square) {
    const pen = takeSurface();
    kept.squares.set(key, (square = { column, row, walls: [], looks: [], found: 0, rest: 0, pen, scale: 0 }));
  }
  return square;
}

/** Whether the wall shows only its art, without marks, and the art doesn't change. */
function isPlain(wall: Building): boolean {
  if (wall.constructing || wall.upgrading || wall.repairing || wall.hp < wall.maxHp) return false;
  return isSeenClearly(wall) && !selection.selectedIds.has(wall.id) && !ctlGroupOf(wall.id);
}

/** A number that changes whenever the wall's art changes. */
function lookOf(wall: Building): number {
  const side = SLOT_SIDES.indexOf(wall.side as (typeof SLOT_SIDES)[number]);
  return ((wallMask(wall) * 4 + wallMaterialLevel(wall.side)) * 16 + side + 1) * 16 + wall.upgradeLevel;
}

function note(square: Square, wall: Building): void {
  const i = square.found++;
  const look = lookOf(wall);
  if (square.walls[i] === wall && square.looks[i] === look) return;
  square.walls[i] = wall;
  square.looks[i] = look;
  square.rest = 0;
}

function drawSquare(square: Square): void {
  const { walls, looks, found, pen, column, row } = square;
  if (walls.length > found) {
    walls.length = looks.length = found;
    square.rest = 0;
  }
  const { scale } = grid;
  if (square.rest++ === 0) square.scale = 0;
  if (square.scale !== scale && square.rest > AT_REST && kept.painted < PAINTED_PER_FRAME) paint(square);
  if (square.scale !== scale) {
    for (const wall of walls) drawBuilding(wall);
    return;
  }
  const side = sideOfPicture(scale);
  const x = snap(cornerOf(column, scale) - view.camX);
  const y = snap(cornerOf(row, scale) - view.camY);
  surface.ctx.drawImage(pen.canvas, 0, 0, side, side, x, y, side / scale, side / scale);
}

/**
 * The left or top edge of a square. It lies on a whole screen pixel, so that walls fall on the same pixels in the
 * picture and on the screen.
 */
function cornerOf(at: number, scale: number): number {
  return Math.floor(at * SIDE * scale) / scale;
}

function sideOfPicture(scale: number): number {
  return Math.ceil(SIDE * scale) + 1;
}

function paint(square: Square): void {
  const { pen, column, row } = square;
  const { scale } = grid;
  const side = sideOfPicture(scale);
  const { ctx } = surface;
  const { camX, camY } = view;
  clearPicture(pen, side, side);
  pen.setTransform(scale, 0, 0, scale, 0, 0);
  kept.painted++;
  square.scale = scale;
  try {
    surface.ctx = pen;
    view.camX = cornerOf(column, scale);
    view.camY = cornerOf(row, scale);
    for (const wall of square.walls) if (!lodTryDraw(wall)) drawBuildingArt(wall);
  } finally {
    surface.ctx = ctx;
    view.camX = camX;
    view.camY = camY;
  }
}
