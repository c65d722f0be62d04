import { canAttack, gunsSkipAir } from '../../combat/attack-rules';
import { canGetAt, isGivenUp } from '../../combat/targeting';
import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import { type Building, type Entity, getById, isSubmarine, type Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { combatQueryHostile } from '../../world/grids';
import { TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import type { Attacker } from '../../world/records/effects';
import { clock, field, frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import { VICTORY_OUTLYING } from '../../world/type-sets';
import { aiAirPressAdd } from '../economy/turrets/raids';
import { aiCanTarget, aiStealthSeen } from '../knowledge/sight';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiLandCanEngage, aiSeaCanEngage } from './reach';
import { noteShelling } from './sea-defence';
import { aiCarrierHomed, aiIsFleetEscort, aiIsLandBattery } from './unit-roles';
import { AI_WAVE_COMMIT_MAX } from './wave-orders';

// ---------------------------------------------------------------- falling back

/** The longest time for which a unit counts as retreating, in match seconds. */
const AI_RETREAT_MAX = 30;
/** Below the first share of its health a unit falls back; above the second one it is fit again. */
const RETREAT_BELOW = 0.22;
const FIT_ABOVE = 0.6;
/** A unit within this many tiles of a building of its side doesn't fall back. */
const AT_HOME = 4;
/** How far units scatter around the building to which they fall back, in pixels. */
const RETREAT_SCATTER = 100;
/** This many units that fall back at once count as a lost wave. */
const LOST_WAVE = 3;

/** Pulls badly damaged units back and releases those that have recovered. Runs every 0.5 s. */
export function tacticalRetreat({ bx, by, military, now, units, buildings }: Turn): void {
  let brokenOff = 0;
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    if (notesOn(unit).aiRetreating) {
      if (unit.hp > unit.maxHp * FIT_ABOVE || now - notesOn(unit).aiRetreatSince > AI_RETREAT_MAX) release(unit);
    } else if (unit.state === 'attacking' && unit.hp < unit.maxHp * RETREAT_BELOW) {
      if (fallBack(unit, buildings, bx, by)) brokenOff++;
    }
  }
  if (brokenOff >= LOST_WAVE) military.lastWaveLossTime = now;
}

function release(unit: Unit): void {
  notesOn(unit).aiRetreating = false;
  notesOn(unit).aiRetreatSince = NEVER;
}

function fallBack(unit: Unit, buildings: readonly Building[], bx: number, by: number): boolean {
  const shelter = nearest(unit, buildings);
  const x = shelter?.x ?? bx;
  const y = shelter?.y ?? by;
  if (isWithin(unit, { x, y }, AT_HOME)) return false;
  notesOn(unit).aiRetreating = true;
  notesOn(unit).aiRetreatSince = clock.gameTime;
  issueMove(unit, x + scatter(), y + scatter(), true);
  unit.order.pressesOn = true;
  return true;
}

function scatter(): number {
  return (random() * 2 - 1) * RETREAT_SCATTER;
}

function nearest(unit: Unit, buildings: readonly Building[]): Building | null {
  let best: Building | null = null;
  let bestDSq = Number.POSITIVE_INFINITY;
  for (const building of buildings) {
    const dSq = (building.x - unit.x) ** 2 + (building.y - unit.y) ** 2;
    if (building.dead || dSq >= bestDSq) continue;
    best = building;
    bestDSq = dSq;
  }
  return best;
}

function isWithin(a: { x: number; y: number }, b: { x: number; y: number }, tiles: number): boolean {
  return (a.x - b.x) ** 2 + (a.y - b.y) ** 2 <= (tiles * TILE) ** 2;
}

// ---------------------------------------------------------------- a building is hit

/** What a hit on a building adds to the side's `aggression`. */
const HIT_AGGRESSION = 0.15;
/** When the Command Center is hit, units within this many tiles are called, at most once in this many seconds. */
const AI_CC_RALLY_RADIUS = 30;
const CC_RALLY_S = 3;
/**
 * When a derrick is hit, idle units within this many tiles are called: at most once in this many seconds, and at most
 * this many units.
 */
const DERRICK_RALLY_RADIUS = 20;
const DERRICK_RALLY_S = 15;
const DERRICK_RALLY_UNITS = 3;
/**
 * When any building but the Command Center is hit, idle units within this many tiles are called, at most once in this
 * many seconds.
 */
const RALLY_RADIUS = 15;
const RALLY_S = 2;

/** Answers a hit on a building: rallies defenders and remembers the attacker. May run many times a frame. */
export function onBuildingDamaged(t: Turn, building: Building, attacker: Attacker, amount: number): void {
  const { side, military, now } = t;
  if (areAllies(side, attacker.side)) return;
  if (amount > 0 && !attacker.isBuilding && attacker.def.moveType === 'air') aiAirPressAdd(t, amount);
  if (!VICTORY_OUTLYING.has(building.type)) {
    military.baseHitAt = now;
    military.baseHitBy = attacker.side;
  }
  military.aggression = building.type === 'COMMAND_CENTER' ? 1 : Math.min(1, military.aggression + HIT_AGGRESSION);
  noteShelling(t, attacker);
  // No unit can be sent at a stealth aircraft that the side hasn't detected.
  if (!attacker.dead && !aiStealthSeen(side, attacker)) return;
  if (building.type === 'COMMAND_CENTER') {
    rallyToCommandCenter(t, building, attacker);
    return;
  }
  if (building.type === 'OIL_DERRICK') rallyToDerrick(t, building, attacker);
  if (military.buildingDamageRallyCD > 0) return;
  military.buildingDamageRallyCD = RALLY_S;
  rallyIdle(t, building, attacker, RALLY_RADIUS, Number.POSITIVE_INFINITY);
}

/** Calls the units nearby, whatever they are doing, except loaded transports and a wave on its way. */
function rallyToCommandCenter(t: Turn, commandCenter: Building, attacker: Attacker): void {
  const { side, military, now } = t;
  if (now - military.ccDefenseCD <= CC_RALLY_S) return;
  military.ccDefenseCD = now;
  for (const unit of field.entities) {
    if (unit.side !== side || unit.isBuilding || unit.cargo?.length || isMarching(t, unit)) continue;
    if (!isWithin(unit, commandCenter, AI_CC_RALLY_RADIUS) || !canAnswer(unit, attacker)) continue;
    issueAttack(unit, attacker.id, true);
  }
}

function isMarching({ military }: Turn, unit: Unit): boolean {
  if (unit.state === 'idle' || notesOn(unit).waveId !== military.waveId || notesOn(unit).waveAge >= AI_WAVE_COMMIT_MAX)
    return false;
  return getById(notesOn(unit).waveTargetId)?.dead === false;
}

function rallyToDerrick(t: Turn, derrick: Building, attacker: Attacker): void {
  const rallies = t.military.derrickRallyCooldowns;
  const { now } = t;
  if (now - (rallies.get(derrick.id) ?? NEVER) <= DERRICK_RALLY_S) return;
  for (const [id, at] of rallies) if (now - at > DERRICK_RALLY_S) rallies.delete(id);
  rallies.set(derrick.id, now);
  rallyIdle(t, derrick, attacker, DERRICK_RALLY_RADIUS, DERRICK_RALLY_UNITS);
}

function rallyIdle({ side }: Turn, building: Building, attacker: Attacker, tiles: number, most: number): void {
  if (attacker.dead) return;
  let called = 0;
  for (const unit of field.entities) {
    if (called === most) return;
    if (unit.side !== side || unit.isBuilding || unit.state !== 'idle' || aiIsLandBattery(unit)) continue;
    if (!isWithin(unit, building, tiles) || !canAnswer(unit, attacker)) continue;
    // Warships attack ships together, in `answerShips`. Only the Command Center calls them immediately.
    if (unit.moveType === 'sea' && attacker.moveType === 'sea') continue;
    issueAttack(unit, attacker.id, true);
    called++;
  }
}

/** Whether a unit can be sent at the attacker. Heavy bombers can't: they get their orders elsewhere. */
function canAnswer(unit: Unit, attacker: Attacker): boolean {
  if (unit.dead || attacker.dead || unit.type === 'B2' || unit.type === 'STEALTH_BOMBER') return false;
  if (!canAttack(unit, attacker) || gunsSkipAir(unit, attacker)) return false;
  // A unit that can't get within range across water would only stand on its shore.
  return aiLandCanEngage(unit, attacker) && aiSeaCanEngage(unit, attacker);
}

// ---------------------------------------------------------------- idle units far out

/** Idle units within this many tiles of the base point are left alone. */
const FAR_OUT = 25;

/** Sends idle units that are far from home at targets in their sight. Runs every 2 s. */
export function reengageIdle(t: Turn): void {
  const base = { x: t.bx, y: t.by };
  for (let i = 0; i < t.idle.length; i++) {
    const unit = t.idle[i];
    // An earlier step of this turn may have given the unit an order.
    if (unit.dead || unit.state !== 'idle' || notesOn(unit).aiRetreating || unit.type === 'SPY_DRONE') continue;
    if (isWithin(unit, base, FAR_OUT)) continue;
    if (aiIsFleetEscort(unit) || unit.def.carrier || aiCarrierHomed(unit)) continue;
    const target = targetInSight(unit);
    if (!target) continue;
    issueAttack(unit, target.id, true);
    // Without an ordered target, the unit gives up the chase when the target is out of sight.
    unit.order.orderedTargetId = null;
  }
}

/** The nearest target that the unit can get at; a building counts as if it were nearer. */
function targetInSight(unit: Unit): Entity | null {
  let best: Entity | null = null;
  let bestDSq = Number.POSITIVE_INFINITY;
  const near = combatQueryHostile(unit.x, unit.y, unit.vision, unit.tk);
  for (let i = 0; i < near.length; i++) {
    const entity = near[i];
    const dSq = (entity.x - unit.x) ** 2 + (entity.y - unit.y) ** 2;
    const weighed = entity.isBuilding ? dSq / 2 : dSq;
    if (weighed >= bestDSq || isGivenUp(unit, entity) || !canAttack(unit, entity, dSq)) continue;
    if (!canGetAt(unit, entity)) continue;
    best = entity;
    bestDSq = weighed;
  }
  return best;
}

// ---------------------------------------------------------------- ships

/** Added to a submarine's score, so that it is hunted before nearer ships. */
const SUBMARINE_BONUS = 500;

/** Sends Harpoons at ships. Runs every 3 s. */
export function huntWithHarpoons(t: Turn): void {
  if (!t.idle.some(isHarpoon)) return;
  const ship = worstShip(t);
  if (!ship) return;
  for (const unit of t.idle) if (isHarpoon(unit)) issueAttack(unit, ship.id, true);
}

function isHarpoon(unit: Unit): boolean {
  return unit.type === 'HARPOON' && !unit.dead;
}

function worstShip(t: Turn): Unit | null {
  const { bx, by } = t;
  let worst: Unit | null = null;
  let worstScore = Number.NEGATIVE_INFINITY;
  for (const unit of frame.frameAlive) {
    const { moveType } = unit.def;
    if ((moveType !== 'sea' && moveType !== 'amphibious') || !aiCanTarget(t, unit)) continue;
    const score = (isSubmarine(unit) ? SUBMARINE_BONUS : 0) - ((unit.x - bx) ** 2 + (unit.y - by) ** 2) / 100000;
    if (score <= worstScore) continue;
    worst = unit;
    worstScore = score;
  }
  return worst;
}
