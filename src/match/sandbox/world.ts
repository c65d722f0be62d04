import { releaseEffect } from '../effects/pool';
import { rewriteFog, setFog } from '../vision/whole-map';
import { FOG_SEEN } from '../world/match-setup';
import { field } from '../world/state';
import { sbOn } from './mode';
import { removeAll } from './tools/removal';

/** Marks the whole map as explored. */
export function sbReveal(): boolean {
  return sbOn() && rewriteFog((sight) => Math.max(sight, FOG_SEEN));
}

export function sbSetFog(on: boolean): boolean {
  return sbOn() && setFog(on);
}

/** Removes all missiles and all sides' units and buildings; returns the number of units and buildings. */
export function sbClearMap(): number {
  if (sbOn()) field.missiles.length = 0;
  return removeAll(() => true);
}

/** Clears away craters, wrecks, smoke and radiation. */
export function sbClearEffects(): boolean {
  if (!sbOn()) return false;
  for (let i = field.effects.length - 1; i >= 0; i--) releaseEffect(i);
  field.remains.length = 0;
  field.radiationClouds.length = 0;
  return true;
}
