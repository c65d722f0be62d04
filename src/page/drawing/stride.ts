import { TAU } from '../../match/world/numbers';

/** The stride in which all soldiers walk: radians a second, and seconds for a full cycle. */
export const WALK_RATE = 10.5;
export const LOD_ANIM_PERIOD = TAU / WALK_RATE;
