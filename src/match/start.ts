import { stockMarks } from './effects/marks';
import { stockEffects } from './effects/pool';
import { generateMap } from './map/generator/generate';
import { applyLoadedMap } from './map/map-file';
import { setMapMode, setMapSize } from './map/map-mode';
import { mapReuseKeepGen, mapReuseTake } from './map/reuse';
import { letOpponentsWatch } from './opponents/watching';
import { seatSandbox } from './sandbox/opening';
import { initGame_placeBases } from './start-bases';
import { updateFog } from './vision/fog';
import { resetBuildingMemory } from './vision/remembered-buildings';
import { settleEntityShape } from './world/entity-fields';
import type { MapModeKey, MapSize, SideKey } from './world/match-setup';
import { rebuildOilCache } from './world/oil-spots';
import { forgetLastMatch } from './world/per-match';
import type { PersonalityKey } from './world/personalities';
import { seedChance } from './world/random';
import { initTechResearch } from './world/research';
import { getActiveSlots, openingSlots, type Slot } from './world/seats';
import { resolveSpawnAssignments } from './world/start-positions';
import { clock, ground, match, perSeat, sides, type VictoryCondition } from './world/state';
import { newGameStats } from './world/statistics';

/** The options of a skirmish. `setUpSkirmish` fills in what is missing. */
export interface SkirmishOptions {
  /** Makes the map and decides all chance: the same seed gives the same match. */
  seed?: number;
  mapMode?: MapModeKey;
  mapSize?: MapSize;
  /**
   * Who plays, in the order of the slot table: a computer's personality, or the fields in which the slot differs from
   * the table.
   */
  seats?: readonly (PersonalityKey | Partial<Slot>)[];
  /** The side that this machine plays; `neutral` only watches. */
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
  setUpSkirmish(options);
  beginWorld(match.currentMapSeed);
  layGround();
  initGame_placeBases();
  updateFog();
  clock.gameRunning = true;
}

/** Fills in what the set-up screen would: seats, map and rules of a match on this machine alone. */
export function setUpSkirmish(options: SkirmishOptions): void {
  const seats = options.seats ?? ['normal', 'normal'];
  match.gameSlots = openingSlots().map((slot, i) => seatAs(slot, seats[i]));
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

/** Stage 1: forgets the last match and prepares the new one. From here on, all chance comes from the seed. */
export function beginWorld(chanceSeed: number): void {
  resetBuildingMemory();
  forgetLastMatch();
  if (match.sandboxMode) seatSandbox();
  seedChance(chanceSeed);
  settleEntityShape();
  stockEffects();
  stockMarks();
  letOpponentsWatch();
  measureWorld();
  initTechResearch();
  sides.gameStats = newGameStats();
  fund();
}

function measureWorld(): void {
  setMapSize(match.mapSize);
  const tiles = ground.MAP_W * ground.MAP_H;
  ground.buildingGrid = new Uint8Array(tiles);
  ground.placementHold = new Uint8Array(tiles);
}

/** Gives every playing seat the same oil to start with. A co-pilot spends the partner's oil. */
function fund(): void {
  sides.slotOil = perSeat(() => 0);
  for (const slot of getActiveSlots()) sides.slotOil[slot.side] = match.startingOil;
}

/** Stage 2: everybody's start position and the terrain. True when the last map is reused together with its picture. */
export function layGround(): boolean {
  // In a multiplayer match, the host has assigned the start positions before the guests load.
  if (!match.isMultiplayer) resolveSpawnAssignments();
  const isKept = mapReuseTake();
  if (!isKept) {
    if (!applyLoadedMap()) generateMap(match.currentMapSeed);
    mapReuseKeepGen();
  }
  rebuildOilCache();
  return isKept;
}
