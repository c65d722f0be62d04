/** What a test needs of one machine. `ends.ts` loads the whole game once for each. */
export { hooks } from '../../src/match/world/hooks';
export { getOil, setOil } from '../../src/match/world/oil';
export { getSlot } from '../../src/match/world/seats';
export { clock, match } from '../../src/match/world/state';
export { following, net } from '../../src/multiplayer/net';
export { giveOrder } from '../../src/multiplayer/orders/giving';
export { onMpMessage } from '../../src/multiplayer/session/dispatch';
export { startMultiplayerTimers } from '../../src/multiplayer/timers';
export { make, openMeadow } from '../every-order';
export { openMachine, wait } from './machine';
