import { hooks } from '../world/hooks';
import { clock, match, shock, type VictoryCondition } from '../world/state';
import { BAD_NEWS } from '../world/tones';

/** What the player has lost when his side is eliminated, by victory rule. */
const LAST_LOSS: Readonly<Record<VictoryCondition, string>> = {
  command: 'Your command center is lost',
  buildings: 'Your last structure is lost',
  base: 'Your last base structure is lost',
};
const ELIMINATED_MS = 10_000;

/**
 * Ends the match on this machine. `winTeam` is given only when the match is over for everybody: the key of the team
 * that is left, or null for none. A host then tells its guests before its own match stops.
 */
export function endGame(win: boolean, winTeam?: string | null): void {
  if (clock.gameOver) return;
  if (match.isMultiplayer && match.isHost && winTeam !== undefined) hooks.announceResult?.(winTeam);
  clock.gameOver = true;
  clock.gamePaused = true;
  // These effects no longer fade once the match has stopped, and would hide the battlefield.
  Object.assign(shock, { shakeX: 0, shakeY: 0, shakeIntensity: 0, screenFlashAlpha: 0, screenVignetteAlpha: 0 });
  hooks.showEndScreen?.(win);
  hooks.playUI?.(win ? 'victory' : 'defeat');
}

/** The local side is out while the match goes on: its player keeps watching. */
export function markEliminated(): void {
  if (clock.localEliminated || clock.gameOver) return;
  clock.localEliminated = true;
  clock.uiDirty = true;
  hooks.playUI?.('defeat');
  const outlook = match.isHost
    ? 'The match continues; leaving now ends it for everyone.'
    : 'The match continues without you.';
  const text = `${LAST_LOSS[match.victoryCondition]} — you are eliminated. ${outlook}`;
  hooks.showNotification?.(text, BAD_NEWS, ELIMINATED_MS);
}
