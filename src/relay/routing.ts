import { take } from './budgets';
import { chat } from './chat';
import { broadcast, deliverFrame, type Signed, sendToSide, sendToTeam, wsSend } from './delivery';
import { looksLikeFrame, targetSeats } from './frames';
import { admitMessage, admitText, complain, LOBBY_STATUS, PRESENCE, paceFrames } from './limits';
import { decodeText } from './platform';
import { isNumber, readPresence } from './presence';
import { HOST_ONLY, MAX_FRAME_BYTES, PRESENCE_MAX_BYTES, RELAYABLE, type RelayMessage } from './protocol';
import { createRoom, joinRoom, kick, rejoinRoom } from './rooms';
import { startGame } from './start';
import { asText, type Connection, describe, isHost, type Relay, type Room, roomOf } from './state';

const MAX_RTT_MS = 9999;
const MAX_PING_NUMBER = 1e9;

type Handler = (relay: Relay, sender: Connection, message: RelayMessage, bytes: number) => void;

/** Messages that the relay handles itself. All others go to `forward`. */
const HANDLERS = new Map<unknown, Handler>([
  ['CREATE_ROOM', createRoom],
  ['REJOIN_ROOM', rejoinRoom],
  ['JOIN_ROOM', joinRoom],
  ['START_GAME', startGame],
  ['CHAT', chat],
  ['KICK', kick],
  ['LOBBY_STATUS', lobbyStatus],
  ['PING', ping],
  ['PRESENCE', presence],
]);

/** Handles every message of a client. A message that exceeds the client's limits is dropped without an answer. */
export function route(relay: Relay, sender: Connection, data: Uint8Array, isBinary: boolean): void {
  const now = Date.now();
  if (sender.isAbusive || !admitMessage(relay, sender, data.length, now) || sender.isEvicted) return;
  if (isBinary || looksLikeFrame(data)) routeFrame(relay, sender, data);
  else if (admitText(relay, sender, data, now)) routeText(relay, sender, data);
}

function routeText(relay: Relay, sender: Connection, text: Uint8Array): void {
  const message = parse(text);
  if (!message) return;
  const handle = HANDLERS.get(message.type) ?? forward;
  handle(relay, sender, message, text.length);
}

function parse(text: Uint8Array): RelayMessage | null {
  try {
    const value = JSON.parse(decodeText(text));
    return typeof value === 'object' ? value : null;
  } catch {
    return null;
  }
}

/** Passes on a snapshot frame from the host to the seats that its target names. */
function routeFrame(relay: Relay, sender: Connection, frame: Uint8Array): void {
  if (!isHost(sender)) {
    complain(relay, sender, `dropped binary frame from ${describe(sender)}`);
    return;
  }
  const room = roomOf(relay, sender);
  if (!room || frame.length > MAX_FRAME_BYTES) return;
  relay.messagesRelayed++;
  paceFrames(sender, frame.length);
  deliverFrame(relay, room, frame, targetSeats(frame), sender);
}

/** Tells the host whether a guest is ready, and how long its round trip takes. */
function lobbyStatus(relay: Relay, sender: Connection, { ready, rtt }: RelayMessage): void {
  const room = roomOf(relay, sender);
  if (!room || room.started || isHost(sender) || sender.pid === null) return;
  if (!take(sender.lobbyStatus, LOBBY_STATUS, Date.now())) return;
  const roundTrip = isNumber(rtt) && rtt >= 0 ? Math.min(MAX_RTT_MS, Math.round(rtt)) : null;
  const status = { type: 'LOBBY_STATUS', pid: sender.pid, ready: ready === true, rtt: roundTrip } as const;
  sendToSide(relay, room, status, 'player', sender);
}

/** Answers a ping. If the ping has a point, it is a mark on the map instead, and goes to the sender's allies. */
function ping(relay: Relay, sender: Connection, { n, wx, wy }: RelayMessage): void {
  if (wx === undefined && wy === undefined) {
    const isEchoed = Number.isInteger(n) && (n as number) >= 0 && (n as number) < MAX_PING_NUMBER;
    wsSend(relay, sender, { type: 'PONG', n: isEchoed ? (n as number) : undefined });
    return;
  }
  const room = roomOf(relay, sender);
  if (!room || !isNumber(wx) || !isNumber(wy)) return;
  relay.messagesRelayed++;
  sendToTeam(relay, room, { type: 'PING', wx, wy, fromSide: sender.side }, sender.side, sender);
}

function presence(relay: Relay, sender: Connection, message: RelayMessage, bytes: number): void {
  const room = roomOf(relay, sender);
  if (!room || bytes > PRESENCE_MAX_BYTES || !take(sender.presence, PRESENCE, Date.now())) return;
  relay.messagesRelayed++;
  const rebuilt = { type: 'PRESENCE', fromSide: sender.side, ...readPresence(message) } as const;
  sendToTeam(relay, room, rebuilt, sender.side, sender);
}

/** Passes a message on to other players, together with the side that really sent it. */
function forward(relay: Relay, sender: Connection, message: RelayMessage): void {
  const type = asText(message.type);
  const refusal = forwardRefusal(sender, type, message);
  if (refusal) complain(relay, sender, refusal);
  const room = roomOf(relay, sender);
  if (refusal || !room) return;
  relay.messagesRelayed++;
  const signed = Object.assign(message, { fromSide: sender.side });
  if (type === 'CMD') signed.fromPid = sender.pid;
  deliverByType(relay, sender, room, signed);
}

function forwardRefusal(sender: Connection, type: string, message: RelayMessage): string | null {
  if (HOST_ONLY.has(type) && !isHost(sender)) return `dropped host-only '${type}' from ${describe(sender)}`;
  if (RELAYABLE.has(type)) return null;
  return `dropped non-relayable type '${type || typeof message.type}' from ${sender.name}`;
}

function deliverByType(relay: Relay, sender: Connection, room: Room, message: Signed): void {
  if (message.type === 'CMD') sendToSide(relay, room, message, 'player', sender);
  else if (message.type === 'CMD_ACK' && message.forSide) sendToSide(relay, room, message, message.forSide, sender);
  else if (message.type === 'OIL_TRANSFER_NOTIFY') sendToSide(relay, room, message, message.to, sender);
  else if (message.type === 'AI_CHAT' && message.team === true) sendToTeam(relay, room, message, message.side, sender);
  else broadcast(relay, room, message, sender);
}
