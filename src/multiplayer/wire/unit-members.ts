import { himarsLoad } from '../../match/movement/himars';
import type { Aircraft, DroneCarrier, HeavyUnit, Submarine, Unit } from '../../match/world/entity';
import { clock } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { ACTIVITY, byType, EQUIPMENT } from './groups';
import { hundredths, type Listener, type Telling, tellAirOperation, tellAmmo, tenths } from './telling';

/** What guests learn of a unit beside place, hit points, state and death. */
export function tellUnit(unit: Unit, to: Listener): void {
  to.atOnce('targetId', unit.targetId ?? undefined);
  to.later('wq', (unit.waypoints ?? unit.savedWaypoints)?.length || undefined);
  to.later('pb', unit.state === 'patrol' && unit.patrolDir === -1 ? 1 : undefined);
  to.later('kills', unit.kills || undefined);
  to.later('vetLevel', unit.vetLevel || undefined);
  to.later('mh', unit.vetLevel ? unit.maxHp : undefined);
  to.atOnce('turretAngle', hundredths(unit.turretAngle));
  for (const tell of EQUIPMENT_TOLD[unit.type]) tell(unit, to);
  if (!unit.dead) for (const tell of ACTIVITY_TOLD[unit.type]) tell(unit, to);
}

type Tellings = Readonly<Record<UnitType, readonly Telling<Unit>[]>>;

const EQUIPMENT_TOLD: Tellings = byType(UDEF, EQUIPMENT, {
  ammo: tellAmmo,
  battery: tellBattery,
  deployment: tellDeployment,
  rockets: tellRockets,
  secondMount: tellSecondMount,
  dive: tellDive,
  tubes: tellTubes,
  cargo: tellCargo,
  drones: tellDrones,
  droneCarrier: tellDroneCarrier,
  basing: tellBasing,
  hangar: tellHangar,
  airOperation: tellAirOperation,
});

const ACTIVITY_TOLD: Tellings = byType(UDEF, ACTIVITY, {
  knockdown: tellKnockdown,
  treatment: tellTreatment,
  charge: tellCharge,
  missileCells: tellMissileCells,
  tacticalTube: tellTacticalTube,
  closeInGuns: tellCloseInGuns,
  dronesInside: tellDronesInside,
  wayHome: tellWayHome,
  fuel: tellFuel,
  station: tellStation,
  heatSeekers: tellHeatSeekers,
  carpetRun: tellCarpetRun,
});

// ---------------------------------------------------------------- on land

function tellBattery({ interceptCooldown, icNetSize }: Unit, to: Listener): void {
  to.later('interceptCooldown', hundredths(Math.max(0, interceptCooldown)) || undefined);
  to.atOnce('icNet', icNetSize || undefined);
}

function tellDeployment(unit: Unit, to: Listener): void {
  to.atOnce(deployedMember(unit.type), unit.deployed || undefined);
  to.atOnce('deployPhase', unit.deployPhase ?? undefined);
  to.atOnce('deployProgress', hundredths(unit.deployProgress) || undefined);
}

/** A full pod and one that has just begun to reload are told apart by the flag. */
function tellRockets(unit: Unit, to: Listener): void {
  const { reloading, progress } = himarsLoad(unit);
  to.atOnce('salvoLeft', unit.salvoLeft);
  to.atOnce('salvoReloading', reloading);
  to.later('salvoReloadPct', hundredths(progress));
}

function tellSecondMount(unit: Unit, to: Listener): void {
  to.atOnce('turretAngle2', hundredths(unit.armament?.turretAngle2 ?? 0));
  to.atOnce(
    'samAmmo',
    (unit.armament?.samAmmo ?? 0) === UDEF[unit.type].samAmmo ? undefined : (unit.armament?.samAmmo ?? 0),
  );
  to.atOnce('targetId2', unit.armament?.targetId2 ?? undefined);
}

function tellKnockdown({ knockdown, knockSide }: Unit, to: Listener): void {
  const seconds = tenths(knockdown);
  to.atOnce('kd', seconds || undefined);
  to.atOnce('ks', seconds ? knockSide : undefined);
}

/** For so many seconds after a repair its healer is drawn at work. */
const SEEN_AT_WORK = 1.5;

function tellTreatment({ beingRepaired }: Unit, to: Listener): void {
  to.atOnce('rp', clock.gameTime - beingRepaired < SEEN_AT_WORK ? tenths(beingRepaired) : undefined);
}

function tellCharge({ prismCharging, prismCharge }: Unit, to: Listener): void {
  to.later('pc', prismCharging || prismCharge > 0 ? hundredths(prismCharge) : undefined);
  to.atOnce('pg', prismCharging ? 1 : undefined);
}

// ---------------------------------------------------------------- at sea

function tellDive(
  { subSurfaced, subDivePhase, submarine: { subDiveProgress, subMissileLoaded } }: Submarine,
  to: Listener,
): void {
  to.atOnce('subSurfaced', subSurfaced || undefined);
  to.atOnce('subDivePhase', subDivePhase ?? undefined);
  to.atOnce('subDiveProgress', subDiveProgress || undefined);
  to.atOnce('subMissileLoaded', subMissileLoaded ? undefined : false);
}

/** Tubes of a boat whose row doesn't say. */
const TUBES = 6;

