import { refillFrameLists } from '../../src/match/frame-lists';
import { processPathQueue } from '../../src/match/movement/path/queue';
import { updateUnits } from '../../src/match/movement/unit-tick';
import type { Unit } from '../../src/match/world/entity';
import { buildCombatGrid, buildSpatialGrid } from '../../src/match/world/grids';
import { T_GRASS, T_WATER, TILE, type TileKind } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import type { Slot } from '../../src/match/world/seats';
import { clock, frame, ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

export const DT = 1 / 60;

/** Starts afresh on an empty meadow, always with the same seed. */
export function newStage(seats?: { [side: string]: Partial<Slot> }): void {
  emptyWorld(seats);
  seedChance(7);
}

/** Steps the units until `done`, for at most `seconds`; returns how many seconds it took. */
export function run(seconds: number, done: () => boolean = () => false): number {
  let steps = 0;
  while (steps * DT < seconds - DT / 2 && !done()) {
    clock.gameTime += DT;
    refillFrameLists(DT);
    buildSpatialGrid(frame.frameAlive);
    buildCombatGrid(frame.frameAlive, frame.frameBuildings);
    processPathQueue();
    updateUnits(DT);
    steps++;
  }
  return steps * DT;
}

/** Fills columns of the map. The tiles go into a new array, so that the game notices the change. */
export function lay(kind: TileKind, fromTx: number, toTx: number): void {
  ground.tileMap = ground.tileMap!.map((old, i) => {
    const tx = i % ground.MAP_W;
    return tx >= fromTx && tx <= toTx ? kind : old;
  });
}

export function flood(): void {
  lay(T_WATER, 0, ground.MAP_W - 1);
}

export function dryLand(fromTx: number, toTx: number): void {
  lay(T_GRASS, fromTx, toTx);
}

export function drive(unit: Unit, x: number, y: number): void {
  unit.state = 'moving';
  unit.path = [{ x, y }];
  unit.pathIdx = 0;
  unit.order.pathGoalX = Math.floor(x / TILE);
  unit.order.pathGoalY = Math.floor(y / TILE);
}
