import { pending } from '../../match/world/pending';

/** Closes the open save prompt, if there is one. */
export function closeSaveMapPrompt(): void {
  pending('closeSaveMapPrompt');
}

/** Loads a map file that the player picks and updates the set-up screen. */
export async function handleLoadMap(): Promise<void> {
  pending('handleLoadMap');
}

/** Makes the prompt that names a saved map, hidden. */
export function mountMapPrompts(): void {
  pending('mountMapPrompts');
}
