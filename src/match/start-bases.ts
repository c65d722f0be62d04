import { placeStartBase } from './economy/start-base';
import { type BaseSpawn, buildPeaceZones } from './map/peace-zones';
import { initAIForSlot } from './opponents/life-cycle';
import { showTileOnce } from './vision/fog';
import { makeUnit } from './world/entity';
import { SLOT_BASES, TILE } from './world/match-setup';
import { random } from './world/random';
import type { Point } from './world/records/geometry';
import { getActiveSlots, type Slot } from './world/seats';
import { getSpawnBase, inlandBase } from './world/start-positions';
import { ground, match } from './world/state';
import { isPlayerSide } from './world/teams';
import { nearestFreeTile } from './world/tiles';

/** The part of the map that a side knows from the start, in tiles around its Command Center. */
const START_AREA = { w: 25, h: 22, left: 11, top: 10 };

/** How far from the middle of the map the civilian pair may end up, in tiles. */
const CIVILIAN_SEARCH = 30;

/**
 * Places every seat's start base, the peace zones, the civilian pair and the animals. Every machine in a match does
 * this in the same order, so that host and guests give an entity the same id.
 */
export function initGame_placeBases(): void {
  const spawns: BaseSpawn[] = [];
  for (const slot of getActiveSlots()) {
    const { x: bx, y: by } = spawnTile(slot);
    spawns.push({ side: slot.side, tx: bx, ty: by });
    if (match.sandboxMode) continue;
    if (slot.type === 'ai') initAIForSlot(slot.side, bx, by);
    else placeStartBase(slot.side, bx, by);
    if (isPlayerSide(slot.side)) revealStartArea(bx, by);
  }
  buildPeaceZones(spawns);
  placeCivilians();
  placeCritters();
}

/**
 * On an island map, the seat's island. Elsewhere its start position or, if it has none, the usual one for its colour.
 */
function spawnTile(slot: Slot): Point {
  const island = match.islandMaps ? ground.islandSlotPos[slot.side] : undefined;
  return (
    island ?? getSpawnBase(match.gameSlots.indexOf(slot)) ?? inlandBase(SLOT_BASES[slot.colorIdx], match.moreOcean)
  );
}

/**
 * Shows the surroundings as if a unit had been there: after the first fog update they are explored, no longer visible.
 */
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
    civilian.creature!.civName = name;
    civilian.creature!.civWander = true;
  }
}

function placeCritters(): void {
  for (const { type, tx, ty } of ground.critterSpawns) {
    const critter = makeUnit(type, (tx + 0.5) * TILE, (ty + 0.5) * TILE, 'neutral');
    critter.facingAngle = random() * 2 * Math.PI;
  }
}
