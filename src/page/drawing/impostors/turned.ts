import { clock } from '../../../match/world/state';
import type { ImpostorEntry } from '../types';
import { _lodTouch, cachedPicture, takeTurned } from './cache';
import { sectorOf } from './render';

/*
 * A picture that is turned while it is drawn costs three times as much as one that lies straight. Most vehicles of a
 * fight stand, or drive straight on: a heading that is kept gets a copy that was turned beforehand.
 */

/** Headings of the copies: half a step is less than a third of a pixel at a vehicle's ends. */
const HEADINGS = 256;

/** Seconds after which a heading is taken to be kept. A vehicle that turns has left it by then. */
const KEPT_AFTER = 0.2;

const COPIES_PER_FRAME = 8;

/** Headings that wait for their copy, with the `animTick` of the first frame that asked. */
const asked = new Map<string, number>();
const MOST_ASKED = 2048;

const budget = { frame: Number.NaN, left: 0 };

/** The copy at a heading of the picture under a key, which shows its unit nose up; null while there is none. */
export function turnedCopy(key: string, heading: number): ImpostorEntry | null {
  const sector = sectorOf(heading, HEADINGS);
  const name = `${key}|h${sector}`;
  let copy = cachedPicture(name);
  if (copy === undefined && isKept(name)) {
    const original = cachedPicture(key);
    if (original) copy = takeTurned(original, name, (sector * 2 * Math.PI) / HEADINGS + Math.PI / 2);
  }
  if (copy) _lodTouch(copy, name);
  return copy ?? null;
}

function isKept(name: string): boolean {
  if (!isStillAsked(name) || !mayCopy()) return false;
  asked.delete(name);
  return true;
}

/** Whether a picture under this name was already wanted a while ago, so that one will be of use for longer. */
export function isStillAsked(name: string): boolean {
  const since = asked.get(name);
  if (since !== undefined) return clock.animTick - since >= KEPT_AFTER;
  if (asked.size >= MOST_ASKED) asked.clear();
  asked.set(name, clock.animTick);
  return false;
}

function mayCopy(): boolean {
  if (budget.frame !== clock.animTick) {
    budget.frame = clock.animTick;
    budget.left = COPIES_PER_FRAME;
  }
  return budget.left-- > 0;
}
