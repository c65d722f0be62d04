import type { Entity } from '../../match/world/entity';
import { pending } from '../../match/world/pending';

/** The buttons of the strike launchers in the selection: silos, Shadow Launchers and Tactical Launchers. */
export function appendLaunchers(panel: HTMLElement, selected: readonly Entity[]): void {
  pending('appendLaunchers');
}
