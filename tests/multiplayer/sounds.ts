import { hooks } from '../../src/match/world/hooks';
import { mpRecordAttack, mpRecordImpact } from '../../src/multiplayer/host/events';
import { seatSees } from '../../src/multiplayer/host/team-vision';
import * as explosions from '../../src/page/sound/explosions';
import * as gunfire from '../../src/page/sound/gunfire';
import * as launches from '../../src/page/sound/launches';

/** Lets the match play its sounds and record them for guests, as on the page, and calls `note` for each sound. */
export function listen(note: (sound: string, x: number, y: number) => void): void {
  for (const [name, play] of Object.entries({ ...gunfire, ...launches, ...explosions })) {
    if (!name.startsWith('play')) continue;
    const sound = (x: number, y: number, ...rest: never[]) => {
      note(name, x, y);
      (play as (...args: unknown[]) => void)(x, y, ...rest);
    };
    Object.assign(hooks, { [name]: sound });
  }
  hooks.recordLaunch = launches.sndRecordLaunch;
  hooks.recordAttack = mpRecordAttack;
  hooks.recordImpact = mpRecordImpact;
  hooks.seatSees = seatSees;
}
