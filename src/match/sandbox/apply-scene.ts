import { carrierCounts, carrierDock, carrierFreeSlot } from '../air/bases';
import { getInside } from '../movement/boarding';
import { takePosture } from '../movement/submarines';
import { cargoTypeOf, carriesOther, freePlaces } from '../orders/boarding';
import { invalidateRadarCache } from '../vision/fog';
import { BDEF, buildingMaxAmmo } from '../world/buildings';
import { type Building, type Entity, isAircraft, makeUnit, type Unit } from '../world/entity';
import { getSlot } from '../world/seats';
import { field, sides, view } from '../world/state';
import { walkableDropNear } from '../world/tiles';
import { SAVED } from '../world/tones';
import { sbSay, sbSetFrozen } from './mode';
import { type BuildingRecord, type DecodedScene, isBuildingRecord, type SideRecord, type UnitRecord } from './scene';
import { sbCommandUnits, sbGod, sbPlayAs, sbSetAI, sbSetOil } from './sides';
import { sbRemove } from './tools/removal';
import { sbApplyVet, sbBuild, sbCanPlaceBuilding } from './tools/spawning';
import { unitsAI } from './units-ai';
import { sbSetFog } from './world';

/**
 * Puts a scene's sides, units, buildings and view into a new sandbox that already has the scene's map, and stops time.
 * The caller must then move the camera back inside the map if needed.
 */
export function sbApplyScene(scene: DecodedScene): void {
  // Research comes first, since it changes how units are made; opponents come last, since they need a Command Center.
  scene.sides.forEach(equipSide);
  populate(scene);
  scene.sides.forEach(seatOpponent);
  look(scene.view);
  sbSetFrozen(true);
  tellOf(scene);
}

function equipSide({ side, team, personality, oil, god, research }: SideRecord): void {
  Object.assign(getSlot(side)!, { team, personality });
  Object.assign(sides.techResearch[side], research);
  sbSetOil(side, oil);
  sbGod(side, god);
}

function seatOpponent({ side, personality, ai, mode }: SideRecord): void {
  unitsAI.modes.set(side, mode);
  if (ai === 'full') sbSetAI(side, true, personality);
  if (ai === 'units') sbCommandUnits(side);
}

function look({ fog, playAs, camX, camY, zoom }: DecodedScene['view']): void {
  sbSetFog(fog);
  sbPlayAs(playAs);
  if (zoom !== undefined) view.camZoom = zoom;
  if (camX === undefined || camY === undefined) return;
  view.camX = camX;
  view.camY = camY;
}

function tellOf({ name, entities, skipped }: DecodedScene): void {
  const standing = field.entities.filter(({ dead, side }) => !dead && side !== 'neutral');
  const buildings = standing.filter(({ isBuilding }) => isBuilding).length;
  const units = standing.length - buildings;
  const lost = skipped + entities.length - standing.length;
  const left = lost > 0 ? `, ${lost} skipped` : '';
  sbSay(`Scene "${name}" loaded: ${units} units, ${buildings} buildings${left}. Press PLAY.`, SAVED);
}

// ---------------------------------------------------------------- units and buildings

/**
 * First makes all units and buildings in the order of the records, so that the next save keeps that order. Then puts
 * the units into their bunkers, transports and bases, or on free ground.
 */
function populate({ entities }: DecodedScene): void {
  const made = entities.map((record) => (isBuildingRecord(record) ? restoreBuilding(record) : restoreUnit(record)));
  const at = (place: number | undefined) => (place === undefined ? null : made[place]!);
  const units = entities.flatMap((record, place) =>
    isBuildingRecord(record) ? [] : { record, unit: made[place] as Unit },
  );
  for (const { record, unit } of units) if (record.in === undefined) standFree(unit, record);
  for (const { record, unit } of units) {
    if (record.in !== undefined && !putInside(unit, at(record.in), record.g === 1)) standFree(unit, record);
  }
  for (const { record, unit } of units) joinBase(unit, at(record.hb), record.dk === 1);
}

