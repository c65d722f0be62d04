import { pending } from '../../../match/world/pending';

/** Fish under the surface. */
export function drawOceanLife(): void {
  pending('drawOceanLife');
}

/** Tread, tyre and boot prints. */
export function drawTracks(): void {
  pending('drawTracks');
}

/** The wakes of ships. */
export function drawWakes(): void {
  pending('drawWakes');
}
