import { isFinished } from '../../world/building-states';
import { BDEF } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { frame } from '../../world/state';
import { isInMatch } from '../defeat';
import { aiCanTarget, aiEnemyBuildings } from '../knowledge/sight';
import { aiTargetHpFrac, aiTargetScore } from '../military/target-choice';
import type { Turn } from '../turn';
import { aiShootsAir } from './carpet-bombers/doctrine';

/* What carriers' wings and great bombers can strike, and what it is worth. */

export function knownBuildings(t: Turn): Building[] {
  return aiEnemyBuildings(t).filter(isFinished);
}

/** The enemy units in sight that can't fly. */
export function groundEnemies(t: Turn): Unit[] {
  return frame.frameAlive.filter((unit) => unit.def.moveType !== 'air' && aiCanTarget(t, unit));
}

export function isAntiAir(enemy: Entity): boolean {
  return aiShootsAir(enemy.isBuilding ? BDEF[enemy.type] : enemy.def);
}

/** A target's own side, where there is one, must still be in the match. */
export function mayStrike({ side }: Turn, target: Readonly<Point & { side?: SideKey }>): boolean {
  if (target.side && !isInMatch(target.side)) return false;
  return !peaceStrikeRefusal(side, target.x, target.y);
}

/** As if its owner had many buildings: only a Command Center near its end counts as a finishing blow. */
const MANY_BUILDINGS = 99;
/** Oil that counts for one point: a tank is worth a derrick. */
const OIL_PER_POINT = 40;
const USUAL_COST = 100;

export function scoreOf(building: Building): number {
  return aiTargetScore(building.type, aiTargetHpFrac(building), MANY_BUILDINGS);
}

export function worthOf(target: Entity): number {
  return target.isBuilding ? scoreOf(target) : (target.def.cost || USUAL_COST) / OIL_PER_POINT;
}
