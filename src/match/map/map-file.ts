import { hooks } from '../world/hooks';
import { T_BRIDGE, T_GRASS, T_OIL, T_WATER } from '../world/match-setup';
import type { LoadedMap, MapFile, MapRecipe } from '../world/records/ground';
import { ground, match } from '../world/state';
import { BAD_NEWS, SAVED, WARNING } from '../world/tones';
import type { Unchecked } from '../world/unchecked';
import { base64ToBytes, bytesToBase64 } from './base64';
import { SEA } from './bodies';
import { fnv1a } from './generator/chance';
import { finishMap, makeMap, planMap } from './generator/generate';
import { installMap, noteIslands } from './generator/install';
import { layOffshoreOil, measureDepths } from './generator/offshore-oil';
import { GEN_MODES, type MapPlan } from './generator/plan';
import { measureHomes } from './generator/starts';
import { clearHomeGround } from './generator/tidying';
import { recogniseMapMode, setMapMode, setMapSize, startPlaces } from './map-mode';
import { dependsOnPlayers, readRecipe, suitsPlayers } from './recipe';

const FORMAT = 'drovanemap';

/** Since version 2 a file lists its offshore deposits. */
const VERSION = 2;

/** In characters. The lobby settings carry the name, so it has to be short. */
export const LONGEST_NAME = 80;

/** In characters. */
const LONGEST_QUOTE = 20;

/** The map in `ground` as the text of a map file. */
export function encodeMapToDrovanemap(name?: string): string {
  return JSON.stringify(writeMapFile(name));
}

/** The map file as an object, to be part of another file. */
export function writeMapFile(name?: string): MapFile {
  return {
    format: FORMAT,
    version: VERSION,
    name: name || 'Untitled Map',
    created: new Date().toISOString(),
    width: ground.MAP_W,
    height: ground.MAP_H,
    tileData: bytesToBase64(ground.tileMap ?? new Uint8Array(ground.MAP_W * ground.MAP_H)),
    seaOil: [...ground.seaOilTiles].sort((a, b) => a - b),
    recipe: ground.recipe ?? undefined,
  };
}

/** A valid map, or a text that says what is wrong with it. */
type ReadMap = { map: LoadedMap; error?: undefined } | { map?: undefined; error: string };

/** Reads the text of a map file; nothing in the game changes. */
export function decodeDrovanemap(text: string): ReadMap {
  let file: Unchecked<MapFile> | null;
  try {
    file = JSON.parse(text);
  } catch (error) {
    return { error: `Invalid JSON: ${messageOf(error)}` };
  }
  return readMapFile(file);
}

/** Reads a map file that is part of another file. */
export function readMapFile(file: Unchecked<MapFile> | null): ReadMap {
  if (file?.format !== FORMAT) return { error: `Not an .drovanemap file (format: ${quote(file?.format)})` };
  const { version, seaOil } = file;
  if (typeof version !== 'number' || version > VERSION) return { error: `Unsupported version: ${quote(version)}` };
  const read = readMap(file);
  if (read.map && version >= 2 && Array.isArray(seaOil)) read.map.seaOil = soundDeposits(seaOil, read.map.tileData);
  return read;
}

/** Reads a map that came from outside, without its offshore deposits. */
export function readMap({ name, width, height, tileData, recipe }: Unchecked<MapFile>): ReadMap {
  if (width !== 160 && width !== 320) return { error: `Invalid width: ${quote(width)} (must be 160 or 320)` };
  if (height !== width) return { error: `Width and height must match (got ${width}x${quote(height)})` };
  if (typeof tileData !== 'string' || tileData === '') return { error: 'Missing or invalid tileData' };
  let tiles: Uint8Array;
  try {
    tiles = base64ToBytes(tileData);
  } catch (error) {
    return { error: `Invalid base64 tileData: ${messageOf(error)}` };
  }
  if (tiles.length !== width * width) {
    return { error: `tileData size mismatch: expected ${width * width}, got ${tiles.length}` };
  }
  const wrong = tiles.findIndex((tile) => tile > T_BRIDGE);
  if (wrong >= 0) return { error: `Invalid tile value ${tiles[wrong]} at index ${wrong}` };
  const map: LoadedMap = { name: readName(name), width, height: width, tileData: tiles };
  const sound = readRecipe(recipe, width);
  if (sound) map.recipe = sound;
  return { map };
}

