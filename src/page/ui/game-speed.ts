import { clock, match } from '../../match/world/state';
import { NEWS } from '../../match/world/tones';
import { showNotification } from './toasts';

/** The top bar's buttons and the speeds that they stand for. */
const SPEED_BUTTONS: readonly (readonly [id: string, speed: number])[] = [
  ['spd-05', 0.5],
  ['spd-1', 1],
  ['spd-2', 2],
  ['spd-3', 3],
];

/**
 * Sets the game speed. In multiplayer, all players have the same speed, so only the start of a match and the host's
 * messages may change it. Both pass `force`.
 */
export function setGameSpeed(speed: number, force = false): void {
  if (match.isMultiplayer && !force) {
    showNotification('Speed is fixed at 1x in multiplayer', NEWS);
    return;
  }
  clock.timeScale = speed;
  for (const [id, buttonSpeed] of SPEED_BUTTONS) {
    document.getElementById(id)?.classList.toggle('on', buttonSpeed === speed);
  }
}
