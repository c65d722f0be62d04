import { BUILD_RADIUS, extractorReach, isBaseBuilding } from '../../../match/economy/placement';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import { isBoxInView } from '../../../match/world/camera';
import type { Building } from '../../../match/world/entity';
import { TILE } from '../../../match/world/match-setup';
import { frame, match, view } from '../../../match/world/state';
import { areAllies } from '../../../match/world/teams';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import { keepToMap } from '../terrain/fog';
import type { Picture, Surface2D } from '../types';

/*
 * The area in which the chosen building may be placed. Although it extends around many buildings, it is drawn as one
 * faint shape with a single edge. It is kept as a picture, which is painted again only when the camera, the base or the
 * allowed distance changes.
 */

const NEAR_BASE = '#ff9933';
const NEAR_BASE_FOR_OIL = '#ffd23a';

let brCanvas: Picture | null = null;
let brCtx: Surface2D | null = null;
/** The result of `keyOf` that the picture was painted for. */
let brKey = '';
whenPicturesAreLost(() => void (brCtx = null));

/** Draws the area in which a building of this type may be placed. */
export function drawBuildRadiusRings(type: BuildingType): void {
  const def = BDEF[type];
  const forOil = Boolean(def.onOil || def.onSeaOil);
  const radius = (forOil ? extractorReach(type) : BUILD_RADIUS) * TILE;
  const density = Math.max(1, view.renderDpr);
  const layer = layerOf(density);
  const key = keyOf(radius, forOil);
  if (key !== brKey) {
    paintArea(layer, density, radius, forOil);
    brKey = key;
  }
  surface.ctx.drawImage(layer.canvas, 0, 0, view.viewW / view.camZoom, view.viewH / view.camZoom);
}

function layerOf(density: number): Surface2D {
  const width = Math.max(1, Math.ceil(view.viewW * density));
  const height = Math.max(1, Math.ceil(view.viewH * density));
  if (!brCtx || brCanvas?.width !== width || brCanvas.height !== height) {
    const fresh = makePicture(width, height);
    brCanvas = fresh.picture;
    brCtx = fresh.ctx;
    brKey = '';
  }
  return brCtx;
}

/**
 * A key that changes with the camera, the base and `radius`. `stamp` changes even when one building replaces another
 * and `count` stays the same.
 */
function keyOf(radius: number, forOil: boolean): string {
  let count = 0;
  let stamp = 0;
  for (const building of frame.frameBuildings) {
    if (!isAnchor(building, forOil)) continue;
    count++;
    stamp = (stamp + building.id * 31 + building.tx * 7 + building.ty * 13) | 0;
  }
  const { camX, camY, camZoom } = view;
  return `${Math.round(camX)},${Math.round(camY)},${camZoom.toFixed(3)},${count},${stamp},${radius}`;
}

/** Whether buildings may be placed around this one. */
function isAnchor(building: Building, forOil: boolean): boolean {
  if (building.dead || building.constructing || !areAllies(building.side, match.localSide)) return false;
  return !forOil || isBaseBuilding(building);
}

function paintArea(layer: Surface2D, density: number, radius: number, forOil: boolean): void {
  layer.setTransform(1, 0, 0, 1, 0, 0);
  layer.clearRect(0, 0, layer.canvas.width, layer.canvas.height);
  layer.scale(view.camZoom * density, view.camZoom * density);
  const line = Math.max(1.5, 1.5 / view.camZoom);
  const colour = forOil ? NEAR_BASE_FOR_OIL : NEAR_BASE;
  layer.save();
  keepToMap(layer);
  if (traceAnchors(layer, radius, radius, forOil)) paintTraced(layer, radius, line, colour, forOil);
  layer.restore();
}

function paintTraced(layer: Surface2D, radius: number, line: number, colour: string, forOil: boolean): void {
  layer.globalAlpha = 0.6;
  layer.strokeStyle = colour;
  layer.lineWidth = 2 * line;
  layer.stroke();
  // Erases the lines inside the area, so that only its outer edge is left.
  traceAnchors(layer, radius, radius - line, forOil);
  layer.globalAlpha = 1;
  layer.globalCompositeOperation = 'destination-out';
  layer.fill();
  layer.globalCompositeOperation = 'source-over';
  layer.globalAlpha = 0.07;
  layer.fillStyle = colour;
  layer.fill();
  layer.globalAlpha = 1;
}

/**
 * Traces the footprint, enlarged by `grow` px on each side, of every building that is in view or at most `reach` px
 * outside it. Returns false when there is none.
 */
function traceAnchors(layer: Surface2D, reach: number, grow: number, forOil: boolean): boolean {
  let any = false;
  layer.beginPath();
  for (const building of frame.frameBuildings) {
    const def = BDEF[building.type];
    if (!def || !isAnchor(building, forOil)) continue;
    const x = building.tx * TILE;
    const y = building.ty * TILE;
    const w = def.w * TILE;
    const h = def.h * TILE;
    if (!isBoxInView(x, y, x + w, y + h, reach)) continue;
    brShape(layer, x - view.camX, y - view.camY, w, h, grow);
    any = true;
  }
  return any;
}

/**
 * Adds a rectangle enlarged by `grow` on every side, with corners of the same radius. All rectangles are traced
 * clockwise, so that overlapping ones are filled as one area.
 */
function brShape(b: Surface2D, x: number, y: number, w: number, h: number, grow: number): void {
  b.moveTo(x, y - grow);
  b.lineTo(x + w, y - grow);
  b.arc(x + w, y, grow, -Math.PI / 2, 0);
  b.lineTo(x + w + grow, y + h);
  b.arc(x + w, y + h, grow, 0, Math.PI / 2);
  b.lineTo(x, y + h + grow);
  b.arc(x, y + h, grow, Math.PI / 2, Math.PI);
  b.lineTo(x - grow, y);
  b.arc(x, y, grow, Math.PI, 1.5 * Math.PI);
  b.closePath();
}
