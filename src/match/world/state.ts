import type { BuildingType } from './buildings';
import type { Building, Entity, Unit } from './entity';
import { type MapModeKey, type SeatKey, type SideKey, SLOT_SIDES } from './match-setup';
import type { Effect, Remains, TrackMark, TrailPoint, WakeParticle } from './records/effects';
import type { Point } from './records/geometry';
import type { CritterSpawn, FishSchool, KelpPatch, LoadedMap } from './records/ground';
import type { AIEntry, AIState } from './records/opponents';
import type { TacticalOrder, WallDrag, WallDragTile } from './records/orders';
import type { Bomb, Missile, RadiationCloud, Shell } from './records/strikes';
import type { SideResearch } from './research';
import type { Slot } from './seats';
import type { GameStats } from './statistics';

/*
 * The globals of a match, grouped by what they are about. Everybody reads and writes them directly.
 * A match start replaces the lists, so nobody keeps one in a variable of its own module.
 */

/** Time and the run of the loop. */
export const clock = {
  /** A match runs on this machine; the frame loop does nothing while it is false. */
  gameRunning: false,
  gamePaused: false,
  gameOver: false,
  /** This machine's side is out while the match goes on. */
  localEliminated: false,
  /** The player left the match for its statistics; it stands still behind them. */
  leftMatchEarly: false,
  /** 0.5, 1, 2 or 3; 0 is the sandbox's freeze. */
  timeScale: 1,
  /** Time stamp of the previous pass in ms; 0 makes the next step 0. */
  lastTime: 0,
  /** The match clock in seconds. */
  gameTime: 0,
  /** The display's clock in seconds: runs on while the match is paused. */
  animTick: 0,
  /** The step of the present pass in seconds, game speed included. */
  simDt: 1 / 60,
  /** The share of a 60 Hz frame that the present pass stands for, so that throttles run alike on every display. */
  frameTick60: 1,
  fogFrameCounter: 0,
  /** The HUD is to be rebuilt on the next drawn pass. */
  uiDirty: true,
  uiThrottle: 0,
  alertTimer: 0,
  deadCleanTimer: 0,
  /** Unpaused passes since the match began, counted by the match's step: the stamp of caches that live for a frame. */
  perfFrameCount: 0,
  /** 60 Hz frames until the entities are counted again. */
  entityCompTick: 0,
  pauseRenderCounter: 0,
  fpsFrames: 0,
  fpsLast: 0,
  fpsDisplay: 0,
  /** True while `field.effects` is being walked; nobody may then take records out of it. */
  effectsIterating: false,
};

type MatchState = 'menu' | 'lobby' | 'starting' | 'ingame';

