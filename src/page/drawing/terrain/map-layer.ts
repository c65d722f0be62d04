import { isBoxInView } from '../../../match/world/camera';
import { FOG_HIDDEN, FOG_SEEN, TILE } from '../../../match/world/match-setup';
import { fog, ground, view } from '../../../match/world/state';
import { grid, snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { GroundPiece } from '../types';
import { drawAnimatedTiles, type TileRange } from './animated-tiles';
import { drawFog, hasFog, layFog } from './fog';
import { drawGroundBlocks } from './ground-blocks';
import { pictureOf } from './pieces';

/** Draws the ground, the moving water and the fog of the view. */
export function drawMap(): void {
  const { terrainCanvas } = surface;
  if (terrainCanvas && grid.scale > 0) drawGroundBlocks(terrainCanvas);
  else {
    if (terrainCanvas) drawPieces(terrainCanvas);
    drawAnimatedTiles(tilesInView(), 'view');
  }
  drawFog();
}

/** Each piece reaches a little under the next, so that no joint shows. Past the map's edge the screen stays black. */
function drawPieces(pieces: readonly GroundPiece[]): void {
  const { camX, camY, camZoom, renderDpr } = view;
  for (const piece of pieces) {
    if (!isBoxInView(piece.x, piece.y, piece.x + piece.w, piece.y + piece.h)) continue;
    const picture = pictureOf(piece, camZoom * Math.max(1, renderDpr));
    surface.ctx.drawImage(picture, piece.x - camX, piece.y - camY, piece.w, piece.h);
  }
}

const inView = { startX: 0, startY: 0, endX: 0, endY: 0 };

function tilesInView(): TileRange {
  const { camX, camY, viewW, viewH, camZoom } = view;
  inView.startX = Math.max(0, Math.floor(camX / TILE));
  inView.startY = Math.max(0, Math.floor(camY / TILE));
  inView.endX = Math.min(ground.MAP_W, Math.ceil((camX + viewW / camZoom) / TILE) + 1);
  inView.endY = Math.min(ground.MAP_H, Math.ceil((camY + viewH / camZoom) / TILE) + 1);
  return inView;
}

/**
 * `JOINT`: decks that don't end on whole pixels overlap by this much, so that no water shows between them. `CELL_EDGE`:
 * a scaled deck leaves out this much at each edge of its cell in the atlas, so that the next cell doesn't show. Both
 * are in px.
 */
const JOINT = 0.06;
const CELL_EDGE = 0.5;

/** Opacity of a remembered deck when there is no fog to lay over it. */
const SEEN_ALPHA = 0.65;

/**
 * Draws the bridge decks over the ships that pass under them. The decks cover the fog, too, so it is drawn over them
 * once more. Decks and fog end on the same whole pixels. Otherwise a deck's edge would show through the fog, or the
 * ground beside it would get the fog twice.
 */
export function drawBridgeOverlay(): void {
  const { ctx, bridgeOverlayCanvas: atlas, bridgeTiles: tiles, bridgeAtlasCols: columns } = surface;
  if (!atlas || tiles.length === 0) return;
  const laysFog = hasFog();
  const { startX, startY, endX, endY } = tilesInView();
  const joint = grid.scale > 0 ? 0 : JOINT;
  const edge = grid.scale === 1 ? 0 : CELL_EDGE;
  const cell = TILE - 2 * edge;
  let drawn = 0;
  if (laysFog) ctx.beginPath();
  for (let i = 0; i < tiles.length; i++) {
    const tile = tiles[i];
    const ty = Math.floor(tile / ground.MAP_W);
    const tx = tile - ty * ground.MAP_W;
    if (tx < startX || tx >= endX || ty < startY || ty >= endY) continue;
    const sight = fog.fogMap?.[tile];
    if (sight === FOG_HIDDEN && !(laysFog && isHalfLit(tx, ty))) continue;
    const x = snap(tx * TILE - view.camX);
    const y = snap(ty * TILE - view.camY);
    const w = snap((tx + 1) * TILE - view.camX) - x;
    const h = snap((ty + 1) * TILE - view.camY) - y;
    ctx.globalAlpha = sight === FOG_SEEN && !laysFog ? SEEN_ALPHA : 1;
    ctx.drawImage(
      atlas,
      (i % columns) * TILE + edge,
      Math.floor(i / columns) * TILE + edge,
      cell,
      cell,
      x - joint,
      y - joint,
      w + 2 * joint,
      h + 2 * joint,
    );
    if (laysFog) ctx.rect(x, y, w, h);
    drawn++;
  }
  ctx.globalAlpha = 1;
  if (!laysFog || drawn === 0) return;
  ctx.save();
  ctx.clip();
  layFog();
  ctx.restore();
}

/** Whether a hidden tile has a neighbour that isn't hidden. Then the fog's soft edge shows part of the tile. */
function isHalfLit(tx: number, ty: number): boolean {
  const { MAP_W, MAP_H } = ground;
  for (let y = Math.max(0, ty - 1); y <= Math.min(MAP_H - 1, ty + 1); y++) {
    for (let x = Math.max(0, tx - 1); x <= Math.min(MAP_W - 1, tx + 1); x++) {
      if (fog.fogMap![y * MAP_W + x] !== FOG_HIDDEN) return true;
    }
  }
  return false;
}
