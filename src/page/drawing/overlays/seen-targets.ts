import { isEntityKnown } from '../../../match/vision/known';
import { isEntityVisible, isTileVisible } from '../../../match/vision/queries';
import { type Entity, getById } from '../../../match/world/entity';
import { TILE } from '../../../match/world/match-setup';
import { perMatch } from '../../../match/world/per-match';
import type { Point } from '../../../match/world/records/geometry';
import { fog } from '../../../match/world/state';
import { isEnemySide } from '../../../match/world/teams';

/*
 * Where the player last saw each enemy at which queued orders aim. The markers of these orders stay there, so that they
 * don't show where the enemy moves in the fog. Only the page keeps these places: neither the match nor its snapshots
 * contain them.
 */

interface SeenTarget extends Point {
  /** The target itself: its id may be used again by another entity. */
  e: Entity;
  /** Whether the place has been out of sight since the target was last seen there. */
  dark: boolean;
}

const WP_SEEN_MAX = 256;

/** By id, the oldest first. */
const targets = perMatch(() => ({ seen: new Map<number, SeenTarget>() }));

/**
 * Where a target's marker is drawn: at the target while the player knows its place, otherwise where it was last seen;
 * null if it was never seen.
 */
export function wpSeenPos(at: Entity): Point | null {
  const { seen } = targets;
  const record = seen.get(at.id);
  const own = record?.e === at ? record : null;
  if (!isEntityKnown(at)) return own;
  if (wpSeenDead(at)) seen.delete(at.id);
  else if (isEnemySide(at.side)) remember(at, own);
  return at;
}

function remember(at: Entity, own: SeenTarget | null): void {
  const { seen } = targets;
  if (own) {
    own.x = at.x;
    own.y = at.y;
    return;
  }
  seen.delete(at.id);
  if (seen.size >= WP_SEEN_MAX) seen.delete(seen.keys().next().value!);
  seen.set(at.id, { e: at, x: at.x, y: at.y, dark: false });
}

/** Where a target that no longer exists on this machine was last seen, or null. */
export function wpSeenById(id: number): Point | null {
  return targets.seen.get(id) ?? null;
}

/** Whether the player can see that the target is dead. A building killed in the fog is still remembered as standing. */
function wpSeenDead(e: Entity): boolean {
  return e.dead && (!e.isBuilding || fog.noFog || isEntityVisible(e));
}

/** Refreshes the memory of where targets were seen; called once a frame. */
export function wpSeenTrack(): void {
  const { seen } = targets;
  for (const [id, record] of seen) {
    const now = getById(id);
    if ((now && now !== record.e) || !refresh(record, now)) seen.delete(id);
  }
}

/** Updates a record; false when the target is seen dead, or when its place comes back into view without it. */
function refresh(record: SeenTarget, now: Entity | null | undefined): boolean {
  if (now && isEntityKnown(now)) {
    record.x = now.x;
    record.y = now.y;
    record.dark = false;
    return !wpSeenDead(now);
  }
  if (isTileVisible(Math.floor(record.x / TILE), Math.floor(record.y / TILE))) return !record.dark;
  record.dark = true;
  return true;
}
