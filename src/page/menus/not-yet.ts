import { byId, setText } from '../ui/element';

/** Says on the main menu that a way to play is still to come, rather than letting a button do nothing. */
export function sayNotYet(what: string): void {
  setText(byId('lobby-status'), `${what} not ready yet. Skirmish is.`);
}
