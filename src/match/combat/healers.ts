import { spawnEffect } from '../effects/pool';
import type { Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { clock, match } from '../world/state';
import type { UnitDef } from '../world/units';
import { isSoft } from './damage';
import { getAttackRate, reloadStart } from './reload';

/** Seconds until a healer without a patient looks again, plus at most this at random. */
const HEAL_MISS_CD = 0.25;
const MISS_JITTER = 0.05;

/** Seconds between two treatments, for healers whose type sets no other time. */
const PLAIN_INTERVAL = 0.5;

/** A healer that is ready treats the most badly hurt unit of its side within its range. */
export function treatWounded(healer: Unit, def: Readonly<UnitDef>): void {
  if (healer.attackTimer > 0 || clock.gameTime < healer.healScanAt) return;
  const patient = findPatient(healer, def);
  if (!patient) {
    // Not `attackTimer`, so that an Engineer's rifle stays ready.
    healer.healScanAt = clock.gameTime + HEAL_MISS_CD + random() * MISS_JITTER;
    return;
  }
  patient.hp = Math.min(patient.maxHp, patient.hp + (def.healRate ?? 0));
  showTreatment(patient, def);
  reloadStart(healer, 'attackTimer', secondsBetween(healer, def));
  healer.lastTreatment = clock.gameTime;
}

function findPatient(healer: Unit, def: Readonly<UnitDef>): Unit | null {
  const reach = (def.healRange ?? 0) * TILE;
  const near = combatQuery(healer.x, healer.y, reach);
  let worst: Unit | null = null;
  let worstShare = 1;
  for (let i = 0; i < near.length; i++) {
    const unit = near[i];
    if (unit.isBuilding || unit.dead || unit.side !== healer.side || unit === healer) continue;
    const share = unit.hp / unit.maxHp;
    if (share >= worstShare || distSq(healer, unit) > reach * reach || !canTreat(def, unit)) continue;
    worst = unit;
    worstShare = share;
  }
  return worst;
}

function canTreat(def: Readonly<UnitDef>, unit: Unit): boolean {
  if (def.infantryOnly) return isSoft(unit);
  return !def.vehicleOnly || (!isSoft(unit) && unit.def.moveType !== 'air');
}

function showTreatment(patient: Unit, def: Readonly<UnitDef>): void {
  const { x, y } = patient;
  if (def.vehicleOnly) {
    spawnEffect('hit', x, y - 8, x, y, 0);
    return;
  }
  spawnEffect('heal', x, y - 10, x, y, 0);
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(x, y, 'HEAL');
}

function secondsBetween(healer: Unit, def: Readonly<UnitDef>): number {
  if (def.healInterval) return def.healInterval;
  const rate = getAttackRate(healer);
  return rate > 0 ? 1 / rate : PLAIN_INTERVAL;
}
