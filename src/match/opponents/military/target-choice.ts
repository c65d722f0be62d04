import type { BuildingType } from '../../world/buildings';
import { type Building, constructionHp, type Entity } from '../../world/entity';
import type { TargetTry } from './memory';

/*
 * How a wave chooses the building to attack: by its worth, its distance and how often waves have failed against it. A
 * large wave splits into prongs, each with a target of its own.
 */

// ---------------------------------------------------------------- worth

const WORTH: { readonly [type in BuildingType]?: number } = {
  EXPERIMENTAL_FACTORY: 14,
  VEHICLE_FACTORY: 12,
  AIRFIELD: 12,
  MISSILE_LAUNCHER: 11,
  SHADOW_LAUNCHER: 11,
  COMMAND_CENTER: 11,
  POWER_PLANT: 10,
  BARRACKS: 10,
  NAVAL_DOCK: 10,
  OIL_DERRICK: 10,
  GUN_TURRET: 3,
  TESLA_COIL: 3,
  AA_TURRET: 3,
  SAM_TOWER: 3,
};
const OTHER_WORTH = 2;
/** A building with less than this share of its health soon falls, so it is worth this much more. */
const WEAK_HP = 0.4;
const WEAK_BONUS = 3;

/**
 * When a side has fewer buildings than this, or its Command Center less than this share of its health, the worth of the
 * Command Center is multiplied by this.
 */
const AI_TARGET_ENDGAME_BUILDINGS = 8;
const AI_TARGET_ENDGAME_CC_HP = 0.5;
const AI_TARGET_ENDGAME_MULT = 2;

/** What a building is worth to a wave. An undefined `enemyProduction` means unknown, not 0. */
export function aiTargetScore(
  type: BuildingType,
  hpFrac: number,
  enemyBuildings: number,
  enemyProduction?: number,
): number {
  const worth = (WORTH[type] ?? OTHER_WORTH) + (hpFrac < WEAK_HP ? WEAK_BONUS : 0);
  const isFinisher = aiTargetIsFinisher(type, hpFrac, enemyBuildings, enemyProduction);
  return isFinisher ? worth * AI_TARGET_ENDGAME_MULT : worth;
}

/** Whether destroying the building would finish its owner. */
export function aiTargetIsFinisher(
  type: BuildingType,
  hpFrac: number,
  enemyBuildings: number,
  enemyProduction?: number,
): boolean {
  if (type !== 'COMMAND_CENTER') return false;
  return enemyBuildings < AI_TARGET_ENDGAME_BUILDINGS || enemyProduction === 0 || hpFrac < AI_TARGET_ENDGAME_CC_HP;
}

/**
 * The share of its health that an entity has left. A building under construction is compared with the health that it
 * should have so far.
 */
export function aiTargetHpFrac(e: Entity): number {
  if (!(e.maxHp > 0)) return 1;
  return e.isBuilding && e.constructing ? Math.min(1, e.hp / constructionHp(e)) : e.hp / e.maxHp;
}

// ---------------------------------------------------------------- distance

/** The distance in tiles that halves a target's worth, and the least share of the worth that remains. */
const AI_TARGET_DIST_HALF = 60;
const AI_TARGET_DIST_FLOOR = 0.45;

/** A building's worth, lowered by its distance. */
export function aiTargetPriority(score: number, distTiles: number): number {
  return score * Math.max(AI_TARGET_DIST_FLOOR, 1 / (1 + distTiles / AI_TARGET_DIST_HALF));
}

// ---------------------------------------------------------------- fruitless tries

/**
 * After this many failed attacks within this many seconds, waves avoid the building: for this many seconds, its worth
 * is multiplied by this.
 */
export const AI_TGT_TRIES = 3;
const AI_TGT_TRY_WINDOW = 180;
export const AI_TGT_TIRED_S = 120;
export const AI_TGT_TIRED_MULT = 0.35;
/**
 * An attack that costs the building this share of its health has not failed. Slightly below 0.15, because of rounding
 * errors.
 */
const AI_TGT_PROGRESS = 0.15 - 1e-9;

/** The factor for a building's worth: below 1 while waves avoid it after failed attacks. */
export function aiTargetFatigue(tries: ReadonlyMap<number, TargetTry>, id: number, now: number): number {
  return isResting(tries.get(id), now) ? AI_TGT_TIRED_MULT : 1;
}

function isResting(tried: TargetTry | undefined, now: number): boolean {
  return tried !== undefined && tried.tired > now;
}

/** Counts one more attack on a building; returns true if waves avoid the building from now on. */
export function aiTargetTryNote(tries: Map<number, TargetTry>, id: number, now: number, hpFrac: number): boolean {
  const tried = tries.get(id);
  const isCold = !tried || (now - tried.first > AI_TGT_TRY_WINDOW && !isResting(tried, now));
  if (isCold || tried.best - hpFrac >= AI_TGT_PROGRESS) {
    tries.set(id, { n: 1, first: now, best: hpFrac, tired: 0 });
    return false;
  }
  tried.n++;
  tried.best = Math.min(tried.best, hpFrac);
  if (tried.n < AI_TGT_TRIES || isResting(tried, now)) return false;
  tried.tired = now + AI_TGT_TIRED_S;
  tried.n = 0;
  tried.first = now;
  return true;
}

/** Forgets old attacks. */
export function aiTargetTryPrune(tries: Map<number, TargetTry>, now: number): void {
  for (const [id, { first }] of tries) if (now - first > AI_TGT_TRY_WINDOW) tries.delete(id);
}

// ---------------------------------------------------------------- prongs

const AI_ECONOMY_TARGETS: ReadonlySet<BuildingType> = new Set<BuildingType>(['OIL_DERRICK', 'OIL_PLATFORM']);

/**
 * Picks one target for each prong, all far apart, from a list sorted best first. If every prong has a target but no
 * target is part of the enemy's income, the last prong gets one that is.
 */
export function aiPickProngs<T extends { e: Building }>(
  sorted: readonly T[],
  maxProngs: number,
  spreadPx: number,
): T[] {
  const picked: T[] = [];
  for (const candidate of sorted) {
    if (picked.length === maxProngs) break;
    if (liesApart(candidate, picked, spreadPx)) picked.push(candidate);
  }
  if (picked.length < maxProngs || picked.some(isEconomy)) return picked;
  const others = picked.slice(0, -1);
  const income = sorted.find((candidate) => isEconomy(candidate) && liesApart(candidate, others, spreadPx));
  return income ? [...others, income] : picked;
}

function liesApart({ e }: { e: Building }, picked: readonly { e: Building }[], spreadPx: number): boolean {
  return picked.every((other) => Math.hypot(other.e.x - e.x, other.e.y - e.y) > spreadPx);
}

function isEconomy({ e }: { e: Building }): boolean {
  return AI_ECONOMY_TARGETS.has(e.type);
}
