import { cosmeticRandom } from '../../match/world/random';
import { playBuf, sndAllow } from './engine';
import { FAINTEST, type SoundClass, sndVol } from './placement';
import { type RecordingName, recordings } from './recordings';

/** Every launch plays at half its level: rockets come in salvos. */
export const MISSILE_VOL = 0.5;

/** A playback rate is drawn between these, so that no two shots sound quite alike. */
export type Rates = readonly [from: number, to: number];

/**
 * The volume of a sound that may be made now at this point; 0 for one that nobody hears or that comes too soon. A sound
 * out of earshot never holds back another with the same key.
 */
export function admitSound(wx: number, wy: number, kind: SoundClass, key: string, gap: number): number {
  const volume = sndVol(wx, wy, kind);
  return volume >= FAINTEST && sndAllow(key, gap) ? volume : 0;
}

/** Plays a recording, placed in the world if a point is given; false while it isn't made yet. */
export function playRecording(
  name: RecordingName,
  volume: number,
  rates: Rates,
  wx?: number,
  wy?: number,
  kind?: SoundClass,
): boolean {
  const buffer = recordings[name];
  if (!buffer) return false;
  playBuf(buffer, volume, between(...rates), wx, wy, kind);
  return true;
}

export function between(from: number, to: number): number {
  return from + (to - from) * cosmeticRandom();
}
