/*
 * Paints one factory per call: as a picture when the building sprites are loaded and switched on,
 * otherwise from plain shapes. For the shapes, the entry function works out the state and the bay
 * rectangle once and hands them to helpers that paint from back to front, so the order of calls
 * decides what covers what. Smoke, glow and blinking come straight from the shared animation
 * clock, so nothing is stored between frames.
 */
import type { Building } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { isEnemySide } from '../../../match/world/teams';
import { box, disc, fillDisc } from '../brush';
import { getCachedGradient } from '../gradients';
import { expFactoryImg } from '../sprites/building-pictures';
import { spritesEnabled } from '../sprites/decoding';
import { drawTintedSprite } from '../sprites/tinted';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, SpritePicture, Surface2D } from '../types';

/** Whether the factory works, how far its doors are open, and whether it is a friend's. */
interface FactoryState {
  /**
   * False during construction, even if the building has power.
   */
  powered: boolean;
  /**
   * At 0 the doors are shut; at 1 each has slid by 0.92 of half the bay's width.
   */
  open: number;
  isFriend: boolean;
}

/** The bay on the factory's front, px. */
interface Bay {
  x: number;
  y: number;
  w: number;
  h: number;
}

/**
 * A heavy hall with sliding doors; unlike the vehicle factory, it isn't isometric. Its animation goes on while the
 * match is paused.
 */
export function drawBuilding_EXPERIMENTAL_FACTORY(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const picture = pictureOf(e);
  if (picture) drawPicture(ctx, picture, e, sx + W / 2, sy + H / 2);
  else {
    const powered = e.powered && !e.constructing;
    const state = { powered, open: e.doorOpen || 0, isFriend: !isEnemySide(e.side) };
    // Since 0.58 and 0.42 add up to 1, the bay ends 4 px above the footprint's lower edge.
    // drawFittings repeats the shares 0.24 and 0.76 for the striped threshold, so both must change
    // together.
    const bay = { w: 0.52 * W, h: 0.42 * H, x: sx + 0.24 * W, y: sy + 0.58 * H - 4 };
    drawHall(ctx, sx, sy, W, H, C);
    drawStacks(ctx, sx, sy, W, powered);
    drawBay(ctx, bay, state, alpha);
    drawFittings(ctx, sx, sy, W, H);
    if (powered) drawLights(ctx, sx, sy, W, bay, state.open);
    drawMast(ctx, sx + W / 2, sy, powered);
  }
  // On either path the context is left at the building's own opacity for what is drawn next.
  ctx.globalAlpha = alpha;
}

function pictureOf(e: Building): SpritePicture | null {
  if (!expFactoryImg.loaded || !spritesEnabled('buildings')) return null;
  const { activeFrames, idle } = expFactoryImg;
  // With an empty frame list, the index below would be NaN and the picture undefined, hence the
  // length check.
  const isProducing = e.trainQueue.length > 0 && !e.constructing && activeFrames.length > 0;
  // Six frames pass per unit of the clock: with 4 frames, a tick of 1.5 gives 9, and 9 % 4 picks
  // frame 1.
  return isProducing ? activeFrames[Math.floor(6 * clock.animTick) % activeFrames.length] : idle;
}

function drawPicture(ctx: Surface2D, picture: SpritePicture, e: Building, cx: number, cy: number): void {
  ctx.save();
  ctx.translate(cx + 3, cy + 6);
  // One cached gradient serves all factories, so it is built around (0, 0) and the translation
  // carries it to the building. Built at canvas coordinates, it would stay where the first factory
  // stood.
  ctx.fillStyle = getCachedGradient('ef_sh', () => {
    const soft = ctx.createRadialGradient(0, 0, 19.95, 0, 0, 79.8);
    soft.addColorStop(0, 'rgba(0,0,0,0.45)');
    soft.addColorStop(1, 'rgba(0,0,0,0)');
    return soft;
  });
  ctx.fillRect(-79.5, -72.5, 153, 149);
  ctx.restore();
  drawTintedSprite(ctx, picture, cx - 66.5, cy - 66.5, 133, 133, e.side);
}

