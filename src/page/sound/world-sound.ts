import { cosmeticRandom } from '../../match/world/random';
import { playBuf, sndAllow } from './engine';
import { FAINTEST, type SoundClass, sndVol } from './placement';
import { type RecordingName, recordings } from './recordings';

/** Missile launches play at half their level, since missiles come in salvos. */
export const MISSILE_VOL = 0.5;

/** The lowest and the highest playback rate. A random rate in between makes each shot sound a little different. */
export type Rates = readonly [from: number, to: number];

/**
 * The volume at which a sound may be played now at this point. It is 0 if the sound is too faint, if too many sounds
 * are playing, or if one with the same key was played less than `gap` seconds ago. A sound that is too faint doesn't
 * delay the next one.
 */
export function admitSound(wx: number, wy: number, kind: SoundClass, key: string, gap: number): number {
  const volume = sndVol(wx, wy, kind);
  return volume >= FAINTEST && sndAllow(key, gap) ? volume : 0;
}

/** Plays a recording, from a point in the world if one is given. Returns false if the recording isn't made yet. */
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
