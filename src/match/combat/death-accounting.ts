import { CARGO_DEATH_COST, spawnDeathEffects } from '../destruction/funnel';
import { effectBudget } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { forgetOrder } from '../orders/moves';
import { BDEF } from '../world/buildings';
import { type Entity, getLivingUnit, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import type { SideKey } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import { random } from '../world/random';
import type { Attacker, DeathContext } from '../world/records/effects';
import { field, sides } from '../world/state';
import { isFriendlyFire, statsOf } from '../world/statistics';
import { isPlayerSide } from '../world/teams';
import { walkableDropNear } from '../world/tiles';
import { INFO } from '../world/tones';
import { watchers } from '../world/watchers';
import { vetMult } from './attack-rules';

/** Kills that earn each rank. */
export const RANK_KILLS: readonly number[] = [3, 5, 8];

/** Share of its table hit points that a promotion heals. */
const PROMOTION_HEAL = 0.15;

/** Share of a lost unit's price that each level of Field Salvage gives back. */
const SALVAGE_SHARE = 0.1;

/**
 * Survivors of a downed transport: their share of the passengers, their share of full hit points, how far from the
 * wreck a free spot may be, in tiles, and how far off that spot they may stand on each axis, px.
 */
const SURVIVOR_SHARE = 0.25;
const SURVIVOR_HP = 0.35;
const SURVIVOR_SEARCH_TILES = 3;
const SURVIVOR_SCATTER_PX = 9;

/**
 * Counts a death once, whatever the cause: the loss and, unless it was friendly fire, the kill and the killer's rank.
 * With `selfKill`, the owner ordered the death. It then brings no salvage, or players could turn soldiers back into
 * oil.
 */
export function countDeath(victim: Entity, attacker?: Attacker | null, selfKill = false): void {
  if (!victim.isBuilding && (victim.def.critter || victim.def.shadowDrone)) return;
  const value = victim.isBuilding ? BDEF[victim.type].cost : victim.def.cost;
  if (!selfKill) fieldSalvageRefund(victim);
  bookLoss(victim, value);
  watchers.entityDied?.(victim, attacker ?? null, value);
  if (!attacker || isFriendlyFire(attacker.side, victim.side)) return;

  bookKill(attacker.side, victim, value);
  if (!attacker.dead && !attacker.isBuilding) earnRank(attacker);
}

function fieldSalvageRefund(victim: Entity): void {
  if (victim.isBuilding || victim.side === 'neutral') return;
  const level = sides.techResearch[victim.side]?.fieldSalvage ?? 0;
  const refund = Math.round(victim.def.cost * level * SALVAGE_SHARE);
  if (refund > 0) setOil(victim.side, getOil(victim.side) + refund);
}

function bookLoss(victim: Entity, value: number): void {
  const stats = statsOf(victim.side);
  if (!stats) return;
  if (victim.isBuilding) stats.buildingsLost++;
  else stats.unitsLost++;
  stats.valueLost += value;
}

function bookKill(side: SideKey, victim: Entity, value: number): void {
  const stats = statsOf(side);
  if (!stats) return;
  stats.valueKilled += value;
  if (victim.isBuilding) {
    stats.buildingsDestroyed++;
    return;
  }
  stats.unitsKilled++;
  if (victim.moveType === 'air') stats.killedAircraft++;
  else if (victim.moveType === 'sea') stats.killedShips++;
}

function earnRank(unit: Unit): void {
  unit.kills++;
  let rank = 0;
  while (rank < RANK_KILLS.length && unit.kills >= RANK_KILLS[rank]) rank++;
  if (rank <= unit.vetLevel) return;
  takeRank(unit, rank);
  unit.hp = Math.min(unit.maxHp, unit.hp + Math.round(unit.def.hp * PROMOTION_HEAL));
  spawnEffect('vetup', unit.x, unit.y);
}

/** Sets a unit's rank. Its `maxHp` and `attack` are worked out from the table's values, not from its present ones. */
export function takeRank(unit: Unit, rank: number): void {
  const { hp, attack } = unit.def;
  unit.vetLevel = rank;
  unit.maxHp = Math.round(hp * vetMult(unit));
  unit.attack = Math.round(attack * vetMult(unit));
}

// ---------------------------------------------------------------- deaths aboard

/**
 * Kills all units aboard a destroyed unit or building, by the same cause and for the same attacker. The budget for
 * effects is worked out for all of these deaths at once, or the first few would use it up.
 */
export function spendCarriedDeaths(
  ids: readonly number[] | null | undefined,
  dctx?: DeathContext | null,
  attacker?: Attacker | null,
): void {
  if (!ids) return;
  let aboard = 0;
  for (const id of ids) if (getLivingUnit(id)) aboard++;
  if (!aboard) return;
  const budget = effectBudget(field.effects.length + aboard * CARGO_DEATH_COST);
  for (const id of ids) {
    const unit = getLivingUnit(id);
    if (!unit) continue;
    unit.hp = 0;
    unit.dead = true;
    countDeath(unit, attacker);
    spawnDeathEffects(unit, dctx, budget);
    leaveCarrier(unit);
  }
}

/** Shows the body of a passenger: garrisoned units aren't drawn. Called after the death's effects. */
export function leaveCarrier(u: Unit): void {
  if (u.state === 'garrisoned') u.state = 'idle';
}

/** About a quarter of a downed transport's passengers crawl out of the wreck, if there is ground to stand on. */
export function crashSurvivors(transport: Unit): number {
  const cargo = transport.cargo;
  if (!cargo) return 0;
  const passengers = cargo.map(getLivingUnit).filter((unit) => unit !== null);
  const share = passengers.length * SURVIVOR_SHARE;
  const wanted = Math.floor(share) + (random() < share % 1 ? 1 : 0);
  let survivors = 0;
  for (const unit of passengers) {
    if (survivors >= wanted) break;
    if (!crawlOut(unit, transport)) continue;
    cargo.splice(cargo.indexOf(unit.id), 1);
    survivors++;
  }
  if (survivors > 0) tellOfSurvivors(transport, survivors);
  return survivors;
}

function crawlOut(unit: Unit, wreck: Unit): boolean {
  const spot = walkableDropNear(wreck.x, wreck.y, unit.moveType, SURVIVOR_SEARCH_TILES);
  if (!spot) return false;
  unit.x = spot.x + (random() * 2 - 1) * SURVIVOR_SCATTER_PX;
  unit.y = spot.y + (random() * 2 - 1) * SURVIVOR_SCATTER_PX;
  unit.hp = Math.max(1, Math.round(unit.maxHp * SURVIVOR_HP));
  unit.state = 'idle';
  unit.path = [];
  unit.pathIdx = 0;
  unit.targetId = null;
  forgetOrder(unit);
  return true;
}

/** Tells the player how many passengers have got out of a transport that was shot down. */
export function tellOfSurvivors(transport: Unit, survivors: number): void {
  spawnEffect('smoke', transport.x, transport.y);
  if (!isPlayerSide(transport.side)) return;
  hooks.showNotification?.(`${survivors} survivor${survivors > 1 ? 's' : ''} from the wreck`, INFO);
}
