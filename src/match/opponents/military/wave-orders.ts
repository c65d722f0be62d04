import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import { type Entity, getById, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { AIState } from '../../world/records/opponents';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { UDEF } from '../../world/units';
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
 * A wave is decided at once and carried out over many frames. Its orders wait in the opponent's queue, which the tick
 * hands over a few at a time; a unit that got its order keeps to it for as long as the way should take.
 */

/** The shortest time for which a unit is committed to its wave, and the longest, in seconds. */
export const AI_WAVE_COMMIT_MAX = 75;
const AI_WAVE_COMMIT_CAP = 300;
/** A march takes longer than the straight line says, and the fight at its end takes time too. */
const DETOUR = 1.5;
const FIGHT_S = 20;

/** Seconds after which a flanking unit turns on its target wherever it is. */
const FLANK_TIMEOUT_S = 8;

// ---------------------------------------------------------------- queueing

/** Queues an attack for a unit of a wave. */
export function queueAttack(st: AIState, u: Unit, targetId: number): void {
  st.pendingAttackOrders.push({ u, type: 'attack', targetId, x: 0, y: 0, flankTargetId: null, escortId: null });
}

/** Queues a march; `purpose` names the building that the unit attacks from there, or covers. */
export function queueMove(
  st: AIState,
  u: Unit,
  to: Readonly<Point>,
  purpose?: { flankTargetId: number } | { escortId: number },
): void {
  const order = { u, type: 'move' as const, targetId: null, x: to.x, y: to.y, flankTargetId: null, escortId: null };
  st.pendingAttackOrders.push({ ...order, ...purpose });
}

/** Queues the attack of a unit that may hit the building; the others cover them. */
export function queueStrike(st: AIState, u: Unit, building: Entity): void {
  if (aiWaveCanHit(u, building)) queueAttack(st, u, building.id);
  else queueMove(st, u, aiWaveEscortPoint(u, building, TILE), { escortId: building.id });
}

// ---------------------------------------------------------------- commitment

/** How long a unit stays committed to its wave, in seconds, for a march of that length. */
export function aiWaveCommitFor(distPx: number, speed: number): number {
  if (!(speed > 0)) return AI_WAVE_COMMIT_CAP;
  const seconds = FIGHT_S + (DETOUR * distPx) / speed;
  return Math.min(AI_WAVE_COMMIT_CAP, Math.max(AI_WAVE_COMMIT_MAX, seconds));
}

/**
 * Whether a unit is still about its wave's business and keeps its orders. One that marches without a target does so
 * until it arrives: called back by every later wave, such a march would never see anything.
 */
export function isCommitted(u: Unit): boolean {
  if (u.waveId === 0 || u.state === 'idle') return false;
  if (u.waveAge >= (u.waveCommit || AI_WAVE_COMMIT_MAX)) return false;
  return u.waveTargetId === null || getById(u.waveTargetId)?.dead === false;
}

/** Whether a unit may join a wave or a sortie. */
export function aiWaveEligible(u: Unit): boolean {
  return isFreeForWaves(u) && aiAirReady(u);
}

/** The same, for a force that leaves so late that its aircraft will be ready. */
export function isFreeForWaves(u: Unit): boolean {
  if (u.dead || u.aiRetreating || u.homeGuard) return false;
  if (aiIsFleetEscort(u) || aiIsLandBattery(u) || UDEF[u.type].carrier || aiCarrierHomed(u)) return false;
  return !TRANSPORT_TYPES.has(u.type) || !(isEmptyTransport(u) || u.acvAssault);
}

// ---------------------------------------------------------------- on the way

/** Ages the waves and turns flanking units on their targets. Runs every tick. */
export function aiFlankTick(units: readonly Unit[], dt: number): void {
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    if (unit.waveId !== 0) unit.waveAge += dt;
    if (unit.flankTargetId === null) continue;
    unit.flankTimer += dt;
    if (unit.state === 'idle' || unit.flankTimer > FLANK_TIMEOUT_S) endFlank(unit, getById(unit.flankTargetId));
  }
}

function endFlank(unit: Unit, target: Entity | null): void {
  unit.flankTargetId = null;
  unit.flankTimer = 0;
  if (!target || target.dead) return;
  if (aiWaveCanHit(unit, target)) {
    issueAttack(unit, target.id, true);
  } else {
    const post = aiWaveEscortPoint(unit, target, TILE);
    issueMove(unit, post.x, post.y, true);
  }
}
