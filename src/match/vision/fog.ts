import { UPGRADE_DATA } from '../world/buildings';
import type { Building, Entity, Unit } from '../world/entity';
import { FOG_SEEN, FOG_VISIBLE, TILE } from '../world/match-setup';
import { perMatch } from '../world/per-match';
import { researchRangeMult } from '../world/research';
import { field, fog, ground, match } from '../world/state';
import { type AllianceKey, fightsFor, seatTeamKey } from '../world/teams';

/**
 * A list of tile indices, refilled 15 times a second. Its buffer is large enough for the whole map, so it never grows.
 */
interface TileList {
  at: Int32Array;
  count: number;
}

/** The tiles whose fog the last pass changed. The page reads the list when it draws the fog, and empties it. */
export const fogChangedTiles = perMatch<TileList>(() => ({ at: new Int32Array(0), count: 0 }));

const sight = perMatch(() => ({
  /**
   * The tiles in sight, one bit for each, in the last pass and in this one. With bits, a row of a sight circle is
   * written in a few words, and words that haven't changed are skipped.
   */
  before: new Int32Array(0),
  now: new Int32Array(0),
  /** Any one tile that was in sight after the last pass; -1 when there was none. */
  litTile: -1,
  /** Whether the next pass is the first of the match. That pass changes everything, so all fog is painted. */
  fogFirstUpdate: true,
  radars: [] as StandingRadar[],
}));

/** One fog pass: what the local side and its allies see now. Only tiles that really changed are reported. */
export function updateFog(): void {
  const { fogMap } = fog;
  if (!fogMap) return;
  fitToMap(fogMap.length);
  // If this tile isn't visible any more, the whole map's fog was rewritten. Then all tiles in sight count as new.
  if (sight.litTile >= 0 && fogMap[sight.litTile] !== FOG_VISIBLE) sight.before.fill(0);

  sight.now.fill(0);
  lookFromEntities();
  lookByRadar();
  writeChanges(fogMap);
  const spent = sight.before;
  sight.before = sight.now;
  sight.now = spent;

  if (sight.fogFirstUpdate) askForWholeRepaint();
  else if (fogChangedTiles.count > 0) reportChanges();
  sight.fogFirstUpdate = false;
}

function fitToMap(tiles: number): void {
  if (fogChangedTiles.at.length === tiles) return;
  fogChangedTiles.at = new Int32Array(tiles);
  sight.before = new Int32Array(Math.ceil(tiles / 32));
  sight.now = new Int32Array(Math.ceil(tiles / 32));
}

/** Makes tiles that came into sight visible, and tiles that left sight explored. */
function writeChanges(fogMap: Uint8Array): void {
  const { at } = fogChangedTiles;
  const { before, now } = sight;
  let count = 0;
  sight.litTile = -1;
  for (let word = 0; word < now.length; word++) {
    const seen = now[word];
    if (seen !== 0) sight.litTile = word * 32 + 31 - Math.clz32(seen);
    for (let changed = seen ^ before[word]; changed !== 0; changed &= changed - 1) {
      const bit = 31 - Math.clz32(changed & -changed);
      const tile = word * 32 + bit;
      const value = (seen >>> bit) & 1 ? FOG_VISIBLE : FOG_SEEN;
      // Without fog the whole map is visible already. If the whole map was hidden, tiles that leave sight stay hidden.
      if (fogMap[tile] === value || (value === FOG_SEEN && fogMap[tile] !== FOG_VISIBLE)) continue;
      fogMap[tile] = value;
      at[count++] = tile;
    }
  }
  fogChangedTiles.count = count;
}

// ---------------------------------------------------------------- who sees how far

function lookFromEntities(): void {
  const own = seatTeamKey(match.localSide);
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (canSeeFor(own, entity)) light(entity.x, entity.y, reachOf(entity));
  }
}

/** Whether an alliance sees what this entity sees. Animals and civilians help nobody to see. */
export function canSeeFor(alliance: AllianceKey, entity: Entity): boolean {
  if (entity.dead || entity.side === 'neutral' || entity.state === 'garrisoned') return false;
  return fightsFor(alliance, entity);
}

/** How far an entity sees, in whole tiles. `lookByRadar` handles radars that only work while they stand still. */
function reachOf(entity: Entity): number {
  if (entity.isBuilding) return entity.vision;
  const eyes = Math.ceil(entity.vision / TILE);
  const { radarRange } = entity.def;
  // An AWACS that is parked has its radar off.
  if (!radarRange || entity.state === 'docked') return eyes;
  return Math.max(eyes, Math.round(radarRange * researchRangeMult(entity.side, 'radarRange')));
}

/** How far an entity sees at this moment by eye and by radar, in whole tiles. */
export function sightOf(entity: Entity): number {
  const reach = reachOf(entity);
  if (!isRadar(entity) || !isRadarOn(entity)) return reach;
  return Math.max(reach, entity.isBuilding ? radarRangeOf(entity) : MOBILE_RADAR_RANGE);
}

/** A radar that stands still, and how far it reaches in whole tiles. */
interface StandingRadar {
  source: Entity;
  x: number;
  y: number;
  range: number;
}

export const MOBILE_RADAR_RANGE = 22;
/** The reach, in tiles, of a Radar whose level has no `radarRange`. */
const PLAIN_RADAR_RANGE = 8;

/** Call this when anything about the radars has changed: the next pass finds them and their reach again. */
export function invalidateRadarCache(): void {
  fog.radarCacheDirty = true;
}

