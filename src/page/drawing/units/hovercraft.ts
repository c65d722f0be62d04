import type { Unit } from '../../../match/world/entity';
import { T_WATER, TILE } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { artRand } from '../art-noise';
import { box, disc, outline, seg, shape } from '../brush';
import { ctxGrad } from '../gradients';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { DECK_SHADE } from './escorts';
import { airLight } from './light';
import { drawStill, enterShip } from './ship-pictures';

/** The hovercraft: it bobs on the swell and trembles over land. */
export function drawUnit_ACV(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const t = clock.gameTime;
  const afloat = (e.currentTileT ?? getTile(Math.floor(e.x / TILE), Math.floor(e.y / TILE))) === T_WATER;
  if (!afloat) castShadow(ctx, s, e.facingAngle);
  s.y += afloat ? 1.8 * Math.sin(1.5 * t + 1.3 * e.id) : 0.8 * Math.sin(3 * t + e.id) - 1;
  ctx.save();
  enterShip(ctx, e, s);
  if (look.moving) drawDownwash(ctx, e.id, afloat, look.alpha);
  ctx.restore();
  drawStill(e, s, look, paintHovercraft);
  ctx.save();
  enterShip(ctx, e, s);
  drawBlades(ctx);
  drawCargoCount(ctx, e.cargo?.length ?? 0, look.sc.acol);
  ctx.restore();
}

function paintHovercraft(ctx: Surface2D, look: UnitLook): void {
  drawHull(ctx, look);
  drawCargoDeck(ctx, look);
  drawEngines(ctx);
  drawCabin(ctx, look);
}

/** The shadow lies just below the hovercraft on the screen, whatever its heading. */
function castShadow(ctx: Surface2D, s: Point, heading: number): void {
  ctx.save();
  ctx.translate(s.x + 1.5, s.y + 5);
  ctx.rotate(heading);
  ctx.beginPath();
  ctx.roundRect(-24, -16.5, 48, 33, 8);
  ctx.fillStyle = 'rgba(0,0,0,0.2)';
  ctx.fill();
  ctx.restore();
}

/** Spray or dust from under the skirt, and the air that the fans push backward. */
function drawDownwash(ctx: Surface2D, id: number, afloat: boolean, alpha: number): void {
  const rand = artRand(id, Math.floor(60 * clock.gameTime));
  const count = afloat ? 4 : 3;
  for (let i = 0; i < count; i++) {
    const x = 36 * rand() - 18;
    const y = (i < 2 ? -16 : 16) + (rand() - 0.5) * (afloat ? 4 : 3);
    const paint = afloat ? `rgba(200,230,255,${0.15 + 0.15 * rand()})` : `rgba(140,120,90,${0.12 + 0.1 * rand()})`;
    disc(ctx, paint, x, y, afloat ? 1 + 2 * rand() : 1.5 + 2.5 * rand());
  }
  const thrust = ctxGrad(ctx, 'acv_thrust', () => {
    const fade = ctx.createLinearGradient(-24, 0, -40, 0);
    fade.addColorStop(0, 'rgba(214,230,245,1)');
    fade.addColorStop(1, 'rgba(214,230,245,0)');
    return fade;
  });
  ctx.globalAlpha = alpha * (0.3 + 0.12 * rand());
  for (const side of [-1, 1]) shape(ctx, thrust, -22, 4 * side, -22, 14 * side, -40, 16 * side, -40, 2 * side);
  ctx.globalAlpha = alpha;
}

function drawHull(ctx: Surface2D, { col, lcol }: UnitLook): void {
  ctx.beginPath();
  ctx.roundRect(-22, -15, 44, 30, 6);
  outline(ctx, '#1a1a1a', 3);
  outline(ctx, 'rgba(255,255,255,0.16)', 0.6);
  ctx.beginPath();
  ctx.roundRect(-20, -13, 40, 26, 4);
  ctx.fillStyle = col;
  ctx.fill();
  airLight(ctx, 13, 'x', [-20, 20]);
  outline(ctx, lcol, 0.8);
}

