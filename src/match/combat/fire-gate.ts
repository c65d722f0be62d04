import { rapierPickWeapon } from '../air/air-to-air';
import { airRunFireOk } from '../air/attack-passes';
import { spawnEffect } from '../effects/pool';
import { dropRoute, routeEnded } from '../movement/route';
import { stealthBlocks } from '../vision/stealth';
import type { Aircraft, Entity, Submarine, Unit } from '../world/entity';
import { bearing, distSq, pointAlong } from '../world/geometry';
import { hooks } from '../world/hooks';
import { peaceActive, peaceBlockedAt } from '../world/peace';
import type { Point } from '../world/records/geometry';
import { frame } from '../world/state';
import type { UnitDef } from '../world/units';
import { getAttackRange, isBehindBank } from './attack-rules';
import { treatWounded } from './healers';
import { getAttackRate, reloadStart } from './reload';
import { aimOf, loseCharge, minRangeSq, reachSqTo } from './targeting';
import { unitFireAt } from './unit-fire';
import { aimAt, scatter } from './weapons/aim';
import { dropBombs } from './weapons/drops';
import { armRocketSalvo, launchFromBoat, launchScud } from './weapons/launchers';
import { launchMissile } from './weapons/missiles';
import { fireArtillery, fireMortar, throwGrenade } from './weapons/shells';

/** Units that turn at least this fast, in rad/s, are on foot: they may face their target while they walk on. */
const NIMBLE = 10;

/** A loaded unit fires at its target, or at the ground that it was told to fire at, or treats the wounded. */
export function fireWhenLoaded(unit: Unit, def: Readonly<UnitDef>, attack: number, dt: number): void {
  if (unit.state === 'attackground') dropForbiddenPoint(unit);
  // With legs queued, one shot at the place is enough, and it comes before shots at enemies.
  if (unit.order.waypoints && !unit.order.hasShelled && fireAtGround(unit, def, attack)) return;
  const target = aimOf(unit, def, dt);
  if (target && mayFire(unit, def, target)) {
    fireAt(unit, def, target, attack, dt);
  } else if (unit.prismCharging) {
    loseCharge(unit);
  }
  if (!target) fireAtGround(unit, def, attack);
  if (def.healer) treatWounded(unit, def);
}

/** Whether a loaded unit may fire now. If not, it stays loaded and fires as soon as it may. */
function mayFire(unit: Unit, def: Readonly<UnitDef>, target: Entity): boolean {
  if (peaceActive()) return false;
  const dSq = distSq(unit, target);
  if (reachSqTo(unit, target) > getAttackRange(unit) ** 2 || dSq < minRangeSq(def) || stealthBlocks(target, dSq))
    return false;
  if (isBehindBank(unit, target)) return false;
  if (def.fixedWing && !airRunFireOk(unit, def, target.x, target.y)) return false;
  return !def.a2a || rapierPickWeapon(unit as Aircraft, def, dSq) !== null;
}

function fireAt(unit: Unit, def: Readonly<UnitDef>, target: Entity, attack: number, dt: number): void {
  if (unit.state === 'attacking' && target.id === unit.targetId && !def.fixedWing) dropRoute(unit);
  const heading = unit.facingAngle;
  unitFireAt(unit, def, target, attack, getAttackRange(unit), dt, frame.frameAirfields);
  // Firing turns the unit toward its target, which would throw a slowly turning hull off its course.
  if (def.turnRate < NIMBLE && !routeEnded(unit)) unit.facingAngle = heading;
}

// ---------------------------------------------------------------- at the ground

/**
 * Ends an order to fire at a place that peace time closes to the unit's side. Most such orders are refused when they
 * are given.
 */
function dropForbiddenPoint(unit: Unit): void {
  const {
    order: { attackGroundX: x, attackGroundY: y },
  } = unit;
  if (x !== null && y !== null && peaceBlockedAt(unit.side, x, y)) dropPoint(unit);
}

function dropPoint(unit: Unit): void {
  unit.order.attackGroundX = null;
  unit.order.attackGroundY = null;
  unit.state = 'idle';
}

/**
 * Lets a unit with queued legs leave the place that it fires at. A bomber drops all its bombs first; the others could
 * fire for ever, so one shot is enough.
 */
export function leaveForNextLeg(unit: Unit, def: Readonly<UnitDef>): void {
  if (unit.state !== 'attackground' || !unit.order.waypoints) return;
  if (def.maxAmmo ? unit.ammo : !unit.order.hasShelled) return;
  dropPoint(unit);
  dropRoute(unit);
  unit.targetId = null;
}

