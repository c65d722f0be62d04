import { pending } from '../../match/world/pending';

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
