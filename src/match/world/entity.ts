import { BDEF, type BuildingType } from './buildings';
import { EntityFields } from './entity-fields';
import { type SideKey, TILE } from './match-setup';
import { Creature } from './records/creature';
import { Death } from './records/death';
import { ShadowFlight } from './records/shadow-flight';
import { type SideResearch, WALL_MATERIAL_HP_MULT, wallMaterialLevel } from './research';
import { field, fog, sides } from './state';
import { markBuildingGrid } from './tiles';
import { UDEF, type UnitDef, type UnitType } from './units';

export type Unit = EntityFields & { isBuilding: false; type: UnitType };
export type Building = EntityFields & { isBuilding: true; type: BuildingType };
/** Whatever stands, moves or lies dead on the map. Others refer to it by its id and never hold it beyond a frame. */
export type Entity = Unit | Building;

/** Units with a record that only some have; who is one of them is told by the record. */
export type Fallen<T extends Entity = Unit> = T & { death: Death };
export type Stray = Unit & { creature: Creature };
export type ShadowDrone = Unit & { shadow: ShadowFlight };

/** A building's share of its hit points on the day its construction begins. */
export const BUILD_START_HP_FRAC = 0.1;

/** What Veteran Core gives every new unit over its table values. */
const VETERAN_FACTOR = 1.15;

export function isStray(unit: Unit): unit is Stray {
  return unit.creature !== null;
}

export function isShadowDrone(unit: Unit): unit is ShadowDrone {
  return unit.shadow !== null;
}

/** Whatever dies gets a record of its end; a second death is written into the first one's. */
export function fallen<T extends Entity>(entity: T): Fallen<T> {
  entity.death ??= new Death();
  return entity as Fallen<T>;
}

/** The entity of that id, living or dead, until it is purged. Anything that is no id finds nothing. */
export function getById(id: unknown): Entity | null {
  return field.entityMap.get(id as number) ?? null;
}

/** A living unit; null for dead ones, buildings and ids that have gone. */
export function getLivingUnit(id: unknown): Unit | null {
  const entity = getById(id);
  return entity && !entity.isBuilding && !entity.dead ? entity : null;
}

/** A living building; null for dead ones, units and ids that have gone. */
export function getLivingBuilding(id: unknown): Building | null {
  const entity = getById(id);
  return entity?.isBuilding && !entity.dead ? entity : null;
}

/** Makes a unit at a place in the world and puts it on the field, finished and full. */
export function makeUnit(type: UnitType, x: number, y: number, side: SideKey): Unit {
  const def = UDEF[type];
  if (!def) throw new Error(`There is no unit of the type ${type}.`);
  const unit = new EntityFields() as Unit;
  unit.type = type;
  unit.side = side;
  unit.x = x;
  unit.y = y;
  giveBody(unit, def);
  giveResearch(unit, def);
  giveStocks(unit, def);
  giveBase(unit, def);
  if (def.critter || type === 'CIVILIAN') unit.creature = new Creature();
  if (type === 'SHADOW_DRONE') unit.shadow = new ShadowFlight();
  return enlist(unit);
}

/** Makes a finished building whose footprint begins at a tile. Whether it may stand there is asked before. */
export function makeBuilding(type: BuildingType, tx: number, ty: number, side: SideKey): Building {
  const def = BDEF[type];
  if (!def) throw new Error(`There is no building of the type ${type}.`);
  const building = new EntityFields() as Building;
  building.isBuilding = true;
  building.type = type;
  building.side = side;
  building.tx = tx;
  building.ty = ty;
  building.w = def.w * TILE;
  building.h = def.h * TILE;
  building.x = (tx + def.w / 2) * TILE;
  building.y = (ty + def.h / 2) * TILE;
  building.maxHp = type === 'WALL' ? Math.round(def.hp * wallStrength(side)) : def.hp;
  building.hp = building.maxHp;
  building.vision = def.vision;
  building.constructTime = def.buildTime ?? 5;
  if (def.maxAmmo) building.ammo = def.paidAmmo || type === 'SHADOW_LAUNCHER' ? 0 : def.maxAmmo;
  if (def.airbase) building.launchQueue = [];
  if (def.garrisonCap) building.garrisoned = [];
  enlist(building);
  markBuildingGrid(building, true);
  fog.radarCacheDirty = true;
  return building;
}

/** Puts a building that was just made under construction. */
export function beginConstruction(building: Building): void {
  building.constructing = true;
  building.constructProgress = 0;
  building.powered = false;
  building.hp = Math.max(1, building.maxHp * BUILD_START_HP_FRAC);
}

/** The hit points that a construction has reached. */
export function constructionHp(building: Building): number {
  const progress = building.constructTime ? building.constructProgress / building.constructTime : 1;
  const share = Math.min(1, Math.max(0, progress));
  return building.maxHp * (BUILD_START_HP_FRAC + (1 - BUILD_START_HP_FRAC) * share);
}

