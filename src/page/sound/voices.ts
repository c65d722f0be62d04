import { isOutOfSight } from '../../match/vision/queries';
import type { BuildingType } from '../../match/world/buildings';
import { cosmeticRandom } from '../../match/world/random';
import { view } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { audio } from './audio';
import { type Clip, startClip } from './engine';
import { playUI } from './interface-tones';
import { type Layer, playLayers, startLayer } from './layers';
import { sndDist } from './placement';
import { deathCries, type RecordingName, recordings } from './recordings';
import { admitSound, between } from './world-sound';

/** A soldier's or critter's death. The cry counts as no voice: it is heard however much is going on. */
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

/** A salvo sounds one warning. */
const MISSILE_INCOMING_GAP_MS = 3000;
const RESEARCH_GAP_MS = 300;

let lastMissileIncomingTime = Number.NEGATIVE_INFINITY;
let lastResearchCompleteTime = Number.NEGATIVE_INFINITY;

/** The warning of a strategic missile: equally loud wherever it was launched. */
export function playMissileIncoming(): void {
  const siren = recordings.missileIncomingBuffer;
  if (audio.audioCtx?.state !== 'running' || !siren) return;
  const now = performance.now();
  if (now - lastMissileIncomingTime < MISSILE_INCOMING_GAP_MS) return;
  lastMissileIncomingTime = now;
  startClip(siren, 0.3, between(0.97, 1.03));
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

/** The match began before its greeting was made. */
let welcomePending = false;

/** The welcome at the start of a match. */
export function playWelcomeMessage(): void {
  if (!audio.audioCtx) return;
  const greeting = recordings.welcomeBuffer;
  welcomePending = !greeting;
  if (greeting) startClip(greeting, 0.5);
}

/** Drops a welcome that is still to come. */
export function cancelWelcomeMessage(): void {
  welcomePending = false;
}

/** The greeting is there now. */
export function playPendingWelcome(): void {
  if (welcomePending) playWelcomeMessage();
}

// ---------------------------------------------------------------- two civilians chat

/** No mumble at or below this zoom, and its full level from the second on. */
const CIV_MUMBLE_ZOOM_MIN = 1.25;
const CIV_MUMBLE_ZOOM_FULL = 1.7;
/** From the middle of the view, in world pixels. */
const CIV_MUMBLE_RADIUS = 340;
const CIV_MUMBLE_GAIN = 0.55;

const MUMBLES: Readonly<Record<string, RecordingName | undefined>> = {
  ommet: 'ommetMumbleBuffer',
  varlo: 'varloMumbleBuffer',
};

/** The mumble in flight and where it comes from. */
let civMumble: { clip: Clip; x: number; y: number } | null = null;

/** A civilian of that name starts mumbling, unless another does. */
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

/** The mumble follows its speaker. */
export function updateCivMumble(x?: number, y?: number): void {
  if (!civMumble) return;
  if (x !== undefined) Object.assign(civMumble, { x, y });
  civMumble.clip.level.gain.value = civMumbleGain(civMumble.x, civMumble.y);
}

export function stopCivMumble(): void {
  civMumble?.clip.stop();
  civMumble = null;
}

/** How loud a mumble from this point is: only who looks closely overhears it. */
function civMumbleGain(wx: number, wy: number): number {
  const zoom = view.camZoom || 1;
  const distance = sndDist(wx, wy);
  if (!audio.audioCtx || audio.audioMuted || isOutOfSight(wx, wy)) return 0;
  if (zoom <= CIV_MUMBLE_ZOOM_MIN || distance >= CIV_MUMBLE_RADIUS) return 0;
  const closeness = Math.min(1, (zoom - CIV_MUMBLE_ZOOM_MIN) / (CIV_MUMBLE_ZOOM_FULL - CIV_MUMBLE_ZOOM_MIN));
  return closeness * (1 - distance / CIV_MUMBLE_RADIUS) ** 1.5 * CIV_MUMBLE_GAIN;
}

// ---------------------------------------------------------------- units answer an order

/** A player who gives many orders isn't answered each time. */
const ANSWER_GAP_MS = 1500;

/** A family answers with a short call over the radio, by which it can be told: the pitches of its blips in Hz. */
interface Family {
  calls: readonly (readonly number[])[];
  /** When it last answered, in ms. */
  last: number;
}

function family(...calls: number[][]): Family {
  return { calls, last: Number.NEGATIVE_INFINITY };
}

const INFANTRY = family([740, 880], [880, 740], [740, 740]);
const TANK = family([330, 440], [440, 330], [330, 330, 440]);
const SCUD = family([294, 392, 294], [392, 294]);
const SPIDER = family([196, 233, 196], [233, 196, 294]);
const NAVAL = family([523, 392], [392, 523]);
const ZEUS = family([262, 524, 262], [524, 262]);
const AEGIS = family([587, 784, 587], [784, 587]);
const SENTINEL = family([494, 659, 988], [659, 494]);
const B120 = family([415, 554], [554, 415, 554]);
const F44 = family([988, 1175], [1175, 988, 1175]);

export const playInfantryCommand = () => answer(INFANTRY);
export const playTankCommand = () => answer(TANK);
export const playScudCommand = () => answer(SCUD);
export const playSpiderCommand = () => answer(SPIDER);
export const playNavalCommand = () => answer(NAVAL);
export const playZeusCommand = () => answer(ZEUS);
export const playAegisCommand = () => answer(AEGIS);
export const playSentinelCommand = () => answer(SENTINEL);
export const playB120Command = () => answer(B120);
export const playF44Command = () => answer(F44);

function answer(speaker: Family): void {
  const { audioCtx, masterGain } = audio;
  if (audioCtx?.state !== 'running') return;
  const now = performance.now();
  if (now - speaker.last < ANSWER_GAP_MS) return;
  speaker.last = now;
  const call = speaker.calls[Math.floor(cosmeticRandom() * speaker.calls.length)]!;
  for (const layer of radioCall(call, between(0.95, 1.05))) startLayer(audioCtx, layer, 0.5, masterGain!);
}

const BLIP_SECONDS = 0.085;

/** The key is pressed, the blips follow, and the channel closes with a breath of noise. */
function radioCall(call: readonly number[], pitch: number): Layer[] {
  const blips = call.map(
    (hz, i): Layer => ({
      at: 0.03 + i * BLIP_SECONDS,
      wave: 'triangle',
      hz: hz * pitch,
      gain: [0, ['lin', 0.3, 0.006], ['hold', BLIP_SECONDS - 0.03], ['lin', 0, BLIP_SECONDS - 0.01]],
      stop: BLIP_SECONDS,
    }),
  );
  const closing = 0.03 + call.length * BLIP_SECONDS;
  return [
    { noise: [0.03, 0.3], filter: ['bandpass', 2400, 1], gain: 0.12 },
    ...blips,
    { at: closing, noise: [0.09, 0.5], filter: ['bandpass', 1900, 0.8], gain: [0.12, ['lin', 0, 0.09]] },
  ];
}

/** Answers with a ship's crew. */
export function usesNavalVoice(type: UnitType | BuildingType): boolean {
  const def = UDEF[type as UnitType];
  if (!def || type === 'ZEUS_SUB' || def.voice) return false;
  return def.moveType === 'sea' || def.from === 'NAVAL_DOCK';
}
