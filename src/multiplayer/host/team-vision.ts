import { canSeeFor, getVisionCircle, sightOf } from '../../match/vision/fog';
import type { Building } from '../../match/world/entity';
import { type SeatKey, type SideKey, TILE } from '../../match/world/match-setup';
import { getSlot } from '../../match/world/seats';
import { cheats, field, ground, match } from '../../match/world/state';
import { seatTeamKey, teamKeyOf } from '../../match/world/teams';
import { hosting } from '../net';

/** What a team sees, in square cells, with some slack: nothing that its own fog shows is missing. */
export interface TeamVisionGrid {
  /** 1 where it sees. */
  grid: Uint8Array;
  /** The widest circle drawn around each cell in this tick and one more, so that a narrower one needn't be drawn. */
  srcR: Uint8Array;
  /** Cells. */
  w: number;
  h: number;
  /** The tick that it shows. */
  tick: number;
}

/** Tiles. */
const MP_IM_CELL = 2;
const CELL = MP_IM_CELL * TILE;

/** So many tiles farther than it really sees, since a guest's picture is older than the host's. */
const MP_IM_MARGIN = 3;

/** Everything lies off this one, and what does counts as seen. */
const ALL_SEEN: TeamVisionGrid = { grid: new Uint8Array(), srcR: new Uint8Array(), w: 0, h: 0, tick: 0 };

/** What a seat may know of places in this tick. */
export function mpVisionFor(side: SeatKey): TeamVisionGrid {
  return mpSeatReveals(side) ? ALL_SEEN : teamVisionOf(side);
}

/** Whether a seat has the whole map revealed, in a match that allows it. */
export function mpSeatReveals(side: SeatKey): boolean {
  return match.mpAllowCheats && cheats.revealSides.has(side);
}

// ---------------------------------------------------------------- what a team sees

/** One grid serves a whole team for a whole tick. */
function teamVisionOf(side: SideKey): TeamVisionGrid {
  const team = teamKeyOf(getSlot(side));
  let vision = hosting.mpTeamVision.get(team);
  if (!vision) {
    vision = darkness();
    hosting.mpTeamVision.set(team, vision);
  }
  if (vision.tick !== hosting.mpVisionTick) lookAround(vision, side);
  return vision;
}

function darkness(): TeamVisionGrid {
  const w = Math.ceil(ground.MAP_W / MP_IM_CELL);
  const h = Math.ceil(ground.MAP_H / MP_IM_CELL);
  return { grid: new Uint8Array(w * h), srcR: new Uint8Array(w * h), w, h, tick: -1 };
}

function lookAround(vision: TeamVisionGrid, side: SideKey): void {
  vision.tick = hosting.mpVisionTick;
  vision.grid.fill(0);
  vision.srcR.fill(0);
  const alliance = seatTeamKey(side)!;
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i]!;
    if (canSeeFor(alliance, entity)) light(vision, entity.x, entity.y, sightOf(entity));
  }
}

function light({ grid, srcR, w, h }: TeamVisionGrid, x: number, y: number, tiles: number): void {
  const cx = Math.floor(x / CELL);
  const cy = Math.floor(y / CELL);
  const radius = Math.ceil((tiles + MP_IM_MARGIN) / MP_IM_CELL);
  if (cx >= 0 && cy >= 0 && cx < w && cy < h) {
    // An army that stands close together has many eyes in one cell.
    const source = cy * w + cx;
    if (srcR[source]! > radius) return;
    srcR[source] = radius + 1;
  }
  const halves = getVisionCircle(radius);
  const bottom = Math.min(h - 1, cy + radius);
  for (let row = Math.max(0, cy - radius); row <= bottom; row++) {
    const half = halves[Math.abs(row - cy)]!;
    const left = Math.max(0, cx - half);
    const right = Math.min(w - 1, cx + half);
    if (left <= right) grid.fill(1, row * w + left, row * w + right + 1);
  }
}

// ---------------------------------------------------------------- what lies in it

/** Whether a place is seen. Off the grid counts as seen: nobody hides there, and nothing there may get lost. */
export function mpSeatSees(x: number, y: number, { grid, w, h }: TeamVisionGrid): boolean {
  const cx = Math.floor(x / CELL);
  const cy = Math.floor(y / CELL);
  return cx < 0 || cy < 0 || cx >= w || cy >= h || grid[cy * w + cx] === 1;
}

/** Whether any part of a building is seen. */
export function mpSeatSeesBuilding({ x, y, w, h }: Building, vision: TeamVisionGrid): boolean {
  return mpSeatSeesArea(x, y, w || TILE, h || TILE, vision);
}

/** Whether any part of so many px around a place is seen. */
export function mpSeatSeesArea(x: number, y: number, w: number, h: number, vision: TeamVisionGrid): boolean {
  const right = Math.floor((x + w / 2 - 1) / CELL);
  const bottom = Math.floor((y + h / 2 - 1) / CELL);
  for (let cy = Math.floor((y - h / 2) / CELL); cy <= bottom; cy++) {
    for (let cx = Math.floor((x - w / 2) / CELL); cx <= right; cx++) {
      if (mpSeatSees(cx * CELL, cy * CELL, vision)) return true;
    }
  }
  return false;
}

/** Whether a player sees a place, for what the match itself decides by it. Off the map there is nothing to see. */
export function seatSees(side: SideKey, x: number, y: number): boolean {
  const { grid, w, h } = teamVisionOf(side);
  const cx = Math.floor(x / CELL);
  const cy = Math.floor(y / CELL);
  return cx >= 0 && cy >= 0 && cx < w && cy < h && grid[cy * w + cx] === 1;
}
