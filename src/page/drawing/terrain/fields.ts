import { pending } from '../../../match/world/pending';

/** Water depth at a world pixel, in tiles. */
export function _waterSample(px: number, py: number): number {
  return pending('_waterSample', 0);
}

/** Distance from the waterline at a world pixel: above 0 on land. */
export function _shoreSample(px: number, py: number): number {
  return pending('_shoreSample', 0);
}

/** Value noise in [0, 1]. */
export function _sn(x: number, y: number): number {
  return pending('_sn', 0.5);
}

/** The sum of several octaves of noise. */
export function _fbm(x: number, y: number, o: number): number {
  return pending('_fbm', 0.5);
}

/** 0 to 255 from two whole numbers and a salt. */
export function hash(a: number, b: number, s: number): number {
  return pending('hash', 0);
}
