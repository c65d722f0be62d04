import { hooks } from '../../match/world/hooks';
import type { SideKey } from '../../match/world/match-setup';
import { isSeatKey } from '../../match/world/seats';
import { ground, match } from '../../match/world/state';
import { isPlayerSide } from '../../match/world/teams';
import { WARNING } from '../../match/world/tones';
import { number, readText } from '../checks';
import { mpApplySnapshot } from '../guest/apply-frame';
import { page } from '../hooks';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { following } from '../net';
import { cleanName } from '../player-names';
import type { SentSnapshot } from '../wire/snapshot';
import { mpLagHostStats } from './lag';
import { mpLoadWaitGo } from './staged-start';

/** A snapshot of the host's world has come. The first one also starts a guest that waits for it. */
export function onSnapshot(snapshot: SentSnapshot): void {
  const { tileMap, reset, full } = snapshot;
  const hasGround = Array.isArray(tileMap) && tileMap.length === ground.MAP_W * ground.MAP_H;
  mpLoadWaitGo('the host started', hasGround && (reset === true || full === true));
  mpApplySnapshot(snapshot);
}

/** The standings, with the host's own round trip and frame rate. */
export function onScoreboard(message: Received<'SCOREBOARD'>): void {
  following.mpScoreboard = message.rows;
  mpLagHostStats(message);
}

/** Longer texts are cut off. An honest host sends none. */
const AI_CHAT_MAX_CHARS = 160;

/** A computer opponent on the host has said something; with `team`, only its allies hear it. */
export function onAiChat(message: Received<'AI_CHAT'>): void {
  const { side, team } = message;
  if (!isSeatKey(side) || (team && !isPlayerSide(side))) return;
  hooks.aiChatShow?.(side, readText(message.text).slice(0, AI_CHAT_MAX_CHARS));
}

/** A player speaks: in the lobby, or in the match. */
export function onChat(message: Received<'CHAT'>): void {
  if (match.isMultiplayer) page.mpChatReceive?.(message);
  else page.appendLobbyChat?.(cleanName(message.name, 'Player'), readText(message.text));
}

/** Somebody has used a cheat. This machine makes the notice's text itself. */
export function onCheatNotice({ side, cheat, arg }: Received<'CHEAT_NOTICE'>): void {
  const text = isSeatKey(side) && page.dbgCheatText?.(side, cheat, arg);
  if (text) hooks.showNotification?.(text, WARNING, 5000);
}

/** Sends a map ping to the allies in the room. */
export function mpSendPing(wx: number, wy: number): void {
  if (match.isMultiplayer) mpSend({ type: 'PING', wx: Math.round(wx), wy: Math.round(wy) });
}

/** An ally points at a place on the map. */
export function onPing({ wx, wy, fromSide }: Received<'PING'>): void {
  if (number(wx) && number(wy)) page.addMinimapPing?.(wx, wy, fromSide as SideKey);
}
