import type { Building, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** What a sale pays back, in whole oil. */
export interface SaleRefund {
  /** For the building itself and its upgrades. */
  building: number;
  /** For what its queues hold paid up front. */
  prepaid: number;
  total: number;
}

/** What selling the building would pay now. */
export function _sellRefund(b: Building): SaleRefund {
  return pending('_sellRefund', { building: 0, prepaid: 0, total: 0 });
}

/** Sells the building for its owner. */
export function doSellBuilding(b: Building): void {
  pending('doSellBuilding');
}

/** Lets a transport's cargo out where it is; answers how many got out. */
export function _thunderhawkUnload(u: Unit): number {
  return pending('_thunderhawkUnload', 0);
}
