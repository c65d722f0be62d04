import { readMapFile } from '../map/map-file';
import { BDEF, type BuildingType } from '../world/buildings';
import { clampZoom } from '../world/camera';
import { type SeatKey, TILE } from '../world/match-setup';
import { clamp } from '../world/numbers';
import { knownPersonality } from '../world/personalities';
import type { LoadedMap } from '../world/records/ground';
import { isResearchFlag, type ResearchKey, type SideResearch, TECH_RESEARCH } from '../world/research';
import { isSeatKey } from '../world/seats';
import { isRecord, type Unchecked } from '../world/unchecked';
import { UDEF, type UnitType } from '../world/units';
import { ABUNDANT_OIL } from './mode';
import {
  type BuildingRecord,
  type DecodedScene,
  type EntityRecord,
  isBuildingRecord,
  LONGEST_SCENE,
  MOST_RECORDS,
  SCENE_FORMAT,
  SCENE_VERSION,
  type SceneFile,
  type SideRecord,
  sceneNameOf,
  TOO_LONG,
  TOO_MANY_RECORDS,
  type UnitRecord,
} from './scene';

/**
 * Reads a scene file without changing the match. If the file can't be used, throws an `Error` with a message for the
 * player.
 */
export function sbDecodeScene(text: unknown): DecodedScene {
  const file = parse(text);
  const { map, error } = readMapFile(file.map as object);
  if (!map) throw new Error(error);
  const listed = Array.isArray(file.entities) ? file.entities : [];
  if (listed.length > MOST_RECORDS) throw new Error(TOO_MANY_RECORDS);
  const entities = readEntities(listed, map);
  return {
    name: sceneNameOf(file.name),
    map,
    sides: Array.isArray(file.sides) ? file.sides.map(readSide).filter((side) => side !== null) : [],
    entities,
    view: readView(isRecord(file.view) ? file.view : {}),
    skipped: listed.length - entities.length,
  };
}

/** Parses the text and checks that it is a scene file of a known version. */
function parse(text: unknown): Unchecked<SceneFile> {
  if (typeof text !== 'string') throw new Error('No scene data');
  if (text.length > LONGEST_SCENE) throw new Error(TOO_LONG);
  let file: Unchecked<SceneFile> | null;
  try {
    file = JSON.parse(text);
  } catch {
    throw new Error('Not a scene file (bad JSON)');
  }
  if (file?.format !== SCENE_FORMAT) throw new Error('Not a sandbox scene file');
  if (typeof file.version !== 'number' || file.version > SCENE_VERSION) {
    throw new Error('Scene is from a newer version of the game');
  }
  if (!file.map) throw new Error('Scene has no map');
  return file;
}

// ---------------------------------------------------------------- sides and view

const MOST_OIL = 10_000_000;

function readSide(raw: unknown): SideRecord | null {
  if (!isRecord<SideRecord>(raw) || !isSeatKey(raw.side)) return null;
  return {
    side: raw.side,
    team: clamp(whole(raw.team) ?? 0, 0, 8),
    personality: knownPersonality(raw.personality),
    oil: clamp(finite(raw.oil) ?? ABUNDANT_OIL, 0, MOST_OIL),
    god: raw.god === true,
    ai: raw.ai === 'full' || raw.ai === 'units' ? raw.ai : 'off',
    mode: raw.mode === 'guard' ? 'guard' : 'hunt',
    research: isRecord<SideResearch>(raw.research) ? readResearch(raw.research) : {},
  };
}

function readResearch(raw: Unchecked<SideResearch>): Partial<SideResearch> {
  const known: { [key in ResearchKey]?: number | boolean } = {};
  for (const key of Object.keys(TECH_RESEARCH) as ResearchKey[]) {
    const level = typeof raw[key] === 'boolean' ? Number(raw[key]) : whole(raw[key]);
    if (level === undefined) continue;
    known[key] = isResearchFlag(key) ? level > 0 : clamp(level, 0, TECH_RESEARCH[key].maxLevel);
  }
  return known as Partial<SideResearch>;
}

function readView(raw: Unchecked<SceneFile['view']>): DecodedScene['view'] {
  const zoom = finite(raw.zoom);
  return {
    fog: raw.fog === true,
    playAs: isSeatKey(raw.playAs) ? raw.playAs : 'player',
    camX: finite(raw.camX),
    camY: finite(raw.camY),
    zoom: zoom === undefined ? undefined : clampZoom(zoom),
  };
}

// ---------------------------------------------------------------- units and buildings

/**
 * Drops records that can't be used. The others refer to each other by their positions in the list, so these positions
 * are corrected.
 */
