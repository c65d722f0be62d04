import { carrierWingScan, isAirBase } from '../../air/bases';
import { invalidateRadarCache } from '../../vision/fog';
import { forgetBuilding } from '../../vision/remembered-buildings';
import { type Entity, getById, vanish } from '../../world/entity';
import { clock, field, selection } from '../../world/state';
import { markBuildingGrid } from '../../world/tiles';
import { sbOn } from '../mode';
import { sbPick } from './touch';

/** Takes a unit or building out of the world without a death, with all that is inside. */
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
  // Aircraft in the air find another base.
  if (isAirBase(entity)) for (const jet of carrierWingScan(entity)) if (jet.state === 'docked') sbRemove(jet);
  selection.selectedIds.delete(entity.id);
  invalidateRadarCache();
  clock.uiDirty = true;
  return true;
}

/** Removes what stands at a point, an animal too; false when nothing does. */
export function sbDeleteAt(wx: number, wy: number): boolean {
  const entity = sbOn() ? sbPick(wx, wy) : null;
  return entity !== null && sbRemove(entity);
}

/** Removes every side's units and buildings between two corners, and tells how many. */
export function sbDeleteBox(x0: number, y0: number, x1: number, y1: number): number {
  const [left, right] = [Math.min(x0, x1), Math.max(x0, x1)];
  const [top, bottom] = [Math.min(y0, y1), Math.max(y0, y1)];
  return removeAll(({ x, y }) => x >= left && x <= right && y >= top && y <= bottom);
}

/**
 * Removes all that `isMeant` picks and tells how many. What is inside them is removed, too, but not counted. Animals
 * and civilians belong to the map and stay.
 */
export function removeAll(isMeant: (entity: Entity) => boolean): number {
  if (!sbOn()) return 0;
  const meant = field.entities.filter(
    (entity) => entity.side !== 'neutral' && entity.state !== 'garrisoned' && isMeant(entity),
  );
  return meant.filter(sbRemove).length;
}
