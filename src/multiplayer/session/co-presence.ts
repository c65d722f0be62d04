import { type Entity, getById, getLivingUnit } from '../../match/world/entity';
import { distSq } from '../../match/world/geometry';
import type { SeatKey } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { ownSeat, partnerSideOf } from '../../match/world/seats';
import { match, pointer, selection, view } from '../../match/world/state';
import { readPresence } from '../../relay/presence';
import {
  PRESENCE_MAX_BYTES,
  PRESENCE_MAX_ORDERED,
  PRESENCE_MAX_SELECTED,
  type Presence,
  type PresenceOrder,
} from '../../relay/protocol';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { net, shared } from '../net';
import type { CoPresence, OwnOrder } from '../records/session';

/*
 * Two players who share a side see each other's view, pointer, selection and orders. The match itself knows nothing of
 * this. If a message is lost, the next one makes up for it within a second.
 */

function partner(): SeatKey | null {
  return match.isMultiplayer ? partnerSideOf(ownSeat()) : null;
}

// ---------------------------------------------------------------- telling the partner

/** Seconds between two messages while something changes, and while nothing does. An order never waits. */
const BUSY_S = 1 / 8;
const IDLE_S = 1;

/** Call this in every pass of the frame loop, paused or not; `dt` is in real seconds. */
export function coPresenceTick(dt: number): void {
  net.coPresClock += dt;
  if (!partner()) return;
  const { coPresPend: order, coPresLast, coPresLastSend } = shared;
  const since = net.coPresClock - coPresLastSend;
  if (order) tell(recordOf(order));
  else if (since >= IDLE_S || (since >= BUSY_S && JSON.stringify(ownPresence()) !== coPresLast)) tell();
}

function tell(o?: PresenceOrder): void {
  const own = ownPresence();
  const isTooLong = JSON.stringify({ type: 'PRESENCE', ...own, o }).length > PRESENCE_MAX_BYTES;
  // Without the selection, the message fits. The selection then counts as changed and follows in the next message.
  if (isTooLong) own.s = undefined;
  mpSend({ type: 'PRESENCE', ...own, o });
  shared.coPresPend = null;
  shared.coPresLast = JSON.stringify(own);
  shared.coPresLastSend = net.coPresClock;
}

function ownPresence(): Presence {
  const { camX, camY, camZoom, viewW, viewH } = view;
  const { mouseOnCanvas, mouseWorld } = pointer;
  return {
    v: [Math.round(camX), Math.round(camY), Math.round(viewW / camZoom), Math.round(viewH / camZoom)],
    ...(mouseOnCanvas ? { c: [Math.round(mouseWorld.x), Math.round(mouseWorld.y)] } : { off: true }),
    s: firstSelected(PRESENCE_MAX_SELECTED, () => true),
  };
}

function firstSelected(most: number, isMeant: (one: Entity) => boolean): number[] {
  const ids: number[] = [];
  for (const id of selection.selectedIds) {
    if (ids.length === most) break;
    const one = getById(id);
    if (one && isMeant(one)) ids.push(id);
  }
  return ids;
}

/** Notes an order marker of this player for the partner. All markers of one frame belong to one order. */
export function coPresenceOrder(kind: 'move' | 'attack', x: number, y: number): void {
  if (!partner()) return;
  shared.coPresPend ??= { u: firstSelected(PRESENCE_MAX_ORDERED, ({ isBuilding }) => !isBuilding), pts: [] };
  const { pts } = shared.coPresPend;
  if (pts.length < PRESENCE_MAX_ORDERED) pts.push({ k: kind, x: Math.round(x), y: Math.round(y) });
}

function recordOf({ u, pts }: OwnOrder): PresenceOrder {
  const { k, x, y } = pts[0];
  const hasOnePoint = pts.every((point) => point.x === x && point.y === y);
  return { k, x, y, t: null, u, p: hasOnePoint ? undefined : u.flatMap((id) => pointOf(id, pts)) };
}

/** The marker nearest to where a unit aims, since each bomber of a group has a marker of its own. */
function pointOf(id: number, pts: readonly Point[]): [x: number, y: number] {
  const unit = getLivingUnit(id);
  const { attackGroundX: aimX = null, attackGroundY: aimY = null } = unit?.order ?? {};
  const from = aimX !== null && aimY !== null ? { x: aimX, y: aimY } : (unit ?? pts[0]);
  const { x, y } = pts.reduce((best, point) => (distSq(point, from) < distSq(best, from) ? point : best));
  return [x, y];
}

// ---------------------------------------------------------------- hearing of it

/** The relay sends these messages to the whole team, so all but the partner's are ignored. */
export function onPresence(message: Received<'PRESENCE'>): void {
  const side = partner();
  if (!side || message.fromSide !== side) return;
  const { off, ...told } = readPresence(message);
  const now = net.coPresClock;
  const known = shared.coPres ?? { side, c: null, v: null, s: [], o: null, oAt: now };
  shared.coPres = { ...known, ...told, at: now };
  if (off) shared.coPres.c = null;
  if (told.o) shared.coPres.oAt = now;
}

/** Forgets the partner in this seat. */
export function coPresenceDrop(side: SeatKey): void {
  if (shared.coPres?.side === side) shared.coPres = null;
}

/** After this many seconds without a message, the partner counts as gone. */
const STALE_S = 3;

/** The partner to be drawn; null if there is no partner, or while no messages come. */
export function coPresLive(): CoPresence | null {
  const { coPres } = shared;
  return coPres && net.coPresClock - coPres.at <= STALE_S ? coPres : null;
}
