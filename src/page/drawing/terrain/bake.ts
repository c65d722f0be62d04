import { pending } from '../../../match/world/pending';

/** Paints the ground of the current map into one picture. */
export function prerenderTerrain(): void {
  pending('prerenderTerrain');
}
