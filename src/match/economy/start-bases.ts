import { type BaseSpawn, buildPeaceZones } from '../map/peace-zones';
import { initAIForSlot } from '../opponents/life-cycle';
import { showTileOnce } from '../vision/fog';
import { makeBuilding, makeUnit } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SeatKey, SLOT_BASES, T_WATER, TILE } from '../world/match-setup';
import { random } from '../world/random';
import type { Point, Tile } from '../world/records/geometry';
import { getActiveSlots, getSpawnBase, resolveSpawnAssignments, type Slot } from '../world/seats';
import { ground, match, sides } from '../world/state';
import { isPlayerSide } from '../world/teams';
import { findNearestOil, getTile, inlandBase } from '../world/tiles';
import { nearestFreeTile } from './free-ground';

/** The part of the map that a side knows from the start, in tiles around its Command Center. */
const START_AREA = { w: 25, h: 22, left: 11, top: 10 };

/** How far the walk to the first derrick may lead from home, in tiles. */
const HOME_RADIUS = 40;
/** The derricks looked at for one on home land, and those near enough to be worth a crossing. */
const OIL_CANDIDATES = 12;
const OIL_NEAREST = 6;

/** How far from the middle of the map the civilian pair may end up, in tiles. */
const CIVILIAN_SEARCH = 30;

/**
 * Places every seat's start base, the peace zones, the civilian pair and the animals. Every machine of a match does it
 * alike and in this order, so that host and guests give an entity the same id.
 */
export function initGame_placeBases(): void {
  if (!match.isMultiplayer) resolveSpawnAssignments();
  const spawns: BaseSpawn[] = [];
  for (const slot of getActiveSlots()) {
    const { x: bx, y: by } = spawnTile(slot);
    spawns.push({ side: slot.side, tx: bx, ty: by });
    if (match.sandboxMode) continue;
    if (slot.type === 'ai') initAIForSlot(slot.side, bx, by);
    else createHumanBase(slot.side, bx, by);
    if (isPlayerSide(slot.side)) revealStartArea(bx, by);
  }
  buildPeaceZones(spawns);
  if (match.sandboxMode) hooks.sbOnMatchStart?.();
  placeCivilians();
  placeCritters();
}

/** An island map knows its seats' islands; elsewhere the seat has a start position, or its colour's. */
function spawnTile(slot: Slot): Point {
  const island = match.islandMaps ? ground.islandSlotPos[slot.side] : undefined;
  return (
    island ?? getSpawnBase(sides.gameSlots.indexOf(slot)) ?? inlandBase(SLOT_BASES[slot.colorIdx], match.moreOcean)
  );
}

/** The base grows towards the middle of the map, so that a start near the edge has room. */
function createHumanBase(side: SeatKey, bx: number, by: number): void {
  const inward = bx < ground.MAP_W / 2 ? 1 : -1;
  makeBuilding('COMMAND_CENTER', bx, by, side);
  makeBuilding('POWER_PLANT', bx + 4 * inward, by, side);
  const oil = firstFreeOil(bx, by);
  if (oil) makeBuilding('OIL_DERRICK', oil.tx, oil.ty, side);
  for (let i = 0; i < 3; i++) makeUnit('INFANTRY', (bx + inward) * TILE + 22 * i, (by + 4) * TILE, side);
  makeUnit('TANK', (bx - inward) * TILE, (by + 7) * TILE, side);
}

/** Shows the surroundings as ordinary vision: the first fog pass leaves them explored, not watched. */
function revealStartArea(bx: number, by: number): void {
  const left = slideInside(Math.floor(bx) - START_AREA.left, START_AREA.w, ground.MAP_W);
  const top = slideInside(Math.floor(by) - START_AREA.top, START_AREA.h, ground.MAP_H);
  for (let ty = top; ty < Math.min(top + START_AREA.h, ground.MAP_H); ty++) {
    for (let tx = left; tx < Math.min(left + START_AREA.w, ground.MAP_W); tx++) showTileOnce(ty * ground.MAP_W + tx);
  }
}

function slideInside(start: number, length: number, mapLength: number): number {
  return Math.max(0, Math.min(start, mapLength - length));
}

/** Two old friends who live in the middle of every map. Guests tell them apart by the order of their ids. */
function placeCivilians(): void {
  const home = nearestFreeTile(Math.floor(ground.MAP_W / 2), Math.floor(ground.MAP_H / 2), CIVILIAN_SEARCH, 'land');
  if (!home) return;
  const x = (home.tx + 0.5) * TILE;
  const y = (home.ty + 0.5) * TILE;
  for (const [name, offset] of [
    ['Ommet', -12],
    ['Varlo', 12],
  ] as const) {
    const civilian = makeUnit('CIVILIAN', x + offset, y, 'neutral');
    civilian.civName = name;
    civilian.civWander = true;
  }
}

function placeCritters(): void {
  for (const { type, tx, ty } of ground.critterSpawns) {
    const critter = makeUnit(type, (tx + 0.5) * TILE, (ty + 0.5) * TILE, 'neutral');
    critter.facingAngle = random() * 2 * Math.PI;
  }
}

// ---------------------------------------------------------------- the first derrick

/** The oil tile of the start derrick for a base around tile (cx, cy), or null when the map has none. */
export function firstFreeOil(cx: number, cy: number): Tile | null {
  const candidates = findNearestOil(cx, cy, OIL_CANDIDATES);
  const home = startLandReach(cx, cy, HOME_RADIUS);
  return (
    candidates.find((oil) => isFree(oil) && home?.[oil.ty * ground.MAP_W + oil.tx]) ??
    candidates.slice(0, OIL_NEAREST).find(isFree) ??
    candidates[0] ??
    null
  );
}

function isFree({ tx, ty }: Tile): boolean {
  return !ground.buildingGrid?.[ty * ground.MAP_W + tx];
}

/** Marks the land that can be walked to from a tile without leaving a circle of `r` tiles; null on water. */
function startLandReach(cx: number, cy: number, r: number): Uint8Array | null {
  const { tileMap, MAP_W, MAP_H } = ground;
  if (!tileMap || cx < 0 || cy < 0 || cx >= MAP_W || cy >= MAP_H || getTile(cx, cy) === T_WATER) return null;
  const reached = new Uint8Array(MAP_W * MAP_H);
  const open: number[] = [];
  reach(cx, cy);
  while (open.length) {
    const index = open.pop() as number;
    const tx = index % MAP_W;
    const ty = (index - tx) / MAP_W;
    reach(tx + 1, ty);
    reach(tx - 1, ty);
    reach(tx, ty + 1);
    reach(tx, ty - 1);
  }
  return reached;

  function reach(tx: number, ty: number): void {
    const index = ty * MAP_W + tx;
    if (tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H || reached[index] || getTile(tx, ty) === T_WATER) return;
    if ((tx - cx) ** 2 + (ty - cy) ** 2 > r * r) return;
    reached[index] = 1;
    open.push(index);
  }
}
