import { fogAnyVisibleWithin } from '../vision/queries';
import { TILE } from '../world/match-setup';
import { fog, options, shock, view } from '../world/state';
import { spread } from './chance';

/** A blast is felt up to this distance from the middle of the view, as a share of the view's longer side. */
const REACH_SHARE = 0.75;
/** The share of a shake, and of a flash, that is lost at the distance `REACH_SHARE`. */
const SHAKE_FALLOFF = 0.8;
const FLASH_FALLOFF = 0.7;

/*
 * In the fog, a blast is felt only if the player sees some ground near it: within `SMALL_PROBE` px of a small blast,
 * within at least `BIG_PROBE` px of a big one, and within the dust ring of a nuclear one.
 */
const SMALL_PROBE = 3 * TILE;
const BIG_PROBE = 8 * TILE;
const BIG_SHAKE = 9;
const NUKE_DUST_PX = 1150;
const NUKE_SHAKE = 40;
const NUKE_FLASH = 0.8;

/**
 * Shakes and flashes fade this many times as fast as their duration says, so that little is left at its end. A shake
 * below `SHAKE_ENDS` px, and a flash below the opacity `GLARE_ENDS`, ends at once.
 */
const DECAY = 5;
const SHAKE_ENDS = 0.5;
const GLARE_ENDS = 0.01;

/** Shakes the view by `intensity` px, or less if the cause is far away. The shake fades over `duration` seconds. */
export function triggerScreenShake(intensity: number, duration: number, wx: number, wy: number): void {
  if (!options.screenShakeEnabled) return;
  const probe = intensity < BIG_SHAKE ? SMALL_PROBE : Math.max(BIG_PROBE, (intensity / NUKE_SHAKE) * NUKE_DUST_PX);
  const felt = intensity * shareFelt(wx, wy, probe, SHAKE_FALLOFF);
  if (felt <= shock.shakeIntensity) return;
  shock.shakeIntensity = felt;
  shock.shakeDecay = 1 / duration;
}

/** Flashes the view white at opacity `alpha`. */
export function triggerScreenFlash(alpha: number, duration: number, wx: number, wy: number): void {
  const probe = Math.max(BIG_PROBE, (alpha / NUKE_FLASH) * NUKE_DUST_PX);
  const felt = alpha * shareFelt(wx, wy, probe, FLASH_FALLOFF);
  if (felt <= shock.screenFlashAlpha) return;
  shock.screenFlashAlpha = felt;
  shock.screenFlashDecay = 1 / duration;
}

/** Darkens the edges of the view at opacity `alpha`. */
export function triggerScreenVignette(alpha: number, duration: number, wx: number, wy: number): void {
  const felt = alpha * shareFelt(wx, wy, NUKE_DUST_PX, 0);
  if (felt <= shock.screenVignetteAlpha) return;
  shock.screenVignetteAlpha = felt;
  shock.screenVignetteDecay = 1 / duration;
}

/** The share of a blast's strength that reaches the player; 0 when the blast is out of sight. */
function shareFelt(wx: number, wy: number, probe: number, falloff: number): number {
  const distance = screenFxDist(wx, wy);
  if (distance < 0) return 0;
  if (!fog.noFog && fog.fogMap && !fogAnyVisibleWithin(wx, wy, probe)) return 0;
  return 1 - falloff * distance;
}

/**
 * Distance of a point from the middle of the view: 0 in the middle, 1 at the largest distance at which a blast is felt,
 * −1 beyond that.
 */
function screenFxDist(wx: number, wy: number): number {
  const zoom = view.camZoom > 0 ? view.camZoom : 1;
  const width = view.viewW / zoom;
  const height = view.viewH / zoom;
  const reach = REACH_SHARE * Math.max(width, height);
  const distance = Math.hypot(wx - view.camX - width / 2, wy - view.camY - height / 2);
  return reach === 0 || distance > reach ? -1 : distance / reach;
}

/** One frame of the shake. */
export function updateScreenShake(dt: number): void {
  if (shock.shakeIntensity <= SHAKE_ENDS) {
    shock.shakeX = 0;
    shock.shakeY = 0;
    shock.shakeIntensity = 0;
    return;
  }
  shock.shakeX = spread(shock.shakeIntensity);
  shock.shakeY = spread(shock.shakeIntensity);
  shock.shakeIntensity *= kept(shock.shakeDecay, dt);
}

/** One frame of the flash and the vignette. */
export function updateScreenEffects(dt: number): void {
  shock.screenFlashAlpha = fade(shock.screenFlashAlpha, shock.screenFlashDecay, dt);
  shock.screenVignetteAlpha = fade(shock.screenVignetteAlpha, shock.screenVignetteDecay, dt);
}

function fade(alpha: number, decay: number, dt: number): number {
  const left = alpha * kept(decay, dt);
  return left < GLARE_ENDS ? 0 : left;
}

function kept(decay: number, dt: number): number {
  return Math.max(0, 1 - DECAY * decay * dt);
}
