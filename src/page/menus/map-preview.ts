import { pending } from '../../match/world/pending';

/** Rebuilds the preview for a seed. */
export function generatePreviewMap(seed: number): void {
  pending('generatePreviewMap');
}

/** Drops a loaded map and makes a new one from a fresh seed. */
export function regenerateMap(): void {
  pending('regenerateMap');
}

/** Redraws the spawn marks after a change of a seat's type, colour or selection. */
export function refreshSpawnMarkers(): void {
  pending('refreshSpawnMarkers');
}

/** A click on a preview picks a spawn. */
export function _onPreviewCanvasClick(e: MouseEvent): void {
  pending('_onPreviewCanvasClick');
}

/** START MONEY: the next amount. */
export function cycleStartingOil(): void {
  pending('cycleStartingOil');
}

/** VICTORY: the next condition. */
export function cycleVictoryCondition(): void {
  pending('cycleVictoryCondition');
}

/** MAP SIZE: normal or large. */
export function toggleMapSize(): void {
  pending('toggleMapSize');
}

/** RANDOM SPAWNS: on or off. */
export function toggleRandomSpawns(): void {
  pending('toggleRandomSpawns');
}

/** OIL RICH: on or off. */
export function toggleOilRich(): void {
  pending('toggleOilRich');
}

/** PEACE TIME: the next number of minutes. */
export function togglePeaceTime(): void {
  pending('togglePeaceTime');
}

/** 2X INCOME: on or off. */
export function toggleDoubleIncome(): void {
  pending('toggleDoubleIncome');
}

/** Takes a known victory condition and rewrites its buttons either way. */
export function setVictoryCondition(v: string): void {
  pending('setVictoryCondition');
}
