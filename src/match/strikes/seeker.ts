import { pending } from '../world/pending';
import type { Missile } from '../world/records/strikes';

/** What a missile homes with. */
export function missileSeeker(m: Missile): 'ir' | 'radar' {
  return pending('missileSeeker', 'radar');
}

/** Moves an arrived missile to the point where it goes off; `r2` is the arrival radius squared, in px². */
export function missileFuze(m: Missile, dt: number, r2: number): void {
  pending('missileFuze');
}

/** The small puff of a missile that goes out without harm. */
export function samFizzleFx(x: number, y: number): void {
  pending('samFizzleFx');
}

/** Notes an impact that guests only have to show. */
export function _missileFxEvent(kind: string, x: number, y: number): void {
  pending('_missileFxEvent');
}
