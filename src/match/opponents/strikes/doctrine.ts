import { type BuildingType, SILO_REACH_LEVEL } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import type { SideKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { field, frame } from '../../world/state';
import { areAllies } from '../../world/teams';

/*
 * Which buildings a side fires missiles at, and how it protects itself against enemy missiles. Profiles with
 * `counterBattery` attack enemy launchers before anything else.
 */

// ---------------------------------------------------------------- targets

type Priorities = { readonly [type in BuildingType]?: number };

/** The order of targets; the lowest number comes first. */
// biome-ignore format: a line reads as one rank
const MISSILE_PRIORITY: Priorities = {
  POWER_PLANT: 0, NUCLEAR_PLANT: 0,
  VEHICLE_FACTORY: 1, BARRACKS: 1, AIRFIELD: 1, EXPERIMENTAL_FACTORY: 1, MISSILE_LAUNCHER: 1, SHADOW_LAUNCHER: 1,
  TESLA_COIL: 2, SAM_TOWER: 2, GUN_TURRET: 2, AA_TURRET: 2,
  OIL_DERRICK: 3,
  COMMAND_CENTER: 4,
};
// biome-ignore format: as above
const DRONE_PRIORITY: Priorities = {
  POWER_PLANT: 0,
  TESLA_COIL: 1, SAM_TOWER: 1, GUN_TURRET: 1, AA_TURRET: 1,
  VEHICLE_FACTORY: 2, BARRACKS: 2, AIRFIELD: 2,
  COMMAND_CENTER: 3,
};
const BATTERIES: ReadonlySet<BuildingType> = new Set<BuildingType>(['MISSILE_LAUNCHER', 'TACTICAL_LAUNCHER']);

/** The rank of a building as a target for silo missiles, from -1 (first) to 5 (last). */
export function aiMissilePriority(type: BuildingType, counterBattery: boolean): number {
  return counterBattery && BATTERIES.has(type) ? -1 : (MISSILE_PRIORITY[type] ?? 5);
}

/** The rank of a building as a target for Shadow Drones, from -1 (first) to 4 (last). */
export function aiDronePriority(type: BuildingType, counterBattery: boolean): number {
  return counterBattery && BATTERIES.has(type) ? -1 : (DRONE_PRIORITY[type] ?? 4);
}

/** The most friendly units that a blast may hit. */
const ACCEPTED_UNITS = 2;

/** Whether a blast would hit a friendly building, or more than `ACCEPTED_UNITS` friendly units. */
export function aiBlastHitsFriends(side: SideKey, x: number, y: number, r: number): boolean {
  let units = 0;
  for (const entity of combatQuery(x, y, r)) {
    if (entity.dead || entity.side === 'neutral' || !areAllies(side, entity.side)) continue;
    if ((entity.x - x) ** 2 + (entity.y - y) ** 2 > r * r) continue;
    if (entity.isBuilding || ++units > ACCEPTED_UNITS) return true;
  }
  return false;
}

/**
 * All buildings in the order of the entity list, including some dead ones. Takes this frame's list and adds the
 * buildings placed since it was made: this is quicker than searching all entities.
 */
export function aiBuildingsInEntityOrder(): readonly Building[] {
  const listed = frame.frameBuildings;
  const { entities } = field;
  const { idMark } = listed;
  if (idMark === undefined) return entities.filter((entity) => entity.isBuilding);
  let first = entities.length;
  while (first > 0 && entities[first - 1].id >= idMark) first--;
  const placed = entities.slice(first).filter((entity) => entity.isBuilding);
  return placed.length > 0 ? [...listed, ...placed] : listed;
}

// ---------------------------------------------------------------- shields

/**
 * The most missile shields for a profile with `counterBattery`, for an ordinary one, and for a calm one. Late in a
 * match, a calm side may want more: see `aiCalmShieldLate`.
 */
export const AI_SHIELD_CAP = 16;
export const AI_SHIELD_HIT_CAP = 6;
export const AI_CALM_SHIELD_CAP = 8;
const AI_LAUNCHERS_PER_SHIELD = 2;

/** A shield covers a power plant within this many tiles. A new shield is placed this many tiles from its plant. */
const COVERED_WITHIN = 8;
const SHIELD_OFFSET = 2.5;

/** How many shields the side wants: at least `base`, and more if it knows many enemy launchers. */
export function aiShieldsWanted(base: number, enemyLaunchers: number): number {
  return Math.max(base, Math.min(AI_SHIELD_CAP, Math.ceil(enemyLaunchers / AI_LAUNCHERS_PER_SHIELD)));
}

/**
 * The tile for a new shield, beside the power plant that has the fewest shields around it. All places are in tiles,
 * `jitter` is in [0, 1).
 */
export function aiShieldSpot(plants: readonly Point[], shields: readonly Point[], jitter: number): Point | null {
  let barest: Point | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const plant of plants) {
    const cover = shields.filter(({ x, y }) => Math.hypot(x - plant.x, y - plant.y) <= COVERED_WITHIN).length;
    if (cover >= least) continue;
    barest = plant;
    least = cover;
  }
  return barest && besideTile(barest, SHIELD_OFFSET, jitter);
}

/** The tile `distance` tiles away from a point; `jitter` chooses the direction. */
export function besideTile({ x, y }: Readonly<Point>, distance: number, jitter: number): Point {
  const angle = jitter * 2 * Math.PI;
  return { x: Math.round(x + Math.cos(angle) * distance), y: Math.round(y + Math.sin(angle) * distance) };
}

// ---------------------------------------------------------------- launchers

/**
 * Whether the side may build another Missile Launcher. With `counterBattery`, it first upgrades the reach of those that
 * it has.
 */
export function aiMayBuildLauncher(levels: readonly number[], counterBattery: boolean): boolean {
  return !counterBattery || levels.every((level) => level >= SILO_REACH_LEVEL);
}

/** What the side needs next against enemy launchers. */
export function aiCounterBatteryNeed(
  shields: number,
  shieldsWanted: number,
  enemyLaunchers: number,
  launcherLevels: readonly number[],
  shieldCost: number,
  upgradeCost: number,
): { goal: 'MISSILE_SHIELD' | 'MISSILE_LAUNCHER'; cost: number } | null {
  if (enemyLaunchers > 0 && shields < shieldsWanted) return { goal: 'MISSILE_SHIELD', cost: shieldCost };
  const isOutranged = launcherLevels.some((level) => level < SILO_REACH_LEVEL);
  return isOutranged ? { goal: 'MISSILE_LAUNCHER', cost: upgradeCost } : null;
}
