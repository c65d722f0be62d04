import type { Unit } from '../../world/entity';
import { hooks, type ShotRecord } from '../../world/hooks';
import { match } from '../../world/state';

/** Keeps a shot for the guests of a match, who see it again. Most shots are kept by the hook that sounds them. */
export function recordShot(unit: Unit, type: string, shot?: ShotRecord): void {
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(unit.x, unit.y, type, undefined, shot);
}
