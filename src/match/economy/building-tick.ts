import { pending } from '../world/pending';

/** Hit points that a repairing building regains a second. */
export const REPAIR_HP_PER_SEC = 15;
/** Oil paid for each of them. */
export const REPAIR_OIL_PER_HP = 0.5;

/** One step of every living building: construction, upgrades, income, training, research, repair. */
export function updateBuildings(dt: number): void {
  pending('updateBuildings');
}
