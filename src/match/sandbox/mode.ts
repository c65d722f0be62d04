import { hooks } from '../world/hooks';
import { perMatch } from '../world/per-match';
import { clock, match } from '../world/state';
import { SANDBOX } from '../world/tones';
import type { DecodedScene } from './scene';

/** What the next sandbox starts with: the choices of its set-up screen. */
export const setUp = {
  fogOn: false,
  /** The scene that `openSandbox` puts into the new sandbox; it clears this field. */
  scene: null as DecodedScene | null,
};

/** The oil that every side begins with. */
export const ABUNDANT_OIL = 99_999;

/** Whether a sandbox is running on this machine. Functions that change its world check this first. */
export function sbOn(): boolean {
  return match.sandboxMode && !match.isMultiplayer;
}

const SAY_MS = 2500;

/** Tells the player something in the sandbox's own colour. */
export function sbSay(text: string, colour = SANDBOX): void {
  hooks.showNotification?.(text, colour, SAY_MS);
}

// ---------------------------------------------------------------- freezing

/** How fast the time went before it was stopped. */
const pace = perMatch(() => ({ timeScale: 1 }));

/** Whether time stands still in a sandbox. The sandbox's tools still work then; any speed above 0 starts time again. */
export function sbFrozen(): boolean {
  return match.sandboxMode && clock.timeScale === 0;
}

/** Stops the time, or lets it go on as fast as before; false without a sandbox. */
export function sbSetFrozen(on: boolean): boolean {
  if (!sbOn()) return false;
  if (on === sbFrozen()) return true;
  if (on) pace.timeScale = clock.timeScale;
  clock.timeScale = on ? 0 : pace.timeScale;
  return true;
}
