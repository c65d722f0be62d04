import { BDEF, type BuildingDef, type BuildingType } from './buildings';
import { EntityFields } from './entity-fields';
import { type SideKey, TILE } from './match-setup';
import { Armament, MainGun } from './records/armament';
import { Creature } from './records/creature';
import { Death } from './records/death';
import { AirDeck, DroneBay, Flight } from './records/flight';
import { ShadowFlight } from './records/shadow-flight';
import { SubmarineGear } from './records/submarine-gear';
import { UnitOrder } from './records/unit-order';
import { type SideResearch, WALL_MATERIAL_HP_MULT, wallMaterialLevel } from './research';
import { field, fog, sides } from './state';
import { markBuildingGrid } from './tiles';
import { UNIT_RADIUS } from './unit-radius';
import { UDEF, type UnitDef, type UnitType } from './units';

export type Unit = EntityFields & { isBuilding: false; type: UnitType; def: Readonly<UnitDef>; order: UnitOrder };
export type Building = EntityFields & { isBuilding: true; type: BuildingType; def: Readonly<BuildingDef> };
/** Any unit or building, alive or dead. To refer to one for longer than a frame, keep its id and not the object. */
export type Entity = Unit | Building;

/**
 * Types of entities that have a certain record, such as `flight`. Functions such as `isAircraft` check for that record.
 */
export type Fallen<T extends Entity = Unit> = T & { death: Death };
export type Stray = Unit & { creature: Creature };
export type ShadowDrone = Unit & { shadow: ShadowFlight };
export type Aircraft = Unit & { flight: Flight };
export type AirBase = Entity & { deck: AirDeck };
export type DroneCarrier = Unit & { drones: DroneBay };
export type Submarine = Unit & { submarine: SubmarineGear };
export type HeavyUnit = Unit & { armament: Armament };
export type Dreadnought = HeavyUnit & { guns: [MainGun, MainGun] };

/** The share of its hit points with which a building's construction begins. */
export const BUILD_START_HP_FRAC = 0.1;

/** Veteran Core multiplies every new unit's attack and hit points by this. */
const VETERAN_FACTOR = 1.15;

/** A civilian or an animal, which belongs to nobody. */
export function isStray(unit: Entity): unit is Stray {
  return unit.creature !== null;
}

export function isShadowDrone(unit: Entity): unit is ShadowDrone {
  return unit.shadow !== null;
}

export function isAircraft(entity: Entity): entity is Aircraft {
  return entity.flight !== null;
}

export function isDroneCarrier(unit: Unit): unit is DroneCarrier {
  return unit.drones !== null;
}

export function isSubmarine(unit: Entity): unit is Submarine {
  return unit.submarine !== null;
}

/** Whether a boat is dived, so that only torpedoes can hit it. False while it is still diving or surfacing. */
export function isDived(entity: Entity): boolean {
  return entity.submarine !== null && !entity.subSurfaced && !entity.subDivePhase;
}

export function isHeavyUnit(unit: Unit): unit is HeavyUnit {
  return unit.armament !== null;
}

export function isDreadnought(unit: Unit): unit is Dreadnought {
  return unit.guns !== null;
}

/** Gives a dead entity its `death` record, unless it has one already. */
export function fallen<T extends Entity>(entity: T): Fallen<T> {
  entity.death ??= new Death();
  return entity as Fallen<T>;
}

/** The entity with that id, living or dead; null once it is purged, and for anything that is no id. */
export function getById(id: unknown): Entity | null {
  return field.entityMap.get(id as number) ?? null;
}

/** The living unit with this id; null when there is none. */
export function getLivingUnit(id: unknown): Unit | null {
  const entity = getById(id);
  return entity && !entity.isBuilding && !entity.dead ? entity : null;
}

/** The living aircraft with this id; null when there is none. */
export function getLivingAircraft(id: unknown): Aircraft | null {
  const unit = getLivingUnit(id);
  return unit && isAircraft(unit) ? unit : null;
}

/** The living building with this id; null when there is none. */
export function getLivingBuilding(id: unknown): Building | null {
  const entity = getById(id);
  return entity?.isBuilding && !entity.dead ? entity : null;
}

/** Makes a unit with full hit points and ammunition at a place in the world, and puts it on the field. */
export function makeUnit(type: UnitType, x: number, y: number, side: SideKey, heading?: number): Unit {
  const def = UDEF[type];
  if (!def) throw new Error(`There is no unit of the type ${type}.`);
  const unit = new EntityFields() as Unit;
  unit.type = type;
  unit.def = def;
  unit.side = side;
  unit.order = new UnitOrder();
  unit.x = x;
  unit.y = y;
  if (heading !== undefined) {
    unit.facingAngle = heading;
    unit.turretAngle = heading;
  }
  giveBody(unit, def);
  giveResearch(unit, def);
  giveRecords(unit, def);
  giveStocks(unit, def);
  giveBase(unit, def);
  return enlist(unit);
}

