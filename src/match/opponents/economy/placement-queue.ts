import { canPlaceBuildingForSide } from '../../economy/placement';
import { startBuilding } from '../../economy/purchases';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { getOil, setOil } from '../../world/oil';
import { random } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { field, frame, ground } from '../../world/state';
import type { Turn } from '../turn';
import type { QueuedPlacement } from './memory';
import { AI_CALM_CHEST_CAP, aiArmyCap } from './wealth';

/*
 * An opponent decides in an instant, so its buildings appear with a delay and one after another, as a player's would.
 * Until a building appears, its ground is reserved: no opponent plans anything else there, but players may still build
 * on it.
 */

/** Seconds between two placements, at least and at most, for a profile without a `placeDelay`. */
const AI_PLACE_DELAY_DEFAULT = [1.36, 2.55] as const;
/** A provoked side builds this many times as fast as usual. */
const AI_PROVOKED_BUILD_RATE = 2;
/** Seconds for which a side stays provoked after a hit on its base: for most sides, and for a calm one. */
const AI_PROVOKED_S = 60;
const AI_CALM_SURGE_S = 90;
/** The threat from which a side is provoked. */
const PROVOKING_THREAT = 2;
/** Ordinary purchases wait while the last ordered building will take more than this many seconds to appear. */
const ENOUGH_ORDERED_S = 15;
/** The most holds that are counted for one tile. */
const MAX_HOLDS = 255;

/** Queues a building that is paid for, and reserves its ground. */
export function aiQueuePlacement(
  t: Turn,
  type: BuildingType,
  tx: number,
  ty: number,
  onPlaced?: (building: Building) => void,
): QueuedPlacement {
  const { side, economy, now } = t;
  const delay = aiPlaceDelay(t.pDef.placeDelay, random());
  const at = aiNextPlaceAt(now, economy.placeClock, economy.provoked ? delay / AI_PROVOKED_BUILD_RATE : delay);
  const queued: QueuedPlacement = { type, tx, ty, side, at, onPlaced: onPlaced ?? null };
  economy.placeClock = at;
  aiHoldFootprint(queued, true);
  economy.placeQueue.push(queued);
  return queued;
}

/** Seconds until the next placement; `rand` is in [0, 1). */
function aiPlaceDelay(range: readonly [number, number] | undefined, rand: number): number {
  const [min, max] = range ?? AI_PLACE_DELAY_DEFAULT;
  return min + (max - min) * rand;
}

/** When the next building appears, if the one before it appears at `lastAt`. */
function aiNextPlaceAt(now: number, lastAt: number, delay: number): number {
  return Math.max(now, lastAt) + delay;
}

/** Whether so many buildings are waiting that no more should be ordered. */
export function aiEnoughOrdered({ economy, now }: Turn): boolean {
  return economy.placeClock - now > ENOUGH_ORDERED_S;
}

/** Reserves the footprint of a queued building, or releases it. */
function aiHoldFootprint(r: QueuedPlacement, on: boolean): void {
  const { placementHold, MAP_W, MAP_H } = ground;
  if (!placementHold) return;
  const { w, h } = BDEF[r.type];
  for (let ty = Math.max(0, r.ty); ty < Math.min(MAP_H, r.ty + h); ty++) {
    for (let tx = Math.max(0, r.tx); tx < Math.min(MAP_W, r.tx + w); tx++) {
      const index = ty * MAP_W + tx;
      const holds = placementHold[index] + (on ? 1 : -1);
      placementHold[index] = Math.min(MAX_HOLDS, Math.max(0, holds));
    }
  }
}

// ---------------------------------------------------------------- placing

/** Places or drops every queued building whose time has come. */
export function aiReleasePlacements(t: Turn): void {
  const queue = t.economy.placeQueue;
  while (queue.length > 0 && queue[0].at <= t.now) {
    const due = queue.shift()!;
    const blockers = aiFreeHeld(due);
    if (blockers.length > 0) refund(t, due, 'the spot was taken');
    else if (!isStillAllowed(due)) refund(t, due, 'the ground is no longer buildable');
    else place(t, due);
  }
}

/**
 * Whether the building may still be placed: the buildings that it must stand near may have been lost. Walls aren't
 * checked, since they follow a plan of their own.
 */
function isStillAllowed({ type, tx, ty, side }: QueuedPlacement): boolean {
  return type === 'WALL' || canPlaceBuildingForSide(type, tx, ty, side);
}

function refund(t: Turn, { type, tx, ty, side }: QueuedPlacement, why: string): void {
  const { cost } = BDEF[type];
  setOil(side, getOil(side) + cost);
  t.oil = getOil(side);
  hooks.aiLog?.(side, `BUILD ${type} at (${tx},${ty}) dropped: ${why}, refunded ${cost}`);
}

