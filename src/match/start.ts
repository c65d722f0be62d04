import { initGame_placeBases } from './economy/start-bases';
import { stockPools } from './effects/ageing';
import { generateMap } from './map/generator/generate';
import { applyLoadedMap } from './map/map-file';
import { mapReuseKeepGen, mapReuseTake } from './map/reuse';
import { resetCivilians } from './movement/civilians';
import { clearPathQueue } from './movement/path/queue';
import { resetAstarState } from './movement/path/search';
import { aiChatReset } from './opponents/chat/candidates';
import { resetPlayerAI } from './opponents/takeover';
import { missileTimersReset } from './strikes/missile';
import { resetFog, updateFog } from './vision/fog';
import { settleEntityShape } from './world/entity-fields';
import { frameSideInit } from './world/grids';
import { MAP_TILES, type MapModeKey, type MapSize, type SideKey, SLOT_BASES, TILE } from './world/match-setup';
import type { PersonalityKey } from './world/personalities';
import { seedChance } from './world/random';
import { initTechResearch } from './world/research';
import { setMapMode } from './world/rules';
import {
  getActiveSlots,
  getAISlots,
  openingSlots,
  resolveSpawnAssignments,
  type Slot,
  scaleSlotBases,
} from './world/seats';
import {
  alerts,
  clock,
  debug,
  field,
  fog,
  ground,
  match,
  modes,
  opponents,
  perSeat,
  selection,
  sides,
  type VictoryCondition,
  view,
} from './world/state';
import { newGameStats } from './world/statistics';
import { inlandBase, rebuildOilCache } from './world/tiles';

/** What a skirmish can be told; the rest is as the set-up screen opens. */
export interface SkirmishOptions {
  /** Makes the map and decides all chance: the same seed gives the same match. */
  seed?: number;
  mapMode?: MapModeKey;
  mapSize?: MapSize;
  /** Who plays, in the order of the slot table: a computer's personality, or what a seat differs in. */
  seats?: readonly (PersonalityKey | Partial<Slot>)[];
  /** Whose eyes this machine has; `neutral` only watches. */
  localSide?: SideKey;
  startingOil?: number;
  peaceTime?: number;
  victoryCondition?: VictoryCondition;
  oilRich?: boolean;
  doubleIncome?: boolean;
  randomSpawns?: boolean;
}

/** Sets up a skirmish and starts it without a page; `stepHeadlessMatch` steps it. */
export function startHeadlessMatch(options: SkirmishOptions = {}): void {
  clock.gameRunning = false;
  setUpSkirmish(options);
  // These run on from match to match, which nobody sees; but here a second match must come out like the first.
  Object.assign(clock, { fogFrameCounter: 0, entityCompTick: 0, deadCleanTimer: 0, animTick: 0 });
  beginWorld(match.currentMapSeed);
  layGround();
  rebuildOilCache();
  clearGrids();
  clearMatch();
  initGame_placeBases();
  updateFog();
  clock.gameRunning = true;
}

/** Fills in what the set-up screen would: seats, map and rules of a match on this machine alone. */
export function setUpSkirmish(options: SkirmishOptions): void {
  const seats = options.seats ?? ['normal', 'normal'];
  sides.gameSlots = openingSlots().map((slot, i) => seatAs(slot, seats[i]));
  setMapMode(options.mapMode ?? 'classic');
  Object.assign(match, {
    isMultiplayer: false,
    isHost: true,
    sandboxMode: false,
    mpSharedControl: false,
    localSide: options.localSide ?? 'neutral',
    mapSize: options.mapSize ?? 'normal',
    currentMapSeed: options.seed ?? 1,
    loadedMapData: null,
    spawnAssignments: {},
    startingOil: options.startingOil ?? 2500,
    peaceTime: options.peaceTime ?? 0,
    victoryCondition: options.victoryCondition ?? 'command',
    oilRich: options.oilRich ?? false,
    doubleIncome: options.doubleIncome ?? false,
    randomSpawns: options.randomSpawns ?? false,
  });
}

function seatAs(slot: Slot, seat: PersonalityKey | Partial<Slot> | undefined): Slot {
  if (!seat) return { ...slot, type: 'closed' };
  const played: Partial<Slot> = typeof seat === 'string' ? { personality: seat } : seat;
  const name = played.type === 'human' ? 'Player' : `AI ${slot.colorIdx + 1}`;
  return { ...slot, type: 'ai', name, ...played };
}

