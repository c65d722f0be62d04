import { ground, view } from '../../../match/world/state';
import { type MapPing, minimapPanel, pings } from '../../input/minimap';
import { HUD_H } from '../../ui/scale';
import { drawCoPresenceMinimap } from '../overlays/co-presence';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { paintBlips } from './blips';
import { dropMinimapGround, paintMinimapGround } from './ground';

/** The picture's size in device pixels. These values hold until it is first fitted to its panel. */
let mmW = 150;
let mmH = 108;

/** Sizes of dots and lines are given for a minimap of this width. */
const DESIGN_W = 150;

// ---------------------------------------------------------------- drawing

/** Draws the whole minimap. */
export function renderMinimap(): void {
  const ctx = surface.mmCtx;
  if (!ctx) return;
  const scaleX = mmW / ground.WORLD_W;
  const scaleY = mmH / ground.WORLD_H;
  const unit = mmW / DESIGN_W;
  // The blips come first: they read `mmFogDirty`, which the ground resets.
  const blips = paintBlips(mmW, mmH, unit);
  ctx.drawImage(paintMinimapGround(mmW, mmH), 0, 0);
  ctx.drawImage(blips, 0, 0);
  const { minimapPings } = pings;
  for (let i = minimapPings.length - 1; i >= 0; i--) drawPing(ctx, minimapPings[i], scaleX, scaleY, unit);
  ctx.globalAlpha = 1;
  ctx.strokeStyle = 'rgba(255,255,255,0.5)';
  ctx.lineWidth = unit;
  ctx.strokeRect(
    view.camX * scaleX,
    view.camY * scaleY,
    (view.viewW / view.camZoom) * scaleX,
    (view.viewH / view.camZoom) * scaleY,
  );
  drawCoPresenceMinimap(ctx, scaleX, scaleY, unit);
}

const PING_COLOUR = 'rgb(255,255,50)';

/** A growing ring, a pulsing dot and a diamond around the dot. */
function drawPing(ctx: Surface2D, ping: MapPing, scaleX: number, scaleY: number, unit: number): void {
  const x = ping.wx * scaleX;
  const y = ping.wy * scaleY;
  const fade = Math.max(0, 1 - ping.age / ping.maxAge);
  const throb = 0.3 * Math.sin(6 * ping.age) + 0.7;
  ctx.strokeStyle = PING_COLOUR;
  ctx.fillStyle = PING_COLOUR;
  ctx.globalAlpha = 0.6 * fade * throb;
  ctx.lineWidth = 1.5 * unit;
  ctx.beginPath();
  ctx.arc(x, y, (3 + 4 * ping.age) * unit, 0, 2 * Math.PI);
  ctx.stroke();
  ctx.globalAlpha = fade * throb;
  ctx.beginPath();
  ctx.arc(x, y, 2.5 * unit, 0, 2 * Math.PI);
  ctx.fill();
  ctx.globalAlpha = 0.8 * fade;
  ctx.lineWidth = 1;
  ctx.beginPath();
  ctx.moveTo(x, y - 5 * unit);
  ctx.lineTo(x + 5 * unit, y);
  ctx.lineTo(x, y + 5 * unit);
  ctx.lineTo(x - 5 * unit, y);
  ctx.closePath();
  ctx.stroke();
}

// ---------------------------------------------------------------- fitting

/** The most device pixels per CSS pixel: more would make no visible difference. */
const FINEST = 3;

/** Height left free above the picture in a panel without a header, and the gap below a header, px. */
const BARE_HEADER_H = 16;
const HEADER_GAP = 2;

/**
 * Fits the panel and the picture to each other. The picture has the proportions of the map, and the panel never covers
 * the build menu unless the player has moved it.
 */
export function syncMinimapSize(): void {
  const picture = surface.minimapCanvas;
  const panel = document.getElementById('minimap-area');
  if (!picture?.isConnected || !panel) return;

  const { padX, padY } = paddingOf(panel);
  const header = document.getElementById('minimap-header');
  const aroundY = padY + (header ? header.offsetHeight + HEADER_GAP : BARE_HEADER_H);
  const bordersY = Math.max(0, panel.offsetHeight - panel.clientHeight);
  const aspect = ground.WORLD_W / ground.WORLD_H;
  const room = roomAboveMenu(aroundY + bordersY);
  capPulledPanel(panel, room, room + aroundY + bordersY, room * aspect + padX);

  const availW = panel.clientWidth - padX;
  let availH = panel.style.height ? panel.clientHeight - aroundY : Number.POSITIVE_INFINITY;
  if (room > 0) availH = Math.min(availH, room);
  if (!(availW > 0)) return;
  const h = Math.min(availW / aspect, availH);
  const w = availW / aspect > availH ? availH * aspect : availW;
  if (!(w > 0 && h > 0)) return;
  writeLength(picture, 'width', w);
  writeLength(picture, 'height', h);
  sharpen(picture, w, h);
}

function paddingOf(panel: HTMLElement): { padX: number; padY: number } {
  const style = getComputedStyle(panel);
  const px = (length: string) => Number.parseFloat(length) || 0;
  return {
    padX: px(style.paddingLeft) + px(style.paddingRight),
    padY: px(style.paddingTop) + px(style.paddingBottom),
  };
}

/**
 * The greatest height of a picture that fits between the top bar and the build menu; 0 when the player has moved the
 * panel.
 */
function roomAboveMenu(aroundPicture: number): number {
  const menu = document.getElementById('action-area');
  if (!menu || minimapPanel.mmUserMoved) return 0;
  return menu.getBoundingClientRect().top - HUD_H - aroundPicture;
}

/** Shrinks a panel that the player has made too large for the free space. */
function capPulledPanel(panel: HTMLElement, room: number, roomH: number, roomW: number): void {
  let maxH = window.innerHeight > HUD_H ? window.innerHeight - HUD_H : Number.POSITIVE_INFINITY;
  let maxW = window.innerWidth || Number.POSITIVE_INFINITY;
  if (room > 0) {
    const bordersX = panel.offsetWidth - panel.clientWidth;
    maxH = Math.min(maxH, Math.floor(roomH));
    maxW = Math.min(maxW, Math.ceil(roomW + bordersX));
  }
  if (panel.style.height && panel.offsetHeight > maxH) writeLength(panel, 'height', maxH);
  if (panel.style.width && panel.offsetWidth > maxW) writeLength(panel, 'width', maxW);
}

/**
 * Skips differences below 0.01 px. The observer of the panel's size calls this function, so each change could lead to
 * another call.
 */
function writeLength(element: HTMLElement, axis: 'width' | 'height', px: number): void {
  if (Math.abs(Number.parseFloat(element.style[axis]) - px) < 0.01) return;
  element.style[axis] = `${px}px`;
}

function sharpen(picture: HTMLCanvasElement, w: number, h: number): void {
  const density = Math.min(FINEST, Math.max(1, window.devicePixelRatio || 1));
  const width = Math.max(1, Math.round(w * density));
  const height = Math.max(1, Math.round(h * density));
  if (width === mmW && height === mmH) return;
  mmW = width;
  mmH = height;
  picture.width = width;
  picture.height = height;
  dropMinimapGround();
}
