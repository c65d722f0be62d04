import { canAttack } from '../combat/attack-rules';
import { isGivenUp } from '../combat/targeting';
import { hasWayToHit, issueAttack } from '../orders/attacks';
import { issueMove } from '../orders/moves';
import { type Entity, getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { type SeatKey, TILE } from '../world/match-setup';
import { perMatch } from '../world/per-match';
import type { Point } from '../world/records/geometry';
import { clock, field, frame } from '../world/state';
import { UDEF } from '../world/units';
import { sbOn } from './mode';

/**
 * Hunting units seek the nearest enemy anywhere. Guarding units attack enemies that come near, then return to their
 * post.
 */
export type UnitsMode = 'hunt' | 'guard';

/** The simple opponent: it only commands the armed units of sides without a base. */
export const unitsAI = perMatch(() => ({
  sides: new Set<SeatKey>(),
  /** An entry stays when the opponent is switched off; a side without an entry hunts. */
  modes: new Map<SeatKey, UnitsMode>(),
  /** Where the opponent first found each unit, by unit id. A guard returns there. */
  posts: new Map<number, Readonly<Point>>(),
}));

export function sbSetUnitMode(side: SeatKey, mode: UnitsMode): boolean {
  if (!sbOn()) return false;
  unitsAI.modes.set(side, mode);
  return true;
}

/** For a unit that the player has put elsewhere: its new place becomes its post. */
export function forgetPost(unit: Unit): void {
  unitsAI.posts.delete(unit.id);
}

/** Lets the sides without a base hunt or guard. */
export function sbUnitAITick(dt: number): void {
  for (const side of unitsAI.sides) {
    for (const unit of frame.frameSideUnits[side]) if (isDue(unit, dt)) command(unit);
  }
}

/** Each unit gets its turn once a second. The moment depends on its id, so that the work is spread over the frames. */
function isDue({ id }: Unit, dt: number): boolean {
  const at = clock.gameTime + id / 60;
  return Math.floor(at) > Math.floor(at - dt);
}

/**
 * A guard attacks enemies up to `GUARD_REACH` px from its post. When idle, it returns if it is more than `GUARD_SLACK`
 * px away.
 */
const GUARD_REACH = 10 * TILE;
const GUARD_SLACK = 3 * TILE;

function command(unit: Unit): void {
  const post = postOf(unit);
  if (!isFree(unit)) return;
  const isGuarding = unitsAI.modes.get(unit.side as SeatKey) === 'guard';
  const target = isGuarding ? nearestFoe(unit, post, GUARD_REACH) : nearestFoe(unit, unit, Number.POSITIVE_INFINITY);
  if (target) issueAttack(unit, target.id, true);
  else if (isGuarding && distSq(unit, post) > GUARD_SLACK ** 2) issueMove(unit, post.x, post.y, true);
}

/** Whether a unit is armed and has nothing to do. A unit that fires without moving is `idle`, too, but has a target. */
function isFree({ type, state, targetId }: Unit): boolean {
  const { attackType, attack } = UDEF[type];
  return state === 'idle' && attackType !== 'none' && attack > 0 && getById(targetId)?.dead !== false;
}

function postOf({ id, x, y }: Unit): Readonly<Point> {
  const post = unitsAI.posts.get(id) ?? { x, y };
  unitsAI.posts.set(id, post);
  return post;
}

/** The enemy nearest to `from` that the unit can reach and fight. Among equally near enemies, the oldest is taken. */
function nearestFoe(unit: Unit, from: Readonly<Point>, reach: number): Entity | null {
  const { entities } = field;
  let nearest: Entity | null = null;
  let nearestSq = reach ** 2;
  for (let i = 0; i < entities.length; i++) {
    const foe = entities[i];
    const dSq = distSq(foe, from);
    // The slower checks come last.
    if (dSq >= nearestSq || !canAttack(unit, foe, distSq(foe, unit))) continue;
    // Without these checks, units would wait on the shore for a ship far out at sea, or in front of a wall for an enemy
    // behind it.
    if (isGivenUp(unit, foe) || !hasWayToHit(unit, foe)) continue;
    nearest = foe;
    nearestSq = dSq;
  }
  return nearest;
}
