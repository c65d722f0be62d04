import { sbSay } from '../../match/sandbox/mode';
import { sbDecodeScene } from '../../match/sandbox/scene-reader';
import { sbEncodeScene } from '../../match/sandbox/scene-writer';
import { clock, field, match } from '../../match/world/state';
import { BAD_NEWS, SAVED } from '../../match/world/tones';
import { showGameConfirm } from '../ui/confirm';
import { el } from '../ui/element';
import { whileDialogIsOpen } from '../ui/file-dialog';
import { startScene } from './set-up';

/*
 * Scenes are saved and loaded with the desktop version's file dialogs, or with a browser's downloads and file picker.
 */

/** Asks where to save the sandbox as a scene, and tells the player whether it was saved. */
export async function saveScene(): Promise<void> {
  const text = orTell('Cannot save scene', () => sbEncodeScene(`Sandbox scene ${nowInUtc()}`));
  if (text === null) return;
  const files = globalThis.desktopAPI;
  if (!files) {
    download(text);
    sbSay('Scene downloaded', SAVED);
    return;
  }
  const { success, cancelled, error } = await whileDialogIsOpen(files.saveScene(text));
  if (success) sbSay('Scene saved', SAVED);
  else if (!cancelled) sbSay(`Save failed: ${error ?? 'unknown'}`, BAD_NEWS);
}

/** Asks for a scene file and starts the sandbox anew from it. If the file is invalid, nothing changes. */
export async function loadScene(): Promise<void> {
  const text = await (globalThis.desktopAPI ? openFile() : pickFile());
  if (text === null) return;
  const scene = orTell('Cannot load scene', () => sbDecodeScene(text));
  // The player may have left the sandbox while the dialog was open.
  if (!scene || !match.sandboxMode) return;
  const isNothingLost = !clock.gameRunning || field.entities.every(({ side }) => side === 'neutral');
  if (isNothingLost) startScene(scene);
  else showGameConfirm('Load the scene?\nIt takes the place of everything on the map.', () => startScene(scene));
}

/** Runs `attempt`. If it fails, the player is told why, and the result is null. */
function orTell<T>(what: string, attempt: () => T): T | null {
  try {
    return attempt();
  } catch (error) {
    sbSay(`${what}: ${(error as Error).message}`, BAD_NEWS);
    return null;
  }
}

/** To the minute: "2026-12-21 18:15". */
function nowInUtc(): string {
  return new Date().toISOString().slice(0, 16).replace('T', ' ');
}

async function openFile(): Promise<string | null> {
  const { success, cancelled, error, data } = await whileDialogIsOpen(globalThis.desktopAPI!.loadScene());
  if (!success && !cancelled) sbSay(`Load failed: ${error ?? 'unknown'}`, BAD_NEWS);
  return success ? (data ?? '') : null;
}

// ---------------------------------------------------------------- in a browser

/** The text is kept this long, since the browser reads it only after the click. */
const KEPT_MS = 5000;

function download(text: string): void {
  const href = URL.createObjectURL(new Blob([text], { type: 'application/json' }));
  el('a', { props: { href, download: 'scene.drovanescene' } }).click();
  setTimeout(() => URL.revokeObjectURL(href), KEPT_MS);
}

function pickFile(): Promise<string | null> {
  return new Promise((resolve) => {
    const picker = el('input', {
      props: { type: 'file', accept: '.drovanescene,application/json' },
      on: {
        change: () => resolve(picker.files?.[0]?.text().catch(() => null) ?? null),
        cancel: () => resolve(null),
      },
    });
    picker.click();
  });
}
