import { updateBuildings } from '../../src/match/economy/building-tick';
import { updatePower } from '../../src/match/economy/power';
import { refillFrameLists } from '../../src/match/frame-lists';
import { hooks } from '../../src/match/world/hooks';

const FRAME = 1 / 60;

/** Steps only the buildings and their power, for `seconds`. */
export function runBase(seconds: number): void {
  for (let i = 0; i < Math.round(seconds * 60); i++) {
    refillFrameLists(FRAME);
    updateBuildings(FRAME);
    updatePower();
  }
}

/** Collects the notifications that the player gets from now on. */
export function listen(): string[] {
  const toasts: string[] = [];
  hooks.showNotification = (text) => toasts.push(text);
  return toasts;
}
