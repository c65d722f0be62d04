import { afterEach } from 'node:test';

/** Does something after each test that has failed. */
export function afterFailure(act: () => unknown): void {
  afterEach(async (context) => {
    // Node's types don't know `passed` yet.
    const { passed } = context as { passed?: boolean };
    if (passed === false) await act();
  });
}
