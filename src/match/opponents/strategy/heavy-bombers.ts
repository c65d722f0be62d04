import type { Building, Entity, Unit } from '../../world/entity';
import { reachDSq } from '../../world/grids';
import type { Personality } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import type { AIState } from '../../world/records/opponents';
import { UDEF, type UnitType } from '../../world/units';
import { countOwned, readyBombers, stillPlanned } from './carpet-bombers';
import type { StrikeDoctrine } from './carpet-bombers/doctrine';
import { aiSegD2, blastShare } from './carpet-bombers/strips';

// ---------------------------------------------------------------- purchases

/** Whether a unit is a heavy bomber. */
export function aiIsB2(u: { type: UnitType }): boolean {
  return UDEF[u.type].moab !== undefined;
}

/** How many more B-2s the profile may order now. */
export function aiB2Want(pDef: Readonly<Personality>, now: number, owned: number): number {
  return stillPlanned(pDef.b2, now, owned);
}

/** The B-2s, live and queued at those airfields. */
export function aiB2Count(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return countOwned(aiUnits, fields, (type) => aiIsB2({ type }));
}

// ---------------------------------------------------------------- strikes

/** What a pass over the heavy bombers knows, and what it can do. */
interface B2PassContext {
  st: AIState;
  now: number;
  /** The size of a tile, in pixels. */
  tile: number;
  bombers: readonly Unit[];
  sides: StrikeDoctrine['sides'];
  targets: readonly Entity[];
  aa: readonly Entity[];
  /** What a bomb must spare. */
  friends: readonly Entity[];
  score: (target: Entity) => number;
  home: (bomber: Unit) => Point;
  ready: (bomber: Unit) => boolean;
  /** Whether the bomber's base took the order. */
  strike: (bomber: Unit, x: number, y: number) => boolean;
  recall: (bomber: Unit) => void;
  log: (message: string) => void;
}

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

/** Calls idle bombers home, and sends one that is ready at the best point; answers the point. */
export function aiB2Pass(ctx: B2PassContext): PointPick | null {
  const { st, now, tile, sides, aa, friends } = ctx;
  const [bomber] = readyBombers(ctx);
  if (sides === false || !bomber || now < st.b2StrikeAt) return null;
  const targets = sides ? ctx.targets.filter(({ side }) => sides.has(side)) : ctx.targets;
  const { attack: dmg, aoeRadius: aoe = USUAL_BLAST, stealth = 0 } = UDEF[bomber.type];
  const pick = aiB2Pick(targets, aa, ctx.score, ctx.home(bomber), tile, stealth * tile, { dmg, aoe }, friends);
  if (!pick || !ctx.strike(bomber, pick.x, pick.y)) return null;
  st.b2StrikeAt = now + AI_B2_STRIKE_EVERY;
  ctx.log(`B2 MOAB -> ${pick.type} #${pick.id} value=${Math.round(pick.v)}`);
  return pick;
}

/** How many targets are tried as the point. */
const AI_B2_CANDIDATES = 40;
/** A point worth less isn't worth the bomb: about two buildings. */
const AI_B2_MIN_VALUE = 20;

/** The best point, or null when none is worth a bomb. */
export function aiB2Pick(
  targets: readonly Entity[],
  aa: readonly Entity[],
  score: (target: Entity) => number,
  home: Readonly<Point>,
  tile: number,
  seePx: number,
  hit: Readonly<MoabHit>,
  friends: readonly Entity[],
): PointPick | null {
  const scored = targets.map((target) => ({ target, worth: score(target) }));
  scored.sort((a, b) => b.worth - a.worth);
  const reach = 2 * hit.aoe;
  let best: PointPick | null = null;
  for (const { target } of scored.slice(0, AI_B2_CANDIDATES)) {
    const { x, y, id, type } = target;
    const near = targets.filter((other) => (other.x - x) ** 2 + (other.y - y) ** 2 <= reach * reach);
    const v = aiB2PointValue(x, y, near, aa, score, tile, seePx, home, hit, friends);
    if (!best || v > best.v) best = { x, y, v, id, type };
  }
  return best && best.v >= AI_B2_MIN_VALUE ? best : null;
}

// ---------------------------------------------------------------- what a point is worth

/** What is taken off for an anti-air site in sight of the way there. */
const AI_B2_AA_PENALTY = 6;
/** The share of its damage that a bomb does to its own side. */
const FRIENDLY_FIRE = 0.5;

/** The value of a bomb at (x, y); never one that would reach a building of its own side or an ally's. */
export function aiB2PointValue(
  x: number,
  y: number,
  targets: readonly Entity[],
  aa: readonly Entity[],
  score: (target: Entity) => number,
  tile: number,
  seePx: number,
  home: Readonly<Point>,
  { dmg, aoe }: Readonly<MoabHit>,
  friends: readonly Entity[],
): number {
  let value = 0;
  for (const target of targets) {
    const share = blastShare((target.x - x) ** 2 + (target.y - y) ** 2, aoe);
    if (share > 0) value += score(target) * shareKilled(target, dmg * share);
  }
  for (const friend of friends) {
    // Of a building, the nearest tile counts.
    const distanceSq = friend.isBuilding ? reachDSq({ x, y }, friend) : (friend.x - x) ** 2 + (friend.y - y) ** 2;
    const share = blastShare(distanceSq, aoe);
    if (share === 0) continue;
    if (friend.isBuilding && friend.type !== 'WALL') return Number.NEGATIVE_INFINITY;
    value -= score(friend) * shareKilled(friend, FRIENDLY_FIRE * dmg * share);
  }
  const sight = seePx + tile;
  for (const site of aa) {
    if (aiSegD2(site.x, site.y, home.x, home.y, x, y) <= sight * sight) value -= AI_B2_AA_PENALTY;
  }
  return value;
}

function shareKilled({ hp }: Entity, damage: number): number {
  return Math.min(1, damage / Math.max(1, hp));
}
