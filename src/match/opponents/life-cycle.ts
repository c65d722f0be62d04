import { firstFreeOil } from '../economy/start-bases';
import { landBodyAt } from '../movement/path/terrain-bodies';
import { haltUnit } from '../orders/moves';
import { BDEF, type BuildingType } from '../world/buildings';
import { type Building, type Entity, getById, makeBuilding, makeUnit } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SeatKey, TILE } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../world/personalities';
import { random } from '../world/random';
import type { AIState } from '../world/records/opponents';
import { getSlot } from '../world/seats';
import { clock, field, frame, ground, opponents } from '../world/state';
import { aiChatEvent } from './chat/candidates';
import { aiChatTick } from './chat/speaking';
import { getPassGrid } from './economy/defence-arc';
import { aiSeaBodySize } from './economy/docks';
import { aiDropPlacements } from './economy/placement-queue';
import {
  AI_TAKEOVER_PERSONALITY,
  evolveAdvance,
  resolveActivePersonality,
  rollEvolveSchedule,
} from './economy/research-plans';
import { newAIState } from './new-state';
import { makeAIHelpers } from './operations';
import { aiCarrierReroll, aiCarrierRollAt } from './strategy/carrier-purchase';
import { aiCcDefeatRule, aiSideOut, runAI } from './tick';

/** A calm side steps out to its late derricks up to this many seconds later than another one. */
const AI_CALM_LATE_JITTER_S = 300;

// ---------------------------------------------------------------- sitting down

/** Gives a computer seat its start base at a tile, and an opponent to run it. */
export function initAIForSlot(side: SeatKey, bx: number, by: number): AIState {
  const commandCenter = placeStartBase(side, bx, by);
  return seatOpponent(side, bx, by, commandCenter.id);
}

/** The base grows inward, so that a start near the map's edge has room. */
function placeStartBase(side: SeatKey, bx: number, by: number): Building {
  const inward = bx < ground.MAP_W / 2 ? 1 : -1;
  const commandCenter = makeBuilding('COMMAND_CENTER', bx, by, side);
  makeBuilding('POWER_PLANT', bx + 4 * inward, by, side);
  const oil = firstFreeOil(bx, by + 2);
  if (oil) makeBuilding('OIL_DERRICK', oil.tx, oil.ty, side);
  for (let i = 0; i < 3; i++) makeUnit('INFANTRY', (bx + inward) * TILE + 22 * i, (by + 4) * TILE, side);
  makeUnit('TANK', (bx - inward) * TILE, (by + 7) * TILE, side);
  return commandCenter;
}

/** Lets an opponent play a base that already stands; null when the side has no Command Center. */
export function attachAIToSlot(side: SeatKey, personality?: PersonalityKey): AIState | null {
  const commandCenter = firstOf(side, isCommandCenter);
  return (
    commandCenter && seatOpponent(side, tileOf(commandCenter.x), tileOf(commandCenter.y), commandCenter.id, personality)
  );
}

/** Lets an opponent hold the seat of a player who dropped out; null when nothing is left to play with. */
export function attachTakeoverAI(side: SeatKey): AIState | null {
  if (opponents.aiStates.has(side)) detachTakeoverAI(side);
  const st = attachAIToSlot(side, AI_TAKEOVER_PERSONALITY) ?? attachWithoutBase(side);
  if (!st) return null;
  st.mpTakeover = true;
  // It joins the match where it stands; opening play would be too late.
  st.phaseTimer = Math.max(0, clock.gameTime);
  aiTakeoverHaltUnits(side);
  hooks.aiLog?.(side, 'TAKEOVER: a Normal AI holds this seat for its dropped player');
  return st;
}

function attachWithoutBase(side: SeatKey): AIState | null {
  const anchor = firstOf(side, (entity) => entity.isBuilding) ?? firstOf(side, (entity) => !entity.isBuilding);
  return anchor && seatOpponent(side, tileOf(anchor.x), tileOf(anchor.y), null, AI_TAKEOVER_PERSONALITY);
}

function seatOpponent(
  side: SeatKey,
  baseX: number,
  baseY: number,
  ccId: number | null,
  personality?: PersonalityKey,
): AIState {
  const st = createAIState(side, baseX, baseY, ccId, personality);
  st.oil = getOil(side);
  return st;
}

/** Makes and registers an opponent. One that the side already has is replaced, not torn down. */
export function createAIState(
  side: SeatKey,
  baseX: number,
  baseY: number,
  ccId: number | null,
  personality?: PersonalityKey,
): AIState {
  const wanted = personality ?? getSlot(side)?.personality;
  const st = newAIState(resolveActivePersonality(wanted));
  const row = AI_PERSONALITIES[st.personality];
  startEvolving(st, wanted);
  st.carrierAt = aiCarrierRollAt(row, random);
  if (row.derrickReach) st.calmLateJitter = AI_CALM_LATE_JITTER_S * random();
  st.cmdCenter = ccId;
  studyMap();
  opponents.aiStates.set(side, { state: st, helpers: makeAIHelpers(side, baseX, baseY, st), baseX, baseY });
  mirror(side, st, baseX, baseY);
  return st;
}

