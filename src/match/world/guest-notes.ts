import type { Unit } from './entity';
import { hooks } from './hooks';
import type { ImpactEvent, ImpactKind, ShotKind, ShotRecord } from './records/guest-records';
import { match } from './state';

/** Notes for the guests of a match what they are to see at a place; answers the note. */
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

/** Keeps a shot for the guests of a match, who see it again. Most shots are kept by the hook that sounds them. */
export function recordShot(unit: Unit, type: ShotKind, shot?: ShotRecord): void {
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(unit.x, unit.y, type, undefined, shot);
}
