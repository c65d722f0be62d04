import { rewriteFog, setFog } from '../../match/vision/whole-map';
import { FOG_HIDDEN, TILE } from '../../match/world/match-setup';
import { getOil } from '../../match/world/oil';
import { randomBetween } from '../../match/world/random';
import type { Point } from '../../match/world/records/geometry';
import { cheats, clock, debug, field, fog, match, view } from '../../match/world/state';
import { nearestFreeTile, nearestInWorld, worldToTile } from '../../match/world/tiles';
import { SWITCHED } from '../../match/world/tones';
import { UDEF, type UnitType } from '../../match/world/units';
import { lodClearImpostors } from '../drawing/impostors/cache';
import { updateFogCanvas } from '../drawing/terrain/fog';
import type { SpriteKind } from '../drawing/types';
import { playfieldCX } from '../input/camera';
import { showNotification } from '../ui/toasts';
import { dbgDo, livingEnemies } from './cheats';
import { dbgSay } from './console-toasts';

/* What the buttons of the console do. They report only cheats that were carried out. */

export const onOff = (isOn: boolean) => (isOn ? 'ON' : 'OFF');

// ---------------------------------------------------------------- oil and sight

export function dbgOil(amount: number): void {
  if (!dbgDo('oil', amount)) return;
  dbgSay(`Oil ${amount < 0 ? '' : '+'}${Math.round(amount)}`, 'good');
  clock.uiDirty = true;
}

export function dbgZeroOil(): void {
  dbgOil(-getOil(match.localSide));
}

/** Revealing the map needs permission only in multiplayer. */
export function dbgRevealAll(): void {
  const isRevealed = !fog.noFog;
  if (match.isMultiplayer && !dbgDo('reveal', isRevealed)) return;
  setFog(!isRevealed);
  updateFogCanvas();
  if (isRevealed) dbgSay('Fog of war disabled', 'good');
  else dbgSay('Fog of war re-enabled', 'undone');
}

/** Hiding helps nobody, so it is no cheat. */
export function dbgHideAll(): void {
  fog.allFogHidden = !fog.allFogHidden;
  if (fog.allFogHidden) {
    rewriteFog(() => FOG_HIDDEN);
    updateFogCanvas();
  }
  fog.mmFogDirty = true;
  dbgSay(fog.allFogHidden ? 'Map hidden' : 'Map unhidden', 'undone');
}

// ---------------------------------------------------------------- units

/** How far a spawned unit may stand off the middle of the view, in world pixels, so that several don't pile up. */
const SCATTER = 40;
/** A spawned ship is placed on water at most this far from the middle of the view, in tiles. */
const WATER_TILES = 20;

export function dbgSpawn(type: UnitType): void {
  if (dbgDo('spawn', { type, ...landingPlace(type) })) dbgSay(`Spawned ${UDEF[type].name}`, 'good');
}

function landingPlace(type: UnitType): Point {
  const x = view.camX + playfieldCX() / view.camZoom;
  const y = view.camY + view.viewH / 2 / view.camZoom;
  const { tx, ty } = worldToTile(x, y);
  const water = UDEF[type].moveType === 'sea' && nearestFreeTile(tx, ty, WATER_TILES, 'sea');
  if (water) return { x: (water.tx + 0.5) * TILE, y: (water.ty + 0.5) * TILE };
  return nearestInWorld(x + randomBetween(-SCATTER, SCATTER), y + randomBetween(-SCATTER, SCATTER));
}

export function dbgToggleGod(): void {
  const isGod = !cheats.godMode;
  if (!dbgDo('god', isGod)) return;
  cheats.godMode = isGod;
  if (isGod) dbgSay('God mode ON — player units invincible', 'good');
  else dbgSay('God mode OFF', 'undone');
}

export function dbgKillEnemies(): void {
  const count = livingEnemies(match.localSide).length;
  if (dbgDo('killEnemies', undefined)) dbgSay(`Killed ${count} enemy entities`, 'deadly');
}

export function dbgHealAll(): void {
  const count = field.entities.filter(({ dead, side }) => !dead && side === match.localSide).length;
  if (dbgDo('healAll', undefined)) dbgSay(`Healed ${count} player entities`, 'good');
}

/** Kills all enemies; the victory rule then ends the match. */
export function dbgInstantWin(): void {
  if (dbgDo('killEnemies', undefined)) dbgSay('Instant win triggered', 'good');
}

export function dbgTimeScale(speed: number): void {
  if (dbgDo('timeScale', speed)) dbgSay(`Time scale: ${speed}×`, 'good');
}

// ---------------------------------------------------------------- how this machine draws

/** Switches units or buildings between art that is drawn by code and sprite pictures. */
export function dbgToggleProcedural(kind: SpriteKind): void {
  const { proceduralGraphics } = debug;
  proceduralGraphics[kind] = !proceduralGraphics[kind];
  // The small pictures for far views still show the other art.
  lodClearImpostors();
  clock.uiDirty = true;
  const label = kind === 'units' ? 'Units' : 'Buildings';
  showNotification(`${label}: ${proceduralGraphics[kind] ? 'procedural' : 'sprites'}`, SWITCHED);
}

/** Switches the small pictures for far views on or off. */
export function dbgToggleLod(): void {
  debug.lodEnabled = !debug.lodEnabled;
  lodClearImpostors();
  showNotification(`Zoom LOD: ${onOff(debug.lodEnabled)}`, SWITCHED);
}
