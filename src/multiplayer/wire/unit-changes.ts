import { f6RailFire, rapierOpenBay } from '../../match/air/air-to-air';
import { vetMult } from '../../match/combat/attack-rules';
import { RANK_KILLS } from '../../match/combat/death-accounting';
import { getAttackRate } from '../../match/combat/reload';
import { spawnEffect } from '../../match/effects/pool';
import type { Aircraft, Submarine, Unit } from '../../match/world/entity';
import { isAircraft } from '../../match/world/entity';
import type { SentRecord } from '../../match/world/records/guest-records';
import { levelUpTo } from '../checks';
import { stock } from './forms';

/* These functions apply members of a unit's record on a guest, where an assignment isn't enough. */

export function takeRank(unit: Unit, level: number, isNew: boolean): void {
  const rank = levelUpTo(RANK_KILLS.length, level);
  if (rank === unit.vetLevel) return;
  if (rank > unit.vetLevel && !isNew) spawnEffect('vetup', unit.x, unit.y);
  unit.vetLevel = rank;
  unit.attack = Math.round(unit.def.attack * vetMult(unit));
}

/**
 * Some missiles are drawn on the aircraft until they are fired. A guest learns of such a shot only from the number
 * left.
 */
export function takeRounds(unit: Unit, left: number, isNew: boolean, record: SentRecord, leadS: number): void {
  // Rounded down, since each missile is drawn in a place of its own.
  const ammo = Math.floor(left);
  const hasFired = !isNew && ammo < unit.ammo!;
  unit.ammo = ammo;
  if (!hasFired || !isAircraft(unit)) return;
  if (unit.def.a2a) rapierOpenBay(unit, stock.take(record.a2)! < unit.flight.a2aS ? 'S' : 'L');
  else if (unit.def.fighterMissile) leaveRail(unit, leadS);
}

/** Empties the rail after this many seconds, when the shot is shown. */
function leaveRail(jet: Aircraft, seconds: number): void {
  f6RailFire(jet);
  jet.flight.f6Rail!.t0 += seconds;
}

/** When the missile is gone, its reload begins, even if this guest hasn't seen the launch. */
export function takeBoatMissile(boat: Submarine, isLoaded: boolean): void {
  const { subMissileLoaded: wasLoaded } = boat.submarine;
  boat.submarine.subMissileLoaded = isLoaded;
  if (wasLoaded && !isLoaded) boat.attackTimer = 1 / boat.def.surfaceAttackRate!;
}

/**
 * Begins the reload when the host's truck has fired. On a guest, the missile stays on the truck until its launch is
 * shown, in `leadS` seconds.
 */
export function takeTruckMissile(truck: Unit, isLoaded: boolean, isNew: boolean, _: SentRecord, leadS: number): void {
  truck.scudLoaded = isLoaded;
  const lead = isNew ? 0 : leadS;
  if (isLoaded) truck.scudReloadLeft = Math.min(truck.scudReloadLeft, lead);
  else if (truck.scudReloadLeft === 0) {
    truck.scudReloadTotal = 1 / getAttackRate(truck);
    truck.scudReloadLeft = truck.scudReloadTotal + lead;
  }
}

/** If the remaining time on the ground has grown by more than this, the unit has fallen again. */
const NEW_FALL_SECONDS = 0.05;

export function takeKnockdown(unit: Unit, seconds: number): void {
  if (seconds > unit.knockdown + NEW_FALL_SECONDS) unit.knockdownMax = seconds;
  unit.knockdown = seconds;
}
