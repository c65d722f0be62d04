import { spawnEffect } from '../effects/pool';
import { makeMissile } from '../strikes/missile';
import { tlAutoSees } from '../vision/automatic-sight';
import { type Entity, getById, type HeavyUnit, isAirTarget, type Submarine, type Unit } from '../world/entity';
import { distSq, pointAlong } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import type { StrikePick } from '../world/records/strikes';
import { field } from '../world/state';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import { watchers } from '../world/watchers';
import { canAttack, vetDamage, zeusCanTarget } from './attack-rules';
import { scudLaunchPoint } from './mounts';
import { reloadStart } from './reload';
import { astray } from './weapons/aim';

/**
 * Picks the next target of a weapon that waits for each strike to land before it fires again. This is the last target
 * (`lastId`) if it can still be hit, else the target nearest to the last aim (`lastX`, `lastY`). Without a `lastId`,
 * only targets within `aoePx` of that aim count.
 */
export function strikeNextTarget(
  e: Entity,
  rangePx: number,
  aoePx: number,
  lastId: number | null | undefined,
  lastX: number,
  lastY: number,
  sees?: (t: Entity) => boolean,
): StrikePick | null {
  const rangeSq = rangePx * rangePx;
  const isFit = (t: Entity) =>
    zeusCanTarget(t) && distSq(e, t) <= rangeSq && canAttack(e, t) && (sees === undefined || sees(t));

  const last = lastId == null ? null : getById(lastId);
  if (last && isFit(last)) return { x: last.x, y: last.y, id: last.id };

  const lastAim = { x: lastX, y: lastY };
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  for (const t of combatQuery(e.x, e.y, rangePx)) {
    if (t.dead || t === e || areAllies(e.side, t.side)) continue;
    const dSq = distSq(t, lastAim);
    if (dSq >= nearestSq || (lastId == null && dSq > aoePx * aoePx) || !isFit(t)) continue;
    nearest = t;
    nearestSq = dSq;
  }
  return nearest && { x: nearest.x, y: nearest.y, id: nearest.id };
}

// ---------------------------------------------------------------- Zeus

/** Defaults: blast radius in px, reach in tiles, number of silos. */
const ZEUS = { aoe: 130, range: 60, silos: 6 };

/** The next target of a Zeus's salvo; null ends the salvo. */
export function zeusNextTarget(
  e: Unit,
  udef: Readonly<UnitDef>,
  contactId: number | null | undefined,
  lastX: number,
  lastY: number,
): StrikePick | null {
  const aoe = udef.surfaceAoe ?? ZEUS.aoe;
  const lastAim = { x: lastX, y: lastY };
  // A player's boat may also fire at unseen targets close to its last aim. For a computer's boat, `mayAimAt` decides.
  const sees = (t: Entity) =>
    watchers.mayAimAt?.(e.side, t) ?? (distSq(t, lastAim) <= aoe * aoe || tlAutoSees(e.side, t));
  return strikeNextTarget(e, (udef.surfaceRange ?? ZEUS.range) * TILE, aoe, contactId, lastX, lastY, sees);
}

/** Prepares a salvo of all the missiles that a Zeus has loaded; the unit's update launches them. */
export function zeusArmSalvo(
  e: Submarine,
  udef: Readonly<UnitDef>,
  x: number,
  y: number,
  contactId: number | null | undefined,
): void {
  e.submarine.zeusLoaded ??= udef.siloCount ?? ZEUS.silos;
  e.submarine.zeusSalvoLeft = e.submarine.zeusLoaded;
  e.submarine.zeusWaitMissile = null;
  e.submarine.zeusSalvoTimer = 0;
  e.submarine.zeusSalvoX = x;
  e.submarine.zeusSalvoY = y;
  e.submarine.zeusSalvoTargetId = contactId ?? null;
  // Without a contact, the player told the boat to fire at the ground. This salvo goes on even if the boat holds its
  // fire.
  e.submarine.zeusSalvoGround = contactId == null;
}

// ---------------------------------------------------------------- SCUD

/** Shows the launch of a SCUD and starts the reload that is drawn on it; returns the point where the missile starts. */
export function scudIgnite(e: Unit, reloadSeconds: number): Point {
  const ring = scudLaunchPoint(e);
  spawnEffect('muzzle', ring.x, ring.y);
  spawnEffect('dustcloud', ring.x, ring.y);
  for (let i = 0; i < 6; i++) {
    const angle = 0.4 + 1.05 * i;
    spawnEffect('smoke', ring.x + 9 * Math.cos(angle), ring.y + 8 * Math.sin(angle));
  }
  e.recoil = 1;
  e.scudReloadTotal = reloadSeconds;
  e.scudReloadLeft = reloadSeconds;
  return ring;
}