type DeployedFlag = 'himarsDeployed' | 'radarDeployed' | 'sentinelDeployed' | 'scudDeployed';

/** The field that tells whether this type stands deployed; on a type that can't deploy it is always false. */
export function deployedFlag(unit: { type: string }): DeployedFlag {
  switch (unit.type) {
    case 'HIMARS':
      return 'himarsDeployed';
    case 'MOBILE_RADAR':
      return 'radarDeployed';
    case 'SENTINEL':
      return 'sentinelDeployed';
    default:
      return 'scudDeployed';
  }
}

/** Takes an entity off the field without a death: nobody has killed it, nothing is left of it, no statistic counts it. */
export function vanish(entity: Entity): void {
  entity.dead = true;
  entity.hp = 0;
  // Longer than anybody lies around, so that it is never drawn and goes with the next dead.
  entity.deadTimer = Number.POSITIVE_INFINITY;
}

function enlist<T extends Entity>(entity: T): T {
  entity.id = field.nextEntityId++;
  field.entities.push(entity);
  field.entityMap.set(entity.id, entity);
  return entity;
}

/** The table's values. A boat that dives starts on the surface and has its surface values. */
function giveBody(unit: Unit, def: UnitDef): void {
  unit.moveType = def.moveType ?? 'land';
  unit.maxHp = def.hp;
  unit.attack = def.attack;
  unit.speed = def.speed;
  unit.range = def.range * TILE;
  unit.vision = def.vision * TILE;
  if (!def.subDive) return;
  unit.speed = def.surfaceSpeed ?? def.speed;
  unit.range = (def.surfaceRange ?? def.range) * TILE;
  unit.vision = (def.surfaceVision ?? def.vision) * TILE;
  unit.subSurfaced = true;
  unit.subMissileLoaded = true;
}

/** What the side's laboratories have done for every new unit. */
function giveResearch(unit: Unit, def: UnitDef): void {
  const research = sideResearch(unit.side);
  if (research) {
    unit.visionBonus = research.targetingOptics * TILE;
    unit.vision += unit.visionBonus;
    if (research.veteranCore) {
      unit.vetLevel = 1;
      unit.attack = Math.round(def.attack * VETERAN_FACTOR);
      unit.maxHp = Math.round(def.hp * VETERAN_FACTOR);
    }
  }
  unit.hp = unit.maxHp;
}

/** Full magazines, cells and racks. */
function giveStocks(unit: Unit, def: UnitDef): void {
  if (def.interceptors) {
    unit.ammo = def.interceptors.max;
    unit.interceptorMax = def.interceptors.max;
  } else if (def.maxAmmo) {
    unit.ammo = def.maxAmmo;
  }
  if (def.a2a) unit.a2aS = def.a2a.short.n;
  if (unit.type === 'SCUD') unit.scudLoaded = true;
  // Its gun begins out of step with its missile tubes.
  if (unit.type === 'SPIDER_ARTILLERY') unit.spiderShellTimer = 0.4;
  if (unit.type === 'MEGA_TANK' || unit.type === 'DREADNOUGHT') {
    unit.turretAngle2 = unit.facingAngle + Math.PI;
    unit.samAmmo = def.samAmmo ?? 0;
  }
  if (unit.type === 'DREADNOUGHT') armDreadnought(unit, def);
}

function armDreadnought(unit: Unit, def: UnitDef): void {
  unit.dgB1 = [0, 0, 0, 0];
  unit.dgB2 = [0, 0, 0, 0];
  unit.dtAmmo = def.tactical?.max ?? 0;
  unit.cwAmmo = def.ciws?.ammo ?? 0;
  unit.cwAng = [unit.facingAngle - Math.PI / 2, unit.facingAngle + Math.PI / 2];
  unit.cwFire = [0, 0];
  unit.cwLen = [0, 0];
  unit.cwCd = [0, 0];
  unit.cwTgt = [null, null];
}

/** What carries others, and what is carried. */
function giveBase(unit: Unit, def: UnitDef): void {
  if (def.carrier) unit.launchQueue = [];
  if (def.carryCapInf) unit.cargo = [];
  if (def.maxDrones) unit.droneIds = [];
  if (def.carpetBomb) unit.sbSweep = 0;
  if (!def.fixedWing) return;
  unit.homeBaseId = null;
  unit.fuel = def.fuel ?? 0;
}

/** Neutral creatures learn nothing. */
function sideResearch(side: SideKey): SideResearch | null {
  return side === 'neutral' ? null : sides.techResearch[side];
}

function wallStrength(side: SideKey): number {
  return WALL_MATERIAL_HP_MULT[wallMaterialLevel(side)];
}

/** Whatever flies by its type, parked or not. */
export function isAirTarget(t: Entity | null | undefined): boolean {
  return t != null && !t.isBuilding && UDEF[t.type].moveType === 'air';
}
