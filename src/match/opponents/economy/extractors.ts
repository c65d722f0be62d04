import type { Building } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { Point, Tile } from '../../world/records/geometry';
import type { AIBinding, Phase } from '../../world/records/opponents';

/** An oil tile with its distance from the base, in tiles. */
export interface Deposit extends Tile {
  dist: number;
}

/** How far out, and how near to its rivals, a calm side claims oil at this time of the match. */
export interface TerritoryStage {
  at: number;
  max: number;
  margin: number;
  derricks: number;
}

/** Island platforms bought in one build check, and seconds for which a free deposit that was seen counts as there. */
export const AI_PLATFORM_PER_CHECK = 3;
export const AI_PLATFORM_SPOT_FRESH_S = 20;
/** Platforms lost within so many seconds that make a raid, and that stop all buying. */
export const AI_PLATFORM_RAID_WINDOW = 180;
export const AI_PLATFORM_RAID_THRESH = 5;
export const AI_PLATFORM_RAID_HALT = 10;

/** Losses within so many seconds that pause a tile. Among islands extractors are rebuilt more slowly. */
export const AI_CONTEST_THRESH = 3;
export const AI_CONTEST_WINDOW = 120;
export const AI_CONTEST_WINDOW_ISLE = 240;
/** Losses in the long run that set a tile aside. */
export const AI_FUTILE_THRESH = 7;
export const AI_FUTILE_WINDOW = 600;

/** The farthest claim in a side's territory, in tiles, and how many times as far from it every rival must be. */
export const AI_TERRITORY_MAX = 120;
export const AI_TERRITORY_MARGIN = 1.6;

/** Pays for a derrick at the best free oil tile. */
export function buildDerrick(ai: AIBinding): boolean {
  return pending('buildDerrick', false);
}

/** Pays for a platform at the best free deposit at sea. */
export function buildPlatform(ai: AIBinding): boolean {
  return pending('buildPlatform', false);
}

/** Whether a tile has cost so many extractors lately that it is left alone; prunes its history. */
export function _aiTileContested(hist: number[] | undefined, now: number, isle: boolean): boolean {
  return pending('_aiTileContested', false);
}

/** Whether a building that is hostile to `side` stands within `minDist` tiles of an oil tile. */
export function _oilNearHostileBuilding(otx: number, oty: number, minDist: number, side: SideKey): boolean {
  return pending('_oilNearHostileBuilding', false);
}

/** How far a profile with a derrick reach builds derricks, in tiles. */
export function _aiDerrickReach(
  reach: NonNullable<Personality['derrickReach']>,
  now: number,
  jitter: number,
  oils: readonly Deposit[],
  isle: boolean,
): number {
  return pending('_aiDerrickReach', reach.near);
}

/** How far platforms are built in a phase, in tiles. */
export function _aiPlatformReach(phase: Phase, isle: boolean): number {
  return pending('_aiPlatformReach', 0);
}

/** The platforms wanted on an island map. */
export function _aiPlatformTargetIsle(phase: Phase, derrickTarget: number, numDerricks: number): number {
  return pending('_aiPlatformTargetIsle', 0);
}

/** The reach that a side keeps to while its platforms are raided. */
export function _aiPlatformRaidReach(reach: number, spots: readonly Deposit[]): number {
  return pending('_aiPlatformRaidReach', reach);
}

/** The extractors lost within `window` seconds, over all tiles of a loss book. */
export function _aiRecentLosses(book: ReadonlyMap<string, readonly number[]>, now: number, window: number): number {
  return pending('_aiRecentLosses', 0);
}

/** The losses of one tile within `window` seconds. */
export function _aiTileLossCount(hist: readonly number[] | undefined, now: number, window: number): number {
  return pending('_aiTileLossCount', 0);
}

/** The territory that a profile with a derrick reach claims now. */
export function _aiCalmTerritory(now: number, provoked: boolean): TerritoryStage {
  return pending('_aiCalmTerritory', { at: 0, max: 60, margin: 1.6, derricks: 0 });
}

/** The live Command Centers of the rivals of `side`, in tiles. */
export function _aiFoeCCs(buildings: readonly Building[], side: SideKey): Point[] {
  return pending('_aiFoeCCs', []);
}

/** Whether oil `dist` tiles from the Command Center lies in the side's territory, away from every rival's. */
export function _aiTerritoryOk(
  tx: number,
  ty: number,
  dist: number,
  foeCCs: readonly Point[],
  maxT: number,
  margin: number,
): boolean {
  return pending('_aiTerritoryOk', false);
}
