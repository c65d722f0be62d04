import type { Building } from '../../../world/entity';
import { type SideKey, TILE } from '../../../world/match-setup';
import type { Personality } from '../../../world/personalities';
import type { Point, Tile } from '../../../world/records/geometry';
import { frame, ground } from '../../../world/state';
import { areAllies } from '../../../world/teams';
import type { Phase } from '../../turn';

/*
 * How far out a side looks for oil. All distances are in tiles from its Command Center. Beyond its reach, a side may
 * still claim oil where its own base is clearly the nearest.
 */

/** An oil tile with its distance from the base. */
export interface Deposit extends Tile {
  dist: number;
}

/** How far out, and how near to its rivals, a calm side claims oil at this time of the match. */
interface TerritoryStage {
  /** The match second at which the stage begins. */
  at: number;
  max: number;
  /** Every rival must be at least this many times as far from the oil as this side. */
  margin: number;
  /** Added to the side's derrick target. */
  derricks: number;
}

/** `max` and `margin` for a side that isn't calm. */
export const AI_TERRITORY_MAX = 120;
export const AI_TERRITORY_MARGIN = 1.6;
/** A calm side's territory reaches at least this far. */
export const AI_TERRITORY_MAX_CALM = 60;

const AI_CALM_TERRITORY: readonly Readonly<TerritoryStage>[] = [
  { at: 0, max: 60, margin: 1.6, derricks: 0 },
  { at: 600, max: 90, margin: 1.3, derricks: 6 },
  { at: 1200, max: 120, margin: 1.2, derricks: 12 },
  { at: 1800, max: 150, margin: 1.1, derricks: 20 },
];

/** Oil this near to an ally's Command Center, in tiles, is left to the ally. */
const ALLYS_HOME = 20;

/** The map width, in tiles, for which `AI_CALM_TERRITORY` is written. */
const STANDARD_MAP = 160;

/**
 * How far from home a side builds platforms, by phase. They can't be walled in or garrisoned, so on land maps they stay
 * nearer than derricks.
 */
const AI_PLATFORM_REACH = [22, 32, 42] as const;
const AI_PLATFORM_REACH_ISLE = [36, 60, 90] as const;
/** Platforms wanted among islands, by phase. */
const AI_PLATFORM_TARGET_ISLE = [4, 12, 24] as const;

/** Up to this distance, in tiles, a side builds platforms even while they are raided. */
export const AI_HOME_WATERS = AI_PLATFORM_REACH[2];
/** This many of the nearest deposits stay within reach during a raid, even if they lie farther out. */
const AI_PLATFORM_RAID_KEEP = 8;

// ---------------------------------------------------------------- reach

/** How far from home a profile with a `derrickReach` builds derricks. */
export function aiDerrickReach(
  reach: NonNullable<Personality['derrickReach']>,
  now: number,
  jitter: number,
  oils: readonly Deposit[],
  isle: boolean,
): number {
  const { near, late, lateAt, minTiles, isle: amongIslands } = reach;
  const inLandOrder = now >= lateAt + jitter ? late : near;
  const wanted = isle ? (amongIslands ?? late) : inLandOrder;
  // The nearest deposits are always within reach: otherwise a side whose home oil lies farther out would starve.
  const isListed = minTiles > 0 && oils.length >= minTiles;
  return isListed ? Math.max(wanted, Math.ceil(oils[minTiles - 1].dist)) : wanted;
}

/** How far from home a side builds platforms in a phase. */
export function aiPlatformReach(phase: Phase, isle: boolean): number {
  return (isle ? AI_PLATFORM_REACH_ISLE : AI_PLATFORM_REACH)[phase - 1];
}

/** The platforms wanted on an island map. They also make up for missing derricks, since land oil runs out first. */
export function aiPlatformTargetIsle(phase: Phase, derrickTarget: number, numDerricks: number): number {
  return Math.max(AI_PLATFORM_TARGET_ISLE[phase - 1], derrickTarget - numDerricks);
}

/** The reach that a side keeps to while its platforms are raided. */
export function aiPlatformRaidReach(reach: number, spots: readonly Deposit[]): number {
  const kept = Math.ceil(spots[AI_PLATFORM_RAID_KEEP - 1]?.dist ?? 0);
  return Math.min(reach, Math.max(AI_HOME_WATERS, kept));
}

// ---------------------------------------------------------------- territory

/** The territory that a profile with a `derrickReach` claims now. */
export function aiCalmTerritory(now: number, provoked: boolean): TerritoryStage {
  let stage = AI_CALM_TERRITORY[0];
  // A side at war doesn't spread out.
  if (!provoked) for (const next of AI_CALM_TERRITORY) if (now >= next.at) stage = next;
  return { ...stage, max: Math.round(stage.max * aiMapScale()) };
}

/** The width of this map divided by the standard width, but at least 1 and at most 2. */
function aiMapScale(): number {
  return Math.min(2, Math.max(1, ground.MAP_W / STANDARD_MAP));
}

/** The live Command Centers of the rivals of `side`, in tiles. */
export function aiFoeCCs(buildings: readonly Building[], side: SideKey): Point[] {
  return commandCenters(buildings, (owner) => !areAllies(side, owner));
}

/** The live Command Centers of the allies of `side`, without its own; in tiles. */
export function alliedCCs(buildings: readonly Building[], side: SideKey): Point[] {
  return commandCenters(buildings, (owner) => owner !== side && areAllies(side, owner));
}

function commandCenters(buildings: readonly Building[], isMeant: (owner: SideKey) => boolean): Point[] {
  const centers: Point[] = [];
  for (const { type, dead, side, x, y } of buildings) {
    if (type === 'COMMAND_CENTER' && !dead && isMeant(side)) centers.push({ x: x / TILE, y: y / TILE });
  }
  return centers;
}

/** Whether a deposit lies at an ally's home and is nearer to that home than to the side's own. */
export function isAllysOil({ tx, ty, dist }: Deposit, allyCCs: readonly Point[]): boolean {
  const reach = Math.min(dist, ALLYS_HOME);
  return allyCCs.some(({ x, y }) => Math.hypot(x - tx, y - ty) < reach);
}

/**
 * Whether oil that lies `dist` tiles from the Command Center belongs to the side's territory: it must be near enough,
 * and clearly farther from every rival.
 */
export function aiTerritoryOk(
  tx: number,
  ty: number,
  dist: number,
  foeCCs: readonly Point[],
  maxT: number,
  margin: number,
): boolean {
  return dist <= maxT && foeCCs.every(({ x, y }) => Math.hypot(x - tx, y - ty) >= margin * dist);
}

/** Whether a building that is hostile to `side` stands within `minDist` tiles of an oil tile, along both axes. */
export function oilNearHostileBuilding(otx: number, oty: number, minDist: number, side: SideKey): boolean {
  for (const b of frame.frameBuildings) {
    if (
      !b.dead &&
      Math.abs(Math.floor(b.x / TILE) - otx) < minDist &&
      Math.abs(Math.floor(b.y / TILE) - oty) < minDist &&
      !areAllies(side, b.side)
    ) {
      return true;
    }
  }
  return false;
}
