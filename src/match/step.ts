import { pending } from './world/pending';

/** What comes before a frame's simulation on every machine: the clock and the world's effects on the view. */
export function prepareFrame(dt: number): void {
  pending('prepareFrame');
}

/** The frame's simulation, where the match is decided: `dt` seconds of game time. */
export function simulateFrame(dt: number): void {
  pending('simulateFrame');
}

/** What follows on every machine: ageing, fog and the sweeps. */
export function finishFrame(dt: number): void {
  pending('finishFrame');
}

/** The share of a 60 Hz frame that a pass of `dt` seconds stands for. */
export function _frameTick60Of(dt: number): number {
  return pending('_frameTick60Of', 1);
}

/** A puff that starts at this world point can be seen. */
export function _fxSpawnInView(x: number, y: number): boolean {
  return pending('_fxSpawnInView', true);
}
