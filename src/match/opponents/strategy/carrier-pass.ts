import { airFuelFull } from '../../air/bases';
import { distSq } from '../../combat/attack-rules';
import type { Building, Entity, Unit } from '../../world/entity';
import { type SideKey, T_WATER } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { AIState } from '../../world/records/opponents';
import { getTile } from '../../world/tiles';
import { UDEF } from '../../world/units';
import { aiEscortStation } from '../military/escorts';
import { isWithin } from '../places';

/*
 * A carrier stays behind the fleet, or at a dock while it is badly hit. Its wing first keeps off what comes near; when
 * nothing does, it strikes ships, what flies over the own ones, and buildings on the coast or far inland.
 */

/** What a pass over the carriers knows, and what it can do. */
interface CarrierPassContext {
  st: AIState;
  now: number;
  /** The size of a tile, in pixels. */
  tile: number;
  islandMaps: boolean;
  baseX: number;
  baseY: number;
  carriers: readonly Unit[];
  /** The ships with which the carriers sail. */
  fleet: readonly Unit[];
  docks: readonly Building[];
  aiShips: readonly Unit[];
  /** All that the side may aim at. */
  enemies: readonly Entity[];
  /** Whether a fighter can attack it. */
  canHit: (enemy: Entity) => boolean;
  isCoastal: (building: Building) => boolean;
  /** Null while the side keeps its wings at home. */
  far: CarrierLongArm | null;
  /** How far a building is from the nearest known anti-air, in pixels. */
  aaDist: (building: Building) => number;
  wing: (carrier: Unit) => readonly Unit[];
  issueMove: (unit: Unit, x: number, y: number, viaQueue: boolean) => void;
  issueAttack: (unit: Unit, targetId: number, viaQueue: boolean) => void;
  recall: (aircraft: Unit, carrier: Unit) => void;
  log: (message: string) => void;
}

/** What the wings may strike far from their carrier. */
export interface CarrierLongArm {
  /** The rival on which the side concentrates. */
  focusSide: SideKey | null;
  /** The target of the wave that is under way. */
  wave: Entity | null;
  score: (building: Building) => number;
}

/** Seconds between two strikes of one carrier, and the fighters it needs for one. */
const AI_CARRIER_STRIKE_EVERY = 20;
const AI_CARRIER_STRIKE_MIN = 4;
/** The shares of its health at which a carrier falls back, and follows the fleet again. */
const AI_CARRIER_FALLBACK = 0.4;
const AI_CARRIER_RESUME = 0.6;
/** How far from its station a carrier may drift, in tiles. */
const AI_CARRIER_HOLD = 15;

/** Commands each carrier and its wing. */
export function aiCarrierPass(ctx: CarrierPassContext): void {
  for (const carrier of ctx.carriers) {
    if (carrier.dead) continue;
    keepStation(ctx, carrier, isFallingBack(ctx, carrier));
    const wing = ctx.wing(carrier);
    for (const aircraft of wing) if (isIdleAloft(aircraft)) ctx.recall(aircraft, carrier);
    const ready = wing.filter(aiCarrierReady);
    const threat = aiCarrierThreat(carrier, ctx.enemies, ctx.canHit, ctx.tile);
    if (threat) defend(ctx, ready, threat);
    else strike(ctx, carrier, ready);
  }
}

// ---------------------------------------------------------------- the ship

function isFallingBack({ st, log }: CarrierPassContext, { id, hp, maxHp }: Unit): boolean {
  const health = hp / (maxHp || 1);
  const was = st.carrierFallback.get(id) ?? false;
  const is = was ? health <= AI_CARRIER_RESUME : health < AI_CARRIER_FALLBACK;
  st.carrierFallback.set(id, is);
  if (is && !was) log(`CARRIER FALLBACK #${id} at ${Math.round(health * 100)}%`);
  return is;
}

function keepStation(ctx: CarrierPassContext, carrier: Unit, fallback: boolean): void {
  const { fleet, docks, baseX, baseY, islandMaps, tile } = ctx;
  const station = aiCarrierStation(fleet, docks, baseX, baseY, islandMaps, fallback);
  const hold = AI_CARRIER_HOLD * tile;
  if (!station || isWithin(carrier, station, hold)) return;
  const { state, pathGoalX: tx, pathGoalY: ty } = carrier;
  const isUnderWay =
    state === 'moving' &&
    tx !== null &&
    ty !== null &&
    isWithin({ x: (tx + 0.5) * tile, y: (ty + 0.5) * tile }, station, hold);
  if (!isUnderWay) ctx.issueMove(carrier, station.x, station.y, true);
}

