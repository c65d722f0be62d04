/*
 * Draws a stepped concrete building in an isometric view, from the ground upwards. The tiers come
 * first because drawTiers both paints the boxes and returns the positions from which the dome,
 * roof plant, antennas, service bay and windows are placed, so changed proportions there move the
 * rest along. Later calls paint over earlier ones, which makes their order the depth order. There
 * is no save around the whole, so parts that pulse multiply the building's alpha into globalAlpha
 * and set it back when they are done.
 */
import type { Building } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { box, disc, fillOval, oval } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { gfxGlow, gfxIsoBox, gfxLine, gfxPoly, gfxShade, type XY } from './primitives';

const EDGE = 'rgba(255,255,255,0.10)';

/** A shade of concrete, of which most of the building is made; a higher `k` is lighter. */
function concrete(k: number): string {
  return gfxShade('#5b5f63', k);
}

/** Where the three tiers stand, and half the width or depth of some, in px. */
interface Tiers {
  /**
   * The centre of the lowest tier's base is at cx, gy. Canvas y grows downwards, so a roof's y is
   * its foot minus the height.
   */
  cx: number;
  gy: number;
  hw1: number;
  hd1: number;
  hw2: number;
  /** The y at which the main block stands, and that of its roof. */
  foot1: number;
  foot2: number;
  /**
   * The middle of the upper deck, slightly left of cx, and below it the y of the deck's roof, on
   * which the dome stands.
   */
  dkx: number;
  deckY: number;
}

/** Three tiers of concrete under a laboratory dome, whose lamp glows during research. */
export function drawBuilding_TECH_CENTER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  // A building still under construction counts as unpowered and idle, whatever its own fields say.
  const powered = e.powered && !e.constructing;
  const researching = Boolean(e.researchKey) && !e.constructing;
  const tiers = drawTiers(ctx, sx + W / 2, sy + 0.66 * H, 0.46 * W, C);
  drawDome(ctx, tiers, researching, C, alpha);
  drawRoofPlant(ctx, tiers, C);
  drawAntennas(ctx, tiers, powered, alpha);
  drawServiceBay(ctx, tiers, powered, C);
  drawLabWindows(ctx, tiers, powered, C, alpha);
  // The power lamp, at the foot of the right-hand front wall.
  disc(ctx, powered ? '#00dd66' : '#cc2222', sx + 0.73 * W, tiers.gy + 0.115 * W - 1.8, 1.5);
  // The context isn't saved in this function, so the line cap is put back by hand for whatever is
  // drawn next.
  ctx.lineCap = 'butt';
}

function drawTiers(ctx: Surface2D, cx: number, gy: number, hw0: number, C: BuildingPalette): Tiers {
  // Depth is half the width in all three tiers, the usual 2:1 slope of an isometric view. With hw0
  // at 46 the main block gets 36.8 by 18.4 and the deck about 22.8 by 11.4.
  const hd0 = hw0 / 2;
  const hw1 = 0.8 * hw0;
  const hd1 = hw1 / 2;
  const hw2 = 0.62 * hw1;
  const hd2 = hw2 / 2;
  const foot1 = gy - 3.5;
  // The 3.5 above and the 10 here are the heights passed to the boxes below and have to change
  // together with them. With gy at 66 the feet are at 62.5 and 52.5.
  const foot2 = foot1 - 10;
  const shadow: XY[] = [
    [cx + 3, gy - hd0 - 1],
    [cx + hw0 + 4, gy + 2],
    [cx + 3, gy + hd0 + 5],
    [cx - hw0 + 4, gy + 2],
  ];
  gfxPoly(ctx, shadow, 'rgba(0,0,0,0.30)');
  gfxIsoBox(ctx, cx, gy, hw0, hd0, 3.5, concrete(0.94), concrete(0.54), concrete(0.72), EDGE);
  gfxIsoBox(ctx, cx, foot1, hw1, hd1, 10, concrete(1.12), concrete(0.62), concrete(0.84), EDGE);
  drawSeams(ctx, cx, foot1, hw1, hd1);
  drawTrim(ctx, cx, foot2, hw1, hd1, C);
  const dkx = cx - 0.06 * hw1;
  // Moves the deck down the screen, towards the viewer, from the centre of the main roof.
  const deckFoot = foot2 + 0.3 * hd1;
  gfxIsoBox(ctx, dkx, deckFoot, hw2, hd2, 8, concrete(1.18), concrete(0.66), concrete(0.88), EDGE);
  return { cx, gy, hw1, hd1, hw2, foot1, foot2, dkx, deckY: deckFoot - 8 };
}

