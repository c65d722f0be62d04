import { carrierWingScan, isAirBase } from '../../air/bases';
import { invalidateRadarCache } from '../../vision/fog';
import { forgetBuilding } from '../../vision/remembered-buildings';
import { type Entity, getById, vanish } from '../../world/entity';
import { clock, field, selection } from '../../world/state';
import { markBuildingGrid } from '../../world/tiles';
import { sbOn } from '../mode';
import { sbPick } from './touch';

/** Removes a unit or building and everything inside it, without the effects of a death. */
export function sbRemove(entity: Entity): boolean {
  if (entity.dead) return false;
  if (entity.isBuilding) {
    markBuildingGrid(entity, false);
    forgetBuilding(entity);
  }
  vanish(entity);
  for (const id of [...(entity.garrisoned ?? []), ...(entity.cargo ?? []), ...(entity.drones?.droneIds ?? [])]) {
    const held = getById(id);
    if (held) sbRemove(held);
  }
  // Parked aircraft are removed, too. Those in the air find another base.
  if (isAirBase(entity)) for (const jet of carrierWingScan(entity)) if (jet.state === 'docked') sbRemove(jet);
  selection.selectedIds.delete(entity.id);
  invalidateRadarCache();
  clock.uiDirty = true;
  return true;
}

/** Removes the unit, building or animal at a point; false when there is none. */
export function sbDeleteAt(wx: number, wy: number): boolean {
  const entity = sbOn() ? sbPick(wx, wy) : null;
  return entity !== null && sbRemove(entity);
}

/** Removes all sides' units and buildings between two corners, and returns their number. */
export function sbDeleteBox(x0: number, y0: number, x1: number, y1: number): number {
  const [left, right] = [Math.min(x0, x1), Math.max(x0, x1)];
  const [top, bottom] = [Math.min(y0, y1), Math.max(y0, y1)];
  return removeAll(({ x, y }) => x >= left && x <= right && y >= top && y <= bottom);
}

/**
 * Removes all units and buildings that `isMeant` accepts, and returns their number. Units inside them are removed, too,
 * but not counted. Animals and civilians belong to the map and stay.
 */
export function removeAll(isMeant: (entity: Entity) => boolean): number {
  if (!sbOn()) return 0;
  const meant = field.entities.filter(
    (entity) => entity.side !== 'neutral' && entity.state !== 'garrisoned' && isMeant(entity),
  );
  return meant.filter(sbRemove).length;
}
