import { pending } from '../../match/world/pending';

/** Shows the hotkeys panel. */
export function openKeybindPanel(): void {
  pending('openKeybindPanel');
}

/** Hides the hotkeys panel and stops listening for keys. */
export function closeKeybindPanel(): void {
  pending('closeKeybindPanel');
}

/** Makes the hotkeys panel, hidden. */
export function mountHotkeys(): void {
  pending('mountHotkeys');
}