function drawSeams(ctx: Surface2D, cx: number, foot: number, hw: number, hd: number): void {
  ctx.strokeStyle = 'rgba(0,0,0,0.18)';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  for (const side of [-1, 1]) {
    for (const k of [1 / 3, 2 / 3]) {
      const x = cx + side * hw * k;
      // Follows the slanted foot of the wall: at k = 0 it would be the front corner, hd below the
      // middle, and at k = 1 the side corner, level with it. The seam then rises by the block's
      // height of 10.
      const y = foot + hd * (1 - k);
      ctx.moveTo(x, y);
      ctx.lineTo(x, y - 10);
    }
  }
  ctx.stroke();
}

/** A rim in the side's colour around the main roof. */
function drawTrim(ctx: Surface2D, cx: number, y: number, hw: number, hd: number, C: BuildingPalette): void {
  const rim: XY[] = [
    [cx, y - hd - 0.5],
    [cx + hw, y - 0.5],
    [cx, y + hd - 0.5],
    [cx - hw, y - 0.5],
  ];
  const inner: XY[] = [
    [cx, y - hd + 1.6],
    [cx + hw - 3.2, y - 0.5],
    [cx, y + hd - 2.6],
    [cx - hw + 3.2, y - 0.5],
  ];
  // The rim is a full diamond, and the smaller concrete one painted over it leaves a band in the
  // side's colour, 3.2 px wide at the side corners and 2.1 px at the front and back.
  gfxPoly(ctx, rim, C.mid);
  gfxPoly(ctx, inner, concrete(1.06));
}

function drawDome(ctx: Surface2D, tiers: Tiers, researching: boolean, C: BuildingPalette, alpha: number): void {
  const r = 0.62 * tiers.hw2;
  const x = tiers.dkx - 0.22 * tiers.hw2;
  const y = tiers.deckY - 0.1 * r;
  const base = y + 0.28 * r;
  oval(ctx, concrete(0.74), x, y + 0.3 * r, 1.04 * r, 0.34 * r);
  // Built for every call, since its ends are canvas positions of this building and its first stop
  // depends on the research.
  const shell = ctx.createLinearGradient(x - r, y - 0.7 * r, x + r, y + 0.5 * r);
  shell.addColorStop(0, researching ? '#dfe6ec' : '#cdd4da');
  shell.addColorStop(0.55, '#b6bdc4');
  shell.addColorStop(1, '#767c82');
  ctx.fillStyle = shell;
  ctx.beginPath();
  // Angles from π to 2π trace the upper half, because canvas y points down. The flat oval after it
  // uses the same fill and gives the dome a rounded front edge.
  ctx.ellipse(x, base, r, 0.72 * r, 0, Math.PI, 2 * Math.PI);
  ctx.fill();
  fillOval(ctx, x, base, r, 0.2 * r);
  ctx.strokeStyle = 'rgba(40,48,56,0.28)';
  ctx.lineWidth = 0.5;
  for (let rib = -2; rib <= 2; rib++) {
    ctx.beginPath();
    // The ribs are quarter ellipses from the base to the top, on the left for negative numbers and
    // on the right otherwise. Rib 0 has no width and becomes the upright line in the middle.
    ctx.ellipse(
      x,
      base,
      Math.abs((r * rib) / 2.6),
      0.72 * r,
      0,
      rib < 0 ? Math.PI : 1.5 * Math.PI,
      rib < 0 ? 1.5 * Math.PI : 2 * Math.PI,
    );
    ctx.stroke();
  }
  ctx.strokeStyle = 'rgba(255,255,255,0.35)';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  ctx.ellipse(x, base, r - 0.7, 0.72 * r - 0.7, 0, 1.08 * Math.PI, 1.6 * Math.PI);
  ctx.stroke();
  ctx.fillStyle = 'rgba(20,26,32,0.85)';
  ctx.fillRect(x - 1.4, y - 0.4 * r, 2.8, 0.62 * r);
  if (!researching) return;
  // The lamp swings between 0.2 and 0.9 of the building's own alpha, so a building drawn faint
  // keeps a faint lamp.
  ctx.globalAlpha = alpha * (0.55 + 0.35 * Math.sin(3.4 * clock.gameTime));
  gfxGlow(ctx, x, y - 0.16 * r, 1.5, C.acc);
  ctx.globalAlpha = alpha;
}

