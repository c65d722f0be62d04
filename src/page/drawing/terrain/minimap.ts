import { pending } from '../../../match/world/pending';

/** Fits the panel and the picture to each other. */
export function _syncMinimapSize(): void {
  pending('_syncMinimapSize');
}

/** Draws the whole minimap. */
export function renderMinimap(): void {
  pending('renderMinimap');
}
