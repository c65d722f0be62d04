/** A whole turn in radians. */
export const TAU = 2 * Math.PI;

export function clamp(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(value, most));
}

export function clamp01(value: number): number {
  return clamp(value, 0, 1);
}

/** The value at that share of the way between two others. */
export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

/** Turns a share from 0 to 1 into one that starts and ends gently. */
export function ease(share: number): number {
  return share * share * (3 - 2 * share);
}

/** `ease` for a share that may lie outside 0 to 1. */
export function eased(share: number): number {
  return ease(clamp01(share));
}

/** The part after the decimal point. */
export function fraction(value: number): number {
  return value - Math.floor(value);
}
