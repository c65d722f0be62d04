import type { Unit } from './entity';
import { hooks } from './hooks';
import type { ImpactEvent, ImpactKind, ShotKind, ShotRecord } from './records/guest-records';
import { match } from './state';

/** Records an effect so that the guests of a match see it, too. Returns the record. */
export function missileFxEvent(
  kind: ImpactKind,
  x: number,
  y: number,
  details?: Partial<ImpactEvent>,
): ImpactEvent | null {
  if (!match.isMultiplayer || !match.isHost) return null;
  const note = { t: kind, x: Math.round(x), y: Math.round(y), ...details };
  hooks.recordImpact?.(note);
  return note;
}

/**
 * Records a shot for the guests of a match. Shots that call `hooks.playShot` don't need this, since it records them,
 * too.
 */
export function recordShot(unit: Unit, type: ShotKind, shot?: ShotRecord): void {
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(unit.x, unit.y, type, undefined, shot);
}
