import { pending } from '../../../match/world/pending';

/** Everything that lies on the ground after a fight. */
export function _drawRemains(): void {
  pending('_drawRemains');
}
