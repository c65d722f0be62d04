import { after } from 'node:test';
import { afterFailure } from './after-failure';

/** Sockets, timers and the like that the tests have left open get this long to close by themselves. */
const CLOSING_MS = 5000;
/** After a failure, the rest of the file has this long to end, since it often fails for the same reason. */
const AFTER_FAILURE_MS = 50_000;

/* Runs before each test file, so that no file holds up the others, whatever its tests have left open or wait for. */

after(() => setTimeout(end, CLOSING_MS).unref());
afterFailure(() => setTimeout(giveUp, AFTER_FAILURE_MS).unref());

function giveUp(): void {
  console.error(`A test failed ${AFTER_FAILURE_MS / 1000} seconds ago, so the rest of its file is given up:`);
  end();
}

function end(): void {
  // Makes the runner report unfinished tests as failed, which takes a moment. Without `true`, newer runners would go on
  // waiting for these tests.
  process.emit('beforeExit', true as never);
  setTimeout(() => process.exit(), 500);
}
