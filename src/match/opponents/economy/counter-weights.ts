import type { Turn } from '../turn';

import { trainAircraft } from './counter-weights/air';
import { trainExperimentals } from './counter-weights/experimental';
import { trainSoldiers, trainVehicles } from './counter-weights/land';
import { openPass } from './counter-weights/pass';
import { trainShips } from './counter-weights/sea';
import { spendSurplus } from './counter-weights/surplus';
import type { BatteryCount } from './unit-production/batteries';
import { buyDoctrineAircraft, fillAirWings } from './unit-production/special-purchases';

/**
 * Orders units at every producer with room. The units are chosen at random, with more weight for those that counter the
 * enemy's army. With much oil, the queues are then filled further.
 */
export function trainCounterMix(t: Turn, batteries: Readonly<BatteryCount>): void {
  const pass = openPass(t, batteries);
  buyDoctrineAircraft(t, pass.airfields);
  trainSoldiers(pass);
  trainVehicles(pass);
  trainAircraft(pass);
  const navy = trainShips(pass);
  fillAirWings(t);
  trainExperimentals(pass);
  spendSurplus(pass, navy);
}