/** Where a carrier belongs: behind the fleet between islands, else at the dock nearest home. */
export function aiCarrierStation(
  fleet: readonly Unit[],
  docks: readonly Building[],
  homeX: number,
  homeY: number,
  islandMaps: boolean,
  fallback: boolean,
): Point | null {
  return aiEscortStation(islandMaps && !fallback ? fleet : [], docks, homeX, homeY);
}

// ---------------------------------------------------------------- the wing

/** The share of its health below which an aircraft stays aboard. */
const AI_CARRIER_SORTIE_HP = 0.6;

function isIdleAloft({ dead, state, targetId, carrierReturn }: Unit): boolean {
  return !dead && state === 'idle' && targetId === null && !carrierReturn;
}

/** Whether an aircraft is parked and fit to fly. */
export function aiCarrierReady(a: Unit): boolean {
  if (a.dead || a.state !== 'docked' || a.deckPhase !== 'parked' || (a.deckSlot ?? -1) < 0) return false;
  return (a.ammo ?? 0) > 0 && a.hp >= AI_CARRIER_SORTIE_HP * a.maxHp && airFuelFull(a);
}

/** An aircraft or ship so near to the carrier draws its whole wing, in tiles. */
const AI_CARRIER_DEFEND = 15;

/** The nearest aircraft or ship that threatens the carrier. */
export function aiCarrierThreat(
  c: Unit,
  enemies: readonly Entity[],
  canHit: (enemy: Entity) => boolean,
  tile: number,
): Unit | null {
  let nearest: Unit | null = null;
  let leastSq = (AI_CARRIER_DEFEND * tile) ** 2;
  for (const enemy of enemies) {
    if (enemy.dead || enemy.isBuilding || enemy.state === 'docked') continue;
    const dSq = distSq(c, enemy);
    if (dSq > leastSq || (nearest && dSq === leastSq) || !isAirOrSea(enemy) || !canHit(enemy)) continue;
    nearest = enemy;
    leastSq = dSq;
  }
  return nearest;
}

function isAirOrSea({ type }: Unit): boolean {
  const { moveType } = UDEF[type];
  return moveType === 'air' || moveType === 'sea';
}

function defend({ issueAttack, log }: CarrierPassContext, ready: readonly Unit[], threat: Unit): void {
  if (ready.length === 0) return;
  for (const aircraft of ready) issueAttack(aircraft, threat.id, true);
  log(`CARRIER DEFEND ${ready.length} -> ${threat.type} #${threat.id}`);
}

// ---------------------------------------------------------------- strikes

function strike(ctx: CarrierPassContext, carrier: Unit, ready: readonly Unit[]): void {
  const { st, now, tile, far, issueAttack, log } = ctx;
  if (ready.length < AI_CARRIER_STRIKE_MIN || now < (st.carrierStrikeAt.get(carrier.id) ?? 0)) return;
  const { enemies, aiShips, canHit, isCoastal, aaDist } = ctx;
  const target = aiCarrierStrikeTarget(carrier, enemies, aiShips, canHit, isCoastal, aaDist, tile, far);
  if (!target) return;
  st.carrierStrikeAt.set(carrier.id, now + AI_CARRIER_STRIKE_EVERY);
  for (const aircraft of ready) issueAttack(aircraft, target.id, true);
  const tiles = Math.sqrt(distSq(carrier, target)) / tile;
  const longRange = tiles > AI_CARRIER_STRIKE_RANGE ? ` (long range, ${Math.round(tiles)}t)` : '';
  const note = target === far?.wave ? ' (with the wave)' : longRange;
  log(`CARRIER STRIKE ${ready.length} -> ${target.type} #${target.id}${note}`);
}

/** The near strike radius, and how near to an own ship an enemy aircraft must come to be struck; in tiles. */
const AI_CARRIER_STRIKE_RANGE = 40;
const AI_CARRIER_AIR_COVER = 20;
/** A fighter flies out and back on one tank, and keeps some of it for the fight. */
const FUEL_OUT = 0.35;

