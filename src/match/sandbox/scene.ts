import { LONGEST_NAME } from '../map/map-file';
import type { BuildingType } from '../world/buildings';
import type { SeatKey } from '../world/match-setup';
import type { PersonalityKey } from '../world/personalities';
import type { LoadedMap, MapFile } from '../world/records/ground';
import type { ResearchKey, SideResearch } from '../world/research';
import type { UnitType } from '../world/units';
import type { UnitsMode } from './units-ai';

/*
 * A scene is a whole sandbox as one text that players can share: the map, everything on it and the settings of each
 * side. It leaves out missiles and shells in flight, orders, and units in production.
 */

export const SCENE_FORMAT = 'drovanescene';
export const SCENE_VERSION = 1;

/**
 * The most records and the most characters of a scene, and the messages about these limits. The writer checks them,
 * too, so that every saved scene can be opened.
 */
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
  /** Which opponent plays the side: the whole computer opponent, the simple one that only commands units, or none. */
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
 * A scene may have thousands of these records. To keep it small, field names are short, and values that a new building
 * or unit has anyway are left out.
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
  /** The research in progress, its finished seconds, and the research that waits. */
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
  /** The position in `entities` of the building or unit that holds this unit. */
  in?: number | undefined;
  /** 1 while the unit is inside. A drone outside its carrier still has `in`, but not this flag. */
  g?: 1 | undefined;
  /** The position in `entities` of the aircraft's base. */
  hb?: number | undefined;
  /** 1 while the aircraft is parked at that base. */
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

/** The name without spaces around it, cut to `LONGEST_NAME` characters; a standard name when none is given. */
export function sceneNameOf(name: unknown): string {
  const text = typeof name === 'string' ? name.trim().slice(0, LONGEST_NAME) : '';
  return text || 'Sandbox scene';
}
