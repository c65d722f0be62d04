import { hooks } from '../../match/world/hooks';
import type { ShotKind, ShotRecord } from '../../match/world/records/guest-records';
import { match } from '../../match/world/state';
import { DIVERS } from '../../match/world/type-sets';
import { audio } from './audio';
import { sndAllow, sndAllowAlways } from './engine';
import { sndRecordLaunch } from './launches';
import { type Layer, playLayers } from './layers';
import { FAINTEST, type SoundClass, sndVol } from './placement';
import { type RecordingName, recordings } from './recordings';
import { admitSound, MISSILE_VOL, playRecording, type Rates } from './world-sound';

/** A shot of a unit or building type at a world point. */
export function playShot(wx: number, wy: number, entityType: ShotKind, shot?: ShotRecord): void {
  // Recorded for the guests even if the host doesn't hear the shot: they may be looking at other places.
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(wx, wy, entityType, undefined, shot);
  const kind = CARRIES[entityType] ?? 'rifle';
  const volume = sndVol(wx, wy, kind);
  if (volume < FAINTEST) return;
  const recorded = RECORDED[entityType];
  if (recorded && playRecorded(recorded, entityType, volume, wx, wy, kind)) return;
  if (TORPEDO_BOATS.has(entityType)) {
    if (sndAllow('sht_SUBMARINE', 0.12)) playTorpedoLaunch(volume);
    return;
  }
  const { gap, layers } = SYNTHESIZED[entityType] ?? GENERIC;
  if (sndAllow(`sht_${entityType}`, gap)) playLayers(layers, volume);
}

/** These types share one limit on how often a torpedo is heard. */
const TORPEDO_BOATS: ReadonlySet<string> = DIVERS;

/** How far the shots of a type are heard. Types that aren't listed are heard as far as a rifle. */
const CARRIES: Readonly<Record<string, SoundClass | undefined>> = {
  ARTILLERY: 'artillery',
  MORTAR: 'artillery',
  DREADNOUGHT: 'artillery',
  TANK: 'cannon',
  HEAVY_TANK: 'cannon',
  MEGA_TANK: 'cannon',
  HIMARS: 'cannon',
  TESLA_COIL: 'cannon',
  TESLA_TANK: 'cannon',
  DESTROYER: 'missile',
};

// ---------------------------------------------------------------- recorded shots

interface RecordedShot {
  name: RecordingName;
  gap: number;
  level: number;
  rates: Rates;
}

const RECORDED: Readonly<Record<string, RecordedShot | undefined>> = {
  TESLA_COIL: { name: 'teslaCoilShotBuffer', gap: 0.2, level: 0.7, rates: [0.9, 1.1] },
  TESLA_TANK: { name: 'teslaCoilBuffer', gap: 0.15, level: 0.8, rates: [0.9, 1.1] },
  MORTAR: { name: 'mortarShotBuffer', gap: 0.25, level: 0.7, rates: [0.9, 1.1] },
  SNIPER: { name: 'sniperShotBuffer', gap: 0.15, level: 0.6, rates: [0.95, 1.05] },
  ARTILLERY: { name: 'artilleryShotBuffer', gap: 0.2, level: 0.8, rates: [0.85, 1] },
  HIMARS: { name: 'artilleryShotBuffer', gap: 0.2, level: 0.8 * MISSILE_VOL, rates: [1.35, 1.35] },
  DESTROYER: { name: 'navalMissileLaunchBuffer', gap: 0.12, level: 0.8 * MISSILE_VOL, rates: [0.95, 1.05] },
  TANK: { name: 'tankShotBuffer', gap: 0.12, level: 0.85, rates: [0.95, 1.05] },
};

/**
 * False if the recording doesn't exist yet. True if it does, even if the shot stays silent because it comes too soon.
 */
function playRecorded(
  { name, gap, level, rates }: RecordedShot,
  type: string,
  volume: number,
  wx: number,
  wy: number,
  kind: SoundClass,
): boolean {
  if (!recordings[name]) return false;
  if (sndAllow(`sht_${type}`, gap)) playRecording(name, level * volume, rates, wx, wy, kind);
  return true;
}

// ---------------------------------------------------------------- synthesized shots

