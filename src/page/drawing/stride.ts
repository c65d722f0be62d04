import { TAU } from '../../match/world/numbers';

/** Radians a second of the stride in which all soldiers walk, and the seconds that it takes. */
export const WALK_RATE = 10.5;
export const LOD_ANIM_PERIOD = TAU / WALK_RATE;
