import type { Building } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { field } from '../../world/state';
import { areAllies } from '../../world/teams';
import { aiCanTarget } from '../knowledge/sight';
import type { Turn } from '../turn';
import { besideTile } from './doctrine';

// ---------------------------------------------------------------- when

/** The match times, in seconds, from which a side may build a launcher, give one a warhead, and give one a Splitter. */
const AI_MISSILE_LAUNCHER_EARLIEST = 360;
const AI_NUKE_EARLIEST = 780;
const AI_SPLITTER_EARLIEST = 1200;

export function aiMissileLauncherAllowed(now: number): boolean {
  return now >= AI_MISSILE_LAUNCHER_EARLIEST;
}

export function aiNukeAllowed(now: number): boolean {
  return now >= AI_NUKE_EARLIEST;
}

export function aiSplitterAllowed(now: number): boolean {
  return now >= AI_SPLITTER_EARLIEST;
}

// ---------------------------------------------------------------- where

/**
 * A launcher stands at most this many tiles from one of the side's buildings, toward the enemy. These shares of that
 * distance are tried.
 */
const AI_LAUNCHER_STEP = 10;
const STEPS = [0, 0.5, 1] as const;
/** No launcher stands this near to an enemy building, in tiles. */
const AI_LAUNCHER_EXCL = 10;
/** A launcher is placed this far beside the chosen site, in tiles, so that two don't claim the same tile. */
const SITE_OFFSET = 1.5;

interface Site extends Point {
  hits: number;
  fromHome: number;
}

/**
 * Finds a site for a launcher that is not too close to the enemy: the one nearest home that reaches at least half as
 * many targets as the best site. All places are in tiles, `jitter` is in [0, 1).
 */
export function aiLauncherSpot(
  home: Point,
  own: readonly Point[],
  foe: readonly Point[],
  reach: number,
  jitter: number,
): Point | null {
  const sites: Site[] = [];
  let mostHits = 0;
  for (const from of own) {
    const nearest = nearestTo(from, foe);
    if (!nearest) return null;
    const way = Math.hypot(nearest.x - from.x, nearest.y - from.y);
    if (way === 0) continue;
    for (const share of STEPS) {
      const step = (AI_LAUNCHER_STEP * share) / way;
      const x = from.x + (nearest.x - from.x) * step;
      const y = from.y + (nearest.y - from.y) * step;
      const hits = countHits(x, y, foe, reach);
      if (hits > 0) sites.push({ x, y, hits, fromHome: Math.hypot(x - home.x, y - home.y) });
      mostHits = Math.max(mostHits, hits);
    }
  }
  let best: Site | null = null;
  for (const site of sites) {
    if (site.hits * 2 >= mostHits && (!best || site.fromHome < best.fromHome)) best = site;
  }
  return best && besideTile(best, SITE_OFFSET, jitter);
}

function nearestTo({ x, y }: Point, points: readonly Point[]): Point | null {
  let nearest: Point | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const point of points) {
    const distance = (point.x - x) ** 2 + (point.y - y) ** 2;
    if (distance >= least) continue;
    nearest = point;
    least = distance;
  }
  return nearest;
}

/** Counts the enemy points within reach; returns 0 if any of them is too near. */
function countHits(x: number, y: number, foe: readonly Point[], reach: number): number {
  let hits = 0;
  for (const point of foe) {
    const distance = (point.x - x) ** 2 + (point.y - y) ** 2;
    if (distance < AI_LAUNCHER_EXCL ** 2) return 0;
    if (distance <= reach * reach) hits++;
  }
  return hits;
}

/** Whether the side already has a Missile Launcher. If so, it doesn't build another one that reaches no enemy. */
export function aiLauncherOutOfReachFull(buildings: readonly Building[], side: SideKey): boolean {
  return buildings.some((building) => building.type === 'MISSILE_LAUNCHER' && building.side === side && !building.dead);
}

// ---------------------------------------------------------------- Splitters

/** One Splitter is wanted for this many enemy missile defences. */
const AI_SPLITTER_PER_DEFENCE = 3;

/** Counts the enemy missile defences that the side knows. */
export function aiEnemyMissileDefence(t: Turn): number {
  let count = 0;
  for (const entity of field.entities) {
    const isDefence = entity.isBuilding
      ? entity.type === 'MISSILE_SHIELD' && !entity.constructing
      : entity.def.interceptors !== undefined;
    if (isDefence && !entity.dead && !areAllies(t.side, entity.side) && aiCanTarget(t, entity)) count++;
  }
  return count;
}

/** How many Splitters the side wants against the enemy's missile defences; at most one for each silo with a warhead. */
export function aiSplittersWanted(silos: number, defences: number): number {
  return Math.min(silos, Math.ceil(defences / AI_SPLITTER_PER_DEFENCE));
}
