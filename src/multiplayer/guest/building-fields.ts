import { announceBuilt, announceUpgrade } from '../../match/economy/building-tick';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../match/world/buildings';
import type { Building, Entity } from '../../match/world/entity';
import type { Point } from '../../match/world/records/geometry';
import type { SentRecord } from '../../match/world/records/guest-records';
import { TECH_RESEARCH } from '../../match/world/research';
import { fog } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { amount, id, ifSound, keyOf, levelUpTo, listOf, number, orNull, place, point, refill } from '../checks';
import { BUILDING_GROUPS, byType } from '../wire/groups';

/** Lays on a building what its record tells beside place, hit points, state and death. */
export function takeBuilding(building: Building, record: SentRecord, isNew: boolean): void {
  const { constructing, upgradeLevel } = building;
  building.constructing = record.constructing === true;
  building.constructProgress = ifSound(record.constructProgress, number, building.constructTime);
  building.powered = record.powered !== false;
  building.repairing = record.repairing === true;
  building.repairTimer = amount(record.repairTimer);
  takeLevel(building, record);
  for (const take of TAKEN[building.type]) take(building, record, isNew);
  if (isNew) return;
  if (constructing && !building.constructing) announceBuilt(building);
  if (building.upgradeLevel > upgradeLevel) announceUpgrade(building);
}

type Take = (building: Building, record: SentRecord, isNew: boolean) => void;

const TAKEN: Readonly<Record<BuildingType, readonly Take[]>> = byType(BDEF, BUILDING_GROUPS, {
  production: takeProduction,
  airOperation: takeAirOperation,
  research: takeResearch,
  garrison: takeGarrison,
  ammo: takeAmmo,
  boughtAmmo: takeBoughtAmmo,
  shield: takeShield,
  aim: takeAim,
  reload: takeReload,
  strikes: takeStrikes,
});

function takeLevel(building: Building, record: SentRecord): void {
  const level = levelUpTo(UPGRADE_DATA[building.type]?.maxLevel ?? 1, record.upgradeLevel) || 1;
  if (level !== building.upgradeLevel) fog.radarCacheDirty = true;
  building.upgradeLevel = level;
  building.upgrading = record.upgrading === true;
  building.upgradeTimer = amount(record.upgradeTimer);
}

// ---------------------------------------------------------------- what it makes

const isUnitType = keyOf(UDEF);
const isPath = listOf(point);

function takeProduction(building: Building, record: SentRecord): void {
  refill(building.trainQueue, record.trainQueue, isUnitType);
  building.trainTimer = amount(record.trainTimer);
  building.rallyPoint = point(record.rallyPoint) ? copyOf(record.rallyPoint) : null;
  building.rallyPath = isPath(record.rallyPath) ? record.rallyPath.map(copyOf) : null;
  takeDoors(building, amount(record.doorOpenTimer));
}

function copyOf({ x, y }: Point): Point {
  return { x, y };
}

/** A clock that is so much ahead of this one has been set anew: the next unit rolls out. */
const DOOR_SLACK_SECONDS = 0.25;

/** The doors of a bay open again for each unit. */
function takeDoors(building: Building, seconds: number): void {
  const isBay = building.type === 'VEHICLE_FACTORY' || building.type === 'EXPERIMENTAL_FACTORY';
  if (isBay && seconds > building.doorOpenTimer + DOOR_SLACK_SECONDS) building.doorOpen = 0;
  building.doorOpenTimer = seconds;
}

const isResearchKey = keyOf(TECH_RESEARCH);

function takeResearch(building: Building, record: SentRecord): void {
  building.researchKey = ifSound(record.researchKey, isResearchKey, null);
  building.researchTimer = amount(record.researchTimer);
  refill(building.researchQueue, record.researchQueue, isResearchKey);
}

/** An Airfield's, and a carrier's too. */
export function takeAirOperation(base: Entity, record: SentRecord): void {
  if (base.deck) base.deck.airOp = place(record.ao);
}

// ---------------------------------------------------------------- what it shoots with

/*
 * Of an enemy building that is out of sight none of this is told, and it stays as it was last seen.
 */

function takeGarrison(building: Building, record: SentRecord): void {
  if (record.garrisoned !== undefined) refill(building.garrisoned!, record.garrisoned, id);
}

function takeAmmo(building: Building, record: SentRecord): void {
  building.ammo = ifSound(record.ammo, number, building.ammo);
  building.ammoReloadTimer = amount(record.ammoReloadTimer);
}

function takeBoughtAmmo(building: Building, record: SentRecord): void {
  building.ammoQueue = ifSound(record.ammoQueue, number, building.ammoQueue);
}

function takeShield(building: Building, record: SentRecord): void {
  building.interceptCooldown = amount(record.interceptCooldown);
}

function takeAim(building: Building, record: SentRecord): void {
  building.lastAttackAngle = ifSound(record.lastAttackAngle, number, building.lastAttackAngle);
}

/**
 * A reload that begins shows that the silo was told to launch: its lid opens first. It is told in whole seconds, so the
 * last one can come once more after it has run out here.
 */
function takeReload(building: Building, record: SentRecord, isNew: boolean): void {
  const wasReady = building.attackTimer === 0;
  building.attackTimer = ifSound(record.attackTimer, number, building.attackTimer);
  const isLaunch = !isNew && wasReady && building.attackTimer > 1;
  if (building.type !== 'MISSILE_LAUNCHER' || !isLaunch || building.siloDoorT !== undefined) return;
  building.siloDoorT = 0;
  building.doorOpen = 0;
}

const isTarget = orNull(id);

/** The markers need nothing but the targets. */
function takeStrikes(building: Building, record: SentRecord): void {
  building.attackTimer = ifSound(record.attackTimer, number, building.attackTimer);
  building.autoTarget = ifSound(record.ta, number, Number(building.autoTarget)) !== 0;
  if (record.sq === undefined) return;
  const targets: (number | null)[] = [];
  refill(targets, record.sq, isTarget);
  building.strikeQueue = targets.slice(0, BDEF[building.type].maxAmmo).map((targetId) => ({ targetId, wx: 0, wy: 0 }));
}
