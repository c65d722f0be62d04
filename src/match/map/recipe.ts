import { MAP_MODES, type MapModeKey, SLOT_BASES, TEAMS } from '../world/match-setup';
import type { MapRecipe, MapStart } from '../world/records/ground';
import { match } from '../world/state';
import { isRecord, type Unchecked } from '../world/unchecked';
import type { MapPlan } from './generator/plan';

/** The width and height of a Command Center, in tiles. */
const START_SIZE = 3;

const HIGHEST_SEED = 0xffffffff;

/** What is saved with a map, so that it can be fitted to other players later. */
export function recipeOf({ seed, oilRich, seats, bases }: MapPlan): MapRecipe {
  const starts = seats.map(({ position, team }) => ({ ...bases[position], position, team }));
  return { seed, mapMode: match.mapMode, oilRich, starts };
}

/**
 * Whether a map made from this recipe is fair to the current players. Each of them needs one of the recipe's starts,
 * since only those have oil and room. On team islands, that start must have been made for the player's team.
 */
export function suitsPlayers({ starts }: MapRecipe, { seats, bases, teamIslands }: MapPlan): boolean {
  return seats.every(({ position, team }) => {
    const { x, y } = bases[position];
    return starts.some((start) => start.x === x && start.y === y && (!teamIslands || start.team === team));
  });
}

/** Whether the shape of the land depends on the players and their teams, as on a mirrored map. */
export function dependsOnPlayers({ mapMode }: MapRecipe): boolean {
  return mapMode === 'mirror' || mapMode === 'team-island';
}

/** Checks a recipe from outside; returns undefined if any part of it is wrong. */
export function readRecipe(sent: unknown, size: number): MapRecipe | undefined {
  if (!isRecord<MapRecipe>(sent)) return undefined;
  const { seed, mapMode, oilRich, starts } = sent;
  if (!isWhole(seed, 1, HIGHEST_SEED) || !isMapMode(mapMode) || typeof oilRich !== 'boolean') return undefined;
  if (!Array.isArray(starts) || starts.length === 0 || starts.length > SLOT_BASES.length) return undefined;
  if (!starts.every((start): start is MapStart => isRecord<MapStart>(start) && isStart(start, size))) return undefined;
  return { seed, mapMode, oilRich, starts: starts.map(({ x, y, position, team }) => ({ x, y, position, team })) };
}

function isStart({ x, y, position, team }: Unchecked<MapStart>, size: number): boolean {
  const last = size - START_SIZE;
  return (
    isWhole(x, 0, last) && isWhole(y, 0, last) && isWhole(position, 0, SLOT_BASES.length - 1) && isWhole(team, 0, TEAMS)
  );
}

function isMapMode(sent: unknown): sent is MapModeKey {
  return typeof sent === 'string' && Object.hasOwn(MAP_MODES, sent);
}

function isWhole(sent: unknown, least: number, most: number): sent is number {
  return Number.isInteger(sent) && (sent as number) >= least && (sent as number) <= most;
}
