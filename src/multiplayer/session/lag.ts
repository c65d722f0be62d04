import { pending } from '../../match/world/pending';

/** Refreshes the lag readout of the top bar. */
export function mpLagHudUpdate(): void {
  pending('mpLagHudUpdate');
}
