import type { Unit } from '../../world/entity';
import type { UnitTable } from '../../world/units';

/* The threat from the enemy aircraft that a side has seen. It fades slowly, since aircraft often come back. */

/** What one enemy aircraft adds to the threat; other units add nothing. */
const AI_RAPIER_WEIGHTS: UnitTable<{ moveType: 'air' }, number> = {
  HELICOPTER: 1,
  FIGHTER: 1,
  GUNSHIP: 1.5,
  BOMBER: 1.5,
  STEALTH_BOMBER: 2,
  B2: 2,
  AWACS: 1,
  RAPIER: 1.5,
  HARPOON: 1,
  THUNDERHAWK: 1,
  DRONE_CARRIER: 1,
  DEATHRAY: 2,
  MINI_DRONE: 0.3,
  SPY_DRONE: 0.3,
  SHADOW_DRONE: 0.3,
};
/** The share of the remembered threat that fades each second. */
const AI_RAPIER_DECAY = 0.01;
/** A remembered threat below this counts as 0. */
const FORGOTTEN = 0.05;

/** The total threat of the living aircraft in a list. */
export function aiRapierThreatOf(units: readonly Unit[]): number {
  let threat = 0;
  for (const { dead, type } of units) if (!dead) threat += AI_RAPIER_WEIGHTS[type] ?? 0;
  // Rounded, so that three small drones are exactly 0.9.
  return Math.round(threat * 1000) / 1000;
}

/** The remembered air threat after `dt` more seconds, given the threat that is `seen` now. */
export function aiRapierThreatStep(prev: number, seen: number, dt: number): number {
  if (seen >= prev) return seen;
  const left = prev * Math.max(0, 1 - AI_RAPIER_DECAY * dt);
  return Math.max(seen, left < FORGOTTEN ? 0 : left);
}
