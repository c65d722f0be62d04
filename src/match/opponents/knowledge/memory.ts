import type { BuildingType } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';

/** Which parts of the map a side saw in its latest sighting pass. */
export interface AIVisionGrid {
  /** The grid's size, in cells of two by two tiles. */
  w: number;
  h: number;
  /** For each cell, the number of the last pass that saw it; 0 is never. */
  grid: Uint32Array;
  /** The largest radius that this pass has marked as seen around each cell, plus 1; 0 is none. */
  srcR: Uint8Array;
  pass: number;
}

/** An enemy building the opponent has seen or been hit by, as it was then. */
export interface KnownBuilding {
  id: number;
  side: SideKey;
  x: number;
  y: number;
  type: BuildingType;
  time: number;
}

/** Where a rival started. */
export interface FoeSpawn {
  side: SideKey;
  x: number;
  y: number;
  /** When the opponent last saw the place; -1 is never. */
  seenAt: number;
  /** When the opponent last fired at this place without seeing it: a nuclear warhead, and an ordinary missile. */
  nukedAt: number;
  shotAt: number;
}

export type ArmyCategory = 'air' | 'naval' | 'armor' | 'infantry' | 'arty';

/** Shares or counts by army category. */
export type ArmyMix = Record<ArmyCategory, number>;

/** What an opponent believes about one rival's army. */
export interface IntelSideRecord {
  /** The believed number of units. It isn't rounded, so that small corrections add up. */
  army: number;
  /** When that number was last corrected. */
  armyT: number;
  passes: number;
  mix: ArmyMix;
}

export interface IntelPassCount extends ArmyMix {
  n: number;
}

export interface AIIntel {
  sides: Map<SideKey, IntelSideRecord>;
  /** Units counted in the running pass. */
  seen: Set<number>;
  counts: Map<SideKey, IntelPassCount>;
}

/** 6 by 6 sectors. */
const FOG_SECTORS = 36;

/** What an opponent knows of its enemies. */
export type Knowledge = ReturnType<typeof freshKnowledge>;

export function freshKnowledge() {
  return {
    vision: null as AIVisionGrid | null,
    /** In the order in which the buildings were first seen. */
    knownEnemyBldgMap: new Map<number, KnownBuilding>(),
    /** The list that `aiEnemyBuildings` returns, and the match second for which it was made. */
    enemyBldBuf: [] as Building[],
    enemyBldFrame: NEVER,
    seenUnitAt: new Map<number, number>(),
    seenEnemyBuf: [] as Unit[],
    /** For each sector of the map, when an enemy building was last seen there or a scout was last sent there. */
    fogSectors: new Array<number>(FOG_SECTORS).fill(0),
    /** Null before the first turn. */
    foeSpawns: null as FoeSpawn[] | null,
    nukeSeen: new Set<SideKey>(),
    intel: null as AIIntel | null,
    rapierThreat: 0,
    rapierThreatT: NEVER,
  };
}