function readEntities(listed: readonly unknown[], map: LoadedMap): EntityRecord[] {
  const kept: EntityRecord[] = [];
  const placeOf = new Map<number | undefined, number>();
  for (const [place, raw] of listed.entries()) {
    const record = isRecord<BuildingRecord | UnitRecord>(raw) ? readEntity(raw, map) : null;
    if (!record) continue;
    placeOf.set(place, kept.length);
    kept.push(record);
  }
  const units = kept.filter((record) => !isBuildingRecord(record));
  for (const unit of units) unit.in = fitting(unit, placeOf.get(unit.in), canHold);
  for (const unit of units) {
    unit.hb = unit.in === undefined ? fitting(unit, placeOf.get(unit.hb), isBaseFor) : undefined;
    if (unit.hb === undefined) unit.dk = undefined;
  }
  return kept;

  function fitting(
    unit: UnitRecord,
    place: number | undefined,
    fits: (host: EntityRecord, unit: UnitRecord) => boolean,
  ): number | undefined {
    const host = place === undefined ? null : kept[place];
    return host && host.s === unit.s && fits(host, unit) ? place : undefined;
  }
}

/** A unit that is inside something can't hold others, or it could end up inside itself. */
function canHold(host: EntityRecord): boolean {
  if (isBuildingRecord(host)) return !!BDEF[host.t].garrisonCap;
  const { carryCapInf, maxDrones } = UDEF[host.t];
  return host.in === undefined && !!(carryCapInf || maxDrones);
}

function isBaseFor(host: EntityRecord, aircraft: UnitRecord): boolean {
  const base = isBuildingRecord(host) ? BDEF[host.t].airbase : UDEF[host.t].carrier;
  return base?.canTrain.includes(aircraft.t) ?? false;
}

function readEntity(raw: Unchecked<BuildingRecord | UnitRecord>, map: LoadedMap): EntityRecord | null {
  const { t, s } = raw;
  if (typeof t !== 'string' || !isSeatKey(s)) return null;
  if (Object.hasOwn(BDEF, t)) return readBuilding(raw, t as BuildingType, s, map);
  return Object.hasOwn(UDEF, t) ? readUnit(raw, t as UnitType, s, map) : null;
}

function readBuilding(
  raw: Unchecked<BuildingRecord>,
  t: BuildingType,
  s: SeatKey,
  { width, height }: LoadedMap,
): BuildingRecord | null {
  const tx = whole(raw.tx) ?? -1;
  const ty = whole(raw.ty) ?? -1;
  if (tx < 0 || tx >= width || ty < 0 || ty >= height) return null;
  const rk = isResearchKey(raw.rk) ? raw.rk : undefined;
  return {
    t,
    s,
    tx,
    ty,
    hp: finite(raw.hp),
    lv: whole(raw.lv),
    am: whole(raw.am),
    at: raw.at === 0 ? 0 : undefined,
    aq: clamp(whole(raw.aq) ?? 0, 0, BDEF[t].maxAmmo ?? 0),
    rk,
    rt: rk && clamp(finite(raw.rt) ?? 0, 0, TECH_RESEARCH[rk].time),
    rq: Array.isArray(raw.rq) ? raw.rq.filter(isResearchKey).slice(0, LONGEST_RESEARCH_QUEUE) : undefined,
  };
}

const LONGEST_RESEARCH_QUEUE = 32;

function isResearchKey(key: unknown): key is ResearchKey {
  return typeof key === 'string' && Object.hasOwn(TECH_RESEARCH, key);
}

function readUnit(
  raw: Unchecked<UnitRecord>,
  t: UnitType,
  s: SeatKey,
  { width, height }: LoadedMap,
): UnitRecord | null {
  const x = finite(raw.x) ?? -1;
  const y = finite(raw.y) ?? -1;
  if (x < 0 || x >= width * TILE || y < 0 || y >= height * TILE) return null;
  const { maxAmmo, deployable, mobileRadar, subDive } = UDEF[t];
  const am = finite(raw.am);
  return {
    t,
    s,
    x,
    y,
    a: finite(raw.a) ?? 0,
    hp: finite(raw.hp),
    v: clamp(whole(raw.v) ?? 0, 0, 3),
    g: flag(raw.g),
    in: whole(raw.in),
    hb: whole(raw.hb),
    dk: flag(raw.dk),
    dp: deployable || mobileRadar ? flag(raw.dp) : undefined,
    sub: subDive ? flag(raw.sub) : undefined,
    am: maxAmmo && am !== undefined ? clamp(Math.round(am), 0, maxAmmo) : undefined,
  };
}

// ---------------------------------------------------------------- members

function finite(value: unknown): number | undefined {
  return Number.isFinite(value) ? (value as number) : undefined;
}

function whole(value: unknown): number | undefined {
  return Number.isInteger(value) ? (value as number) : undefined;
}

function flag(value: unknown): 1 | undefined {
  return value === 1 ? 1 : undefined;
}
