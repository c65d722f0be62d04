import { pending } from '../../match/world/pending';

/** What Alt does with each key, by its physical place: other layouts and a Mac's Option key write other characters. */
export const SB_KEYS: { readonly [code: string]: { kind: string; strike?: string } } = {
  Digit1: { kind: 'strike', strike: 'small' },
  Digit2: { kind: 'strike', strike: 'big' },
  Digit3: { kind: 'strike', strike: 'bomb' },
  Digit4: { kind: 'strike', strike: 'shell' },
  Digit5: { kind: 'strike', strike: 'missile' },
  Digit6: { kind: 'strike', strike: 'scud' },
  Digit7: { kind: 'strike', strike: 'nuke' },
  KeyS: { kind: 'select' },
  KeyG: { kind: 'grab' },
  KeyX: { kind: 'delete' },
  KeyH: { kind: 'heal' },
  KeyK: { kind: 'kill' },
  KeyF: { kind: 'freeze' },
  KeyR: { kind: 'respawn' },
};

/** A press on the map; true when a sandbox tool took it. Button 0 is the left one, 2 the right one. */
export function sbMouseDown(button: number, wx: number, wy: number): boolean {
  return pending('sbMouseDown', false);
}

export function sbMouseMove(wx: number, wy: number): boolean {
  return pending('sbMouseMove', false);
}

export function sbMouseUp(button: number, wx: number, wy: number): boolean {
  return pending('sbMouseUp', false);
}

/** Ends a drag whose release the map never saw; true when one was held. */
export function sbReleaseDrag(commit: boolean): boolean {
  return pending('sbReleaseDrag', false);
}

/** A key-down event; true when the sandbox took it. */
export function sbHotkey(e: KeyboardEvent): boolean {
  return pending('sbHotkey', false);
}

/** A key by its name; true when the sandbox took it. */
export function sbKey(name: string): boolean {
  return pending('sbKey', false);
}

/** Draws the armed tool's marks. */
export function sbDrawOverlay(): void {
  pending('sbDrawOverlay');
}
