import { take } from './budgets';
import { broadcast, sendToSide, sendToTeam } from './delivery';
import { CHAT, complain } from './limits';
import { CHAT_MAX_CHARS, type FromRelay, type RelayMessage } from './protocol';
import { asText, type Connection, describe, isHost, type Relay, type Room, roomOf } from './state';

type ChatLine = Extract<FromRelay, { type: 'CHAT' }>;

/** Passes on a line of chat to everyone, or only to the sender's team. */
export function chat(relay: Relay, sender: Connection, message: RelayMessage): void {
  const room = roomOf(relay, sender);
  if (!room || !admitChat(relay, sender)) return;
  const text = asText(message.text)
    .replace(/\p{Cc}+/gu, ' ')
    .slice(0, CHAT_MAX_CHARS)
    .trim();
  if (text === '') return;
  const team = message.to === 'team';
  const line: ChatLine = { type: 'CHAT', name: sender.name, text, fromSide: sender.side, team };
  if (team) tellTeam(relay, room, line, sender);
  else broadcast(relay, room, line, sender);
}

function tellTeam(relay: Relay, room: Room, line: ChatLine, sender: Connection): void {
  sendToTeam(relay, room, line, sender.side, sender);
  // Computer commanders run on the host's machine. So a line for the sender's computer ally goes to the host, even if
  // the host's player is on another team.
  const number = (sender.side && room.teams.get(sender.side)) ?? 0;
  const hasComputerAlly = number > 0 && room.aiTeams.has(number);
  if (hasComputerAlly && !isHost(sender) && room.teams.get('player') !== number) {
    sendToSide(relay, room, { ...line, aiOnly: true }, 'player', sender);
  }
}

function admitChat(relay: Relay, sender: Connection): boolean {
  const isWithinRate = take(sender.chat, CHAT, Date.now());
  if (!isWithinRate && !sender.chatsTooMuch) {
    complain(relay, sender, `dropping chat from ${describe(sender)}: over the chat rate`);
  }
  sender.chatsTooMuch = !isWithinRate;
  return isWithinRate;
}
