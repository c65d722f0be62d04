import { spawnEffect } from '../effects/pool';
import { spawnShell } from '../strikes/shells';
import { awaitImpact } from '../strikes/tactical-auto-target';
import { dreadLaunchTactical } from '../strikes/tactical-launcher';
import { isPickSeen, tlAutoSees } from '../vision/automatic-sight';
import { isWall } from '../world/building-states';
import { type Dreadnought, type Entity, getById, isAirTarget, type Unit } from '../world/entity';
import { bearing, distBetween, distSq, turnBetween } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceStrikeRefusal } from '../world/peace';
import { Contact } from '../world/records/armament';
import type { StrikePick } from '../world/records/strikes';
import { researchRangeMult } from '../world/research';
import { clock, match } from '../world/state';
import type { UnitDef } from '../world/units';
import { canAttack, getAttackRange } from './attack-rules';
import { antiAirTick, type Battery, LOOK_AGAIN, lookAgain } from './mount-missiles';
import {
  DREAD_TURRETS,
  dreadBlocked,
  dreadCellWorld,
  dreadMuzzles,
  dreadRing,
  type TurretNumber,
  turretAim,
} from './mounts';
import { dreadCiwsTick } from './point-defence';
import { getAttackRate, reloadStart, reloadTick } from './reload';
import { strikeNextTarget } from './strike-salvos';
import { reachSqTo } from './targeting';
import { astray } from './weapons/aim';

/** A Dreadnought's weapons for one step. Only the fore turret's salvos start elsewhere, in `fireDreadnought`. */
export function dreadMountsTick(
  e: Dreadnought,
  udef: Readonly<UnitDef>,
  attack: number,
  reach: number,
  dt: number,
): void {
  reloadTick(e.armament, 'attackTimer2', dt);
  if (e.armament.attackTimer2 <= 0) fireAftTurret(e, attack, reach);
  dreadRippleTick(e, udef, 1, dt);
  dreadRippleTick(e, udef, 2, dt);
  antiAirTick(e, udef, CELLS);
  dreadTacticalTick(e, udef);
  dreadCiwsTick(e, udef, dt);
}

// ---------------------------------------------------------------- main turrets

function fireAftTurret(ship: Dreadnought, attack: number, reach: number): void {
  const target = targetAstern(ship, reach) ?? dreadPickTarget(ship, 2, reach, ship.targetId);
  ship.armament.targetId2 = target && target.id;
  if (!target) {
    ship.guns[1].wantedId = null;
    ship.armament.attackTimer2 = lookAgain();
  } else if (!dreadTryFire(ship, 2, target, attack)) {
    ship.armament.attackTimer2 = LOOK_AGAIN;
  }
}

/** The ship's own target, when it is in reach and only the aft turret can aim at it. */
function targetAstern(ship: Dreadnought, reach: number): Entity | null {
  const own = getById(ship.targetId);
  if (!own || isAirTarget(own) || !canAttack(ship, own) || reachSqTo(ship, own) > reach * reach) return null;
  return dreadBlocked(1, bearing(dreadRing(ship, 1), own), ship.facingAngle) ? own : null;
}

/**
 * Scores are squared distances, so this makes the other turret's target count as twice as far away. The turrets then
 * prefer different targets.
 */
const SHARED_SCORE = 4;

/** The nearest surface target that a turret can aim at. The target `avoidId` counts as twice as far away. */
export function dreadPickTarget(
  e: Unit,
  turret: TurretNumber,
  rangePx: number,
  avoidId: number | null | undefined,
): Entity | null {
  const ring = dreadRing(e, turret);
  let best: Entity | null = null;
  let bestScore = Number.POSITIVE_INFINITY;
  const around = combatQuery(e.x, e.y, rangePx);
  for (let i = 0; i < around.length; i++) {
    const target = around[i];
    const dSq = distSq(e, target);
    const score = target.id === avoidId ? dSq * SHARED_SCORE : dSq;
    if (dSq > rangePx * rangePx || score >= bestScore || isAirTarget(target) || !canAttack(e, target)) continue;
    if (dreadBlocked(turret, bearing(ring, target), e.facingAngle) || !isPickSeen(e, target, dSq)) continue;
    best = target;
    bestScore = score;
  }
  return best;
}

/** A main turret opens fire once it points this close to its target, in radians. */
const DREAD_ALIGN = 0.15;

/**
 * Starts a turret's salvo; false when it can't. A turret that only has to turn to the target first keeps it in
 * `wantedId`; a turret that can't fire at the target at all clears `wantedId`.
 */
export function dreadTryFire(e: Dreadnought, turret: TurretNumber, target: Entity, damagePerShell: number): boolean {
  const gun = e.guns[turret - 1];
  const aim = bearing(dreadRing(e, turret), target);
  if (target.dead || isAirTarget(target) || dreadBlocked(turret, aim, e.facingAngle)) {
    gun.wantedId = null;
    return false;
  }
  gun.wantedId = target.id;
  if (Math.abs(turnBetween(turretAim(e, turret), aim)) > DREAD_ALIGN) return false;

  const reload = 1 / getAttackRate(e);
  if (turret === 1) {
    reloadStart(e, 'attackTimer', reload);
    e.turretAngle = aim;
  } else {
    reloadStart(e.armament, 'attackTimer2', reload);
    e.armament.turretAngle2 = aim;
  }
  gun.left = DREAD_TURRETS[turret].gaps.length;
  gun.timer = 0;
  gun.targetId = target.id;
  gun.targetX = target.x;
  gun.targetY = target.y;
  gun.damage = damagePerShell;
  return true;
}