function drawCargoDeck(ctx: Surface2D, { sc }: UnitLook): void {
  box(ctx, sc.dcol, -14, -10, 26, 20);
  for (const y of [-8, -4, 0, 4, 8]) seg(ctx, 'rgba(0,0,0,0.12)', 0.5, -14, y, 12, y);
  for (const x of [-10, -4, 2, 8]) {
    seg(ctx, 'rgba(0,0,0,0.12)', 0.5, x, -10, x, 10);
    for (const y of [-8, 0, 8]) disc(ctx, 'rgba(100,100,100,0.4)', x, y, 0.8);
  }
  box(ctx, sc.col, -14, -12, 26, 2);
  box(ctx, sc.col, -14, 10, 26, 2);
  box(ctx, 'rgba(255,255,255,0.2)', -14, -12, 26, 0.7);
  // The left rail stands higher than the deck and casts a shadow on it.
  box(ctx, DECK_SHADE, -14, -10, 26, 1.2);
}

// ---------------------------------------------------------------- the fans

const FAN_X = -18;
const FAN_Y = 9;

function drawEngines(ctx: Surface2D): void {
  box(ctx, '#444', -20, -13, 6, 26);
  for (const y of [-6, 6]) seg(ctx, 'rgba(0,0,0,0.2)', 0.4, -20, y, -14, y);
  for (const y of [-FAN_Y, FAN_Y]) {
    disc(ctx, '#555', FAN_X, y, 8);
    outline(ctx, '#333', 1.5);
    disc(ctx, '#262a2f', FAN_X, y, 6.9);
    disc(ctx, '#2a2a2a', FAN_X, y, 2.5);
    disc(ctx, '#7d858e', FAN_X - 0.3, y - 0.4, 1.2);
    ctx.beginPath();
    addSpokes(ctx, FAN_X, y, 0, 8, 5.5, 7.5);
    outline(ctx, 'rgba(150,156,163,0.6)', 0.6);
  }
}

const FAN_RATE = 8;

/** How far the right fan's blades are turned ahead of the left fan's, in radians. */
const FAN_LEAD = 0.4;

function drawBlades(ctx: Surface2D): void {
  const turn = FAN_RATE * clock.animTick;
  ctx.beginPath();
  addSpokes(ctx, FAN_X, -FAN_Y, turn, 4, 2.5, 7);
  addSpokes(ctx, FAN_X, FAN_Y, turn + FAN_LEAD, 4, 2.5, 7);
  outline(ctx, '#a4acb5', 1.4);
}

/** Adds spokes between two radii to the current path. */
function addSpokes(ctx: Surface2D, x: number, y: number, turn: number, count: number, from: number, to: number): void {
  for (let i = 0; i < count; i++) {
    const cos = Math.cos(turn + (2 * Math.PI * i) / count);
    const sin = Math.sin(turn + (2 * Math.PI * i) / count);
    ctx.moveTo(x + from * cos, y + from * sin);
    ctx.lineTo(x + to * cos, y + to * sin);
  }
}

// ---------------------------------------------------------------- the bow

function drawCabin(ctx: Surface2D, { sc }: UnitLook): void {
  box(ctx, DECK_SHADE, 11, -4, 7, 10);
  box(ctx, sc.col, 12, -5, 7, 10);
  box(ctx, sc.lcol, 13, -4, 5, 8);
  box(ctx, 'rgba(120,200,255,0.5)', 17, -3, 2, 6);
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.4;
  ctx.strokeRect(17, -3, 2, 6);
  seg(ctx, '#aaa', 0.8, 15, -4, 15, -9);
  disc(ctx, '#cc4444', 15, -9, 1);
  disc(ctx, '#777', 14, 0, 2);
  outline(ctx, '#555', 0.5);
}

/** A dot for each unit aboard. */
function drawCargoCount(ctx: Surface2D, count: number, acol: string): void {
  for (let i = 0; i < count; i++) disc(ctx, acol, -2 + 3.5 * (i - (count - 1) / 2), 0, 1.5);
}
