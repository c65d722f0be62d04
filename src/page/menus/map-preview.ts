import { generateMap, genPlace } from '../../match/map/generator/generate';
import { applyLoadedMap } from '../../match/map/map-file';
import { getTerrainPalette, recogniseMapMode, startPlaces } from '../../match/map/map-mode';
import { dependsOnPlayers } from '../../match/map/recipe';
import { SLOT_COLORS, T_BRIDGE, T_OIL, T_WATER } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import type { LoadedMap } from '../../match/world/records/ground';
import { getActiveSlots } from '../../match/world/seats';
import { resolveSpawnAssignments, unassignSpawn } from '../../match/world/start-positions';
import { ground, match } from '../../match/world/state';
import { lobby } from '../../multiplayer/net';
import { mpLobbyGuest } from '../../multiplayer/session/rooms';
import { byId, setText } from '../ui/element';

/** The width and height of every preview, in preview units, whatever the map's size. */
const PREVIEW = 200;
/** Pixels per preview unit, so that the marks stay sharp on large screens. */
const SHARPNESS = 4;

/** A click picks a start if it is at most this far from the start's mark, in preview units. */
const HIT_RADIUS = 14;

/** How many letters of a loaded map's name are shown. */
const NAME_LENGTH = 40;

const OIL = '#332200';
const BRIDGE = '#4a4a48';
const OIL_MARK = '#14110a';
const SEA_OIL_MARK = '#d98a2b';

/** What the shown ground was made from, and where its eight starts lie. */
const shown = { tileMap: null as Uint8Array | null, file: null as LoadedMap | null, key: '', starts: [] as Point[] };

/** Updates the previews after any change of the seats or the rules. */
export function refreshSpawnMarkers(): void {
  const file = previewedFile();
  const own = match.loadedMapData;
  match.loadedMapData = file;
  // The host's settings don't contain the mode of a loaded map.
  if (file) recogniseMapMode(file);
  nameIslands();
  const picked = match.spawnAssignments;
  // Seats without a start get one when the match begins, and the ground depends on those starts, too.
  match.spawnAssignments = { ...picked };
  resolveSpawnAssignments();
  if (isGroundStale()) makeGround();
  shown.starts = startPlaces();
  match.spawnAssignments = picked;
  // A guest's own loaded map is kept, to be used again after the lobby.
  if (mpLobbyGuest()) match.loadedMapData = own;
  renderMapPreview();
}

function makeGround(): void {
  if (!applyLoadedMap()) generateMap(match.currentMapSeed);
  Object.assign(shown, { tileMap: ground.tileMap, file: previewedFile(), key: groundKey() });
}

function isGroundStale(): boolean {
  const file = previewedFile();
  const isDrawn = file !== null && !file.recipe;
  return shown.tileMap !== ground.tileMap || shown.file !== file || (!isDrawn && shown.key !== groundKey());
}

/**
 * Everything that a generated ground depends on. The generator fits it to the starts and, on team islands, to the
 * teams.
 */
function groundKey(): string {
  const { currentMapSeed, mapMode, oilRich } = match;
  const all = startPlaces();
  const seats = getActiveSlots().map((slot) => [
    all[match.spawnAssignments[match.gameSlots.indexOf(slot)]],
    mapMode === 'team-island' && slot.team,
  ]);
  return JSON.stringify([currentMapSeed, mapMode, ground.MAP_W, oilRich, seats, mapMode === 'mirror' && all]);
}

function previewedFile(): LoadedMap | null {
  return mpLobbyGuest() ? lobby.mpLobbyMap : match.loadedMapData;
}

/** On islands the colour decides where a seat starts. */
function nameIslands(): void {
  if (!match.islandMaps) return;
  for (const slot of getActiveSlots()) {
    match.spawnAssignments[match.gameSlots.indexOf(slot)] = genPlace(slot.colorIdx);
  }
}

/** Paints the map with its starts, on the set-up screen or in the lobby. */
function renderMapPreview(): void {
  const copy = match.matchState === 'menu' ? '' : '-host';
  const canvas = byId<HTMLCanvasElement>(`map-preview${copy}`);
  const ctx = canvas.getContext('2d');
  if (!ctx || !ground.tileMap) return;
  canvas.style.cursor = canPickStarts() ? 'pointer' : 'default';
  canvas.width = canvas.height = PREVIEW * SHARPNESS;
  ctx.scale(SHARPNESS, SHARPNESS);
  ctx.imageSmoothingEnabled = false;
  paintGround(ctx, ground.tileMap);
  paintOil(ctx, ground.tileMap);
  paintStarts(ctx);
  setText(byId(`map-size-label${copy}`), `- ${ground.MAP_W}x${ground.MAP_H}${describeFile()}`);
}

/** "with new land" stands before the name, since the end of a long line is cut off. */
function describeFile(): string {
  const file = previewedFile();
  if (!file) return '';
  const isAsSaved = !file.recipe || !dependsOnPlayers(file.recipe) || ground.recipe === file.recipe;
  return ` — Loaded${isAsSaved ? '' : ' with new land'}: ${file.name.slice(0, NAME_LENGTH)}`;
}

function canPickStarts(): boolean {
  return !match.sandboxMode && !match.randomSpawns && !match.islandMaps && !mpLobbyGuest();
}