/** Condensers on the main roof, a cooling stack, and the pipe between them. */
function drawRoofPlant(ctx: Surface2D, { cx, hw1, hd1, hw2, foot2, dkx, deckY }: Tiers, C: BuildingPalette): void {
  const x = cx + 0.46 * hw1;
  const y = foot2 + 0.26 * hd1;
  gfxIsoBox(ctx, x, y, 5.6, 2.8, 6, concrete(1.02), concrete(0.58), concrete(0.78), EDGE);
  gfxIsoBox(ctx, x + 0.6, y + 5.2, 4.2, 2.1, 4, concrete(0.98), concrete(0.56), concrete(0.76));
  const stackX = dkx + 0.6 * hw2;
  const stackY = deckY + 3;
  gfxIsoBox(ctx, stackX, stackY, 2.6, 1.3, 13, concrete(1.06), concrete(0.6), concrete(0.8));
  oval(ctx, concrete(0.52), stackX, stackY - 13, 3, 1.5);
  box(ctx, C.mid, stackX - 2.5, stackY - 10.4, 5, 1.2);
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  for (const shift of [-2, 0, 2]) {
    // The first condenser is 6 px high, so y - 6 puts these slits on its top.
    ctx.moveTo(x + shift - 1.4, y - 6 - 0.5);
    ctx.lineTo(x + shift + 1.4, y - 6 + 0.7);
  }
  ctx.stroke();
  gfxLine(ctx, x - 5, y - 4.4, dkx + 0.78 * hw2, deckY + 2.6, concrete(0.66), 1.6);
}

function drawAntennas(ctx: Surface2D, { dkx, hw2, deckY }: Tiers, powered: boolean, alpha: number): void {
  const x = dkx - 0.82 * hw2;
  const y = deckY + 1.5;
  gfxLine(ctx, x, y, x - 1.2, y - 11, '#9aa2a9', 1.2);
  gfxLine(ctx, x + 2.4, y, x + 3.4, y - 8, '#7d848a', 1);
  gfxLine(ctx, x - 2, y, x - 3.2, y - 6.5, '#7d848a', 1);
  // With power the light fades fully out and back up to 0.9; without it, it stays at a steady
  // 0.15.
  ctx.globalAlpha = alpha * (powered ? 0.45 + 0.45 * Math.sin(2.2 * clock.gameTime) : 0.15);
  gfxGlow(ctx, x - 1.2, y - 11.6, 0.9, '#ff5544');
  ctx.globalAlpha = alpha;
}

function drawServiceBay(ctx: Surface2D, { cx, gy, hw1, hd1 }: Tiers, powered: boolean, C: BuildingPalette): void {
  const width = 0.46 * hw1;
  // Fills a slanted patch on the right-hand front wall. The ends are shares of `width` from the
  // front corner, `foot` is a share of hd1 below gy, and the right end rises by half a pixel per
  // pixel. A negative `from` reaches past the corner without adding to the rise: with hw1 at 40,
  // the patch from -0.15 to 1 rises 9.2 px.
  const panel = (from: number, to: number, foot: number, height: number, fill: string) => {
    const y0 = gy + foot * hd1;
    const y1 = y0 - (to - Math.max(0, from)) * 0.5 * width;
    const corners: XY[] = [
      [cx + from * width, y0],
      [cx + to * width, y1],
      [cx + to * width, y1 - height],
      [cx + from * width, y0 - height],
    ];
    gfxPoly(ctx, corners, fill);
  };
  panel(-0.15, 1, 0.3, 6, concrete(0.44));
  // Lies inside the dark patch just painted, which remains visible as the door's frame.
  panel(-0.05, 0.86, 0.22, 4.2, powered ? C.lite : gfxShade(C.mid, 0.6));
}

function drawLabWindows(ctx: Surface2D, tiers: Tiers, powered: boolean, C: BuildingPalette, alpha: number): void {
  const { cx, hw1, hd1, foot1 } = tiers;
  ctx.fillStyle = C.win;
  for (let i = 0; i < 3; i++) {
    const along = 0.24 + 0.24 * i;
    ctx.globalAlpha = alpha * (powered ? 0.55 + 0.18 * Math.sin(2 * clock.gameTime + 1.7 * i) : 0.1);
    // The same share moves a window right along hw1 and down along hd1, so the row runs parallel
    // to the left wall's foot, with its upper edge 6.4 px above it.
    ctx.fillRect(cx - hw1 + along * hw1, foot1 + along * hd1 - 6.4, 2.6, 2);
  }
  ctx.globalAlpha = alpha;
}
