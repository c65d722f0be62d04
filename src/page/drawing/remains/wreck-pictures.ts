import { WRECK_GEO, type WreckGeo } from '../../../match/destruction/wreck-geometry';
import type { Fallen, Unit } from '../../../match/world/entity';
import { EntityFields } from '../../../match/world/entity-fields';
import type { SlotColor } from '../../../match/world/match-setup';
import { Armament } from '../../../match/world/records/armament';
import type { UnitType } from '../../../match/world/units';
import { box, disc, oval } from '../brush';
import { lodRenderToCanvas } from '../entity-picture';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { drawTurretArt } from '../units/turrets';

/** A square picture of a wreck's hull or turret, nose up. `half` is half its side length in world pixels. */
export interface WreckBake {
  cv: Picture;
  half: number;
}

/**
 * Pictures of hulls by type, colour and lost tracks; there are at most 448. Null means that making the picture failed,
 * so that it isn't tried again in each frame.
 */
const WRECK_BAKES = new Map<string, WreckBake | null>();

/** The number of the heading at which the nose points up. */
const NOSE_UP = 6;

/**
 * The picture of a burnt hull, shared by all wrecks with the same type, colour and lost tracks; null if it can't be
 * made.
 */
export function wreckHullBake(e: Fallen, colorIdx: number): WreckBake | null {
  const mask = e.death.wreckTrackMask & 3;
  const key = `${e.type}|${colorIdx}|${mask}`;
  let hull = WRECK_BAKES.get(key);
  if (hull === undefined) WRECK_BAKES.set(key, (hull = bakeHull(e, mask)));
  return hull;
}

function bakeHull(e: Unit, mask: number): WreckBake | null {
  const cv = photographHull(e);
  const ctx = cv?.getContext('2d');
  if (!cv || !ctx) return null;
  const half = cv.width / 2;
  const geo = WRECK_GEO[e.type]!;
  ctx.translate(half, half);
  if (geo.tw > 0) {
    if (mask & 1) bareWheels(ctx, geo, -geo.to);
    if (mask & 2) bareWheels(ctx, geo, geo.to);
  }
  char(ctx, e.type, geo, half);
  return { cv, half };
}

/** Draws the undamaged vehicle at rest, with its usual painter but without the turret. */
function photographHull(e: Unit): Picture | null {
  const { def } = e;
  const whole = new EntityFields() as Unit;
  whole.id = -1;
  whole.type = e.type;
  whole.def = def;
  whole.side = e.side;
  whole.hp = whole.maxHp = def.hp;
  whole.ammo = def.maxAmmo ?? 0;
  if (e.armament) whole.armament = new Armament();
  whole.facingAngle = whole.turretAngle = -Math.PI / 2;
  surface.noTurret = true;
  try {
    return lodRenderToCanvas(whole, NOSE_UP, null, 1, false, null);
  } catch {
    return null;
  } finally {
    surface.noTurret = false;
  }
}

/** Where a track is lost, only its bare road wheels are shown. */
function bareWheels(ctx: Surface2D, { tw, hh }: WreckGeo, middle: number): void {
  ctx.globalCompositeOperation = 'destination-out';
  box(ctx, '#000', middle - tw / 2 - 1.2, -hh - 3, tw + 2.4, 2 * hh + 6);
  ctx.globalCompositeOperation = 'source-over';
  const count = Math.max(3, Math.round((2 * hh) / 6.5));
  const r = Math.min(2.6, 0.48 * tw);
  for (let i = 0; i < count; i++) {
    const y = -hh + r + 1 + ((2 * hh - 2 * r - 2) * i) / (count - 1);
    disc(ctx, '#23201d', middle, y, r);
    disc(ctx, '#4a443e', middle, y, 0.42 * r);
  }
}

