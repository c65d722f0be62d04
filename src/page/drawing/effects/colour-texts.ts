/*
 * Colour texts, indexed by their red or green levels. Hundreds of effects use the same few dozen colours in every
 * frame, so each text is built once.
 */

/** Damage numbers: by green level; red 255, blue 50. */
export const fxHitStr: string[] = [];

/** Debris: by red level, then by green level; blue 12. */
export const fxDebStr: string[][] = [];