interface SynthesizedShot {
  gap: number;
  layers: readonly Layer[];
}

const HEAVY: readonly Layer[] = [
  { hz: [90, ['exp', 28, 0.35]], gain: [0.9, ['exp', 0.001, 0.4]], stop: 0.42 },
  { noise: [0.25, 0.18], filter: ['bandpass', 320, 0.6], gain: 1.1 },
];

const RAPID: readonly Layer[] = [{ noise: [0.08, 0.25], filter: ['bandpass', 2200, 1.2], gain: 0.5 }];

const AIR: readonly Layer[] = [{ noise: [0.12, 0.22], filter: ['bandpass', 1600, 0.9], gain: 0.55 }];

const DOUBLE_BOOM: readonly Layer[] = [
  { hz: [65, ['exp', 22, 0.5]], gain: [1, ['exp', 0.001, 0.55]], stop: 0.57 },
  { noise: [0.35, 0.25], filter: ['lowpass', 400, 0.5], gain: [1.2, ['exp', 0.001, 0.4]] },
  { at: 0.06, hz: [55, ['exp', 18, 0.39]], gain: [0.7, ['exp', 0.001, 0.44]], stop: 0.46 },
];

/** The boom of a single barrel: a turret's barrels fire close together, and each has to be heard. */
const SHIP_GUN: readonly Layer[] = [
  { hz: [48, ['exp', 16, 0.75]], gain: [1.15, ['exp', 0.001, 0.8]], stop: 0.82 },
  { noise: [0.45, 0.3], filter: ['lowpass', 320, 0.6], gain: [1.3, ['exp', 0.001, 0.5]] },
];

const CLOSE_IN_BURST: readonly Layer[] = [
  {
    noise: [0.3, 0.5],
    filter: ['bandpass', 1600, 1.1],
    gain: [0.55, ['hold', 0.24], ['exp', 0.001, 0.3]],
    chop: { hz: 75, depth: 0.45, stop: 0.3 },
  },
];

const GENERIC: SynthesizedShot = {
  gap: 0.07,
  layers: [{ noise: [0.14, 0.15], filter: ['bandpass', 1100, 0.7], gain: 0.65 }],
};

const SYNTHESIZED: Readonly<Record<string, SynthesizedShot | undefined>> = {
  MEGA_TANK: { gap: 0.18, layers: DOUBLE_BOOM },
  DREADNOUGHT: { gap: 0.08, layers: SHIP_GUN },
  DREAD_CIWS: { gap: 0.2, layers: CLOSE_IN_BURST },
  TANK: { gap: 0.12, layers: HEAVY },
  DESTROYER: { gap: 0.12, layers: HEAVY },
  ANTIAIR: { gap: 0.04, layers: RAPID },
  AA_TURRET: { gap: 0.04, layers: RAPID },
  HELICOPTER: { gap: 0.07, layers: AIR },
  FIGHTER: { gap: 0.07, layers: AIR },
  RAPIER: { gap: 0.07, layers: AIR },
};

/** A torpedo leaving a dived submarine; `vol` is the shot's level, distance and fog included. */
function playTorpedoLaunch(vol: number): void {
  if (!audio.audioCtx) return;
  if (!playRecording('torpedoLaunchBuffer', 0.8 * vol, [0.95, 1.05])) playLayers(TORPEDO, vol);
}

/** A thump, a whoosh that falls in pitch, and a splash. */
const TORPEDO: readonly Layer[] = [
  { hz: [150, ['exp', 45, 0.2]], gain: [0.75, ['exp', 0.001, 0.22]], stop: 0.24 },
  {
    noise: [0.55, 0.6],
    filter: ['bandpass', [1100, ['exp', 220, 0.5]], 1.1],
    gain: [0.001, ['lin', 0.6, 0.05], ['exp', 0.001, 0.55]],
  },
  { noise: [0.14, 0.3], filter: ['highpass', 2400], gain: 0.3 },
];

// ---------------------------------------------------------------- weapons with a sound of their own

/** The death ray fires rarely and hits hard, so it is heard however many sounds are playing. */
export function playDeathrayShot(wx: number, wy: number): void {
  const volume = sndVol(wx, wy, 'cannon');
  if (volume < FAINTEST || !sndAllowAlways('deathray', 0.5)) return;
  if (playRecording('deathrayShotBuffer', 0.8 * volume, [0.97, 1.03], wx, wy, 'cannon')) return;
  playLayers(BEAM, volume);
}

