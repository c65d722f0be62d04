import { NOT_YET } from '../../world/rules';

/*
 * The oil of a rich side goes into aircraft, missiles and what guards against them. While those can't be built yet, it
 * has to go somewhere else: the side feels rich sooner and puts more of everything else in their place.
 */

/** How much more a barrel counts then. */
const IDLE_OIL_WEIGHT = 4;

/** Whether a rich side still lacks something to spend its oil on. */
export function lacksOutlets(): boolean {
  return NOT_YET.has('AIRFIELD') || NOT_YET.has('MISSILE_LAUNCHER');
}

/** The bank by which a side judges how rich it is. */
export function feltBank(oil: number): number {
  return lacksOutlets() ? oil * IDLE_OIL_WEIGHT : oil;
}
