/** A whole turn in radians. */
export const TAU = 2 * Math.PI;

export function clamp(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(value, most));
}

export function clamp01(value: number): number {
  return clamp(value, 0, 1);
}

/** The value at `share` of the way between two others. */
export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

/** Makes a share from 0 to 1 rise slowly at the start and at the end. */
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
