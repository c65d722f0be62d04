import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { GhostTarget } from '../world/records/orders';

/** Sends a unit to attack an entity. */
export function issueAttack(unit: Entity, targetId: number, viaQueue = false): void {
  pending('issueAttack');
}

/** Sends a unit to where a remembered building stood. */
export function issueGhostAttack(unit: Unit, g: GhostTarget): void {
  pending('issueGhostAttack');
}

/** The local selection fires at the ground there. */
export function issueAttackGroundCommand(wx: number, wy: number): void {
  pending('issueAttackGroundCommand');
}

/** Why a rocket launcher may not fire at the point, as the text to show; null when it may. */
export function salvoFireRefusal(unit: Unit, wx: number, wy: number): string | null {
  return pending('salvoFireRefusal', null);
}

/** Orders a ground salvo; null when it was taken, else the refusal text. */
export function issueSalvoFire(unit: Unit, wx: number, wy: number): string | null {
  return pending('issueSalvoFire', null);
}

/** Why a parked aircraft refuses to go and fire; empty when it may. */
export function airDockedFireRefusal(u: Unit): string {
  return pending('airDockedFireRefusal', '');
}
