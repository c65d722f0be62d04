import { airReturnField } from '../air/service';
import { issueMove } from '../orders/moves';
import type { Building, Entity, Unit } from '../world/entity';
import type { UnitDef } from '../world/units';
import { chargePrism, fireDeathray, strikeLightning } from './beams';
import { getAttackRate, reloadStart } from './reload';
import { fireBastion } from './rifles';
import { fireBarrage } from './staggered-rounds';
import { dropBombs, dropTorpedo, fireTorpedo, torpedoDropPoint } from './weapons/drops';
import { bite, fireGun, fireSniper } from './weapons/guns';
import { deployForBattle, fireRocketSalvo, fireScud, fireSurfacedBoat } from './weapons/launchers';
import { fireFighterMissile, fireRapier, fireRockets, fireSpiderMissiles } from './weapons/missiles';
import {
  fireArtillery,
  fireBattleship,
  fireDreadnought,
  fireMegaTank,
  fireMortar,
  fireTank,
  throwGrenade,
} from './weapons/shells';

/** One shot of a weapon. `reachPx` is how far the unit can fire, `dt` the length of the step in seconds. */
type Weapon = {
  fire(unit: Unit, target: Entity, damage: number, def: Readonly<UnitDef>, dt: number, reachPx: number): void;
}['fire'];

/**
 * Fires at a target that the combat step has already checked. If the unit can't fire after all, it loses no ammunition
 * and doesn't have to reload.
 */
export function unitFireAt(
  e: Unit,
  udef: Readonly<UnitDef>,
  target: Entity,
  unitAttack: number,
  atkRange: number,
  dt: number,
  airfields: readonly Building[],
): void {
  if (udef.deployable && !e.deployed) {
    deployForBattle(e, target);
    return;
  }
  const launcher = launcherOf(e, udef);
  if (launcher) {
    launcher(e, target, unitAttack, udef, dt, atkRange);
    return;
  }
  if (isEmpty(e, udef)) {
    flyBackForRounds(e, udef, airfields);
    return;
  }
  if (udef.torpedoDrop && !torpedoDropPoint(e, target)) return;

  reloadStart(e, 'attackTimer', 1 / getAttackRate(e));
  if (udef.maxAmmo) e.ammo = e.ammo! - 1;
  weaponOf(udef)(e, target, unitAttack, udef, dt, atkRange);
  if (e.state === 'idle') e.state = 'attacking';
  if (isEmpty(e, udef)) flyBackForRounds(e, udef, airfields);
}

/** Launchers start their reload themselves, once they have really fired. */
function launcherOf(unit: Unit, def: Readonly<UnitDef>): Weapon | null {
  if (def.scudMissile) return fireScud;
  if (def.rocketSalvo) return fireRocketSalvo;
  return def.subDive && unit.subSurfaced && !unit.subDivePhase ? fireSurfacedBoat : null;
}

/**
 * Each weapon with its flag in the table of units. A type's main weapon is the first one here whose flag is set for
 * that type.
 */
const WEAPONS: readonly (readonly [flag: keyof UnitDef, fire: Weapon])[] = [
  ['torpedoDrop', dropTorpedo],
  ['bombDrop', dropBombs],
  ['prismBeam', chargePrism],
  ['teslaCoil', strikeLightning],
  ['grenadeThrow', throwGrenade],
  ['mortarShell', fireMortar],
  ['battleshipCannons', fireBattleship],
  ['dreadnought', fireDreadnought],
  ['infantryRocket', fireRockets],
  ['megaTank', fireMegaTank],
  // The Spider also has the flag `artShell`, for a second gun that fires by its own timer.
  ['spiderMissile', fireSpiderMissiles],
  ['artShell', fireArtillery],
  ['a2a', fireRapier],
  ['fighterMissile', fireFighterMissile],
  ['subDive', fireTorpedo],
  ['deathrayBeam', fireDeathray],
  ['destroyerBarrage', fireBarrage],
  ['dualGatling', fireBastion],
  ['robotDog', bite],
  ['sniperRifle', fireSniper],
  ['tankGun', fireTank],
];

function weaponOf(def: Readonly<UnitDef>): Weapon {
  for (let i = 0; i < WEAPONS.length; i++) {
    const [flag, fire] = WEAPONS[i];
    if (def[flag]) return fire;
  }
  return fireGun;
}

function isEmpty(unit: Unit, def: Readonly<UnitDef>): boolean {
  return Boolean(def.maxAmmo) && (unit.ammo ?? 0) <= 0;
}

/** Sends a rotorcraft without ammunition to an Airfield; jets are called home by their base. */
function flyBackForRounds(unit: Unit, def: Readonly<UnitDef>, airfields: readonly Building[]): void {
  if (def.fixedWing || unit.returningToBase) return;
  const airfield = airReturnField(unit, airfields);
  if (!airfield) return;
  issueMove(unit, airfield.x, airfield.y);
  unit.returningToBase = true;
}
