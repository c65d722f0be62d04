import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';

/** A lit rectangle. */
export function _rigBox(x: number, y: number, w: number, h: number, fill: string, lite?: string, dark?: string): void {
  pending('_rigBox');
}

/** An accommodation block with rows of windows. */
export function _rigQuarters(x: number, y: number, w: number, h: number, rows: number): void {
  pending('_rigQuarters');
}

/** A site cabin. */
export function _rigCabin(x: number, y: number, w: number, h: number): void {
  pending('_rigCabin');
}

/** A rack of two pipes. */
export function _rigPipe(x0: number, y0: number, x1: number, y1: number): void {
  pending('_rigPipe');
}

/** A standing tank seen from above. */
export function _rigTank(x: number, y: number, r: number, colr: string, lite: string): void {
  pending('_rigTank');
}

/** A gravel pad; the seed places its stones. */
export function _rigGravel(x: number, y: number, w: number, h: number, seed: number): void {
  pending('_rigGravel');
}

/** A ring of foam around something that stands in the sea; `a` is the opacity to go back to. */
export function _rigWash(
  x: number,
  y: number,
  rx: number,
  ry: number,
  t: number,
  seed: number,
  alpha: number,
  a: number,
): void {
  pending('_rigWash');
}

/** The platform's drilling tower, `s` half its width. */
export function _rigDerrick(x: number, y: number, s: number, h: number): void {
  pending('_rigDerrick');
}

/** The derrick's mast; answers the y of its crown. */
export function _rigMast(
  x: number,
  y: number,
  s: number,
  h: number,
  dk: string,
  lt: string,
  acc: string,
  taper?: number,
): number {
  return pending('_rigMast', y - h);
}

/** A flare's flame with its smoke; `a` is the opacity to go back to. */
export function _rigFlame(x: number, y: number, t: number, seed: number, windX: number, a: number, sc = 1): void {
  pending('_rigFlame');
}

/** A helideck. */
export function _rigHelideck(x: number, y: number, r: number, t: number): void {
  pending('_rigHelideck');
}

/** A pedestal crane; the boom's angle in radians. */
export function _rigCrane(x: number, y: number, ang: number, len: number): void {
  pending('_rigCrane');
}

/** A blinking navigation light; `a` is the opacity to go back to. */
export function _rigNav(x: number, y: number, t: number, phase: number, colr: string, a: number): void {
  pending('_rigNav');
}

/** Exhaust puffs; `a` is the opacity to go back to. */
export function _rigPuffs(
  x: number,
  y: number,
  t: number,
  seed: number,
  colr: string,
  n: number,
  rise: number,
  drift: number,
  size: number,
  alpha: number,
  a: number,
): void {
  pending('_rigPuffs');
}

/** A lit block on the isometric ground. */
export function _isoBox(
  a0: number,
  b0: number,
  a1: number,
  b1: number,
  h: number,
  roof: string,
  wallL?: string,
  wallR?: string,
): void {
  pending('_isoBox');
}

/** A standing cylinder; answers the middle and radii of its top. */
export function _isoCyl(
  a: number,
  b: number,
  rr: number,
  h: number,
  colr: string,
  cap?: string,
): [x: number, y: number, rx: number, ry: number] {
  return pending('_isoCyl', [0, 0, 0, 0]);
}

/** A paved rectangle of ground. */
export function _isoGround(a0: number, b0: number, a1: number, b1: number, seed: number, colr: string): void {
  pending('_isoGround');
}

/** A fan on a roof, its blades turned by an angle in radians. */
export function _isoRoofFan(a: number, b: number, h: number, rr: number, ang: number): void {
  pending('_isoRoofFan');
}

/** A transformer. */
export function _isoTransformer(a: number, b: number): void {
  pending('_isoTransformer');
}

/** A site cabin on the isometric ground. */
export function _isoCabin(a0: number, b0: number, a1: number, b1: number, h: number): void {
  pending('_isoCabin');
}

/** A wellhead; answers the point that its steam rises from. */
export function _isoWellhead(a: number, b: number, wheel: string): Point {
  return pending('_isoWellhead', { x: 0, y: 0 });
}

/** A run of pipe at a height over ground points. */
export function _isoPipe(points: [a: number, b: number][], h: number, colr: string, w: number): void {
  pending('_isoPipe');
}

/** Steam or smoke; `a` is the opacity to go back to. */
export function _isoPuffs(
  x: number,
  y: number,
  t: number,
  seed: number,
  colr: string,
  n: number,
  rise: number,
  drift: number,
  size: number,
  alpha: number,
  a: number,
): void {
  pending('_isoPuffs');
}
