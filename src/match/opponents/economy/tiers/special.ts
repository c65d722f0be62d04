import type { Turn } from '../../turn';
import { aiEnoughOrdered } from '../placement-queue';
import { guardDerricks } from './special/derrick-guards';
import { buyShadowLaunchers, buyTacticalLauncher } from './special/launchers';

/** Buys Shadow Launchers, Tactical Launchers and turrets that guard the derricks. */
export function runSpecialTiers(t: Turn): void {
  if (aiEnoughOrdered(t)) return;
  buyShadowLaunchers(t);
  buyTacticalLauncher(t);
  guardDerricks(t);
}