type Condition = (unit: Unit, def: Readonly<UnitDef>, at: Readonly<Point>) => boolean;

/** A weapon that can be fired at a place. */
interface GroundWeapon {
  isOn: (def: Readonly<UnitDef>) => boolean;
  isReady?: Condition;
  /** The weapon can't hit a point inside the unit's minimum range. */
  hasMinRange?: boolean;
  /** `fire` starts the reload itself. */
  reloads?: boolean;
  fire: (unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>) => void;
}

/** A unit uses the first of these weapons that it has. */
const GROUND_WEAPONS: readonly GroundWeapon[] = [
  {
    isOn: (def) => def.scudMissile === true,
    isReady: (unit) => unit.scudLoaded,
    reloads: true,
    fire: launchScud,
  },
  {
    isOn: (def) => def.rocketSalvo === true,
    isReady: (unit) => unit.salvoLeft <= 0,
    hasMinRange: true,
    reloads: true,
    fire: armRocketSalvo,
  },
  {
    isOn: (def) => def.subDive === true,
    isReady: (boat) => boat.subSurfaced && !boat.subDivePhase,
    reloads: true,
    fire: (boat, at, _damage, def) => launchFromBoat(boat as Submarine, at, null, def),
  },
  { isOn: (def) => def.spiderMissile === true, fire: strewMissiles },
  { isOn: (def) => def.artShell === true, fire: shellAround },
  { isOn: (def) => def.mortarShell === true, hasMinRange: true, fire: fireMortar },
  { isOn: (def) => def.grenadeThrow === true, hasMinRange: true, fire: throwGrenade },
  {
    isOn: (def) => def.bombDrop === true && def.fixedWing === true && !def.carpetBomb,
    isReady: (jet, def, at) => (jet.ammo ?? 0) > 0 && airRunFireOk(jet, def, at.x, at.y),
    fire: bombPoint,
  },
];

const point = { x: 0, y: 0 };

/** Fires at the place that the unit was told to fire at; false if it can't do so now. */
function fireAtGround(unit: Unit, def: Readonly<UnitDef>, attack: number): boolean {
  const { order } = unit;
  if (unit.state !== 'attackground' || order.attackGroundX === null || order.attackGroundY === null) return false;
  if (def.deployable && !unit.deployed) return false;
  point.x = order.attackGroundX;
  point.y = order.attackGroundY;
  const weapon = groundWeaponOf(def);
  const dSq = distSq(unit, point);
  if (!weapon || dSq > getAttackRange(unit) ** 2 || (weapon.hasMinRange && dSq < minRangeSq(def))) return false;
  if (weapon.isReady && !weapon.isReady(unit, def, point)) return false;
  if (!weapon.reloads) reloadStart(unit, 'attackTimer', 1 / getAttackRate(unit));
  weapon.fire(unit, point, attack, def);
  // A boat without missiles fires nothing. A unit that has fired isn't loaded any more.
  if (unit.attackTimer <= 0) return false;
  order.hasShelled = true;
  return true;
}

function groundWeaponOf(def: Readonly<UnitDef>): GroundWeapon | null {
  for (let i = 0; i < GROUND_WEAPONS.length; i++) if (GROUND_WEAPONS[i].isOn(def)) return GROUND_WEAPONS[i];
  return null;
}

const SPIDER_MISSILE = { speed: 250, maxSpeed: 600, aoe: 60, tubeAcross: 4 };

/** Fires two missiles at places around the point. The hull doesn't turn, since the turret aims by itself. */
function strewMissiles(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  spawnEffect('muzzle', unit.x, unit.y, at.x, at.y);
  const aim = bearing(unit, at);
  for (let hand = -1; hand <= 1; hand += 2) {
    const tube = pointAlong(unit, aim + (hand * Math.PI) / 2, SPIDER_MISSILE.tubeAcross);
    const goal = scatter(at, 15, 20);
    launchMissile(unit, tube, goal, bearing(tube, goal), SPIDER_MISSILE.speed, {
      damage,
      aoe: def.aoeRadius ?? SPIDER_MISSILE.aoe,
      speed: SPIDER_MISSILE.speed,
      maxSpeed: SPIDER_MISSILE.maxSpeed,
      spiderBlack: true,
      attackerId: unit.id,
    });
  }
  hooks.playShot?.(unit.x, unit.y, unit.type);
}

function shellAround(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  fireArtillery(unit, scatter(at, 20, 30), damage, def);
  // The gun stays aimed at the point, not at where the last shell went.
  aimAt(unit, at);
}

function bombPoint(jet: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  jet.ammo = jet.ammo! - 1;
  dropBombs(jet, at, damage, def);
}
