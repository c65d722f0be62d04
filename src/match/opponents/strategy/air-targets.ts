import { isFinished } from '../../world/building-states';
import { BDEF } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { frame } from '../../world/state';
import { isInRuins } from '../defeat';
import { aiCanTarget, aiKnownEnemyBuildings } from '../knowledge/sight';
import { aiTargetHpFrac, aiTargetScore } from '../military/target-choice';
import type { Turn } from '../turn';
import { aiShootsAir } from './carpet-bombers/doctrine';

/* Which targets carrier aircraft and heavy bombers can attack, and how much each target is worth. */

/** The finished enemy buildings that the side knows. Those of beaten rivals are included: their guns still fire. */
export function knownBuildings(t: Turn): Building[] {
  return aiKnownEnemyBuildings(t, []).filter(isFinished);
}

/** The enemy units in sight that can't fly. */
export function groundEnemies(t: Turn): Unit[] {
  return frame.frameAlive.filter((unit) => unit.def.moveType !== 'air' && aiCanTarget(t, unit));
}

export function isAntiAir(enemy: Entity): boolean {
  return aiShootsAir(enemy.isBuilding ? BDEF[enemy.type] : enemy.def);
}

/** Whether a target may be struck: peace allows it, and the owner isn't beaten yet. */
export function mayStrike({ side }: Turn, target: Readonly<Point & { side?: SideKey }>): boolean {
  if (target.side && isInRuins(target.side)) return false;
  return !peaceStrikeRefusal(side, target.x, target.y);
}

/** Used as the owner's number of buildings. It is so high that only a badly damaged Command Center counts double. */
const MANY_BUILDINGS = 99;
/** A unit is worth one point for this much oil of its price, so that a tank equals a derrick. */
const OIL_PER_POINT = 40;
const USUAL_COST = 100;

export function scoreOf(building: Building): number {
  return aiTargetScore(building.type, aiTargetHpFrac(building), MANY_BUILDINGS);
}

export function worthOf(target: Entity): number {
  return target.isBuilding ? scoreOf(target) : (target.def.cost || USUAL_COST) / OIL_PER_POINT;
}
