import { placeStartBase } from '../economy/start-base';
import { landBodyAt, seaBodyAt } from '../movement/path/terrain-bodies';
import { holdFire } from '../movement/submarines';
import { haltUnit } from '../orders/moves';
import { BDEF, type BuildingType } from '../world/buildings';
import { type Entity, getById, isSubmarine } from '../world/entity';
import { hooks } from '../world/hooks';
import type { SeatKey } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../world/personalities';
import { random } from '../world/random';
import { getSlot } from '../world/seats';
import { clock, field } from '../world/state';
import { tileOf } from '../world/tiles';
import { aiChatEvent } from './chat/candidates';
import { aiChatTick } from './chat/speaking';
import { aiCcDefeatRule, aiSideOut } from './defeat';
import { getPassGrid } from './economy/defence-arc';
import { aiDropPlacements } from './economy/placement-queue';
import {
  AI_TAKEOVER_PERSONALITY,
  evolveAdvance,
  resolveActivePersonality,
  rollEvolveSchedule,
} from './economy/research-plans';
import { notesOn } from './notes';
import { runAI } from './schedule';
import { aiCarrierReroll, aiCarrierRollAt } from './strategy/carrier-purchase';
import { adopt, newOpponent, opponents, type Turn } from './turn';

/** A calm side's derricks get their longer reach up to this many seconds after `derrickReach.lateAt`, at random. */
const AI_CALM_LATE_JITTER_S = 300;

// ---------------------------------------------------------------- sitting down

/** Places the start base of a computer seat at a tile, and creates the opponent that plays it. */
export function initAIForSlot(side: SeatKey, bx: number, by: number): Turn {
  const commandCenter = placeStartBase(side, bx, by, by + 2);
  return seatOpponent(side, bx, by, commandCenter.id);
}

/** Lets an opponent play a base that already stands; null when the side has no Command Center. */
export function attachAIToSlot(side: SeatKey, personality?: PersonalityKey): Turn | null {
  const commandCenter = firstOf(side, isCommandCenter);
  return (
    commandCenter && seatOpponent(side, tileOf(commandCenter.x), tileOf(commandCenter.y), commandCenter.id, personality)
  );
}

/** Lets an opponent hold the seat of a player who dropped out; null when nothing is left to play with. */
export function attachTakeoverAI(side: SeatKey): Turn | null {
  if (opponents.aiStates.has(side)) detachTakeoverAI(side);
  const t = attachAIToSlot(side, AI_TAKEOVER_PERSONALITY) ?? attachWithoutBase(side);
  if (!t) return null;
  t.mpTakeover = true;
  // The opponent's phase depends on this timer, and the match may have been running for a long time.
  t.phaseTimer = Math.max(0, clock.gameTime);
  aiTakeoverHaltUnits(side);
  hooks.aiLog?.(side, 'TAKEOVER: a Normal AI holds this seat for its dropped player');
  return t;
}

function attachWithoutBase(side: SeatKey): Turn | null {
  const anchor = firstOf(side, (entity) => entity.isBuilding) ?? firstOf(side, (entity) => !entity.isBuilding);
  return anchor && seatOpponent(side, tileOf(anchor.x), tileOf(anchor.y), null, AI_TAKEOVER_PERSONALITY);
}

/** Creates and registers an opponent. An opponent that the side already has is replaced, without `aiTeardownState`. */
function seatOpponent(
  side: SeatKey,
  baseX: number,
  baseY: number,
  ccId: number | null,
  personality?: PersonalityKey,
): Turn {
  const wanted = personality ?? getSlot(side)?.personality;
  const t = newOpponent(side, baseX, baseY, resolveActivePersonality(wanted));
  startEvolving(t, wanted);
  t.economy.carrierAt = aiCarrierRollAt(t.pDef, random);
  if (t.pDef.derrickReach) t.economy.calmLateJitter = AI_CALM_LATE_JITTER_S * random();
  t.cmdCenter = ccId;
  studyMap();
  releaseFire(side);
  opponents.aiStates.set(side, t);
  return t;
}

/** Ends hold-fire orders that a player or a calm opponent gave to submarines: no other personality would end them. */
function releaseFire(side: SeatKey): void {
  for (const unit of field.entities) if (unit.side === side && isSubmarine(unit)) holdFire(unit, false);
}

/**
 * Finds the connected areas of land and water before the match runs. In the first frame, this would cause a visible
 * pause.
 */
