import { pending } from '../../match/world/pending';

/** Refreshes every readout of the top bar. */
export function updateHUD(): void {
  pending('updateHUD');
}

/** Makes the top bar's readouts and switches inside `hud`. */
export function mountTopBar(): void {
  pending('mountTopBar');
}