/** Stage 1: the world's size, and chance, which decides everything from here on. */
export function beginWorld(chanceSeed: number): void {
  seedChance(chanceSeed);
  settleEntityShape();
  match.dualAI = getAISlots().length >= 2;
  ground.MAP_W = MAP_TILES[match.mapSize];
  ground.MAP_H = ground.MAP_W;
  ground.WORLD_W = ground.MAP_W * TILE;
  ground.WORLD_H = ground.MAP_H * TILE;
  resetAstarState(ground.MAP_W, ground.MAP_H);
  resetCivilians();
  scaleSlotBases();
  if (match.currentMapSeed === 0 && !match.islandMaps) noteOpponentBases();
  initTechResearch();
}

function noteOpponentBases(): void {
  for (const slot of getAISlots()) {
    const base = inlandBase(SLOT_BASES[slot.colorIdx], match.moreOcean);
    if (slot.side === 'enemy') Object.assign(opponents, { aiBaseX: base.x, aiBaseY: base.y });
    if (slot.side === 'enemy2') Object.assign(opponents, { aiBase2X: base.x, aiBase2Y: base.y });
  }
}

/** Stage 2: everybody's start position and the terrain. True when the last map was put back with its picture. */
export function layGround(): boolean {
  // The host has given every seat its position before its guests load.
  if (!match.isMultiplayer) resolveSpawnAssignments();
  if (mapReuseTake()) return true;
  if (!applyLoadedMap()) generateMap(match.currentMapSeed);
  mapReuseKeepGen();
  return false;
}

/** Stage 4: what is kept for each tile. */
export function clearGrids(): void {
  resetFog();
  ground.buildingGrid = new Uint8Array(ground.MAP_W * ground.MAP_H);
  ground.placementHold = new Uint8Array(ground.MAP_W * ground.MAP_H);
}

/** Stage 5: nothing of the last match is left. */
export function clearMatch(): void {
  clearField();
  clearCommands();
  clearCheats();
  Object.assign(clock, {
    gameTime: 0,
    lastTime: 0,
    gameOver: false,
    gamePaused: false,
    localEliminated: false,
    leftMatchEarly: false,
    timeScale: 1,
    alertTimer: 0,
    perfFrameCount: 0,
  });
  // The last stage puts the camera where the player starts.
  view.camX = 0;
  view.camY = 0;
  aiChatReset();
  resetPlayerAI();
  opponents.aiStates = new Map();
  opponents.aiState = null;
  sides.gameStats = newGameStats();
  fund();
}

function clearField(): void {
  field.entities = [];
  field.entityMap = new Map();
  field.nextEntityId = 1;
  field.effects = [];
  field.remains = [];
  field.airTrails = [];
  field.tracks = [];
  field.wakes = [];
  field.missiles = [];
  field.bombs = [];
  field.shells = [];
  field.radiationClouds = [];
  field.blasts = [];
  frameSideInit();
  stockPools();
  clearPathQueue();
  missileTimersReset();
  fog.radarCacheDirty = true;
}

/** Nothing is selected, armed or being placed. */
function clearCommands(): void {
  selection.selectedIds = new Set();
  selection.controlGroups = {};
  for (let key = 1; key <= 9; key++) selection.controlGroups[key] = new Set();
  Object.assign(selection, { cgLastKey: 0, cgLastTime: 0, tabCycle: null });
  Object.assign(alerts, { lastAlertX: null, lastAlertY: null, lastAlertPingT: -99 });
  Object.assign(modes, {
    buildMode: null,
    wallDragStart: null,
    wallDragTiles: [],
    missileMode: false,
    missileLauncherIds: null,
    shadowDroneMode: false,
    shadowLauncherIds: null,
    tacticalMode: false,
    tacticalLauncherIds: null,
    tacticalOrders: { key: '', byLauncher: new Map() },
    salvoTargetMode: false,
    salvoTargetUnitIds: null,
    carpetMode: false,
    carpetUnitIds: [],
    carpetDrag: null,
    strikeSpread: 1,
    patrolMode: false,
    attackMoveMode: false,
    carrierStrikeMode: false,
    pingMode: false,
    airPlanMode: false,
    airPlanBaseId: null,
    airPlanWps: [],
    airPlanPatrol: false,
    airPlanOp: false,
    airOpBaseIds: null,
    airPick: new Map(),
  });
}

function clearCheats(): void {
  debug.godMode = false;
  debug.godSides.clear();
  debug.revealSides.clear();
  debug.debugKeyBuf = '';
  fog.noFog = false;
  fog.allFogHidden = false;
}

/** Every seat that plays opens on the same money. A co-pilot spends its partner's. */
function fund(): void {
  sides.slotOil = perSeat(() => 0);
  for (const slot of getActiveSlots()) sides.slotOil[slot.side] = match.startingOil;
  // Readers of the old balance of one player expect money in it whoever plays.
  sides.oil = sides.slotOil.player || match.startingOil;
  sides.player2Oil = sides.slotOil.player2;
}
