import type { Unit } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';

/** Drops a bomb; `travel` is its fall time in seconds. */
export function spawnBomb(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId?: number | null,
  travel?: number,
): void {
  pending('spawnBomb');
}

/** Turns the bomb that an aircraft has just dropped into a stick of `n`. */
export function bomberStick(e: Unit, n: number): void {
  pending('bomberStick');
}

/** Drops the great bomb. */
export function spawnMoab(e: Unit, tx: number, ty: number, dmg?: number): void {
  pending('spawnMoab');
}

/** Drops a torpedo that starts hunting once it is in the water. */
export function spawnTorpedoBomb(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  sourceId: number | null,
): void {
  pending('spawnTorpedoBomb');
}

/** Drops every bomb for `dt` seconds further and bursts those that land. */
export function updateBombs(dt: number): void {
  pending('updateBombs');
}
