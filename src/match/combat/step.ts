import { WRECK_LINGER } from '../destruction/vehicles';
import type { Entity, HeavyUnit, Unit } from '../world/entity';
import { fallen, isHeavyUnit } from '../world/entity';
import { clock, field } from '../world/state';
import { FOOT_SOLDIERS } from '../world/type-sets';
import type { UnitDef } from '../world/units';
import { attackGroundApproach } from './approach';
import { getAttackDamage, getAttackRange } from './attack-rules';
import { fireBuilding } from './building-fire';
import { fireWhenLoaded, leaveForNextLeg } from './fire-gate';
import { reloadMainGun, reloadTick } from './reload';
import { fireSecondMounts } from './second-mounts';
import { drainUnitRounds } from './staggered-rounds';
import { lookAroundIdle, seekFight } from './targeting';
import { checkTeamVictory } from './victory';

/** Defaults for a Battleship's missile cells: how many, and the seconds to load one. */
const CELLS = 6;
const CELL_RELOAD = 12;

/**
 * Seconds for which dead buildings, dead soldiers and other dead units stay on the field. The drawing uses the same
 * times.
 */
const BUILDING_LINGER = 2;
export const BODY_LINGER = 4;
const UNIT_LINGER = 1;

/** Everything that shoots, heals or blows up in one simulated step of `dt` seconds. */
export function updateCombat(dt: number): void {
  checkTeamVictory();
  if (clock.gameOver) return;
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    // Soldiers in a bunker fire in the bunker's turn; other units that are inside something do nothing.
    if (entity.dead || entity.state === 'garrisoned' || entity.state === 'docked') continue;
    reloadMainGun(entity, dt);
    if (entity.isBuilding) fireBuilding(entity, dt);
    else if (entity.knockdown <= 0) fight(entity, dt);
  }
  purgeDead(dt);
}

/** A unit's turn: find a fight, get within reach, fire. */
function fight(unit: Unit, dt: number): void {
  const { def } = unit;
  if (unit.roundQueue) drainUnitRounds(unit);
  if (def.battleshipCannons && isHeavyUnit(unit)) loadCells(unit, def, dt);

  const attack = getAttackDamage(unit, def.attack);
  seekFight(unit, def, dt);
  if (unit.state === 'attackground' && unit.order.attackGroundX !== null && unit.targetId === null) {
    attackGroundApproach(unit, def, getAttackRange(unit));
  }
  lookAroundIdle(unit, def, dt);
  if (unit.attackTimer <= 0) fireWhenLoaded(unit, def, attack, dt);
  leaveForNextLeg(unit, def);
  if (!unit.dead && isHeavyUnit(unit)) fireSecondMounts(unit, def, attack, getAttackRange(unit), dt);
}

/** Counts down the pause between salvos, and reloads the empty cells one after the other. */
function loadCells(ship: HeavyUnit, def: Readonly<UnitDef>, dt: number): void {
  reloadTick(ship.armament, 'bsSalvoCooldown', dt);
  if (ship.armament.bsMissileAmmo === undefined || ship.armament.bsMissileAmmo >= (def.missileMaxAmmo ?? CELLS)) return;
  ship.armament.bsMissileReload += dt;
  if (ship.armament.bsMissileReload < (def.missileReloadTime ?? CELL_RELOAD)) return;
  ship.armament.bsMissileReload = 0;
  ship.armament.bsMissileAmmo++;
}

// ---------------------------------------------------------------- the dead

/** Ages the dead and removes those whose time is over. The order of the remaining entities doesn't change. */
function purgeDead(dt: number): void {
  const { entities } = field;
  let kept = 0;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (entity.dead) {
      entity.deadTimer += dt;
      if (entity.deadTimer > lingerSeconds(entity)) {
        entity.purge = true;
        field.entityMap.delete(entity.id);
        continue;
      }
    }
    if (kept !== i) entities[kept] = entity;
    kept++;
  }
  if (kept < entities.length) entities.length = kept;
}

/** How long a dead entity stays on the field. */
export function lingerSeconds(entity: Entity): number {
  if (entity.isBuilding) return BUILDING_LINGER;
  if (FOOT_SOLDIERS.has(entity.type)) return BODY_LINGER;
  const { wreckState, crashLinger, sinkLinger } = fallen(entity).death;
  return (wreckState ? WRECK_LINGER : UNIT_LINGER) + crashLinger + sinkLinger;
}