/** What a wing strikes: a ship, what flies over the own ones, the wave's target, the coast, what lies far off. */
export function aiCarrierStrikeTarget(
  c: Unit,
  enemies: readonly Entity[],
  aiShips: readonly Unit[],
  canHit: (enemy: Entity) => boolean,
  isCoastal: (building: Building) => boolean,
  aaDist: (building: Building) => number,
  tile: number,
  far: CarrierLongArm | null,
): Entity | null {
  const { fuel = 150, speed } = UDEF.FIGHTER;
  const nearSq = (AI_CARRIER_STRIKE_RANGE * tile) ** 2;
  const farSq = (fuel * speed * FUEL_OUT) ** 2;
  const ship = noTarget();
  const aircraft = noTarget();
  const coast = noTarget();
  const inland = noTarget();
  for (const enemy of enemies) {
    if (enemy.dead || enemy.state === 'docked' || !canHit(enemy)) continue;
    const dSq = distSq(c, enemy);
    if (enemy.isBuilding) {
      if (far && !enemy.constructing && dSq <= farSq) prefer(inland, enemy, farScore(enemy, far, aaDist, dSq, tile));
      if (dSq <= nearSq && isCoastal(enemy)) prefer(coast, enemy, aaDist(enemy));
    } else if (dSq <= nearSq) {
      const { moveType } = UDEF[enemy.type];
      if (moveType === 'sea') prefer(ship, enemy, -dSq);
      else if (moveType === 'air' && isOverShips(enemy, aiShips, tile)) prefer(aircraft, enemy, -dSq);
    }
  }
  const wave = far?.wave && !far.wave.dead && canHit(far.wave) ? far.wave : null;
  return ship.entity ?? aircraft.entity ?? wave ?? coast.entity ?? inland.entity;
}

interface Target {
  entity: Entity | null;
  worth: number;
}

function noTarget(): Target {
  return { entity: null, worth: Number.NEGATIVE_INFINITY };
}

/** The first one found wins a tie. */
function prefer(target: Target, entity: Entity, worth: number): void {
  if (worth <= target.worth) return;
  target.entity = entity;
  target.worth = worth;
}

function isOverShips(aircraft: Unit, ships: readonly Unit[], tile: number): boolean {
  return ships.some((ship) => !ship.dead && isWithin(aircraft, ship, AI_CARRIER_AIR_COVER * tile));
}

/** What a building of the focused rival is worth more. */
const AI_CARRIER_FOCUS = 6;
/** What safety from anti-air adds at most, and the distance in tiles at which it adds all of that. */
const AI_CARRIER_AA_SAFE = 12;
const AI_CARRIER_AA_FULL = 14;
/** Tiles that take off one point. */
const TILES_PER_POINT = 60;

function farScore(
  building: Building,
  { score, focusSide }: CarrierLongArm,
  aaDist: (building: Building) => number,
  dSq: number,
  tile: number,
): number {
  const focus = building.side === focusSide ? AI_CARRIER_FOCUS : 0;
  const safety = AI_CARRIER_AA_SAFE * Math.min(1, aaDist(building) / (AI_CARRIER_AA_FULL * tile));
  return score(building) + focus + safety - Math.sqrt(dSq) / tile / TILES_PER_POINT;
}

// ---------------------------------------------------------------- places

/** Tiles from its middle within which water makes a building coastal. */
const AI_CARRIER_COAST = 6;

/** Buildings don't move, so each is looked at once. */
const coastal = new WeakMap<Building, boolean>();

/** Whether there is water near a building; `tile` is the size of a tile in pixels. */
export function aiCarrierCoastal(b: Building, tile: number): boolean {
  let answer = coastal.get(b);
  if (answer === undefined) {
    answer = hasWaterNear(Math.floor(b.x / tile), Math.floor(b.y / tile));
    coastal.set(b, answer);
  }
  return answer;
}

function hasWaterNear(cx: number, cy: number): boolean {
  for (let ty = cy - AI_CARRIER_COAST; ty <= cy + AI_CARRIER_COAST; ty++) {
    for (let tx = cx - AI_CARRIER_COAST; tx <= cx + AI_CARRIER_COAST; tx++)
      if (getTile(tx, ty) === T_WATER) return true;
  }
  return false;
}
