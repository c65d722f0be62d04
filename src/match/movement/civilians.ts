import type { Unit } from '../world/entity';
import { pending } from '../world/pending';

/** A civilian's life for `dt` seconds, where the match is decided. */
export function civHostTick(e: Unit, dt: number): void {
  pending('civHostTick');
}

/** What a guest's machine shows of it. */
export function civGuestTick(e: Unit, dt: number): void {
  pending('civGuestTick');
}
