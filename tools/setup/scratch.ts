import { rmSync } from 'node:fs';
import { onExit } from 'signal-exit';

/** Has a folder go with this process, after Ctrl+C too. Answers with what removes it at once. */
export function removeAtExit(folder: string): () => void {
  const remove = () => rmSync(folder, { recursive: true, force: true });
  const forget = onExit(remove);
  return () => {
    forget();
    remove();
  };
}
