import { pending } from '../../match/world/pending';
import { mpRenderDelayReset } from '../guest/interpolation';
import { mpSeatQueueReset } from '../host/pacing';
import { mpPaceReset } from '../orders/sending';
import { coPresenceReset } from './co-presence';
import { mpLagHudUpdate } from './lag';
import { mpCancelHostLeftTimer } from './reconnection';
import { mpAITakeoverReset } from './takeover';

/** A match begins: nothing that was sent, received or agreed in the last one counts any more. */
export function resetConnection(): void {
  mpSeatQueueReset();
  mpRenderDelayReset();
  mpAITakeoverReset();
  mpCancelHostLeftTimer();
  mpPaceReset();
  forgetFrames();
  mpLagHudUpdate();
  coPresenceReset();
}

/** The records of sent and received frames, orders, events and absent players. */
function forgetFrames(): void {
  pending('forgetFrames');
}
