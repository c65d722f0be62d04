import type { BuildCheck } from '../build-check';
import { guardDerricks } from './special/derrick-guards';
import { buyShadowLaunchers, buyTacticalLauncher } from './special/launchers';

/** Buys Shadow and Tactical Launchers and guards for the derricks. */
export function runSpecialTiers(check: BuildCheck): void {
  buyShadowLaunchers(check);
  buyTacticalLauncher(check);
  guardDerricks(check);
}
