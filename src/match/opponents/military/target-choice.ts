import type { BuildingType } from '../../world/buildings';
import type { Building, Entity } from '../../world/entity';
import { pending } from '../../world/pending';
import type { TargetTry } from '../../world/records/opponents';

/** What a building is worth to a wave. `enemyProduction` undefined means not counted, which is not the same as none. */
export function _aiTargetScore(
  type: BuildingType,
  hpFrac: number,
  enemyBuildings: number,
  enemyProduction?: number,
): number {
  return pending('_aiTargetScore', 1);
}

/** Whether destroying the building would finish its owner. */
export function _aiTargetIsFinisher(
  type: BuildingType,
  hpFrac: number,
  enemyBuildings: number,
  enemyProduction?: number,
): boolean {
  return pending('_aiTargetIsFinisher', false);
}

/** The share of its health that an entity has left, counting one under construction as whole. */
export function _aiTargetHpFrac(e: Entity): number {
  return pending('_aiTargetHpFrac', 1);
}

/** A building's worth after its distance. */
export function _aiTargetPriority(score: number, distTiles: number): number {
  return pending('_aiTargetPriority', score);
}

/** Lowers the worth of a building that rests after fruitless tries. */
export function _aiTargetFatigue(tries: ReadonlyMap<number, TargetTry>, id: number, now: number): number {
  return pending('_aiTargetFatigue', 1);
}

/** Notes a prong sent at a building; true exactly when this try puts it to rest. */
export function _aiTargetTryNote(tries: Map<number, TargetTry>, id: number, now: number, hpFrac: number): boolean {
  return pending('_aiTargetTryNote', false);
}

/** Forgets tries that lie long back. */
export function _aiTargetTryPrune(tries: Map<number, TargetTry>, now: number): void {
  pending('_aiTargetTryPrune');
}

/** Picks targets that lie apart, from a list sorted best first. */
export function _aiPickProngs<T extends { e: Building }>(
  sorted: readonly T[],
  maxProngs: number,
  spreadPx: number,
): T[] {
  return pending('_aiPickProngs', sorted.slice(0, 1));
}
