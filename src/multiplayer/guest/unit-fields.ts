import { f6RailFire, rapierOpenBay } from '../../match/air/air-to-air';
import { vetMult } from '../../match/combat/attack-rules';
import { RANK_KILLS } from '../../match/combat/death-accounting';
import { spawnEffect } from '../../match/effects/pool';
import { takePosture } from '../../match/movement/submarines';
import type { Aircraft, DroneCarrier, HeavyUnit, Submarine, Unit } from '../../match/world/entity';
import { NEVER } from '../../match/world/entity-fields';
import type { SentRecord } from '../../match/world/records/guest-records';
import { fog, match } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { amount, id, ifSound, keyOf, levelUpTo, number, numbers, oneOf, place, refill, stock } from '../checks';
import { ACTIVITY, byType, EQUIPMENT } from '../wire/groups';
import { deployedMember } from '../wire/unit-members';
import { takeAirOperation } from './building-fields';
import { mpFxLeadS } from './event-queue';
import { mpGuestOrderSync, mpIsOrdered } from './order-feedback';

/** Lays on a unit what its record tells beside place, hit points, state and death. */
export function takeUnit(unit: Unit, record: SentRecord, isNew: boolean): void {
  if (!mpIsOrdered(unit)) unit.targetId = ifSound(record.targetId, id, null);
  unit.kills = amount(record.kills);
  takeRank(unit, record, isNew);
  unit.turretAngle = ifSound(record.turretAngle, number, unit.turretAngle);
  for (const take of EQUIPMENT_TAKEN[unit.type]) take(unit, record, isNew);
  if (!record.dead) for (const take of ACTIVITY_TAKEN[unit.type]) take(unit, record, isNew);
  if (unit.side === match.localSide) mpGuestOrderSync(unit, record);
}

type Take = { take(unit: Unit, record: SentRecord, isNew: boolean): void }['take'];
type TakeByType = Readonly<Record<UnitType, readonly Take[]>>;

/** What an order changes waits until the snapshots know of the last one. */
function unlessOrdered(take: Take): Take {
  return (unit, record, isNew) => {
    if (!mpIsOrdered(unit)) take(unit, record, isNew);
  };
}

const EQUIPMENT_TAKEN: TakeByType = byType(UDEF, EQUIPMENT, {
  ammo: takeAmmo,
  battery: takeBattery,
  deployment: unlessOrdered(takeDeployment),
  rockets: takeRockets,
  secondMount: takeSecondMount,
  dive: unlessOrdered(takeDive),
  tubes: unlessOrdered(takeTubes),
  cargo: takeCargo,
  drones: takeDrones,
  droneCarrier: takeDroneCarrier,
  basing: takeBasing,
  hangar: unlessOrdered(takeHangar),
  airOperation: unlessOrdered(takeAirOperation),
});

const ACTIVITY_TAKEN: TakeByType = byType(UDEF, ACTIVITY, {
  knockdown: takeKnockdown,
  treatment: takeTreatment,
  charge: takeCharge,
  missileCells: takeMissileCells,
  tacticalTube: takeTacticalTube,
  closeInGuns: takeCloseInGuns,
  dronesInside: takeDronesInside,
  wayHome: unlessOrdered(takeWayHome),
  fuel: takeFuel,
  station: unlessOrdered(takeStation),
  heatSeekers: takeHeatSeekers,
  carpetRun: unlessOrdered(takeCarpetRun),
});

function takeRank(unit: Unit, record: SentRecord, isNew: boolean): void {
  const rank = levelUpTo(RANK_KILLS.length, record.vetLevel);
  if (rank === unit.vetLevel) return;
  if (rank > unit.vetLevel && !isNew) spawnEffect('vetup', unit.x, unit.y);
  const { hp, attack } = UDEF[unit.type];
  unit.vetLevel = rank;
  unit.maxHp = amount(record.mh) || hp;
  unit.attack = Math.round(attack * vetMult(unit));
}

// ---------------------------------------------------------------- on land

