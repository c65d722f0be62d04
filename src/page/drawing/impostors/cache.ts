import type { Entity } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingImpostorProfile, ImpostorEntry, UnitImpostorProfile } from '../types';

/** Bakes the picture of a key; null when it fails. */
export function _lodBuild(
  e: Entity,
  key: string,
  oct: number,
  animBucket: number,
  prof: UnitImpostorProfile | BuildingImpostorProfile,
): ImpostorEntry | null {
  return pending('_lodBuild', null);
}

/** Empties the cache, and the measured profiles too unless they are kept. */
export function lodClearImpostors(keepProfiles = false): void {
  pending('lodClearImpostors');
}

/** Stamps a use of an entry. */
export function _lodTouch(imp: ImpostorEntry, key: string): void {
  pending('_lodTouch');
}

/** Makes the owed moves of the use order. */
export function _lodTouchFlush(): void {
  pending('_lodTouchFlush');
}
