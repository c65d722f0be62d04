import { getAttackDamage, vetDamage } from '../combat/attack-rules';
import { zeusSilo } from '../combat/mounts';
import { zeusNextTarget } from '../combat/strike-salvos';
import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { makeMissile } from '../strikes/missile';
import { HIMARS_ROCKET_SPEED_MAX, HIMARS_ROCKET_SPEED_MIN } from '../strikes/rockets';
import type { Submarine, Unit } from '../world/entity';
import { isSubmarine } from '../world/entity';
import { hooks } from '../world/hooks';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import { clock, field } from '../world/state';
import type { UnitDef } from '../world/units';
import { hullPoint, zeusHatchVentFx } from './ground-marks';
import { himarsPodAnchor } from './himars';

/*
 * The combat code starts a salvo. This file launches its missiles one after the other, so that players see each launch.
 */

/** The recoil of a HIMARS at each rocket. It is over before the next rocket, so that every launch can be seen. */
const HIMARS_KICK = 1.5;

/** Launches the next missile of a salvo that is under way, or reloads the launcher. */
export function stepSalvos(unit: Unit, def: UnitDef, dt: number): void {
  if (def.rocketSalvo) {
    if (unit.salvoLeft > 0 && unit.deployed) stepHimarsSalvo(unit, def, dt);
  } else if (def.zeusSub && isSubmarine(unit)) {
    if (unit.submarine.zeusSalvoLeft > 0) stepZeusSalvo(unit, def, dt);
    unit.submarine.zeusLastSiloT += dt;
  } else if (def.scudMissile) {
    reloadScud(unit, dt);
  }
}

function reloadScud(unit: Unit, dt: number): void {
  unit.scudReloadLeft = Math.max(0, unit.scudReloadLeft - dt);
  if (unit.scudLoaded || unit.attackTimer > 0) return;
  unit.scudLoaded = true;
  unit.scudReloadLeft = 0;
}

// ---------------------------------------------------------------- rockets over a stretch of ground

/** Seconds between two rockets, and how far from the aim point they may land, in px. */
const HIMARS_SALVO_SPACING = 0.3;
const HIMARS_SCATTER_PX = 80;

function stepHimarsSalvo(launcher: Unit, def: UnitDef, dt: number): void {
  launcher.salvoTimer -= dt;
  if (launcher.salvoTimer > 0) return;
  launcher.salvoTimer = HIMARS_SALVO_SPACING;
  launcher.salvoLeft--;

  const aimX = launcher.salvoX ?? launcher.x;
  const aimY = launcher.salvoY ?? launcher.y;
  // The square root spreads the impacts evenly over the disc. Without it, more would land near the middle.
  const off = Math.sqrt(random()) * HIMARS_SCATTER_PX;
  const way = random() * 2 * Math.PI;
  // The hull faces the middle of the target area: if it faced each impact, it would twitch.
  launcher.facingAngle = Math.atan2(aimY - launcher.y, aimX - launcher.x);
  launchRocket(launcher, def, aimX + Math.cos(way) * off, aimY + Math.sin(way) * off);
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
  showRocketLaunch(launcher);
  hooks.playShot?.(launcher.x, launcher.y, 'HIMARS');
}

function podPoint(launcher: Unit, which: 'muzzle' | 'blast'): Point {
  const { x, y } = himarsPodAnchor(launcher.deployProgress, which);
  return hullPoint(launcher, x, y);
}

/** Shows a HIMARS' launch: recoil, flash, smoke and dust. */
export function showRocketLaunch(launcher: Unit): void {
  launcher.recoil = HIMARS_KICK;
  const muzzle = podPoint(launcher, 'muzzle');
  const blast = podPoint(launcher, 'blast');
  spawnEffect('muzzle', muzzle.x, muzzle.y);
  spawnEffect('shockwave', muzzle.x, muzzle.y);
  for (let i = 0; i < 4; i++) spawnEffect('smoke', nearby(blast.x, 5), nearby(blast.y, 5));
  for (let i = 0; i < 4; i++) spawnEffect('dustcloud', nearby(launcher.x, 11), nearby(launcher.y, 11));
  for (let i = 0; i < 2; i++) spawnEffect('spark', muzzle.x, muzzle.y);
}