/** Null when the building can't stand on its recorded tiles. */
function restoreBuilding(record: BuildingRecord): Building | null {
  const { t, s, tx, ty, lv = 1, am } = record;
  if (!sbCanPlaceBuilding(t, tx, ty, s)) return null;
  const building = sbBuild(t, tx, ty, s, lv);
  if (am !== undefined && building.ammo !== undefined) {
    building.ammo = Math.max(0, Math.min(am, buildingMaxAmmo(building)));
  }
  building.autoTarget = record.at !== 0;
  building.ammoQueue = record.aq ?? 0;
  building.researchKey = record.rk ?? null;
  building.researchTimer = record.rt ?? 0;
  building.researchQueue = record.rq ?? [];
  restoreHp(building, record.hp);
  return building;
}

function restoreUnit({ t, s, x, y, a, hp, v = 0, am }: UnitRecord): Unit {
  const unit = makeUnit(t, x, y, s, a);
  // This may also lower the rank, since the side's research may have promoted the new unit.
  sbApplyVet(unit, v);
  if (am !== undefined) {
    unit.ammo = am;
    // A scene records only the total number of missiles. The long-range ones are assumed to be used up before the
    // heat-seekers, which `a2aS` counts.
    if (unit.flight) unit.flight.a2aS = Math.min(unit.flight.a2aS, am);
  }
  restoreHp(unit, hp);
  return unit;
}

function restoreHp(entity: Entity, hp = entity.maxHp): void {
  entity.hp = Math.max(1, Math.min(hp, entity.maxHp));
}

// ---------------------------------------------------------------- where the units are

/** How far from its recorded place a unit may be put if it can't stand there, in tiles. */
const SEARCH_TILES = 8;

/** Puts a unit where it can stand, or removes it when there is no such place nearby. */
function standFree(unit: Unit, { dp, sub }: UnitRecord): void {
  const spot = walkableDropNear(unit.x, unit.y, unit.moveType, SEARCH_TILES);
  if (!spot) {
    sbRemove(unit);
    return;
  }
  Object.assign(unit, spot);
  if (dp) {
    unit.deployed = true;
    unit.deployProgress = 1;
    invalidateRadarCache();
  }
  if (sub) {
    unit.subSurfaced = false;
    unit.submarine!.subDiveProgress = 0;
    takePosture(unit, unit.def);
  }
}

/** Puts a unit into its `host` by the rules of boarding; false when the host can't take it. */
function putInside(unit: Unit, host: Entity | null, isStored: boolean): boolean {
  if (!host || host.dead) return false;
  const kind = cargoTypeOf(unit);
  if (host.isBuilding) {
    const { garrisoned = [] } = host;
    if (kind !== 'infantry' || garrisoned.length >= (BDEF[host.type].garrisonCap ?? 0)) return false;
    garrisoned.push(unit.id);
  } else if (host.cargo) {
    if (!kind || carriesOther(host, kind) || freePlaces(host, kind) === 0) return false;
    host.cargo.push(unit.id);
    host.cargoType = kind;
  } else {
    const { droneType = 'MINI_DRONE', maxDrones = 0 } = host.def;
    if (unit.type !== droneType || !host.drones || host.drones.droneIds.length >= maxDrones) return false;
    host.drones.droneIds.push(unit.id);
    unit.carrierId = host.id;
    unit.storedInCarrier = isStored;
    if (!isStored) return true;
  }
  getInside(unit, host);
  return true;
}

/** Assigns an aircraft to its base if the base has room, and parks it there if it was parked in the scene. */
function joinBase(aircraft: Unit, base: Entity | null, isParked: boolean): void {
  if (!base || base.dead || aircraft.dead || !isAircraft(aircraft)) return;
  const { total, capacity } = carrierCounts(base);
  if (total >= capacity) return;
  aircraft.homeBaseId = base.id;
  const place = isParked ? carrierFreeSlot(base) : -1;
  if (place >= 0) carrierDock(aircraft, base, place);
}
