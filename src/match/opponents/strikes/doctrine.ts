import { type BuildingType, SILO_REACH_LEVEL } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import type { SideKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { field, frame } from '../../world/state';
import { areAllies } from '../../world/teams';

/*
 * What is worth a missile, and how a side protects itself against those of others. A counter-battery profile strikes
 * the enemy's launchers before anything else.
 */

// ---------------------------------------------------------------- targets

type Priorities = { readonly [type in BuildingType]?: number };

/** The order of targets, the lowest first. */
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

/** How soon a building is hit by a silo missile, -1 to 5, the lowest first. */
export function aiMissilePriority(type: BuildingType, counterBattery: boolean): number {
  return counterBattery && BATTERIES.has(type) ? -1 : (MISSILE_PRIORITY[type] ?? 5);
}

/** How soon a building is hit by a Shadow Drone, -1 to 4, the lowest first. */
export function aiDronePriority(type: BuildingType, counterBattery: boolean): number {
  return counterBattery && BATTERIES.has(type) ? -1 : (DRONE_PRIORITY[type] ?? 4);
}

/** The most own units that a blast may hit. */
const ACCEPTED_UNITS = 2;

/** Whether a blast would hit the side's friends: a building, or more units than a strike is worth. */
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
 * Every building in the order of the entity list, some of them dead. It is this frame's list plus what
 * opponents have placed since, which is quicker than searching all entities.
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

/** The most missile shields of a counter-battery profile, of any other one, and of a calm one. */
export const AI_SHIELD_CAP = 16;
export const AI_SHIELD_HIT_CAP = 6;
export const AI_CALM_SHIELD_CAP = 8;
const AI_LAUNCHERS_PER_SHIELD = 2;

/** A plant is covered by a shield within this many tiles; a new one stands this far from its plant. */
const COVERED_WITHIN = 8;
const SHIELD_OFFSET = 2.5;

/** The shields wanted, given the build check's own target and the enemy launchers known. */
export function aiShieldsWanted(base: number, enemyLaunchers: number): number {
  return Math.max(base, Math.min(AI_SHIELD_CAP, Math.ceil(enemyLaunchers / AI_LAUNCHERS_PER_SHIELD)));
}

/** The tile beside the power plant with the least cover; all places in tiles, `jitter` in [0, 1). */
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

/** The tile at a distance from a point, in a direction that `jitter` gives. */
export function besideTile({ x, y }: Readonly<Point>, distance: number, jitter: number): Point {
  const angle = jitter * 2 * Math.PI;
  return { x: Math.round(x + Math.cos(angle) * distance), y: Math.round(y + Math.sin(angle) * distance) };
}

// ---------------------------------------------------------------- launchers

/** Whether a new Missile Launcher may be started, given the levels of those the side has. */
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
