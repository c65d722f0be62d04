import { SLOT_SIDES, T_BRIDGE, T_GRASS, T_OIL, T_WATER } from '../../match/world/match-setup';
import { rebuildOilCache } from '../../match/world/oil-spots';
import { fog, ground, match } from '../../match/world/state';
import { isRecord } from '../../match/world/unchecked';
import { flag, id, listOf, number, oneOf, optional, point, shape } from '../checks';
import { page } from '../hooks';
import { following } from '../net';
import { groundRecord, MP_MAP_KEYS, type SentGround, type SentSnapshot } from '../wire/snapshot';

/**
 * Takes over the host's ground, unless this machine has the same ground already: the host often sends it again, and
 * painting it takes seconds. The match goes on while the ground is painted.
 */
export function takeGround(snapshot: SentSnapshot): void {
  if (!isGround(snapshot) || snapshot.tileMap.length !== ground.MAP_W * ground.MAP_H) return;
  following.mpMapReceived = true;
  const { tileMap, mapSeed, moreOcean, islandMaps, islandSlotPos, islandBasePos } = snapshot;
  const { islandP1X, islandP1Y, islandP2X, islandP2Y } = snapshot;
  const seaOil = snapshot.seaOil.filter((tile) => tileMap[tile] === T_WATER);
  if (isHeld({ ...snapshot, seaOil })) return;
  Object.assign(match, { currentMapSeed: mapSeed, moreOcean, islandMaps });
  Object.assign(ground, { islandSlotPos, islandBasePos, islandP1X, islandP1Y, islandP2X, islandP2Y });
  ground.tileMap = Uint8Array.from(tileMap);
  ground.seaOilTiles = new Set(seaOil);
  fog.mmFogDirty = true;
  rebuildOilCache();
  page.bakeTerrain?.();
}

const isPlaceOrNone = optional(point);

/** Most snapshots bring no ground, and fail this check at the first member. */
const isGround = shape<SentGround>({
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
});

function isHeld(sent: SentGround): boolean {
  const held = groundRecord();
  return MP_MAP_KEYS.every((member) => JSON.stringify(sent[member]) === JSON.stringify(held[member]));
}
