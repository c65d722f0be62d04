/*
 * Builds, for each unit type, the rows by which a unit is told to guests and applied to their
 * copies. Groups of rows stand in two tables, and each group opens with a test on the type's
 * definition, so that a type gets only the rows whose data it has. When the module loads, `byType`
 * runs the tables against `UDEF`, once for wrecks and once for living units. The same row serves
 * both ends: one function reads the host's unit, the other changes the guest's. The helpers at the
 * end supply full stocks and handle members that need more than an assignment.
 */
import { himarsLoad } from '../../match/movement/himars';
import { takePosture } from '../../match/movement/submarines';
import type { AirBase, Aircraft, DroneCarrier, HeavyUnit, Submarine, Unit } from '../../match/world/entity';
import { NEVER } from '../../match/world/entity-fields';
import type { SentRecord } from '../../match/world/records/guest-records';
import { fog, clock as now } from '../../match/world/state';
import { UDEF, type UnitDef, type UnitType } from '../../match/world/units';
import { id, keyOf, oneOf } from '../checks';
import { AIR_OPERATION } from './air-operation';
import * as form from './forms';
import { byType, type Group, type Member, rowsOf } from './members';
import { takeBoatMissile, takeKnockdown, takeRank, takeRounds, takeTruckMissile } from './unit-changes';
import { type CloseInGuns, carpetRun, closeInGuns, type DeckWay, deckWay, moment } from './unit-forms';

/*
 * What guests learn about a unit besides place, hit points, state and death. Each row gives a member's name, its form
 * on the wire, how to read it from a unit, and how to apply it to a guest's copy of the unit.
 */

/** A unit with every optional record. Each row is used only for types that have the record it reads. */
type Whole = Aircraft & AirBase & DroneCarrier & Submarine & HeavyUnit;

/**
 * A group is a test followed by its rows. The test may return any value: a missing member or a
 * count of 0 leaves the group out for that type.
 */
type Groups = readonly Group<UnitDef, UnitType, Whole>[];

/**
 * The three ways of telling a `Listener`, which decide how soon a change reaches guests. Moving a
 * row from `later` to `atOnce` makes each of its changes cost a record.
 */
const { atOnce, clock, later } = rowsOf<Whole>();

/** Marks members that an order changes. */
function byOrder(...members: Member<Whole>[]): Member<Whole>[] {
  // Copies each row instead of marking it in place, so a row defined elsewhere, such as
  // `AIR_OPERATION`, stays as it is for its other users.
  return members.map((member) => ({ ...member, waitsForOrder: true }));
}

/**
 * `stock` goes together with `leftOf`: a full store is told as `ALL`, and the applying side cuts
 * the value down to the type's own full count.
 */
const { bit, exact, flag, held, heldAngle, inHundredths, inTenths, stock } = form;
/**
 * The `maybe` forms can hand null to the applying function. Where a unit's member can't be null,
 * the row has to replace it, as `ks` does with `v ?? 1`.
 */
const target = form.maybe(id);
const ids = form.heldList(id);
/**
 * Only these two words pass the check. A unit that is in neither phase has null here.
 */
const deployPhase = form.maybe(oneOf('deploying', 'retracting'));
const divePhase = form.maybe(oneOf('diving', 'surfacing'));
const cargoType = form.maybe(oneOf('infantry', 'vehicle'));

/**
 * The types left out of the general `deployed` row because they have a row of their own. The two
 * must change together: a type listed here without its own row would never tell that it is
 * deployed, and one with its own row that isn't listed would tell it under two names.
 */
const FLAGGED_BY_TYPE: ReadonlySet<UnitType> = new Set<UnitType>(['SCUD', 'HIMARS', 'SENTINEL', 'MOBILE_RADAR']);

