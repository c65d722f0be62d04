import { placementRefusalText } from '../../match/economy/placement';
import type { Order } from '../../match/order';
import { BDEF } from '../../match/world/buildings';
import { hooks } from '../../match/world/hooks';
import type { RefusalCode } from '../../match/world/records/orders';
import { TECH_RESEARCH } from '../../match/world/research';
import { BAD_NEWS, IMPOSSIBLE, INFO, MISSING, NEWS, REFUSED } from '../../match/world/tones';
import { UDEF } from '../../match/world/units';
import { readText } from '../checks';
import { machine } from '../hooks';
import type { Received } from '../messages';
import { following } from '../net';

type Ack = Received<'CMD_ACK'>;

const NOTICE_MS = 3000;
const FLOOD_MS = 2500;

/**
 * Tells the player the host's answer to an order, in the same words as in a match without guests. A notice isn't
 * repeated at once, since a refused line of walls gets one answer per tile.
 */
export function showAnswer(ack: Ack): void {
  const { rejected, refused, sold, unloaded } = ack;
  if (rejected) sayOnce('Too many commands at once — some were ignored.', REFUSED, FLOOD_MS);
  if (refused) showRefusal(ack);
  if (isAtLeast(sold, 0)) hooks.showNotification?.(`Building sold (+⛽${Math.round(sold)})`, NEWS);
  if (isAtLeast(unloaded, 1)) {
    const n = Math.min(99, Math.floor(unloaded));
    hooks.showNotification?.(`Unloaded ${n} unit${n > 1 ? 's' : ''}`, INFO);
  }
}

function isAtLeast(sent: unknown, least: number): sent is number {
  return Number.isFinite(sent) && (sent as number) >= least;
}

/** Shows a notice, unless the same one was shown less than `restMs` ago; returns whether it is shown. */
export function sayOnce(text: string, colour: string, restMs: number): boolean {
  const shownAt = following.mpRefusalShownAt.get(text) ?? Number.NEGATIVE_INFINITY;
  if (machine.now() - shownAt < restMs) return false;
  following.mpRefusalShownAt.set(text, machine.now());
  hooks.showNotification?.(text, colour, restMs);
  return true;
}

// ---------------------------------------------------------------- refusals

/** In the texts, a name in braces is replaced by what `NAMES` reads from the host's answer. */
type Reasons = { readonly [Code in RefusalCode]?: readonly [text: string, colour?: string] };

const STRIKE: Reasons = {
  peace: ['Peace time: target is outside your territory'],
  reload: ['Reloading!'],
  cool: ['Cooling down!'],
  ammo: ['No missiles! Buy one first.'],
  power: ['No power!', IMPOSSIBLE],
  range: ['Out of range!', BAD_NEWS],
  none: ['No launchers ready!'],
};

/**
 * What the player is told, by order and reason. Refusals for other reasons stay silent, as in a match without guests,
 * except in a pause.
 */
const REASONS: { readonly [Action in Order['action']]?: Reasons } = {
  BUILD: { oil: ['Not enough oil', IMPOSSIBLE], place: ['{site}', IMPOSSIBLE] },
  RESEARCH: {
    power: ['{research} needs power', MISSING],
    busy: ['The Tech Center is still being built', MISSING],
    oil: ['Not enough oil for {research}', MISSING],
  },
  UPGRADE: { oil: ['Not enough oil to upgrade', BAD_NEWS] },
  SELL: { busy: ['Cannot sell while it is being built or upgraded'] },
  OIL_TRANSFER: {
    oil: ['Oil transfer failed: not enough oil', BAD_NEWS],
    partial: ['Only {amount} oil was sent — the rest was already spent'],
  },
  MISSILE: STRIKE,
  SHADOW_DRONE: STRIKE,
  TACTICAL: STRIKE,
  AIR_RTB: { nobase: ['no home base'] },
  AIR_LAND: {
    noroom: ['no base with room'],
    bingo: ['bingo fuel: it must land at its home base'],
    notready: ['{base} is not ready'],
    full: ['{base} is full'],
    notake: ['{base} does not take a {aircraft}'],
  },
  THAWK_UNLOAD: { nowhere: ['Nowhere to unload!'] },
};

function showRefusal(ack: Ack): void {
  const { refused, refusedAction } = ack;
  const reasons = refused === 'paused' ? PAUSED : entryOf<Reasons>(REASONS, refusedAction);
  const [words, colour = REFUSED] = entryOf<[string, string?]>(reasons, refused) ?? [''];
  const text = fillIn(words, ack);
  if (text && sayOnce(text, colour, NOTICE_MS) && refused === 'place') hooks.playUI?.('error');
}

/** For every kind of order that is refused in a pause. */
const PAUSED: Reasons = { paused: ['Game is paused — order not carried out'] };

// ---------------------------------------------------------------- names

/** What replaces each name in braces. The host sends only codes and numbers: the words come from this game's tables. */
const NAMES: Readonly<Record<string, (ack: Ack) => string | number | undefined>> = {
  site: ({ refusedReason, refusedType }) => placementRefusalText(readText(refusedReason), readText(refusedType)),
  research: ({ refusedKey }) => nameIn(TECH_RESEARCH, refusedKey),
  amount: ({ refusedAmount }) => (isAtLeast(refusedAmount, 1) ? Math.floor(refusedAmount) : undefined),
  // A base may also be a carrier, which is a unit.
  base: ({ refusedType }) => nameIn(BDEF, refusedType) ?? nameIn(UDEF, refusedType),
  aircraft: ({ refusedUnit }) => nameIn(UDEF, refusedUnit),
};

/** The text with its names filled in; empty when a name is missing. */
function fillIn(words: string, ack: Ack): string {
  const parts = words.split(/[{}]/).map((part, i) => (i % 2 === 0 ? part : NAMES[part]?.(ack)));
  return parts.includes(undefined) ? '' : parts.join('');
}

function nameIn(table: object, key: unknown): string | undefined {
  return entryOf<{ name: string }>(table, key)?.name;
}

function entryOf<Entry>(table: object | undefined, key: unknown): Entry | undefined {
  return table && typeof key === 'string' && Object.hasOwn(table, key)
    ? (table as Record<string, Entry>)[key]
    : undefined;
}
