import { SLOT_SIDES, T_BRIDGE, T_GRASS, T_OIL, T_WATER } from '../../match/world/match-setup';
import { rebuildOilCache } from '../../match/world/oil-spots';
import { fog, ground, match } from '../../match/world/state';
import { type Check, flag, id, listOf, number, oneOf, optional, point } from '../checks';
import { page } from '../hooks';
import { groundRecord } from '../host/tick';
import { following } from '../net';
import { isRecord } from '../session/clean-settings';
import { MP_MAP_KEYS, type SentGround, type SentSnapshot } from '../wire/snapshot';

/**
 * Takes over the host's ground where it differs from this machine's. Every start and every resync brings it, and to
 * paint it anew takes seconds. Nobody waits for the picture: by the time that it stands, other snapshots have come.
 */
export function takeGround(snapshot: SentSnapshot): void {
  const sent = readGround(snapshot);
  if (!sent) return;
  following.mpMapReceived = true;
  if (isHeld(sent)) return;
  const { tileMap, mapSeed, moreOcean, islandMaps, seaOil, ...islands } = sent;
  Object.assign(match, { currentMapSeed: mapSeed, moreOcean, islandMaps });
  Object.assign(ground, { tileMap: Uint8Array.from(tileMap), seaOilTiles: new Set(seaOil), ...islands });
  fog.mmFogDirty = true;
  rebuildOilCache();
  page.bakeTerrain?.();
}

/** The ground that a snapshot brings; null if it has none that fits this match. */
function readGround(snapshot: SentSnapshot): SentGround | null {
  const { tileMap } = snapshot;
  if (!Array.isArray(tileMap) || tileMap.length !== ground.MAP_W * ground.MAP_H) return null;
  if (!MP_MAP_KEYS.every((member) => SOUND[member](snapshot[member]))) return null;
  const sent = Object.fromEntries(MP_MAP_KEYS.map((member) => [member, snapshot[member]])) as unknown as SentGround;
  return { ...sent, seaOil: sent.seaOil.filter((tile) => sent.tileMap[tile] === T_WATER) };
}

const isPlaceOrNone = optional(point);

const SOUND: { readonly [Member in keyof SentGround]: Check<SentGround[Member]> } = {
  tileMap: listOf(oneOf<number>(T_GRASS, T_WATER, T_OIL, T_BRIDGE)),
  mapSeed: number,
  moreOcean: flag,
  islandMaps: flag,
  islandP1X: number,
  islandP1Y: number,
  islandP2X: number,
  islandP2Y: number,
  islandSlotPos: (sent): sent is SentGround['islandSlotPos'] =>
    isRecord(sent) && SLOT_SIDES.every((side) => isPlaceOrNone(sent[side])),
  islandBasePos: listOf(point),
  seaOil: listOf(id),
};

function isHeld(sent: SentGround): boolean {
  const held = groundRecord();
  return MP_MAP_KEYS.every((member) => JSON.stringify(sent[member]) === JSON.stringify(held[member]));
}
