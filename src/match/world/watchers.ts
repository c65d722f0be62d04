import type { Entity, Unit } from './entity';
import type { SeatKey, SideKey } from './match-setup';
import type { Attacker } from './records/effects';
import type { MissileLaunch } from './records/strikes';

/**
 * The functions through which computer opponents learn what happens in a match. The opponents set them when the match
 * starts. The code that reports an event skips a missing function. Some functions are called for every hit of a battle,
 * so they must not allocate memory.
 */
export const watchers: Watchers = {};

export interface Watchers {
  /**
   * The damage has already been subtracted from the target's hit points. `shooter` is the attacker or, if the attacker
   * is inside a bunker or a transport, that bunker or transport.
   */
  entityHit?(target: Entity, damage: number, attacker: Attacker, shooter: Attacker): void;
  /**
   * Called for every death, even by friendly fire, but not for animals and Shadow Drones. `value` is what the victim's
   * type costs.
   */
  entityDied?(victim: Entity, attacker: Attacker | null, value: number): void;
  shadowDroneShotDown?(drone: Unit, attacker: Attacker | null): void;
  /** A strategic missile came down near buildings of that side. */
  baseStruck?(victim: SeatKey, missile: MissileLaunch, isNuclear: boolean): void;
  unitFielded?(unit: Unit): void;
  /**
   * Whether the opponent that plays `side` may aim at the target; undefined for a side without an opponent. This is the
   * only function here that returns something.
   */
  mayAimAt?(side: SideKey, target: Entity): boolean | undefined;
}