/** Members that both living units and wrecks need. */
// biome-ignore format: a row reads as one line
const EQUIPMENT: Groups = [
  [
    () => true,
    ...byOrder(atOnce('targetId', target, (u) => u.targetId, (u, v) => (u.targetId = v))),
    // `wq` and `pb` show a guest how far its own orders are carried out: see `guest/order-feedback`.
    atOnce('wq', exact, (u) => (u.order.waypoints ?? u.interrupted?.waypoints)?.length ?? 0),
    later('pb', bit, (u) => u.state === 'patrol' && u.order.patrolDir === -1),
    later('kills', exact, (u) => u.kills, (u, v) => (u.kills = v)),
    later('vetLevel', exact, (u) => u.vetLevel, takeRank),
    later('mh', exact, (u) => (u.vetLevel ? u.maxHp : 0), (u, v) => (u.maxHp = v || u.def.hp)),
    atOnce('turretAngle', heldAngle, (u) => u.turretAngle, (u, v) => (u.turretAngle = v)),
  ],
  [
    ({ maxAmmo, interceptors }) => maxAmmo || interceptors,
    atOnce('ammo', held, (u) => u.ammo, takeRounds),
    clock('ammoReloadTimer', inHundredths, (u) => u.ammoReloadTimer, (u, v) => (u.ammoReloadTimer = v)),
  ],
  [
    ({ interceptors }) => interceptors,
    later('interceptCooldown', inHundredths, (u) => u.interceptCooldown, (u, v) => (u.interceptCooldown = v)),
    atOnce('icNet', exact, (u) => u.icNetSize, (u, v) => (u.icNetSize = v)),
  ],
  [
    ({ megaTank, dreadnought }) => megaTank || dreadnought,
    atOnce('turretAngle2', heldAngle, (u) => u.armament.turretAngle2, (u, v) => (u.armament.turretAngle2 = v)),
    atOnce('samAmmo', stock, (u) => leftOf(samsOf(u), u.armament.samAmmo), (u, v) => (u.armament.samAmmo = Math.min(v, samsOf(u)))),
    later('attackTimer2', inHundredths, (u) => u.armament.attackTimer2, (u, v) => (u.armament.attackTimer2 = v)),
    atOnce('targetId2', target, (u) => u.armament.targetId2, (u, v) => (u.armament.targetId2 = v)),
  ],

  // On the wire, `deployed` has a name of its own for SCUD, HIMARS, Sentinel and Mobile Radar.
  [is('SCUD'), ...byOrder(atOnce('scudDeployed', flag, (u) => u.deployed, (u, v) => (u.deployed = v)))],
  [is('HIMARS'), ...byOrder(atOnce('himarsDeployed', flag, (u) => u.deployed, (u, v) => (u.deployed = v)))],
  [is('SENTINEL'), ...byOrder(atOnce('sentinelDeployed', flag, (u) => u.deployed, (u, v) => (u.deployed = v)))],
  [is('MOBILE_RADAR'), ...byOrder(atOnce('radarDeployed', flag, (u) => u.deployed, takeDeployed))],
  [
    (def, type) => canDeploy(def) && !FLAGGED_BY_TYPE.has(type),
    ...byOrder(atOnce('deployed', flag, (u) => u.deployed, takeDeployed)),
  ],
  [
    canDeploy,
    ...byOrder(
      atOnce('deployPhase', deployPhase, (u) => u.deployPhase, (u, v) => (u.deployPhase = v)),
      atOnce('deployProgress', inHundredths, (u) => u.deployProgress, (u, v) => (u.deployProgress = v)),
    ),
  ],
  [
    // `salvoReloading` distinguishes a full pod from one that has just begun to reload.
    ({ rocketSalvo }) => rocketSalvo,
    atOnce('salvoLeft', held, (u) => u.salvoLeft, (u, v) => (u.salvoLeft = v), '_salvoLeft'),
    atOnce('salvoReloading', form.heldFlag, (u) => himarsLoad(u).reloading, (u, v) => (u.salvoReloading = v), '_salvoReloading'),
    later('salvoReloadPct', form.heldHundredths, (u) => himarsLoad(u).progress, (u, v) => (u.salvoReloadPct = v), '_salvoReloadPct'),
  ],

  [
    ({ subDive }) => subDive,
    ...byOrder(
      atOnce('subSurfaced', flag, (u) => u.subSurfaced, (u, v) => (u.subSurfaced = v)),
      atOnce('subDivePhase', divePhase, (u) => u.subDivePhase, takeDive),
      atOnce('subDiveProgress', exact, (u) => u.submarine.subDiveProgress, (u, v) => (u.submarine.subDiveProgress = v)),
      atOnce('subMissileLoaded', form.unlessNot, (u) => u.submarine.subMissileLoaded, takeBoatMissile),
    ),
  ],
  [
    ({ zeusSub }) => zeusSub,
    ...byOrder(
      atOnce('weaponsHold', flag, (u) => u.submarine.weaponsHold, (u, v) => (u.submarine.weaponsHold = v)),
      atOnce('zl', stock, (u) => leftOf(tubesOf(u), u.submarine.zeusLoaded), (u, v) => (u.submarine.zeusLoaded = Math.min(v, tubesOf(u)))),
      later('zr', inTenths, (u) => u.submarine.zeusReload, (u, v) => (u.submarine.zeusReload = v)),
      atOnce('tl', stock, (u) => leftOf(torpedoesOf(u), u.submarine.torpLoaded), (u, v) => (u.submarine.torpLoaded = Math.min(v, torpedoesOf(u)))),
    ),
  ],

  [
    ({ carryCapInf }) => carryCapInf,
    atOnce('cargo', ids, (u) => u.cargo, (u, v) => (u.cargo = v)),
    atOnce('cargoType', cargoType, (u) => u.cargoType, (u, v) => (u.cargoType = v)),
  ],
  [
    ({ maxDrones }) => maxDrones,
    atOnce('droneIds', ids, (u) => u.drones.droneIds, (u, v) => (u.drones.droneIds = v)),
    clock('droneSpawnTimer', inTenths, (u) => u.drones.droneSpawnTimer, (u, v) => (u.drones.droneSpawnTimer = v)),
  ],
  [isCarried, atOnce('carrierId', target, (u) => u.carrierId, (u, v) => (u.carrierId = v))],
  [
    ({ carrier }) => carrier,
    ...byOrder(
      atOnce('trainQueue', form.heldList(keyOf(UDEF)), (u) => u.trainQueue, (u, v) => (u.trainQueue = v)),
      clock('trainTimer', inTenths, (u) => u.trainTimer, (u, v) => (u.trainTimer = v)),
      AIR_OPERATION,
    ),
  ],
  [
    // An aircraft in the air has no place on its base: its `deckSlot` is sent as null.
    ({ fixedWing }) => fixedWing,
    ...byOrder(atOnce('homeBaseId', form.orNone(id), (u) => u.homeBaseId, (u, v) => (u.homeBaseId = v))),
    atOnce('deckSlot', form.orNone(id), (u) => u.flight.deckSlot, (u, v) => (u.flight.deckSlot = v)),
    atOnce('al', deckWay, wayOf, takeWay),
    atOnce('fl', exact, (u) => u.flaresUsed, (u, v) => (u.flaresUsed = v)),
    atOnce('ch', exact, (u) => u.chaffUsed, (u, v) => (u.chaffUsed = v)),
  ],
];

