import { canSeeFor, getVisionCircle, sightOf } from '../../match/vision/fog';
import { tileUnder } from '../../match/vision/queries';
import type { Building, Entity } from '../../match/world/entity';
import { type SeatKey, type SideKey, TILE } from '../../match/world/match-setup';
import { getSlot } from '../../match/world/seats';
import { cheats, clock, field, ground, match } from '../../match/world/state';
import { seatTeamKey, teamKeyOf } from '../../match/world/teams';
import { hosting } from '../net';
import type { TeamVisionGrid } from '../records/host';

/** The width and height of a grid cell, in px. */
const MP_IM_CELL = 2 * TILE;
/**
 * Tiles added to the sight of every entity. Guests show a slightly older world than the host. Where the host's fog has
 * just closed, theirs is still open, and the units there must still be visible.
 */
const MP_IM_MARGIN = 3;

/** An empty grid: places outside of a grid count as seen. */
const ALL_SEEN: TeamVisionGrid = {
  ...{ grid: new Uint8Array(), srcR: new Uint8Array(), w: 0, h: 0, tick: 0 },
  ...{ cell: MP_IM_CELL, margin: 0, exact: null },
};

/** The grid of the places that a seat may know about in this tick. */
export function mpVisionFor(side: SeatKey): TeamVisionGrid {
  return mpSeatReveals(side) ? ALL_SEEN : teamVisionOf(side);
}

/** Whether a seat has revealed the whole map by a cheat, in a match that allows cheats. */
export function mpSeatReveals(side: SeatKey): boolean {
  return match.mpAllowCheats && cheats.revealSides.has(side);
}

// ---------------------------------------------------------------- what a team sees

/** One grid serves a whole team for a whole tick. */
function teamVisionOf(side: SideKey): TeamVisionGrid {
  const vision = gridOf(side);
  if (vision.tick !== hosting.mpVisionTick) lookAround(vision, side, hosting.mpVisionTick);
  return vision;
}

function gridOf(side: SideKey): TeamVisionGrid {
  const team = teamKeyOf(getSlot(side));
  let vision = hosting.mpTeamVision.get(team);
  if (!vision) {
    vision = darkness(MP_IM_CELL, MP_IM_MARGIN);
    hosting.mpTeamVision.set(team, vision);
  }
  return vision;
}

function darkness(cell: number, margin: number): TeamVisionGrid {
  const w = Math.ceil(ground.WORLD_W / cell);
  const h = Math.ceil(ground.WORLD_H / cell);
  return { grid: new Uint8Array(w * h), srcR: new Uint8Array(w * h), w, h, tick: -1, cell, margin, exact: null };
}

function lookAround(vision: TeamVisionGrid, side: SideKey, tick: number): void {
  vision.tick = tick;
  vision.grid.fill(0);
  vision.srcR.fill(0);
  const alliance = seatTeamKey(side);
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (canSeeFor(alliance, entity)) light(vision, entity.x, entity.y, sightOf(entity));
  }
}

function light({ grid, srcR, w, h, cell, margin }: TeamVisionGrid, x: number, y: number, tiles: number): void {
  const cx = Math.floor(x / cell);
  const cy = Math.floor(y / cell);
  const radius = Math.ceil(((tiles + margin) * TILE) / cell);
  if (cx >= 0 && cy >= 0 && cx < w && cy < h) {
    // Many units may stand in one cell: a circle is skipped if one from the same cell was at least as wide.
    const source = cy * w + cx;
    if (srcR[source] > radius) return;
    srcR[source] = radius + 1;
  }
  const halves = getVisionCircle(radius);
  const bottom = Math.min(h - 1, cy + radius);
  for (let row = Math.max(0, cy - radius); row <= bottom; row++) {
    const half = halves[Math.abs(row - cy)];
    const left = Math.max(0, cx - half);
    const right = Math.min(w - 1, cx + half);
    if (left <= right) grid.fill(1, row * w + left, row * w + right + 1);
  }
}

// ---------------------------------------------------------------- what lies in it

/** Whether a place is seen. Places off the grid count as seen, so that guests are told of everything out there. */
export function mpSeatSees(x: number, y: number, { grid, w, h, cell }: TeamVisionGrid): boolean {
  const cx = Math.floor(x / cell);
  const cy = Math.floor(y / cell);
  return cx < 0 || cy < 0 || cx >= w || cy >= h || grid[cy * w + cx] === 1;
}

/** Whether any part of a building is seen. */
export function mpSeatSeesBuilding({ x, y, w, h }: Building, vision: TeamVisionGrid): boolean {
  return mpSeatSeesArea(x, y, w || TILE, h || TILE, vision);
}

/** Whether any part of a `w` × `h` px area around a place is seen. */
export function mpSeatSeesArea(x: number, y: number, w: number, h: number, vision: TeamVisionGrid): boolean {
  const { cell } = vision;
  const right = Math.floor((x + w / 2 - 1) / cell);
  const bottom = Math.floor((y + h / 2 - 1) / cell);
  for (let cy = Math.floor((y - h / 2) / cell); cy <= bottom; cy++) {
    for (let cx = Math.floor((x - w / 2) / cell); cx <= right; cx++) {
      if (mpSeatSees(cx * cell, cy * cell, vision)) return true;
    }
  }
  return false;
}

// ---------------------------------------------------------------- what the match decides by

/** How often the sight for `seatSees` is renewed: as often as the fog of the host's own player. */
const LOOKS_PER_SECOND = 15;

/** Whether a guest's automatic weapons see a target now. They see as far as those of the host's own player. */
export function seatSees(side: SideKey, target: Entity): boolean {
  const vision = gridOf(side);
  vision.exact ??= darkness(TILE, 0);
  const { exact } = vision;
  const moment = Math.floor(clock.gameTime * LOOKS_PER_SECOND);
  if (exact.tick !== moment) lookAround(exact, side, moment);
  const tile = tileUnder(target.x, target.y);
  return exact.grid[tile] === 1 || (target.isBuilding && mpSeatSeesBuilding(target, exact));
}
