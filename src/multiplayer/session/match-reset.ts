import { pending } from '../../match/world/pending';
import { _mpRenderDelayReset } from '../guest/interpolation';
import { _mpSeatQueueReset } from '../host/pacing';
import { _mpPaceReset } from '../orders/sending';
import { coPresenceReset } from './co-presence';
import { mpLagHudUpdate } from './lag';
import { _mpCancelHostLeftTimer } from './reconnection';
import { _mpAITakeoverReset } from './takeover';

/** A match begins: nothing that was sent, received or agreed in the last one counts any more. */
export function resetConnection(): void {
  _mpSeatQueueReset();
  _mpRenderDelayReset();
  _mpAITakeoverReset();
  _mpCancelHostLeftTimer();
  _mpPaceReset();
  forgetFrames();
  mpLagHudUpdate();
  coPresenceReset();
}

/** The records of sent and received frames, orders, events and absent players. */
function forgetFrames(): void {
  pending('forgetFrames');
}
