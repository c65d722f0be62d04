import type { BuildingType } from '../../../world/buildings';
import { getById } from '../../../world/entity';
import { turnBetween } from '../../../world/geometry';
import { TILE } from '../../../world/match-setup';
import { random } from '../../../world/random';
import type { Point } from '../../../world/records/geometry';
import { ground } from '../../../world/state';
import type { Turn } from '../../turn';
import { aiQueuedAt } from '../placement-queue';

/** Where the search for a place for the next defence begins, in tiles. */
interface ShellSpot extends Point {
  sector: number;
}

/*
 * A careful side puts its ground defences in a shell around the base: the sectors toward the threat fill up first, then
 * each other sector gets one defence.
 */

/** The defences of the shell, and how far each of them covers it, in tiles. */
const SHELL_RANGE: { readonly [type in BuildingType]?: number } = { GUN_TURRET: 5, TESLA_COIL: 7, BUNKER: 5 };
const COVER_TYPES = Object.keys(SHELL_RANGE) as BuildingType[];
const DEFAULT_RANGE = 5;

/** Building types that don't count when the edge of the base and its cover are measured. */
export const NOT_BASE: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'AA_TURRET',
  'SAM_TOWER',
  'ARTILLERY_TOWER',
  'MISSILE_SHIELD',
  'MISSILE_LAUNCHER',
  'SHADOW_LAUNCHER',
  'TACTICAL_LAUNCHER',
  'OIL_DERRICK',
  'OIL_PLATFORM',
  'WALL',
]);

const AI_SHELL_SECTORS = 12;
const SECTOR_ANGLE = (2 * Math.PI) / AI_SHELL_SECTORS;
/** A sector this near to the threat's bearing is part of the front. */
const AI_SHELL_FRONT = Math.PI / 3;
/**
 * The least and the greatest distance of a sector's edge from the middle of the base, in tiles. For a wide base, the
 * greatest distance is larger.
 */
const AI_SHELL_MIN_EDGE = 8;
export const AI_SHELL_OUTPOST = 25;
/** No defence stands within this many tiles of the map's border. */
const AI_SHELL_EDGE_MARGIN = 3;
/** A sector's cover is counted at a point this far beyond its edge, in tiles. */
const COVER_POINT = 2;
/** Defences stand within this share of their sector's angle, around its middle line. */
const SPREAD = 0.6;
/** Defences that each sector of the front and of the flanks should have. */
const WANTED = { front: 3, flank: 1 };
/** Two angles this close are equal. */
const SAME_ANGLE = 1e-9;

/** Where the next ground defence should go in the shell around the base. */
export function shellSpot(t: Turn, type: BuildingType): ShellSpot | null {
  const { economy, buildings } = t;
  const commandCenter = getById(t.cmdCenter);
  if (!commandCenter) return null;
  const core: Point[] = [];
  const guards: (Point & { r: number })[] = [];
  for (const b of buildings) {
    if (b.dead || NOT_BASE.has(b.type)) continue;
    const x = b.x / TILE;
    const y = b.y / TILE;
    const r = SHELL_RANGE[b.type];
    if (r === undefined) core.push({ x, y });
    else guards.push({ x, y, r });
  }
  // Ordered defences count, too. Otherwise one build check would put them all into the same gap.
  for (const { type: queued, x, y } of aiQueuedAt(t, COVER_TYPES)) {
    guards.push({ x: x / TILE, y: y / TILE, r: SHELL_RANGE[queued] ?? DEFAULT_RANGE });
  }
  const range = SHELL_RANGE[type] ?? DEFAULT_RANGE;
  const bounds = { w: ground.MAP_W, h: ground.MAP_H };
  const { x, y } = commandCenter;
  return aiShellSpot(x / TILE, y / TILE, core, guards, economy.threatBearing ?? 0, WANTED, range, random(), bounds);
}

/** A place in the weakest sector of the shell. Positions are in tiles, and `jitter` is in [0, 1). */
export function aiShellSpot(
  cx: number,
  cy: number,
  core: readonly Point[],
  guards: readonly (Point & { r: number })[],
  threat: number,
  want: { front: number; flank: number },
  range: number,
  jitter: number,
  bounds: { w: number; h: number },
): ShellSpot | null {
  const edges = sectorEdges(cx, cy, core);
  const standOff = Math.max(2, Math.round(range / 2));
  const at = (r: number, angle: number) => ({ x: cx + Math.cos(angle) * r, y: cy + Math.sin(angle) * r });
  let best: { sector: number; deficit: number; off: number } | null = null;
  for (let sector = 0; sector < AI_SHELL_SECTORS; sector++) {
    const angle = middleOf(sector);
    if (!isInside(at(edges[sector] + standOff, angle), bounds)) continue;
    const off = Math.abs(turnBetween(angle, threat));
    const wanted = off <= AI_SHELL_FRONT + SAME_ANGLE ? want.front : want.flank;
    const deficit = wanted - countCover(guards, at(edges[sector] + COVER_POINT, angle));
    const isWeaker = !best || deficit > best.deficit || (deficit === best.deficit && off < best.off - SAME_ANGLE);
    if (isWeaker) best = { sector, deficit, off };
  }
  if (!best) return null;
  const { sector } = best;
  const distance = edges[sector] + standOff;
  const spread = at(distance, middleOf(sector) + (jitter - 0.5) * SECTOR_ANGLE * SPREAD);
  const spot = isInside(spread, bounds) ? spread : at(distance, middleOf(sector));
  return { x: Math.round(spot.x), y: Math.round(spot.y), sector };
}

/** How far the base reaches in each sector. A single far outpost doesn't widen the shell. */
function sectorEdges(cx: number, cy: number, core: readonly Point[]): number[] {
  const edges = new Array<number | null>(AI_SHELL_SECTORS).fill(null);
  const distances: number[] = [];
  for (const { x, y } of core) {
    const distance = Math.hypot(x - cx, y - cy);
    const sector = Math.floor((Math.atan2(y - cy, x - cx) + Math.PI) / SECTOR_ANGLE);
    distances.push(distance);
    const index = Math.min(AI_SHELL_SECTORS - 1, sector);
    edges[index] = Math.max(edges[index] ?? 0, distance);
  }
  distances.sort((a, b) => a - b);
  const median = distances[Math.floor(distances.length / 2)] ?? 0;
  const most = Math.max(AI_SHELL_OUTPOST, 2 * median);
  return edges.map((edge) => Math.min(most, Math.max(AI_SHELL_MIN_EDGE, edge ?? median)));
}

/** The bearing of a sector's middle line. */
function middleOf(sector: number): number {
  return (sector + 0.5) * SECTOR_ANGLE - Math.PI;
}

function countCover(guards: readonly (Point & { r: number })[], at: Point): number {
  let cover = 0;
  for (const { x, y, r } of guards) if (Math.hypot(x - at.x, y - at.y) <= r) cover++;
  return cover;
}

function isInside({ x, y }: Point, bounds: { w: number; h: number }): boolean {
  const m = AI_SHELL_EDGE_MARGIN;
  return x >= m && y >= m && x < bounds.w - m && y < bounds.h - m;
}
