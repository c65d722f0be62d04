import type { Entity } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';

/** The selection box being dragged. */
export function drawDragRect(): void {
  pending('drawDragRect');
}

/** Radar disc and station of selected early-warning aircraft. */
export function drawAwacsOverlay(): void {
  pending('drawAwacsOverlay');
}

/** The networks of selected interceptor launchers. */
export function drawSentinelLinks(): void {
  pending('drawSentinelLinks');
}

/** The border that holds during peace time. */
export function drawPeaceBoundary(): void {
  pending('drawPeaceBoundary');
}

/** The building or wall about to be placed. */
export function drawBuildGhost(): void {
  pending('drawBuildGhost');
}

/** Where a target is shown: itself while known, the last place it was seen, or null when it never was. */
export function _wpSeenPos(at: Entity): Point | null {
  return pending('_wpSeenPos', at);
}

/** The last place of a target that is gone from this machine's world, or null. */
export function _wpSeenById(id: number): Point | null {
  return pending('_wpSeenById', null);
}

/** Refreshes the memory of where targets were seen; once a frame. */
export function _wpSeenTrack(): void {
  pending('_wpSeenTrack');
}
