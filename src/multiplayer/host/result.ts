import { sides } from '../../match/world/state';
import { mpSend } from '../session/connection';
import { mpSendSnapshot } from './pacing';

interface GameOverMessage {
  type: 'GAME_OVER';
  /** The key of the team that still stands; null when none does. */
  winTeam: string | null;
  gameStats: typeof sides.gameStats;
  /** Guests are told their own team's oil only, so the others' comes with the end. */
  slotOil: typeof sides.slotOil;
  [field: string]: unknown;
}

/** What a host said at the end, for guests that come back after it; null while the match runs. */
const result = { mpGameOverMsg: null as GameOverMessage | null };

/** The last snapshot goes first, or guests would read the result with the last Command Center still standing. */
export function announceResult(winTeam: string | null): void {
  result.mpGameOverMsg = { type: 'GAME_OVER', winTeam, gameStats: sides.gameStats, slotOil: { ...sides.slotOil } };
  mpSendSnapshot();
  mpSend(result.mpGameOverMsg);
}