function drawHall(ctx: Surface2D, sx: number, sy: number, W: number, H: number, C: BuildingPalette): void {
  const roof = 0.24 * H;
  box(ctx, 'rgba(0,0,0,0.4)', sx + 4, sy + 5, W, H);
  box(ctx, '#585858', sx, sy, W, H);
  box(ctx, '#6a6a6a', sx + 3, sy + 3, W - 6, H - 6);
  box(ctx, '#525252', sx + 3, sy + 3, W - 6, roof);
  box(ctx, 'rgba(255,255,255,0.15)', sx + 3, sy + 3, W - 6, 0.8);
  box(ctx, '#444', sx + 3, sy + 3 + roof - 1.5, W - 6, 1.5);
  ctx.fillStyle = 'rgba(0,0,0,0.15)';
  for (const share of [0.32, 0.4, 0.48]) ctx.fillRect(sx + 9, sy + share * H, W - 18, 0.8);
  ctx.fillRect(sx + W / 2 - 0.4, sy + roof + 3, 0.8, 0.24 * H);
  // The pillars mirror each other: the light line is on the edge toward the hall's middle, the
  // dark one on the outer edge.
  for (const x of [sx + 3, sx + W - 9]) {
    box(ctx, '#555', x, sy + 3, 6, H - 6);
    box(ctx, 'rgba(255,255,255,0.15)', x === sx + 3 ? x + 5.2 : x, sy + 3, 0.8, H - 6);
    box(ctx, 'rgba(0,0,0,0.25)', x === sx + 3 ? x : x + 5.2, sy + 3, 0.8, H - 6);
  }
  box(ctx, C.mid, sx + 9, sy + 4, W - 18, 3);
  // These strips lie on the pillars, so they must be painted after them.
  for (const x of [sx + 4, sx + W - 6]) box(ctx, C.lite, x, sy + 0.26 * H, 2, 0.45 * H);
}

function drawStacks(ctx: Surface2D, sx: number, sy: number, W: number, powered: boolean): void {
  for (const x of [sx + 14, sx + W - 20]) {
    box(ctx, '#6e6e6e', x, sy - 3, 6, 10);
    box(ctx, '#7a7a7a', x - 1, sy - 4, 8, 2.5);
    box(ctx, '#333', x + 1, sy - 3.5, 4, 1.5);
  }
  if (!powered) return;
  const t = clock.animTick;
  disc(ctx, `rgba(200,200,200,${0.22 + 0.12 * Math.sin(2 * t)})`, sx + 17, sy - 7 - 3 * Math.sin(2.5 * t), 3.5);
  // Takes the colour of the puff before it; the phase shift of 1 keeps the two stacks from bobbing
  // in step.
  fillDisc(ctx, sx + W - 17, sy - 8 - 3 * Math.sin(2.5 * t + 1), 3);
  disc(ctx, `rgba(200,200,200,${0.14 + 0.08 * Math.sin(1.8 * t + 0.5)})`, sx + 15, sy - 12 - 2 * Math.sin(2 * t), 2.5);
  fillDisc(ctx, sx + W - 15, sy - 12 - 2 * Math.sin(2 * t + 1), 2);
}

function drawBay(ctx: Surface2D, { x, y, w, h }: Bay, { powered, open, isFriend }: FactoryState, alpha: number): void {
  box(ctx, '#1a1a1a', x, y, w, h);
  const depth = ctx.createLinearGradient(0, y, 0, y + h);
  depth.addColorStop(0, 'rgba(0,0,0,0.5)');
  depth.addColorStop(0.6, 'rgba(30,30,30,0.2)');
  depth.addColorStop(1, 'rgba(0,0,0,0.05)');
  box(ctx, depth, x, y, w, h);
  ctx.fillStyle = 'rgba(120,120,120,0.15)';
  for (const share of [0.5, 0.68, 0.86]) ctx.fillRect(x, y + share * h, w, 0.7);
  if (powered) {
    // The glow pulses between 0.05 and 0.25 of the building's opacity, so it fades along with a
    // translucent building. The doors need the plain alpha back afterwards.
    ctx.globalAlpha = alpha * (0.15 + 0.1 * Math.sin(2 * clock.animTick));
    box(ctx, isFriend ? 'rgb(60,160,255)' : 'rgb(255,80,40)', x + 2, y + 2, w - 4, h - 4);
    ctx.globalAlpha = alpha;
  }
  const half = w / 2;
  // In a bay 52 px wide, full opening moves each door 23.92 px. A door is 25 px wide, so 1.08 px
  // of it stays in the bay; when shut, the two leave a 2 px gap. Nothing clips them, so they slide
  // over the hall's front.
  const slide = 0.92 * half * open;
  drawDoor(ctx, x - slide, y, half - 1, h, true);
  drawDoor(ctx, x + half + 1 + slide, y, half - 1, h, false);
  ctx.strokeStyle = '#888';
  ctx.lineWidth = 2.5;
  ctx.strokeRect(x - 1, y - 1, w + 2, h + 2);
  ctx.fillStyle = '#999';
  for (const bx of [x - 1, x + w + 1]) for (const by of [y - 1, y + h + 1]) fillDisc(ctx, bx, by, 1.2);
}

