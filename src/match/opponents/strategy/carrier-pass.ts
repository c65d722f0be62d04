import { airFuelFull, carrierWingScan } from '../../air/bases';
import { carrierRecall } from '../../air/recovery';
import { canAttack, type Shooter } from '../../combat/attack-rules';
import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import type { Aircraft } from '../../world/entity';
import { type Building, type Entity, getById, type Unit } from '../../world/entity';
import { distSq } from '../../world/geometry';
import { hooks } from '../../world/hooks';
import { type SideKey, T_WATER, TILE } from '../../world/match-setup';
import { frame, match } from '../../world/state';
import { getTile } from '../../world/tiles';
import { UDEF } from '../../world/units';
import { aiChatEvent } from '../chat/candidates';
import { aiCanTarget, aiEnemyBuildings, aiKnownEnemyBuildings } from '../knowledge/sight';
import { aiEscortStation } from '../military/escorts';
import { aiIsFleetEscort } from '../military/unit-roles';
import { getAllBuildings } from '../own';
import { distanceToNearest, isWithin } from '../places';
import type { Turn } from '../turn';
import { scoreOf } from './air-targets';
import { aiIsCarrierUnit } from './carrier-purchase';

/*
 * A carrier stays behind the fleet, or at a dock while it is badly damaged. Its aircraft first fight enemies near the
 * carrier. If there are none, they attack ships, aircraft over the side's own ships, and buildings on the coast or far
 * inland.
 */

/** What all carriers of a side need to know in one pass. */
interface CarrierPass {
  t: Turn;
  /** All ships of the side. */
  ships: readonly Unit[];
  /** The ships that the carriers follow. */
  fleet: readonly Unit[];
  /** The enemies that the side may aim at and a fighter can attack. */
  prey: readonly Entity[];
  /** The known guns that fire at aircraft. */
  guns: readonly Building[];
  /** Null while the aircraft may attack only near their carrier. */
  far: LongArm | null;
}

/** How the aircraft choose targets far from their carrier. */
interface LongArm {
  /** The rival on which the side concentrates. */
  focusSide: SideKey | null;
  /** The target of the wave that is under way. */
  wave: Entity | null;
}

/** Seconds between two strikes of one carrier, and the fewest ready fighters for a strike. */
const AI_CARRIER_STRIKE_EVERY = 20;
const AI_CARRIER_STRIKE_MIN = 4;
/** A carrier falls back below this share of its health, and follows the fleet again above this share. */
const AI_CARRIER_FALLBACK = 0.4;
const AI_CARRIER_RESUME = 0.6;
/** How far from its station a carrier may be before it is sent back, in pixels. */
const AI_CARRIER_HOLD = 15 * TILE;

/** Moves the carriers and sends out their wings. Runs every 2 s. */
export function commandCarriers(t: Turn): void {
  const carriers = t.units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit));
  if (carriers.length === 0) return;
  const pass = lookAtSea(t);
  for (const carrier of carriers) {
    keepStation(pass, carrier, decideFallback(t, carrier));
    const wing = carrierWingScan(carrier);
    for (const aircraft of wing) if (isIdleAloft(aircraft)) carrierRecall(aircraft, carrier);
    const ready = wing.filter(aiCarrierReady);
    const threat = aiCarrierThreat(carrier, pass.prey);
    if (threat) defend(t, ready, threat);
    else strike(pass, carrier, ready);
  }
}

function lookAtSea(t: Turn): CarrierPass {
  const ships = t.units.filter(({ dead, moveType }) => !dead && moveType === 'sea');
  const enemies = [...aiEnemyBuildings(t), ...frame.frameAlive.filter((unit) => aiCanTarget(t, unit))];
  const fighter: Shooter = { type: 'FIGHTER', side: t.side, isBuilding: false };
  return {
    t,
    ships,
    fleet: ships.filter((ship) => !aiIsCarrierUnit(ship) && !aiIsFleetEscort(ship)),
    prey: enemies.filter((enemy) => !enemy.dead && enemy.state !== 'docked' && canAttack(fighter, enemy)),
    guns: aiKnownEnemyBuildings(t, []).filter(({ type }) => type === 'AA_TURRET' || type === 'SAM_TOWER'),
    far: longArmOf(t),
  };
}

/** For this many seconds after a wave has left, carrier aircraft may attack its target, too. */
const AI_CARRIER_WAVE_FRESH = 90;

