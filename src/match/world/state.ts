import type { Aircraft, Building, Entity, Unit } from './entity';
import { type MapModeKey, type SeatKey, type SideKey, SLOT_SIDES } from './match-setup';
import { perMatch } from './per-match';
import type { Effect, Remains, TrackMark, TrailPoint, WakeParticle } from './records/effects';
import type { Point } from './records/geometry';
import type { CritterSpawn, FishSchool, KelpPatch, LoadedMap, MapRecipe } from './records/ground';
import type { Bomb, Missile, RadiationCloud, Shell } from './records/strikes';
import type { SideResearch } from './research';
import type { Slot } from './seats';
import type { GameStats } from './statistics';

/*
 * The globals of a match, grouped by what they are about. All code reads and writes them directly. Most are reset for
 * every match; only `match`, `view`, `pointer`, `options` and `debug` keep their values.
 */

/** The match's clocks and counters, and whether it runs. */
export const clock = perMatch(() => ({
  /** A match runs on this machine. While this is false, the frame loop does nothing. */
  gameRunning: false,
  gamePaused: false,
  gameOver: false,
  /** This machine's side is eliminated, but the match goes on. */
  localEliminated: false,
  /** The player has left the match and is looking at its statistics. The match stays paused meanwhile. */
  leftMatchEarly: false,
  /** From 0.25 to 8; 0 is the sandbox's freeze. */
  timeScale: 1,
  /** Time stamp of the frame loop's previous pass, in ms. When it is 0, the next step lasts 0 seconds. */
  lastTime: 0,
  /** The match clock in seconds. */
  gameTime: 0,
  /** The display's clock in seconds: runs on while the match is paused. */
  animTick: 0,
  /** How many seconds the match advances in the present pass, game speed included. */
  simDt: 1 / 60,
  /**
   * The share of a 60 Hz frame that the present pass stands for, so that counters run equally fast on every display.
   */
  frameTick60: 1,
  fogFrameCounter: 0,
  /** The HUD must be rebuilt in the next frame that is drawn. */
  uiDirty: true,
  uiThrottle: 0,
  alertTimer: 0,
  deadCleanTimer: 0,
  /**
   * Passes since the match began, without those in a pause. A cache for one frame stores this number, and is out of
   * date when the number has changed.
   */
  perfFrameCount: 0,
  /** 60 Hz frames until the entities are counted again. */
  entityCompTick: 0,
  pauseRenderCounter: 0,
  fpsFrames: 0,
  fpsLast: 0,
  fpsDisplay: 0,
  /** True while a loop runs over `field.effects`. During that time, no record may be removed from the list. */
  effectsIterating: false,
}));

type MatchState = 'menu' | 'lobby' | 'starting' | 'ingame';

/** Who plays what, and by which rules: what the menus and the lobby have set for the match. */
export const match = {
  /** The boot fills in the seats. */
  gameSlots: [] as Slot[],
  /** A sandbox is on, or being set up: nobody wins or loses. */
  sandboxMode: false,
  matchState: 'menu' as MatchState,
  isMultiplayer: false,
  /** This machine runs the simulation; true in single player. */
  isHost: true,
  localSide: 'player' as SideKey,
  /** This player's own seat in multiplayer. A co-pilot's `localSide` is the partner's seat instead. */
  mpNetSide: null as SideKey | null,
  mapSize: 'normal' as 'normal' | 'large',
  mapMode: 'classic' as MapModeKey,
  moreOcean: false,
  islandMaps: false,
  currentMapSeed: 0,
  randomSpawns: false,
  oilRich: false,
  doubleIncome: false,
  /** Minutes; 0 is off. */
  peaceTime: 0,
  startingOil: 2500,
  victoryCondition: 'command' as VictoryCondition,
  /** The start position of each slot, by the slot's index. */
  spawnAssignments: {} as Record<number, number>,
  selectedSlotIdx: -1,
  /** Two players may command one side. */
  mpSharedControl: false,
  /** Guests may use the console's cheats. Everybody is told about each cheat. */
  mpAllowCheats: false,
  /** The map file that the next match installs instead of generating a map. */
  loadedMapData: null as LoadedMap | null,
};

export type VictoryCondition = 'command' | 'buildings' | 'base';