/**
 * `isLeft` mirrors the door: the light edge goes to the outside, the handle near the gap in the
 * middle.
 */
function drawDoor(ctx: Surface2D, x: number, y: number, w: number, h: number, isLeft: boolean): void {
  box(ctx, '#7a7a7a', x, y, w, h);
  box(ctx, '#6e6e6e', x + 2, y + 2, w - 4, h - 4);
  box(ctx, 'rgba(255,255,255,0.2)', isLeft ? x : x + w - 0.7, y, 0.7, h);
  for (const share of [1 / 3, 2 / 3]) box(ctx, 'rgba(0,0,0,0.25)', x, y + share * h - 0.5, w, 1);
  box(ctx, 'rgba(0,0,0,0.35)', isLeft ? x + w - 4 : x + 3, y + 0.3 * h, 1, 0.4 * h);
}

function drawFittings(ctx: Surface2D, sx: number, sy: number, W: number, H: number): void {
  const left = sx + 0.24 * W - 6;
  const right = sx + 0.76 * W + 6;
  const top = sy + H - 2.5;
  ctx.save();
  ctx.beginPath();
  ctx.rect(left, top, right - left, 4);
  ctx.clip();
  ctx.fillStyle = '#ddaa00';
  ctx.beginPath();
  // Stripes 3.5 px wide at a step of 7 leave equal gaps. Their slant makes them overrun both ends
  // of the strip, where the clip trims them.
  for (let x = left - 4; x < right; x += 7) {
    ctx.moveTo(x, top + 4);
    ctx.lineTo(x + 4, top);
    ctx.lineTo(x + 7.5, top);
    ctx.lineTo(x + 3.5, top + 4);
    ctx.closePath();
  }
  ctx.fill();
  ctx.restore();
  ctx.fillStyle = '#888';
  for (let i = 0; i < 6; i++) {
    const y = sy + 8 + (i * (H - 17)) / 5;
    ctx.fillRect(sx + 0.8, y, 1.4, 1.4);
    ctx.fillRect(sx + W - 2.2, y, 1.4, 1.4);
  }
  for (let i = 0; i < 5; i++) ctx.fillRect(sx + 12 + (i * (W - 25)) / 4, sy + 0.8, 1.4, 1.4);
  for (const x of [sx + 10, sx + W - 15]) {
    box(ctx, '#4a4a4a', x, sy + 0.32 * H, 5, 12);
    ctx.fillStyle = '#333';
    for (let slat = 2; slat < 12; slat += 3) ctx.fillRect(x + 0.7, sy + 0.32 * H + slat, 3.6, 1);
  }
}

function drawLights(ctx: Surface2D, sx: number, sy: number, W: number, bay: Bay, open: number): void {
  // The warning lamps blink only while the doors are less than 0.15 open. The mast's lamp follows
  // the same sine, so they light up together.
  if (Math.sin(4 * clock.animTick) > 0 && open < 0.15) {
    const y = bay.y + bay.h / 2;
    for (const x of [bay.x - 6, bay.x + bay.w + 6]) {
      disc(ctx, 'rgba(255,180,0,0.95)', x, y, 2.5);
      disc(ctx, 'rgba(255,180,0,0.2)', x, y, 6);
    }
  }
  disc(ctx, 'rgba(255,30,30,0.7)', sx + 6, sy + 6, 2);
  fillDisc(ctx, sx + W - 6, sy + 6, 2);
}

function drawMast(ctx: Surface2D, x: number, sy: number, powered: boolean): void {
  box(ctx, '#888', x - 0.6, sy - 5, 1.2, 8);
  box(ctx, '#aaa', x - 2.5, sy - 5, 5, 0.9);
  if (!powered || Math.sin(4 * clock.animTick) <= 0) return;
  disc(ctx, 'rgba(255,50,50,0.9)', x, sy - 6, 1.2);
}
