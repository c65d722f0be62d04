/** Everything that a test needs from one machine. `ends.ts` loads this file once per machine, with the whole game. */
import { finishFrame, prepareFrame, setStep, surveyFrame } from '../../src/match/step';
import { clock as gameClock } from '../../src/match/world/state';
import { mpGameClockSlew } from '../../src/multiplayer/guest/clocks';
import { mpInterpolate } from '../../src/multiplayer/guest/interpolation';
import { mpAdvanceProjectiles } from '../../src/multiplayer/guest/projectile-flight';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';
import { machine } from '../../src/multiplayer/hooks';

export { doDamage } from '../../src/match/combat/damage';
export { powerOf } from '../../src/match/economy/power';
export { spawnEffect } from '../../src/match/effects/pool';
export { processPathQueue } from '../../src/match/movement/path/queue';
export { stepHeadlessMatch } from '../../src/match/step';
export { getById } from '../../src/match/world/entity';
export { hooks } from '../../src/match/world/hooks';
export { getOil, setOil } from '../../src/match/world/oil';
export { getSlot } from '../../src/match/world/seats';
export { cheats, clock, field, ground, match, selection, sides, view } from '../../src/match/world/state';
export { teamKeyOf } from '../../src/match/world/teams';
export { isWalkable } from '../../src/match/world/tiles';
export { page } from '../../src/multiplayer/hooks';
export { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
export { announceResult } from '../../src/multiplayer/host/result';
export { mpSendScoreboard } from '../../src/multiplayer/host/standings';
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
export { currentStandings } from '../../src/page/hud/standings';
export { make, openMeadow, orderTo, trialsFor } from '../every-order';
export { answerPing, openMachine, wait } from './machine';
export { listen } from './sounds';

/** Advances a guest's picture by one frame, as the page does. */
export function showPass(seconds: number): void {
  setStep(seconds);
  gameClock.animTick = machine.now() / 1000;
  const dt = gameClock.simDt;
  gameClock.gameTime += mpGameClockSlew(dt);
  prepareFrame(dt, seconds);
  mpInterpolate();
  mpAdvanceProjectiles();
  mpGuestVisualTick(dt);
  surveyFrame(dt);
  finishFrame(dt);
}
