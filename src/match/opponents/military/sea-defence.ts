import { canAttack } from '../../combat/attack-rules';
import { isGivenUp } from '../../combat/targeting';
import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import { getLivingUnit, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Attacker } from '../../world/records/effects';
import { frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import { UDEF } from '../../world/units';
import { aiCanTarget } from '../knowledge/sight';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiLandCanEngage, aiSeaCanEngage, type EngageMemo } from './reach';
import { aiWaveEligible } from './wave-orders';

/*
 * Enemy ships shell a base from water where most of its army can't follow, and a single defender would be lost. So the
 * side waits until the units that can reach the ships, at sea or from the shore, are strong enough together. Then it
 * sends them all at the same time.
 */

/**
 * The raider is the ship that shells the base. Ships this near to it count as its squadron, and land units this near to
 * it are called; in pixels.
 */
const SQUADRON = 14 * TILE;
const CALLED_FROM = 35 * TILE;

/** A ship is attacked for this many seconds after its last hit on a building. */
const FRESH_S = 12;

/**
 * Remembers the ship that hit a building, since its guns reach farther than most buildings see. While units attack that
 * ship, no other ship replaces it. Otherwise the fleet would turn round at every shot and reach neither.
 */
export function noteShelling({ military, now, units }: Turn, attacker: Attacker): void {
  if (attacker.isBuilding || attacker.def.moveType !== 'sea') return;
  const { shelledBy, shelledAt } = military;
  const isNew = attacker.id !== shelledBy && now - shelledAt < FRESH_S;
  if (isNew && units.some(({ targetId }) => targetId === shelledBy)) return;
  military.shelledBy = attacker.id;
  military.shelledAt = now;
}

/** Sends warships, and land units within reach, at a ship that shells the side's buildings. Runs every 3 s. */
export function answerShips(t: Turn): void {
  const { military } = t;
  const raider = t.now - military.shelledAt < FRESH_S ? getLivingUnit(military.shelledBy) : null;
  if (!raider) return;
  const memo: EngageMemo = new Map();
  const force = t.units.filter((unit) => canAnswer(unit, raider, memo));
  if (force.length === 0 || strengthOf(force) < strengthOf(squadronOf(t, raider))) return;
  for (const unit of force) {
    // A surfaced submarine can't hit a ship, but it dives when it comes near one.
    if (isSurfacedBoat(unit)) issueMove(unit, raider.x, raider.y, true);
    else if (unit.targetId !== raider.id) issueAttack(unit, raider.id, true);
  }
}

/** The raider and the ships beside it that the side sees. */
function squadronOf(t: Turn, raider: Unit): Unit[] {
  return frame.frameAlive.filter((unit) => {
    if (unit === raider) return true;
    if (unit.moveType !== 'sea' || Math.hypot(unit.x - raider.x, unit.y - raider.y) >= SQUADRON) return false;
    return !areAllies(t.side, unit.side) && aiCanTarget(t, unit);
  });
}

function canAnswer(unit: Unit, raider: Unit, memo: EngageMemo): boolean {
  if (unit.moveType !== 'sea' && (unit.moveType !== 'land' || unit.state !== 'idle')) return false;
  if (!aiWaveEligible(unit) || notesOn(unit).escorting !== null || isGivenUp(unit, raider)) return false;
  if (!canAttack(unit, raider) && !isSurfacedBoat(unit)) return false;
  if (unit.moveType === 'sea') return aiSeaCanEngage(unit, raider, memo);
  const isNear = Math.hypot(unit.x - raider.x, unit.y - raider.y) < CALLED_FROM;
  return isNear && aiLandCanEngage(unit, raider, memo);
}

/** Whether a unit is a surfaced submarine whose torpedoes will reach ships once it dives. */
function isSurfacedBoat({ def, subSurfaced }: Unit): boolean {
  return subSurfaced && !def.zeusSub;
}

/** Fire power times health: the longer a force lives, the more it fires. */
function strengthOf(units: readonly Unit[]): number {
  let fire = 0;
  let health = 0;
  for (const { type, hp } of units) {
    fire += UDEF[type].attack * UDEF[type].attackRate;
    health += hp;
  }
  return fire * health;
}
