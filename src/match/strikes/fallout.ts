import { doDamage } from '../combat/damage';
import { makeDeathContext } from '../destruction/cause';
import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import type { Entity } from '../world/entity';
import { combatQueryCopy } from '../world/grids';
import { peaceShields } from '../world/peace';
import { DEATH_KIND } from '../world/records/effects';
import type { RadiationCloud } from '../world/records/strikes';
import { field } from '../world/state';
import { areAllies } from '../world/teams';
import { proxyAttacker } from './blast';

/** Seconds between two doses of radiation. */
const DOSE_EVERY = 0.5;

/** Ages the radiation clouds by `dt` seconds and lets them harm the units inside. */
export function updateRadiationClouds(dt: number): void {
  const { radiationClouds } = field;
  for (let i = radiationClouds.length - 1; i >= 0; i--) {
    const cloud = radiationClouds[i];
    cloud.age += dt;
    if (cloud.age >= cloud.duration) {
      // The list stays in the order in which the clouds were made.
      radiationClouds.splice(i, 1);
      continue;
    }
    cloud.dotTimer += dt;
    if (cloud.dotTimer < DOSE_EVERY) continue;
    cloud.dotTimer -= DOSE_EVERY;
    irradiate(cloud);
  }
}

/**
 * Kills by fallout count for the launcher of the warhead. Kills by the cloud of a destroyed power plant count for
 * nobody.
 */
function irradiate(cloud: RadiationCloud): void {
  const { x, y, radius, side, damage } = cloud;
  const attacker = cloud.nuke ? proxyAttacker(cloud.attackerId, side) : null;
  const cause = makeDeathContext(DEATH_KIND.SPECIAL, attacker ? { attackerSide: side } : undefined);
  // A copy of the list, since a unit that dies in the cloud may set off a blast.
  for (const target of combatQueryCopy(x, y, radius)) {
    if (!breathes(target) || (target.x - x) ** 2 + (target.y - y) ** 2 > radius * radius) continue;
    if (peaceShields(side, target)) continue;
    const isFriend = attacker !== null && areAllies(side, target.side);
    doDamage(target, isFriend ? Math.round(damage / 2) : damage, attacker, cause);
    spawnEffect('spark', target.x + spread(4), target.y + spread(4));
  }
}

function breathes(target: Entity): boolean {
  return !target.dead && !target.isBuilding && target.moveType !== 'air';
}
