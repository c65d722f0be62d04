import { pending } from '../../match/world/pending';

/** Draws every row of the slot table. */
export function renderSlotConfig(): void {
  pending('renderSlotConfig');
}

/** Puts a slot on a team, 0 for none. */
export function setSlotTeam(idx: number, team: number): void {
  pending('setSlotTeam');
}