// ---------------------------------------------------------------- a Battleship's cruise missiles

/** Defaults; `aoe` is in px. */
const VLS = { cells: 6, salvo: 3, damage: 180, aoe: 60 };

/**
 * In px: how far behind the ship's middle the cells are, the gap between two cells, and how far from the target a
 * missile may land.
 */
const VLS_ASTERN = 26;
const VLS_GAP = 5;
const VLS_SCATTER = 10;

/** Seconds between two salvos. */
const VLS_COOLDOWN = 4;

/**
 * Seconds until the next search, after one that found a target and after one that found none. `jitter` is the most that
 * chance adds.
 */
const VLS_LOOK = { every: 0.25, jitter: 0.05 };
const VLS_MISS = { every: 1, jitter: 0.1 };

/** Fires a Battleship's salvo of cruise missiles; true when it did. */
export function bsVlsSalvo(e: HeavyUnit, udef: Readonly<UnitDef>, target: Entity): boolean {
  e.armament.bsMissileAmmo ??= udef.missileMaxAmmo ?? VLS.cells;
  if (e.armament.bsSalvoCooldown > 0 || e.armament.bsMissileAmmo <= 0) return false;
  const count = Math.min(udef.missileSalvo ?? VLS.salvo, e.armament.bsMissileAmmo);
  for (let i = 0; i < count; i++) launchCruiseMissile(e, udef, target, i, count);
  e.armament.bsMissileAmmo -= count;
  hooks.playNavalMissileLaunch?.(e.x, e.y);
  reloadStart(e.armament, 'bsSalvoCooldown', VLS_COOLDOWN);
  return true;
}

/** The missile rises first, so it starts toward the top of the screen, wherever its target is. */
function launchCruiseMissile(e: Unit, udef: Readonly<UnitDef>, target: Entity, i: number, count: number): void {
  const deck = pointAlong(e, e.facingAngle, -VLS_ASTERN);
  const cell = pointAlong(deck, e.facingAngle + Math.PI / 2, (i - (count - 1) / 2) * VLS_GAP);
  const at = astray(target, VLS_SCATTER);
  spawnEffect('muzzle', cell.x, cell.y);
  field.missiles.push(
    makeMissile({
      x: cell.x,
      y: cell.y,
      tx: at.x,
      ty: at.y,
      vx: 0,
      vy: -40,
      angle: -Math.PI / 2,
      speed: 40,
      maxSpeed: 300,
      damage: vetDamage(e, udef.missileAttack ?? VLS.damage),
      aoe: udef.missileAoe ?? VLS.aoe,
      side: e.side,
      smokeTimer: 0,
      age: 0.15 * i,
      navalMissile: true,
      battleshipMissile: true,
      homingTargetId: isAirTarget(target) ? target.id : null,
      seeker: 'radar',
      attackerId: e.id,
    }),
  );
}

/** Searches for a target for a Battleship's missiles, which reach farther than its guns, and fires at it. */
export function bsVlsTick(e: HeavyUnit, udef: Readonly<UnitDef>, dt: number): void {
  if (e.armament.bsSalvoCooldown > 0 || e.armament.bsMissileAmmo === 0) return;
  e.armament.bsVlsScan -= dt;
  if (e.armament.bsVlsScan > 0) return;
  const target = findVlsTarget(e, (udef.missileRange ?? 0) * TILE);
  const next = target ? VLS_LOOK : VLS_MISS;
  e.armament.bsVlsScan = next.every + random() * next.jitter;
  if (target) bsVlsSalvo(e, udef, target);
}

/**
 * The ship's own target if the missiles can hit it, else the nearest one. Targets that the ship's owner can't see don't
 * count, however near they are.
 */
function findVlsTarget(e: Unit, reachPx: number): Entity | null {
  const reachSq = reachPx * reachPx;
  const own = getById(e.targetId);
  if (own && isVlsTarget(e, own, distSq(e, own), reachSq)) return own;
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  const around = combatQuery(e.x, e.y, reachPx);
  for (let i = 0; i < around.length; i++) {
    const dSq = distSq(e, around[i]);
    if (dSq >= nearestSq || !isVlsTarget(e, around[i], dSq, reachSq)) continue;
    nearest = around[i];
    nearestSq = dSq;
  }
  return nearest;
}

function isVlsTarget(e: Unit, target: Entity, dSq: number, reachSq: number): boolean {
  return dSq <= reachSq && canAttack(e, target, dSq) && tlAutoSees(e.side, target);
}
