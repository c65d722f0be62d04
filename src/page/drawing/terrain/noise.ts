import { ease } from '../../../match/world/numbers';
import { ground } from '../../../match/world/state';

/** A value in [0, 1] for a point with whole coordinates. */
export function nHash(x: number, y: number): number {
  const p = (Math.imul(x, 374761393) + Math.imul(y, 668265263)) | 0;
  const q = (Math.imul(x, 1274126177) + Math.imul(y, 1911520717)) >> 13;
  const n = p ^ q;
  return (Math.imul(n ^ (n >> 16), 2246822519) & 32767) / 32767;
}

/** Smooth noise in [0, 1]. */
export function sn(x: number, y: number): number {
  const ix = Math.floor(x);
  const iy = Math.floor(y);
  const sx = ease(x - ix);
  const sy = ease(y - iy);
  const a = nHash(ix, iy);
  const b = nHash(ix + 1, iy);
  const c = nHash(ix, iy + 1);
  const d = nHash(ix + 1, iy + 1);
  return a + (b - a) * sx + (c - a) * sy + (a - b - c + d) * sx * sy;
}

/** `o` layers of noise, each finer and fainter than the one before. */
export function fbm(x: number, y: number, o: number): number {
  let sum = 0;
  let amplitude = 0.5;
  let frequency = 1;
  for (let i = 0; i < o; i++) {
    sum += amplitude * sn(x * frequency, y * frequency);
    amplitude /= 2;
    frequency *= 2;
  }
  return sum;
}

/**
 * A number from 0 to 255, computed from two whole numbers and a salt. It makes tiles look different from each other,
 * but each tile always looks the same.
 */
export function hash(a: number, b: number, s: number): number {
  const n = Math.imul(a, 374761393) ^ Math.imul(b, 668265263) ^ Math.imul(s, 2246822519);
  // The low bits of `n` form regular patterns from tile to tile, which would show in rows of small things.
  return Math.imul(n ^ (n >>> 15), 2246822519) >>> 24;
}

/**
 * A tile's own random byte. The map's variation repeats every 32 tiles, so it alone would put flowers and stones in
 * rows.
 */
export function tileByte(tx: number, ty: number): number {
  return (ground.tileVariation?.[ty * ground.MAP_W + tx] ?? 0) ^ hash(tx, ty, 1);
}
