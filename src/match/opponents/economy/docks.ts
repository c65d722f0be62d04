import type { BuildingDef } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { Tile } from '../../world/records/geometry';
import type { AIBinding } from '../../world/records/opponents';

/** The tiles of the body of water with that label; 0 for land. */
export function _aiSeaBodySize(label: number): number {
  return pending('_aiSeaBodySize', 0);
}

/** How much water the ships of a dock get, 0 to 500 tiles; the dock is given by its centre column and bottom edge. */
export function _aiDockWater(cx: number, bottomY: number): number {
  return pending('_aiDockWater', 0);
}

/** Whether a dock may stand on that footprint. */
export function _aiDockSiteOk(tx: number, ty: number, w: number, h: number): boolean {
  return pending('_aiDockSiteOk', false);
}

/** The nearest water tile of a body worth a dock. */
export function _aiNearestShore(cx: number, cy: number): Tile | null {
  return pending('_aiNearestShore', null);
}

/** A spot for a dock by the nearest shore; it may queue a power plant as a step toward it. */
export function _dockByShore(ai: AIBinding, def: Readonly<BuildingDef>): Tile | null {
  return pending('_dockByShore', null);
}

/** Orders a unit home through the path queue; false when the order was refused. */
export function _aiOrderHome(u: Unit, hx: number, hy: number): boolean {
  return pending('_aiOrderHome', false);
}

/** How many ships a side keeps on a land map, given the cap so far and the water of its best dock. */
export function _aiSeaNavyCap(oldCap: number, water: number, pDef: Readonly<Personality>): number {
  return pending('_aiSeaNavyCap', oldCap);
}

/** The dock at which a hull that was saved for can be queued. */
export function _aiZeusDock(docks: readonly Building[]): Building | null {
  return pending('_aiZeusDock', null);
}

/** The weight of landing craft in the choice of ships. */
export function _aiAcvWeight(count: number, weight: number, turtle: boolean): number {
  return pending('_aiAcvWeight', weight);
}
