import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import { type Entity, getById, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { isInRuins } from '../defeat';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import type { PendingAttackOrder } from './memory';
import { aiLandOrderFit } from './reach';
import {
  aiAirReady,
  aiCarrierHomed,
  aiIsFleetEscort,
  aiIsLandBattery,
  aiWaveCanHit,
  aiWaveEscortPoint,
  isEmptyTransport,
} from './unit-roles';

/*
 * A wave is planned in one frame, but its units get their orders over many frames, from the opponent's queue. Each unit
 * then stays committed to the wave for about as long as the march and the fight should take.
 */

/** The shortest time for which a unit is committed to its wave, and the longest, in seconds. */
export const AI_WAVE_COMMIT_MAX = 75;
const AI_WAVE_COMMIT_CAP = 300;
/** A march is this many times as long as the straight line, and the fight at its end takes this many seconds. */
const DETOUR = 1.5;
const FIGHT_S = 20;

/** Seconds after which a flanking unit attacks its target from wherever it is. */
const FLANK_TIMEOUT_S = 8;

// ---------------------------------------------------------------- queueing

/** Queues an attack for a unit of a wave. */
export function queueAttack({ military }: Turn, u: Unit, targetId: number): void {
  military.pendingAttackOrders.push({ u, type: 'attack', targetId, x: 0, y: 0, flankTargetId: null, escortId: null });
}

/** Queues a march. `purpose` names the building that the unit attacks afterwards, or to which it escorts the wave. */
export function queueMove(
  { military }: Turn,
  u: Unit,
  to: Readonly<Point>,
  purpose?: { flankTargetId: number } | { escortId: number },
): void {
  const order = { u, type: 'move' as const, targetId: null, x: to.x, y: to.y, flankTargetId: null, escortId: null };
  military.pendingAttackOrders.push({ ...order, ...purpose });
}

/** Queues an attack for a unit that can hit the building; any other unit goes along as an escort. */
export function queueStrike(t: Turn, u: Unit, building: Entity): void {
  if (aiWaveCanHit(u, building)) queueAttack(t, u, building.id);
  else queueMove(t, u, aiWaveEscortPoint(u, building, TILE), { escortId: building.id });
}

// ---------------------------------------------------------------- commitment

/** How many seconds a unit stays committed to its wave for a march of `distPx`. */
export function aiWaveCommitFor(distPx: number, speed: number): number {
  if (!(speed > 0)) return AI_WAVE_COMMIT_CAP;
  const seconds = FIGHT_S + (DETOUR * distPx) / speed;
  return Math.min(AI_WAVE_COMMIT_CAP, Math.max(AI_WAVE_COMMIT_MAX, seconds));
}

/**
 * Whether a unit is still committed to its wave. A unit that marches without a target is committed until it arrives.
 * Otherwise each new wave would call it back before it finds an enemy.
 */
export function isCommitted(u: Unit): boolean {
  if (notesOn(u).waveId === 0 || u.state === 'idle') return false;
  if (notesOn(u).waveAge >= (notesOn(u).waveCommit || AI_WAVE_COMMIT_MAX)) return false;
  if (notesOn(u).waveTargetId === null) return true;
  const target = getById(notesOn(u).waveTargetId);
  return target?.dead === false && !isInRuins(target.side);
}

/** Whether a unit may join a wave or a sortie. */
export function aiWaveEligible(u: Unit): boolean {
  return isFreeForWaves(u) && aiAirReady(u);
}

/** Whether a unit may join a force that leaves later: an aircraft needn't be ready yet. */
export function isFreeForWaves(u: Unit): boolean {
  if (u.dead || notesOn(u).aiRetreating || notesOn(u).homeGuard) return false;
  if (aiIsFleetEscort(u) || aiIsLandBattery(u) || u.def.carrier || aiCarrierHomed(u)) return false;
  return !TRANSPORT_TYPES.has(u.type) || !(isEmptyTransport(u) || notesOn(u).acvAssault);
}

// ---------------------------------------------------------------- the departure

/**
 * How many orders of a launched wave are given in one frame. The others wait, so that a large wave doesn't slow the
 * game down.
 */
const AI_ATTACK_DRAIN_PER_FRAME = 10;

export function handOverOrders({ military }: Turn): void {
  const orders = military.pendingAttackOrders;
  if (orders.length === 0) return;
  const count = Math.min(orders.length, AI_ATTACK_DRAIN_PER_FRAME);
  for (let i = 0; i < count; i++) handOver(orders[i], military.waveId);
  orders.splice(0, count);
}

function handOver(order: PendingAttackOrder, waveId: number): void {
  const unit = order.u;
  if (unit.dead || !aiLandOrderFit(order)) return;
  enrol(unit, order, waveId);
  if (order.type === 'move') issueMove(unit, order.x, order.y, true);
  else if (getById(order.targetId)?.dead === false) issueAttack(unit, order.targetId!, true);
}

/** Records which wave a unit belongs to, and for how long. */
function enrol(unit: Unit, order: PendingAttackOrder, waveId: number): void {
  notesOn(unit).flankTargetId = order.flankTargetId;
  notesOn(unit).flankTimer = 0;
  notesOn(unit).waveId = waveId;
  notesOn(unit).waveAge = 0;
  notesOn(unit).waveTargetId = order.targetId ?? order.escortId ?? order.flankTargetId;
  const goal = getById(notesOn(unit).waveTargetId) ?? (order.type === 'move' ? order : null);
  notesOn(unit).waveCommit = goal ? aiWaveCommitFor(Math.hypot(goal.x - unit.x, goal.y - unit.y), unit.def.speed) : 0;
}

// ---------------------------------------------------------------- on the way

/** Counts how long units have been in their wave, and sends flanking units to attack their targets. Runs every turn. */
export function aiFlankTick({ units, dt }: Turn): void {
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    const notes = notesOn(unit);
    if (notes.waveId !== 0) notes.waveAge += dt;
    if (notes.flankTargetId === null) continue;
    notes.flankTimer += dt;
    if (unit.state === 'idle' || notes.flankTimer > FLANK_TIMEOUT_S) endFlank(unit, getById(notes.flankTargetId));
  }
}

function endFlank(unit: Unit, target: Entity | null): void {
  notesOn(unit).flankTargetId = null;
  notesOn(unit).flankTimer = 0;
  if (!target || target.dead) return;
  if (aiWaveCanHit(unit, target)) {
    issueAttack(unit, target.id, true);
  } else {
    const post = aiWaveEscortPoint(unit, target, TILE);
    issueMove(unit, post.x, post.y, true);
  }
}
