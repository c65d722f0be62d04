import { isInterceptableMissile } from '../../strikes/interceptor-batteries';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { perMatch } from '../../world/per-match';
import type { Missile } from '../../world/records/strikes';
import { clock } from '../../world/state';
import { areAllies } from '../../world/teams';
import { FOOT_SOLDIERS } from '../../world/type-sets';
import { type InterceptorBattery, UDEF, type UnitType } from '../../world/units';

interface CompositionBucket {
  airCount: number;
  landCount: number;
  air: number;
  naval: number;
  infantry: number;
  artillery: number;
  heavyVeh: number;
  vehicles: number;
}

/**
 * All armed buildings, launchers and Shadow Drones on the map in this frame. Each opponent skips those of its allies
 * when it reads the lists.
 */
interface ThreatCensus {
  turrets: Building[];
  launchers: Building[];
  drones: Unit[];
}

/** A side that sees one of these knows of a missile threat. */
const AI_MISSILE_THREAT_BUILDINGS: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'MISSILE_LAUNCHER',
  'TACTICAL_LAUNCHER',
  'SHADOW_LAUNCHER',
]);

/**
 * A land vehicle with at least this range, in tiles, counts as artillery. Any other with at least this many hit points
 * counts as heavy.
 */
const ARTILLERY_RANGE = 8;
const HEAVY_HP = 900;

// ---------------------------------------------------------------- what an army is made of

/** Counts units by kind, so that production can answer what the enemy has. */
export function aiCompCount(units: readonly Unit[]): CompositionBucket {
  const bucket: CompositionBucket = {
    airCount: 0,
    landCount: 0,
    air: 0,
    naval: 0,
    infantry: 0,
    artillery: 0,
    heavyVeh: 0,
    vehicles: 0,
  };
  for (const { type } of units) {
    const { moveType, critter } = UDEF[type];
    bucket[moveType === 'air' ? 'airCount' : 'landCount']++;
    if (!critter && type !== 'CIVILIAN') bucket[bucketOf(type)]++;
  }
  return bucket;
}

function bucketOf(type: UnitType): keyof CompositionBucket {
  const { moveType } = UDEF[type];
  if (moveType === 'air') return 'air';
  if (moveType === 'sea') return 'naval';
  if (FOOT_SOLDIERS.has(type)) return 'infantry';
  const { arty, heavy } = aiCompSets();
  if (arty.has(type)) return 'artillery';
  return heavy.has(type) ? 'heavyVeh' : 'vehicles';
}

interface LandSets {
  arty: ReadonlySet<UnitType>;
  heavy: ReadonlySet<UnitType>;
}

let landSets: LandSets | null = null;

/** The land types that count as artillery and as heavy vehicles. */
function aiCompSets(): LandSets {
  landSets ??= sortLandTypes();
  return landSets;
}

function sortLandTypes(): LandSets {
  const arty = new Set<UnitType>();
  const heavy = new Set<UnitType>();
  for (const type of Object.keys(UDEF) as UnitType[]) {
    const { moveType, range, hp } = UDEF[type];
    if (moveType !== 'land' || FOOT_SOLDIERS.has(type)) continue;
    if (range >= ARTILLERY_RANGE) arty.add(type);
    else if (hp >= HEAVY_HP) heavy.add(type);
  }
  return { arty, heavy };
}

// ---------------------------------------------------------------- threats of this frame

/**
 * What a list looked like when it was last counted. Several opponents share one count in a frame, unless a new length,
 * first or last element shows that the list has changed.
 */
interface ListMark {
  list: readonly unknown[] | null;
  length: number;
  first: unknown;
  last: unknown;
  time: number;
  frame: number;
}

function newMark(): ListMark {
  return { list: null, length: 0, first: null, last: null, time: 0, frame: 0 };
}

/** Marks a list as counted. Returns false if it was already counted in this frame and hasn't changed. */
function markAnew(mark: ListMark, list: readonly unknown[]): boolean {
  const { length } = list;
  const first = list[0];
  const last = list[length - 1];
  const { gameTime, perfFrameCount } = clock;
  const isSameList = mark.list === list && mark.length === length && mark.first === first && mark.last === last;
  if (isSameList && mark.time === gameTime && mark.frame === perfFrameCount) return false;
  mark.list = list;
  mark.length = length;
  mark.first = first;
  mark.last = last;
  mark.time = gameTime;
  mark.frame = perfFrameCount;
  return true;
}

const counted = perMatch(() => ({
  threats: { turrets: [], launchers: [], drones: [] } as ThreatCensus,
  units: newMark(),
  buildings: newMark(),
  /** The missiles that a battery of the kind `battery` would engage. */
  engaged: [] as Missile[],
  battery: null as Readonly<InterceptorBattery> | null,
  missiles: newMark(),
}));

/** All threats on the map, listed once a frame. All opponents share the record. */
export function aiThreatCensus(units: readonly Unit[], buildings: readonly Building[]): ThreatCensus {
  if (markAnew(counted.units, units)) countDrones(units);
  if (markAnew(counted.buildings, buildings)) countArmedBuildings(buildings);
  return counted.threats;
}

function countDrones(units: readonly Unit[]): void {
  const { drones } = counted.threats;
  drones.length = 0;
  for (const unit of units) if (unit.type === 'SHADOW_DRONE') drones.push(unit);
}

function countArmedBuildings(buildings: readonly Building[]): void {
  const { turrets, launchers } = counted.threats;
  turrets.length = 0;
  launchers.length = 0;
  for (const building of buildings) {
    if (BDEF[building.type].attackType !== 'none') turrets.push(building);
    if (AI_MISSILE_THREAT_BUILDINGS.has(building.type)) launchers.push(building);
  }
}

/** The missiles that an interceptor battery would engage. All opponents share the list. */
export function aiThreatMissiles(missiles: readonly Missile[], spec: Readonly<InterceptorBattery>): Missile[] {
  const { engaged } = counted;
  const isStale = markAnew(counted.missiles, missiles);
  if (!isStale && counted.battery === spec) return engaged;
  counted.battery = spec;
  engaged.length = 0;
  for (const missile of missiles) if (isInterceptableMissile(missile, spec)) engaged.push(missile);
  return engaged;
}

/** Whether the side sees an enemy's missile, Shadow Drone or finished launcher. */
export function aiMissileThreatSeen(
  side: SideKey,
  missiles: readonly Missile[],
  units: readonly Unit[],
  buildings: readonly Building[],
  spec: Readonly<InterceptorBattery>,
  sees: (target: Entity | Missile) => boolean,
): boolean {
  for (const missile of missiles) {
    if (!areAllies(side, missile.side) && isInterceptableMissile(missile, spec) && sees(missile)) return true;
  }
  for (const unit of units) {
    if (unit.type === 'SHADOW_DRONE' && !unit.dead && !areAllies(side, unit.side) && sees(unit)) return true;
  }
  for (const building of buildings) {
    if (!AI_MISSILE_THREAT_BUILDINGS.has(building.type) || building.dead || building.constructing) continue;
    if (!areAllies(side, building.side) && sees(building)) return true;
  }
  return false;
}
