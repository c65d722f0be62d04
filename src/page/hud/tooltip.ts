import type { BuildingType } from '../../match/world/buildings';
import { pending } from '../../match/world/pending';

/** Shows `html` near the pointer once the delay has passed, unless it is cancelled first. */
export function _showTooltipDelayed(html: string, evt: MouseEvent, delayMs?: number): void {
  pending('_showTooltipDelayed');
}

/** Cancels a tooltip that is about to show. */
export function _clearTooltipTimer(): void {
  pending('_clearTooltipTimer');
}

/** Hides the tooltip and cancels one that is about to show. */
export function _hideTooltip(): void {
  pending('_hideTooltip');
}

/** Gives an upgrade button the tooltip that compares this level with the next. */
export function _attachUpgradeTooltip(btn: HTMLElement, type: BuildingType, curLvl: number): void {
  pending('_attachUpgradeTooltip');
}

/** Makes the one rich tooltip. */
export function mountTooltip(): void {
  pending('mountTooltip');
}
