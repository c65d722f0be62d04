import { spawnEffect } from '../../effects/pool';
import { spawnGrenade, spawnShell } from '../../strikes/shells';
import type { Dreadnought } from '../../world/entity';
import { type Entity, type HeavyUnit, isAirTarget, type Unit } from '../../world/entity';
import { bearing, distBetween, pointAlong } from '../../world/geometry';
import { hooks } from '../../world/hooks';
import type { Point } from '../../world/records/geometry';
import type { Shell } from '../../world/records/strikes';
import type { UnitDef } from '../../world/units';
import { dreadPickTarget, dreadTryFire } from '../dreadnought';
import { artilleryMuzzle, megaMuzzles, megaRing, type TurretNumber, tankMuzzle, turretAim } from '../mounts';
import { bsVlsSalvo } from '../strike-salvos';
import { aimAt, astray } from './aim';

// ---------------------------------------------------------------- lobbed

/** Default blast radii, px. */
const GRENADE_AOE = 40;
const MORTAR_AOE = 50;

export function throwGrenade(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  aimAt(unit, at);
  spawnGrenade(unit.x, unit.y, at.x, at.y, unit.side, damage, def.aoeRadius ?? GRENADE_AOE, unit.id);
  hooks.playShot?.(unit.x, unit.y, unit.type);
}

export function fireMortar(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  aimAt(unit, at);
  lob(unit, unit, at, damage, def.aoeRadius ?? MORTAR_AOE);
}

export function fireArtillery(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  aimAt(unit, at);
  lob(unit, artilleryMuzzle(unit), at, damage, def.aoeRadius ?? 0);
  unit.recoil = 1;
}

function lob(unit: Unit, muzzle: Readonly<Point>, at: Readonly<Point>, damage: number, aoe: number): void {
  spawnEffect('muzzle', muzzle.x, muzzle.y, at.x, at.y);
  spawnShell(muzzle.x, muzzle.y, at.x, at.y, unit.side, damage, aoe, unit.id);
  hooks.playShot?.(unit.x, unit.y, unit.type);
}

// ---------------------------------------------------------------- fired flat

/** A gun's shell: px a second, the height of its arc as a share of the distance, and whether it is of heavy calibre. */
interface Gun {
  speed: number;
  arc: number;
  heavy: boolean;
}

const TANK_GUNS: Readonly<Record<NonNullable<UnitDef['tankGun']>, Gun>> = {
  light: { speed: 800, arc: 0.03, heavy: false },
  heavy: { speed: 700, arc: 0.03, heavy: true },
};
const MEGA_GUN: Gun = { speed: 650, arc: 0.04, heavy: true };
const BATTLESHIP_GUN: Gun = { speed: 650, arc: 0.05, heavy: true };

/** The shell hurts only what it strikes. */
export function fireTank(unit: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  unit.turretAngle = bearing(unit, target);
  const muzzle = tankMuzzle(unit);
  spawnEffect('muzzle', muzzle.x, muzzle.y, target.x, target.y);
  unit.recoil = 1;
  fireFlat(unit, muzzle, target, target, damage, 0, TANK_GUNS[def.tankGun!]);
  hooks.playShot?.(unit.x, unit.y, unit.type);
}

/** Fires the front turret. The rear turret has its own reload timer and its own target. */
export function fireMegaTank(unit: HeavyUnit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  unit.turretAngle = bearing(unit, target);
  unit.recoil = 1;
  fireMegaTurret(unit, 1, target, damage, def);
}

/** Fires both tubes of a turret that already points at its target. */
export function fireMegaTurret(
  unit: HeavyUnit,
  turret: TurretNumber,
  target: Entity,
  damage: number,
  def: Readonly<UnitDef>,
): void {
  for (const muzzle of megaMuzzles(unit, turret, turretAim(unit, turret))) {
    spawnEffect('muzzle', muzzle.x, muzzle.y, target.x, target.y);
    fireFlat(unit, muzzle, target, target, damage, def.aoeRadius ?? 0, MEGA_GUN);
  }
  // Guests tell by this position which turret has fired.
  const ring = megaRing(unit, turret);
  hooks.playShot?.(ring.x, ring.y, 'MEGA_TANK');
}

/**
 * In px: how far the flash is ahead of the ship's middle, how far each barrel is to the side, how far from the target
 * the shells may land, and their default blast radius.
 */
const DECK = { flash: 16, barrel: 6, scatter: 5, aoe: 30 };

/** A Battleship's cannons can't fire at aircraft, but its missiles can. */
export function fireBattleship(unit: HeavyUnit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  const angle = bearing(unit, target);
  unit.turretAngle = angle;
  if (!isAirTarget(target)) {
    const flash = pointAlong(unit, unit.facingAngle, DECK.flash);
    spawnEffect('muzzle', flash.x, flash.y, target.x, target.y);
    for (let hand = -1; hand <= 1; hand += 2) {
      const barrel = pointAlong(unit, angle + (hand * Math.PI) / 2, DECK.barrel);
      const at = astray(target, DECK.scatter);
      fireFlat(unit, barrel, at, target, damage, def.aoeRadius ?? DECK.aoe, BATTLESHIP_GUN);
    }
    hooks.playShot?.(unit.x, unit.y, unit.type);
  }
  bsVlsSalvo(unit, def, target);
}

function fireFlat(
  unit: Unit,
  muzzle: Readonly<Point>,
  at: Readonly<Point>,
  target: Entity,
  damage: number,
  aoe: number,
  gun: Gun,
): Shell {
  const shell = spawnShell(muzzle.x, muzzle.y, at.x, at.y, unit.side, damage, aoe, unit.id);
  const distance = distBetween(unit, target);
  shell.tankShell = true;
  if (gun.heavy) shell.heavyTankShell = true;
  shell.targetId = target.id;
  shell.travel = distance / gun.speed;
  shell.arcH = distance * gun.arc;
  return shell;
}

/** If the forward turret can't aim at any target, it tries again after this many seconds. */
const TURRET_RETRY = 0.1;

/** Fires the forward turret at the target, or at another one that it can aim at. */
export function fireDreadnought(
  unit: Dreadnought,
  target: Entity,
  damage: number,
  _def: Readonly<UnitDef>,
  _dt: number,
  reachPx: number,
): void {
  if (dreadTryFire(unit, 1, target, damage)) return;
  const other = unit.guns[0].wantedId === null ? dreadPickTarget(unit, 1, reachPx, unit.armament.targetId2) : null;
  if (!other || !dreadTryFire(unit, 1, other, damage)) unit.attackTimer = TURRET_RETRY;
}
