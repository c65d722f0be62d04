import type { SlotColor } from '../../../match/world/match-setup';
import { box, disc, oval, seg, shape } from '../brush';
import { gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import { litLip, STUB, tornEdge, tornWire } from './piece-marks';

/* Fittings by which a destroyed vehicle can be recognised. They have the same size on every hull. */

/** A radar dish on the stump of its mast. */
export function drawVehPart_radardish(ctx: Surface2D): void {
  box(ctx, STUB, -0.9, 3.2, 1.8, 3);
  oval(ctx, '#7d848c', 0, 0, 6.2, 4.4);
  oval(ctx, '#a7aeb5', -0.9, -0.8, 4.6, 2.9);
  oval(ctx, '#4f555c', 0, 0, 2.1, 1.4);
  seg(ctx, '#c9ced3', 0.6, 0, 0, 1.9, -2.2);
  disc(ctx, '#2a2e33', 1.9, -2.2, 0.75);
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  ctx.ellipse(0, 0, 6.2, 4.4, 0, 0, 2 * Math.PI);
  ctx.stroke();
}

/** A piece of a rocket launcher with six open tubes. */
export function drawVehPart_rocketpod(ctx: Surface2D): void {
  box(ctx, '#343a40', -5, -6, 10, 12);
  litLip(ctx, -5, -6, 10, 0.9);
  ctx.fillStyle = '#0b0c0e';
  ctx.strokeStyle = '#808790';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  for (const y of [-3.5, 0.2, 3.9]) {
    for (const x of [-2.3, 2.3]) {
      ctx.moveTo(x + 1.5, y);
      ctx.arc(x, y, 1.5, 0, 2 * Math.PI);
    }
  }
  ctx.fill();
  ctx.stroke();
}

/** Two gun barrels, torn off at their mount. */
export function drawVehPart_aabarrel(ctx: Surface2D): void {
  for (const x of [-2, 0.4]) {
    box(ctx, '#7f868d', x, -6, 1.6, 12);
    box(ctx, 'rgba(255,255,255,0.28)', x, -6, 0.5, 12);
    box(ctx, '#1f2226', x - 0.2, -6, 2, 1.6);
  }
  box(ctx, STUB, -2.8, 3.4, 5.6, 2.6);
  tornWire(ctx, 2.4, 4.6, 4, 4, 4.4, 6.2);
}

/** The prism tank's crystal, still glowing, on a piece of its arm. */
export function drawVehPart_prismhead(ctx: Surface2D, { lcol }: SlotColor): void {
  box(ctx, lcol, -1, 3.2, 2, 3);
  shape(ctx, 'rgba(150,215,255,0.75)', 0, -4.8, 3.2, -1.6, 2.1, 4.8, -2.1, 4.8, -3.2, -1.6);
  ctx.strokeStyle = '#5fb4ff';
  ctx.lineWidth = 0.6;
  ctx.stroke();
  shape(ctx, 'rgba(240,252,255,0.9)', 0, -4.8, 0.3, 0.6, -1.5, 3.6, -3.2, -1.6);
}

/** A sensor dome whose lens still glows. */
export function drawVehPart_sensordome(ctx: Surface2D): void {
  box(ctx, STUB, -1.8, 1.8, 3.6, 2.2);
  disc(ctx, '#23272b', 0, 0, 3);
  disc(ctx, 'rgba(90,235,150,0.75)', 0, 0, 2.2);
  ctx.strokeStyle = 'rgba(190,255,215,0.6)';
  ctx.lineWidth = 0.5;
  ctx.stroke();
  oval(ctx, 'rgba(255,255,255,0.75)', -0.8, -0.8, 0.7, 0.45, -0.7);
}

/** An unfired rocket, its nose still glowing. */
export function drawVehPart_rocket(ctx: Surface2D, { glowRgba }: SlotColor): void {
  shape(ctx, '#4a4636', -1.2, 1.6, -2.5, 3.8, -1.2, 3.5);
  shape(ctx, '#4a4636', 1.2, 1.6, 2.5, 3.8, 1.2, 3.5);
  box(ctx, '#8f8759', -1.2, -3.5, 2.4, 7);
  box(ctx, 'rgba(255,255,255,0.22)', -1.2, -3.5, 0.7, 7);
  shape(ctx, '#5d5a48', -1.2, -3.5, 0, -5.8, 1.2, -3.5);
  disc(ctx, `${glowRgba}0.4)`, 0, -5.2, 1.3);
}

/** One prong of a Tesla coil, with insulators and a cap that still glows. */
export function drawVehPart_teslacoil(ctx: Surface2D, { glow }: SlotColor): void {
  box(ctx, '#6f767d', -1.5, -5.5, 3, 11);
  box(ctx, 'rgba(255,255,255,0.25)', -1.5, -5.5, 0.9, 11);
  for (const y of [-2.4, 0.1, 2.6]) gfxRR(ctx, -2.4, y, 4.8, 1.2, 0.6, '#d9d2c2');
  disc(ctx, glow, 0, -5, 2);
  disc(ctx, 'rgba(255,255,255,0.85)', -0.5, -5.5, 0.75);
  box(ctx, '#33373b', -2, 4.6, 4, 1.3);
}

/** The blunt head of a ballistic missile. */
export function drawVehPart_warhead(ctx: Surface2D): void {
  traceOgive(ctx, 3.4);
  ctx.fillStyle = '#878d93';
  ctx.fill();
  ctx.fillStyle = 'rgba(255,255,255,0.2)';
  ctx.beginPath();
  ctx.moveTo(-0.4, -5.2);
  ctx.quadraticCurveTo(-3.4, -2.8, -3.4, 1.2);
  ctx.lineTo(-3.4, 5);
  ctx.lineTo(-1.9, 5);
  ctx.lineTo(-1.9, 1);
  ctx.quadraticCurveTo(-1.8, -2.6, -0.4, -5.2);
  ctx.fill();
  box(ctx, '#c0392b', -3.4, 1.2, 6.8, 1.5);
  tornEdge(ctx, -3.4, 5, -1.8, 4.3, -0.5, 5.3, 1, 4.4, 2.2, 5.3, 3.4, 4.7);
}

function traceOgive(ctx: Surface2D, half: number): void {
  ctx.beginPath();
  ctx.moveTo(-half, 5);
  ctx.lineTo(-half, 1.2);
  ctx.quadraticCurveTo(-half, -3.6, 0, -5.4);
  ctx.quadraticCurveTo(half, -3.6, half, 1.2);
  ctx.lineTo(half, 5);
  ctx.closePath();
}

/** A spare wheel seen edge-on, without a visible hub. */
export function drawVehPart_sparewheel(ctx: Surface2D): void {
  box(ctx, STUB, -1.2, 1.2, 2.4, 1.7);
  oval(ctx, '#141414', 0, 0, 4.2, 1.9);
  oval(ctx, '#262626', 0, -0.5, 3.7, 1.1);
  oval(ctx, 'rgba(255,255,255,0.16)', -1, -0.9, 2.2, 0.4);
}

/** The spade that keeps a gun in place when it fires, with earth on its edge. */
export function drawVehPart_spade(ctx: Surface2D): void {
  box(ctx, STUB, -1, -4.4, 2, 2.4);
  shape(ctx, '#747b82', -3.4, -2.6, 3.4, -2.6, 4.5, 2.2, -4.5, 2.2);
  shape(ctx, 'rgba(255,255,255,0.18)', -3.4, -2.6, 3.4, -2.6, 3.6, -1.7, -3.6, -1.7);
  shape(ctx, '#5b4630', -4.5, 1.7, -2.2, 1.2, 0.2, 1.9, 2.4, 1.3, 4.5, 1.8, 3.6, 3, 1.2, 2.7, -1, 3.1, -3.4, 2.7);
}

/** A fuel drum with ribs and a split seam. */
export function drawVehPart_fueldrum(ctx: Surface2D): void {
  oval(ctx, '#5c6039', 0, 0, 2.6, 4.6);
  oval(ctx, 'rgba(255,255,255,0.18)', -1.2, 0, 0.8, 3.6);
  for (const y of [-2.3, 0, 2.3]) {
    const half = y === 0 ? 2.6 : 2.2;
    box(ctx, '#3d4026', -half, y - 0.3, 2 * half, 0.6);
  }
  shape(ctx, '#14130d', 0.8, -2.9, 1.5, -1, 1, 0.9, 1.5, 2.7, 0.5, 1.2, 0.7, -1);
}

/** A box for the crew's belongings, in the owner's colours. */
export function drawVehPart_stowagebin(ctx: Surface2D, { col, dcol }: SlotColor): void {
  box(ctx, dcol, -4, -2.8, 8, 5.6);
  box(ctx, col, -4, -2.8, 8, 3.1);
  litLip(ctx, -4, -2.8, 8, 0.8);
  box(ctx, 'rgba(0,0,0,0.45)', -4, 0.2, 8, 0.4);
  for (const x of [-2.6, 1.6]) box(ctx, '#b0b5ba', x, -0.2, 1, 1.3);
}