/** Shots that show on the aircraft itself are told by nothing else. */
function takeAmmo(unit: Aircraft, record: SentRecord, isNew: boolean): void {
  // Each round has its place.
  const ammo = Math.floor(amount(record.ammo));
  const hasFired = !isNew && ammo < unit.ammo!;
  unit.ammo = ammo;
  unit.ammoReloadTimer = amount(record.ammoReloadTimer);
  if (!hasFired) return;
  if (unit.type === 'RAPIER') rapierOpenBay(unit, heatSeekers(unit, record) < unit.flight.a2aS ? 'S' : 'L');
  else if (unit.type === 'FIGHTER') leaveRail(unit, mpFxLeadS());
}

/** The rail is empty from the moment at which the shot is seen, in so many seconds. */
function leaveRail(jet: Aircraft, seconds: number): void {
  f6RailFire(jet);
  (jet.flight?.f6Rail ?? null)!.t0 += seconds;
}

function takeBattery(unit: Unit, record: SentRecord): void {
  unit.interceptCooldown = amount(record.interceptCooldown);
  unit.icNetSize = amount(record.icNet);
}

const isDeployPhase = oneOf('deploying', 'retracting');

function takeDeployment(unit: Unit, record: SentRecord): void {
  unit.deployed = record[deployedMember(unit.type)] === true;
  unit.deployPhase = ifSound(record.deployPhase, isDeployPhase, null);
  unit.deployProgress = amount(record.deployProgress);
  if (unit.type === 'MOBILE_RADAR') fog.radarCacheDirty = true;
}

function takeRockets(unit: Unit, record: SentRecord): void {
  unit.salvoLeft = amount(record.salvoLeft);
  unit.salvoReloading = record.salvoReloading === true;
  unit.salvoReloadPct = amount(record.salvoReloadPct);
}

function takeSecondMount(unit: HeavyUnit, record: SentRecord): void {
  unit.armament.turretAngle2 = ifSound(record.turretAngle2, number, unit.armament.turretAngle2);
  unit.armament.samAmmo = stock(record.samAmmo, UDEF[unit.type].samAmmo ?? 0);
  unit.armament.targetId2 = ifSound(record.targetId2, id, null);
}

/** A fall that is longer than what was left of the last one begins anew. */
const NEW_FALL_SECONDS = 0.05;

function takeKnockdown(unit: Unit, record: SentRecord): void {
  const seconds = amount(record.kd);
  if (seconds > unit.knockdown + NEW_FALL_SECONDS) unit.knockdownMax = seconds;
  unit.knockdown = seconds;
  unit.knockSide = record.ks === -1 ? -1 : 1;
}

function takeTreatment(unit: Unit, record: SentRecord): void {
  unit.beingRepaired = ifSound(record.rp, number, NEVER);
}

function takeCharge(unit: Unit, record: SentRecord): void {
  unit.prismCharge = Math.min(1, amount(record.pc));
  unit.prismCharging = record.pg === 1;
}

// ---------------------------------------------------------------- at sea

const isDivePhase = oneOf('diving', 'surfacing');

function takeDive(unit: Submarine, record: SentRecord): void {
  unit.subSurfaced = record.subSurfaced === true;
  unit.subDivePhase = ifSound(record.subDivePhase, isDivePhase, null);
  unit.submarine.subDiveProgress = amount(record.subDiveProgress);
  unit.submarine.subMissileLoaded = record.subMissileLoaded !== false;
  takePosture(unit, UDEF[unit.type]);
}

function takeTubes(unit: Submarine, record: SentRecord): void {
  const { siloCount = 0, torpMag = 0 } = UDEF[unit.type];
  unit.submarine.weaponsHold = record.weaponsHold === true;
  unit.submarine.zeusLoaded = stock(record.zl, siloCount);
  unit.submarine.zeusReload = amount(record.zr);
  unit.submarine.torpLoaded = stock(record.tl, torpMag);
}

function takeMissileCells(unit: HeavyUnit, record: SentRecord): void {
  unit.armament.bsMissileAmmo = ifSound(record.bsa, number, undefined);
  unit.armament.bsMissileReload = amount(record.bsr);
}