const BEAM: readonly Layer[] = [
  { wave: 'sawtooth', hz: [2000, ['exp', 200, 0.4]], gain: [0.7, ['exp', 0.001, 0.5]], stop: 0.5 },
];

export function playPrismShot(wx: number, wy: number): void {
  const volume = admitSound(wx, wy, 'cannon', 'prism', 0.3);
  if (volume === 0) return;
  if (playRecording('prismShotBuffer', 0.85 * volume, [0.97, 1.03], wx, wy, 'cannon')) return;
  playLayers(ELECTRIC_CRACK, 1.4 * volume);
}

/** A crack, a thump, a crackle and a whine. */
const ELECTRIC_CRACK: readonly Layer[] = [
  { wave: 'sawtooth', hz: [1800, ['exp', 200, 0.06]], gain: [0.35, ['exp', 0.001, 0.08]], stop: 0.1 },
  { hz: [90, ['near', 35, 0.05, 0.03]], gain: [0.5, ['near', 0.001, 0.15, 0.04]], stop: 0.4 },
  { noise: [0.2, 0.15], filter: ['bandpass', 2200, 1.5], gain: [0.25, ['near', 0.001, 0.12, 0.03]] },
  {
    wave: 'triangle',
    hz: [550, ['exp', 300, 0.12]],
    gain: [0, ['jump', 0.2, 0.02], ['near', 0.001, 0.15, 0.04]],
    stop: 0.4,
  },
];

/** Not recorded for the guests here: they play this sound when they receive the shot's own record. */
export function playSniperShot(wx: number, wy: number): void {
  const volume = admitSound(wx, wy, 'rifle', 'snp', 0.4);
  if (volume > 0) playRecording('sniperShotBuffer', 0.7 * volume, [0.95, 1.05], wx, wy, 'rifle');
}

export function playArtilleryTowerShot(wx: number, wy: number): void {
  sndRecordLaunch('ARTILLERY_TOWER', wx, wy);
  const volume = admitSound(wx, wy, 'artillery', 'artTwr', 0.3);
  if (volume === 0) return;
  if (playRecording('heavyArtilleryBuffer', 0.8 * volume, [0.95, 1.05], wx, wy, 'artillery')) return;
  playLayers(TOWER_GUN, 2 * volume);
}

/** A boom, the blast at the barrel and a rumble. If the boom stopped any sooner, it would end in a click. */
const TOWER_GUN: readonly Layer[] = [
  { hz: [55, ['near', 22, 0.3, 0.08]], gain: [0.8, ['near', 0.001, 0.4, 0.1]], stop: 1.1 },
  { noise: [0.15, 0.2], filter: ['bandpass', 700, 0.8], gain: [0.5, ['near', 0.001, 0.2, 0.05]] },
  { noise: [0.3, 0.4], filter: ['lowpass', 200], gain: [0, ['jump', 0.3, 0.05], ['near', 0.001, 0.5, 0.12]] },
];

/** The Spider Artillery's shell: the tower's gun, pitched lower. */
export function playSpiderShellSound(wx: number, wy: number): void {
  sndRecordLaunch('SPIDER_SHL', wx, wy);
  const volume = admitSound(wx, wy, 'artillery', 'spShl', 0.2);
  if (volume === 0) return;
  if (playRecording('heavyArtilleryBuffer', 0.85 * volume, [0.88, 0.96], wx, wy, 'artillery')) return;
  playLayers(SPIDER_GUN, 2.5 * volume);
}

const SPIDER_GUN: readonly Layer[] = [
  { hz: [45, ['exp', 18, 0.5]], gain: [0, ['lin', 0.8, 0.02], ['exp', 0.001, 0.55]], stop: 0.55 },
  { noise: [0.15, 0.9], filter: ['bandpass', 900, 1.2], gain: [0.65, ['exp', 0.001, 0.12]] },
  { noise: [0.8, 0.6], filter: ['lowpass', 220], gain: [0, ['lin', 0.4, 0.05], ['exp', 0.001, 0.7]] },
];
