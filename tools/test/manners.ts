import { after } from 'node:test';
import { afterFailure } from './after-failure';

/** What the tests have left open may close by itself for so long. */
const CLOSING_MS = 5000;
/** After a failure nobody waits longer for the rest of a file, which often stumbles over the same thing. */
const AFTER_FAILURE_MS = 50_000;

/* Runs in front of each test file: none holds up the others, whatever its tests have left open or wait for. */

after(() => setTimeout(end, CLOSING_MS).unref());
afterFailure(() => setTimeout(giveUp, AFTER_FAILURE_MS).unref());

function giveUp(): void {
  console.error(`A test failed ${AFTER_FAILURE_MS / 1000} seconds ago, so the rest of its file is given up:`);
  end();
}

function end(): void {
  // Has the runner report the tests that haven't ended as failed, which takes it a moment. Newer ones would wait for
  // them unless they are told that it is final.
  process.emit('beforeExit', true as never);
  setTimeout(() => process.exit(), 500);
}