function studyMap(): void {
  getPassGrid();
  landBodyAt(0, 0);
  seaBodyAt(0, 0);
}

/** Lets an opponent play on with another personality. */
export function changePersonality(t: Turn, wanted: PersonalityKey): void {
  adopt(t, resolveActivePersonality(wanted));
  releaseFire(t.side);
  t.evolve = null;
  startEvolving(t, wanted);
}

/** Chooses at random all the times at which an evolving opponent will change its personality in this match. */
function startEvolving(t: Turn, wanted: PersonalityKey | undefined): void {
  const ladder = wanted && Object.hasOwn(AI_PERSONALITIES, wanted) && AI_PERSONALITIES[wanted].evolveLadder;
  if (!ladder) return;
  const delays = rollEvolveSchedule(random);
  t.evolve = { ladder, delays, stage: 0, nextAt: clock.gameTime + delays[0] };
}

// ---------------------------------------------------------------- getting up

/** Hands a held seat back to its player; false when no opponent held it. */
export function detachTakeoverAI(side: SeatKey): boolean {
  if (!opponents.aiStates.has(side)) return false;
  aiTeardownState(side);
  aiTakeoverHaltUnits(side);
  hooks.aiLog?.(side, 'TAKEOVER ENDED: the player is back');
  return true;
}

/**
 * Ends an opponent, if there is one. Buildings that it has paid for but not placed are refunded, and its plans are
 * dropped.
 */
export function aiTeardownState(side: SeatKey): void {
  const t = opponents.aiStates.get(side);
  if (!t) return;
  let refund = 0;
  for (const { type } of t.economy.placeQueue) refund += costOf(type);
  aiDropPlacements(t);
  setOil(side, getOil(side) + refund);
  opponents.aiStates.delete(side);
}

function costOf(type: BuildingType): number {
  return BDEF[type]?.cost ?? 0;
}

/** Stops a side's units, so that its next owner finds them idle where they stand. */
function aiTakeoverHaltUnits(side: SeatKey): void {
  for (const unit of field.entities) {
    if (unit.isBuilding || unit.dead || unit.side !== side) continue;
    if (unit.state === 'docked' || unit.state === 'garrisoned') continue;
    haltUnit(unit, false);
    unit.order.playerOrder = false;
    notesOn(unit).waveId = 0;
    notesOn(unit).waveTargetId = null;
    notesOn(unit).waveAge = 0;
    notesOn(unit).waveCommit = 0;
    notesOn(unit).flankTimer = 0;
    notesOn(unit).flankTargetId = null;
    notesOn(unit).homeGuard = false;
    notesOn(unit).escorting = null;
    notesOn(unit).aiRetreating = false;
  }
}

// ---------------------------------------------------------------- playing

/** Runs one opponent for one frame. */
export function updateAIForSlot(dt: number, side: SeatKey): void {
  const t = opponents.aiStates.get(side);
  if (!t) return;
  tickEvolving(t);
  runAI(t, dt);
  // An opponent that holds a player's seat would speak in the player's name, so it keeps silent.
  if (!t.mpTakeover) aiChatTick(t);
}

/** Gives an evolving opponent its next personality when the time has come. */
function tickEvolving(t: Turn): void {
  const { evolve, side, economy } = t;
  if (!evolve || isOutOfMatch(t)) return;
  const { stage, nextAt } = evolveAdvance(evolve, clock.gameTime);
  evolve.nextAt = nextAt;
  if (stage === evolve.stage) return;
  evolve.stage = stage;
  adopt(t, evolve.ladder[stage]);
  economy.carrierAt = aiCarrierReroll(economy.carrierAt, t.pDef, random);
  hooks.aiLog?.(side, `evolved to ${t.pDef.label}`);
  aiChatEvent(side, 'evolved');
}

function isOutOfMatch({ side, cmdCenter, buildings }: Turn): boolean {
  if (aiSideOut(side)) return true;
  if (cmdCenter !== null && aiCcDefeatRule()) return getById(cmdCenter)?.dead ?? true;
  return !buildings.some((building) => !building.dead);
}

// ---------------------------------------------------------------- helpers

function firstOf(side: SeatKey, fits: (entity: Entity) => boolean): Entity | null {
  return field.entities.find((entity) => !entity.dead && entity.side === side && fits(entity)) ?? null;
}

function isCommandCenter(entity: Entity): boolean {
  return entity.type === 'COMMAND_CENTER';
}
