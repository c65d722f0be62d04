import { AIR_FUEL_RESERVE } from '../../match/air/fuel';
import { fadePrism } from '../../match/air/service';
import { settleRecoil } from '../../match/combat/recoil';
import { getAttackRate } from '../../match/combat/reload';
import { lingerSeconds } from '../../match/combat/step';
import { buildingDoorTick, siloDoorTick } from '../../match/economy/doors';
import { countLocalPower } from '../../match/economy/power';
import { lacksPower } from '../../match/economy/training';
import { civGuestTick } from '../../match/movement/civilians';
import { leaveMarks } from '../../match/movement/ground-marks';
import { buzz } from '../../match/movement/special-movers';
import { SWITCH_TIME, ZEUS_SILO_RELOAD_S } from '../../match/movement/submarines';
import { isInside } from '../../match/movement/unit-tick';
import { SILO_DOOR_OPEN, siloLaunchFx } from '../../match/strikes/silo';
import { BDEF, buildingMaxAmmo, UPGRADE_DATA } from '../../match/world/buildings';
import type { Building, Entity, Unit } from '../../match/world/entity';
import { fallen, isShadowDrone, isStray } from '../../match/world/entity';
import { TECH_RESEARCH } from '../../match/world/research';
import { field } from '../../match/world/state';
import { UDEF, type UnitDef } from '../../match/world/units';
import { following } from '../net';
import { guestNotes } from './notes';
import { mpIsOrdered } from './order-feedback';

/*
 * Much of what a player sees depends on clocks, such as those of reloads. The host sends them once a second, or only
 * when they start. In between, a guest runs these clocks itself. When a clock has run out, its effect comes from the
 * host.
 */

/** Advances the clocks that a guest needs only for the picture, by `dt` game seconds. */
export function mpGuestVisualTick(dt: number): void {
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (isStray(entity) && entity.def.civilian) civGuestTick(entity, dt);
    if (entity.dead) lieDead(entity, dt);
    else if (entity.isBuilding) stepBuilding(entity, dt);
    else stepUnit(entity, dt);
  }
  countLocalPower();
}

/** Clocks that count up to a full value and stay there. */
type Work = 'trainTimer' | 'upgradeTimer' | 'researchTimer' | 'ammoReloadTimer';

function workOn(e: Entity, clock: Work, fullSeconds: number, dt: number): void {
  e[clock] = worked(e, e[clock], fullSeconds, dt);
}

/** Counts down a reload, which a shot or a record has started. */
function reload(armed: Entity, dt: number): void {
  armed.attackTimer = Math.max(0, armed.attackTimer - dt);
}

/** The new value of a clock that counts up. Work that was just ordered stays at 0 until the host has begun it. */
function worked(e: Entity, seconds: number, fullSeconds: number, dt: number): number {
  return seconds === 0 && mpIsOrdered(e) ? 0 : Math.min(fullSeconds, seconds + dt);
}

function train(producer: Entity, dt: number): void {
  const [head] = producer.trainQueue;
  if (head) workOn(producer, 'trainTimer', UDEF[head].trainTime, dt);
}

// ---------------------------------------------------------------- buildings

function stepBuilding(building: Building, dt: number): void {
  buildingDoorTick(building, dt);
  settleRecoil(building, dt);
  moveSiloLid(building, dt);
  if (!isToldEachSecond(building)) reload(building, dt);
  if (!building.constructing) produce(building, dt);
  easeHp(building, dt);
}

/** The host sends the reloads of these buildings every second, so a guest doesn't count them down. */
function isToldEachSecond({ def }: Building): boolean {
  return def.launcher === 'silo' || def.launcher === 'drone';
}

/** Moves a silo's lid. When the lid is open, the missile leaves on the host, and its clamps fall away here. */
function moveSiloLid(silo: Building, dt: number): void {
  const before = silo.siloDoorT;
  if (before === undefined) return;
  siloDoorTick(silo, dt);
  // A long step may have finished the whole cycle: then `siloDoorT` is undefined.
  const { siloDoorT = SILO_DOOR_OPEN, x, y, upgradeLevel } = silo;
  if (before < SILO_DOOR_OPEN && siloDoorT >= SILO_DOOR_OPEN) siloLaunchFx(x, y, upgradeLevel >= 3);
}

function produce(building: Building, dt: number): void {
  const { type, upgrading, powered, researchKey } = building;
  if (researchKey && powered) workOn(building, 'researchTimer', TECH_RESEARCH[researchKey].time, dt);
  if (upgrading) {
    workOn(building, 'upgradeTimer', UPGRADE_DATA[type]?.upgradeTime ?? 0, dt);
    return;
  }
  if (!lacksPower(building)) train(building, dt);
  if (powered) restock(building, dt);
}

function restock(building: Building, dt: number): void {
  const { paidAmmo, missileBuildTime = 0, ammoReloadTime = 0 } = BDEF[building.type];
  if (paidAmmo) {
    if (building.ammoQueue > 0) workOn(building, 'ammoReloadTimer', missileBuildTime, dt);
  } else if ((building.ammo ?? 0) < buildingMaxAmmo(building)) {
    workOn(building, 'ammoReloadTimer', ammoReloadTime, dt);
  }
}

/** A building's shown hit points approach the host's at this rate per second, and jump when they are this close. */
const HP_EASING = 8;
const HP_CLOSE = 2;

/**
 * Hits and repairs move a building's health bar smoothly, although snapshots come unevenly. A building under
 * construction takes over the host's hit points at once: if they lagged behind its progress, it would look damaged.
 */
