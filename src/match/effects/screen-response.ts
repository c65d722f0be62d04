import { pending } from '../world/pending';

/** Shakes the view by `intensity` px, dying away over `duration` seconds; a far cause shakes less. */
export function triggerScreenShake(intensity: number, duration: number, wx?: number, wy?: number): void {
  pending('triggerScreenShake');
}

/** Flashes the view white at opacity `alpha`. */
export function triggerScreenFlash(alpha: number, duration: number, wx?: number, wy?: number): void {
  pending('triggerScreenFlash');
}

/** Darkens the edges of the view at opacity `alpha`. */
export function triggerScreenVignette(alpha: number, duration: number, wx?: number, wy?: number): void {
  pending('triggerScreenVignette');
}

/** One frame of the shake. */
export function updateScreenShake(dt: number): void {
  pending('updateScreenShake');
}

/** One frame of the flash and the vignette. */
export function updateScreenEffects(dt: number): void {
  pending('updateScreenEffects');
}
