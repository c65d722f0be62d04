import { cosmeticRandom } from '../../match/world/random';
import { INFO } from '../../match/world/tones';
import { saveSettings } from '../menus/settings';
import { setSlider } from '../ui/controls';
import { byId, setText } from '../ui/element';
import { showNotification } from '../ui/toasts';
import { audio } from './audio';

/* The music has its own audio element, which can play a file while it is still being read. */

/** Made by `npm run music`. Players see a track's place in this list as its number. */
const MUSIC_TRACKS = [1, 2, 3, 4, 5, 6, 7, 8].map((number) => `assets/sounds/game_music${number}.mp3`);

export const music = {
  /** Whether the music is turned on. Pausing the match doesn't change this. */
  musicPlaying: false,
  /** Null before the first match. */
  musicAudio: null as HTMLAudioElement | null,
  /** The tracks in the order in which they are played, and the index of the loaded track in that order. */
  musicShuffled: [] as number[],
  musicTrackIdx: 0,
};

/** Starts the music of a new match, never with the track that was heard last. */
export function musicStartMatch(): void {
  const player = initMusic();
  const last = player.src ? music.musicShuffled[music.musicTrackIdx] : undefined;
  shuffleMusic();
  const order = music.musicShuffled;
  if (order[0] === last) [order[0], order[1]] = [order[1], order[0]];
  music.musicTrackIdx = 0;
  loadCurrentTrack();
  musicPlay();
}

/** The audio element, made at the first call. */
function initMusic(): HTMLAudioElement {
  if (music.musicAudio) return music.musicAudio;
  const player = new Audio();
  player.addEventListener('ended', musicNext);
  music.musicAudio = player;
  applyMusicVolume();
  shuffleMusic();
  music.musicTrackIdx = 0;
  return player;
}

function shuffleMusic(): void {
  const order = MUSIC_TRACKS.map((_, track) => track);
  for (let i = order.length - 1; i > 0; i--) {
    const j = Math.floor(cosmeticRandom() * (i + 1));
    [order[i], order[j]] = [order[j], order[i]];
  }
  music.musicShuffled = order;
}

function loadCurrentTrack(): void {
  const player = initMusic();
  player.src = MUSIC_TRACKS[music.musicShuffled[music.musicTrackIdx]];
  player.load();
}

// ---------------------------------------------------------------- the player's buttons and keys

/** Plays the music, or pauses it. */
export function musicToggle(): void {
  if (music.musicPlaying) musicPause();
  else musicPlay();
}

function musicPlay(): void {
  if (!initMusic().src) loadCurrentTrack();
  music.musicPlaying = true;
  resumeMusic();
  updateMusicBtn();
}

function musicPause(): void {
  music.musicAudio?.pause();
  music.musicPlaying = false;
  updateMusicBtn();
}

/** The next track; after the last one, the tracks are shuffled again. */
export function musicNext(): void {
  initMusic();
  music.musicTrackIdx++;
  if (music.musicTrackIdx >= music.musicShuffled.length) {
    shuffleMusic();
    music.musicTrackIdx = 0;
  }
  changeTrack();
}

export function musicPrev(): void {
  initMusic();
  const count = music.musicShuffled.length;
  music.musicTrackIdx = (music.musicTrackIdx + count - 1) % count;
  changeTrack();
}

function changeTrack(): void {
  loadCurrentTrack();
  resumeMusic();
  updateMusicBtn();
  const number = music.musicShuffled[music.musicTrackIdx] + 1;
  showNotification(`Track ${number} / ${MUSIC_TRACKS.length}`, INFO);
}

function updateMusicBtn(): void {
  setText(byId('mus-toggle'), music.musicPlaying ? '❚❚' : '▶');
}

// ---------------------------------------------------------------- the match pauses and ends

/** Pauses the music, but keeps `musicPlaying`, so that `resumeMusic` can continue the music. */
export function holdMusic(): void {
  music.musicAudio?.pause();
}

/** Plays the music if it is turned on. */
export function resumeMusic(): void {
  // If the browser refuses, the match just has no music.
  if (music.musicPlaying) music.musicAudio?.play().catch(() => {});
}

/** Pauses the music and rewinds its track. */
export function musicStop(): void {
  if (!music.musicAudio) return;
  musicPause();
  music.musicAudio.currentTime = 0;
}

// ---------------------------------------------------------------- volume

/** Sets and stores the music's volume, 0 to 1. */
export function musicSetVolume(v: number): void {
  audio.musicVolume = Math.min(1, Math.max(0, v));
  applyMusicVolume();
  for (const id of ['mus-vol', 'opt-music']) setSlider(byId<HTMLInputElement>(id), Math.round(audio.musicVolume * 100));
  saveSettings();
}

/** Applies the volumes and the mute to the audio element. Muted music plays on silently. */
export function applyMusicVolume(): void {
  if (!music.musicAudio) return;
  music.musicAudio.volume = audio.audioMuted ? 0 : audio.musicVolume * audio.masterVolume * heardShare;
}

/** The music's volume while somebody speaks, as a share of its usual one. */
const QUIET_SHARE = 0.4;
/** The volume changes in steps too small to be heard as clicks. */
const FADE_STEP = 0.1;
const FADE_STEP_MS = 20;

let heardShare = 1;
let fading: ReturnType<typeof setInterval> | undefined;

/** Turns the music down while somebody speaks, and up again. */
export function quietMusic(isQuiet: boolean): void {
  const goal = isQuiet ? QUIET_SHARE : 1;
  clearInterval(fading);
  fading = setInterval(() => {
    heardShare = isQuiet ? Math.max(goal, heardShare - FADE_STEP) : Math.min(goal, heardShare + FADE_STEP);
    applyMusicVolume();
    if (heardShare === goal) clearInterval(fading);
  }, FADE_STEP_MS);
}
