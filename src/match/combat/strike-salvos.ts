import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';
import type { StrikePick } from '../world/records/strikes';
import { UDEF, type UnitDef } from '../world/units';

/** True when a strike may be aimed at the entity. */
export function zeusCanTarget(t: Entity | null | undefined): boolean {
  if (!t || t.dead) return false;
  if (t.isBuilding) return true;
  if (t.type === 'SUBMARINE' || t.type === 'ZEUS_SUB') return t.subSurfaced;
  return UDEF[t.type].moveType !== 'air';
}

/** Whom a weapon that fires one strike at a time engages next: its last contact, or the one nearest its last aim. */
export function strikeNextTarget(
  e: Entity,
  rangePx: number,
  aoePx: number,
  lastId: number | null | undefined,
  lastX: number,
  lastY: number,
  sees?: (t: Entity) => boolean,
): StrikePick | null {
  return pending('strikeNextTarget', null);
}

/** The next pick of a Zeus engagement; null ends it. */
export function zeusNextTarget(
  e: Unit,
  udef: Readonly<UnitDef>,
  contactId: number | null | undefined,
  lastX: number,
  lastY: number,
): StrikePick | null {
  return pending('zeusNextTarget', null);
}

/** Arms an engagement of a Zeus; the unit update launches it. */
export function _zeusArmSalvo(
  e: Unit,
  udef: Readonly<UnitDef>,
  x: number,
  y: number,
  contactId: number | null | undefined,
): void {
  pending('_zeusArmSalvo');
}

/** The visible half of a SCUD launch; answers where the missile leaves from. */
export function scudIgnite(e: Unit, reloadSeconds: number): Point {
  return pending('scudIgnite', { x: e.x, y: e.y });
}

/** A Battleship's salvo of cruise missiles; true when one left. */
export function _bsVlsSalvo(e: Unit, udef: Readonly<UnitDef>, target: Entity): boolean {
  return pending('_bsVlsSalvo', false);
}
