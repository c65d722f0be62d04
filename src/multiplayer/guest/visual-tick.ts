import { pending } from '../../match/world/pending';

/** Steps the clocks that only a guest's eye sees, by `dt` game seconds. */
export function mpGuestVisualTick(dt: number): void {
  pending('mpGuestVisualTick');
}

/** The multiplayer part of the HUD's refresh. */
export function updateHudMp(): void {
  pending('updateHudMp');
}
