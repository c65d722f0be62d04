import { cosmeticRandom } from '../../match/world/random';
import { byId, setText } from '../ui/element';
import { SLOGANS } from './slogans';

/** Shows a random slogan on the main menu. */
export function loadAndShowSlogan(): void {
  setText(byId('lobby-slogan'), SLOGANS[Math.floor(cosmeticRandom() * SLOGANS.length)] ?? '');
}
