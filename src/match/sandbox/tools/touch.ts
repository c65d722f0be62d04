import { doDamage } from '../../combat/damage';
import type { Building, Entity, Unit } from '../../world/entity';
import { carrierInHangar } from '../../world/hangar';
import { field } from '../../world/state';
import { sbOn } from '../mode';

/** However small a unit is, a click this many px away still finds it. */
const LEAST_REACH = 24;

/** What stands at a point: the nearest unit there, else the building. */
export function sbPick(wx: number, wy: number): Entity | null {
  let nearest: Unit | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  let building: Building | null = null;
  for (const entity of field.entities) {
    if (entity.dead) continue;
    if (entity.isBuilding) {
      if (covers(entity, wx, wy)) building = entity;
      continue;
    }
    const dSq = (entity.x - wx) ** 2 + (entity.y - wy) ** 2;
    const reach = Math.max(LEAST_REACH, entity.def.ring);
    if (dSq > reach * reach || dSq >= nearestSq || isInside(entity)) continue;
    nearest = entity;
    nearestSq = dSq;
  }
  return nearest ?? building;
}

/** The right and lower edges already belong to the next tiles. */
function covers({ x, y, w, h }: Building, wx: number, wy: number): boolean {
  return wx >= x - w / 2 && wx < x + w / 2 && wy >= y - h / 2 && wy < y + h / 2;
}

/** A unit inside a bunker, a transport or a hangar can't be seen, so a click there picks the thing around it. */
function isInside(unit: Unit): boolean {
  return unit.state === 'garrisoned' || carrierInHangar(unit);
}

/** Fully heals the unit or building at a point; false when there is none. */
export function sbHealAt(wx: number, wy: number): boolean {
  const entity = sbOn() ? sbPick(wx, wy) : null;
  if (!entity) return false;
  entity.hp = entity.maxHp;
  return true;
}

/** Damage as a multiple of the hit points: enough to kill through any armour. */
const OVERKILL = 100;

/** Kills the unit or building at a point, with all that follows from a death; false when there is none. */
export function sbKillAt(wx: number, wy: number): boolean {
  const entity = sbOn() ? sbPick(wx, wy) : null;
  if (!entity) return false;
  doDamage(entity, entity.maxHp * OVERKILL);
  return true;
}