/** Members that only living units need. */
// biome-ignore format: a row reads as one line
const ACTIVITY: Groups = [
  [
    ({ body }) => body === 'person',
    atOnce('kd', inTenths, (u) => u.knockdown, takeKnockdown),
    atOnce('ks', form.maybe(oneOf(1, -1)), (u) => (form.tenths(u.knockdown) ? u.knockSide : null), (u, v) => (u.knockSide = v ?? 1)),
  ],
  [({ healer }) => healer, atOnce('rp', moment, lastRepair, (u, v) => (u.lastTreatment = v))],
  [({ scudMissile }) => scudMissile, atOnce('scudLoaded', form.heldBit, (u) => u.scudLoaded, takeTruckMissile)],
  [
    ({ prismBeam }) => prismBeam,
    later('pc', inHundredths, (u) => u.prismCharge, (u, v) => (u.prismCharge = Math.min(1, v))),
    atOnce('pg', bit, (u) => u.prismCharging, (u, v) => (u.prismCharging = v)),
  ],
  [
    ({ battleshipCannons }) => battleshipCannons,
    atOnce('bsa', held, (u) => u.armament.bsMissileAmmo, (u, v) => (u.armament.bsMissileAmmo = v)),
    later('bsr', inTenths, (u) => u.armament.bsMissileReload, (u, v) => (u.armament.bsMissileReload = v)),
  ],
  [
    ({ tactical }) => tactical,
    atOnce('dta', held, (u) => u.armament.dtAmmo, (u, v) => (u.armament.dtAmmo = v)),
    later('dtr', inTenths, (u) => u.armament.dtReload, (u, v) => (u.armament.dtReload = v)),
  ],
  [
    ({ ciws }) => ciws,
    atOnce('cw', closeInGuns, gunsOf, takeGuns),
    atOnce('cwa', stock, (u) => leftOf(burstsOf(u), u.armament.cwAmmo), (u, v) => (u.armament.cwAmmo = Math.min(v, burstsOf(u)))),
  ],
  [({ maxDrones }) => maxDrones, atOnce('ds', held, (u) => u.drones.dronesStored, (u, v) => (u.drones.dronesStored = v))],

  [
    ({ moveType }) => moveType === 'air',
    ...byOrder(
      atOnce('rb', bit, (u) => u.returningToBase, (u, v) => (u.returningToBase = v)),
      atOnce('nb', bit, (u) => u.homeBaseId === null && u.flight.airNoBaseT !== undefined, (u, v) => (u.flight.airNoBaseT = v ? 0 : undefined)),
      clock('afh', inHundredths, (u) => u.flight.airfieldHealing, (u, v) => (u.flight.airfieldHealing = v)),
    ),
  ],
  // Fuel in percent. Guests count it down by themselves.
  [({ fuel }) => fuel, later('fu', form.partsOf(100), (u) => u.flight.fuel! / tankOf(u), (u, v) => (u.flight.fuel = v * tankOf(u)))],
  [
    ({ awacs }) => awacs,
    ...byOrder(
      atOnce('aw', form.placeInPx, (u) => u.flight.awacsStation, (u, v) => (u.flight.awacsStation = v)),
      atOnce('awr', bit, (u) => u.flight.awacsStation !== null && u.flight.awacsResume, (u, v) => (u.flight.awacsResume = v)),
    ),
  ],
  [({ a2a }) => a2a, atOnce('a2', stock, (u) => leftOf(seekersOf(u), u.flight.a2aS), (u, v) => (u.flight.a2aS = Math.min(v, seekersOf(u))))],
  [
    ({ carpetBomb }) => carpetBomb,
    ...byOrder(
      atOnce('cb', carpetRun, (u) => u.flight.carpetRun, (u, v) => (u.flight.carpetRun = v)),
      atOnce('sw', form.partsOf(20), (u) => u.flight.sbSweep, (u, v) => (u.flight.sbSweep = Math.min(1, v))),
    ),
  ],
];

