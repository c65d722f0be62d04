import { BDEF } from '../../match/world/buildings';
import { hooks } from '../../match/world/hooks';
import { TILE } from '../../match/world/match-setup';
import type { Point, Tile } from '../../match/world/records/geometry';
import { clock, pointer } from '../../match/world/state';
import { BUILDING, IMPOSSIBLE } from '../../match/world/tones';
import { giveOrder } from '../../multiplayer/orders/giving';
import { type Armed, type Dragged, putAway, type WallDrag } from './armed';
import { command } from './command';
import { getWallDragLine, type WallTile } from './picking';

/* A click on the map begins a building there. Walls are dragged in a line, and built when the button is released. */

/** Places a building at the click. The type stays armed if Shift is held, or if the order is refused. */
export function placeBuilding({ type }: Armed<'building'>, at: Readonly<Point>, shiftKey: boolean): void {
  clock.uiDirty = true;
  if (command({ action: 'BUILD', btype: type, ...tileAt(at) }).refusal) {
    hooks.playUI?.('error');
    return;
  }
  hooks.showNotification?.(`Constructing ${BDEF[type].name}${shiftKey ? ' [SHIFT]' : ''}`, BUILDING);
  if (!shiftKey) putAway();
}

/** The tile in which a place lies. */
export function tileAt({ x, y }: Readonly<Point>): Tile {
  return { tx: Math.floor(x / TILE), ty: Math.floor(y / TILE) };
}

// ---------------------------------------------------------------- walls

/** The preview of a line is computed again after this long, in ms: something may have blocked its tiles. */
const LINE_MS = 200;

export function beginWalls(walls: Armed<'wall'>, at: Readonly<Point>): void {
  walls.drag = tileAt(at);
}

/** The line of walls up to the mouse, for the preview. Most frames reuse the line of the frame before. */
export function wallLine(drag: WallDrag): readonly WallTile[] {
  const { tx, ty } = tileAt(pointer.mouseWorld);
  const now = performance.now();
  const { line } = drag;
  if (line?.tx === tx && line.ty === ty && now - line.at < LINE_MS) return line.tiles;
  const tiles = getWallDragLine(drag.tx, drag.ty, tx, ty, true);
  drag.line = { tx, ty, tiles, at: now };
  return tiles;
}

/**
 * Builds the walls of the dragged line, as many as the player can pay for. If the mouse has left the playfield, the
 * line ends where it left.
 */
export function layWalls({ type, drag }: Dragged<'wall'>, shiftKey: boolean): void {
  const { tx, ty } = tileAt(pointer.mouseWorld);
  let laid = 0;
  for (const tile of getWallDragLine(drag.tx, drag.ty, tx, ty)) {
    if (tile.valid && !giveOrder({ action: 'BUILD', btype: type, tx: tile.tx, ty: tile.ty }).refusal) laid++;
  }
  if (laid > 0) {
    hooks.showNotification?.(`Building ${laid} wall${laid > 1 ? 's' : ''}`, BUILDING);
  } else {
    hooks.showNotification?.('Cannot place walls here', IMPOSSIBLE);
    hooks.playUI?.('error');
  }
  if (!shiftKey) putAway();
}
