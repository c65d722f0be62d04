import { randomBetween } from '../../world/random';
import type { Point } from '../../world/records/geometry';

/**
 * A warhead that the side has fired. Ground forces may attack after it, and no other warhead is fired there for a
 * while.
 */
export interface NukeStrikeNote extends Point {
  time: number;
  followedUp: boolean;
  pushExploited: boolean;
}

/** What an opponent remembers of its missiles. */
export type Strikes = ReturnType<typeof freshStrikes>;

export function freshStrikes() {
  return {
    aiMissileTimer: randomBetween(0, 3),
    nukeCooldown: 0,
    nukeStrikeLog: [] as NukeStrikeNote[],
    chatNukeReadySaid: false,
    aiTacticalTimer: randomBetween(0, 4),
  };
}
