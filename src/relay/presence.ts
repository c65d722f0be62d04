import { PRESENCE_MAX_ORDERED, PRESENCE_MAX_SELECTED, type Presence, type PresenceOrder } from './protocol';

const KIND_MAX_CHARS = 12;

/** The valid parts of a `PRESENCE` message. The relay and the partner both read it with this function. */
export function readPresence({ c, off, v, s, o }: Readonly<Record<string, unknown>>): Presence {
  const presence: Presence = {};
  if (isNumbers(c) && c.length === 2) presence.c = c as Presence['c'];
  if (off === true) presence.off = true;
  if (isNumbers(v) && v.length === 4) presence.v = v as Presence['v'];
  if (isNumbers(s) && s.length <= PRESENCE_MAX_SELECTED) presence.s = s;
  const order = readOrder(o);
  if (order) presence.o = order;
  return presence;
}

function readOrder(value: unknown): PresenceOrder | null {
  if (typeof value !== 'object' || value === null) return null;
  const { k, x, y, t = null, u, p } = value as Record<string, unknown>;
  if (typeof k !== 'string' || k.length > KIND_MAX_CHARS || !isNumber(x) || !isNumber(y)) return null;
  if ((t !== null && !isNumber(t)) || !isNumbers(u) || u.length > PRESENCE_MAX_ORDERED) return null;
  const order: PresenceOrder = { k, x, y, t, u };
  if (isNumbers(p) && p.length === 2 * u.length) order.p = p;
  return order;
}

export function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

function isNumbers(value: unknown): value is number[] {
  return Array.isArray(value) && value.every(isNumber);
}