function takeTacticalTube(unit: HeavyUnit, record: SentRecord): void {
  unit.armament.dtAmmo = amount(record.dta);
  unit.armament.dtReload = amount(record.dtr);
}

function takeCloseInGuns(unit: HeavyUnit, record: SentRecord): void {
  const { ammo, burst } = UDEF[unit.type].ciws!;
  unit.armament.cwAmmo = stock(record.cwa, ammo);
  const [aim0 = 0, aim1 = 0, firing = 0, reach0 = 0, reach1 = 0] = ifSound(record.cw, numbers, []);
  unit.armament.cwAng = [aim0 / 100, aim1 / 100];
  unit.armament.cwFire = [firing & 1 ? burst : 0, firing & 2 ? burst : 0];
  unit.armament.cwLen = [reach0, reach1];
}

// ---------------------------------------------------------------- carriers and what they carry

const isCargoType = oneOf('infantry', 'vehicle');

function takeCargo(unit: Unit, record: SentRecord): void {
  refill(unit.cargo!, record.cargo, id);
  unit.cargoType = ifSound(record.cargoType, isCargoType, null);
}

function takeDrones(unit: DroneCarrier, record: SentRecord): void {
  refill(unit.drones.droneIds, record.droneIds, id);
  unit.drones.droneSpawnTimer = amount(record.droneSpawnTimer);
}

function takeDronesInside(unit: DroneCarrier, record: SentRecord): void {
  unit.drones.dronesStored = amount(record.ds);
}

function takeDroneCarrier(unit: Unit, record: SentRecord): void {
  unit.carrierId = ifSound(record.carrierId, id, null);
}

const isUnitType = keyOf(UDEF);

function takeHangar(unit: Unit, record: SentRecord): void {
  refill(unit.trainQueue, record.trainQueue, isUnitType);
  unit.trainTimer = amount(record.trainTimer);
}

// ---------------------------------------------------------------- in the air

const isDeckPhase = oneOf('launching', 'landing');
const isAirLeg = oneOf('taxi', 'hold', 'roll', 'land', 'taxiIn');

function takeBasing(unit: Aircraft, record: SentRecord): void {
  if (!mpIsOrdered(unit)) unit.homeBaseId = ifSound(record.homeBaseId, id, null);
  unit.flight.deckSlot = ifSound(record.deckSlot, id, null);
  const [phase, leg, progress] = Array.isArray(record.al) ? record.al : [];
  unit.flight.deckPhase = ifSound(phase, isDeckPhase, record.state === 'docked' ? 'parked' : null);
  unit.flight.airLeg = ifSound(leg, isAirLeg, null);
  unit.flight.airPathT = amount(progress);
  unit.flaresUsed = amount(record.fl);
  unit.chaffUsed = amount(record.ch);
}

function takeWayHome(unit: Aircraft, record: SentRecord): void {
  unit.returningToBase = record.rb === 1;
  unit.flight.airNoBaseT = record.nb === 1 ? 0 : undefined;
  unit.flight.airfieldHealing = amount(record.afh);
}

function takeFuel(unit: Aircraft, record: SentRecord): void {
  unit.flight.fuel = (UDEF[unit.type].fuel! * amount(record.fu)) / 100;
}

function takeStation(unit: Aircraft, record: SentRecord): void {
  unit.flight.awacsStation = place(record.aw);
  unit.flight.awacsResume = record.awr === 1;
}

function heatSeekers({ type }: Unit, record: SentRecord): number {
  return stock(record.a2, UDEF[type].a2a!.short.n);
}

function takeHeatSeekers(unit: Aircraft, record: SentRecord): void {
  unit.flight.a2aS = heatSeekers(unit, record);
}

function takeCarpetRun(unit: Aircraft, record: SentRecord): void {
  const [cx, cy, ang] = ifSound(record.cb, numbers, []);
  unit.flight.carpetRun = ang === undefined ? null : { cx: cx!, cy: cy!, ang, next: 0 };
  unit.flight.sbSweep = Math.min(1, amount(record.sw) / 20);
}
