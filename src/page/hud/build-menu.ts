import type { BuildingType } from '../../match/world/buildings';
import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

export type BuildMenuTab = 'economy' | 'production' | 'defense';

/** Keeps a press on the build menu or order panel from being lost when its buttons are rebuilt under it. */
export function _initActionAreaGuard(): void {
  pending('_initActionAreaGuard');
}

/** The keys have changed: empties the menu and has it made anew, with their labels, at the next refresh. */
export function forgetBuildMenu(): void {
  pending('forgetBuildMenu');
}

/** The build menu's open tab. */
export function _buildMenuTab(): BuildMenuTab {
  return pending('_buildMenuTab', 'economy');
}

/** Opens and remembers a tab of the build menu; an unknown one means the first. */
export function setBuildMenuTab(id: string): void {
  pending('setBuildMenuTab');
}

/** Opens the next tab for a positive direction, else the previous one, round the ends. */
export function stepBuildMenuTab(direction: number): void {
  pending('stepBuildMenuTab');
}

/** Applies the layout that the build-menu option asks for: tabs or one list. */
export function applyBuildMenuLayout(): void {
  pending('applyBuildMenuLayout');
}

/** A build button's hover text. */
export function _buildTipHtml(type: BuildingType): string {
  return pending('_buildTipHtml', '');
}

/** A side's income in oil per second. */
export function sideOilIncome(side: SideKey): number {
  return pending('sideOilIncome', 0);
}

/** Marks which build buttons the player can pay for right now. */
export function _updateBuildMenuAffordability(): void {
  pending('_updateBuildMenuAffordability');
}

/** Marks which buttons of the order panel the player can pay for right now. */
export function _updateActionAffordability(): void {
  pending('_updateActionAffordability');
}
