/** What a test needs of one machine. `ends.ts` loads the whole game once for each. */
export { processPathQueue } from '../../src/match/movement/path/queue';
export { stepHeadlessMatch } from '../../src/match/step';
export { hooks } from '../../src/match/world/hooks';
export { getOil, setOil } from '../../src/match/world/oil';
export { getSlot } from '../../src/match/world/seats';
export { clock, field, match, selection } from '../../src/match/world/state';
export { page } from '../../src/multiplayer/hooks';
export { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
export { announceResult } from '../../src/multiplayer/host/result';
export { following, net } from '../../src/multiplayer/net';
export { giveOrder } from '../../src/multiplayer/orders/giving';
export { mpSendCmd } from '../../src/multiplayer/orders/sending';
export { onMpMessage } from '../../src/multiplayer/session/dispatch';
export { onSnapshot } from '../../src/multiplayer/session/match-messages';
export { startMultiplayerTimers } from '../../src/multiplayer/timers';
export { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
export { make, openMeadow, orderTo, trialsFor } from '../every-order';
export { answerPing, openMachine, wait } from './machine';