// ---------------------------------------------------------------- a boat that waits for each missile to land

/** The number of missile tubes of a boat whose type has no `siloCount`. */
const SILOS = 6;

/** Seconds between two silo launches, and seconds after which the boat no longer waits for a missile to land. */
const ZEUS_SALVO_SPACING = 1;
export const ZEUS_WAIT_MAX_S = 12;

function stepZeusSalvo(boat: Submarine, def: UnitDef, dt: number): void {
  if (!boat.subSurfaced || boat.subDivePhase) {
    boat.submarine.zeusSalvoLeft = 0;
    return;
  }
  boat.submarine.zeusSalvoTimer -= dt;
  const isWaiting = boat.submarine.zeusWaitMissile !== null && !hasLanded(boat);
  if (!isWaiting && boat.submarine.zeusWaitMissile) aimAnew(boat, def);
  if (holdsFire(boat)) boat.submarine.zeusSalvoLeft = 0;
  if (boat.submarine.zeusSalvoLeft > 0 && boat.submarine.zeusSalvoTimer <= 0 && !isWaiting) launchFromSilo(boat, def);
}

/** Whether the missile has hit, was shot down, or has flown for longer than the boat waits. */
function hasLanded(boat: Submarine): boolean {
  if (clock.gameTime - boat.submarine.zeusWaitSince > ZEUS_WAIT_MAX_S) return true;
  return !field.missiles.includes(boat.submarine.zeusWaitMissile!);
}

/** Aims at the next target. When there is none, the salvo ends and the other tubes stay loaded. */
function aimAnew(boat: Submarine, def: UnitDef): void {
  boat.submarine.zeusWaitMissile = null;
  const next = zeusNextTarget(
    boat,
    def,
    boat.submarine.zeusSalvoTargetId,
    boat.submarine.zeusSalvoX,
    boat.submarine.zeusSalvoY,
  );
  if (!next) {
    boat.submarine.zeusSalvoLeft = 0;
    return;
  }
  boat.submarine.zeusSalvoX = next.x;
  boat.submarine.zeusSalvoY = next.y;
  // A salvo at the ground follows no target. It goes on as long as there are targets within the blast of the last
  // missile.
  if (!boat.submarine.zeusSalvoGround) boat.submarine.zeusSalvoTargetId = next.id;
}

/** Whether `weaponsHold` ends the salvo. It never ends one at the ground, or at the target that the player ordered. */
function holdsFire(boat: Submarine): boolean {
  if (!boat.submarine.weaponsHold || boat.submarine.zeusSalvoGround) return false;
  return !boat.order.playerOrder || boat.order.orderedTargetId !== boat.submarine.zeusSalvoTargetId;
}

function launchFromSilo(boat: Submarine, def: UnitDef): void {
  const silos = def.siloCount ?? SILOS;
  const loaded = boat.submarine.zeusLoaded ?? silos;
  // The tubes fire from front to rear, first those in one row, then those in the other.
  const silo = silos - Math.max(1, loaded);
  boat.submarine.zeusSalvoTimer = ZEUS_SALVO_SPACING;
  boat.submarine.zeusSalvoLeft--;
  boat.submarine.zeusLoaded = Math.max(0, loaded - 1);
  boat.submarine.zeusLastSilo = silo;
  boat.submarine.zeusLastSiloT = 0;

  const { x, y } = zeusSilo(boat, silo);
  // A slow climb out of the tube, a turn at constant speed, then strong acceleration.
  const missile = makeMissile({
    x,
    y,
    tx: boat.submarine.zeusSalvoX,
    ty: boat.submarine.zeusSalvoY,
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
    homingTargetId: boat.submarine.zeusSalvoTargetId,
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
  boat.submarine.zeusWaitMissile = missile;
  boat.submarine.zeusWaitSince = clock.gameTime;

  spawnEffect('muzzle', x, y);
  zeusHatchVentFx(x, y);
  hooks.playMissileLaunch?.(x, y);
  hooks.recordLaunch?.('L_ZEUS', x, y);
}
