import { getById, type Unit } from '../../world/entity';
import { followBody } from '../../world/grids';
import { TILE } from '../../world/match-setup';
import { perMatch } from '../../world/per-match';
import type { PathCallback, PathPriority, PathRequest } from '../../world/records/orders';
import type { MoveType } from '../../world/units';
import { treadOf } from '../../world/units';
import { ASTAR_MAX_ITER } from './grid-search';
import { findWay } from './long-ways';
import { smoothPath } from './smoothing';

/** Requests served per frame. */
const PATH_MAX_PER_FRAME = 12;
/** Search steps spent per frame; a request starts only when a whole search still fits. */
const PATH_MAX_ITERS_FRAME = 12_000;
/** How many times a unit may request the next part of its way for one order. */
const PATH_PARTIAL_MAX_HOPS = 12;

const waiting = perMatch(() => ({
  /** The requests in the order in which they will be served, once they are sorted. */
  queue: [] as PathRequest[],
  needsSorting: false,
  /** The request of each unit, by the unit's id. */
  placeOf: new Map<number, PathRequest>(),
}));

/**
 * Requests a path to the goal tile; `callback` gets it in one of the next frames. A unit has only one request. A new
 * one takes the old one's place in the queue, so that a unit that gets new orders all the time is still served.
 */
export function queuePath(
  unit: Unit | null | undefined,
  gx: number,
  gy: number,
  moveType: MoveType,
  priority: PathPriority = 2,
  callback: PathCallback | null = null,
  raw = false,
): void {
  if (!unit) return;
  cancelQueuedPath(unit);
  unit.pathPending = true;
  const reqId = unit.pathReqId;

  const { queue, placeOf } = waiting;
  const place = placeOf.get(unit.id);
  if (place) {
    waiting.needsSorting ||= priority < place.priority;
    Object.assign(place, { gx, gy, moveType, callback, reqId, raw, priority: Math.min(priority, place.priority) });
    return;
  }
  const last = queue.at(-1);
  waiting.needsSorting ||= last !== undefined && priority < last.priority;
  const request: PathRequest = { unitId: unit.id, gx, gy, moveType, priority, callback, reqId, raw };
  queue.push(request);
  placeOf.set(unit.id, request);
}

/** Cancels the unit's request. Its place in the queue is kept for the unit's next request. */
export function cancelQueuedPath(unit: Unit | null | undefined): void {
  if (!unit) return;
  unit.pathReqId++;
  unit.pathPending = false;
}

/** Serves the waiting requests, as many as fit into one frame. */
export function processPathQueue(): void {
  const { queue, placeOf } = waiting;
  if (queue.length === 0) return;
  if (waiting.needsSorting) {
    queue.sort((a, b) => a.priority - b.priority);
    waiting.needsSorting = false;
  }
  let taken = 0;
  let served = 0;
  let spent = 0;
  try {
    while (taken < queue.length && served < PATH_MAX_PER_FRAME && spent + ASTAR_MAX_ITER <= PATH_MAX_ITERS_FRAME) {
      const request = queue[taken++];
      if (placeOf.get(request.unitId) === request) placeOf.delete(request.unitId);
      const unit = getById(request.unitId);
      if (!unit || unit.isBuilding || unit.pathReqId !== request.reqId) continue;
      unit.pathPending = false;
      if (unit.dead) continue;
      const cost = serve(request, unit);
      // After a search that had to be repeated, no other one fits into this frame.
      spent = cost > ASTAR_MAX_ITER ? PATH_MAX_ITERS_FRAME : spent + cost;
      served++;
    }
  } finally {
    // A new list, so that the memory for a burst of requests is freed.
    waiting.queue = queue.slice(taken);
  }
}

/** Searches for the path, passes it to the callback and returns the number of search steps. */
function serve(request: PathRequest, unit: Unit): number {
  const { gx, gy, moveType } = request;
  const tread = treadOf(moveType, unit.def);
  const found = findWay(Math.floor(unit.x / TILE), Math.floor(unit.y / TILE), gx, gy, tread, unit.side);
  const path = request.raw ? found.slice() : smoothPath(found, tread, unit.side);
  request.callback?.(unit, path);
  // Without a way, the unit may now be idle, and its neighbours must know that in this frame.
  followBody(unit);
  if (unit.path === path) unit.pathPartial = found.partial === true;
  return found.iters ?? 0;
}

/** The number of requests in the queue, including cancelled ones. */
export function pathQueueLength(): number {
  return waiting.queue.length;
}

/** Requests the next part of the way at the end of a partial path; false when the unit goes no farther. */
export function pathContinue(unit: Unit): boolean {
  const gx = unit.order.pathGoalX;
  const gy = unit.order.pathGoalY;
  unit.pathPartial = false;
  if (gx === null || gy === null || unit.partialHops >= PATH_PARTIAL_MAX_HOPS) return false;
  const left = Math.max(Math.abs(Math.floor(unit.x / TILE) - gx), Math.abs(Math.floor(unit.y / TILE) - gy));
  if (left <= 1) return false;

  unit.partialHops++;
  unit.path = [];
  unit.pathIdx = 0;
  queuePath(unit, gx, gy, unit.moveType, 1, (walker, path) => {
    if (walker.state !== 'moving' || walker.order.pathGoalX !== gx || walker.order.pathGoalY !== gy) return;
    if (path.length === 0) {
      walker.state = 'idle';
      return;
    }
    walker.path = path;
    walker.pathIdx = 0;
  });
  return true;
}
