import { hooks } from '../../match/world/hooks';
import type { SeatKey } from '../../match/world/match-setup';
import { getHumanSlots, getSlot, type Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { IMPOSSIBLE, WARNING } from '../../match/world/tones';
import { GAME_VERSION, MP_WIRE_VERSION } from '../../match/world/version';
import { VERSION_MAX_CHARS } from '../../relay/protocol';
import { page } from '../hooks';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { lobby, net } from '../net';
import { countOrder } from '../orders/intake';
import { later, mpGiveUpToMenu } from './connection';
import { guestSeat, mpQueueRoster, mpSendLobbyStatus } from './rooms';

/*
 * Two machines play together only if they run the same version of the game and write the same wire format: the format
 * may differ between two builds of one version. The host asks, each guest compares and answers, and no match starts
 * before every guest has answered.
 */

const WARNING_MS = 10_000;
/** The guest leaves the lobby after this time, so that the player can read why. */
const LEAVE_MS = 3000;

// ---------------------------------------------------------------- the host asks

/** Asks every guest in the room which version of the game it runs. */
export function mpSendVersionCheck(): void {
  mpSend({ type: 'VERSION_CHECK', version: GAME_VERSION, wire: MP_WIRE_VERSION });
}

/** Sends away the guests that run another version. All guests get the message, and the others ignore it. */
function sendVersionReject(): void {
  const hostVersion = `${GAME_VERSION} net${MP_WIRE_VERSION}`;
  mpSend({ type: 'VERSION_REJECT', hostVersion, version: GAME_VERSION, wire: MP_WIRE_VERSION });
}

/**
 * Notes the version that a guest names on joining, before the version check. Rejects the guest if it differs from the
 * host's.
 */
export function noteJoinVersion(slot: Slot, name: string, version: unknown): void {
  const mpVer = readVersion(version);
  const isOther = Boolean(mpVer) && mpVer !== GAME_VERSION;
  Object.assign(slot, { mpVer, mpWire: isOther ? false : null, mpNet: undefined });
  if (!isOther) return;
  warnOf(name, mpVer, MP_WIRE_VERSION);
  later(2000, () => mpSend({ type: 'VERSION_REJECT', hostVersion: GAME_VERSION }));
}

/** Hears which version a guest runs. A guest in the lobby has no seat yet, and is known by its lobby id. */
export function mpHearVersion(message: Received<'CMD'>, seat: SeatKey | null): void {
  if (countOrder(seat ?? `${message.fromPid}`, 'VERSION_CHECK')) mpNoteGuestWire(message, seat);
}

/** Notes a guest's answer; in the lobby, `fromPid` tells which guest it is. */
function mpNoteGuestWire({ fromPid, version, wire }: Received<'CMD'>, seat: SeatKey | null): void {
  const slot = seat ? getSlot(seat) : guestSeat(fromPid);
  if (!slot) return;
  const mpVer = readVersion(version);
  const isSame = mpVer === GAME_VERSION && wire === MP_WIRE_VERSION;
  Object.assign(slot, { mpVer, mpWire: isSame && MP_WIRE_VERSION, mpNet: wire });
  mpQueueRoster();
  if (isSame) return;
  if (seat) warn(`Guest has ${nameVersion(mpVer, wire, MP_WIRE_VERSION)}. Kicking!`);
  else warnOf(slot.name, mpVer, wire);
  sendVersionReject();
}

/** Whether a guest's version still keeps the match from starting; if so, tells the host's player. */
export function mpWireBlocksStart(): boolean {
  const unsure = guestSlots().filter((slot) => slot.mpWire !== MP_WIRE_VERSION);
  const other = unsure.find((slot) => slot.mpWire === false);
  if (other) {
    warnOf(other.name, other.mpVer, other.mpNet);
    sendVersionReject();
  } else if (unsure.length > 0) {
    const names = unsure.map((slot) => slot.name || 'a player').join(', ');
    hooks.showNotification?.(`Waiting for ${names} to confirm the game version…`, WARNING, 3000);
    mpSendVersionCheck();
  }
  return unsure.length > 0;
}

/** Whether a guest uses the host's wire format, so that the host reads its orders correctly. */
export function mpGuestWireOk(side: SeatKey): boolean {
  return getSlot(side)?.mpWire === MP_WIRE_VERSION;
}

function guestSlots(): Slot[] {
  return getHumanSlots().filter((slot) => slot.side !== 'player');
}

function warnOf(name: string | undefined, version: Slot['mpVer'], wire: unknown): void {
  const own = nameVersion(GAME_VERSION, MP_WIRE_VERSION, wire);
  const theirs = nameVersion(version, wire, MP_WIRE_VERSION);
  warn(`You: ${own} / ${name || 'A player'}: ${theirs}. Cannot play together!`);
}

function warn(text: string): void {
  hooks.showNotification?.(`VERSION MISMATCH — ${text}`, IMPOSSIBLE, WARNING_MS);
}

// ---------------------------------------------------------------- the guest answers

/** A host asks; this guest answers, or leaves when the versions differ. */
export function onVersionCheck({ version, wire }: Received<'VERSION_CHECK'>): void {
  const isSame = version === GAME_VERSION && wire === MP_WIRE_VERSION;
  lobby.mpHostWire = isSame && MP_WIRE_VERSION;
  if (isSame) {
    const pid = lobby.mpOwnPid;
    mpSend({ type: 'CMD', action: 'VERSION_CHECK', version: GAME_VERSION, wire: MP_WIRE_VERSION, pid });
    if (lobby.mpLobbyStatusAt === 0) mpSendLobbyStatus();
  } else {
    const theirs = nameVersion(readVersion(version), wire, MP_WIRE_VERSION);
    const own = nameVersion(GAME_VERSION, MP_WIRE_VERSION, wire);
    leaveOtherVersion(`VERSION MISMATCH — Host: ${theirs} / You: ${own}. Update required!`);
  }
  page.refreshLobby?.();
}

/** Leaves a host that runs another version. Guests with the host's version get this message, too, and ignore it. */
export function onVersionReject({ hostVersion, version, wire }: Received<'VERSION_REJECT'>): void {
  const isShort = wire === undefined;
  const isSame = isShort ? hostVersion === GAME_VERSION : version === GAME_VERSION && wire === MP_WIRE_VERSION;
  if (isSame) return;
  const own = isShort ? GAME_VERSION : `${GAME_VERSION} net${MP_WIRE_VERSION}`;
  leaveOtherVersion(`Kicked: version mismatch. Host has v${readVersion(hostVersion)}, you have v${own}`);
}

/** Whether this guest can read its host's snapshots. */
export function mpHostWireOk(): boolean {
  return lobby.mpHostWire === MP_WIRE_VERSION;
}

function leaveOtherVersion(reason: string): void {
  hooks.showNotification?.(reason, IMPOSSIBLE, WARNING_MS);
  if (match.isMultiplayer) partFromHost();
  else later(LEAVE_MS, partFromHost);
}

/** Leaves the host. If only the connection to a running match were closed, this guest would try to return. */
function partFromHost(): void {
  if (match.isMultiplayer) mpGiveUpToMenu('Different game version — returning to lobby');
  else net.mpWs?.close();
}

// ---------------------------------------------------------------- versions in words

/** Reads a version that another machine has sent. */
function readVersion(sent: unknown): string | number | undefined {
  if (typeof sent === 'string') return sent.slice(0, VERSION_MAX_CHARS);
  return typeof sent === 'number' || sent === undefined ? sent : '?';
}

/** A version as text, with its wire format if the two machines use different ones. */
function nameVersion(version: string | number | undefined, wire: unknown, otherWire: unknown): string {
  const format = typeof wire === 'number' ? wire : '?';
  return wire === otherWire ? `v${version}` : `v${version} net${format}`;
}
