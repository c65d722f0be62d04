import { pending } from '../world/pending';
import type { Missile } from '../world/records/strikes';

/**
 * One step of an interceptor; true once it is spent. It takes a missile that it shot down out of the air itself; the
 * caller takes the interceptor out.
 */
export function flyInterceptor(m: Missile, dt: number, onScreen: boolean): boolean {
  return pending('flyInterceptor', false);
}
