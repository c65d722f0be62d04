import { sendToEach, wsSend } from './delivery';
import {
  type FromRelay,
  NAME_MAX_CHARS,
  NO_OPEN_SLOT,
  NOBODY_ELSE,
  type RelayMessage,
  SIDE_ORDER,
  type Side,
  VALID_SIDES,
} from './protocol';
import { removeFromLobby } from './rooms';
import { asText, type Connection, isHost, log, type Relay, type Room, roomOf } from './state';

type GameStart = Extract<FromRelay, { type: 'GAME_START' }>;

/** A row of the host's slot table. Its members haven't been checked yet. */
type Row = Record<string, unknown>;

/** Seats the guests by the host's slot table and starts the match. */
export function startGame(relay: Relay, host: Connection, message: RelayMessage): void {
  const room = roomOf(relay, host);
  if (!isHost(host) || !room || room.started) return;
  if (room.players.length < 2) {
    wsSend(relay, host, { type: 'START_REFUSED', reason: NOBODY_ELSE });
    return;
  }
  const settings = message.settings || null;
  const fault = settingsFault(settings);
  if (fault) log(relay, `[MATCH-START] BLOCKED — room [${room.code}] sent ${fault}`);
  else startMatch(relay, room, settings as Row | null);
}

function startMatch(relay: Relay, room: Room, settings: Row | null): void {
  room.started = true;
  const slots = settings?.slots as unknown[] | undefined;
  // Rows beyond the number of seats are ignored.
  const rows = (slots ?? []).slice(0, SIDE_ORDER.length).filter(isRecord);
  seatGuests(room, rows, slots !== undefined);
  for (const guest of room.players.filter((player) => player.side === null)) turnAway(relay, room, guest);
  formTeams(room, rows);
  announceStart(relay, room, settings);
}

/** What is wrong with the settings; null if they can be used. */
function settingsFault(settings: unknown): string | null {
  if (settings === null) return null;
  if (!isRecord(settings)) return 'a non-object settings payload';
  return settings.slots === undefined || Array.isArray(settings.slots) ? null : 'a non-array settings.slots';
}

function isRecord(value: unknown): value is Row {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Each guest takes the slot with its lobby id, else one with its name, else the first that is free. */
function seatGuests(room: Room, rows: Row[], hasTable: boolean): void {
  const taken = new Set<unknown>(['player']);
  const guestRows = rows.flatMap(readGuestRow);
  for (const guest of room.players.slice(1)) {
    const free = guestRows.filter((row) => !taken.has(row.side));
    const name = plainName(guest.name);
    const row = free.find((row) => row.pid === guest.pid) ?? free.find((row) => row.name === name) ?? free[0];
    guest.side = hasTable ? (row?.side ?? null) : (SIDE_ORDER.find((side) => !taken.has(side)) ?? null);
    taken.add(guest.side);
  }
}

/**
 * All rows are read once, before the guests are seated. Reading them again for each guest could take long, since the
 * host may send anything.
 */
function readGuestRow({ type, side, pid, name }: Row): { side: Side; pid: number; name: string }[] {
  return type === 'human' && isSide(side) ? [{ side, pid: asNumber(pid), name: plainName(name) }] : [];
}

function isSide(value: unknown): value is Side {
  return VALID_SIDES.has(value);
}

/**
 * A name without markup characters, as slot tables hold it. A text that is too long for a name is cut first, to save
 * time.
 */
function plainName(name: unknown): string {
  return asText(name)
    .slice(0, NAME_MAX_CHARS)
    .replace(/[<>&"']/g, '');
}

/** Removes a guest who got no seat, before the start is announced. */
function turnAway(relay: Relay, room: Room, guest: Connection): void {
  removeFromLobby(room, guest);
  guest.isEvicted = true;
  wsSend(relay, guest, { type: 'JOIN_ERROR', reason: NO_OPEN_SLOT });
  guest.socket.close();
  log(relay, `Room [${room.code}] — ${guest.name} had no slot and was not seated`);
}

function formTeams(room: Room, rows: Row[]): void {
  for (const { side, type, team } of rows) {
    const number = asNumber(team);
    const isTeam = Number.isInteger(number) && number > 0;
    if (isSide(side)) room.teams.set(side, isTeam ? number : 0);
    if (type === 'ai' && isTeam) room.aiTeams.add(number);
  }
}

/** Reads a number, which may be written as text. Anything else gives 0, which is neither a lobby id nor a team. */
function asNumber(value: unknown): number {
  return typeof value === 'number' || typeof value === 'string' ? Number(value) : 0;
}

function announceStart(relay: Relay, room: Room, settings: object | null): void {
  const playerNames = room.players.map((player) => player.name);
  const seated = room.players.map((player) => player.side!);
  for (const { seatToken, side } of room.players) room.seats.get(seatToken!)!.side = side;
  sendToEach<GameStart, 'type' | 'side' | 'isHost'>(relay, room, { settings, playerNames, seated }, (player) => {
    return { type: 'GAME_START', side: player.side!, isHost: isHost(player) };
  });
  log(relay, `Room [${room.code}] — Game started with ${seated.length} players: ${playerNames.join(', ')}`);
  relay.onChange();
}
