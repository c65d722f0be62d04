import { rmSync } from 'node:fs';
import { onExit } from 'signal-exit';

/** Removes a folder when this process ends, even by Ctrl+C. Returns a function that removes it at once. */
export function removeAtExit(folder: string): () => void {
  const remove = () => rmSync(folder, { recursive: true, force: true });
  const forget = onExit(remove);
  return () => {
    forget();
    remove();
  };
}