function place({ economy }: Turn, { type, tx, ty, side, onPlaced }: QueuedPlacement): void {
  const building = startBuilding(type, tx, ty, side);
  // Otherwise a build check in this same frame would order it again.
  frame.frameSideBuildings[side]?.push(building);
  // If the building is destroyed before the next build check, that check must know that it was lost.
  if (type !== 'WALL') economy.bldPos.set(building.id, { x: tx + 0.5, y: ty + 0.5 });
  onPlaced?.(building);
}

/** Releases the hold of a queued building, and returns the buildings that stand on its ground. */
function aiFreeHeld(r: QueuedPlacement): Building[] {
  const blockers = aiHeldBlockers(r);
  aiHoldFootprint(r, false);
  return blockers;
}

/** The live buildings that stand on the footprint of a queued one. */
function aiHeldBlockers(r: QueuedPlacement): Building[] {
  const { w, h } = BDEF[r.type];
  const blockers: Building[] = [];
  for (const e of field.entities) {
    if (!e.isBuilding || e.dead) continue;
    const def = BDEF[e.type];
    if (e.tx < r.tx + w && e.tx + def.w > r.tx && e.ty < r.ty + h && e.ty + def.h > r.ty) blockers.push(e);
  }
  return blockers;
}

/** Frees the ground of every queued building and empties the queue; refunds nothing. */
export function aiDropPlacements({ economy }: Turn): void {
  for (const queued of economy.placeQueue) aiHoldFootprint(queued, false);
  economy.placeQueue.length = 0;
}

// ---------------------------------------------------------------- what waits

/** How many buildings of a type wait in the queue. */
export function aiQueuedCount({ economy }: Turn, type: BuildingType): number {
  let count = 0;
  for (const queued of economy.placeQueue) if (queued.type === type) count++;
  return count;
}

/** The waiting buildings of some types, at the centres of their footprints in world pixels. */
export function aiQueuedAt(
  { economy }: Turn,
  types: ReadonlySet<BuildingType> | readonly BuildingType[],
): (Point & { type: BuildingType })[] {
  const wanted = new Set(types);
  const waiting: (Point & { type: BuildingType })[] = [];
  for (const { type, tx, ty } of economy.placeQueue) {
    if (!wanted.has(type)) continue;
    const { w, h } = BDEF[type];
    waiting.push({ type, x: (tx + w / 2) * TILE, y: (ty + h / 2) * TILE });
  }
  return waiting;
}

// ---------------------------------------------------------------- provocation

/** Notes whether the side is provoked, which doubles its pace of building. Runs every turn. */
export function updateProvocation(t: Turn): void {
  const { side, pDef, economy } = t;
  const isProvoked = aiProvoked(t);
  const bank = getOil(side);
  if (isProvoked && !economy.provoked) {
    aiProvokeSpeedup(t);
    hooks.aiLog?.(side, pDef.calm ? describeSurge(t, bank) : 'PROVOKED: building at double speed');
  }
  economy.provoked = isProvoked;
  economy.calmSurge = !!pDef.calm && isProvoked;
  economy.calmArmyOpen = !!pDef.calm && (isProvoked || bank > AI_CALM_CHEST_CAP);
}

function describeSurge({ pDef, economy }: Turn, bank: number): string {
  const cap = aiArmyCap(pDef, economy.richTier, true, 0);
  return `CALM SURGE: provoked, opening the war chest (oil ${Math.floor(bank)}, cap ${cap})`;
}

/** Whether a side is under attack at home, or was a moment ago. */
function aiProvoked(t: Turn): boolean {
  const { now, pDef, military } = t;
  if (pDef.calm) return aiCalmProvoked(t);
  return military.threatLevel >= PROVOKING_THREAT || now - military.baseHitAt < AI_PROVOKED_S;
}

/** Whether a calm side has been provoked: it is under pressure at home, at war, or was hit at home lately. */
export function aiCalmProvoked({ now, calm, military }: Turn): boolean {
  if (calm.calmDesp > 0 || (military.rageCooldownUntil > now && calm.calmWarSide)) return true;
  for (const { last } of calm.grudge.values()) if (last > 0 && now - last < AI_CALM_SURGE_S) return true;
  return false;
}

/** Shortens every wait in the queue when the side becomes provoked. */
export function aiProvokeSpeedup({ now, economy }: Turn): void {
  for (const queued of economy.placeQueue) queued.at = sooner(queued.at, now);
  economy.placeClock = sooner(economy.placeClock, now);
}

function sooner(at: number, now: number): number {
  return at > now ? now + (at - now) / AI_PROVOKED_BUILD_RATE : at;
}