function easeHp(building: Building, dt: number): void {
  const { hp, constructing } = building;
  const { mpWireHp = hp } = guestNotes(building);
  if (constructing) {
    building.hp = mpWireHp;
    return;
  }
  const left = (mpWireHp - hp) * (1 - Math.min(1, HP_EASING * dt));
  building.hp = Math.abs(left) < HP_CLOSE ? mpWireHp : mpWireHp - left;
}

// ---------------------------------------------------------------- units

function stepUnit(unit: Unit, dt: number): void {
  const { def } = unit;
  const { flight } = unit;
  if (flight && flight.airfieldHealing > 0) flight.airfieldHealing -= dt;
  if (isInside(unit)) return;
  if (def.carrier) train(unit, dt);
  if (flight && def.fuel) flight.fuel = Math.max(-AIR_FUEL_RESERVE, (flight.fuel ?? 0) - dt);
  // The picture runs a little faster or slower than the game clock: with `dt`, a ship's wake would look ragged.
  leaveMarks(unit, def, following.mpShownS);
  settleRecoil(unit, dt);
  reload(unit, dt);
  const clocks = CLOCKS_OF.get(def)!;
  for (let i = 0; i < clocks.length; i++) clocks[i](unit, dt);
}

/** Clocks that only some units have, each with the member of `UnitDef` that such units have. */
const CLOCKS: readonly (readonly [trait: keyof UnitDef, run: (unit: Unit, dt: number) => void])[] = [
  ['prismBeam', charge],
  ['scudMissile', reloadScud],
  ['shadowDrone', (drone, dt) => isShadowDrone(drone) && buzz(drone, dt)],
  ['subDive', dive],
  ['zeusSub', reloadSilos],
  ['missileMaxAmmo', reloadCells],
  ['tactical', reloadTubes],
  [
    'ciws',
    ({ armament }, dt) => {
      for (const gun of [0, 1] as const) armament!.cwFire[gun] = Math.max(0, armament!.cwFire[gun] - dt);
    },
  ],
];

const CLOCKS_OF = new Map(
  Object.values(UDEF).map((def) => [def, CLOCKS.filter(([trait]) => def[trait]).map(([, run]) => run)]),
);

function reloadSilos(boat: Unit, dt: number): void {
  const { siloCount = 0 } = boat.def;
  const silos = boat.submarine!;
  if ((silos.zeusLoaded ?? siloCount) < siloCount) {
    silos.zeusReload = worked(boat, silos.zeusReload, ZEUS_SILO_RELOAD_S, dt);
  }
  silos.zeusLastSiloT += dt;
}

function reloadCells(ship: Unit, dt: number): void {
  const { missileMaxAmmo = 0, missileReloadTime = 0 } = ship.def;
  const cells = ship.armament!;
  if ((cells.bsMissileAmmo ?? missileMaxAmmo) < missileMaxAmmo) {
    cells.bsMissileReload = worked(ship, cells.bsMissileReload, missileReloadTime, dt);
  }
}

function reloadTubes(ship: Unit, dt: number): void {
  const { max, reload } = ship.def.tactical!;
  const tubes = ship.armament!;
  if (tubes.dtAmmo < max) tubes.dtReload = worked(ship, tubes.dtReload, reload, dt);
}

function charge(tank: Unit, dt: number): void {
  if (tank.prismCharging) tank.prismCharge = Math.min(1, tank.prismCharge + dt / tank.def.chargeTime!);
  else fadePrism(tank, dt);
}

/** If more time is left than one reload takes, the launch isn't shown yet: the missile is still on the launcher. */
function reloadScud(launcher: Unit, dt: number): void {
  const left = Math.max(0, launcher.scudReloadLeft - dt);
  launcher.scudReloadLeft = left;
  launcher.scudLoaded = left === 0 || left > 1 / getAttackRate(launcher);
}

function dive(boat: Unit, dt: number): void {
  if (!boat.subDivePhase || mpIsOrdered(boat)) return;
  const way = (boat.subDivePhase === 'surfacing' ? dt : -dt) / SWITCH_TIME;
  const gear = boat.submarine!;
  gear.subDiveProgress = Math.max(0, Math.min(1, gear.subDiveProgress + way));
}

// ---------------------------------------------------------------- the dead

/** Only the host takes a body off the field. */
function lieDead(body: Entity, dt: number): void {
  body.deadTimer = Math.min(lingerSeconds(body), body.deadTimer + dt);
  const { corpseVX, corpseVY, crashAlt } = fallen(body).death;
  const isStill = corpseVX === 0 && corpseVY === 0 && crashAlt <= 0;
  if (guestNotes(body).mpRestX !== undefined && isStill) walkToRest(body, dt);
}

/** A body that lies farther than this from its place on the host, in px, is put there at once. */
const SLIDE_APART = 64;
/** Otherwise, it moves there, each second by this many times the distance, but by at least this many px. */
const REST_SHARE = 3;
const REST_SPEED = 6;

/** Moves a body smoothly to the place where it lies on the host: by at most 1 px in each step. */
function walkToRest(body: Entity, dt: number): void {
  const wayX = guestNotes(body).mpRestX! - body.x;
  const wayY = guestNotes(body).mpRestY! - body.y;
  const distance = Math.hypot(wayX, wayY);
  const step = Math.min(1, Math.max(REST_SPEED, REST_SHARE * distance) * dt);
  if (distance > step && distance <= SLIDE_APART) {
    body.x += (wayX / distance) * step;
    body.y += (wayY / distance) * step;
    return;
  }
  body.x = guestNotes(body).mpRestX!;
  body.y = guestNotes(body).mpRestY!;
  guestNotes(body).mpRestX = undefined;
  guestNotes(body).mpRestY = undefined;
}
