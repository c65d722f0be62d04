import { generateMap, genPlace } from '../../match/map/generator/generate';
import { islandStart } from '../../match/map/generator/starts';
import { applyLoadedMap } from '../../match/map/map-file';
import { SLOT_BASES, SLOT_COLORS, T_BRIDGE, T_OIL, T_WATER } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { getTerrainPalette } from '../../match/world/rules';
import { clearSpawnAssignments, getActiveSlots, resolveSpawnAssignments, unassignSpawn } from '../../match/world/seats';
import { ground, match, sides } from '../../match/world/state';
import { inlandBase } from '../../match/world/tiles';
import { lobbyMap, sendLobbySettings, sendSpawnUpdate } from '../../multiplayer/session/lobby-settings';
import { mpLobbyGuest } from '../../multiplayer/session/rooms';
import { setShown, setText } from '../ui/element';
import { renderSlotConfig } from './slot-table';

/** Units a side in which the previews are drawn, whatever the map's size. */
const PREVIEW = 200;
/** Pixels to a unit, so that the marks stay sharp on large screens. */
const SHARPNESS = 4;

/** How near a click must come to a start's mark. */
const HIT_RADIUS = 14;

const OIL = '#332200';
const BRIDGE = '#4a4a48';
const OIL_MARK = '#14110a';
const SEA_OIL_MARK = '#d98a2b';

/** What a loaded map decides: its controls are locked while it is in force. */
const MAP_CONTROLS = ['map-mode-select', 'btn-oil-rich', 'btn-map-size'].flatMap((id) => [id, `${id}-host`]);

/** For which starts the ground on show was made. */
const shown = { previewSpawnKey: '' };

/** Makes the map that the match would have and shows it; without a seed a fresh one. */
export function generatePreviewMap(seed?: number): void {
  const selected = match.selectedSlotIdx;
  clearSpawnAssignments();
  if (match.matchState !== 'lobby') match.selectedSlotIdx = selected;
  if (!match.loadedMapData) unlockMapControls();
  resolveSpawnAssignments();
  if (!applyPreviewedFile()) generateMap(seed);
  nameIslands();
  shown.previewSpawnKey = spawnKey();
  renderSlotConfig();
  renderMapPreview();
  renderHostPreview();
  sendLobbySettings();
}

/** REGENERATE MAP: another map, and no longer a loaded one. */
export function regenerateMap(): void {
  if (mpLobbyGuest()) return;
  match.loadedMapData = null;
  generatePreviewMap();
}

function unlockMapControls(): void {
  for (const id of MAP_CONTROLS) {
    const control = document.getElementById(id);
    if (!control) continue;
    if (control instanceof HTMLSelectElement) control.disabled = false;
    control.style.opacity = '';
    control.style.pointerEvents = '';
  }
  const label = document.getElementById('loaded-map-label');
  if (!label) return;
  setText(label, '');
  setShown(label, false);
}

/** Puts the loaded map on the ground; a lobby's guest sees the host's and keeps its own for later. */
function applyPreviewedFile(): boolean {
  const hostMap = hostsMap();
  if (!hostMap) return applyLoadedMap();
  const own = match.loadedMapData;
  match.loadedMapData = hostMap;
  try {
    return applyLoadedMap();
  } finally {
    match.loadedMapData = own;
  }
}

function hostsMap(): typeof match.loadedMapData {
  return mpLobbyGuest() ? lobbyMap.mpLobbyMap : null;
}

/** On islands the colour decides where a seat starts; true when that moved somebody. */
function nameIslands(): boolean {
  if (!match.islandMaps) return false;
  let moved = false;
  for (const slot of getActiveSlots()) {
    const place = genPlace(slot.colorIdx);
    const row = sides.gameSlots.indexOf(slot);
    if (match.spawnAssignments[row] === place) continue;
    match.spawnAssignments[row] = place;
    moved = true;
  }
  return moved;
}

/** The ground is fitted to the starts, and a mirrored map to who faces whom. */
function spawnKey(): string {
  const all = startPositions();
  const taken = getActiveSlots().map((slot) => all[match.spawnAssignments[sides.gameSlots.indexOf(slot)]] ?? null);
  return JSON.stringify(match.mapMode === 'mirror' ? [taken, all] : taken);
}

