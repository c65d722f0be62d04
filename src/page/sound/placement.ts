import { isOutOfSight } from '../../match/vision/queries';
import { ZOOM_MAX } from '../../match/world/match-setup';
import { view } from '../../match/world/state';
import { audio } from './audio';

/*
 * Finds the volume, the muffling and the left or right position of a sound from its point in the world. The player
 * listens from the middle of the view.
 */

/**
 * `range`: how far away a kind of sound is heard, in world pixels (0: everywhere). `muffle`: how strongly distance
 * muffles it.
 */
const SND_CLASS = {
  ui: { range: 0, muffle: 0 },
  engine: { range: 900, muffle: 1 },
  rifle: { range: 1000, muffle: 1 },
  mg: { range: 1350, muffle: 0.95 },
  cannon: { range: 2000, muffle: 0.8 },
  artillery: { range: 3000, muffle: 0.65 },
  missile: { range: 3200, muffle: 0.65 },
  blast: { range: 3600, muffle: 0.6 },
  nuke: { range: 12000, muffle: 0.35 },
} as const;

export type SoundClass = keyof typeof SND_CLASS;

/** A sound whose volume is below this isn't played. */
export const FAINTEST = 0.03;

const SND_NEAR_HZ = 20000;
const SND_FAR_HZ = 420;
/** The share of its range over which a sound is heard at full volume. */
const SND_FULL_FRAC = 0.14;
/** Below this zoom, sounds get no quieter. */
const SND_ZOOM_FLOOR = 0.5;
const SND_PAN_MAX = 0.55;

/** The volume at which a sound at this point is heard, 0 to 1.1. */
export function sndVol(wx: number, wy: number, kind: SoundClass = 'cannon'): number {
  if (!audio.audioCtx || audio.audioMuted) return 0;
  const { range } = SND_CLASS[kind];
  if (range <= 0) return 1;
  if (isOutOfSight(wx, wy)) return 0;
  const distance = sndDist(wx, wy);
  if (distance >= range) return 0;
  const full = range * SND_FULL_FRAC;
  const zoomGain = sndZoomGain();
  if (distance <= full) return zoomGain;
  return (1 - (distance - full) / (range - full)) ** 1.6 * zoomGain;
}

/** The frequency in Hz above which a sound from this point is muffled. */
export function sndCutoff(wx: number, wy: number, kind: SoundClass = 'cannon'): number {
  const { range, muffle } = SND_CLASS[kind];
  if (range <= 0 || muffle <= 0) return SND_NEAR_HZ;
  const share = Math.min(sndDist(wx, wy), range) / range;
  const distance = Math.max(0, (share - SND_FULL_FRAC) / (1 - SND_FULL_FRAC));
  const dulled = Math.min(1, distance * muffle + Math.max(0, 1 - sndZoomGain()) * 0.5);
  return dulled <= 0.01 ? SND_NEAR_HZ : SND_NEAR_HZ * (SND_FAR_HZ / SND_NEAR_HZ) ** dulled;
}

/** Where a sound is heard between left (below 0) and right (above 0). */
export function sndPan(wx: number): number {
  const half = view.viewW / (2 * (view.camZoom || 1));
  if (!(half > 0)) return 0;
  const side = (wx - (view.camX + half)) / half;
  return Math.min(1, Math.max(-1, side)) * SND_PAN_MAX;
}

/** A point's distance from the middle of the view, in world pixels. */
export function sndDist(wx: number, wy: number): number {
  const zoom = view.camZoom || 1;
  return Math.hypot(wx - (view.camX + view.viewW / (2 * zoom)), wy - (view.camY + view.viewH / (2 * zoom)));
}

/** Zoomed in, sounds are a little louder; zoomed out, they are clearly quieter. */
function sndZoomGain(): number {
  const zoom = Math.max(0.01, view.camZoom || 1);
  if (zoom >= 1) return 1 + 0.1 * Math.min(1, (zoom - 1) / (ZOOM_MAX - 1));
  const share = Math.max(0, (zoom - SND_ZOOM_FLOOR) / (1 - SND_ZOOM_FLOOR));
  return 0.7 + 0.3 * share * share * (3 - 2 * share);
}