/** A turtle's aircraft attack far from their carrier only during its rage attack. */
function longArmOf(t: Turn): LongArm | null {
  const { now, military } = t;
  if (t.pDef.turtle && military.rageCooldownUntil <= now) return null;
  const wave = now - military.waveStrikeAt < AI_CARRIER_WAVE_FRESH ? getById(military.waveStrikeId) : null;
  return { focusSide: t.directive?.focusSide ?? null, wave: aiCanTarget(t, wave) ? wave : null };
}

// ---------------------------------------------------------------- the ship

function decideFallback({ side, strategy }: Turn, { id, hp, maxHp }: Unit): boolean {
  const health = hp / (maxHp || 1);
  const was = strategy.carrierFallback.get(id) ?? false;
  const is = was ? health <= AI_CARRIER_RESUME : health < AI_CARRIER_FALLBACK;
  strategy.carrierFallback.set(id, is);
  if (is && !was) hooks.aiLog?.(side, `CARRIER FALLBACK #${id} at ${Math.round(health * 100)}%`);
  return is;
}

/**
 * On island maps, a carrier stays behind the fleet unless it has fallen back. Any other carrier stays at the dock
 * nearest to the base.
 */
function keepStation({ t, fleet }: CarrierPass, carrier: Unit, isFallback: boolean): void {
  const escorted = match.islandMaps && !isFallback ? fleet : [];
  const station = aiEscortStation(escorted, getAllBuildings(t, 'NAVAL_DOCK'), t.bx, t.by);
  if (!station || isWithin(carrier, station, AI_CARRIER_HOLD)) return;
  const {
    state,
    order: { pathGoalX: tx, pathGoalY: ty },
  } = carrier;
  const isUnderWay =
    state === 'moving' &&
    tx !== null &&
    ty !== null &&
    isWithin({ x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE }, station, AI_CARRIER_HOLD);
  if (!isUnderWay) issueMove(carrier, station.x, station.y, true);
}

// ---------------------------------------------------------------- the wing

/** An aircraft with less than this share of its health stays aboard. */
const AI_CARRIER_SORTIE_HP = 0.6;

function isIdleAloft({ dead, state, targetId, flight: { carrierReturn } }: Aircraft): boolean {
  return !dead && state === 'idle' && targetId === null && !carrierReturn;
}

/** Whether an aircraft is parked and fit to fly. */
function aiCarrierReady(a: Aircraft): boolean {
  if (a.dead || a.state !== 'docked' || a.flight?.deckPhase !== 'parked' || (a.flight?.deckSlot ?? -1) < 0)
    return false;
  return (a.ammo ?? 0) > 0 && a.hp >= AI_CARRIER_SORTIE_HP * a.maxHp && airFuelFull(a);
}

/** All ready aircraft defend their carrier against an enemy aircraft or ship within this many pixels of it. */
const AI_CARRIER_DEFEND = 15 * TILE;

/** The nearest aircraft or ship that threatens the carrier. */
function aiCarrierThreat(carrier: Unit, prey: readonly Entity[]): Unit | null {
  let nearest: Unit | null = null;
  let leastSq = AI_CARRIER_DEFEND ** 2;
  for (const enemy of prey) {
    if (enemy.isBuilding || !isAirOrSea(enemy)) continue;
    const dSq = distSq(carrier, enemy);
    if (dSq > leastSq || (nearest && dSq === leastSq)) continue;
    nearest = enemy;
    leastSq = dSq;
  }
  return nearest;
}

function isAirOrSea({ type }: Unit): boolean {
  const { moveType } = UDEF[type];
  return moveType === 'air' || moveType === 'sea';
}

function defend({ side }: Turn, ready: readonly Unit[], threat: Unit): void {
  if (ready.length === 0) return;
  for (const aircraft of ready) issueAttack(aircraft, threat.id, true);
  hooks.aiLog?.(side, `CARRIER DEFEND ${ready.length} -> ${threat.type} #${threat.id}`);
}

// ---------------------------------------------------------------- strikes

