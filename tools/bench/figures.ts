/** What a benchmark found: plain numbers with their unit in the name, and races against a peer. */
export type Figures = Record<string, number | Race>;

interface Race {
  /** What each needs for the same work: milliseconds, unless the name says otherwise. */
  ours: number;
  peer: number;
  /** The peer's need divided by ours: above 1 we win. */
  ratio: number;
  /** The best peer that was found. */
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

/** How a list of measurements in ms is spread, rounded to what matters. */
export function spreadOf(measurements: Float64Array | number[]): Spread {
  const sorted = Float64Array.from(measurements).sort();
  const at = (share: number) => round(sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? 0);
  return { median: at(0.5), p95: at(0.95), max: at(1) };
}

export function round(value: number): number {
  return Math.round(value * 1000) / 1000;
}
