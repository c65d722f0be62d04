import { clock } from '../../../match/world/state';

/** A picture still asked for after this many seconds is worth taking. */
const KEPT_AFTER = 0.2;

/** Pictures that wait to be taken, with the `animTick` of the first frame that asked. */
const asked = new Map<string, number>();
const MOST_ASKED = 2048;

/** Notes that a picture is wanted. True once the first request is old enough for the picture to be worth taking. */
export function noteWish(name: string): boolean {
  const since = asked.get(name);
  if (since !== undefined) return clock.animTick - since >= KEPT_AFTER;
  if (asked.size >= MOST_ASKED) asked.clear();
  asked.set(name, clock.animTick);
  return false;
}
