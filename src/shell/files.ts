import { constants, existsSync } from 'node:fs';
import { access, readFile, realpath, rename, rm, stat, writeFile } from 'node:fs/promises';
import type { BridgeAnswer } from '../page/desktop';
import { askForFile, type FileKind } from './dialogs';
import type { GameWindow } from './window';

const MAP: FileKind = { typeName: 'Drovane Map', extension: 'drovanemap', defaultName: 'map.drovanemap' };
const SCENE: FileKind = {
  typeName: 'Drovane Sandbox Scene',
  extension: 'drovanescene',
  defaultName: 'scene.drovanescene',
};
/** The largest scene file that is saved or loaded. No real scene, with its terrain and all its entities, is larger. */
const SCENE_MAX_BYTES = 20 * 1024 * 1024;

export function saveMap(win: GameWindow, text: unknown): Promise<BridgeAnswer> {
  return save(win, 'Save Map', MAP, String(text));
}

export function loadMap(win: GameWindow): Promise<BridgeAnswer> {
  return load(win, 'Load Map', MAP, Number.POSITIVE_INFINITY);
}

export async function saveScene(win: GameWindow, text: unknown): Promise<BridgeAnswer> {
  if (typeof text !== 'string' || Buffer.byteLength(text) > SCENE_MAX_BYTES) {
    return { success: false, error: 'Scene too large' };
  }
  return save(win, 'Save Sandbox Scene', SCENE, text);
}

export function loadScene(win: GameWindow): Promise<BridgeAnswer> {
  return load(win, 'Load Sandbox Scene', SCENE, SCENE_MAX_BYTES);
}

async function save(win: GameWindow, title: string, kind: FileKind, text: string): Promise<BridgeAnswer> {
  try {
    const filePath = await askForFile(win, { saves: true, title, kind });
    if (!filePath) return { success: false, cancelled: true };
    await replaceFile(filePath, text);
    return { success: true, filePath };
  } catch (error) {
    return { success: false, error: (error as Error).message };
  }
}

/** Writes a second file, which then replaces the first: if the disk is full, the old file stays as it was. */
async function replaceFile(filePath: string, text: string): Promise<void> {
  const target = await realpath(filePath).catch(() => filePath);
  // The system would also replace a write-protected file, and the protection would be lost with it.
  if (existsSync(target)) await access(target, constants.W_OK);
  const draft = `${target}.part`;
  try {
    await writeFile(draft, text, { encoding: 'utf8', flush: true });
    await rename(draft, target);
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

async function load(win: GameWindow, title: string, kind: FileKind, maxBytes: number): Promise<BridgeAnswer> {
  try {
    const filePath = await askForFile(win, { saves: false, title, kind });
    if (!filePath) return { success: false, cancelled: true };
    if ((await stat(filePath)).size > maxBytes) return { success: false, error: 'Scene file too large' };
    return { success: true, data: await readFile(filePath, 'utf8') };
  } catch (error) {
    return { success: false, error: (error as Error).message };
  }
}
