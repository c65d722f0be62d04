import { bytesToBase64 } from '../../match/map/base64';
import { GEN_MODES } from '../../match/map/generator/plan';
import { readMap } from '../../match/map/map-file';
import { setMapMode, setMapSize } from '../../match/map/map-mode';
import {
  MAP_MODES,
  type MapModeKey,
  PEACE_TIME_OPTIONS,
  STARTING_OIL_OPTIONS,
  VICTORY_CONDITIONS,
} from '../../match/world/match-setup';
import type { LoadedMap } from '../../match/world/records/ground';
import { match, type VictoryCondition } from '../../match/world/state';
import { isRecord } from '../../match/world/unchecked';
import { page } from '../hooks';
import { mpSend } from '../line';
import type { LobbySettings, MapPayload, Received } from '../messages';
import { lobby } from '../net';
import { mpCleanSlot, mpCleanSpawns, oneOf } from './clean-settings';
import { mpLobbyGuest, mpLobbyHost } from './rooms';

// ---------------------------------------------------------------- the host's word

/** The current settings, for the guests in the lobby and for `START_GAME`. */
export function lobbySettings(): LobbySettings {
  const { startingOil, victoryCondition, mapSize, mapMode, oilRich, doubleIncome, peaceTime } = match;
  const { moreOcean, islandMaps } = match;
  const { rivers, strait } = GEN_MODES[mapMode];
  return {
    slots: match.gameSlots.map(({ side, type, team, colorIdx, name, personality, coOf, mpPid }) => {
      return { side, type, team, colorIdx, name, personality, coOf, pid: mpPid };
    }),
    ...{ startingOil, victoryCondition, mapSize, mapMode, oilRich, doubleIncome, peaceTime },
    ...{ moreOcean, islandMaps },
    noRivers: rivers === 0 && strait?.neck !== false,
    mapSeed: match.currentMapSeed,
    loadedMap: match.loadedMapData && payloadOf(match.loadedMapData),
    allowCheats: match.mpAllowCheats,
    sharedControl: match.mpSharedControl,
    spawnAssignments: { ...match.spawnAssignments },
  };
}

/** Encodes each map only once, since the settings are sent with every click. */
function payloadOf(map: LoadedMap): MapPayload {
  if (lobby.mpLobbyMapEnc?.map !== map) {
    const { name, width, height, tileData, recipe } = map;
    lobby.mpLobbyMapEnc = { map, payload: { name, width, height, tileData: bytesToBase64(tileData), recipe } };
  }
  return lobby.mpLobbyMapEnc.payload;
}

/** Sends all settings to the guests, if this machine hosts a lobby. */
export function sendLobbySettings(): void {
  if (!mpLobbyHost()) return;
  mpSend({ type: 'LOBBY_SETTINGS', settings: { ...lobbySettings(), randomSpawns: match.randomSpawns } });
}

/** Tells the guests where each seat starts. */
export function sendSpawnUpdate(): void {
  if (mpLobbyHost()) mpSend({ type: 'SPAWN_UPDATE', assignments: match.spawnAssignments });
}

// ---------------------------------------------------------------- what a guest makes of it

export function onLobbySettings({ settings }: Received<'LOBBY_SETTINGS'>): void {
  if (!mpLobbyGuest() || !isRecord(settings)) return;
  takeSettings(settings);
  match.randomSpawns = settings.randomSpawns === true;
  keepHostsMap(settings.loadedMap);
  lobby.mpLobbySettingsSeen = true;
  page.paintRules?.();
  page.refreshSpawnMarkers?.();
  page.refreshLobby?.();
}

export function onSpawnUpdate({ assignments }: Received<'SPAWN_UPDATE'>): void {
  if (!mpLobbyGuest()) return;
  match.spawnAssignments = mpCleanSpawns(assignments);
  page.refreshSpawnMarkers?.();
  page.refreshLobby?.();
}

/**
 * Takes over the host's settings, in the lobby and at the start of the match, as far as their values are valid. A
 * loaded map is read elsewhere.
 */
export function takeSettings(sent: Record<string, unknown>): void {
  setMapSize(oneOf(['normal', 'large'], sent.mapSize, match.mapSize));
  setMapMode(oneOf(Object.keys(MAP_MODES) as MapModeKey[], sent.mapMode, match.mapMode));
  const conditions = Object.keys(VICTORY_CONDITIONS) as VictoryCondition[];
  match.victoryCondition = oneOf(conditions, sent.victoryCondition, match.victoryCondition);
  match.startingOil = oneOf(STARTING_OIL_OPTIONS, sent.startingOil, match.startingOil);
  match.peaceTime = oneOf(PEACE_TIME_OPTIONS, sent.peaceTime, match.peaceTime);
  match.oilRich = sent.oilRich === true;
  match.doubleIncome = sent.doubleIncome === true;
  match.mpAllowCheats = sent.allowCheats === true;
  match.mpSharedControl = sent.sharedControl === true;
  if (Number.isFinite(sent.mapSeed)) match.currentMapSeed = Number(sent.mapSeed) >>> 0;
  const slots = Array.isArray(sent.slots) ? sent.slots : [];
  for (const [idx, slot] of match.gameSlots.entries()) {
    if (idx < slots.length) Object.assign(slot, mpCleanSlot(slots[idx], slot));
  }
  match.spawnAssignments = mpCleanSpawns(sent.spawnAssignments);
}

/**
 * Reads the host's loaded map only if it is new. Otherwise, the same map would be shown again, and the player might be
 * told again that water at its bases has become land.
 */
function keepHostsMap(sent: unknown): void {
  const source = isRecord(sent) ? sent.tileData : null;
  if (lobby.mpLobbyMap && source === lobby.mpLobbyMapSrc) return;
  lobby.mpLobbyMap = mpDecodeLoadedMap(sent);
  lobby.mpLobbyMapSrc = lobby.mpLobbyMap && String(source);
}

/** A map that a host sent; null if it isn't valid. The ground is then generated from the seed. */
export function mpDecodeLoadedMap(sent: unknown): LoadedMap | null {
  return (isRecord(sent) && readMap(sent).map) || null;
}
