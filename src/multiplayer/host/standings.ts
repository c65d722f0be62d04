import { getBuildingIncome } from '../../match/economy/power';
import { getActiveSlots } from '../../match/world/seats';
import { buildStandings, sbRowsToWire } from '../../match/world/standings';
import { clock, field, sides } from '../../match/world/state';
import { machine } from '../hooks';
import { mpSend } from '../line';
import { hosting, net } from '../net';

const SCOREBOARD_SEND_MS = 4000;

/** Sends everybody the standings when they are due. */
export function mpSendScoreboard(): void {
  const now = machine.now();
  if (clock.gameOver || !net.mpWs?.isOpen() || now - hosting.sbSendTimer < SCOREBOARD_SEND_MS) return;
  hosting.sbSendTimer = now;
  const rows = buildStandings(getActiveSlots(), field.entities, sides.gameStats, getBuildingIncome, null);
  mpSend({ type: 'SCOREBOARD', rows: sbRowsToWire(rows), ...mpLagHostFields() });
}

/** The host's own round trip to the relay and frame rate, which guests get with the standings. */
function mpLagHostFields(): { rtt?: number; fps?: number } {
  return { rtt: net.mpRelayRtt ?? undefined, fps: clock.fpsDisplay || undefined };
}