/**
 * Has no rows from `ACTIVITY`, so a member that a wreck also needs belongs in `EQUIPMENT`.
 */
export const WRECK_MEMBERS = byType(UDEF, EQUIPMENT);
/**
 * Equipment comes first for a reason. `takeRounds` in the `ammo` row compares the record's `a2`
 * with the guest's old `a2aS` to find out which kind of missile was fired. Once the `a2` row has
 * been applied, that difference is gone, so it has to come after `ammo`.
 */
export const UNIT_MEMBERS = byType(UDEF, [...EQUIPMENT, ...ACTIVITY]);

// ---------------------------------------------------------------- who has what

function is(wanted: UnitType) {
  // `is` is called while `EQUIPMENT` is being built, further up. That works because function
  // declarations are hoisted; a `const` arrow function here would throw when the module loads.
  return (_: UnitDef, type: UnitType) => type === wanted;
}

/** Whether some drone carrier builds this type. */
function isCarried(_: UnitDef, type: UnitType): boolean {
  // Looks through all of `UDEF` for each type asked about. It is a test for the tables, not
  // something to call for each unit in each frame.
  return Object.values(UDEF).some(({ droneType }) => droneType === type);
}

function canDeploy({ deployable, mobileRadar }: UnitDef): boolean {
  // Either member is enough. The same test also selects the rows for `deployPhase` and
  // `deployProgress`, so a type that passes it gets those as well.
  return Boolean(deployable || mobileRadar);
}

function leftOf(full: number, left: number | undefined): number {
  // With 6 as the full count, 4 left gives 4, while 6 or undefined gives `ALL`. A full count of 0
  // gives `ALL` too, and the guest's `Math.min` then brings it back to 0. Both ends must therefore
  // take the full count from the same function.
  return left !== undefined && left < full ? left : form.ALL;
}

function samsOf({ type }: Unit): number {
  // The group for these rows tests other members than `samAmmo`, so a type may have none; it then
  // counts as a store of 0.
  return UDEF[type].samAmmo ?? 0;
}

/** The tubes of a boat whose row in `UDEF` gives no number. */
const TUBES = 6;

