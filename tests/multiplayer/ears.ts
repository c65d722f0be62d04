import { hooks } from '../../src/match/world/hooks';
import { mpRecordAttack, mpRecordImpact } from '../../src/multiplayer/host/events';
import * as explosions from '../../src/page/sound/explosions';
import * as gunfire from '../../src/page/sound/gunfire';
import * as launches from '../../src/page/sound/launches';

/** The sounds of shots and launches, without those of what they hit. */
export const SHOTS = /^play.*(Shot|Launch|Sound)$/;

/**
 * Connects the sounds of battle as the page does, so that a host also records them for its guests. Returns a list to
 * which every sound is added when it is played.
 */
export function listen(sounds = /^play/): string[] {
  const heard: string[] = [];
  for (const [name, play] of Object.entries({ ...explosions, ...gunfire, ...launches })) {
    if (!sounds.test(name)) continue;
    const sound = (x: number, y: number, ...rest: unknown[]) => {
      const kind = typeof rest[0] === 'string' ? `${name} of ${rest[0]}` : name;
      heard.push(`${kind} at ${Math.round(x)}, ${Math.round(y)}`);
      (play as (...args: unknown[]) => void)(x, y, ...rest);
    };
    Object.assign(hooks, { [name]: sound });
  }
  hooks.recordLaunch = launches.sndRecordLaunch;
  hooks.recordAttack = mpRecordAttack;
  hooks.recordImpact = mpRecordImpact;
  return heard;
}
