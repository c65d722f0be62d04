import { LONGEST_NAME } from '../map/map-file';
import type { BuildingType } from '../world/buildings';
import type { SeatKey } from '../world/match-setup';
import type { PersonalityKey } from '../world/personalities';
import type { LoadedMap, MapFile } from '../world/records/ground';
import type { ResearchKey, SideResearch } from '../world/research';
import type { UnitType } from '../world/units';
import type { UnitsMode } from './units-ai';

/*
 * A scene is a whole sandbox in one text that people pass on: the ground, all that stands on it, and how each side is
 * set up. What is in flight, ordered or in a queue of a factory is not in it.
 */

export const SCENE_FORMAT = 'drovanescene';
export const SCENE_VERSION = 1;

/** Limits that the writer and the reader both check, so that nothing is saved that couldn't be opened. */
export const MOST_RECORDS = 5000;
export const LONGEST_SCENE = 20 * 1024 * 1024;
export const TOO_MANY_RECORDS = `Scene has more than ${MOST_RECORDS} units and buildings`;
export const TOO_LONG = 'Scene file too large';

/** The members of the file, in the order in which they are written. */
export interface SceneFile {
  format: typeof SCENE_FORMAT;
  version: number;
  name: string;
  created: string;
  game: string;
  map: MapFile;
  sides: SideRecord[];
  entities: EntityRecord[];
  view: SceneView;
}

/** A scene that was read and checked. */
export interface DecodedScene {
  name: string;
  map: LoadedMap;
  sides: SideRecord[];
  entities: EntityRecord[];
  view: Partial<SceneView> & Pick<SceneView, 'fog' | 'playAs'>;
  /** How many records of units and buildings can't be used. */
  skipped: number;
}

export interface SideRecord {
  side: SeatKey;
  team: number;
  personality: PersonalityKey;
  oil: number;
  god: boolean;
  /** Who plays the side: the computer opponent, the one that only commands its units, or nobody. */
  ai: 'full' | 'units' | 'off';
  mode: UnitsMode;
  research: Partial<SideResearch>;
}

interface SceneView {
  fog: boolean;
  playAs: SeatKey;
  /** The view's left and top edge in world pixels. */
  camX: number;
  camY: number;
  zoom: number;
}

/**
 * A scene may have thousands of these records. So their fields have short names, and values as in a new building or
 * unit are left out.
 */
export type EntityRecord = BuildingRecord | UnitRecord;

export interface BuildingRecord {
  t: BuildingType;
  s: SeatKey;
  /** The footprint's top-left tile. */
  tx: number;
  ty: number;
  hp?: number | undefined;
  /** Upgrade level. */
  lv?: number | undefined;
  /** Ammunition in stock, and missiles that were bought and are still being built. */
  am?: number | undefined;
  aq?: number | undefined;
  /** 0 when Auto Target is off. */
  at?: 0 | undefined;
  /** The research that runs, the seconds of it that are done, and what waits. */
  rk?: ResearchKey | undefined;
  rt?: number | undefined;
  rq?: ResearchKey[] | undefined;
}

export interface UnitRecord {
  t: UnitType;
  s: SeatKey;
  /** World pixels. */
  x: number;
  y: number;
  /** Heading in radians. */
  a: number;
  hp?: number | undefined;
  /** Veterancy. */
  v?: number | undefined;
  /** The record of what holds it, by its place in the list. */
  in?: number | undefined;
  /** 1 while it is inside. A drone that is out is still held by its carrier. */
  g?: 1 | undefined;
  /** The record of the base that it belongs to. */
  hb?: number | undefined;
  /** 1 while it is parked there. */
  dk?: 1 | undefined;
  /** Deployed. */
  dp?: 1 | undefined;
  /** Under water. */
  sub?: 1 | undefined;
  /** Ammunition left. */
  am?: number | undefined;
}

export function isBuildingRecord(record: EntityRecord): record is BuildingRecord {
  return 'tx' in record;
}

/** A name that fits into a message, whatever was given. */
export function sceneNameOf(name: unknown): string {
  const text = typeof name === 'string' ? name.trim().slice(0, LONGEST_NAME) : '';
  return text || 'Sandbox scene';
}
