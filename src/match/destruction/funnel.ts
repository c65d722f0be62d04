import { effectBudget } from '../effects/bursts';
import { deathOffscreen } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { addRemains, REMAINS_LIFE } from '../effects/remains';
import type { BuildingType } from '../world/buildings';
import type { Entity, Fallen, Unit } from '../world/entity';
import { fallen } from '../world/entity';
import type { DeathContext } from '../world/records/effects';
import { field } from '../world/state';
import { FOOT_SOLDIERS, VEH_WRECK_TYPES } from '../world/type-sets';
import type { UnitType } from '../world/units';
import { aircraftDeathResult, applyCrashTrajectory } from './aircraft';
import { makeDeathContext } from './cause';
import { commonDeath } from './common-death';
import { megaTankDeath } from './fragments';
import { critterDeath, infantryDeath } from './infantry-deaths';
import { spawnShipDeathParts } from './ship-parts';
import { applySinkPhase, navalAfloat, navalDeathResult } from './ships';
import { meltDown, robotDogDeath, shadowDroneDeath, spiderDeath, walkerDeath } from './special-endings';
import { vehicleDeathResult } from './vehicles';

/** Factor for the size of the burn mark, for vehicles that are clearly smaller or bigger than a Tank. */
const VEH_SCORCH_SCALE: { readonly [type in UnitType | BuildingType]?: number } = {
  SCOUT: 0.7,
  HEAVY_TANK: 1.25,
  MEGA_TANK: 1.75,
  SPIDER_ARTILLERY: 2,
};

/**
 * About how many effects the death of one carried unit spawns at full budget. When a transport is destroyed, this gives
 * the budget for all the units in it.
 */
export const CARGO_DEATH_COST = 70;

/** An aircraft that dies in its parking place has nowhere to fall: it comes apart into at least this many pieces. */
const PARKED_PARTS = 3;

/**
 * Shows a death: the pieces that fly and the remains that stay. Called before or after the entity is marked dead. First
 * the outcome is decided and stored in `death`, even out of view. Then one of the endings shows it. Several deaths at
 * once share one `burstBudget`.
 */
export function spawnDeathEffects(dead: Entity, dctx?: DeathContext | null, burstBudget?: number): void {
  const e = fallen(dead);
  const cause = dctx ?? e.deathCtx ?? makeDeathContext(e.deathKind);
  const offscreen = deathOffscreen(e.x, e.y);
  const budget = burstBudget ?? effectBudget(field.effects.length);
  if (e.isBuilding) {
    if (e.def.meltsDown) meltDown(e);
    else commonDeath(e, offscreen, budget);
    return;
  }
  decideOutcome(e, cause);
  if (VEH_WRECK_TYPES.has(e.type)) burnGround(e);
  const end = SPECIAL_DEATHS[e.type] ?? deathOfKind(e);
  end(e, cause, offscreen, budget);
}

// ---------------------------------------------------------------- how it came apart

/** `wreck`, `bringDown` and `sink` overwrite what an earlier death of the unit has left. */
function decideOutcome(unit: Fallen, cause: DeathContext): void {
  unit.death.drowned = false;
  if (VEH_WRECK_TYPES.has(unit.type)) wreck(unit, cause);
  else if (unit.def.moveType === 'air') bringDown(unit, cause);
  else if (navalAfloat(unit)) sink(unit, cause);
}

function wreck(unit: Fallen, cause: DeathContext): void {
  const death = vehicleDeathResult(unit, cause);
  unit.death.vehDeath = death;
  unit.death.wreckState = death.catastrophic ? 'gutted' : 'wrecked';
  unit.death.wreckTurret = death.turret;
  unit.death.wreckTracks = death.tracks;
  unit.death.wreckTrackMask = death.trackMask;
  unit.death.wreckPanels = death.panels;
  unit.death.wreckSpin = death.hullSpin;
  unit.death.burning = death.burning;
  const shove = Math.max(0, death.shove);
  unit.death.corpseVX = death.ix * shove;
  unit.death.corpseVY = death.iy * shove;
  addRemains({ kind: 'wreck', e: unit, age: 0, life: REMAINS_LIFE });
}

function bringDown(unit: Fallen, cause: DeathContext): void {
  const death = aircraftDeathResult(unit, cause);
  if (unit.state === 'docked') {
    death.mode = 'breakup';
    death.fallTime = 0;
    death.driftVX = 0;
    death.driftVY = 0;
    death.spinRate = 0;
    death.bankAngle = 0;
    death.parts = Math.max(PARKED_PARTS, death.parts);
  }
  unit.death.airDeath = death;
  const { mode, fallTime, driftVX, driftVY, spinRate, bankAngle } = death;
  applyCrashTrajectory(unit, mode, fallTime, driftVX, driftVY, spinRate, bankAngle);
  unit.death.burning = death.burning;
  lieStill(unit);
}

function sink(unit: Fallen, cause: DeathContext): void {
  const death = navalDeathResult(unit, cause);
  unit.death.navalDeath = death;
  applySinkPhase(unit, death);
  unit.death.navalTurretsLost = death.turretsLost;
  unit.death.burning = death.burning;
  lieStill(unit);
}

/** Stops a body from sliding. Falling aircraft and sinking ships are moved by other fields. */
function lieStill(unit: Fallen): void {
  unit.death.corpseVX = 0;
  unit.death.corpseVY = 0;
}

/** The burn mark is made out of view as well: the player may look there later. */
function burnGround(unit: Unit): void {
  const mark = spawnEffect('scorch', unit.x, unit.y);
  if (mark?.scorchR) mark.scorchR *= VEH_SCORCH_SCALE[unit.type] ?? 1;
}

// ---------------------------------------------------------------- how it looks

type Ending = (unit: Fallen, cause: DeathContext, offscreen: boolean, budget: number) => void;

const SPECIAL_DEATHS: { readonly [type in UnitType]?: Ending } = {
  SHADOW_DRONE: (unit, _cause, offscreen, budget) => shadowDroneDeath(unit, offscreen, budget),
  SPIDER_ARTILLERY: (unit, _cause, offscreen) => spiderDeath(unit, offscreen),
  ROBOT_DOG: (unit) => robotDogDeath(unit),
  MEGA_TANK: (unit, _cause, offscreen, budget) => megaTankDeath(unit, offscreen, budget),
};

function deathOfKind(unit: Fallen): Ending {
  const { def } = unit;
  if (def.mechanicalInfantry) return walkerDeath;
  if (def.critter) return critterDeath;
  if (FOOT_SOLDIERS.has(unit.type)) return infantryDeath;
  return unit.death.navalDeath ? shipDeath : unitDeath;
}

function shipDeath(ship: Fallen, _cause: DeathContext, offscreen: boolean, budget: number): void {
  spawnShipDeathParts(ship, ship.death.navalDeath, offscreen, budget);
}

function unitDeath(unit: Fallen, _cause: DeathContext, offscreen: boolean, budget: number): void {
  commonDeath(unit, offscreen, budget);
}
