import { pending } from '../../match/world/pending';

export function toggleFpsCounter(): void {
  pending('toggleFpsCounter');
}

export function toggleEdgeScroll(): void {
  pending('toggleEdgeScroll');
}

export function toggleAlwaysHpBars(): void {
  pending('toggleAlwaysHpBars');
}

export function toggleBuildMenuTabs(): void {
  pending('toggleBuildMenuTabs');
}

export function toggleHudLook(): void {
  pending('toggleHudLook');
}

export function toggleScreenShake(): void {
  pending('toggleScreenShake');
}

export function toggleHiDpi(): void {
  pending('toggleHiDpi');
}

/** Puts the chosen HUD look on the page. */
export function applyHudLook(): void {
  pending('applyHudLook');
}

/** The master volume's slider moved to `val`, 0 to 100. */
export function setPauseVolume(val: number): void {
  pending('setPauseVolume');
}

/** The music's slider moved to `val`, 0 to 100. */
export function setPauseMusic(val: number): void {
  pending('setPauseMusic');
}

/** Writes who paused the match; no text empties the line. */
export function _setPauseByLabel(text?: string): void {
  pending('_setPauseByLabel');
}

/** Opens or closes the pause menu on this screen only. */
export function _toggleLocalPauseMenu(): void {
  pending('_toggleLocalPauseMenu');
}