/** Measures land and waters before the match runs: left to its first step, that would make a long frame. */
function studyMap(): void {
  getPassGrid();
  landBodyAt(0, 0);
  aiSeaBodySize(0);
}

/** Rolls the schedule of an evolving opponent, once for its whole match. */
function startEvolving(st: AIState, wanted: PersonalityKey | undefined): void {
  const ladder = wanted && Object.hasOwn(AI_PERSONALITIES, wanted) && AI_PERSONALITIES[wanted].evolveLadder;
  if (!ladder) return;
  const delays = rollEvolveSchedule(random);
  st.evolve = { ladder, delays, stage: 0, nextAt: clock.gameTime + delays[0] };
}

function mirror(side: SeatKey, st: AIState, baseX: number, baseY: number): void {
  if (side === 'enemy') {
    opponents.aiState = st;
    opponents.aiBaseX = baseX;
    opponents.aiBaseY = baseY;
  } else if (side === 'enemy2') {
    opponents.aiBase2X = baseX;
    opponents.aiBase2Y = baseY;
  }
}

// ---------------------------------------------------------------- getting up

/** Hands a held seat back to its player; false when nobody held it. */
export function detachTakeoverAI(side: SeatKey): boolean {
  if (!opponents.aiStates.has(side)) return false;
  aiTeardownState(side);
  opponents.aiStates.delete(side);
  aiTakeoverHaltUnits(side);
  hooks.aiLog?.(side, 'TAKEOVER ENDED: the player is back');
  return true;
}

/** Refunds what an opponent has paid for and not placed, and drops its plans. The caller deletes the entry. */
export function aiTeardownState(side: SeatKey): void {
  const st = opponents.aiStates.get(side)?.state;
  if (!st) return;
  let refund = 0;
  for (const { type } of st.placeQueue) refund += costOf(type);
  aiDropPlacements(st);
  if (refund > 0) setOil(side, getOil(side) + refund);
  st.pendingAttackOrders.length = 0;
}

function costOf(type: BuildingType): number {
  return BDEF[type]?.cost ?? 0;
}

/** Stops a side's units, so that its next owner finds them idle where they stand. */
export function aiTakeoverHaltUnits(side: SeatKey): void {
  for (const unit of field.entities) {
    if (unit.isBuilding || unit.dead || unit.side !== side) continue;
    if (unit.state === 'docked' || unit.state === 'garrisoned') continue;
    haltUnit(unit, false);
    unit.playerOrder = false;
    unit.waveId = 0;
    unit.waveTargetId = null;
    unit.waveAge = 0;
    unit.waveCommit = 0;
    unit.flankTimer = 0;
    unit.flankTargetId = null;
    unit.homeGuard = false;
    unit.escorting = null;
    unit.aiRetreating = false;
  }
}

// ---------------------------------------------------------------- playing

/** One frame of one opponent. */
export function updateAIForSlot(dt: number, side: SeatKey): void {
  const entry = opponents.aiStates.get(side);
  if (!entry) return;
  const st = entry.state;
  tickEvolving(st, clock.gameTime, side);
  runAI(dt, side, entry);
  // Whoever holds a player's seat plays under the player's name and keeps silent.
  if (!st.mpTakeover) aiChatTick(st, side, dt);
}

/** Lets an evolving opponent climb to the personality whose time has come. */
export function tickEvolving(st: AIState, t: number, side: SeatKey): void {
  const ev = st.evolve;
  if (!ev || isOutOfMatch(st, side)) return;
  const { stage, nextAt } = evolveAdvance(ev, t);
  ev.nextAt = nextAt;
  if (stage === ev.stage) return;
  ev.stage = stage;
  st.personality = ev.ladder[stage];
  const row = AI_PERSONALITIES[st.personality];
  st.baseAggression = row.baseAggression;
  st.aggression = row.baseAggression;
  st.carrierAt = aiCarrierReroll(st.carrierAt, row, random);
  hooks.aiLog?.(side, `evolved to ${row.label}`);
  aiChatEvent(side, 'evolved');
}

function isOutOfMatch(st: AIState, side: SeatKey): boolean {
  if (aiSideOut(side)) return true;
  if (st.cmdCenter !== null && aiCcDefeatRule()) return getById(st.cmdCenter)?.dead ?? true;
  return !(frame.frameSideBuildings[side] ?? []).some((building) => !building.dead);
}

// ---------------------------------------------------------------- helpers

function firstOf(side: SeatKey, fits: (entity: Entity) => boolean): Entity | null {
  return field.entities.find((entity) => !entity.dead && entity.side === side && fits(entity)) ?? null;
}

function isCommandCenter(entity: Entity): boolean {
  return entity.type === 'COMMAND_CENTER';
}

function tileOf(px: number): number {
  return Math.floor(px / TILE);
}
