import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';
import { dreadMountsTick } from './dreadnought';
import { _bsVlsTick } from './strike-salvos';

/**
 * What a unit fires besides its main gun. Each of these mounts has a clock and a target of its own, whatever the unit
 * is doing. `reach` is the main gun's, in px.
 */
export function fireSecondMounts(e: Unit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  if (udef.battleshipCannons && udef.missileRange) _bsVlsTick(e, udef, dt);
  else if (udef.megaTank) megaMountsTick(e, udef, attack, reach, dt);
  else if (udef.dreadnought) dreadMountsTick(e, udef, attack, reach, dt);
  else if (udef.spiderMissile && udef.artShell) spiderShellTick(e, udef, attack, reach, dt);
}

/** A Mega Tank's rear turret and its anti-air missiles. */
function megaMountsTick(e: Unit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  pending('megaMountsTick');
}

/** The shell gun of a Spider Artillery, out of step with its missile tubes. */
function spiderShellTick(e: Unit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  pending('spiderShellTick');
}
