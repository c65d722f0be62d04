import { getById } from '../../world/entity';
import { turnBetween } from '../../world/geometry';
import { T_WATER, TILE } from '../../world/match-setup';
import type { Point, Tile } from '../../world/records/geometry';
import { field, ground } from '../../world/state';
import { areAllies } from '../../world/teams';
import type { Phase, Turn } from '../turn';
import { baseTile } from './base-tile';
import type { ChokePoint } from './memory';

/** Half the arc that is defended against a single rival, or when the two nearest rivals lie in one direction. */
const SINGLE_ARC = Math.PI / 4;
/** Rivals within this angle lie in one direction. */
const SAME_DIRECTION = Math.PI / 6;
/** When the two nearest rivals lie apart: half the arc toward all rivals, and half the arc toward the nearest one. */
const COMMON_ARC = (7 * Math.PI) / 36;
const NEAREST_ARC = Math.PI / 9;

/** Rays across the primary arc, along which the width of the land is measured. */
const RAYS = 6;
/** Where the rays begin, and how far they go in each phase; in tiles. */
const RAY_START = 4;
const RAY_REACH: Readonly<Record<Phase, number>> = { 1: 12, 2: 20, 3: 30 };
/** How far to each side the land is measured, and the width below which it is a choke point. */
const MAX_HALF_WIDTH = 14;
const CHOKE_WIDTH = 12;

// ---------------------------------------------------------------- where the threat lies

interface Rival {
  bearing: number;
  distance: number;
}

/** Works out the bearing of the threat and the arcs that defences cover. Rivals count even if they were never seen. */
export function updateDefenseArc(t: Turn): void {
  const { economy } = t;
  const rivals = findRivals(t);
  economy.defenseArcSecondary = null;
  if (rivals.length === 0) {
    economy.defenseArcPrimary = { center: 0, halfWidth: Math.PI };
    return;
  }
  economy.threatBearing = weighBearings(rivals);
  const [nearest, second] = rivals;
  if (!second) {
    economy.defenseArcPrimary = { center: nearest.bearing, halfWidth: SINGLE_ARC };
  } else if (Math.abs(turnBetween(nearest.bearing, second.bearing)) < SAME_DIRECTION) {
    economy.defenseArcPrimary = { center: meanBearing(nearest.bearing, second.bearing), halfWidth: SINGLE_ARC };
  } else {
    economy.defenseArcPrimary = { center: economy.threatBearing, halfWidth: COMMON_ARC };
    economy.defenseArcSecondary = { center: nearest.bearing, halfWidth: NEAREST_ARC };
  }
}

/** Where the Command Centers of the rivals lie, the nearest first. */
function findRivals(t: Turn): Rival[] {
  const { side, baseX, baseY } = t;
  const base: Point = getById(t.cmdCenter) ?? { x: baseX * TILE, y: baseY * TILE };
  const rivals: Rival[] = [];
  for (const e of field.entities) {
    if (e.type !== 'COMMAND_CENTER' || e.dead || areAllies(side, e.side)) continue;
    const dx = e.x - base.x;
    const dy = e.y - base.y;
    rivals.push({ bearing: Math.atan2(dy, dx), distance: Math.hypot(dx, dy) });
  }
  return rivals.sort((a, b) => a.distance - b.distance);
}

/** The nearer a rival, the more its bearing counts. */
function weighBearings(rivals: readonly Rival[]): number {
  let x = 0;
  let y = 0;
  for (const { bearing, distance } of rivals) {
    const weight = 1 / Math.max(1, distance);
    x += Math.cos(bearing) * weight;
    y += Math.sin(bearing) * weight;
  }
  return x === 0 && y === 0 ? rivals[0].bearing : Math.atan2(y, x);
}

function meanBearing(a: number, b: number): number {
  const mean = (a + b) / 2;
  // The bearings lie on both sides of ±π, so their plain mean points the opposite way.
  return Math.abs(a - b) > Math.PI ? mean + Math.PI : mean;
}

// ---------------------------------------------------------------- where the land narrows

/** Finds the narrow places on the way to the rivals. */
export function detectChokePoints(t: Turn): void {
  const { economy } = t;
  economy.chokePoints = [];
  const arc = economy.defenseArcPrimary;
  if (!arc) return;
  const base = baseTile(t, t.baseX, t.baseY);
  const grid = getPassGrid();
  for (let k = 0; k < RAYS; k++) {
    const bearing = arc.center - arc.halfWidth + (k * 2 * arc.halfWidth) / (RAYS - 1);
    const choke = narrowestOn(grid, base, bearing, RAY_REACH[t.phase]);
    if (choke) economy.chokePoints.push(choke);
  }
}

/** The narrowest place on a ray, if it is narrow enough. A ray ends at the first water. */
function narrowestOn(grid: Uint8Array, base: Tile, angle: number, reach: number): ChokePoint | null {
  let narrowest: ChokePoint | null = null;
  for (let d = RAY_START; d < reach; d++) {
    const x = Math.round(base.tx + Math.cos(angle) * d);
    const y = Math.round(base.ty + Math.sin(angle) * d);
    if (!isLand(grid, x, y)) break;
    const across = angle + Math.PI / 2;
    const width = landToward(grid, x, y, across) + landToward(grid, x, y, across + Math.PI);
    if (width < (narrowest?.width ?? CHOKE_WIDTH)) narrowest = { x, y, width };
  }
  return narrowest;
}

/** The unbroken land from a tile in one direction, the tile itself included. */
function landToward(grid: Uint8Array, x: number, y: number, angle: number): number {
  const dx = Math.cos(angle);
  const dy = Math.sin(angle);
  let land = 0;
  while (land <= MAX_HALF_WIDTH && isLand(grid, Math.round(x + dx * land), Math.round(y + dy * land))) land++;
  return land;
}

function isLand(grid: Uint8Array, x: number, y: number): boolean {
  return x >= 0 && y >= 0 && x < ground.MAP_W && y < ground.MAP_H && grid[y * ground.MAP_W + x] === 1;
}

let passGrid = new Uint8Array(0);
/** The `tileMap` from which `passGrid` was made. */
let passGridMap: Uint8Array | null = null;

/** One byte a tile: 0 for water, 1 for everything else. The land doesn't change within a match. */
export function getPassGrid(): Uint8Array {
  const { tileMap, MAP_W, MAP_H } = ground;
  if (passGridMap !== tileMap || passGrid.length !== MAP_W * MAP_H) {
    passGrid = new Uint8Array(MAP_W * MAP_H).fill(1);
    for (let i = 0; tileMap && i < tileMap.length; i++) if (tileMap[i] === T_WATER) passGrid[i] = 0;
    passGridMap = tileMap;
  }
  return passGrid;
}