/** Darkens the whole hull, and adds black patches and a strip of rust. */
function char(ctx: Surface2D, type: UnitType, { hw, hh }: WreckGeo, half: number): void {
  ctx.globalCompositeOperation = 'source-atop';
  box(ctx, 'rgba(22,17,14,0.66)', -half, -half, 2 * half, 2 * half);
  const seed = seedOf(type);
  for (let i = 0; i < 4; i++) {
    const x = (((seed * 7 + 13 * i) % 11) / 10 - 0.5) * 1.6 * hw;
    const y = (((seed * 11 + 29 * i) % 17) / 16 - 0.5) * 1.7 * hh;
    oval(ctx, 'rgba(6,5,4,0.50)', x, y, 0.55 * hw, 0.3 * hh, (seed + i) % 3);
  }
  box(ctx, 'rgba(128,72,36,0.26)', -hw, -0.2 * hh, 2 * hw, 0.34 * hh);
  ctx.globalCompositeOperation = 'source-over';
}

function seedOf(name: string): number {
  let seed = 0;
  for (let i = 0; i < name.length; i++) seed = (seed * 31 + name.charCodeAt(i)) % 9973;
  return seed;
}

// ---------------------------------------------------------------- turrets

/** Picture pixels per world pixel: enough for high-resolution screens and for zooming in. */
const WRECK_TURRET_SS = 2;

/** At most this many pictures of turrets are kept. The oldest are dropped first. */
const WRECK_TURRET_MAX = 96;

/**
 * Half the side length of a turret's picture, px. The land cruiser's gun barrels reach 29 px from the ring's middle.
 */
const TURRET_HALF = 32;

const WRECK_TURRET_BAKES = new Map<string, WreckBake>();

whenPicturesAreLost(() => {
  WRECK_BAKES.clear();
  WRECK_TURRET_BAKES.clear();
});

/** The picture of a burnt turret of the unit's type, in the owner's colours; null if it can't be made. */
export function wreckTurretBake(e: Unit, colorIdx: number, sc: SlotColor, geo: WreckGeo): WreckBake | null {
  const key = `${e.type}|${colorIdx}`;
  const held = WRECK_TURRET_BAKES.get(key);
  if (held) return held;
  const turret = bakeTurret(e, sc, geo);
  if (!turret) return null;
  if (WRECK_TURRET_BAKES.size >= WRECK_TURRET_MAX) dropOldestTurret();
  WRECK_TURRET_BAKES.set(key, turret);
  return turret;
}

function bakeTurret(e: Unit, sc: SlotColor, geo: WreckGeo): WreckBake | null {
  const side = 2 * TURRET_HALF * WRECK_TURRET_SS;
  try {
    const { picture, ctx } = makePicture(side, side);
    ctx.scale(WRECK_TURRET_SS, WRECK_TURRET_SS);
    ctx.translate(TURRET_HALF, TURRET_HALF);
    drawBurntTurret(ctx, e, sc, geo);
    return { cv: picture, half: TURRET_HALF };
  } catch {
    return null;
  }
}

function dropOldestTurret(): void {
  for (const [key, { cv }] of WRECK_TURRET_BAKES) {
    cv.width = cv.height = 0;
    WRECK_TURRET_BAKES.delete(key);
    return;
  }
}

/**
 * Draws a turret and the soot on it. The soot is slightly wider than the ring: it covers the turret's bright rim, too,
 * but not the barrel.
 */
export function drawBurntTurret(ctx: Surface2D, e: Unit, sc: SlotColor, { tr }: WreckGeo): void {
  ctx.save();
  drawTurretArt(ctx, e.type, sootyColours(sc), tr, 1);
  ctx.restore();
  disc(ctx, 'rgba(24,18,15,0.78)', 0, 0, 1.08 * tr);
  ctx.strokeStyle = 'rgba(140,96,52,0.4)';
  ctx.lineWidth = 1.1;
  ctx.beginPath();
  ctx.arc(0, 0, 0.95 * tr, 0.6 * Math.PI, 1.5 * Math.PI);
  ctx.stroke();
}

const sooty = new Map<SlotColor, SlotColor>();

/** The colours of a burnt turret. Its rim and its coils no longer shine, even where no soot covers them. */
export function sootyColours(sc: SlotColor): SlotColor {
  const dim = sc.glowDk;
  let row = sooty.get(sc);
  if (!row) {
    row = { ...sc, acol: sc.dcol, lcol: dim, glow: dim, glowBr: dim, glowLt: 'transparent' };
    sooty.set(sc, row);
  }
  return row;
}
