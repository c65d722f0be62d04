import { landBodyAt } from '../../movement/path/terrain-bodies';
import { issueMove } from '../../orders/moves';
import { type Building, getLivingBuilding, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { isWalkable } from '../../world/tiles';
import { aiWaveEligible } from '../military/wave-orders';
import { notesOn } from '../notes';
import { aside } from '../places';
import type { Turn } from '../turn';

/*
 * A calm opponent's army stays at home, where it would jam the base. So only a few units stay near the Command Center.
 * The others camp outside the walls, on the side from which the enemy comes.
 */

// ---------------------------------------------------------------- the garrison

/** How many fighters a side should keep at home at match time `now`; 0 for a profile without a garrison. */
export function aiGarrisonWant({ homeGarrison }: Readonly<Personality>, now: number): number {
  if (!homeGarrison) return 0;
  const minutes = Math.floor(Math.max(0, now) / 60);
  return Math.min(homeGarrison.max, homeGarrison.base + homeGarrison.perMin * minutes);
}

/** How many fighters the home garrison lacks. */
export function aiGarrisonShort(pDef: Readonly<Personality>, now: number, fighters: number): number {
  return Math.max(0, aiGarrisonWant(pDef, now) - fighters);
}

/**
 * How many of `slots` defences may be ordered while `short` of `want` fighters are missing: none if over half are
 * missing, else at most one.
 */
export function aiGarrisonDefSlots(slots: number, short: number, want: number): number {
  if (short <= 0) return slots;
  return short > want / 2 ? 0 : Math.min(1, slots);
}

// ---------------------------------------------------------------- moving out

/** Units nearer to the Command Center than this, in tiles, are in the way. */
const AI_CALM_CAMP_HOME_TILES = 8;
/** Units spread this far around the middle of their camp, in tiles. */
const SCATTER = 2;

/** Sends idle units to the camps around the base. Runs every 20 s for a calm opponent with a known threat bearing. */
export function orderCamps(t: Turn): void {
  const { pDef, economy, calm } = t;
  const home = getLivingBuilding(t.cmdCenter);
  if (!home || economy.threatBearing === null) return;
  const camps = findCamps(t, home, economy.threatBearing);
  if (camps.length === 0) return;
  const crowd = aiCalmCampOrder(gatherCrowd(t, home), calm.calmCampFrom, TILE);
  const kept = Math.max(pDef.minDefenders, Math.floor(crowd.length * pDef.defenderPct));
  calm.calmCampFrom = new Map();
  for (let i = kept; i < crowd.length; i++) {
    const unit = crowd[i];
    const camp = camps[i % camps.length];
    calm.calmCampFrom.set(unit.id, { x: unit.x, y: unit.y });
    issueMove(unit, (camp.x + 0.5 + aside(SCATTER)) * TILE, (camp.y + 0.5 + aside(SCATTER)) * TILE, true);
  }
  const sent = calm.calmCampFrom.size;
  if (sent > 0) hooks.aiLog?.(t.side, `CALM CAMP ${sent} out to ${camps.length} camps`);
}

function findCamps(t: Turn, home: Building, bearing: number): Point[] {
  const cx = Math.floor(home.x / TILE);
  const cy = Math.floor(home.y / TILE);
  const body = landBodyAt(cx, cy);
  const canCamp = (x: number, y: number) => isWalkable(x, y, 'land') && landBodyAt(x, y) === body;
  return aiCalmCamps(cx, cy, bearing, canCamp, ground.MAP_W, ground.MAP_H, (x, y) => isInsideWalls(t, x, y));
}

function isInsideWalls({ walls }: Turn, x: number, y: number): boolean {
  return !!walls.wallInside?.[y * ground.MAP_W + x];
}

function gatherCrowd(t: Turn, home: Building): Unit[] {
  const near = AI_CALM_CAMP_HOME_TILES * TILE;
  return t.idle.filter((unit) => {
    const { x, y, type } = unit;
    if (unit.state !== 'idle' || unit.moveType !== 'land' || notesOn(unit).aiRetreating) return false;
    if (type === 'ENGINEER' || type === 'MEDIC' || !(notesOn(unit).homeGuard || aiWaveEligible(unit))) return false;
    return Math.hypot(x - home.x, y - home.y) < near || isInsideWalls(t, Math.floor(x / TILE), Math.floor(y / TILE));
  });
}

/** A unit is stuck if it is still within this many tiles of the place where it got its last camp order. */
const AI_CALM_CAMP_STUCK_TILES = 2;

/** Puts the stuck units first: they stay, and the units that stood in their way go instead. */
function aiCalmCampOrder(crowd: Unit[], from: ReadonlyMap<number, Readonly<Point>>, tile: number): Unit[] {
  const isStuck = ({ id, x, y }: Unit) => {
    const start = from.get(id);
    return start !== undefined && Math.hypot(x - start.x, y - start.y) <= AI_CALM_CAMP_STUCK_TILES * tile;
  };
  const stuck = crowd.filter(isStuck);
  return stuck.length === 0 ? crowd : [...stuck, ...crowd.filter((unit) => !stuck.includes(unit))];
}

// ---------------------------------------------------------------- where

/** The camps' distance from the base, in tiles; the angle between them; and their angles from the threat's bearing. */
const AI_CALM_CAMP_TILES = 16;
const AI_CALM_CAMP_ARC = Math.PI / 3;
const OFFSETS = [0, -AI_CALM_CAMP_ARC, AI_CALM_CAMP_ARC] as const;
/** In tiles: how far a camp may lie from its ideal place, how far it may move out past the walls, and in what steps. */
const AI_CALM_CAMP_NUDGE = 3;
const AI_CALM_CAMP_PUSH_MAX = 24;
const PUSH_STEP = 2;

/** The tiles of up to three camps around a base at (cx, cy): towards the threat and to both sides of it. */
export function aiCalmCamps(
  cx: number,
  cy: number,
  bearing: number,
  walkable: (x: number, y: number) => boolean,
  mapW: number,
  mapH: number,
  inside: (x: number, y: number) => boolean,
): Point[] {
  const camps: Point[] = [];
  const isFree = (x: number, y: number) =>
    x >= 1 && y >= 1 && x <= mapW - 2 && y <= mapH - 2 && walkable(x, y) && !inside(x, y);
  for (const offset of OFFSETS) {
    for (let push = 0; push <= AI_CALM_CAMP_PUSH_MAX; push += PUSH_STEP) {
      const r = AI_CALM_CAMP_TILES + push;
      const x = Math.round(cx + Math.cos(bearing + offset) * r);
      const y = Math.round(cy + Math.sin(bearing + offset) * r);
      const camp = nearestFree(x, y, isFree);
      if (!camp) continue;
      camps.push(camp);
      break;
    }
  }
  return camps;
}

function nearestFree(x: number, y: number, isFree: (x: number, y: number) => boolean): Point | null {
  let best: Point | null = null;
  let bestDSq = Number.POSITIVE_INFINITY;
  for (let dy = -AI_CALM_CAMP_NUDGE; dy <= AI_CALM_CAMP_NUDGE; dy++) {
    for (let dx = -AI_CALM_CAMP_NUDGE; dx <= AI_CALM_CAMP_NUDGE; dx++) {
      const dSq = dx * dx + dy * dy;
      if (dSq >= bestDSq || !isFree(x + dx, y + dy)) continue;
      best = { x: x + dx, y: y + dy };
      bestDSq = dSq;
    }
  }
  return best;
}
