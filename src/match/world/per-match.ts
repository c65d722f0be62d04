/*
 * Every record that lasts one match is made by `perMatch`: the match's own records, and the queues, counters and notes
 * that a file keeps beside its functions. So the next match can't find anything of the last one.
 */

const renewals: (() => void)[] = [];

/**
 * Makes a record whose fields are set anew by `make` before every match. The record itself stays, so anybody may import
 * it; its lists and maps are replaced, so never keep them in a variable.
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