/** The top-left tile of the Command Center at each of the eight start positions. */
function startPositions(): Point[] {
  return SLOT_BASES.map((base, position) =>
    match.islandMaps ? islandStart(position, ground.MAP_W) : inlandBase(base, match.moreOcean),
  );
}

/** Keeps the previews true to the slot table. */
export function refreshSpawnMarkers(): void {
  regenPreviewIfSpawnsMoved();
  renderMapPreview();
  renderHostPreview();
}

/** Makes the ground anew from the same seed when the starts have moved; tells whether it did. */
export function regenPreviewIfSpawnsMoved(): boolean {
  if (match.islandMaps) {
    if (nameIslands()) renderSlotConfig();
    return false;
  }
  if (match.loadedMapData || hostsMap() || match.currentMapSeed === 0 || match.matchState === 'ingame') return false;
  const key = spawnKey();
  if (key === shown.previewSpawnKey) return false;
  generateMap(match.currentMapSeed);
  shown.previewSpawnKey = key;
  return true;
}

/** Paints the map with its starts on the set-up screen. */
export function renderMapPreview(): void {
  const canvas = document.getElementById('map-preview');
  const ctx = canvas instanceof HTMLCanvasElement ? canvas.getContext('2d') : null;
  if (!ctx || !ground.tileMap) return;
  ctx.canvas.width = ctx.canvas.height = PREVIEW * SHARPNESS;
  ctx.scale(SHARPNESS, SHARPNESS);
  ctx.imageSmoothingEnabled = false;
  paintGround(ctx, ground.tileMap);
  paintOil(ctx, ground.tileMap);
  startPositions().forEach((start, position) => {
    paintStart(ctx, previewPoint(start), position);
  });
  const label = document.getElementById('map-size-label');
  if (label) setText(label, sizeText());
}

/** Copies the preview into the lobby, where the label tells a loaded map's name as well. */
export function renderHostPreview(): void {
  const source = document.getElementById('map-preview');
  const canvas = document.getElementById('map-preview-host');
  if (source instanceof HTMLCanvasElement && canvas instanceof HTMLCanvasElement) {
    canvas.width = canvas.height = source.width;
    canvas.getContext('2d')?.drawImage(source, 0, 0);
  }
  const label = document.getElementById('map-size-label-host');
  if (!label) return;
  const loaded = mpLobbyGuest() ? hostsMap() : match.loadedMapData;
  setText(label, loaded ? `${sizeText()} — Loaded: ${loaded.name.slice(0, 40)}` : sizeText());
}

function sizeText(): string {
  return `- ${ground.MAP_W}x${ground.MAP_H}`;
}

/** One pixel a tile, scaled to the preview. */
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

/** A ring where nobody starts, else a disc in the owner's colour with the number of its row. */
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
  ctx.fillStyle = SLOT_COLORS[sides.gameSlots[row].colorIdx].minimap;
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
  return sides.gameSlots.findIndex((slot, row) => match.spawnAssignments[row] === position && isActiveRow(row));
}

function isActiveRow(row: number): boolean {
  return getActiveSlots().includes(sides.gameSlots[row]);
}

/** A click on a preview: gives the selected row another start, or selects the row that starts there. */
export function onPreviewCanvasClick(e: MouseEvent): void {
  if (match.randomSpawns || match.islandMaps || mpLobbyGuest()) return;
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
  refreshSpawnMarkers();
  renderSlotConfig();
  if (match.matchState === 'lobby') sendSpawnUpdate();
}

/** The start position whose mark was clicked, or -1. */
function positionUnder(e: MouseEvent): number {
  const box = (e.currentTarget as HTMLElement).getBoundingClientRect();
  const x = ((e.clientX - box.left) * PREVIEW) / box.width;
  const y = ((e.clientY - box.top) * PREVIEW) / box.height;
  let nearest = -1;
  let nearestPx = HIT_RADIUS;
  startPositions().forEach((start, position) => {
    const at = previewPoint(start);
    const distance = Math.hypot(at.x - x, at.y - y);
    if (distance > nearestPx) return;
    nearest = position;
    nearestPx = distance;
  });
  return nearest;
}
