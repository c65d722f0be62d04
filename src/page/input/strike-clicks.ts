import { pending } from '../../match/world/pending';

/** Commits an anchored carpet run when its drag ends. */
export function _carpetCommit(): void {
  pending('_carpetCommit');
}

/** Offers a wheel event to the spread of a group strike; true when it was taken. */
export function strikeSpreadWheel(e: WheelEvent): boolean {
  return pending('strikeSpreadWheel', false);
}

/** Sends the selected carriers' wings at a world point; true when any aircraft went. */
export function issueCarrierStrikeCommand(wx: number, wy: number): boolean {
  return pending('issueCarrierStrikeCommand', false);
}
