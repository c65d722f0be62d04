/*
 * Draws a dreadnought in layers. The hull picture goes down first, then the aft main mount, then
 * the deck picture, which can overlap that mount; the fore mount comes last and lies above
 * everything. Before it, inside one saved and scaled transform, come the spent cells, the radar
 * arm and the close-in guns. The arm and the tracers take their positions from clock.gameTime
 * alone, so nothing is stored between frames.
 */
import { DREAD_CIWS, DREAD_SCALE } from '../../../match/combat/mounts';
import type { Dreadnought } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { box, disc, seg } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { drawSpentCells, paintDreadDeck, paintDreadHull, RADAR_HUB } from './dreadnought-decks';
import { drawMainMount } from './main-mounts';
import { drawStill, enterShip } from './ship-pictures';

export function drawUnit_DREADNOUGHT(e: Dreadnought, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  drawStill(e, s, look, paintDreadHull);
  // Mounts take their angle relative to the hull. With no aft angle set, the mount points astern:
  // facing + π - facing = π.
  const aft = (e.armament.turretAngle2 ?? e.facingAngle + Math.PI) - e.facingAngle;
  drawMainMount(e, s, look, 2, aft, { recoil: Math.min(1, e.recoil2 || 0), barrels: e.guns[1].tubes });
  drawStill(e, s, look, paintDreadDeck);
  ctx.save();
  enterShip(ctx, e, s);
  ctx.scale(DREAD_SCALE, DREAD_SCALE);
  drawSpentCells(ctx, e, look.lcol);
  drawRadarArm(ctx);
  for (const k of [0, 1] as const) drawCloseInGun(ctx, e, k);
  ctx.restore();
  const fore = (e.turretAngle ?? e.facingAngle) - e.facingAngle;
  drawMainMount(e, s, look, 1, fore, { recoil: Math.min(1, e.recoil || 0), barrels: e.guns[0].tubes });
}

/**
 * Radians per second of game time: a full turn takes about 3.9 s.
 */
const RADAR_RATE = 1.6;

function drawRadarArm(ctx: Surface2D): void {
  ctx.save();
  ctx.translate(RADAR_HUB.x, RADAR_HUB.y);
  ctx.rotate(RADAR_RATE * clock.gameTime);
  box(ctx, '#8899aa', -7, -0.9, 14, 1.8);
  box(ctx, '#b8c4d0', -7, -0.9, 14, 0.6);
  ctx.restore();
  disc(ctx, '#4d5966', RADAR_HUB.x, RADAR_HUB.y, 1);
}

// ---------------------------------------------------------------- the close-in guns

/** A close-in gun with its dome, and its tracers while it fires. */
function drawCloseInGun(ctx: Surface2D, e: Dreadnought, k: 0 | 1): void {
  const { x, y } = DREAD_CIWS[k];
  const outboard = e.facingAngle + (k === 0 ? -Math.PI / 2 : Math.PI / 2);
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate((e.armament.cwAng?.[k] ?? outboard) - e.facingAngle);
  // The reach is in px but this context is scaled, so dividing by DREAD_SCALE cancels the scale. A
  // length of 0 also falls back to PLAIN_REACH.
  if (e.armament.cwFire && e.armament.cwFire[k] > 0)
    drawBurst(ctx, (e.armament.cwLen?.[k] || PLAIN_REACH) / DREAD_SCALE);
  box(ctx, '#4a5058', -1.2, -1.4, 6.4, 2.8);
  box(ctx, '#2a2e33', 4.2, -1, 1.6, 2);
  disc(ctx, '#dfe4ea', -0.6, 0, 2.4);
  ctx.fillStyle = 'rgba(0,0,0,0.18)';
  ctx.beginPath();
  ctx.arc(-0.6, 0, 2.4, 0, Math.PI);
  ctx.fill();
  box(ctx, '#1f2429', -1.6, -0.5, 1.6, 1);
  ctx.restore();
}

/** How far tracers fly when the gun's target isn't known, in px. */
const PLAIN_REACH = 60;
const TRACER_SPEED = 90;
const TRACER_GAP = 7;
const TRACER_LENGTH = 3.2;

function drawBurst(ctx: Surface2D, reach: number): void {
  seg(ctx, 'rgba(255,140,40,0.35)', 2.2, 5.5, 0, Math.min(reach, 22), 0);
  ctx.strokeStyle = 'rgba(255,224,96,0.85)';
  ctx.lineWidth = 0.9;
  ctx.beginPath();
  // The modulo slides the whole row outward and wraps after one gap. At 0.1 s, 90 * 0.1 % 7 = 2,
  // so tracers start at 8, 15, 22 and so on. The last can end up to 3.2 past the reach.
  for (let x = 6 + ((TRACER_SPEED * clock.gameTime) % TRACER_GAP); x < reach; x += TRACER_GAP) {
    ctx.moveTo(x, 0);
    ctx.lineTo(x + TRACER_LENGTH, 0);
  }
  ctx.stroke();
  const flicker = (40 * clock.gameTime) % 1;
  disc(ctx, 'rgba(255,240,200,0.9)', 5.8, 0, 1.4 + 0.8 * flicker);
}
