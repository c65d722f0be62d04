import { pending } from '../../../match/world/pending';

/** Makes the fog's picture for the size of the map, all dark. */
export function initFogCanvas(): void {
  pending('initFogCanvas');
}

/** Brings the fog's picture up to date with what the side sees. */
export function updateFogCanvas(): void {
  pending('updateFogCanvas');
}

/** Lays the fog over the view. */
export function drawFog(): void {
  pending('drawFog');
}
