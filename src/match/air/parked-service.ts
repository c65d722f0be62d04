import type { Aircraft, Entity } from '../world/entity';
import { getOil, payOil } from '../world/oil';
import type { UnitDef } from '../world/units';
import { rapierRestockRound } from './air-to-air';
import { type AirBaseDef, airBaseDef, airFuelFull, carrierWing, isServiceable } from './bases';

/** Default seconds to fill an empty tank. */
const REFUEL_SECONDS = 20;
/** Seconds for which the repair cross is drawn after a repair step. */
const CROSS_SECONDS = 1;

/** Rearms, refuels and repairs whatever is parked on the base, all at the same time. */
export function carrierService(c: Entity, dt: number): void {
  const base = airBaseDef(c);
  if (!base || !isServiceable(c)) return;
  const wing = carrierWing(c);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (a.dead || a.state !== 'docked' || a.flight.deckPhase !== 'parked') continue;
    const { def } = a;
    rearm(a, def, base, dt);
    refuel(a, def, base, dt);
    repair(a, base, dt);
  }
}

function rearm(a: Aircraft, def: UnitDef, base: AirBaseDef, dt: number): void {
  const full = def.maxAmmo ?? 0;
  if ((a.ammo ?? 0) < full) {
    const secondsPerRound = 1 / base.rearmPerSec;
    a.ammoReloadTimer += dt;
    while (a.ammoReloadTimer >= secondsPerRound && (a.ammo ?? 0) < full) {
      a.ammoReloadTimer -= secondsPerRound;
      a.ammo = (a.ammo ?? 0) + 1;
      if (def.a2a) rapierRestockRound(a, def);
    }
    if ((a.ammo ?? 0) < full) return;
  }
  a.ammoReloadTimer = 0;
  a.flaresUsed = 0;
  a.chaffUsed = 0;
}

function refuel(a: Aircraft, def: UnitDef, base: AirBaseDef, dt: number): void {
  if (!def.fuel || airFuelFull(a)) return;
  const seconds = base.refuelSec && base.refuelSec > 0 ? base.refuelSec : REFUEL_SECONDS;
  a.flight.fuel = Math.min(def.fuel, Math.max(0, a.flight.fuel ?? 0) + (def.fuel / seconds) * dt);
}

function repair(a: Aircraft, base: AirBaseDef, dt: number): void {
  if (a.hp >= a.maxHp) {
    a.flight.carrierRepairT = 0;
    return;
  }
  a.flight.carrierRepairT += dt;
  while (a.flight.carrierRepairT >= base.repairEvery && a.hp < a.maxHp) {
    if (!buyRepair(a, base.repairOil, base.repairHp)) {
      a.flight.carrierRepairT = 0;
      return;
    }
    a.flight.carrierRepairT -= base.repairEvery;
  }
}

/** One step of repair; false when the side can't pay for it. */
export function buyRepair(a: Aircraft, oil: number, hp: number): boolean {
  if (getOil(a.side) < oil) return false;
  payOil(a.side, oil);
  a.hp = Math.min(a.maxHp, a.hp + hp);
  a.flight.airfieldHealing = CROSS_SECONDS;
  return true;
}
