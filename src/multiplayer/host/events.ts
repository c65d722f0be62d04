import type { SideKey } from '../../match/world/match-setup';
import type { AttackEvent, ImpactEvent, ShotKind, ShotRecord } from '../../match/world/records/guest-records';
import { hosting } from '../net';

/** At most this many shots, and as many impacts, wait for the next snapshot. They pile up while the host can't send. */
const MP_MAX_EVENTS = 1000;

/** Keeps a shot or a launch for the next snapshot. */
export function mpRecordAttack(x: number, y: number, kind: ShotKind, side?: SideKey, shot?: ShotRecord): void {
  if (hosting.mpAttackEvents.length >= MP_MAX_EVENTS) return;
  const event: AttackEvent = { x: Math.round(x), y: Math.round(y), t: kind };
  if (side) event.s = side;
  if (shot) tellAim(event, shot);
  hosting.mpAttackEvents.push(event);
}

/** Guests are told at most this many shots of a burst, and this many coordinates of a beam's ends, two per end. */
const MOST_SHOTS = 8;
const MOST_ENDS = 16;

function tellAim(event: AttackEvent, { tx = Number.NaN, ty = Number.NaN, a, n = 1, c = [] }: ShotRecord): void {
  if (!Number.isFinite(tx) || !Number.isFinite(ty)) return;
  event.tx = Math.round(tx);
  event.ty = Math.round(ty);
  if (event.t === 'BASTION' && Number.isFinite(a)) {
    event.a = a;
    return;
  }
  if (n > 1) event.n = Math.min(MOST_SHOTS, Math.floor(n));
  if (c.length > 1) event.c = c.slice(0, Math.min(MOST_ENDS, c.length - (c.length % 2))).map(Math.round);
}

/** Keeps an impact for the next snapshot. */
export function mpRecordImpact(event: ImpactEvent): void {
  if (hosting.mpImpactEvents.length < MP_MAX_EVENTS) hosting.mpImpactEvents.push(event);
}
