import type { Surface2D } from '../types';

/**
 * The surface's transform before a painter changes it. `resetTransform` sets it again, which is faster than `save` and
 * `restore`.
 */
export const base = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };

export function captureTransform(ctx: Surface2D): void {
  const { a, b, c, d, e, f } = ctx.getTransform();
  base.a = a;
  base.b = b;
  base.c = c;
  base.d = d;
  base.e = e;
  base.f = f;
}

export function resetTransform(ctx: Surface2D): void {
  ctx.setTransform(base.a, base.b, base.c, base.d, base.e, base.f);
}
