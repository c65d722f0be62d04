/*
 * Colour texts by the whole numbers they are made of. The same few dozen recur on hundreds of effects in every frame,
 * so each is built once.
 */

/** Damage numbers: red 255, the green level, blue 50. */
export const fxHitStr: string[] = [];

/** Debris: by red level, then by green level; blue 12. */
export const fxDebStr: string[][] = [];
