import { pending } from '../world/pending';

/** Ages the radiation clouds by `dt` seconds and lets them harm whoever stands inside. */
export function updateRadiationClouds(dt: number): void {
  pending('updateRadiationClouds');
}
