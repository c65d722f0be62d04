import { pending } from '../../match/world/pending';

/** Shows a random slogan on the main menu. */
export function _loadAndShowSlogan(): void {
  pending('_loadAndShowSlogan');
}
