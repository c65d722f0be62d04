import { pending } from '../../../match/world/pending';

/** Blood and remains, under everything that stands. */
export function drawGroundEffects(): void {
  pending('drawGroundEffects');
}

/** The trails behind aircraft. */
export function drawAirTrails(): void {
  pending('drawAirTrails');
}
