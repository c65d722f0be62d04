import { sides } from '../../match/world/state';
import { hosting } from '../net';
import { mpSend } from '../session/connection';
import { mpSendSnapshot } from './pacing';

/** The last snapshot goes first, or guests would read the result with the last Command Center still standing. */
export function announceResult(winTeam: string | null): void {
  hosting.mpGameOverMsg = { type: 'GAME_OVER', winTeam, gameStats: sides.gameStats, slotOil: { ...sides.slotOil } };
  mpSendSnapshot();
  mpSend(hosting.mpGameOverMsg);
}
