import { before } from 'node:test';
import { forgetLastMatch } from '../../src/match/world/per-match';
import { debug, match, options, pointer, view } from '../../src/match/world/state';

/** What outlives a match, as it stands before the first test. */
const LASTING = { match, view, pointer, options, debug };
const untouched = structuredClone(LASTING);

/** The tests of a suite find the game as if nothing had been played yet in their process. */
export function startAfresh(): void {
  before(() => {
    forgetLastMatch();
    for (const [name, record] of Object.entries(structuredClone(untouched))) {
      Object.assign(LASTING[name as keyof typeof LASTING], record);
    }
  });
}
