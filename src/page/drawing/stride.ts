import { TAU } from '../../match/world/numbers';

/** How fast all soldiers move their legs, in radians a second, and the seconds that one full stride takes. */
export const WALK_RATE = 10.5;
export const LOD_ANIM_PERIOD = TAU / WALK_RATE;
