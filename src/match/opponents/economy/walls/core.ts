import { BDEF, type BuildingType } from '../../../world/buildings';
import type { SeatKey } from '../../../world/match-setup';
import { frame } from '../../../world/state';
import type { Economy } from '../memory';
import { AI_SHELL_OUTPOST, NOT_BASE } from '../turrets/shell';
import type { Footprint } from './outline';

/** Turrets against attackers on the ground. They may stand inside or outside the ring of walls. */
export const AI_WALL_GUARDS: readonly BuildingType[] = ['GUN_TURRET', 'TESLA_COIL', 'BUNKER'];

/** One building that the ring encloses. */
interface CoreFootprint extends Footprint {
  /** The distance from the Command Center, centre to centre, in tiles. */
  dist: number;
}

interface WallCore {
  footprints: CoreFootprint[];
  /** How far from the Command Center a building may stand and still belong to the core, in tiles. */
  cap: number;
}

/**
 * The buildings that the ring encloses, for a Command Center whose centre is (ccx, ccy). The lot reserved for a Tech
 * Center counts as a building. If `cap` is null, the spread of the base decides what is too far out.
 */
export function aiWallCore(
  side: SeatKey,
  ccx: number,
  ccy: number,
  cap: number | null,
  lot: Economy['tcLot'],
): WallCore {
  const footprints: CoreFootprint[] = [];
  const add = ({ tx, ty, w, h }: Footprint) =>
    footprints.push({ tx, ty, w, h, dist: Math.hypot(tx + w / 2 - ccx, ty + h / 2 - ccy) });
  if (lot) add(lot);
  for (const { dead, type, tx, ty } of frame.frameSideBuildings[side] ?? []) {
    if (dead || NOT_BASE.has(type) || AI_WALL_GUARDS.includes(type)) continue;
    add({ tx, ty, w: BDEF[type].w, h: BDEF[type].h });
  }
  const reach = cap ?? Math.max(AI_SHELL_OUTPOST, 2 * medianDistance(footprints));
  return { footprints: footprints.filter(({ dist }) => dist <= reach), cap: reach };
}

function medianDistance(footprints: readonly CoreFootprint[]): number {
  const distances = footprints.map(({ dist }) => dist).sort((a, b) => a - b);
  return distances[Math.floor(distances.length / 2)] ?? 0;
}