/** Makes a finished building with its top-left tile at (tx, ty). The caller has checked that it may stand there. */
export function makeBuilding(type: BuildingType, tx: number, ty: number, side: SideKey): Building {
  const def = BDEF[type];
  if (!def) throw new Error(`There is no building of the type ${type}.`);
  const building = new EntityFields() as Building;
  building.isBuilding = true;
  building.type = type;
  building.def = def;
  building.side = side;
  building.tx = tx;
  building.ty = ty;
  building.w = def.w * TILE;
  building.h = def.h * TILE;
  building.x = (tx + def.w / 2) * TILE;
  building.y = (ty + def.h / 2) * TILE;
  building.maxHp = def.wall ? Math.round(def.hp * wallStrength(side)) : def.hp;
  building.hp = building.maxHp;
  building.vision = def.vision;
  building.constructTime = def.buildTime ?? 5;
  if (def.maxAmmo) building.ammo = def.paidAmmo || def.launcher === 'drone' ? 0 : def.maxAmmo;
  if (def.airbase) building.deck = new AirDeck();
  if (def.garrisonCap) building.garrisoned = [];
  enlist(building);
  markBuildingGrid(building, true);
  fog.radarCacheDirty = true;
  return building;
}

/** Starts the construction of a building that `makeBuilding` has just made. */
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

/** Takes an entity off the field without a death: it has no killer and no remains, and no statistic counts it. */
export function vanish(entity: Entity): void {
  entity.dead = true;
  entity.hp = 0;
  // Counts as long dead: no body or wreck is drawn, and the next sweep removes the entity.
  entity.deadTimer = Number.POSITIVE_INFINITY;
}

/** Whether an entity has been taken off the field and only waits to leave the list. */
export function hasVanished({ dead, deadTimer }: Entity): boolean {
  return dead && deadTimer === Number.POSITIVE_INFINITY;
}

function enlist<T extends Entity>(entity: T): T {
  entity.id = field.nextEntityId++;
  field.entities.push(entity);
  field.entityMap.set(entity.id, entity);
  return entity;
}

/** Gives the unit its table values. A submarine starts on the surface, with its surface values. */
function giveBody(unit: Unit, def: UnitDef): void {
  unit.moveType = def.moveType ?? 'land';
  unit.radius = UNIT_RADIUS[unit.type];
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
}

/** What the side's research gives every new unit. */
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

/** The records that only some types of units have. */
function giveRecords(unit: Unit, def: UnitDef): void {
  if (def.critter || def.civilian) unit.creature = new Creature();
  if (def.shadowDrone) unit.shadow = new ShadowFlight();
  if (def.moveType === 'air') unit.flight = new Flight();
  if (def.carrier) unit.deck = new AirDeck();
  if (def.maxDrones) unit.drones = new DroneBay();
  if (def.subDive) unit.submarine = new SubmarineGear();
  if (def.dreadnought) unit.guns = [new MainGun(), new MainGun()];
  if (def.dreadnought || def.megaTank || def.battleshipCannons || def.spiderMissile) unit.armament = new Armament();
}

/** Gives the unit its full ammunition. */
function giveStocks(unit: Unit, def: UnitDef): void {
  if (def.interceptors) {
    unit.ammo = def.interceptors.max;
  } else if (def.maxAmmo) {
    unit.ammo = def.maxAmmo;
  }
  if (def.a2a) unit.flight!.a2aS = def.a2a.short.n;
  if (def.scudMissile) unit.scudLoaded = true;
  if (unit.armament) fillArmament(unit.armament, unit, def);
}

function fillArmament(armament: Armament, unit: Unit, def: UnitDef): void {
  // A Spider's gun starts later than its missile tubes, so that they don't fire together.
  if (def.spiderMissile) armament.spiderShellTimer = 0.4;
  armament.turretAngle2 = unit.facingAngle + Math.PI;
  armament.samAmmo = def.samAmmo ?? 0;
  armament.dtAmmo = def.tactical?.max ?? 0;
  armament.cwAmmo = def.ciws?.ammo ?? 0;
  armament.cwAng = [unit.facingAngle - Math.PI / 2, unit.facingAngle + Math.PI / 2];
}

/** A transport's hold, and a jet's base and fuel. */
function giveBase(unit: Unit, def: UnitDef): void {
  if (def.carryCapInf) unit.cargo = [];
  if (unit.flight && def.carpetBomb) unit.flight.sbSweep = 0;
  if (!unit.flight || !def.fixedWing) return;
  unit.homeBaseId = null;
  unit.flight.fuel = def.fuel ?? 0;
}

/** The neutral side has no research. */
function sideResearch(side: SideKey): SideResearch | null {
  return side === 'neutral' ? null : sides.techResearch[side];
}

function wallStrength(side: SideKey): number {
  return WALL_MATERIAL_HP_MULT[wallMaterialLevel(side)];
}

/** Whether it is an aircraft, parked or not. */
export function isAirTarget(t: Entity | null | undefined): boolean {
  return t != null && !t.isBuilding && t.def.moveType === 'air';
}
