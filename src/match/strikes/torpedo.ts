import type { Entity, Unit } from '../world/entity';
import { T_BRIDGE, T_WATER, TILE } from '../world/match-setup';
import { pending } from '../world/pending';
import type { Missile, MissileLaunch } from '../world/records/strikes';
import { getTile } from '../world/tiles';

/** True where a torpedo can run: open water, and under a bridge as a hull does. */
export function subTorpedoWaterAt(x: number, y: number): boolean {
  const tile = getTile(Math.floor(x / TILE), Math.floor(y / TILE));
  return tile === T_WATER || tile === T_BRIDGE;
}

/** A dived boat launches a torpedo at its target. */
export function fireSubTorpedo(e: Unit, target: Entity, damage: number): Missile | null {
  return pending('fireSubTorpedo', null);
}

/** One step of a submarine's torpedo; true once it has gone off. */
export function updateSubTorpedo(m: Missile, dt: number, onScreen: boolean): boolean {
  return pending('updateSubTorpedo', false);
}

/** A submarine's torpedo goes off where it is; `target` is what it reached, if anything. */
export function subTorpedoImpact(m: MissileLaunch, target: Entity | null): void {
  pending('subTorpedoImpact');
}

/** The bubbles of a torpedo that sinks. */
export function torpedoSinkFx(x: number, y: number): void {
  pending('torpedoSinkFx');
}
