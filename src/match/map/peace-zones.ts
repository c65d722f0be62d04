import { type SideKey, TILE } from '../world/match-setup';
import type { Tile } from '../world/records/geometry';
import { ground, match } from '../world/state';
import { areAllies } from '../world/teams';

/** Where a side's start base stands. */
export interface BaseSpawn extends Tile {
  side: SideKey;
}

/** Gives every side the ground that is nearest to its start, for as long as the peace lasts. */
export function buildPeaceZones(spawns: readonly BaseSpawn[]): void {
  ground.peaceCells = null;
  ground.peaceBorders = [];
  if (match.peaceTime <= 0 || spawns.length < 2) return;
  const cells = new Array<SideKey | null>(ground.MAP_W * ground.MAP_H).fill(null);
  for (let ty = 0, i = 0; ty < ground.MAP_H; ty++) {
    for (let tx = 0; tx < ground.MAP_W; tx++, i++) cells[i] = nearestSide(spawns, tx, ty);
  }
  ground.peaceCells = cells;
  buildPeaceBorders();
}

function nearestSide(spawns: readonly BaseSpawn[], tx: number, ty: number): SideKey {
  let nearest = spawns[0];
  let nearestSq = Infinity;
  for (const spawn of spawns) {
    const distanceSq = (tx - spawn.tx) * (tx - spawn.tx) + (ty - spawn.ty) * (ty - spawn.ty);
    if (distanceSq >= nearestSq) continue;
    nearest = spawn;
    nearestSq = distanceSq;
  }
  return nearest.side;
}

/** Finds the edges between tiles whose owners are not allied. */
function buildPeaceBorders(): void {
  const { peaceCells: cells, MAP_W, MAP_H } = ground;
  const borders: [number, number, number, number][] = [];
  if (cells) {
    for (let ty = 0, i = 0; ty < MAP_H; ty++) {
      for (let tx = 0; tx < MAP_W; tx++, i++) {
        const right = (tx + 1) * TILE;
        const bottom = (ty + 1) * TILE;
        if (tx + 1 < MAP_W && isBorder(cells[i], cells[i + 1])) borders.push([right, ty * TILE, right, bottom]);
        if (ty + 1 < MAP_H && isBorder(cells[i], cells[i + MAP_W])) borders.push([tx * TILE, bottom, right, bottom]);
      }
    }
  }
  ground.peaceBorders = borders;
}

function isBorder(a: SideKey | null, b: SideKey | null): boolean {
  return a !== b && a !== null && b !== null && !areAllies(a, b);
}
