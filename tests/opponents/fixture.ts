import { refillFrameLists } from '../../src/match/frame-lists';
import { newOpponent, opponents, type Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, getById, makeBuilding } from '../../src/match/world/entity';
import { buildCombatGrid } from '../../src/match/world/grids';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { clock, frame, ground } from '../../src/match/world/state';

/** The side of the opponent under test. */
export const SIDE = 'enemy';

/** Seats an opponent that started at (start, start). */
export function seat(start: number, personality: PersonalityKey = 'normal'): Turn {
  const t = newOpponent(SIDE, start, start, personality);
  opponents.aiStates.set(SIDE, t);
  return t;
}

/** Sets the match's clock and the time of the opponent's turn. */
export function setTime(t: Turn, time: number): void {
  clock.gameTime = time;
  t.now = time;
}

/** Prepares a frame and returns the opponent's turn, as the simulation does. `changes` apply only to this turn. */
export function turnOf(t: Turn, changes: Partial<Turn> = {}): Turn {
  refillFrameLists(0);
  buildCombatGrid(frame.frameAlive, frame.frameBuildings);
  const home = getById(t.cmdCenter);
  return {
    ...t,
    dt: 1,
    now: clock.gameTime,
    bx: home?.x ?? t.baseX * TILE,
    by: home?.y ?? t.baseY * TILE,
    ...changes,
  };
}

/** A building of the player that the opponent knows. */
export function foeOf(t: Turn, type: BuildingType, tx: number, ty: number): Building {
  const building = makeBuilding(type, tx, ty, 'player');
  const { id, side, x, y } = building;
  t.knowledge.knownEnemyBldgMap.set(id, { id, side, x, y, type, time: 0 });
  return building;
}

/** Floods the columns from `fromTx` up to `toTx`, which itself stays dry. */
export function flood(fromTx: number, toTx: number): void {
  const { tileMap, MAP_W, MAP_H } = ground;
  for (let ty = 0; ty < MAP_H; ty++) tileMap?.fill(T_WATER, ty * MAP_W + fromTx, ty * MAP_W + toTx);
}
