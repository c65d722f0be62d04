import { dreadRing, dreadSlew, megaRearSlew, megaRing, type TurretNumber } from '../combat/mounts';
import type { Dreadnought } from '../world/entity';
import { type Entity, getById, type HeavyUnit, isDreadnought, isHeavyUnit, type Unit } from '../world/entity';
import { bearing, turnBetween } from '../world/geometry';
import type { Point } from '../world/records/geometry';
import type { UnitDef } from '../world/units';

/** Default turning speeds of a turret in rad/s: toward a target, and back to rest. */
const AIMING = 8;
const RESTING = 3;
/** A heavy turret turns back to rest at this share of its speed. */
const HEAVY_RESTING = 0.5;

/** Turns a unit's turrets toward their targets or back to rest, and reloads the missiles of heavy units. */
export function turnTurrets(unit: Unit, def: UnitDef, dt: number): void {
  if (!def.turreted) return;
  if (isDreadnought(unit)) {
    trainMount(unit, def, 1, dt);
    trainMount(unit, def, 2, dt);
    reloadTactical(unit, def, dt);
  } else {
    turnMainTurret(unit, def, dt);
    if (!def.megaTank || !isHeavyUnit(unit)) return;
    turnRearTurret(unit, def, dt);
  }
  reloadAntiAir(unit, def, dt);
}

function living(id: number | null): Entity | null {
  const entity = id === null ? null : getById(id);
  return entity && !entity.dead ? entity : null;
}

/** The unit was told to fire at the ground. */
function hasGroundTarget(unit: Unit): boolean {
  return unit.state === 'attackground' && unit.order.attackGroundX !== null && unit.order.attackGroundY !== null;
}

function groundBearing(mount: Point, unit: Unit): number {
  return Math.atan2(unit.order.attackGroundY! - mount.y, unit.order.attackGroundX! - mount.x);
}

function turnMainTurret(unit: Unit, def: UnitDef, dt: number): void {
  const target = living(unit.targetId);
  let wanted = unit.facingAngle;
  if (target) wanted = bearing(unit, target);
  else if (unit.targetId === null && hasGroundTarget(unit)) {
    wanted = groundBearing(unit, unit);
  }
  // Most turrets already point where they should.
  if (wanted === unit.turretAngle) return;
  const rate = unit.targetId === null ? restingRate(def) : (def.turretSpeed ?? AIMING);
  const error = turnBetween(unit.turretAngle, wanted);
  unit.turretAngle += Math.max(-rate * dt, Math.min(rate * dt, error));
}

function restingRate(def: UnitDef): number {
  return def.turretSpeed ? def.turretSpeed * HEAVY_RESTING : RESTING;
}

/** Turns the Mega Tank's rear turret toward its own target or, if it has none, toward the main turret's. */
function turnRearTurret(unit: HeavyUnit, def: UnitDef, dt: number): void {
  const own = living(unit.armament.targetId2);
  if (!own) unit.armament.targetId2 = null;
  const target = own ?? living(unit.targetId);
  let wanted = unit.facingAngle + Math.PI;
  if (target) wanted = bearing(megaRing(unit, 2), target);
  const isAiming = unit.targetId !== null || unit.armament.targetId2 !== null;
  const rate = isAiming ? (def.turretSpeed ?? AIMING) : restingRate(def);
  unit.armament.turretAngle2 = megaRearSlew(unit.armament.turretAngle2, wanted, unit.facingAngle, rate * dt);
}

/** Turns a main turret of a Dreadnought: 1 is the front one, 2 the rear one. */
function trainMount(unit: Dreadnought, def: UnitDef, mount: TurretNumber, dt: number): void {
  const target = living(unit.guns[mount - 1].wantedId) ?? living(unit.targetId);
  let wanted = mount === 1 ? unit.facingAngle : unit.facingAngle + Math.PI;
  let rate = def.turretSpeed ?? 0.9;
  if (target) wanted = bearing(dreadRing(unit, mount), target);
  else if (hasGroundTarget(unit)) {
    wanted = groundBearing(dreadRing(unit, mount), unit);
  } else rate *= HEAVY_RESTING;
  if (mount === 1) unit.turretAngle = dreadSlew(1, unit.turretAngle, wanted, unit.facingAngle, rate * dt);
  else unit.armament.turretAngle2 = dreadSlew(2, unit.armament.turretAngle2, wanted, unit.facingAngle, rate * dt);
}

function reloadAntiAir(unit: HeavyUnit, def: UnitDef, dt: number): void {
  if (unit.armament.samCooldown > 0) unit.armament.samCooldown -= dt;
  if (unit.armament.samAmmo >= (def.samAmmo ?? 0)) return;
  unit.armament.samReloadTimer += dt;
  if (unit.armament.samReloadTimer < (def.samReloadTime ?? 0)) return;
  unit.armament.samReloadTimer = 0;
  unit.armament.samAmmo++;
}

function reloadTactical(unit: HeavyUnit, def: UnitDef, dt: number): void {
  if (!def.tactical || unit.armament.dtAmmo >= def.tactical.max) return;
  unit.armament.dtReload += dt;
  if (unit.armament.dtReload < def.tactical.reload) return;
  unit.armament.dtReload = 0;
  unit.armament.dtAmmo++;
}