/** Who plays what, and by which rules. */
export const match = {
  /** A sandbox is on: nobody wins or loses. */
  sandboxMode: false,
  matchState: 'menu' as MatchState,
  matchStartSource: '',
  isMultiplayer: false,
  /** This machine runs the simulation; true in single player. */
  isHost: true,
  localSide: 'player' as SideKey,
  mpNetSide: null as SideKey | null,
  dualAI: false,
  mapSize: 'normal' as 'normal' | 'large',
  mapMode: 'classic' as MapModeKey,
  moreOcean: false,
  islandMaps: false,
  noRivers: false,
  currentMapSeed: 0,
  randomSpawns: false,
  oilRich: false,
  doubleIncome: false,
  /** Minutes; 0 is off. */
  peaceTime: 0,
  startingOil: 2500,
  victoryCondition: 'command' as VictoryCondition,
  /** Slot index to start position. */
  spawnAssignments: {} as Record<number, number>,
  selectedSlotIdx: -1,
  /** Two players may command one side. */
  mpSharedControl: false,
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

/** Seats, money, research and statistics. The boot fills in the seats. */
export const sides = {
  gameSlots: [] as Slot[],
  slotOil: {} as Record<SeatKey, number>,
  /** Mirrors of the balances of the first two players, kept for old readers. */
  oil: 0,
  player2Oil: 0,
  /** The local side's power, for the HUD. */
  powerMax: 0,
  powerUsed: 0,
  techResearch: {} as Record<SeatKey, SideResearch>,
  gameStats: {} as GameStats,
};

/** The map. A per-tile array is indexed by row × MAP_W + column. */
export const ground = {
  MAP_W: 160,
  MAP_H: 160,
  WORLD_W: 5120,
  WORLD_H: 5120,
  /** Replaced for every new map and never edited, so that its identity keys the caches made from it. */
  tileMap: null as Uint8Array | null,
  tileVariation: null as Uint8Array | null,
  seaOilTiles: new Set<number>(),
  critterSpawns: [] as CritterSpawn[],
  fishSchools: [] as FishSchool[],
  kelpPatches: [] as KelpPatch[],
  islandSlotPos: {} as Partial<Record<SeatKey, Point>>,
  islandBasePos: [] as Point[],
  islandP1X: 0,
  islandP1Y: 0,
  islandP2X: 0,
  islandP2Y: 0,
  /** 1 where a standing building's footprint lies. */
  buildingGrid: null as Uint8Array | null,
  /** How many queued placements of computer opponents hold the tile; one can walk over it. */
  placementHold: null as Uint8Array | null,
  /** The side that owns each tile during the peace time. */
  peaceCells: null as (SideKey | null)[] | null,
  peaceBorders: null as [number, number, number, number][] | null,
};

/** Everything that stands, flies or lies on the map. */
export const field = {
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
  /** Where something blew up lately, newest last, and when by the match's clock: animals run from it. */
  blasts: [] as (Point & { at: number })[],
};

/** Every live building, with the marks by which its readers see whether it changed since they looked. */
type BuildingList = Building[] & { idMark?: number; ents?: Entity[]; applies?: number };

/** Lists of the present frame, emptied and refilled by each pass; valid during that pass only. */
export const frame = {
  frameBuildings: [] as BuildingList,
  frameAlive: [] as Unit[],
  frameAirfields: [] as Building[],
  frameMissileShields: [] as Building[],
  frameInterceptorUnits: [] as Unit[],
  frameStealthUnits: [] as Unit[],
  frameSeaUnits: [] as Unit[],
  frameLandUnits: [] as Unit[],
  frameAirUnits: [] as Unit[],
  visibleSeaUnits: [] as Unit[],
  visibleLandUnits: [] as Unit[],
  visibleAirUnits: [] as Unit[],
  frameSideUnits: {} as Record<SeatKey, Unit[]>,
  frameSideIdle: {} as Record<SeatKey, Unit[]>,
  frameSideBuildings: {} as Record<SeatKey, Building[]>,
  /** tx × 10000 + ty of every live wall. */
  wallTileSet: new Set<number>(),
  detectedSubIds: new Set<number>(),
  detectedStealthIds: new Set<number>(),
};

/** The camera and what shakes or blinds it. */
export const view = {
  viewW: 800,
  viewH: 600,
  camX: 0,
  camY: 0,
  camZoom: 1,
  renderDpr: 1,
  shakeX: 0,
  shakeY: 0,
  shakeIntensity: 0,
  shakeDecay: 0,
  screenFlashAlpha: 0,
  screenFlashDecay: 0,
  screenVignetteAlpha: 0,
  screenVignetteDecay: 0,
};

export interface DragStart {
  sx: number;
  sy: number;
  wx: number;
  wy: number;
}

/** The mouse and the keys that are held. Screen places are layout pixels, `mouseWorld` is in world pixels. */
export const pointer = {
  mouseScreen: { x: 0, y: 0 } as Point,
  mouseWorld: { x: 0, y: 0 } as Point,
  mouseWindow: { x: 0, y: 0, inside: false },
  mouseOnCanvas: false,
  dragStart: null as DragStart | null,
  dragEnd: null as { sx: number; sy: number } | null,
  isDragging: false,
  /** A press on the minimap moves the camera until the button is let go. */
  minimapDragging: false,
  middleMousePan: false,
  middlePanStart: null as Point | null,
  camPanStart: null as Point | null,
  panKeys: { w: false, a: false, s: false, d: false, up: false, down: false, left: false, right: false, shift: false },
  strikeCtrlHeld: false,
};

interface TypeCycle {
  ids: number[];
  types: string[];
  i: number;
  sel: Set<number>;
}

/** What the player has selected, in the order of selecting. */
export const selection = {
  selectedIds: new Set<number>(),
  controlGroups: {} as Record<number, Set<number>>,
  cgLastKey: 0,
  cgLastTime: 0,
  tabCycle: null as TypeCycle | null,
};

/** What the next click will do. A list that is null, or empty for the carpet run, is disarmed. */
export const modes = {
  buildMode: null as BuildingType | null,
  wallDragStart: null as WallDrag | null,
  wallDragTiles: [] as WallDragTile[],
  missileMode: false,
  missileLauncherIds: null as number[] | null,
  shadowDroneMode: false,
  shadowLauncherIds: null as number[] | null,
  tacticalMode: false,
  tacticalLauncherIds: null as number[] | null,
  tacticalOrders: { key: '', byLauncher: new Map<number, TacticalOrder>() },
  salvoTargetMode: false,
  salvoTargetUnitIds: null as number[] | null,
  carpetMode: false,
  carpetUnitIds: [] as number[],
  carpetDrag: null as { cx: number; cy: number; ang: number | null } | null,
  strikeSpread: 1,
  patrolMode: false,
  attackMoveMode: false,
  carrierStrikeMode: false,
  pingMode: false,
  airPlanMode: false,
  airPlanBaseId: null as number | null,
  airPlanWps: [] as Point[],
  airPlanPatrol: false,
  airPlanOp: false,
  airOpBaseIds: null as number[] | null,
  airPick: new Map<number, Set<number>>(),
};

/** Where the base was last attacked. */
export const alerts = {
  lastAlertX: null as number | null,
  lastAlertY: null as number | null,
  lastAlertPingT: -99,
};

/** What this machine's side and its allies see. */
export const fog = {
  fogMap: null as Uint8Array | null,
  noFog: false,
  allFogHidden: false,
  fogDirty: true,
  mmFogDirty: true,
  fogBlurDirty: true,
  /** `fogMap` was rewritten wholesale, so the fog picture is painted anew, not by its changes. */
  fogFullRepaint: true,
  /** A building or radar came, went or changed, so the radar circles are to be gathered anew. */
  radarCacheDirty: true,
  fogBlurBox: null as { x0: number; y0: number; x1: number; y1: number } | null,
  /** What the minimap has still to look at; of no meaning while `mmFogDirty` asks for everything. */
  mmFogBox: null as { x0: number; y0: number; x1: number; y1: number } | null,
};

/** The player's saved settings that the match and its picture read. */
export const options = {
  showFps: false,
  edgeScrollEnabled: false,
  alwaysHpBars: false,
  screenShakeEnabled: true,
  hudClassic: false,
  buildMenuTabs: true,
  hiDpiRendering: false,
};

/** Cheats and art switches. */
export const debug = {
  godMode: false,
  godSides: new Set<SideKey>(),
  revealSides: new Set<SideKey>(),
  debugOpen: false,
  debugKeyBuf: '',
  /** Draw that kind by hand, not from sprite pictures. */
  proceduralGraphics: { units: true, buildings: true },
  lodEnabled: true,
  /** An entity is being drawn into a picture of its own, not onto the screen. */
  lodBuilding: false,
};

/** The computer opponents; they exist on the machine that runs the simulation. */
export const opponents = {
  aiStates: new Map<SideKey, AIEntry>(),
  aiState: null as AIState | null,
  aiBaseX: 0,
  aiBaseY: 0,
  aiBase2X: 0,
  aiBase2Y: 0,
};
