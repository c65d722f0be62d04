import { isOutOfSight } from '../../../match/vision/queries';
import type { TrailPoint } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { disc, oval } from '../brush';
import { drawRemains } from '../remains/pass';
import { surface } from '../surface';
import { isInView } from '../terrain/marks';
import type { Surface2D } from '../types';

/** How far outside the view blood and trails are still drawn, px. */
const MARGIN = 100;

/** Blood and remains, under everything that stands. */
export function drawGroundEffects(): void {
  const { ctx } = surface;
  ctx.save();
  drawBloodOnGround(ctx);
  ctx.globalAlpha = 1;
  drawRemains();
  ctx.restore();
}

/** A pool grows to 7 px over the first fifth of its life and fades over the last third. */
function drawBloodOnGround(ctx: Surface2D): void {
  for (const ef of field.effects) {
    if (ef.type !== 'bloodpool' && ef.type !== 'bloodsplat') continue;
    const p = ef.age / ef.maxLife;
    const x = ef.x - view.camX;
    const y = ef.y - view.camY;
    if (!(p >= 0 && p < 1) || !isInView(x, y, MARGIN) || isOutOfSight(ef.x, ef.y)) continue;
    const r = (2 + 5 * Math.min(1, 5 * p)) * (ef.type === 'bloodsplat' ? (ef.size ?? 0.5) : 1);
    ctx.globalAlpha = 0.6 * (p < 0.7 ? 1 : 1 - (p - 0.7) / 0.3);
    oval(ctx, 'rgb(100,10,10)', x, y, r, 0.6 * r);
    oval(ctx, 'rgb(60,5,5)', x, y, 0.5 * r, 0.3 * r);
  }
}

/** The exhaust behind aircraft, over the ground and under every unit. */
export function drawAirTrails(): void {
  const { ctx } = surface;
  for (const puff of field.airTrails) {
    const x = puff.x + puff.dx * puff.age - view.camX;
    const y = puff.y + puff.dy * puff.age - view.camY;
    if (isInView(x, y, MARGIN) && !isOutOfSight(puff.x, puff.y)) drawPuff(ctx, puff, x, y);
  }
  ctx.globalAlpha = 1;
}

/** Hot in the first quarter of its life, then smoke that widens and pales. */
function drawPuff(ctx: Surface2D, { age, maxLife, shadowTrail }: TrailPoint, x: number, y: number): void {
  const p = age / maxLife;
  const q = 1 - p;
  if (q <= 0) return;
  const r = 2 + 9 * p;
  const heat = 1 - p / 0.25;
  if (heat > 0) {
    ctx.globalAlpha = heat * q * 0.85;
    disc(ctx, `rgb(255,${Math.floor(160 + 95 * heat)},${Math.floor(60 * heat)})`, x, y, 0.5 * r);
  }
  const v = Math.floor(110 + 90 * p);
  const dim = shadowTrail ? v - 15 : v;
  if (shadowTrail) ctx.globalAlpha = q * (heat > 0 ? 0.38 : 0.55);
  else ctx.globalAlpha = q * (heat > 0 ? 0.28 : 0.42);
  disc(ctx, `rgb(${dim},${dim},${v})`, x, y, r);
}