function strike(pass: CarrierPass, carrier: Unit, ready: readonly Unit[]): void {
  const { side, now, strategy } = pass.t;
  if (ready.length < AI_CARRIER_STRIKE_MIN || now < (strategy.carrierStrikeAt.get(carrier.id) ?? 0)) return;
  const target = aiCarrierStrikeTarget(pass, carrier);
  if (!target) return;
  strategy.carrierStrikeAt.set(carrier.id, now + AI_CARRIER_STRIKE_EVERY);
  for (const aircraft of ready) issueAttack(aircraft, target.id, true);
  const distance = Math.sqrt(distSq(carrier, target));
  const longRange = distance > AI_CARRIER_STRIKE_RANGE ? ` (long range, ${Math.round(distance / TILE)}t)` : '';
  const note = target === pass.far?.wave ? ' (with the wave)' : longRange;
  hooks.aiLog?.(side, `CARRIER STRIKE ${ready.length} -> ${target.type} #${target.id}${note}`);
  aiChatEvent(side, 'carrier_strike', { n: ready.length, to: target.side });
}

/**
 * Targets within this many pixels of the carrier are near. An enemy aircraft is attacked if it is within this many
 * pixels of one of the side's ships.
 */
const AI_CARRIER_STRIKE_RANGE = 40 * TILE;
const AI_CARRIER_AIR_COVER = 20 * TILE;
/** A fighter may use this share of its fuel to reach a target. The rest is for the fight and the way back. */
const FUEL_OUT = 0.35;

/**
 * Chooses a target, in this order: a ship, an aircraft over own ships, the wave's target, a coastal building, a distant
 * one.
 */
function aiCarrierStrikeTarget({ ships, prey, guns, far }: CarrierPass, carrier: Unit): Entity | null {
  const { fuel = 150, speed } = UDEF.FIGHTER;
  const nearSq = AI_CARRIER_STRIKE_RANGE ** 2;
  const farSq = (fuel * speed * FUEL_OUT) ** 2;
  const ship = noTarget();
  const aircraft = noTarget();
  const coast = noTarget();
  const inland = noTarget();
  for (const enemy of prey) {
    const dSq = distSq(carrier, enemy);
    if (enemy.isBuilding) {
      const safety = distanceToNearest(enemy, guns);
      if (far && !enemy.constructing && dSq <= farSq) prefer(inland, enemy, farScore(enemy, far, safety, dSq));
      if (dSq <= nearSq && aiCarrierCoastal(enemy)) prefer(coast, enemy, safety);
    } else if (dSq <= nearSq) {
      const { moveType } = enemy.def;
      if (moveType === 'sea') prefer(ship, enemy, -dSq);
      else if (moveType === 'air' && isOverShips(enemy, ships)) prefer(aircraft, enemy, -dSq);
    }
  }
  const wave = far?.wave && prey.includes(far.wave) ? far.wave : null;
  return ship.entity ?? aircraft.entity ?? wave ?? coast.entity ?? inland.entity;
}

interface Target {
  entity: Entity | null;
  worth: number;
}

function noTarget(): Target {
  return { entity: null, worth: Number.NEGATIVE_INFINITY };
}

/** Takes `entity` as the target if it is worth more than the current one. */
function prefer(target: Target, entity: Entity, worth: number): void {
  if (worth <= target.worth) return;
  target.entity = entity;
  target.worth = worth;
}

function isOverShips(aircraft: Unit, ships: readonly Unit[]): boolean {
  return ships.some((ship) => isWithin(aircraft, ship, AI_CARRIER_AIR_COVER));
}

/** Buildings of the rival in `focusSide` are worth this much more. */
const AI_CARRIER_FOCUS = 6;
/** A building far from anti-air guns is worth up to this much more: the full amount from this many pixels on. */
const AI_CARRIER_AA_SAFE = 12;
const AI_CARRIER_AA_FULL = 14 * TILE;
/** This many pixels of distance from the carrier cost a target one point. */
const PX_PER_POINT = 60 * TILE;

function farScore(building: Building, { focusSide }: LongArm, fromGuns: number, dSq: number): number {
  const focus = building.side === focusSide ? AI_CARRIER_FOCUS : 0;
  const safety = AI_CARRIER_AA_SAFE * Math.min(1, fromGuns / AI_CARRIER_AA_FULL);
  return scoreOf(building) + focus + safety - Math.sqrt(dSq) / PX_PER_POINT;
}

// ---------------------------------------------------------------- places

/** A building is coastal if there is water within this many tiles of its middle. */
const AI_CARRIER_COAST = 6;

/** Buildings don't move, so each is checked only once. */
const coastal = new WeakMap<Building, boolean>();

/** Whether there is water near a building. */
export function aiCarrierCoastal(b: Building): boolean {
  let answer = coastal.get(b);
  if (answer === undefined) {
    answer = hasWaterNear(Math.floor(b.x / TILE), Math.floor(b.y / TILE));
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
