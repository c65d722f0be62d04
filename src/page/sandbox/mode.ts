import { pending } from '../../match/world/pending';
import { match } from '../../match/world/state';
import { sayNotYet } from '../menus/not-yet';

/** A sandbox is running on this machine. */
export function sbOn(): boolean {
  return match.sandboxMode && !match.isMultiplayer;
}

/** The main menu's SANDBOX button. */
export function showSandboxSetup(): void {
  sayNotYet('The sandbox is');
  pending('showSandboxSetup');
}

/** START SANDBOX; false, with nothing done, in multiplayer. */
export function startSandbox(): boolean {
  return pending('startSandbox', false);
}

/** Stands in for the placing of bases when a sandbox starts. */
export function sbOnMatchStart(): void {
  pending('sbOnMatchStart');
}

/** The last stage of a sandbox's start. */
export function sbAfterInit(): void {
  pending('sbAfterInit');
}

/** Leaves the sandbox and puts the set-up screen's own settings back. */
export function sbExit(): void {
  pending('sbExit');
}

/** The game speed was set; any speed above 0 ends a freeze. */
export function sbSpeedSet(speed: number): void {
  pending('sbSpeedSet');
}
