import {
  MAP_TILES,
  PEACE_TIME_OPTIONS,
  STARTING_OIL_OPTIONS,
  TILE,
  VICTORY_CONDITIONS,
} from '../../match/world/match-setup';
import { clearSpawnAssignments, resolveSpawnAssignments, scaleSlotBases } from '../../match/world/seats';
import { ground, match, type VictoryCondition } from '../../match/world/state';
import { sendLobbySettings } from '../../multiplayer/session/lobby-settings';
import { mpLobbyGuest } from '../../multiplayer/session/rooms';
import { showNotification } from '../hud/toasts';
import { setText } from '../ui/element';
import { generatePreviewMap, refreshSpawnMarkers } from './map-preview';
import { renderSlotConfig } from './slot-table';

/** START MONEY: the next amount. */
export function cycleStartingOil(): void {
  if (mpLobbyGuest()) return;
  match.startingOil = nextOf(STARTING_OIL_OPTIONS, match.startingOil);
  const amount = match.startingOil.toLocaleString('en-US');
  paintRule('btn-start-oil', `START MONEY: ${amount}`, match.startingOil !== 2500);
  sendLobbySettings();
}

/** VICTORY: the next condition. */
export function cycleVictoryCondition(): void {
  if (mpLobbyGuest()) return;
  setVictoryCondition(nextOf(Object.keys(VICTORY_CONDITIONS), match.victoryCondition));
  sendLobbySettings();
}

/** Takes a condition that exists; the buttons show the one in force either way. */
export function setVictoryCondition(v: string): void {
  if (Object.hasOwn(VICTORY_CONDITIONS, v)) match.victoryCondition = v as VictoryCondition;
  const words = VICTORY_CONDITIONS[match.victoryCondition];
  paintRule('btn-victory', `VICTORY: ${words}`, match.victoryCondition !== 'command');
}

/** MAP SIZE: normal or large, unless a loaded map decides it. */
export function toggleMapSize(): void {
  if (mpLobbyGuest()) return;
  if (match.loadedMapData) {
    showNotification('Map size is fixed by the loaded map');
    return;
  }
  match.mapSize = match.mapSize === 'large' ? 'normal' : 'large';
  ground.MAP_W = ground.MAP_H = MAP_TILES[match.mapSize];
  ground.WORLD_W = ground.WORLD_H = ground.MAP_W * TILE;
  scaleSlotBases();
  paintMapSize();
  generatePreviewMap(match.currentMapSeed);
}

export function paintMapSize(): void {
  paintRule('btn-map-size', `MAP SIZE: ${match.mapSize.toUpperCase()}`, match.mapSize === 'large');
}

/** RANDOM SPAWNS: nobody picks a start while it is on. */
export function toggleRandomSpawns(): void {
  if (mpLobbyGuest()) return;
  match.randomSpawns = !match.randomSpawns;
  if (match.randomSpawns) {
    clearSpawnAssignments();
    resolveSpawnAssignments();
  } else match.selectedSlotIdx = 0;
  paintRule('btn-random-spawns', `RANDOM SPAWNS: ${onOrOff(match.randomSpawns)}`, match.randomSpawns);
  for (const id of ['map-preview', 'map-preview-host']) {
    const preview = document.getElementById(id);
    if (preview) preview.style.cursor = match.randomSpawns ? 'default' : 'pointer';
  }
  refreshSpawnMarkers();
  renderSlotConfig();
  sendLobbySettings();
}

/** OIL RICH: the same land with twice the oil. */
export function toggleOilRich(): void {
  if (mpLobbyGuest() || match.loadedMapData) return;
  match.oilRich = !match.oilRich;
  paintOilRich();
  generatePreviewMap(match.currentMapSeed);
}

export function paintOilRich(): void {
  paintRule('btn-oil-rich', `OIL RICH: ${onOrOff(match.oilRich)}`, match.oilRich);
}

/** PEACE TIME: the next number of minutes. */
export function togglePeaceTime(): void {
  if (mpLobbyGuest()) return;
  match.peaceTime = nextOf(PEACE_TIME_OPTIONS, match.peaceTime);
  const length = match.peaceTime > 0 ? `${match.peaceTime} MIN` : 'OFF';
  paintRule('btn-peace-time', `PEACE TIME: ${length}`, match.peaceTime > 0);
  sendLobbySettings();
}

/** 2X INCOME: on or off. */
export function toggleDoubleIncome(): void {
  if (mpLobbyGuest()) return;
  match.doubleIncome = !match.doubleIncome;
  paintDoubleIncome();
  sendLobbySettings();
}

export function paintDoubleIncome(): void {
  paintRule('btn-double-income', `2X INCOME: ${onOrOff(match.doubleIncome)}`, match.doubleIncome);
}

/** Every rule has a button on the set-up screen and another in the lobby. */
function paintRule(id: string, text: string, lit: boolean): void {
  for (const copy of [id, `${id}-host`]) {
    const button = document.getElementById(copy);
    if (!button) continue;
    setText(button, text);
    button.classList.toggle('btn-active', lit);
  }
}

function nextOf<T>(choices: readonly T[], present: T): T {
  return choices[(choices.indexOf(present) + 1) % choices.length];
}

function onOrOff(on: boolean): string {
  return on ? 'ON' : 'OFF';
}
