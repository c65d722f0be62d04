import { pending } from '../../match/world/pending';

/** A soldier's or critter's death. */
export function playSquelch(wx: number, wy: number): void {
  pending('playSquelch');
}

/** The welcome at the start of a match. */
export function playWelcomeMessage(): void {
  pending('playWelcomeMessage');
}

/** Drops a welcome that is still to come. */
export function cancelWelcomeMessage(): void {
  pending('cancelWelcomeMessage');
}

/** A civilian of that name starts mumbling. */
export function playCivMumble(name: string, wx: number, wy: number): void {
  pending('playCivMumble');
}

/** The mumble follows its speaker. */
export function updateCivMumble(x?: number, y?: number): void {
  pending('updateCivMumble');
}

export function stopCivMumble(): void {
  pending('stopCivMumble');
}

export function playResearchComplete(): void {
  pending('playResearchComplete');
}
