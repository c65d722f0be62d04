import { selection } from '../../../match/world/state';

/** The control-group table: `frame` is 0 outside a frame, 1 until the table is filled, then 2. */
export const groupTable = { frame: 0, tab: new Map<number, number>() };

/**
 * The lowest control group that holds an entity, 0 for none. While a frame is drawn, one look-up replaces up to nine.
 */
export function ctlGroupOf(id: number): number {
  if (groupTable.frame === 0) return lowestGroupFrom(1, id);
  if (groupTable.frame !== 2) fillGroupTable();
  return groupTable.tab.get(id) ?? 0;
}

/** Goes from the highest group down, so that an entity in several groups gets the lowest. */
function fillGroupTable(): void {
  groupTable.tab.clear();
  for (let group = 9; group >= 1; group--) {
    for (const id of selection.controlGroups[group] ?? []) groupTable.tab.set(id, group);
  }
  groupTable.frame = 2;
}

export function lowestGroupFrom(first: number, id: number): number {
  for (let group = first; group <= 9; group++) if (selection.controlGroups[group]?.has(id)) return group;
  return 0;
}
