import { isOutOfSight } from '../../match/vision/queries';
import type { BuildingType } from '../../match/world/buildings';
import { cosmeticRandom } from '../../match/world/random';
import { view } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { audio } from './audio';
import { type Clip, startClip } from './engine';
import { playUI } from './interface-tones';
import { type Layer, playLayers } from './layers';
import { sndDist } from './placement';
import { deathCries, type RecordingName, recordings } from './recordings';
import { type SpeakerName, say } from './speech';
import { admitSound, between } from './world-sound';

/** The death of a soldier or critter. The cry doesn't count toward the limit of sounds. */
export function playSquelch(wx: number, wy: number): void {
  const volume = admitSound(wx, wy, 'rifle', 'squelch', 0.08);
  if (volume === 0) return;
  playLayers(SQUELCH, volume);
  const cry = deathCries[Math.floor(cosmeticRandom() * deathCries.length)];
  if (cry) startClip(cry, 0.7 * volume, between(0.9, 1.1));
}

const SQUELCH: readonly Layer[] = [
  { noise: [0.12, 0.2], filter: ['bandpass', 1400, 0.8], gain: [0.5, ['exp', 0.001, 0.12]] },
  { hz: 80, gain: [0.3, ['exp', 0.001, 0.06]], stop: 0.07 },
];

// ---------------------------------------------------------------- alerts

/** The least time between two missile warnings, so that a salvo causes only one, and between two research chimes. */
const MISSILE_INCOMING_GAP_MS = 3000;
const RESEARCH_GAP_MS = 300;

let lastMissileIncomingTime = Number.NEGATIVE_INFINITY;
let lastResearchCompleteTime = Number.NEGATIVE_INFINITY;

/**
 * The warning of a strategic missile: a siren, then a spoken line. The distance to the missile doesn't change the
 * volume.
 */
export function playMissileIncoming(): void {
  const siren = recordings.missileIncomingBuffer;
  if (audio.audioCtx?.state !== 'running' || !siren) return;
  const now = performance.now();
  if (now - lastMissileIncomingTime < MISSILE_INCOMING_GAP_MS) return;
  lastMissileIncomingTime = now;
  startClip(siren, 0.3, between(0.97, 1.03), audio.masterGain!, () => say('missileIncoming'));
}

export function playResearchComplete(): void {
  if (!audio.audioCtx) return;
  const chime = recordings.researchCompleteBuffer;
  if (!chime) {
    playUI('complete');
    return;
  }
  const now = performance.now();
  if (now - lastResearchCompleteTime < RESEARCH_GAP_MS) return;
  lastResearchCompleteTime = now;
  startClip(chime, 0.5);
}

// ---------------------------------------------------------------- the welcome

/** Whether the welcome still has to be played, since it wasn't loaded when the match began. */
let welcomePending = false;

/** The welcome at the start of a match. */
export function playWelcomeMessage(): void {
  if (audio.audioCtx) welcomePending = !say('welcome');
}

/** Cancels a welcome that is still waiting to be loaded. */
export function cancelWelcomeMessage(): void {
  welcomePending = false;
}

/** Plays a welcome that wasn't loaded when the match began. */
export function playPendingWelcome(): void {
  if (welcomePending) playWelcomeMessage();
}

// ---------------------------------------------------------------- two civilians chat

/** At or below the first zoom, no mumble is heard. From the second zoom on, mumbles have their full volume. */
const CIV_MUMBLE_ZOOM_MIN = 1.25;
const CIV_MUMBLE_ZOOM_FULL = 1.7;
/** Mumbles are heard this far from the middle of the view, in world pixels. */
const CIV_MUMBLE_RADIUS = 340;
const CIV_MUMBLE_GAIN = 0.55;

const MUMBLES: Readonly<Record<string, RecordingName | undefined>> = {
  ommet: 'ommetMumbleBuffer',
  varlo: 'varloMumbleBuffer',
};

/** The mumble that is playing, and where it comes from. */
let civMumble: { clip: Clip; x: number; y: number } | null = null;

/** Starts the mumbling of the civilian with this name, unless another civilian is mumbling. */
export function playCivMumble(name: string, wx: number, wy: number): void {
  const recording = MUMBLES[name.toLowerCase()];
  const buffer = recording && recordings[recording];
  if (audio.audioCtx?.state !== 'running' || civMumble || !buffer) return;
  const volume = civMumbleGain(wx, wy);
  if (volume <= 0.01) return;
  const clip = startClip(buffer, volume, between(0.97, 1.03), audio.masterGain!, () => {
    if (civMumble?.clip === clip) civMumble = null;
  });
  civMumble = { clip, x: wx, y: wy };
}

/** Moves the mumble to where its speaker is now, and adapts its volume. */
export function updateCivMumble(x?: number, y?: number): void {
  if (!civMumble) return;
  if (x !== undefined) Object.assign(civMumble, { x, y });
  civMumble.clip.level.gain.value = civMumbleGain(civMumble.x, civMumble.y);
}

export function stopCivMumble(): void {
  civMumble?.clip.stop();
  civMumble = null;
}

/** The volume of a mumble from this point. Only a player who has zoomed in hears it. */
function civMumbleGain(wx: number, wy: number): number {
  const zoom = view.camZoom || 1;
  const distance = sndDist(wx, wy);
  if (!audio.audioCtx || audio.audioMuted || isOutOfSight(wx, wy)) return 0;
  if (zoom <= CIV_MUMBLE_ZOOM_MIN || distance >= CIV_MUMBLE_RADIUS) return 0;
  const closeness = Math.min(1, (zoom - CIV_MUMBLE_ZOOM_MIN) / (CIV_MUMBLE_ZOOM_FULL - CIV_MUMBLE_ZOOM_MIN));
  return closeness * (1 - distance / CIV_MUMBLE_RADIUS) ** 1.5 * CIV_MUMBLE_GAIN;
}

// ---------------------------------------------------------------- units answer an order

/** The least time between two answers of the same family, so that not every order is answered. */
const ANSWER_GAP_MS = 1500;

/** When each family last answered, in ms. */
const lastAnswers: { [name in SpeakerName]?: number } = {};

export const playInfantryCommand = () => answer('infantry');
export const playTankCommand = () => answer('tank');
export const playScudCommand = () => answer('scud');
export const playSpiderCommand = () => answer('spider');
export const playNavalCommand = () => answer('naval');
export const playZeusCommand = () => answer('zeus');
export const playAegisCommand = () => answer('aegis');
export const playSentinelCommand = () => answer('sentinel');
export const playB120Command = () => answer('b120');
export const playF44Command = () => answer('f44');

function answer(family: SpeakerName): void {
  if (audio.audioCtx?.state !== 'running') return;
  const now = performance.now();
  if (now - (lastAnswers[family] ?? Number.NEGATIVE_INFINITY) < ANSWER_GAP_MS) return;
  lastAnswers[family] = now;
  say(family, between(0.95, 1.05));
}

/** Whether a type answers orders with the voice of a ship's crew. */
export function usesNavalVoice(type: UnitType | BuildingType): boolean {
  const def = UDEF[type as UnitType];
  if (!def || type === 'ZEUS_SUB' || def.voice) return false;
  return def.moveType === 'sea' || def.from === 'NAVAL_DOCK';
}
