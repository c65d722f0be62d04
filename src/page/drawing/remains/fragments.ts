import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import { ASH_CRUMBLE_TIME } from '../../../match/effects/remains';
import { SLOT_COLORS, type SlotColor } from '../../../match/world/match-setup';
import { fraction } from '../../../match/world/numbers';
import type { AshRemains, Effect, VehiclePartRemains } from '../../../match/world/records/effects';
import { box, disc, oval, seg } from '../brush';
import { vsPiece } from '../sprites/vehicle-sheets';
import type { Surface2D } from '../types';
import { drawTurretArt } from '../units/turrets';
import { drawVehPartArt } from './vehicle-parts';
import { sootyColours } from './wreck-pictures';

/** A piece in the air or on the ground: both keep the same values, under different names. */
type Fragment = Effect | VehiclePartRemains;

/** Pieces are drawn a little enlarged, so that a wheel can be told from a hatch. */
const PART_SCALE = 1.1;

/** The ring's radius for a turret of unknown size, px. */
const PLAIN_RING = 6;

/** A vehicle's fragment around the current origin; the caller saves and restores `ctx`. */
export function drawVehFragment(ctx: Surface2D, f: Fragment, kind: string, rot: number, scale: number): void {
  const lies = 'ci' in f;
  const sc = SLOT_COLORS[(lies ? f.ci : f.teamColorIdx) ?? 0] ?? SLOT_COLORS[0];
  const partId = (lies ? f.id : f.vehPartId) ?? '';
  const isTurret = kind === 'vehTurret';
  const size = isTurret ? 1 : scale * PART_SCALE;
  ctx.rotate(rot);
  if (f.vehType && vsPiece(ctx, f.vehType, isTurret ? 'turret' : partId, sc, size)) return;
  if (isTurret) drawThrownTurret(ctx, f, sc);
  else if (kind === 'vehTrack') drawTrackRun(ctx, f.trackLen ?? TRACK_LENGTH, f.trackW ?? TRACK_WIDTH);
  else {
    ctx.scale(size, size);
    drawVehPartArt(ctx, partId, sc);
  }
}

/** A turret that was blown off, with soot and torn wires. */
function drawThrownTurret(ctx: Surface2D, f: Fragment, sc: SlotColor): void {
  const type = f.vehType ?? 'TANK';
  const r = WRECK_GEO[type]?.tr ?? PLAIN_RING;
  ctx.save();
  drawTurretArt(ctx, type, sootyColours(sc), r, f.turretIdx ?? 1);
  ctx.restore();
  disc(ctx, 'rgba(24,18,15,0.62)', 0, 0, 1.08 * r);
  seg(ctx, '#d44', 0.7, -1.5, 1, -4, 4);
  seg(ctx, '#48f', 0.5, 1.5, 1, 4, 4.5);
}

const TRACK_LENGTH = 14;
const TRACK_WIDTH = 5;
const LINK_PITCH = 2.8;

/** A torn piece of a vehicle's track, slightly curved. */
function drawTrackRun(ctx: Surface2D, length: number, width: number): void {
  const links = Math.max(4, Math.round(length / LINK_PITCH));
  ctx.strokeStyle = '#151515';
  ctx.lineWidth = 0.6 * width;
  ctx.lineCap = 'round';
  ctx.beginPath();
  for (let i = 0; i < links; i++) ctx.lineTo(linkX(i, links, length), linkY(i, links, length));
  ctx.stroke();

  const link = (0.82 * length) / (links - 1);
  for (let i = 0; i < links; i++) {
    const t = i / (links - 1) - 0.5;
    const turn = -Math.sin(t * Math.PI) * 0.45;
    ctx.translate(linkX(i, links, length), linkY(i, links, length));
    ctx.rotate(turn);
    box(ctx, '#3a3a3a', -link / 2, -width / 2, link, width);
    box(ctx, 'rgba(255,255,255,0.10)', -link / 2, -width / 2, link, 0.28 * width);
    box(ctx, '#5c5c5c', -0.2 * link, -0.18 * width, 0.4 * link, 0.36 * width);
    ctx.rotate(-turn);
    ctx.translate(-linkX(i, links, length), -linkY(i, links, length));
  }
}

function linkX(i: number, links: number, length: number): number {
  return (i / (links - 1) - 0.5) * length;
}

