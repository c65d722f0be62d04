import { bldgMemory, isGhostShown, type RememberedBuilding } from '../../../match/vision/remembered-buildings';
import { isInView, isMapView } from '../../../match/world/camera';
import type { Building } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { debug, view } from '../../../match/world/state';
import { lodRenderToCanvas } from '../entity-picture';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { BLIP_MIN_PX } from './blips';

/** Once the pictures of all remembered buildings take up this many bytes, new ones are taken at density 1. */
const SHARP_BYTES = 48 * 1024 * 1024;

/** Makes the pictures grey, darker and flatter, so that nobody takes a remembered building for one in sight. */
const FADED = 'grayscale(1) brightness(0.78) contrast(0.85)';
const SLATE = 'rgba(96,120,150,0.34)';
const NOBODYS_COLOUR = '#7f8b9c';

let bytesOfAll = 0;

/** Takes a picture of an enemy building, to be shown when it is out of sight; null when that fails. */
export function bakeBuildingGhost(e: Building, key: number): RememberedBuilding | null {
  const dpr = view.renderDpr > 1 && bytesOfAll < SHARP_BYTES ? view.renderDpr : 1;
  const raw = lodRenderToCanvas(e, 0, null, dpr, false, null);
  if (!raw) return null;
  const half = raw.width / 2 / dpr;
  const cv = fade(raw);
  raw.width = raw.height = 0;
  if (!cv) return null;
  const bytes = cv.width * cv.height * 4;
  bytesOfAll += bytes;
  return { cv, half, dpr, bytes, key, x: e.x, y: e.y, w: e.w, h: e.h, type: e.type, side: e.side, tick: 0 };
}

/**
 * Returns the picture in faded colours, or null when this fails: the plain picture would look like a building in sight.
 * The faded one can't be taken again while the building is out of sight, so it is kept where a reset of the graphics
 * card can't clear it.
 */
function fade(raw: Picture): ImageBitmap | null {
  try {
    const picture = new OffscreenCanvas(raw.width, raw.height);
    const ctx = picture.getContext('2d', { willReadFrequently: true });
    if (!ctx) return null;
    ctx.filter = FADED;
    ctx.drawImage(raw, 0, 0);
    ctx.filter = 'none';
    // Colours only what is painted, not the empty corners.
    ctx.globalCompositeOperation = 'source-atop';
    ctx.fillStyle = SLATE;
    ctx.fillRect(0, 0, picture.width, picture.height);
    return picture.transferToImageBitmap();
  } catch {
    return null;
  }
}

/** Frees the picture of a remembered building. */
export function releaseBuildingGhost(g: RememberedBuilding): void {
  if (!g.cv) return;
  bytesOfAll = Math.max(0, bytesOfAll - g.bytes);
  (g.cv as ImageBitmap).close();
  g.cv = null;
}

/** Draws the enemy buildings that the player remembers but doesn't see. */
export function drawRememberedBuildings(): void {
  if (bldgMemory.size === 0) return;
  const { ctx } = surface;
  const asMarks = isMapView() && debug.lodEnabled;
  for (const record of bldgMemory.values()) {
    if (!record.cv || !isInView(record.x, record.y, record.half) || !isGhostShown(record)) continue;
    const slot = getSlot(record.side);
    const colour = slot ? SLOT_COLORS[slot.colorIdx].minimap : NOBODYS_COLOUR;
    if (asMarks) drawMark(ctx, record, colour);
    else drawGhost(ctx, record, colour);
  }
  ctx.globalAlpha = 1;
}

/** Draws a mark that is dimmer than those of buildings in sight. */
function drawMark(ctx: Surface2D, record: RememberedBuilding, colour: string): void {
  const least = BLIP_MIN_PX / view.camZoom;
  const rx = Math.max(least, record.w * 0.5);
  const ry = Math.max(least, record.h * 0.5);
  const left = record.x - view.camX - rx;
  const top = record.y - view.camY - ry;
  ctx.fillStyle = colour;
  ctx.strokeStyle = colour;
  ctx.lineWidth = 1 / view.camZoom;
  ctx.globalAlpha = 0.22;
  ctx.fillRect(left, top, 2 * rx, 2 * ry);
  ctx.globalAlpha = 0.6;
  ctx.strokeRect(left, top, 2 * rx, 2 * ry);
}

const dashes = [0, 0];

/**
 * The faded building shows what stood there. The dashes around it show that it is only remembered, and their colour
 * tells whose it was.
 */
function drawGhost(ctx: Surface2D, record: RememberedBuilding, colour: string): void {
  const { x, y, w, h, half } = record;
  ctx.globalAlpha = 0.55;
  ctx.drawImage(record.cv as ImageBitmap, x - view.camX - half, y - view.camY - half, 2 * half, 2 * half);
  ctx.save();
  ctx.globalAlpha = 0.34;
  ctx.strokeStyle = colour;
  ctx.lineWidth = 1 / view.camZoom;
  dashes[0] = dashes[1] = 3 / view.camZoom;
  ctx.setLineDash(dashes);
  ctx.strokeRect(x - w / 2 - view.camX + 0.5, y - h / 2 - view.camY + 0.5, w - 1, h - 1);
  ctx.restore();
}
