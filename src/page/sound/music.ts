import { pending } from '../../match/world/pending';
import { showNotification } from '../hud/toasts';
import { saveSettings } from '../menus/options';
import { setSlider } from '../ui/controls';
import { byId } from '../ui/element';
import { audio } from './audio';

export const music = {
  /** The music is meant to play; a pause of the match leaves that as it is. */
  musicPlaying: false,
  musicAudio: null as HTMLAudioElement | null,
};

/** Starts the music of a new match. */
export function musicStartMatch(): void {
  pending('musicStartMatch');
}

/** Plays the music, or pauses it. */
export function musicToggle(): void {
  pending('musicToggle');
  sayNoMusic();
}

export function musicPrev(): void {
  pending('musicPrev');
  sayNoMusic();
}

export function musicNext(): void {
  pending('musicNext');
  sayNoMusic();
}

/** A key that does nothing would look broken. */
function sayNoMusic(): void {
  showNotification('There is no music yet: it comes with a later version');
}

/** Pauses the music and rewinds its track. */
export function musicStop(): void {
  pending('musicStop');
}

/** Sets and stores the music's volume, 0 to 1. */
export function musicSetVolume(v: number): void {
  audio.musicVolume = Math.min(1, Math.max(0, v));
  applyMusicVolume();
  for (const id of ['mus-vol', 'opt-music']) setSlider(byId<HTMLInputElement>(id), Math.round(audio.musicVolume * 100));
  saveSettings();
}

/** Applies the music's volume to the player. */
export function applyMusicVolume(): void {
  pending('applyMusicVolume');
}