function linkY(i: number, links: number, length: number): number {
  return Math.cos((i / (links - 1) - 0.5) * Math.PI) * 0.1 * length - 0.05 * length;
}

// ---------------------------------------------------------------- in the air

/** A piece higher than this casts a shadow, px. */
const SHADOW_FROM = 3;

/** A flying piece is drawn above its place on the ground by this share of its height. */
const LIFT = 0.3;

/** Draws a fragment in flight. It doesn't fade, because it stays on the ground where it lands. */
export function drawVehFlying(ctx: Surface2D, ef: Effect, sx: number, sy: number): void {
  const height = ef.sz || 0;
  const isAloft = height > SHADOW_FROM;
  if (isAloft) drawShadow(ctx, ef, sx, sy, height);
  ctx.globalAlpha = 1;
  ctx.save();
  ctx.translate(sx, sy - LIFT * height);
  const rot = ef.partRot ?? ef.age * (ef.spinRate ?? 5) + ef.seed;
  drawVehFragment(ctx, ef, ef.type, rot, (ef.partScale ?? 1) * (1 + height / 500));
  if (isAloft && ef.type === 'vehTurret' && Math.sin(16 * ef.age + ef.seed) > 0.45) drawCookOffSpark(ctx, ef.seed);
  ctx.restore();
}

/** The shadow shrinks and pales as the piece rises. */
function drawShadow(ctx: Surface2D, ef: Effect, sx: number, sy: number, height: number): void {
  const k = Math.max(0.3, 1 - height / 170);
  const size = ef.type === 'vehTurret' ? 8 : ef.type === 'vehTrack' ? 0.45 * (ef.trackLen ?? TRACK_LENGTH) : 5;
  ctx.globalAlpha = 0.22 * k;
  oval(ctx, '#000', sx, sy + 1, size * k, 0.36 * size * k);
}

/** The remaining ammunition explodes under the turret. */
function drawCookOffSpark(ctx: Surface2D, seed: number): void {
  disc(ctx, 'rgba(255,220,80,0.9)', 2.5 * Math.cos(3 * seed), 2 + 2 * Math.sin(5 * seed), 1.3);
}

// ---------------------------------------------------------------- ash

const ASH_TONES = ['#2a2725', '#3e3934', '#57514a', '#312d2a', '#4a443e'];

/** What a nuclear fire left of a soldier: his shadow burnt into the ground, and his ashes. */
export function drawAshPile(ctx: Surface2D, r: AshRemains): void {
  drawBurntShadow(ctx, r.ang || 0);
  const grown = Math.min(1, r.age / ASH_CRUMBLE_TIME);
  if (grown <= 0) return;
  const seed = r.seed || 0;
  ctx.save();
  ctx.scale(grown, 0.8 * grown);
  oval(ctx, 'rgba(10,9,8,0.55)', 0.6, 1.2, 7.2, 5, 3 * seed);
  for (let i = 0; i < 7; i++) {
    const angle = 6.283 * seed + 2.399 * i;
    const away = i === 0 ? 0 : 1.4 + fraction(13 * seed + 0.37 * i) * 3.2;
    const x = Math.cos(angle) * away;
    const y = 0.8 * Math.sin(angle) * away;
    oval(ctx, ASH_TONES[i % ASH_TONES.length], x, y, 3.4 - 0.3 * i, 2.6 - 0.22 * i, angle);
  }
  for (let i = 0; i < 5; i++) {
    const angle = 9 * seed + 1.7 * i;
    const away = fraction(7 * seed + 0.29 * i) * 3.6;
    disc(ctx, 'rgba(190,182,170,0.55)', Math.cos(angle) * away, 0.8 * Math.sin(angle) * away, 0.55);
  }
  ctx.restore();
}

/** The shadow stretches along the ground, away from the flash. */
function drawBurntShadow(ctx: Surface2D, angle: number): void {
  const burnt = 'rgba(14,11,9,0.40)';
  ctx.save();
  ctx.rotate(angle);
  ctx.scale(1, 0.8);
  oval(ctx, burnt, 7, 0, 9, 3.4);
  oval(ctx, burnt, 17.5, 0, 2.6, 2.4);
  ctx.beginPath();
  ctx.ellipse(7.5, -4.6, 5, 1.3, -0.35, 0, 2 * Math.PI);
  ctx.ellipse(7.5, 4.6, 5, 1.3, 0.35, 0, 2 * Math.PI);
  ctx.fill();
  ctx.restore();
}
