import type { Order } from '../../match/order';
import { getById } from '../../match/world/entity';
import type { SeatKey } from '../../match/world/match-setup';
import { getSlot } from '../../match/world/seats';
import { areAllies, teamKeyOf } from '../../match/world/teams';
import { mpSeatSeesUnit } from '../host/detection';
import { mpSeatReveals, mpSeatSeesBuilding, mpVisionFor } from '../host/team-vision';
import { hosting } from '../net';

/*
 * Ids are consecutive, so a guest could guess the id of something that it has never seen. The host allows only targets
 * that the guest may see, with some margin, so that no honest order is refused.
 */

/** The order, without a target that its sender can't know of; null if it makes no sense without one. */
export function withinSight(order: Order, seat: SeatKey): Order | null {
  if (!('targetId' in order) || mpSeatMayTarget(seat, order.targetId)) return order;
  // A strike can still go to the place that was clicked.
  return order.action === 'TACTICAL' ? { ...order, targetId: undefined } : null;
}

/** Whether a seat can know of a target. Whether it may attack the target is checked elsewhere. */
function mpSeatMayTarget(seat: SeatKey, targetId: number | undefined): boolean {
  const target = getById(targetId);
  if (!target || target.dead || areAllies(target.side, seat) || mpSeatReveals(seat)) return true;
  if (hosting.mpSeatKnown.get(seat)?.held.has(target.id)) return true;
  // `mpSeatKnown` may just have been reset, but the team still remembers the buildings that it has scouted.
  if (hosting.mpScouted.get(teamKeyOf(getSlot(seat)))?.has(target.id)) return true;
  const vision = mpVisionFor(seat);
  return target.isBuilding ? mpSeatSeesBuilding(target, vision) : mpSeatSeesUnit(target, seat, vision);
}
