/** Everything that a test needs from one machine. `ends.ts` loads this file once per machine, with the whole game. */
import { prepareFrame, setStep, surveyFrame } from '../../src/match/step';
import { clock as gameClock } from '../../src/match/world/state';
import { mpGameClockSlew } from '../../src/multiplayer/guest/clocks';
import { mpInterpolate } from '../../src/multiplayer/guest/interpolation';
import { mpAdvanceProjectiles } from '../../src/multiplayer/guest/projectile-flight';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';

export { doDamage } from '../../src/match/combat/damage';
export { powerOf } from '../../src/match/economy/power';
export { processPathQueue } from '../../src/match/movement/path/queue';
export { stepHeadlessMatch } from '../../src/match/step';
export { getById, vanish } from '../../src/match/world/entity';
export { hooks } from '../../src/match/world/hooks';
export { getOil, setOil } from '../../src/match/world/oil';
export { getSlot } from '../../src/match/world/seats';
export { clock, field, ground, match, selection, sides, view } from '../../src/match/world/state';
export { teamKeyOf } from '../../src/match/world/teams';
export { isWalkable } from '../../src/match/world/tiles';
export { page } from '../../src/multiplayer/hooks';
export { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
export { announceResult } from '../../src/multiplayer/host/result';
export { mpSend } from '../../src/multiplayer/line';
export { following, net } from '../../src/multiplayer/net';
export { giveOrder } from '../../src/multiplayer/orders/giving';
export { mpSetPause } from '../../src/multiplayer/orders/pause';
export { mpSendCmd } from '../../src/multiplayer/orders/sending';
export { onMpMessage } from '../../src/multiplayer/session/dispatch';
export { mpSendPing, onSnapshot } from '../../src/multiplayer/session/match-messages';
export { startMultiplayerTimers } from '../../src/multiplayer/timers';
export { serializeEntity } from '../../src/multiplayer/wire/entity-records';
export { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
export { make, openMeadow, orderTo, trialsFor } from '../every-order';
export { listen } from './ears';
export { answerPing, openMachine, wait } from './machine';

/** Advances a guest's picture by one frame, as the page does. */
export function showPass(): void {
  setStep(1 / 60);
  const dt = gameClock.simDt;
  gameClock.gameTime += mpGameClockSlew(dt);
  prepareFrame(dt, 1 / 60);
  mpInterpolate();
  mpAdvanceProjectiles();
  mpGuestVisualTick(dt);
  surveyFrame(dt);
}