/** Draws one pixel for each tile, and scales that to the preview. */
function paintGround(ctx: CanvasRenderingContext2D, tiles: Uint8Array): void {
  const palette = getTerrainPalette();
  const map = document.createElement('canvas');
  map.width = ground.MAP_W;
  map.height = ground.MAP_H;
  const pixels = map.getContext('2d');
  if (!pixels) return;
  pixels.fillStyle = palette.mmGrass;
  pixels.fillRect(0, 0, map.width, map.height);
  const colours: Record<number, string> = { [T_WATER]: palette.mmWater, [T_OIL]: OIL, [T_BRIDGE]: BRIDGE };
  for (let tile = 0; tile < tiles.length; tile++) {
    const colour = colours[tiles[tile]];
    if (!colour) continue;
    pixels.fillStyle = colour;
    pixels.fillRect(tile % map.width, Math.floor(tile / map.width), 1, 1);
  }
  ctx.drawImage(map, 0, 0, PREVIEW, PREVIEW);
}

/** Oil would vanish at this size, so every deposit gets a mark of its own. */
function paintOil(ctx: CanvasRenderingContext2D, tiles: Uint8Array): void {
  const scale = PREVIEW / ground.MAP_W;
  const mark = (tile: number) => {
    ctx.fillRect((tile % ground.MAP_W) * scale, Math.floor(tile / ground.MAP_W) * scale, 2, 2);
  };
  ctx.fillStyle = SEA_OIL_MARK;
  ground.seaOilTiles.forEach(mark);
  ctx.fillStyle = OIL_MARK;
  for (let tile = 0; tile < tiles.length; tile++) if (tiles[tile] === T_OIL) mark(tile);
}

/** The middle of the Command Center that would stand at a start. */
function previewPoint(start: Point): Point {
  const scale = PREVIEW / ground.MAP_W;
  return { x: (start.x + 1.5) * scale, y: (start.y + 1.5) * scale };
}

function paintStarts(ctx: CanvasRenderingContext2D): void {
  // Nobody starts anywhere in a sandbox.
  if (match.sandboxMode) return;
  for (const [position, start] of shown.starts.entries()) paintStart(ctx, previewPoint(start), position);
}

/** Draws a disc in the owner's colour with the number of the owner's row, or a ring while the start has no owner. */
function paintStart(ctx: CanvasRenderingContext2D, at: Point, position: number): void {
  const row = match.randomSpawns ? -1 : rowAt(position);
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.lineWidth = 1.5;
  if (row < 0) {
    ctx.strokeStyle = ctx.fillStyle = 'rgba(255, 255, 255, 0.4)';
    strokeCircle(ctx, at, 5);
    if (!match.randomSpawns) return;
    ctx.font = '600 9px "Drovane Text", sans-serif';
    ctx.fillText('?', at.x, at.y + 0.5);
    return;
  }
  ctx.fillStyle = SLOT_COLORS[match.gameSlots[row].colorIdx].minimap;
  ctx.strokeStyle = 'rgba(0, 0, 0, 0.75)';
  strokeCircle(ctx, at, 7);
  ctx.fill();
  ctx.fillStyle = '#000000';
  ctx.font = '600 11px "Drovane Text", sans-serif';
  ctx.fillText(String(row + 1), at.x, at.y + 0.5);
  if (row !== match.selectedSlotIdx) return;
  ctx.strokeStyle = '#ffffff';
  strokeCircle(ctx, at, 10);
}

function strokeCircle(ctx: CanvasRenderingContext2D, at: Point, radius: number): void {
  ctx.beginPath();
  ctx.arc(at.x, at.y, radius, 0, 2 * Math.PI);
  ctx.stroke();
}

/** The row of the slot table that starts at a position, or -1. */
function rowAt(position: number): number {
  return match.gameSlots.findIndex((slot, row) => match.spawnAssignments[row] === position && isActiveRow(row));
}

function isActiveRow(row: number): boolean {
  return getActiveSlots().includes(match.gameSlots[row]);
}

/**
 * Handles a click on a preview. It gives the selected row the clicked start, or takes the start away if the row has it
 * already. If no row is selected, it selects the row that starts there.
 */
export function pickStartUnder(e: MouseEvent): void {
  if (!canPickStarts()) return;
  const position = positionUnder(e);
  if (position < 0) return;
  const selected = match.selectedSlotIdx;
  const owner = rowAt(position);
  if (!isActiveRow(selected)) {
    if (owner < 0) return;
    match.selectedSlotIdx = owner;
  } else if (owner === selected) unassignSpawn(selected);
  else {
    const former = match.spawnAssignments[selected];
    match.spawnAssignments[selected] = position;
    if (owner >= 0 && former !== undefined) match.spawnAssignments[owner] = former;
    else if (owner >= 0) unassignSpawn(owner);
  }
}

/** The start position whose mark was clicked, or -1. */
function positionUnder(e: MouseEvent): number {
  const box = (e.currentTarget as HTMLElement).getBoundingClientRect();
  const x = ((e.clientX - box.left) * PREVIEW) / box.width;
  const y = ((e.clientY - box.top) * PREVIEW) / box.height;
  let nearest = -1;
  let nearestPx = HIT_RADIUS;
  shown.starts.forEach((start, position) => {
    const at = previewPoint(start);
    const distance = Math.hypot(at.x - x, at.y - y);
    if (distance > nearestPx) return;
    nearest = position;
    nearestPx = distance;
  });
  return nearest;
}
