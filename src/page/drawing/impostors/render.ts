import type { Entity, Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { UnitType } from '../../../match/world/units';
import type { Picture } from '../types';

/** Draws one entity into a picture of its own and leaves everything else as it was; null when it fails. */
export function _lodRenderToCanvas(
  e: Entity,
  facingBucket: number,
  mutate: (() => void) | null,
  dpr: number,
  forRead: boolean,
  reuse: Picture | null,
): Picture | null {
  return pending('_lodRenderToCanvas', null);
}

/** How many headings a type's pictures come in. */
export function _lodFacingBuckets(type: UnitType): number {
  return pending('_lodFacingBuckets', 8);
}

/** The heading of the picture that fits a unit. */
export function _lodFacingBucket(e: Unit): number {
  return pending('_lodFacingBucket', 0);
}

/** The angle at the middle of a heading bucket, in radians. */
export function _lodBucketAngle(type: UnitType, b: number): number {
  return (b * 2 * Math.PI) / _lodFacingBuckets(type);
}
