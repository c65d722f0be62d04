import { getAttackDamage, vetDamage } from '../combat/attack-rules';
import { zeusSiloOffset } from '../combat/mounts';
import { zeusNextTarget } from '../combat/strike-salvos';
import { spawnEffect } from '../effects/pool';
import { makeMissile } from '../strikes/missile';
import type { Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom, random } from '../world/random';
import type { Point } from '../world/records/geometry';
import { himarsPodAnchor } from '../world/rules';
import { clock, field } from '../world/state';
import {
  HIMARS_ROCKET_SPEED_MAX,
  HIMARS_ROCKET_SPEED_MIN,
  HIMARS_SALVO_SPACING,
  HIMARS_SCATTER_PX,
  ZEUS_HULL_SCALE,
  ZEUS_SALVO_SPACING,
  ZEUS_WAIT_MAX_S,
} from '../world/type-sets';
import type { UnitDef, UnitType } from '../world/units';
import { hullPoint, zeusHatchVentFx } from './ground-marks';

/*
 * Combat arms a salvo, and here it leaves, one round after the other, so that it reads as launches and not as one
 * flash.
 */

type RecoilField = 'himarsRecoil' | 'artyRecoil' | 'tankRecoil' | 'sniperRecoil';

/** What a shot sets, and by how much a second it settles. */
const RECOILS: { readonly [type in UnitType]?: { field: RecoilField; perSecond: number } } = {
  HIMARS: { field: 'himarsRecoil', perSecond: 12 },
  ARTILLERY: { field: 'artyRecoil', perSecond: 2.5 },
  TANK: { field: 'tankRecoil', perSecond: 2.5 },
  HEAVY_TANK: { field: 'tankRecoil', perSecond: 2.5 },
  SNIPER: { field: 'sniperRecoil', perSecond: 2 },
};
/** It has settled before the next rocket, so that each launch is a kick of its own. */
const HIMARS_KICK = 1.5;

/** The recoil of the last shot, then the next round of a running salvo. */
export function stepSalvos(unit: Unit, def: UnitDef, dt: number): void {
  const recoil = RECOILS[unit.type];
  if (recoil && unit[recoil.field] > 0) {
    unit[recoil.field] = Math.max(0, unit[recoil.field] - recoil.perSecond * dt);
  }
  if (unit.type === 'HIMARS') {
    if (unit.salvoLeft > 0 && unit.himarsDeployed) stepHimarsSalvo(unit, def, dt);
  } else if (unit.type === 'ZEUS_SUB') {
    if (unit.zeusSalvoLeft > 0) stepZeusSalvo(unit, def, dt);
    unit.zeusLastSiloT += dt;
  }
}

/** A coordinate somewhere within `spread` of the given one, for what is only seen. */
function about(coordinate: number, spread: number): number {
  return coordinate + (cosmeticRandom() * 2 - 1) * spread;
}

// ---------------------------------------------------------------- rockets over a stretch of ground

function stepHimarsSalvo(launcher: Unit, def: UnitDef, dt: number): void {
  launcher.salvoTimer -= dt;
  if (launcher.salvoTimer > 0) return;
  launcher.salvoTimer = HIMARS_SALVO_SPACING;
  launcher.salvoLeft--;

  const aimX = launcher.salvoX ?? launcher.x;
  const aimY = launcher.salvoY ?? launcher.y;
  // The root spreads the impacts evenly over the disc instead of heaping them in its middle.
  const off = Math.sqrt(random()) * HIMARS_SCATTER_PX;
  const way = random() * 2 * Math.PI;
  // The hull faces the middle of it all, or it would twitch from rocket to rocket.
  launcher.facingAngle = Math.atan2(aimY - launcher.y, aimX - launcher.x);
  launchRocket(launcher, def, aimX + Math.cos(way) * off, aimY + Math.sin(way) * off);
  launcher.himarsRecoil = HIMARS_KICK;
}

function launchRocket(launcher: Unit, def: UnitDef, tx: number, ty: number): void {
  const muzzle = podPoint(launcher, 'muzzle');
  const angle = Math.atan2(ty - launcher.y, tx - launcher.x);
  field.missiles.push(
    makeMissile({
      x: muzzle.x,
      y: muzzle.y,
      tx,
      ty,
      angle,
      vx: Math.cos(angle) * HIMARS_ROCKET_SPEED_MIN,
      vy: Math.sin(angle) * HIMARS_ROCKET_SPEED_MIN,
      speed: HIMARS_ROCKET_SPEED_MIN,
      maxSpeed: HIMARS_ROCKET_SPEED_MAX,
      damage: getAttackDamage(launcher, def.attack),
      aoe: def.aoeRadius ?? 70,
      side: launcher.side,
      smokeTimer: 0,
      age: 0,
      himarsRocket: true,
      attackerId: launcher.id,
    }),
  );
  showRocketLaunch(launcher, muzzle);
  hooks.playShot?.(launcher.x, launcher.y, 'HIMARS');
}

function podPoint(launcher: Unit, which: 'muzzle' | 'blast'): Point {
  const { x, y } = himarsPodAnchor(launcher.deployProgress, which);
  return hullPoint(launcher, x, y);
}

