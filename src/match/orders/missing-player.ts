import { awacsClear } from '../air/early-warning';
import { carrierCancelLaunch } from '../air/launch-queue';
import { releaseInterceptClaim } from '../strikes/interceptor-networks';
import type { Entity, Unit } from '../world/entity';
import type { SeatKey } from '../world/match-setup';
import { field } from '../world/state';
import { haltUnit } from './moves';

/*
 * While a player is missing, the side stands still, so that it does nothing that its player can't stop: its orders are
 * cancelled, and everything that it has fired is removed.
 */

/** Stops a side whose player is missing; returns how many units and buildings it has. */
export function freezeSide(side: SeatKey): number {
  const own = field.entities.filter((entity) => entity.side === side && !entity.dead);
  for (const entity of own) {
    entity.mpFrozen = true;
    callOffStrikes(entity);
    if (!entity.isBuilding) halt(entity);
  }
  clearAir(side);
  return own.length;
}

/** Lets a side move again: its player is back, or a computer opponent plays it from now on. */
export function thawSide(side: SeatKey): void {
  for (const entity of field.entities) if (entity.side === side) entity.mpFrozen = false;
}

/** Cancels strikes; their missiles stay in stock. */
function callOffStrikes(entity: Entity): void {
  entity.strikeQueue.length = 0;
  entity.siloOrder = null;
}

/**
 * A unit that held a position now holds the place where it stands. Parked aircraft stay available for their base's Air
 * Operation.
 */
function halt(unit: Unit): void {
  if (unit.state !== 'docked') haltUnit(unit, unit.order.holdPos !== null);
  else {
    awacsClear(unit);
    carrierCancelLaunch(unit);
  }
}

/**
 * Removes the missiles, bombs and shells that the side has fired. Other interceptors may then chase the targets that
 * the side's interceptors had claimed.
 */
function clearAir(side: SeatKey): void {
  const isOthers = (flying: { side: string }) => flying.side !== side;
  for (const missile of field.missiles) if (missile.side === side) releaseInterceptClaim(missile);
  field.missiles = field.missiles.filter(isOthers);
  field.bombs = field.bombs.filter(isOthers);
  field.shells = field.shells.filter(isOthers);
}
