import { pending } from '../../match/world/pending';

/** The whole statistics panel for the moment it is called, as markup. */
export function _buildStatsHTML(): string {
  return pending('_buildStatsHTML', '');
}

/** Wires the tabs of a built panel. */
export function _initStatTabs(container: HTMLElement): void {
  pending('_initStatTabs');
}

/** Lets a built panel be dragged by its header. */
export function _initStatsDrag(el: HTMLElement): void {
  pending('_initStatsDrag');
}
