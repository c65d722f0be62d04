import { mpCheckStaleSnapshot } from './guest/watchdogs';
import { machine } from './hooks';
import { mpCheckAckTimeouts } from './orders/acknowledgement';
import { mpDrainCmdQueue } from './orders/intake';
import { mpSweepBatches } from './orders/parts';
import { mpKeepAlive } from './session/lag';
import { mpSaveExplored, mpTouchSavedSeat } from './session/saved-seat';
import { mpExpireDisconnectGrace } from './session/takeover';

/** Functions that are called again and again, even outside a match, each with its period in ms. */
const ROUNDS: readonly [period: number, run: () => void][] = [
  [50, mpSweepBatches],
  [100, mpDrainCmdQueue],
  [500, mpCheckAckTimeouts],
  [1000, mpExpireDisconnectGrace],
  [1000, mpCheckStaleSnapshot],
  [2000, mpKeepAlive],
  [2000, mpTouchSavedSeat],
  [5000, mpSaveExplored],
];

/** Called once, when the game boots. */
export function startMultiplayerTimers(): void {
  for (const [period, run] of ROUNDS) machine.every(period, run);
}