function tellTubes(
  { type, submarine: { weaponsHold, zeusLoaded, zeusReload, torpLoaded } }: Submarine,
  to: Listener,
): void {
  const { siloCount = TUBES, torpMag = 0 } = UDEF[type];
  const isShort = zeusLoaded !== undefined && zeusLoaded < siloCount;
  to.atOnce('weaponsHold', weaponsHold || undefined);
  to.atOnce('zl', isShort ? zeusLoaded : undefined);
  to.later('zr', isShort ? tenths(zeusReload) || undefined : undefined);
  to.atOnce('tl', torpLoaded !== undefined && torpLoaded < torpMag ? torpLoaded : undefined);
}

function tellMissileCells({ armament: { bsMissileAmmo, bsMissileReload } }: HeavyUnit, to: Listener): void {
  to.atOnce('bsa', bsMissileAmmo);
  to.later('bsr', bsMissileAmmo === undefined ? undefined : tenths(bsMissileReload));
}

function tellTacticalTube({ armament: { dtAmmo, dtReload } }: HeavyUnit, to: Listener): void {
  to.atOnce('dta', dtAmmo);
  to.later('dtr', tenths(dtReload));
}

function tellCloseInGuns({ type, armament: { cwAng, cwFire, cwLen, cwAmmo } }: HeavyUnit, to: Listener): void {
  const firing = (cwFire![0] > 0 ? 1 : 0) | (cwFire![1] > 0 ? 2 : 0);
  const [aim0, aim1] = cwAng!;
  const [reach0, reach1] = cwLen!;
  to.atOnce('cw', [Math.round(aim0 * 100), Math.round(aim1 * 100), firing, Math.round(reach0), Math.round(reach1)]);
  to.atOnce('cwa', cwAmmo < UDEF[type].ciws!.ammo ? cwAmmo : undefined);
}

// ---------------------------------------------------------------- carriers and what they carry

function tellCargo({ cargo, cargoType }: Unit, to: Listener): void {
  to.atOnce('cargo', cargo);
  to.atOnce('cargoType', cargoType ?? undefined);
}

function tellDrones({ drones: { droneIds, droneSpawnTimer } }: DroneCarrier, to: Listener): void {
  to.atOnce('droneIds', droneIds ?? undefined);
  to.clock('droneSpawnTimer', droneSpawnTimer);
}

function tellDronesInside({ drones: { dronesStored } }: DroneCarrier, to: Listener): void {
  to.atOnce('ds', dronesStored);
}

function tellDroneCarrier({ carrierId }: Unit, to: Listener): void {
  to.atOnce('carrierId', carrierId ?? undefined);
}

function tellHangar({ trainQueue, trainTimer }: Unit, to: Listener): void {
  to.atOnce('trainQueue', trainQueue);
  to.clock('trainTimer', trainTimer);
}

// ---------------------------------------------------------------- in the air

/** Who has taken off has no place any more, and says so. */
function tellBasing(unit: Aircraft, to: Listener): void {
  to.atOnce('homeBaseId', unit.homeBaseId);
  to.atOnce('deckSlot', unit.flight?.deckSlot ?? null);
  to.atOnce('al', leavesOrComes(unit) ? deckWay(unit) : undefined);
  to.atOnce('fl', unit.flaresUsed || undefined);
  to.atOnce('ch', unit.chaffUsed || undefined);
}

function leavesOrComes({ state, flight: { deckPhase } }: Aircraft): boolean {
  return state === 'docked' && (deckPhase === 'launching' || deckPhase === 'landing');
}

function deckWay({ flight: { deckPhase, airLeg, airPathT } }: Aircraft): [string] | [string, string, number] {
  return airLeg ? [deckPhase!, airLeg, hundredths(airPathT)] : [deckPhase!];
}

function tellWayHome(
  { returningToBase, homeBaseId, flight: { airNoBaseT, airfieldHealing } }: Aircraft,
  to: Listener,
): void {
  to.atOnce('rb', returningToBase ? 1 : undefined);
  to.atOnce('nb', homeBaseId === null && airNoBaseT !== undefined ? 1 : undefined);
  to.clock('afh', Math.max(0, airfieldHealing));
}

/** In percent; guests burn it on by themselves. */
function tellFuel({ type, flight: { fuel = 0 } }: Aircraft, to: Listener): void {
  to.later('fu', Math.max(0, Math.round((100 * fuel) / UDEF[type].fuel!)));
}

function tellStation({ flight: { awacsStation, awacsResume } }: Aircraft, to: Listener): void {
  to.atOnce('aw', awacsStation ? [Math.round(awacsStation.x), Math.round(awacsStation.y)] : undefined);
  to.atOnce('awr', awacsStation && awacsResume ? 1 : undefined);
}

function tellHeatSeekers({ type, flight: { a2aS } }: Aircraft, to: Listener): void {
  to.atOnce('a2', a2aS === UDEF[type].a2a!.short.n ? undefined : a2aS);
}

function tellCarpetRun({ flight: { carpetRun, sbSweep } }: Aircraft, to: Listener): void {
  to.atOnce(
    'cb',
    carpetRun ? [Math.round(carpetRun.cx), Math.round(carpetRun.cy), hundredths(carpetRun.ang)] : undefined,
  );
  to.atOnce('sw', Math.round(sbSweep * 20));
}

/** Each type that deploys tells it by a name of its own. */
export function deployedMember(
  type: UnitType,
): 'himarsDeployed' | 'radarDeployed' | 'sentinelDeployed' | 'scudDeployed' {
  switch (type) {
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
