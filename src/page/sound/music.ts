import { pending } from '../../match/world/pending';

/** Starts the music of a new match. */
export function musicStartMatch(): void {
  pending('musicStartMatch');
}

/** Plays the music, or pauses it. */
export function musicToggle(): void {
  pending('musicToggle');
}

export function musicPrev(): void {
  pending('musicPrev');
}

export function musicNext(): void {
  pending('musicNext');
}

/** Pauses the music and rewinds its track. */
export function musicStop(): void {
  pending('musicStop');
}

/** Sets and stores the music's volume, 0 to 1. */
export function musicSetVolume(v: number): void {
  pending('musicSetVolume');
}

/** Applies the music's volume to the player. */
export function _applyMusicVolume(): void {
  pending('_applyMusicVolume');
}
