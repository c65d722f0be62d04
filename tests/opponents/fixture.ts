import { refillFrameLists } from '../../src/match/frame-lists';
import { makeAIHelpers } from '../../src/match/opponents/operations';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, getById, makeBuilding } from '../../src/match/world/entity';
import { buildCombatGrid } from '../../src/match/world/grids';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import { AI_PERSONALITIES } from '../../src/match/world/personalities';
import type { AIState, AITick } from '../../src/match/world/records/opponents';
import { clock, frame, ground } from '../../src/match/world/state';

/** The seat that the opponent under test has. */
export const SIDE = 'enemy';

/** The frame and the tick as the simulation gives them to a pass, for an opponent that started at (start, start). */
export function tickOf(st: AIState, start: number, changes: Partial<AITick> = {}): AITick {
  refillFrameLists(0);
  buildCombatGrid(frame.frameAlive, frame.frameBuildings);
  const home = getById(st.cmdCenter);
  return {
    dt: 1,
    now: clock.gameTime,
    side: SIDE,
    st,
    h: makeAIHelpers(SIDE, start, start, st),
    units: frame.frameSideUnits[SIDE],
    idle: frame.frameSideIdle[SIDE],
    buildings: frame.frameSideBuildings[SIDE],
    baseX: start,
    baseY: start,
    bx: home?.x ?? start * TILE,
    by: home?.y ?? start * TILE,
    phase: st.phase,
    pDef: AI_PERSONALITIES[st.personality],
    directive: null,
    capLeft: Number.POSITIVE_INFINITY,
    crossingOpen: false,
    ...changes,
  };
}

/** A building of the player that the opponent knows. */
export function foeOf(st: AIState, type: BuildingType, tx: number, ty: number): Building {
  const building = makeBuilding(type, tx, ty, 'player');
  const { id, side, x, y } = building;
  st.knownEnemyBldgMap?.set(id, { id, side, x, y, type, time: 0 });
  return building;
}

/** A channel of sea from one column up to another, over the whole height of the map. */
export function flood(fromTx: number, toTx: number): void {
  const { tileMap, MAP_W, MAP_H } = ground;
  for (let ty = 0; ty < MAP_H; ty++) tileMap?.fill(T_WATER, ty * MAP_W + fromTx, ty * MAP_W + toTx);
}