function tubesOf({ type }: Unit): number {
  // Used both for telling and for applying `zl`, so host and guest agree on what full means
  // without sending the number.
  return UDEF[type].siloCount ?? TUBES;
}

function torpedoesOf({ type }: Unit): number {
  return UDEF[type].torpMag ?? 0;
}

function burstsOf({ type }: Unit): number {
  // The assertion holds because only types with `ciws` get the `cwa` row. A call from another row
  // needs a check of its own.
  return UDEF[type].ciws!.ammo;
}

function seekersOf({ type }: Unit): number {
  // The full count for `a2aS` alone, not for all the missiles that `ammo` counts.
  return UDEF[type].a2a!.short.n;
}

function tankOf({ type }: Unit): number {
  // Fuel travels as a share of this tank. With a tank of 80, 20 left is told as 0.25, and the
  // guest multiplies by 80 to get 20 again. It must not be 0, since the telling side divides by
  // it.
  return UDEF[type].fuel!;
}

// ---------------------------------------------------------------- what takes more than a word

function takeDeployed(unit: Unit, isDeployed: boolean): void {
  unit.deployed = isDeployed;
  // What is cached about radar depends on whether such a unit is deployed, so it is marked as out
  // of date. This happens whenever the member is applied, even if the value is the same.
  if (unit.def.mobileRadar) fog.radarCacheDirty = true;
}

/** Sets a boat's dive phase, and its speed, sight and reach, which depend on the phase. */
function takeDive(boat: Unit, phase: Unit['subDivePhase']): void {
  boat.subDivePhase = phase;
  // Has to follow the assignment, since the posture is worked out from the boat's new phase.
  takePosture(boat, boat.def);
}

function wayOf({ state, flight }: Aircraft): DeckWay | null {
  const { deckPhase, airLeg, airPathT } = flight;
  // A parked aircraft isn't told as a way: a record with state `docked` and no way already means
  // parked, and `takeWay` restores it from that.
  if (state !== 'docked' || deckPhase === null || deckPhase === 'parked') return null;
  return { deckPhase, airLeg, airPathT };
}

function takeWay(jet: Aircraft, way: DeckWay | null, _isNew: boolean, { state }: SentRecord): void {
  // Without a way, the record's own state decides: `docked` gives `parked`, and any other state
  // gives null. The state is read from the record, so the result doesn't depend on whether the
  // jet's own state has been updated yet.
  jet.flight.deckPhase = way?.deckPhase ?? (state === 'docked' ? 'parked' : null);
  // A way without a leg, told as its phase alone, also ends up here as null, and its progress as
  // 0.
  jet.flight.airLeg = way?.airLeg ?? null;
  jet.flight.airPathT = way?.airPathT ?? 0;
}

/** For this many seconds after a repair, its healer is drawn at work. */
const SEEN_AT_WORK = 1.5;

function lastRepair({ lastTreatment }: Unit): number {
  // At game time 100, a repair at 99 is told as 99, but one at 98 is 2 seconds old and becomes
  // `NEVER`, which `moment` doesn't send. The member so goes back to rest by itself, without
  // anything having to reset `lastTreatment`.
  return now.gameTime - lastTreatment < SEEN_AT_WORK ? lastTreatment : NEVER;
}

function gunsOf({ armament: { cwAng, cwFire, cwLen } }: HeavyUnit): CloseInGuns {
  // Bit 1 stands for the first gun and bit 2 for the second, so 3 means that both fire. How much
  // of each burst remains isn't told.
  const firing = (cwFire[0] > 0 ? 1 : 0) | (cwFire[1] > 0 ? 2 : 0);
  return [cwAng[0], cwAng[1], firing, cwLen[0], cwLen[1]];
}

function takeGuns(ship: HeavyUnit, [aim0, aim1, firing, reach0, reach1]: CloseInGuns): void {
  const { burst } = ship.def.ciws!;
  ship.armament.cwAng = [aim0, aim1];
  // A gun that fires gets a whole burst, since only the bit has arrived. With `firing` at 2, the
  // first gun gets 0 and the second gets `burst`. Each record that is applied while the bit is set
  // starts the burst anew.
  ship.armament.cwFire = [firing & 1 ? burst : 0, firing & 2 ? burst : 0];
  ship.armament.cwLen = [reach0, reach1];
}
