import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Sends land units to the sectors nobody has looked at for long, when `scoutTimer` has run out; re-arms it. */
export function scoutByLand(t: AITick): void {
  pending('scoutByLand');
}

/** Sends aircraft to look around. Runs every tick and minds its own clock. */
export function scoutByAir(t: AITick): void {
  pending('scoutByAir');
}

/** Keeps the standing air patrol at strength. Runs every tick. */
export function rosterAirPatrol(t: AITick): void {
  pending('rosterAirPatrol');
}

/** Sends the air patrol at intruders, or on to its next station. Runs every 2 s. */
export function interceptAircraft(t: AITick): void {
  pending('interceptAircraft');
}
