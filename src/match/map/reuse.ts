import { hooks } from '../world/hooks';
import { MAP_MODES, SLOT_BASES } from '../world/match-setup';
import { getActiveSlots } from '../world/seats';
import { ground, match } from '../world/state';
import { hideEverything } from './generator/install';

/** The fields of `ground` that a generated map fills. */
type GroundOfMap = Pick<
  typeof ground,
  | 'tileMap'
  | 'tileVariation'
  | 'seaOilTiles'
  | 'critterSpawns'
  | 'fishSchools'
  | 'kelpPatches'
  | 'recipe'
  | 'islandSlotPos'
  | 'islandBasePos'
  | 'islandP1X'
  | 'islandP1Y'
  | 'islandP2X'
  | 'islandP2Y'
>;

interface KeptMap {
  /** Everything that shaped the map, as one text. */
  key: string;
  /** The `tileMap` of the map's last match; the same array means the same map. */
  tileMap: Uint8Array | null;
  ground: GroundOfMap;
  /** The baked picture of the ground; null until it has been baked. */
  pre: object | null;
}

/**
 * The last map with its baked picture. Making them takes seconds, so a restart uses them again if nothing that shaped
 * the map has changed.
 */
const reuse = { mapReuse: null as KeptMap | null, mapReuseArmed: false };

/** Keeps a copy of the map just generated. */
export function mapReuseKeepGen(): void {
  reuse.mapReuse = null;
  if (match.isMultiplayer || match.loadedMapData || match.currentMapSeed === 0) return;
  reuse.mapReuse = {
    key: reuseKey(),
    tileMap: ground.tileMap,
    ground: copyGround(ground),
    pre: null,
  };
}

/** Adds the picture just baked to the kept map. */
export function mapReuseKeepTerrain(): void {
  const kept = reuse.mapReuse;
  if (match.isMultiplayer || match.loadedMapData || kept?.tileMap !== ground.tileMap) return;
  if (kept) kept.pre = hooks.keepGroundPicture?.() ?? null;
}

/** Allows the next match to use the last map again. */
export function mapReuseArm(): void {
  reuse.mapReuseArmed = true;
}

/** Forgets the last map, so that the next match makes everything anew. */
export function mapReuseDrop(): void {
  reuse.mapReuse = null;
  reuse.mapReuseArmed = false;
}

/** Puts the last map back if `mapReuseArm` allowed it and nothing has changed; false when a new map has to be made. */
export function mapReuseTake(): boolean {
  const armed = reuse.mapReuseArmed;
  const kept = reuse.mapReuse;
  reuse.mapReuseArmed = false;
  if (!armed || !kept?.pre || !stillFits(kept) || !hooks.isGroundPictureSound?.(kept.pre)) {
    reuse.mapReuse = null;
    return false;
  }
  Object.assign(ground, copyGround(kept.ground));
  kept.tileMap = ground.tileMap;
  hideEverything();
  hooks.restoreGroundPicture?.(kept.pre);
  return true;
}

function stillFits(kept: KeptMap): boolean {
  return !match.isMultiplayer && !match.loadedMapData && kept.key === reuseKey();
}

function reuseKey(): string {
  const { currentMapSeed, mapSize, mapMode, moreOcean, islandMaps, oilRich, spawnAssignments } = match;
  const seats = getActiveSlots().map((slot) => [
    match.gameSlots.indexOf(slot),
    slot.side,
    slot.type,
    slot.team,
    slot.colorIdx,
  ]);
  return JSON.stringify([
    [currentMapSeed, mapSize, ground.MAP_W, ground.MAP_H, mapMode, moreOcean, islandMaps, oilRich],
    SLOT_BASES.map((base) => [base.x, base.y]),
    seats,
    spawnAssignments,
    MAP_MODES[mapMode]?.terrain,
  ]);
}

/**
 * Copies everything that a match may change. Even an unchanged `tileMap` is copied: caches notice a new map by its new
 * array.
 */
function copyGround(from: GroundOfMap): GroundOfMap {
  return {
    tileMap: from.tileMap?.slice() ?? null,
    tileVariation: from.tileVariation?.slice() ?? null,
    seaOilTiles: new Set(from.seaOilTiles),
    critterSpawns: from.critterSpawns.map((spawn) => ({ ...spawn })),
    fishSchools: from.fishSchools.map((school) => ({ ...school })),
    kelpPatches: from.kelpPatches.map((patch) => ({ ...patch })),
    recipe: from.recipe,
    islandSlotPos: structuredCopy(from.islandSlotPos),
    islandBasePos: from.islandBasePos.map((base) => ({ ...base })),
    islandP1X: from.islandP1X,
    islandP1Y: from.islandP1Y,
    islandP2X: from.islandP2X,
    islandP2Y: from.islandP2Y,
  };
}

function structuredCopy(positions: GroundOfMap['islandSlotPos']): GroundOfMap['islandSlotPos'] {
  return Object.fromEntries(Object.entries(positions).map(([side, at]) => [side, { ...at }]));
}