/** A fresh value for each of the eight seats. */
export function perSeat<T>(make: (seat: SeatKey) => T): Record<SeatKey, T> {
  const record = {} as Record<SeatKey, T>;
  for (const seat of SLOT_SIDES) record[seat] = make(seat);
  return record;
}

/** Oil, research and statistics. */
export const sides = perMatch(() => ({
  slotOil: {} as Record<SeatKey, number>,
  /** The local side's power, for the HUD. */
  powerMax: 0,
  powerUsed: 0,
  techResearch: {} as Record<SeatKey, SideResearch>,
  gameStats: {} as GameStats,
}));

/** The map. A per-tile array is indexed by row × MAP_W + column. */
export const ground = perMatch(() => ({
  MAP_W: 160,
  MAP_H: 160,
  WORLD_W: 5120,
  WORLD_H: 5120,
  /**
   * Every new map gets a new array, which is never edited. So a cache made from it is valid as long as `tileMap` is
   * still the same array.
   */
  tileMap: null as Uint8Array | null,
  tileVariation: null as Uint8Array | null,
  seaOilTiles: new Set<number>(),
  critterSpawns: [] as CritterSpawn[],
  fishSchools: [] as FishSchool[],
  kelpPatches: [] as KelpPatch[],
  /** What the map was generated from; null for a map drawn by hand or loaded from an old file. */
  recipe: null as MapRecipe | null,
  /** On island maps, the start tiles: by seat, by colour, and again for the seats `player` and `player2`. */
  islandSlotPos: {} as Partial<Record<SeatKey, Point>>,
  islandBasePos: [] as Point[],
  islandP1X: 0,
  islandP1Y: 0,
  islandP2X: 0,
  islandP2Y: 0,
  /** 1 where a standing building's footprint lies. */
  buildingGrid: null as Uint8Array | null,
  /** How many queued placements of computer opponents hold the tile; units can still walk over it. */
  placementHold: null as Uint8Array | null,
  /** The side that owns each tile during the peace time. */
  peaceCells: null as (SideKey | null)[] | null,
  /** Lines between the territories of sides that aren't allied: x1, y1, x2 and y2 in world pixels. */
  peaceBorders: null as [number, number, number, number][] | null,
}));

/** Everything that stands, flies or lies on the map. */
export const field = perMatch(() => ({
  entities: [] as Entity[],
  entityMap: new Map<number, Entity>(),
  nextEntityId: 1,
  effects: [] as Effect[],
  remains: [] as Remains[],
  airTrails: [] as TrailPoint[],
  tracks: [] as TrackMark[],
  wakes: [] as WakeParticle[],
  missiles: [] as Missile[],
  bombs: [] as Bomb[],
  shells: [] as Shell[],
  radiationClouds: [] as RadiationCloud[],
  /** The latest explosions, newest last, with their time on the match clock. Animals run away from them. */
  blasts: [] as (Point & { at: number })[],
}));

/**
 * Every live building. `idMark` is the next entity's id, `ents` the list of entities and `applies` the number of
 * applied snapshots, all from when this list was made. If one of them has changed since, the list may lack a building.
 */
type BuildingList = Building[] & { idMark?: number; ents?: Entity[]; applies?: number };

/** Lists of the present frame, emptied and refilled by each pass; valid during that pass only. */
export const frame = perMatch(() => ({
  frameBuildings: [] as BuildingList,
  frameAlive: [] as Unit[],
  frameAirfields: [] as Building[],
  frameMissileShields: [] as Building[],
  frameInterceptorUnits: [] as Unit[],
  frameStealthUnits: [] as Unit[],
  frameSeaUnits: [] as Unit[],
  frameLandUnits: [] as Unit[],
  frameAirUnits: [] as Aircraft[],
  visibleSeaUnits: [] as Unit[],
  visibleLandUnits: [] as Unit[],
  visibleAirUnits: [] as Unit[],
  frameSideUnits: perSeat<Unit[]>(() => []),
  frameSideIdle: perSeat<Unit[]>(() => []),
  frameSideBuildings: perSeat<Building[]>(() => []),
  /** tx × 10000 + ty of every live wall. Refilled only when a building has appeared, disappeared or moved. */
  wallTileSet: new Set<number>(),
  detectedSubIds: new Set<number>(),
  detectedStealthIds: new Set<number>(),
}));

/** The window and the camera. */
export const view = {
  viewW: 800,
  viewH: 600,
  camX: 0,
  camY: 0,
  camZoom: 1,
  renderDpr: 1,
};