function lookByRadar(): void {
  if (fog.radarCacheDirty) findRadars();
  const { radars } = sight;
  for (let i = 0; i < radars.length; i++) {
    const { source, x, y, range } = radars[i];
    if (isRadarOn(source)) light(x, y, range);
  }
}

function findRadars(): void {
  fog.radarCacheDirty = false;
  sight.radars = [];
  const own = seatTeamKey(match.localSide);
  for (const entity of field.entities) {
    if (!isRadar(entity)) continue;
    if (!canSeeFor(own, entity) || (!entity.isBuilding && !entity.deployed)) continue;
    const range = entity.isBuilding ? radarRangeOf(entity) : MOBILE_RADAR_RANGE;
    sight.radars.push({ source: entity, x: entity.x, y: entity.y, range });
  }
}

function radarRangeOf(radar: Building): number {
  const range = UPGRADE_DATA[radar.type]?.radarRange?.[(radar.upgradeLevel || 1) - 1] ?? PLAIN_RADAR_RANGE;
  return Math.round(range * researchRangeMult(radar.side, 'radarRange'));
}

function isRadar(entity: Entity): boolean {
  return (entity.isBuilding ? entity.def.radarBonus : entity.def.mobileRadar) === true;
}

/**
 * Checked in every pass, since the list of radars isn't renewed when a radar loses power, starts an upgrade, or dies on
 * a guest's machine.
 */
function isRadarOn(radar: Building | Unit): boolean {
  if (radar.dead) return false;
  if (radar.isBuilding) return radar.powered && !radar.upgrading;
  return radar.deployed && radar.state !== 'garrisoned';
}

// ---------------------------------------------------------------- circles of sight

const visionCircleCache: Uint8Array[] = [];

/** Half the width of a circle, in tiles, for each row from the middle one outwards. */
export function getVisionCircle(radius: number): Uint8Array {
  return (visionCircleCache[radius] ??= Uint8Array.from({ length: radius + 1 }, (_, dy) =>
    Math.floor(Math.sqrt(radius * radius - dy * dy)),
  ));
}

/** Marks the map's tiles within `radius` tiles of a world point as in sight. */
function light(x: number, y: number, radius: number): void {
  const { MAP_W, MAP_H } = ground;
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  const halves = getVisionCircle(radius);
  const bottom = Math.min(MAP_H - 1, ty + radius);
  for (let row = Math.max(0, ty - radius); row <= bottom; row++) {
    const half = halves[row < ty ? ty - row : row - ty];
    const left = Math.max(0, tx - half);
    const right = Math.min(MAP_W - 1, tx + half);
    if (left <= right) lightRow(row * MAP_W + left, row * MAP_W + right);
  }
}

function lightRow(first: number, last: number): void {
  const { now } = sight;
  const firstWord = first >>> 5;
  const lastWord = last >>> 5;
  const head = -1 << (first & 31);
  const tail = -1 >>> (31 - (last & 31));
  if (firstWord === lastWord) {
    now[firstWord] |= head & tail;
    return;
  }
  now[firstWord] |= head;
  for (let word = firstWord + 1; word < lastWord; word++) now[word] = -1;
  now[lastWord] |= tail;
}

// ---------------------------------------------------------------- who has to redraw

/** Makes the page paint all fog anew. This is needed after the whole map's fog was rewritten. */
export function askForWholeRepaint(): void {
  fogChangedTiles.count = 0;
  fog.fogFullRepaint = true;
  fog.fogDirty = true;
  fog.mmFogDirty = true;
}

/** The minimap reads only every second tile of every second row, so it is told only about changes of those tiles. */
function reportChanges(): void {
  fog.fogDirty = true;
  const { MAP_W } = ground;
  const { at, count } = fogChangedTiles;
  let x0 = MAP_W;
  let y0 = ground.MAP_H;
  let x1 = -1;
  let y1 = -1;
  for (let i = 0; i < count; i++) {
    const ty = Math.floor(at[i] / MAP_W);
    const tx = at[i] - ty * MAP_W;
    if ((tx | ty) & 1) continue;
    if (tx < x0) x0 = tx;
    if (tx > x1) x1 = tx;
    if (ty < y0) y0 = ty;
    if (ty > y1) y1 = ty;
  }
  if (x1 >= 0) fog.mmFogBox = widenBox(fog.mmFogBox, freshMinimapBox, x0, y0, x1, y1);
}

/** Both corners belong to the box. */
export interface TileBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

const freshMinimapBox: TileBox = { x0: 0, y0: 0, x1: 0, y1: 0 };

/**
 * Widens the box so that it includes the given corners, too. Without a box, fills `fresh`, a record that the caller
 * reuses.
 */
export function widenBox(box: TileBox | null, fresh: TileBox, x0: number, y0: number, x1: number, y1: number): TileBox {
  const wide = box ?? fresh;
  wide.x0 = box ? Math.min(box.x0, x0) : x0;
  wide.y0 = box ? Math.min(box.y0, y0) : y0;
  wide.x1 = box ? Math.max(box.x1, x1) : x1;
  wide.y1 = box ? Math.max(box.y1, y1) : y1;
  return wide;
}

/** Shows a tile until the next pass, which leaves it explored unless it is in sight. */
export function showTileOnce(tile: number): void {
  const { fogMap } = fog;
  if (!fogMap) return;
  fitToMap(fogMap.length);
  fogMap[tile] = FOG_VISIBLE;
  sight.before[tile >>> 5] |= 1 << (tile & 31);
}
