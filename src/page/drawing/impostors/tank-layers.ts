import type { Unit } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { clock, debug, view } from '../../../match/world/state';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { ImpostorEntry, Picture } from '../types';
import { TANK_GUNS } from '../units/tanks';
import { castTurretShadow } from '../units/turret-shadows';
import { isSightLit } from '../units/turrets';

/*
 * A tank whose gun swings or recoils looks different every few frames, too often to have a picture taken each time.
 * Meanwhile its hull and its gun are drawn from a picture each, which every aim has in common.
 */

/** Whether units of this type come apart into hull and gun. */
export function hasLayers(type: Unit['type']): type is keyof typeof TANK_GUNS {
  return type in TANK_GUNS;
}

/** Draws the tank from a picture of its hull, nose up or already turned to its heading, with its gun on it. */
export function drawTankLayers(
  e: Unit,
  type: keyof typeof TANK_GUNS,
  { cv, half }: ImpostorEntry,
  turned: ImpostorEntry | null,
): void {
  const { ctx } = surface;
  const gun = TANK_GUNS[type];
  const recoil = Math.min(1, e._tankRecoil);
  const rock = gun.rock * recoil;
  const turn = e.turretAngle - e.facingAngle;
  ctx.save();
  ctx.globalAlpha = 1;
  ctx.translate(e.x - view.camX - Math.cos(e.turretAngle) * rock, e.y - view.camY - Math.sin(e.turretAngle) * rock);
  if (turned) ctx.drawImage(turned.cv, -turned.half, -turned.half, 2 * turned.half, 2 * turned.half);
  ctx.rotate(e.facingAngle + Math.PI / 2);
  if (!turned) ctx.drawImage(cv, -half, -half, 2 * half, 2 * half);
  castTurretShadow(ctx, gun.shadow, 0, gun.ringY, turn, gun.slide * recoil);
  ctx.translate(0, gun.ringY);
  ctx.rotate(turn);
  ctx.drawImage(gunPicture(e, type, recoil), -GUN_SIDE, -GUN_FRONT, 2 * GUN_SIDE, GUN_FRONT + GUN_BACK);
  ctx.restore();
  debug._lodStats.blits++;
}

/**
 * How far a gun's picture reaches from its ring in world pixels, and the picture's pixels for each of them. Clear ones
 * cost as much to turn as painted ones.
 */
const GUN_SIDE = 13;
const GUN_FRONT = 30;
const GUN_BACK = 20;
const GUN_DENSITY = 2;

/** Steps in which a gun comes back from its shot: half a pixel each at the muzzle. */
const SLIDE_STEPS = 8;

/** By type, colour, step and blink: few enough to be kept for as long as the game runs. */
const guns = new Map<string, Picture>();

function gunPicture(e: Unit, type: keyof typeof TANK_GUNS, recoil: number): Picture {
  const colour = getSlot(e.side)?.colorIdx ?? 2;
  const step = Math.round(recoil * SLIDE_STEPS);
  const key = `${type}|${colour}|${step}|${isSightLit(clock.animTick)}`;
  let picture = guns.get(key);
  if (!picture) guns.set(key, (picture = bakeGun(type, colour, step / SLIDE_STEPS)));
  return picture;
}

function bakeGun(type: keyof typeof TANK_GUNS, colour: number, recoil: number): Picture {
  const { picture, ctx } = makePicture(2 * GUN_SIDE * GUN_DENSITY, (GUN_FRONT + GUN_BACK) * GUN_DENSITY);
  const row = SLOT_COLORS[colour]!;
  ctx.scale(GUN_DENSITY, GUN_DENSITY);
  ctx.translate(GUN_SIDE, GUN_FRONT);
  TANK_GUNS[type].paint(ctx, row.col, row.lcol, row.acol, row, { recoil, tick: clock.animTick });
  return picture;
}
