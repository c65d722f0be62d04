import { carrierQueueLaunch } from '../../air/launch-queue';
import { type Building, type Entity, isAircraft, isDived, type Unit } from '../../world/entity';
import { reachDSq } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import { field } from '../../world/state';
import { areAllies } from '../../world/teams';
import { UDEF, type UnitType } from '../../world/units';
import type { Turn } from '../turn';
import { groundEnemies, isAntiAir, knownBuildings, mayStrike, worthOf } from './air-targets';
import { countOwned, homeOf, readyBombers, stillPlanned } from './carpet-bombers';
import { aiB120Doctrine } from './carpet-bombers/doctrine';
import { aiSegD2, blastShare } from './carpet-bombers/strips';

// ---------------------------------------------------------------- purchases

/** Whether a unit is a heavy bomber. */
function aiIsB2(u: { type: UnitType }): boolean {
  return UDEF[u.type].moab !== undefined;
}

/** How many more B-2s the profile may order now. */
export function aiB2Want(pDef: Readonly<Personality>, now: number, owned: number): number {
  return stillPlanned(pDef.b2, now, owned);
}

/** Counts the living B-2s and those queued at the airfields. */
export function aiB2Count(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return countOwned(aiUnits, fields, (type) => aiIsB2({ type }));
}

// ---------------------------------------------------------------- strikes

/** The damage of the bomb and the radius of its blast in pixels. */
interface MoabHit {
  dmg: number;
  aoe: number;
}

interface PointPick extends Point {
  v: number;
  /** The target on which the bomb falls. */
  id: number;
  type: Entity['type'];
}

/** Seconds between two strikes of one side. */
const AI_B2_STRIKE_EVERY = 30;
const USUAL_BLAST = 200;

/** Sends one ready bomber to the best point. Runs every 3 s. */
export function commandHeavyBombers(t: Turn): void {
  const { side, now, strategy } = t;
  const ready = readyBombers(t.units.filter(isAircraft).filter((unit) => !unit.dead && aiIsB2(unit)));
  const bomber = ready.find(({ ammo }) => (ammo ?? 0) > 0);
  if (!bomber || now < strategy.b2StrikeAt) return;
  const { sides } = aiB120Doctrine(t);
  if (sides === false) return;
  const enemies = [...knownBuildings(t), ...groundEnemies(t).filter(isWorthABomb)];
  const targets = enemies.filter((enemy) => mayStrike(t, enemy) && (!sides || sides.has(enemy.side)));
  const friends = field.entities.filter((entity) => isFriendBelow(t, entity));
  const { attack: dmg, aoeRadius: aoe = USUAL_BLAST, stealth = 0 } = bomber.def;
  const pick = aiB2Pick(targets, enemies.filter(isAntiAir), homeOf(t, bomber), stealth * TILE, { dmg, aoe }, friends);
  if (!pick || !mayStrike(t, pick)) return;
  if (!carrierQueueLaunch(bomber, { kind: 'attackground', x: pick.x, y: pick.y })) return;
  strategy.b2StrikeAt = now + AI_B2_STRIKE_EVERY;
  hooks.aiLog?.(side, `B2 MOAB -> ${pick.type} #${pick.id} value=${Math.round(pick.v)}`);
}

/** Animals, civilians and dived submarines are not worth a bomb. */
function isWorthABomb(unit: Unit): boolean {
  return !unit.def.critter && !unit.def.civilian && !isDived(unit);
}

/** Whether an entity is friendly and on the ground, where a bomb could hit it. */
function isFriendBelow({ side }: Turn, entity: Entity): boolean {
  if (entity.dead || entity.side === 'neutral' || !areAllies(side, entity.side)) return false;
  return entity.isBuilding || entity.def.moveType !== 'air';
}

/** How many targets are tried as the point of impact. */
const AI_B2_CANDIDATES = 40;
/** A bomb is dropped only on a point of at least this value: about two buildings. */
const AI_B2_MIN_VALUE = 20;

/** The best point, or null when none is worth a bomb. */
function aiB2Pick(
  targets: readonly Entity[],
  antiAir: readonly Entity[],
  home: Readonly<Point>,
  seePx: number,
  hit: Readonly<MoabHit>,
  friends: readonly Entity[],
): PointPick | null {
  const scored = targets.map((target) => ({ target, worth: worthOf(target) }));
  scored.sort((a, b) => b.worth - a.worth);
  const reach = 2 * hit.aoe;
  let best: PointPick | null = null;
  for (const { target } of scored.slice(0, AI_B2_CANDIDATES)) {
    const { x, y, id, type } = target;
    const near = targets.filter((other) => (other.x - x) ** 2 + (other.y - y) ** 2 <= reach * reach);
    const v = aiB2PointValue({ x, y }, near, antiAir, home, seePx, hit, friends);
    if (!best || v > best.v) best = { x, y, v, id, type };
  }
  return best && best.v >= AI_B2_MIN_VALUE ? best : null;
}

// ---------------------------------------------------------------- what a point is worth

/** Each anti-air site that can see the bomber on its way lowers a point's value by this much. */
const AI_B2_AA_PENALTY = 6;
/** The share of its damage that a bomb does to its own side. */
const FRIENDLY_FIRE = 0.5;

/** The value of a bomb at (x, y); minus Infinity if it would hit a friendly building other than a wall. */
function aiB2PointValue(
  { x, y }: Point,
  targets: readonly Entity[],
  antiAir: readonly Entity[],
  home: Readonly<Point>,
  seePx: number,
  { dmg, aoe }: Readonly<MoabHit>,
  friends: readonly Entity[],
): number {
  let value = 0;
  for (const target of targets) {
    const share = blastShare((target.x - x) ** 2 + (target.y - y) ** 2, aoe);
    if (share > 0) value += worthOf(target) * shareKilled(target, dmg * share);
  }
  for (const friend of friends) {
    // For a building, the distance to its nearest tile counts.
    const distanceSq = friend.isBuilding ? reachDSq({ x, y }, friend) : (friend.x - x) ** 2 + (friend.y - y) ** 2;
    const share = blastShare(distanceSq, aoe);
    if (share === 0) continue;
    if (friend.isBuilding && friend.type !== 'WALL') return Number.NEGATIVE_INFINITY;
    value -= worthOf(friend) * shareKilled(friend, FRIENDLY_FIRE * dmg * share);
  }
  const sight = seePx + TILE;
  for (const site of antiAir) {
    if (aiSegD2(site.x, site.y, home.x, home.y, x, y) <= sight * sight) value -= AI_B2_AA_PENALTY;
  }
  return value;
}

function shareKilled({ hp }: Entity, damage: number): number {
  return Math.min(1, damage / Math.max(1, hp));
}