/** A value from the file, for an error. It could be anything, so only numbers and short texts are shown. */
function quote(value: unknown): string {
  const isShort = typeof value === 'number' || (typeof value === 'string' && value.length <= LONGEST_QUOTE);
  return isShort ? String(value) : 'unknown';
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

function readName(name: unknown): string {
  if (typeof name !== 'string' || name.trim() === '') return 'Unnamed Map';
  return name.slice(0, LONGEST_NAME);
}

/** The listed tiles that are water, without duplicates and in ascending order. */
function soundDeposits(listed: readonly unknown[], tiles: Uint8Array): number[] {
  const sound = listed.filter((tile): tile is number => Number.isInteger(tile) && tiles[tile as number] === T_WATER);
  return [...new Set(sound)].sort((a, b) => a - b);
}

/** Asks the player where to save the current map, then shows whether it worked. */
export async function saveMapToFile(name?: string): Promise<void> {
  if (!hooks.saveMapText) {
    hooks.showNotification?.('Save requires the desktop app', BAD_NEWS);
    return;
  }
  const answer = await hooks.saveMapText(encodeMapToDrovanemap(name));
  if (answer.success) hooks.showNotification?.('Map saved!', SAVED);
  else if (!answer.cancelled) hooks.showNotification?.(`Save failed: ${answer.error}`, BAD_NEWS);
}

/** Lets the player pick a map file for the next match; false when no map was loaded. */
export async function loadMapFromFile(): Promise<boolean> {
  if (!hooks.loadMapText) {
    hooks.alertPlayer?.('Load requires the desktop app');
    return false;
  }
  const answer = await hooks.loadMapText();
  if (!answer.success) {
    if (!answer.cancelled) hooks.alertPlayer?.(`Load failed: ${answer.error}`);
    return false;
  }
  const { map, error } = decodeDrovanemap(answer.data ?? '');
  if (!map) {
    hooks.alertPlayer?.(`Invalid map file: ${error}`);
    return false;
  }
  chooseMap(map);
  return true;
}

/** Uses this map in the next match. Its size and mode replace the chosen ones, and `oilRich` is switched off. */
export function chooseMap(map: LoadedMap): void {
  match.loadedMapData = map;
  setMapSize(map.width === 320 ? 'large' : 'normal');
  match.oilRich = false;
  setMapMode(map.recipe?.mapMode ?? 'classic');
}

/** Forgets the loaded map, so that the next match gets a generated one. */
export function dropLoadedMap(): void {
  match.loadedMapData = null;
  // Restores `moreOcean` and `islandMaps`, which `recogniseMapMode` may have changed.
  setMapMode(match.mapMode);
}

/**
 * Puts the loaded map into `ground`. When no map is loaded or its size is wrong, returns false: a map has to be
 * generated.
 */
export function applyLoadedMap(): boolean {
  const map = match.loadedMapData;
  if (!map) return false;
  const { MAP_W, MAP_H } = ground;
  if (map.width !== MAP_W || map.height !== MAP_H || map.tileData.length !== MAP_W * MAP_H) {
    dropLoadedMap();
    hooks.showNotification?.('Loaded map no longer matches the selected size — generated a map instead', WARNING, 6000);
    return false;
  }
  recogniseMapMode(map);
  const { recipe } = map;
  const plan = recipe ? planMap(recipe.seed, recipe.oilRich) : planDrawnMap(map);
  // A map's tiles only suit the starts that it was made for: elsewhere, a player may have no room and no oil. A sandbox
  // has no starts.
  if (!recipe || map.exact || match.sandboxMode || suitsPlayers(recipe, plan)) putBack(map, plan);
  else if (dependsOnPlayers(recipe)) makeMap(plan);
  else refit(map, recipe, plan);
  return true;
}

/** Installs a map with its own tiles. Water at its bases becomes land, unless the map is `exact`. */
function putBack(map: LoadedMap, plan: MapPlan): void {
  if (!map.exact && clearBases(map)) {
    hooks.showNotification?.('Loaded map had water at base positions — cleared to land', WARNING);
  }
  plan.tiles = map.tileData.slice();
  const depths = measureDepths(plan.tiles, plan.size);
  const seaOil = map.seaOil
    ? new Set(map.seaOil.filter((tile) => plan.tiles[tile] === T_WATER))
    : layOffshoreOil(plan, depths, null);
  installMap(plan, seaOil, depths);
  if (match.islandMaps) noteIslands(plan.bases);
  ground.recipe = map.recipe ?? null;
}

/** Keeps the land, clears the ground for new homes and places all oil again. */
function refit({ tileData }: LoadedMap, { starts }: MapRecipe, plan: MapPlan): void {
  plan.tiles = tileData.map((tile) => (tile === T_OIL ? T_GRASS : tile));
  for (const home of plan.homes) {
    const isNew = !starts.some(({ x, y }) => x === home.x && y === home.y);
    // `SEA` includes bridges, which would only be obstacles inside a base.
    if (isNew) clearHomeGround(plan.tiles, plan.size, home, SEA);
  }
  finishMap(plan);
}

/**
 * Turns water at the starts into land; true if there was any. This changes the map itself, so the next match on it has
 * nothing to clear.
 */
function clearBases(map: LoadedMap): boolean {
  let cleared = false;
  const bases = map.recipe?.starts ?? startPlaces();
  for (const base of bases) cleared = clearHomeGround(map.tileData, map.width, base) || cleared;
  return cleared;
}

/** The plan for a map without a recipe. The generator needs it to place oil and wildlife there. */
function planDrawnMap(map: LoadedMap): MapPlan {
  const size = map.width;
  const label = `${map.width}x${map.height}:${map.name}`;
  const bases = startPlaces();
  return {
    seed: fnv1a(Array.from(label, (_, i) => label.charCodeAt(i))),
    size,
    middle: size >> 1,
    last: size - 1,
    large: size > 160,
    ocean: true,
    islands: false,
    oilRich: match.oilRich,
    shape: GEN_MODES.classic,
    archipelago: false,
    teamIslands: false,
    symmetry: null,
    seats: [],
    places: [],
    bases,
    homes: bases,
    ...measureHomes(bases, size),
    tiles: map.tileData,
  };
}