function showRocketLaunch(launcher: Unit, muzzle: Point): void {
  const blast = podPoint(launcher, 'blast');
  spawnEffect('muzzle', muzzle.x, muzzle.y);
  spawnEffect('shockwave', muzzle.x, muzzle.y);
  for (let i = 0; i < 4; i++) spawnEffect('smoke', about(blast.x, 5), about(blast.y, 5));
  for (let i = 0; i < 4; i++) spawnEffect('dustcloud', about(launcher.x, 11), about(launcher.y, 11));
  for (let i = 0; i < 2; i++) spawnEffect('spark', muzzle.x, muzzle.y);
}

// ---------------------------------------------------------------- a boat that waits for each missile to land

/** Tubes of a boat whose type doesn't say. */
const SILOS = 6;

function stepZeusSalvo(boat: Unit, def: UnitDef, dt: number): void {
  if (!boat.subSurfaced || boat.subDivePhase) {
    boat.zeusSalvoLeft = 0;
    return;
  }
  boat.zeusSalvoTimer -= dt;
  const isWaiting = boat.zeusWaitMissile !== null && !hasLanded(boat);
  if (!isWaiting && boat.zeusWaitMissile) aimAnew(boat, def);
  if (holdsFire(boat)) boat.zeusSalvoLeft = 0;
  if (boat.zeusSalvoLeft > 0 && boat.zeusSalvoTimer <= 0 && !isWaiting) launchFromSilo(boat, def);
}

/** Hit, shot down, or written off. */
function hasLanded(boat: Unit): boolean {
  if (clock.gameTime - boat.zeusWaitSince > ZEUS_WAIT_MAX_S) return true;
  return !field.missiles.includes(boat.zeusWaitMissile!);
}

/** Asks what is still worth a missile; when nothing is, the other tubes stay loaded. */
function aimAnew(boat: Unit, def: UnitDef): void {
  boat.zeusWaitMissile = null;
  const next = zeusNextTarget(boat, def, boat.zeusSalvoTargetId, boat.zeusSalvoX, boat.zeusSalvoY);
  if (!next) {
    boat.zeusSalvoLeft = 0;
    return;
  }
  boat.zeusSalvoX = next.x;
  boat.zeusSalvoY = next.y;
  // Fire at the ground works no contact: it follows what stands in the last blast, and ends when nothing does.
  if (!boat.zeusSalvoGround) boat.zeusSalvoTargetId = next.id;
}

/** On hold it finishes only what the player ordered: that very contact, or a piece of ground. */
function holdsFire(boat: Unit): boolean {
  if (!boat.weaponsHold || boat.zeusSalvoGround) return false;
  return !boat.playerOrder || boat.orderedTargetId !== boat.zeusSalvoTargetId;
}

function launchFromSilo(boat: Unit, def: UnitDef): void {
  const silos = def.siloCount ?? SILOS;
  const loaded = boat.zeusLoaded ?? silos;
  // Forward to aft along one row, then along the other.
  const silo = silos - Math.max(1, loaded);
  boat.zeusSalvoTimer = ZEUS_SALVO_SPACING;
  boat.zeusSalvoLeft--;
  boat.zeusLoaded = Math.max(0, loaded - 1);
  boat.zeusLastSilo = silo;
  boat.zeusLastSiloT = 0;

  const { fx, fy } = zeusSiloOffset(silo);
  const cos = Math.cos(boat.facingAngle) * ZEUS_HULL_SCALE;
  const sin = Math.sin(boat.facingAngle) * ZEUS_HULL_SCALE;
  const x = boat.x + fx * cos - fy * sin;
  const y = boat.y + fx * sin + fy * cos;
  // Slow and tall out of the tube, a lazy turn at one speed, then a hard burn.
  const missile = makeMissile({
    x,
    y,
    tx: boat.zeusSalvoX,
    ty: boat.zeusSalvoY,
    vx: 0,
    vy: 0,
    angle: -Math.PI / 2,
    speed: 8,
    maxSpeed: 430,
    damage: vetDamage(boat, def.surfaceAttack),
    aoe: def.surfaceAoe ?? 130,
    side: boat.side,
    smokeTimer: 0,
    age: 0,
    subMissile: true,
    navalMissile: true,
    zeusMissile: true,
    homingTargetId: boat.zeusSalvoTargetId,
    homingTurn: def.zeusHomingTurn ?? 0.55,
    riseSpeed: 52,
    riseAccel: 60,
    riseDur: 1.15,
    turnDur: 0.75,
    holdSpeedInTurn: true,
    cruiseAccel: 340,
    smokeMul: 3,
    smokeEvery: 0.018,
    attackerId: boat.id,
  });
  field.missiles.push(missile);
  boat.zeusWaitMissile = missile;
  boat.zeusWaitSince = clock.gameTime;

  spawnEffect('muzzle', x, y);
  zeusHatchVentFx(x, y);
  hooks.playMissileLaunch?.(x, y);
  hooks.recordLaunch?.('L_ZEUS', x, y);
}
