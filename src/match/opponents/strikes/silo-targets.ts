import { isMissileProofSub } from '../../movement/submarines';
import { fireMissiles } from '../../strikes/silo';
import { BDEF } from '../../world/buildings';
import { type Building, type Entity, getLivingUnit, type Unit } from '../../world/entity';
import { type SideKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import type { DefendTarget } from '../calm/home-fire';
import { isInMatch } from '../defeat';
import { aiCanTarget, aiMayGuess } from '../knowledge/sight';
import type { Turn } from '../turn';

/** An enemy missile shield that has interceptors. Targets that it covers are worth less. */
export interface Cover extends Point {
  /** In pixels. */
  r: number;
  ammo: number;
}

/** What all silos of a side need to know in one pass. */
export interface SiloPass {
  t: Turn;
  /**
   * Silos that could fire now: those with a nuclear warhead, those with a Splitter, and the others. Of the others,
   * those with a long range come first.
   */
  nuclear: readonly Building[];
  splitters: readonly Building[];
  conventional: readonly Building[];
  /** The buildings and units that the side may aim at, and the missile shields that may protect them. */
  buildings: readonly Building[];
  units: readonly Unit[];
  shields: readonly Cover[];
}

// ---------------------------------------------------------------- prey

/** Whether a missile can hurt a unit at all. */
export function isMissilePrey(unit: Unit): boolean {
  return unit.def.moveType !== 'air' && !isMissileProofSub(unit);
}

/** Whether an entity counts as part of an enemy group: a unit that a missile can hurt and that the side may aim at. */
export function isPackMember(t: Turn, entity: Entity): entity is Unit {
  if (entity.dead || entity.isBuilding || areAllies(t.side, entity.side)) return false;
  return isMissilePrey(entity) && aiCanTarget(t, entity);
}

/** Whether the side may fire blindly at a rival's start position; never if the rival has no building left. */
export function mayGuess(t: Turn, rival: SideKey): boolean {
  if (rival === 'neutral' || !isInMatch(rival)) return false;
  return frame.frameSideBuildings[rival].length > 0 && aiMayGuess(t, rival);
}

/** The living intruders near the base, with their current positions. */
export function liveIntruders({ calm }: Turn): DefendTarget[] {
  const alive: DefendTarget[] = [];
  for (const { id, side, v } of calm.calmIntruders) {
    const unit = getLivingUnit(id);
    if (unit) alive.push({ id, side, x: unit.x, y: unit.y, v });
  }
  return alive;
}

// ---------------------------------------------------------------- cover

/** The nominal reach of a shield, whatever its level. */
const SHIELD_REACH = (BDEF.MISSILE_SHIELD.range ?? 0) * TILE;

/** The missile shields in a list that could launch an interceptor now. */
export function stockedShields(buildings: readonly Building[]): Cover[] {
  const shields: Cover[] = [];
  for (const { type, powered, constructing, ammo, x, y } of buildings) {
    if (type !== 'MISSILE_SHIELD' || !powered || constructing || !ammo) continue;
    shields.push({ x, y, r: SHIELD_REACH, ammo });
  }
  return shields;
}

/** How many shields cover a point. */
export function countCover(shields: readonly Cover[], x: number, y: number): number {
  let count = 0;
  for (const shield of shields) if ((shield.x - x) ** 2 + (shield.y - y) ** 2 <= shield.r * shield.r) count++;
  return count;
}

// ---------------------------------------------------------------- the order

/** Orders a silo to fire; returns false if it refused, for example in peace. */
export function orderSilo(silo: Building, x: number, y: number): boolean {
  return fireMissiles([silo], x, y) === null;
}
