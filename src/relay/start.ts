import { wsSend } from './delivery';
import {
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

/** A row of the host's slot table, as far as it can be trusted: it is an object. */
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
  // Nobody has more seats to fill.
  const rows = (slots ?? []).slice(0, SIDE_ORDER.length).filter(isRecord);
  seatGuests(room, rows, slots !== undefined);
  for (const guest of room.players.filter((player) => player.side === null)) turnAway(relay, room, guest);
  formTeams(room, rows);
  announceStart(relay, room, settings);
}

/** What is wrong with the settings, if they can't be used. */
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
  const guestRows = rows.filter((row) => row.type === 'human' && isSide(row.side));
  for (const guest of room.players.slice(1)) {
    const free = guestRows.filter((row) => !taken.has(row.side));
    const row =
      free.find(({ pid }) => pid !== undefined && pid !== null && guest.pid !== null && Number(pid) === guest.pid) ??
      free.find(({ name }) => plainName(name) === plainName(guest.name)) ??
      free[0];
    guest.side = hasTable ? ((row?.side as Side) ?? null) : (SIDE_ORDER.find((side) => !taken.has(side)) ?? null);
    taken.add(guest.side);
  }
}

function isSide(value: unknown): value is Side {
  return VALID_SIDES.has(value);
}

/** Slot tables hold names without what could be markup. */
function plainName(name: unknown): string {
  return asText(name)
    .replace(/[<>&"']/g, '')
    .slice(0, NAME_MAX_CHARS);
}

/** Before anybody hears of the start. */
function turnAway(relay: Relay, room: Room, guest: Connection): void {
  removeFromLobby(room, guest);
  guest.isEvicted = true;
  wsSend(relay, guest, { type: 'JOIN_ERROR', reason: NO_OPEN_SLOT });
  guest.socket.close();
  log(relay, `Room [${room.code}] — ${guest.name} had no slot and was not seated`);
}

function formTeams(room: Room, rows: Row[]): void {
  for (const { side, type, team } of rows) {
    const number = typeof team === 'number' || typeof team === 'string' ? Number(team) : 0;
    const isTeam = Number.isInteger(number) && number > 0;
    if (isSide(side)) room.teams.set(side, isTeam ? number : 0);
    if (type === 'ai' && isTeam) room.aiTeams.add(number);
  }
}

function announceStart(relay: Relay, room: Room, settings: object | null): void {
  const playerNames = room.players.map((player) => player.name);
  const seated = room.players.map((player) => player.side!);
  for (const player of room.players) {
    const side = player.side!;
    room.seats.get(player.seatToken!)!.side = side;
    wsSend(relay, player, { type: 'GAME_START', side, isHost: isHost(player), settings, playerNames, seated });
  }
  log(relay, `Room [${room.code}] — Game started with ${seated.length} players: ${playerNames.join(', ')}`);
  relay.onChange();
}
