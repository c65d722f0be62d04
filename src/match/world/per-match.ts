/*
 * Every record that lasts one match is made by `perMatch`: the match's own records, and the queues, counters and notes
 * that a file keeps beside its functions. So nothing of one match remains in the next.
 */

const renewals: (() => void)[] = [];

/**
 * Makes a record whose fields are set anew by `make` before every match. The record itself stays, so any file may
 * import it. Its lists and maps are replaced, so never keep them in a variable.
 */
export function perMatch<T extends object>(make: () => T): T {
  const record = make();
  renewals.push(() => Object.assign(record, make()));
  return record;
}

/** Renews every record that `perMatch` has made. */
export function forgetLastMatch(): void {
  for (const renew of renewals) renew();
}
