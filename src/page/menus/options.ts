import { pending } from '../../match/world/pending';

/** Writes the state of the switches on their buttons. */
export function _syncOptionButtons(): void {
  pending('_syncOptionButtons');
}

/** Applies and stores a UI scale: `auto`, `small`, `medium`, `large` or `xlarge`. */
export function setUIScale(scale: string): void {
  pending('setUIScale');
}

/** Stores the settings. */
export function _saveSettings(): void {
  pending('_saveSettings');
}

/** Applies the valid fields of the stored settings. */
export function _loadSettings(): void {
  pending('_loadSettings');
}

/** Opens the options over the main menu. */
export function openMenuOptions(): void {
  pending('openMenuOptions');
}

/** Closes the options that were opened over the main menu. */
export function closeMenuOptions(): void {
  pending('closeMenuOptions');
}
