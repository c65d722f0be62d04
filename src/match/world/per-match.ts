/*
 * Every record that lasts one match is made by `perMatch`: the match's own records, and the queues, counters and notes
 * that a file keeps beside its functions. So the next match can't find anything of the last one.
 */

const renewals: (() => void)[] = [];

/**
 * A record that every match finds as `make` gives it. The record itself stays, so anybody may import it; what it holds
 * is replaced, so never keep its lists or maps in a variable.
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
