import { canAttack } from '../../combat/attack-rules';
import { isGivenUp } from '../../combat/targeting';
import { issueAttack } from '../../orders/attacks';
import { type Building, type Entity, getById, type Unit } from '../../world/entity';
import { combatFirstSeenInto } from '../../world/grids';
import { type SideKey, TILE } from '../../world/match-setup';
import { areAllies } from '../../world/teams';
import { aiCanTarget } from '../knowledge/sight';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiLandCanEngage, aiSeaCanEngage, type EngageMemo } from './reach';
import { firePower } from './unit-roles';
import { aiWaveEligible } from './wave-orders';

/** How far around its buildings a side defends itself, in pixels. */
const DEFENCE_RADIUS = 15 * TILE;
/** An enemy this far away, in pixels, counts only half for a defender. */
const DISTANCE_HALF = 12 * TILE;
/** No more defenders are sent at an enemy once their fire power is this many times its health. */
const OVERKILL = 1.5;

/** An enemy below this share of its health is this much more urgent. */
const WEAK_HP = 0.4;
const WEAK_BONUS = 20;
/** An enemy that attacks one of the side's buildings is this much more urgent. */
const SIEGE_BONUS = 30;

/** For each of the sorted enemies: the fire power already sent at it, and which units can get at it. */
const booked: number[] = [];
const memos: EngageMemo[] = [];

/** Focuses the defenders' fire on the enemies at home. Runs every 0.5 s. */
export function defendBase(t: Turn): void {
  const { defenderBuf: defenders, sortedEnemyBuf: enemies, enemyScoreMap: scores } = t.military;
  defenders.length = 0;
  for (const unit of t.idle) if (mayDefend(unit) && isNearHome(unit, t.buildings)) defenders.push(unit);
  if (defenders.length === 0) return;

  findIntruders(t, enemies);
  if (enemies.length === 0) return;
  scores.clear();
  for (const enemy of enemies) scores.set(enemy.id, urgency(enemy, t.side));
  enemies.sort((a, b) => scoreOf(scores, b) - scoreOf(scores, a));
  for (let i = 0; i < enemies.length; i++) {
    booked[i] = 0;
    memos[i] ??= new Map();
    memos[i].clear();
  }
  for (const defender of defenders) assign(defender, enemies, scores);
}

function mayDefend(unit: Unit): boolean {
  const { attack, healer } = unit.def;
  if (!(attack > 0) || healer || unit.dead) return false;
  return notesOn(unit).homeGuard ? !notesOn(unit).aiRetreating : aiWaveEligible(unit);
}

function isNearHome(unit: Unit, buildings: readonly Building[]): boolean {
  for (let i = 0; i < buildings.length; i++) {
    const { x, y } = buildings[i];
    if ((x - unit.x) ** 2 + (y - unit.y) ** 2 <= DEFENCE_RADIUS * DEFENCE_RADIUS) return true;
  }
  return false;
}

// ---------------------------------------------------------------- how urgent is each enemy?

function findIntruders(t: Turn, enemies: Unit[]): void {
  const isIntruder = (entity: Entity): entity is Unit =>
    !entity.isBuilding && !areAllies(t.side, entity.side) && aiCanTarget(t, entity);
  combatFirstSeenInto(enemies, t.buildings, DEFENCE_RADIUS, isIntruder);
}

function urgency(enemy: Unit, side: SideKey): number {
  const target = getById(enemy.targetId);
  const weakness = enemy.hp < enemy.maxHp * WEAK_HP ? WEAK_BONUS : 0;
  const siege = target?.isBuilding && target.side === side ? SIEGE_BONUS : 0;
  return firePower(enemy) + weakness + siege;
}

function scoreOf(scores: ReadonlyMap<number, number>, enemy: Entity): number {
  return scores.get(enemy.id) ?? 0;
}

// ---------------------------------------------------------------- who shoots at whom?

function assign(defender: Unit, enemies: readonly Unit[], scores: ReadonlyMap<number, number>): void {
  let best = -1;
  let bestValue = -1;
  for (let i = 0; i < enemies.length; i++) {
    const enemy = enemies[i];
    const score = scoreOf(scores, enemy);
    // No later enemy can be better: the list is sorted by score, and distance only lowers a score.
    if (score <= bestValue) break;
    const distance = Math.hypot(enemy.x - defender.x, enemy.y - defender.y);
    if (distance > DEFENCE_RADIUS && isTooFastFor(defender, enemy)) continue;
    const value = score / (1 + distance / DISTANCE_HALF);
    if (value <= bestValue || booked[i] >= enemy.hp * OVERKILL || isGivenUp(defender, enemy)) continue;
    if (!canAttack(defender, enemy) || !canGetAt(defender, enemy, memos[i])) continue;
    best = i;
    bestValue = value;
  }
  if (best < 0) return;
  booked[best] += firePower(defender);
  const enemy = enemies[best];
  if (!isOnItsWayTo(defender, enemy)) issueAttack(defender, enemy.id, true);
}

/** A jet or a drone is gone before a distant defender gets there, unless the defender flies, too. */
function isTooFastFor(defender: Unit, { def }: Unit): boolean {
  return defender.moveType !== 'air' && (def.fixedWing === true || def.shadowDrone === true);
}

/** Whether the defender can get within range. A unit that is sent at a target across water freezes on its shore. */
function canGetAt(defender: Unit, enemy: Entity, memo: EngageMemo): boolean {
  return aiLandCanEngage(defender, enemy, memo) && aiSeaCanEngage(defender, enemy, memo);
}

function isOnItsWayTo(defender: Unit, enemy: Entity): boolean {
  if (defender.targetId !== enemy.id || defender.state !== 'attacking') return false;
  return defender.pathPending || defender.pathIdx < defender.path.length;
}
