/** The results of a benchmark by name: numbers, with their unit in the name, or comparisons with other code. */
export type Figures = Record<string, number | Race>;

interface Race {
  /** What our code and the `peer` need for the same work, in ms unless the figure's name has another unit. */
  ours: number;
  peer: number;
  /** `peer` divided by `ours`: above 1, our code is better. */
  ratio: number;
  /** The name of the `peer`, which is the best one that was found. */
  against: string;
}

export function race(ours: number, peer: number, against: string): Race {
  return { ours: round(ours), peer: round(peer), ratio: round(peer / ours), against };
}

interface Spread {
  median: number;
  p95: number;
  max: number;
}

/** The median, the 95th percentile and the maximum, rounded to three decimals. */
export function spreadOf(measurements: Float64Array | number[]): Spread {
  const sorted = Float64Array.from(measurements).sort();
  const at = (share: number) => round(sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? 0);
  return { median: at(0.5), p95: at(0.95), max: at(1) };
}

export function round(value: number): number {
  return Math.round(value * 1000) / 1000;
}
