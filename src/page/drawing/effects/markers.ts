import { TAU } from '../../../match/world/numbers';
import { match } from '../../../match/world/state';
import { box, seg } from '../brush';
import type { Surface2D } from '../types';
import { fxHitStr } from './colour-texts';
import type { EffectPainter } from './painter';
import { ring } from './strokes';

/* Feedback for the player: order markers and the badges that rise over units. */

/** A red crosshair that shrinks around the point and fades. */
export const drawAttackMarker: EffectPainter = (ctx, ef, sx, sy, p) => {
  const c = p < 0.35 ? 1 - (0.45 * p) / 0.35 : 0.55;
  const fade = p > 0.72 ? 1 - (p - 0.72) / 0.28 : 1;
  const R = 26 * c;
  const turn = 2.8 * ef.age;
  ctx.globalAlpha = fade;
  ctx.save();
  ctx.translate(sx, sy);
  dashedRing(ctx, R, [5, 5], 1.5, `rgba(255,45,20,${fade})`, turn);
  dashedRing(ctx, 0.58 * R, [2, 7], 1, `rgba(255,140,40,${0.65 * fade})`, -1.8 * turn);

  ctx.strokeStyle = `rgba(255,55,20,${fade})`;
  ctx.lineWidth = 2;
  const D = 19 * c;
  const B = 6 + 3 * c;
  for (let i = 0; i < 4; i++) {
    const a = (Math.PI / 2) * i + Math.PI / 4;
    ctx.save();
    ctx.translate(D * Math.cos(a), D * Math.sin(a));
    ctx.rotate(a + Math.PI / 4);
    ctx.beginPath();
    ctx.moveTo(-B, 0);
    ctx.lineTo(0, 0);
    ctx.lineTo(0, B);
    ctx.stroke();
    ctx.restore();
  }

  const hair = `rgba(255,80,25,${0.85 * fade})`;
  seg(ctx, hair, 1, -0.38 * R, 0, 0.38 * R, 0);
  seg(ctx, hair, 1, 0, -0.38 * R, 0, 0.38 * R);
  ctx.fillStyle = `rgba(255,60,20,${fade})`;
  ctx.beginPath();
  ctx.arc(0, 0, 2.5 + 1.2 * Math.sin(14 * ef.age), 0, TAU);
  ctx.fill();
  ctx.restore();
};

function dashedRing(ctx: Surface2D, r: number, dash: number[], width: number, colour: string, turn: number): void {
  ctx.setLineDash(dash);
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.beginPath();
  ctx.arc(0, 0, r, turn, turn + TAU);
  ctx.stroke();
  ctx.setLineDash([]);
}

const GREEN = '#44ff88';

/** Two green rings spread from the point. A guest also sees whether the host has received the order. */
export const drawMoveMarker: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  for (let i = 0; i < 2; i++) {
    const r = Math.max(0, p - 0.25 * i);
    ring(ctx, GREEN, 1.5, 0.7 * (1 - r) ** 2, sx, sy, 6 + 18 * r);
  }
  ctx.globalAlpha = 0.9 * q;
  const [near, far] = [4 * q, 8 * q];
  seg(ctx, GREEN, 1.5, sx + near, sy, sx + far, sy);
  seg(ctx, GREEN, 1.5, sx - near, sy, sx - far, sy);
  seg(ctx, GREEN, 1.5, sx, sy + near, sx, sy + far);
  seg(ctx, GREEN, 1.5, sx, sy - near, sx, sy - far);
  if (!match.isMultiplayer || match.isHost) return;
  if (ef.mpAck === undefined) {
    ring(ctx, GREEN, 1.5, q, sx, sy, 2);
    return;
  }
  ctx.globalAlpha = q;
  ctx.strokeStyle = '#ccffdd';
  ctx.lineWidth = 2;
  ctx.beginPath();
  ctx.moveTo(sx - 3, sy);
  ctx.lineTo(sx - 1, sy + 2.5);
  ctx.lineTo(sx + 3.5, sy - 2.5);
  ctx.stroke();
};

function badge(ctx: Surface2D, text: string, font: string, colour: string, x: number, y: number): void {
  ctx.font = font;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'alphabetic';
  ctx.fillStyle = colour;
  ctx.fillText(text, x, y);
}

export const drawDamageNumber: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  if (!(ef.damage > 0)) return;
  const green = Math.floor(220 - 80 * p);
  ctx.globalAlpha = q;
  const colour = (fxHitStr[green] ??= `rgb(255,${green},50)`);
  badge(ctx, `-${ef.damage}`, 'bold 12px monospace', colour, sx, sy - 24 * p);
};

/** The text rises; the ring stays where the unit was promoted. */
export const drawPromotion: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  ctx.globalAlpha = q * q;
  badge(ctx, '★ RANK UP', 'bold 14px monospace', '#ffd700', sx, sy + ef.dy * ef.age);
  ring(ctx, `rgba(255,215,0,${0.6 * q})`, 1.5, q * q, sx, sy, 12 + 20 * p);
};

export const drawHeal: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const y = sy + ef.dy * ef.age;
  const s = 4 + 2 * p;
  ctx.globalAlpha = q * q;
  box(ctx, GREEN, sx - s, y - s / 3, 2 * s, 0.66 * s);
  box(ctx, GREEN, sx - s / 3, y - s, 0.66 * s, 2 * s);
  badge(ctx, '+HP', 'bold 9px monospace', GREEN, sx, y - s - 3);
};
