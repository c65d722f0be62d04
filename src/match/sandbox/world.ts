import { releaseEffect } from '../effects/pool';
import { askForWholeRepaint } from '../vision/fog';
import { FOG_HIDDEN, FOG_SEEN, FOG_VISIBLE } from '../world/match-setup';
import { field, fog } from '../world/state';
import { sbOn } from './mode';
import { removeAll } from './tools/removal';

/** Makes all ground known that nobody has seen yet. */
export function sbReveal(): boolean {
  return sbOn() && rewriteFog(FOG_HIDDEN, FOG_SEEN);
}

/** Without fog everything is on show; with it, what nobody sees is remembered. */
export function sbSetFog(on: boolean): boolean {
  if (!sbOn()) return false;
  fog.noFog = !on;
  if (on) return dimSight();
  rewriteFog(FOG_HIDDEN, FOG_VISIBLE);
  return rewriteFog(FOG_SEEN, FOG_VISIBLE);
}

/** What was seen until now is only remembered, until somebody sees it again. */
export function dimSight(): boolean {
  return rewriteFog(FOG_VISIBLE, FOG_SEEN);
}

/** False where there is no fog at all. */
function rewriteFog(from: number, to: number): boolean {
  const { fogMap } = fog;
  if (!fogMap) return false;
  for (let tile = 0; tile < fogMap.length; tile++) if (fogMap[tile] === from) fogMap[tile] = to;
  askForWholeRepaint();
  return true;
}

/** Removes everything that any side has, with its missiles, and tells how many. */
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
