import { before } from 'node:test';
import { forgetLastMatch } from '../../src/match/world/per-match';
import { debug, match, options, pointer, view } from '../../src/match/world/state';

/** The state that a new match doesn't reset, and a copy of it from before the first test. */
const LASTING = { match, view, pointer, options, debug };
const untouched = structuredClone(LASTING);

/** Resets the game before the tests of a suite, as if nothing had been played yet in their process. */
export function startAfresh(): void {
  before(() => {
    forgetLastMatch();
    for (const [name, record] of Object.entries(structuredClone(untouched))) {
      Object.assign(LASTING[name as keyof typeof LASTING], record);
    }
  });
}