/** Seconds from one barrel of a salvo to the next. */
const DREAD_RIPPLE = 0.14;

/** Fires the salvo's next barrel when it is due. */
function dreadRippleTick(e: Dreadnought, udef: Readonly<UnitDef>, turret: TurretNumber, dt: number): void {
  const gun = e.guns[turret - 1];
  if (gun.left <= 0) return;
  gun.timer -= dt;
  if (gun.timer > 0) return;
  gun.timer = DREAD_RIPPLE;
  fireBarrel(e, udef, turret, DREAD_TURRETS[turret].gaps.length - gun.left);
  gun.left--;
}

/**
 * A shell's speed, px/s; the height of its arc as a share of the distance; how far from its goal it may land, and its
 * blast radius, px.
 */
const SHELL = { speed: 700, arc: 0.06, scatter: 7, aoe: 55 };

/** If the target has died since the salvo began, the shell goes to where the salvo was aimed. */
function fireBarrel(ship: Dreadnought, def: Readonly<UnitDef>, turret: TurretNumber, barrel: number): void {
  const gun = ship.guns[turret - 1];
  const target = getById(gun.targetId);
  const isLive = !!target && !target.dead;
  const at = isLive ? target : { x: gun.targetX, y: gun.targetY };
  const muzzle = dreadMuzzles(ship, turret, turretAim(ship, turret))[barrel];
  spawnEffect('muzzle', muzzle.x, muzzle.y, at.x, at.y);

  const fall = astray(at, SHELL.scatter);
  const aoe = def.aoeRadius ?? SHELL.aoe;
  const shell = spawnShell(muzzle.x, muzzle.y, fall.x, fall.y, ship.side, gun.damage, aoe, ship.id);
  const distance = distBetween(muzzle, at);
  shell.tankShell = true;
  shell.heavyTankShell = true;
  shell.targetId = isLive ? target.id : null;
  shell.travel = distance / SHELL.speed;
  shell.arcH = distance * SHELL.arc;

  kickBarrel(ship, turret, barrel);
  hooks.playShot?.(muzzle.x, muzzle.y, 'DREADNOUGHT');
}

/** Starts the visible recoil of a barrel that has fired, and of its turret. */
export function kickBarrel(ship: Dreadnought, turret: TurretNumber, barrel: number): void {
  ship.guns[turret - 1].tubes[barrel] = 1;
  if (turret === 1) ship.recoil = 1;
  else ship.recoil2 = 1;
}

// ---------------------------------------------------------------- anti-air missiles

/** The loaded cell with the highest number fires. */
const CELLS: Battery = { mouth: (ship) => dreadCellWorld(ship, 'sam', ship.armament.samAmmo - 1), lift: 0, pause: 2 };

// ---------------------------------------------------------------- tactical missiles

/** Seconds until the tubes search again after they found no target. */
const TACTICAL_SCAN = 1;

/** Launches one tactical missile when one is ready and a target is found. */
function dreadTacticalTick(e: Dreadnought, udef: Readonly<UnitDef>): void {
  if (!udef.tactical) return;
  const last = (e.contact ??= new Contact());
  if (awaitImpact(last) || e.armament.dtAmmo <= 0 || clock.gameTime < last.scanAt) return;
  const contact = tacticalContact(e, last, udef.tactical.range * TILE * researchRangeMult(e.side, 'tacticalRange'));
  if (!contact || peaceStrikeRefusal(e.side, contact.x, contact.y)) {
    last.targetId = null;
    last.scanAt = clock.gameTime + TACTICAL_SCAN;
    return;
  }
  last.missile = dreadLaunchTactical(e, udef, contact.x, contact.y, contact.id);
  last.since = clock.gameTime;
  last.targetId = contact.id;
  last.x = contact.x;
  last.y = contact.y;
  if (e.side === match.localSide) clock.uiDirty = true;
}

/**
 * Picks the last contact or, if that is gone, the target nearest to it. Without a last contact, picks the nearest
 * target beyond the guns' reach, else the nearest of all. Walls come last.
 */
function tacticalContact(ship: Unit, last: Readonly<Contact>, rangePx: number): StrikePick | null {
  const gunReachSq = getAttackRange(ship) ** 2;
  const isSeen = (t: Entity) => tlAutoSees(ship.side, t);
  const isWorthIt = (t: Entity) => !isWall(t) && isSeen(t);
  const isBeyondGuns = (t: Entity) => distSq(ship, t) > gunReachSq && isWorthIt(t);
  const next = (lastId: number | null, x: number, y: number, accepts: (t: Entity) => boolean) =>
    strikeNextTarget(ship, rangePx, rangePx, lastId, x, y, accepts);
  return (
    (last.targetId === null ? null : next(last.targetId, last.x, last.y, isWorthIt)) ??
    next(null, ship.x, ship.y, isBeyondGuns) ??
    next(null, ship.x, ship.y, isWorthIt) ??
    next(null, ship.x, ship.y, isSeen)
  );
}
