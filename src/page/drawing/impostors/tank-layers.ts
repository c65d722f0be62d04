import type { Unit } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { clock, view } from '../../../match/world/state';
import { place } from '../pictures/blit';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { ImpostorEntry, Original, Surface2D } from '../types';
import { TANK_GUNS } from '../units/tanks';
import { CAST_X, CAST_Y, paintTurretShadow } from '../units/turret-shadows';
import { isSightLit } from '../units/turrets';

/*
 * A tank whose gun swings or recoils looks different every few frames, too often to take a picture each time. Its hull
 * and its gun are then drawn from separate pictures, which can be used for every aim.
 */

/** Whether units of this type are drawn as hull and gun. */
export function hasLayers(type: Unit['type']): type is keyof typeof TANK_GUNS {
  return type in TANK_GUNS;
}

/** Draws the tank from a picture of its hull, nose up, with its gun on it. */
export function drawTankLayers(e: Unit, type: keyof typeof TANK_GUNS, hull: ImpostorEntry): void {
  const { ctx } = surface;
  const { ringY, rock } = TANK_GUNS[type];
  const recoil = Math.min(1, e.recoil);
  const step = Math.round(recoil * SLIDE_STEPS);
  const turn = e.facingAngle + NOSE_UP;
  const aim = e.turretAngle + NOSE_UP;
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  // Hull and gun move together by whole pixels. Otherwise, the gun would slide about on the hull.
  const x = snap(e.x - view.camX - Math.cos(e.turretAngle) * rock * recoil);
  const y = snap(e.y - view.camY - Math.sin(e.turretAngle) * rock * recoil);
  ctx.globalAlpha = 1;
  place(hull, x, y, turn);
  const shadowY = ringY + CAST_Y;
  place(shadowPicture(type, step), x + CAST_X * cos - shadowY * sin, y + CAST_X * sin + shadowY * cos, aim);
  place(gunPicture(e, type, step), x - ringY * sin, y + ringY * cos, aim);
}

/** Vehicles point up in pictures, while a heading of 0 points right. */
const NOSE_UP = Math.PI / 2;

/**
 * How far a gun's picture reaches from the turret ring to the sides, to the front and to the back, in world pixels, and
 * the picture's pixels per world pixel. It has hardly any margin, because empty pixels cost as much to turn as painted
 * ones.
 */
const GUN_SIDE = 13;
const GUN_FRONT = 30;
const GUN_BACK = 20;
const GUN_DENSITY = 2;

/** Steps in which a gun returns from its recoil: half a pixel each at the muzzle. */
const SLIDE_STEPS = 8;

/**
 * Pictures of guns and of their shadows, by type, colour, recoil step and blink: few enough to be kept for as long as
 * the game runs.
 */
const parts = new Map<string, Original>();
whenPicturesAreLost(() => parts.clear());

function gunPicture(e: Unit, type: keyof typeof TANK_GUNS, step: number): Original {
  const colour = getSlot(e.side)?.colorIdx ?? 2;
  const isLit = type === 'HEAVY_TANK' && isSightLit(clock.animTick);
  const key = `${type}|${colour}|${step}|${isLit}`;
  return parts.get(key) ?? bake(key, (ctx) => paintGun(ctx, type, colour, step));
}

function paintGun(ctx: Surface2D, type: keyof typeof TANK_GUNS, colour: number, step: number): void {
  const row = SLOT_COLORS[colour];
  TANK_GUNS[type].paint(ctx, row.col, row.lcol, row.acol, row, { recoil: step / SLIDE_STEPS, tick: clock.animTick });
}

function shadowPicture(type: keyof typeof TANK_GUNS, step: number): Original {
  const key = `${type}|${step}`;
  const { shadow, slide } = TANK_GUNS[type];
  return parts.get(key) ?? bake(key, (ctx) => paintTurretShadow(ctx, shadow, (slide * step) / SLIDE_STEPS));
}

function bake(key: string, paint: (ctx: Surface2D) => void): Original {
  const { picture, ctx } = makePicture(2 * GUN_SIDE * GUN_DENSITY, (GUN_FRONT + GUN_BACK) * GUN_DENSITY);
  const pivotX = GUN_SIDE * GUN_DENSITY;
  const pivotY = GUN_FRONT * GUN_DENSITY;
  ctx.setTransform(GUN_DENSITY, 0, 0, GUN_DENSITY, pivotX, pivotY);
  paint(ctx);
  const original = { cv: picture, pivotX, pivotY, dpr: GUN_DENSITY, version: 1, copies: new Map() };
  parts.set(key, original);
  return original;
}
