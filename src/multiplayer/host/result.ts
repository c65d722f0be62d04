import { clock, perSeat, sides } from '../../match/world/state';
import { mpSend } from '../line';
import { hosting } from '../net';
import { thousandths } from '../wire/forms';
import { mpSendSnapshot } from './pacing';

/** Sends a last snapshot before the result. Otherwise, guests would still see the last Command Center standing. */
export function announceResult(winTeam: string | null): void {
  // A copy, since the current step still changes the statistics. Guests that come back later must read the same ones.
  const { gameStats, slotOil } = sides;
  const asItIs = perSeat((seat) => ({ ...gameStats[seat], history: [...gameStats[seat].history] }));
  hosting.mpGameOverMsg = {
    type: 'GAME_OVER',
    winTeam,
    gameStats: { ...gameStats, ...asItIs },
    slotOil: { ...slotOil },
  };
  // Snapshots contain the time in whole ms. Without rounding, host and guests could show different seconds.
  clock.gameTime = thousandths(clock.gameTime);
  mpSendSnapshot();
  mpSend(hosting.mpGameOverMsg);
}
