import { spawnEffect } from '../../effects/pool';
import { setUp } from '../../movement/deploying';
import { HIMARS_SALVO_COUNT } from '../../movement/himars';
import type { Entity, Submarine, Unit } from '../../world/entity';
import { bearing } from '../../world/geometry';
import { recordShot } from '../../world/guest-notes';
import { hooks } from '../../world/hooks';
import type { Point } from '../../world/records/geometry';
import { isAISlot } from '../../world/seats';
import type { UnitDef } from '../../world/units';
import { vetDamage, zeusCanTarget } from '../attack-rules';
import { getAttackRate, reloadStart } from '../reload';
import { scudIgnite, zeusArmSalvo } from '../strike-salvos';
import { launchMissile } from './missiles';

/*
 * Launchers need more than a reload: SCUD and HIMARS have to deploy, and submarines have to surface to use their silos.
 * The functions with a parameter `at` are also used for orders to fire at the ground.
 */

const SCUD = { speed: 280, aoe: 90 };
const BOAT_MISSILE = { speed: 280, aoe: 60 };

/** Seconds until a Zeus may arm its next salvo; its silos reload on clocks of their own. */
const ZEUS_REARM = 2;

// ---------------------------------------------------------------- on wheels

export function fireScud(unit: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  if (unit.scudLoaded) launchScud(unit, target, damage, def);
}

export function fireRocketSalvo(unit: Unit, target: Entity): void {
  if (unit.salvoLeft <= 0) armRocketSalvo(unit, target);
}

/**
 * A computer's unit deploys when it stands still with a target in range. A player's unit deploys only when it is
 * ordered to.
 */
export function deployForBattle(unit: Unit, target: Entity): void {
  if (unit.deployPhase || unit.state === 'moving' || !isAISlot(unit.side)) return;
  setUp(unit);
  unit.facingAngle = bearing(unit, target);
}

/** Volume of a SCUD launch. */
export const SCUD_LAUNCH_VOL = 0.5;

/** Fires the missile of a deployed SCUD at a place. */
export function launchScud(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  const angle = bearing(unit, at);
  unit.facingAngle = angle;
  reloadStart(unit, 'attackTimer', 1 / getAttackRate(unit));
  unit.scudLoaded = false;
  launchMissile(unit, scudIgnite(unit, unit.attackTimer), at, angle, SCUD.speed, {
    damage,
    aoe: def.aoeRadius ?? SCUD.aoe,
    scudMissile: true,
    attackerId: unit.id,
  });
  hooks.playMissileLaunch?.(unit.x, unit.y, SCUD_LAUNCH_VOL);
  recordShot(unit, 'SCUD');
}

/** Starts a salvo. The rockets leave one by one and come down around `at`, even if the target has moved away. */
export function armRocketSalvo(unit: Unit, at: Readonly<Point>): void {
  unit.salvoX = at.x;
  unit.salvoY = at.y;
  unit.salvoLeft = HIMARS_SALVO_COUNT;
  unit.salvoTimer = 0;
  unit.facingAngle = bearing(unit, at);
  reloadStart(unit, 'attackTimer', 1 / getAttackRate(unit));
}

// ---------------------------------------------------------------- under water

export function fireSurfacedBoat(unit: Submarine, target: Entity, _damage: number, def: Readonly<UnitDef>): void {
  if (def.zeusSub) {
    if (zeusCanTarget(target) && !holdsFire(unit, target)) launchFromBoat(unit, target, target.id, def);
  } else if (target.isBuilding || target.moveType !== 'sea') {
    launchFromBoat(unit, target, target.id, def);
  }
}

/** Whether the boat holds its fire against this target. It always fires at a target that its player chose. */
function holdsFire(unit: Submarine, target: Entity): boolean {
  return unit.submarine.weaponsHold && !(unit.order.playerOrder && unit.order.orderedTargetId === target.id);
}

/** Fires the missiles of a surfaced boat at a place, if it has any loaded. */
export function launchFromBoat(
  unit: Submarine,
  at: Readonly<Point>,
  contactId: number | null,
  def: Readonly<UnitDef>,
): void {
  if (def.zeusSub) armZeus(unit, at, contactId, def);
  else if (unit.submarine.subMissileLoaded) launchBoatMissile(unit, at, def);
}

function armZeus(unit: Submarine, at: Readonly<Point>, contactId: number | null, def: Readonly<UnitDef>): void {
  if (unit.submarine.zeusLoaded === 0 || unit.submarine.zeusSalvoLeft > 0) return;
  unit.facingAngle = bearing(unit, at);
  zeusArmSalvo(unit, def, at.x, at.y, contactId);
  reloadStart(unit, 'attackTimer', ZEUS_REARM);
  unit.submarine.subMissileLoaded = true;
}

function launchBoatMissile(unit: Submarine, at: Readonly<Point>, def: Readonly<UnitDef>): void {
  const angle = bearing(unit, at);
  unit.facingAngle = angle;
  launchMissile(unit, unit, at, angle, BOAT_MISSILE.speed, {
    damage: vetDamage(unit, def.surfaceAttack),
    aoe: def.surfaceAoe ?? BOAT_MISSILE.aoe,
    subMissile: true,
    attackerId: unit.id,
  });
  spawnEffect('muzzle', unit.x, unit.y);
  hooks.playMissileLaunch?.(unit.x, unit.y);
  hooks.recordLaunch?.('L_MSL', unit.x, unit.y);
  // `getAttackRate` isn't used here, because the research that speeds up guns doesn't apply to this missile.
  reloadStart(unit, 'attackTimer', 1 / def.surfaceAttackRate!);
  unit.submarine.subMissileLoaded = false;
}
