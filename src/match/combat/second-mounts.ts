import { spawnEffect } from '../effects/pool';
import { spawnShell } from '../strikes/shells';
import { isPickSeen } from '../vision/automatic-sight';
import {
  type Entity,
  getById,
  type HeavyUnit,
  isAirTarget,
  isDreadnought,
  isShadowDrone,
  type Unit,
} from '../world/entity';
import { bearing, distSq, turnBetween } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { peaceBlockedAt } from '../world/peace';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import type { UnitDef } from '../world/units';
import { canAttack } from './attack-rules';
import { dreadMountsTick } from './dreadnought';
import { antiAirTick, type Battery, LOOK_AGAIN, lookAgain } from './mount-missiles';
import { megaRearBlocked, megaRing, spiderMuzzle } from './mounts';
import { getAttackRate, reloadStart, reloadTick } from './reload';
import { bsVlsTick } from './strike-salvos';
import { scatter } from './weapons/aim';
import { fireMegaTurret } from './weapons/shells';

/**
 * Fires the weapons that a unit has besides its main gun. Each of them has its own reload timer and chooses its target
 * by itself, whatever the unit is doing. `reach` is the range of the main gun, in px.
 */
export function fireSecondMounts(
  e: HeavyUnit,
  udef: Readonly<UnitDef>,
  attack: number,
  reach: number,
  dt: number,
): void {
  if (udef.battleshipCannons && udef.missileRange) bsVlsTick(e, udef, dt);
  else if (udef.megaTank) megaMountsTick(e, udef, attack, reach, dt);
  else if (isDreadnought(e)) dreadMountsTick(e, udef, attack, reach, dt);
  else if (udef.spiderMissile && udef.artShell) spiderShellTick(e, udef, attack, reach, dt);
}

/** A Mega Tank's anti-air missiles leave from its roof. */
const ROOF: Battery = { mouth: (tank) => tank, lift: 5, pause: 3 };

function megaMountsTick(e: HeavyUnit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  reloadTick(e.armament, 'attackTimer2', dt);
  if (e.armament.attackTimer2 <= 0) fireRearTurret(e, udef, attack, reach);
  antiAirTick(e, udef, ROOF);
}

// ---------------------------------------------------------------- a Mega Tank's rear turret

/** The rear turret fires when it points at the target with at most this error, in radians. */
const MEGA_REAR_ALIGN = 0.2;

function fireRearTurret(tank: HeavyUnit, def: Readonly<UnitDef>, attack: number, reach: number): void {
  const ring = megaRing(tank, 2);
  const target = rearTarget(tank, ring, reach);
  if (!target) {
    tank.armament.attackTimer2 = lookAgain();
    return;
  }
  const aim = bearing(ring, target);
  tank.armament.targetId2 = target.id;
  if (Math.abs(turnBetween(tank.armament.turretAngle2, aim)) > MEGA_REAR_ALIGN) {
    tank.armament.attackTimer2 = LOOK_AGAIN;
    return;
  }
  reloadStart(tank.armament, 'attackTimer2', 1 / getAttackRate(tank));
  tank.armament.turretAngle2 = aim;
  tank.recoil2 = 1;
  fireMegaTurret(tank, 2, target, attack, def);
}

/** The nearest target that the front turret isn't firing at. If there is none, the front turret's target. */
function rearTarget(tank: Unit, ring: Readonly<Point>, reach: number): Entity | null {
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  let other: Entity | null = null;
  let otherSq = Number.POSITIVE_INFINITY;
  const around = combatQuery(tank.x, tank.y, reach);
  for (let i = 0; i < around.length; i++) {
    const target = around[i];
    const dSq = distSq(tank, target);
    if (dSq > reach * reach || dSq >= otherSq || isAirTarget(target) || !canAttack(tank, target)) continue;
    if (megaRearBlocked(bearing(ring, target), tank.facingAngle)) continue;
    if (dSq < nearestSq) {
      nearest = target;
      nearestSq = dSq;
    }
    if (target.id !== tank.targetId) {
      other = target;
      otherSq = dSq;
    }
  }
  return other ?? nearest;
}

// ---------------------------------------------------------------- a Spider Artillery's shell gun

/**
 * Seconds between two shells, and between two searches while no target is in reach. `more` is the most that chance
 * adds.
 */
const SHELL_RELOAD = { least: 1.8, more: 0.6 };
const SHELL_MISS = { least: 0.25, more: 0.1 };

/** Factor for the height of a shell's arc, which is flatter than the arc of other guns' shells. */
const SHELL_FLATNESS = 0.33;

/** How far from an ordered point on the ground the shells land, in px. `more` is the most that chance adds. */
const SHELL_SCATTER = { least: 15, more: 20 };

/**
 * The shell gun has its own reload timer. It fires at the unit's target if it can, else at the point on the ground that
 * the unit was ordered to attack, else at the nearest enemy.
 */
function spiderShellTick(e: HeavyUnit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  reloadTick(e.armament, 'spiderShellTimer', dt);
  if (e.armament.spiderShellTimer > 0) return;
  const own = getById(e.targetId);
  const contact = own && isShellable(e, own) ? own : null;
  const ground = contact ? null : orderedGround(e);
  const target = contact ?? ground ?? nearestShellable(e, reach);
  if (!target || distSq(e, target) > reach * reach) {
    e.armament.spiderShellTimer = SHELL_MISS.least + SHELL_MISS.more * random();
    return;
  }
  const at = ground ? scatter(ground, SHELL_SCATTER.least, SHELL_SCATTER.more) : target;
  const muzzle = spiderMuzzle(e);
  const shell = spawnShell(muzzle.x, muzzle.y, at.x, at.y, e.side, attack, udef.aoeRadius ?? 0, e.id);
  shell.arcH *= SHELL_FLATNESS;
  spawnEffect('muzzle', muzzle.x, muzzle.y, at.x, at.y);
  hooks.playSpiderShellSound?.(e.x, e.y);
  reloadStart(e.armament, 'spiderShellTimer', SHELL_RELOAD.least + SHELL_RELOAD.more * random());
}

/** A shell's blast reaches no aircraft except the Shadow Drone, which flies low. */
function isShellable(spider: Unit, target: Entity): boolean {
  return (isShadowDrone(target) || !isAirTarget(target)) && canAttack(spider, target);
}

function orderedGround({ state, side, order: { attackGroundX: x, attackGroundY: y } }: Unit): Point | null {
  return state === 'attackground' && x !== null && y !== null && !peaceBlockedAt(side, x, y) ? { x, y } : null;
}

function nearestShellable(spider: Unit, reach: number): Entity | null {
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  const around = combatQuery(spider.x, spider.y, reach);
  for (let i = 0; i < around.length; i++) {
    const target = around[i];
    const dSq = distSq(spider, target);
    if (dSq > reach * reach || dSq >= nearestSq) continue;
    if (!isShellable(spider, target) || !isPickSeen(spider, target, dSq)) continue;
    nearest = target;
    nearestSq = dSq;
  }
  return nearest;
}