/** What shakes the player's view or blinds it. */
export const shock = perMatch(() => ({
  shakeX: 0,
  shakeY: 0,
  shakeIntensity: 0,
  shakeDecay: 0,
  screenFlashAlpha: 0,
  screenFlashDecay: 0,
  screenVignetteAlpha: 0,
  screenVignetteDecay: 0,
}));

/** Where the mouse button was pressed: `sx` and `sy` on the screen, `wx` and `wy` in the world. */
export interface DragStart {
  sx: number;
  sy: number;
  wx: number;
  wy: number;
  /** What was under the pointer. */
  id?: number;
}

/**
 * The mouse, and the keys that are held down. Positions on the screen are in layout pixels, `mouseWorld` is in world
 * pixels.
 */
export const pointer = {
  mouseScreen: { x: 0, y: 0 } as Point,
  mouseWorld: { x: 0, y: 0 } as Point,
  mouseWindow: { x: 0, y: 0, inside: false },
  mouseOnCanvas: false,
  dragStart: null as DragStart | null,
  dragEnd: null as { sx: number; sy: number } | null,
  isDragging: false,
  /** What the last click selected, or the first click of a double click. It may have moved on since. */
  clickedId: undefined as number | undefined,
  /** The player drags on the minimap, which moves the camera until the button is released. */
  minimapDragging: false,
  middleMousePan: false,
  middlePanStart: null as Point | null,
  camPanStart: null as Point | null,
  panKeys: { w: false, a: false, s: false, d: false, up: false, down: false, left: false, right: false, shift: false },
  strikeCtrlHeld: false,
};

/** A mixed selection whose types are selected one after the other: `i` is the present type, -1 is all. */
interface TypeCycle {
  ids: number[];
  types: string[];
  i: number;
  /** What the last step selected. */
  sel: Set<number>;
}

/** What the player has selected, in the order of selecting. */
export const selection = perMatch(() => ({
  selectedIds: new Set<number>(),
  /** By the digit key that selects the group. */
  controlGroups: Object.fromEntries([1, 2, 3, 4, 5, 6, 7, 8, 9].map((key) => [key, new Set<number>()])),
  /** The control group that was selected last, and when, in ms of this machine's clock. */
  cgLastKey: 0,
  cgLastTime: 0,
  tabCycle: null as TypeCycle | null,
  /**
   * The aircraft that players have picked for missions, by the id of their air base. A host has the picks of all
   * players.
   */
  airPick: new Map<number, Set<number>>(),
}));

/** Where the base was last attacked. */
export const alerts = perMatch(() => ({
  lastAlertX: null as number | null,
  lastAlertY: null as number | null,
  lastAlertPingT: -99,
}));

/** What this machine's side and its allies see. */
export const fog = perMatch(() => ({
  fogMap: null as Uint8Array | null,
  noFog: false,
  allFogHidden: false,
  fogDirty: true,
  mmFogDirty: true,
  fogBlurDirty: true,
  /** `fogMap` was rewritten as a whole, so the whole fog picture is painted again, not only its changes. */
  fogFullRepaint: true,
  /** A building or radar has appeared, disappeared or changed, so the radar circles must be collected again. */
  radarCacheDirty: true,
  fogBlurBox: null as { x0: number; y0: number; x1: number; y1: number } | null,
  /**
   * The part of the fog that the minimap still has to update. Ignored while `mmFogDirty` is true, since the minimap
   * then updates everything.
   */
  mmFogBox: null as { x0: number; y0: number; x1: number; y1: number } | null,
}));

/** The player's saved settings that the match and its drawing code read. */
export const options = {
  showFps: false,
  edgeScrollEnabled: false,
  alwaysHpBars: false,
  screenShakeEnabled: true,
  hudClassic: false,
  buildMenuTabs: true,
  hiDpiRendering: false,
};

export const cheats = perMatch(() => ({
  godMode: false,
  godSides: new Set<SideKey>(),
  revealSides: new Set<SideKey>(),
  /** The digits typed last, which may become the code that opens the console. */
  debugKeyBuf: '',
}));

/** The console, and the switches for how things are drawn. */
export const debug = {
  debugOpen: false,
  /** Draw units or buildings by code, not from sprite pictures. */
  proceduralGraphics: { units: true, buildings: true },
  lodEnabled: true,
};
