import type { Turn } from '../../turn';

import { guardDerricks } from './special/derrick-guards';
import { buyShadowLaunchers, buyTacticalLauncher } from './special/launchers';

/** Buys Shadow and Tactical Launchers and guards for the derricks. */
export function runSpecialTiers(t: Turn): void {
  buyShadowLaunchers(t);
  buyTacticalLauncher(t);
  guardDerricks(t);
}
