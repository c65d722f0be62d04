import { pending } from '../../match/world/pending';

/** Drops the targeting modes whose last shooter has died. */
export function _dropDeadTargetingModes(): void {
  pending('_dropDeadTargetingModes');
}
