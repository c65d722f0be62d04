import { hooks } from '../../match/world/hooks';
import type { LaunchTag, ShotKind } from '../../match/world/records/guest-records';
import { match } from '../../match/world/state';
import { audio } from './audio';
import { sndAllow } from './engine';
import { type Layer, playLayers } from './layers';
import { FAINTEST, sndVol } from './placement';
import { type RecordingName, recordings } from './recordings';
import { admitSound, MISSILE_VOL, playRecording, type Rates } from './world-sound';

const RATES: Rates = [0.95, 1.05];

/** Records a launch for the guests of a match. */
export function sndRecordLaunch(tag: ShotKind, wx: number, wy: number): void {
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(wx, wy, tag);
}

// ---------------------------------------------------------------- any missile

/** A missile's launch; `scale` multiplies its volume. */
export function playMissileLaunch(wx: number, wy: number, scale = 1): void {
  const volume = admitSound(wx, wy, 'missile', 'launch', 0.3);
  if (volume === 0) return;
  const level = scale * MISSILE_VOL * volume;
  if (!playRecording('samLaunchBuffer', 0.7 * level, RATES, wx, wy, 'missile')) playLayers(MISSILE, 0.84 * level);
}

/** A rumble, the hiss of the exhaust, a crackle and the thump of the ignition. */
const MISSILE: readonly Layer[] = [
  {
    wave: 'sawtooth',
    hz: [45, ['lin', 70, 0.8]],
    filter: ['lowpass', 200],
    gain: [0, ['lin', 0.5, 0.1], ['hold', 0.7], ['exp', 0.001, 1.6]],
    stop: 1.6,
  },
  {
    noise: [1.8, 0.85],
    filter: ['highpass', 1400],
    gain: [0, ['lin', 0.7, 0.05], ['hold', 0.9], ['exp', 0.001, 1.8]],
  },
  {
    noise: [1.5, 0.8],
    filter: ['bandpass', 700, 0.5],
    gain: [0, ['lin', 0.6, 0.08], ['hold', 0.8], ['exp', 0.001, 1.6]],
  },
  { hz: [80, ['exp', 25, 0.3]], gain: [0.7, ['exp', 0.001, 0.35]], stop: 0.35 },
];

// ---------------------------------------------------------------- launchers with a sound of their own

interface RecordedLaunch {
  /** The launch's name in the records that are sent to guests. */
  tag: LaunchTag;
  name: RecordingName;
  key: string;
  gap: number;
  level: number;
}

export function playInterceptorLaunch(wx: number, wy: number): void {
  playRecordedLaunch(INTERCEPTOR, wx, wy);
}

export function playMissileShieldLaunch(wx: number, wy: number): void {
  playRecordedLaunch(MISSILE_SHIELD, wx, wy);
}

export function playNavalMissileLaunch(wx: number, wy: number): void {
  playRecordedLaunch(NAVAL, wx, wy);
}

export function playTacticalLaunch(wx: number, wy: number): void {
  playRecordedLaunch(TACTICAL, wx, wy);
}

const INTERCEPTOR: RecordedLaunch = {
  tag: 'L_INT',
  name: 'interceptorLaunchBuffer',
  key: 'interceptL',
  gap: 0.12,
  level: 0.75,
};
const MISSILE_SHIELD: RecordedLaunch = {
  tag: 'L_SHD',
  name: 'missileShieldLaunchBuffer',
  key: 'shieldL',
  gap: 0.12,
  level: 0.55,
};
const NAVAL: RecordedLaunch = {
  tag: 'L_NAV',
  name: 'navalMissileLaunchBuffer',
  key: 'navalML',
  gap: 0.2,
  level: 0.8,
};
const TACTICAL: RecordedLaunch = {
  tag: 'L_TAC',
  name: 'tacticalLaunchBuffer',
  key: 'tacticalL',
  gap: 0.2,
  level: 0.55,
};

function playRecordedLaunch({ tag, name, key, gap, level }: RecordedLaunch, wx: number, wy: number): void {
  sndRecordLaunch(tag, wx, wy);
  if (!recordings[name]) {
    playMissileLaunch(wx, wy);
    return;
  }
  const volume = admitSound(wx, wy, 'missile', key, gap);
  if (volume > 0) playRecording(name, level * MISSILE_VOL * volume, RATES, wx, wy, 'missile');
}

/** The launch of a SAM missile. Without a point, the sound plays at full level. */
export function playSAMLaunch(wx?: number, wy?: number): void {
  if (wx !== undefined) sndRecordLaunch('SAM_LAUNCH', wx, wy!);
  if (!audio.audioCtx) return;
  const volume = wx === undefined ? 1 : sndVol(wx, wy!, 'missile');
  if (volume < FAINTEST || !sndAllow('samL', 0.15)) return;
  const level = MISSILE_VOL * volume;
  if (!playRecording('samLaunchBuffer', 0.7 * level, RATES, wx, wy, 'missile')) playLayers(SAM, 0.48 * level);
}

/** Short, without a rumble: a hiss, a crackle and a pop. */
const SAM: readonly Layer[] = [
  {
    noise: [0.6, 0.9],
    filter: ['highpass', 1600],
    gain: [0, ['lin', 0.5, 0.03], ['hold', 0.2], ['exp', 0.001, 0.55]],
  },
  {
    noise: [0.5, 0.8],
    filter: ['bandpass', 800, 0.6],
    gain: [0, ['lin', 0.4, 0.04], ['hold', 0.15], ['exp', 0.001, 0.5]],
  },
  { hz: [100, ['exp', 35, 0.12]], gain: [0.45, ['exp', 0.001, 0.15]], stop: 0.15 },
];

/** One sound for the Spider Artillery's pair of missiles. */
export function playSpiderMissileSound(wx: number, wy: number): void {
  sndRecordLaunch('SPIDER_MSL', wx, wy);
  const volume = admitSound(wx, wy, 'missile', 'spMsl', 0.25);
  if (volume === 0) return;
  const level = MISSILE_VOL * volume;
  if (!playRecording('samLaunchBuffer', 0.7 * level, RATES, wx, wy, 'missile')) playLayers(SPIDER, 1.2 * level);
}

/** A rising whoosh, a hiss and the pop of the tube. */
const SPIDER: readonly Layer[] = [
  {
    wave: 'sawtooth',
    hz: [60, ['lin', 130, 0.4]],
    filter: ['lowpass', 250],
    gain: [0, ['lin', 0.55, 0.05], ['hold', 0.3], ['exp', 0.001, 0.6]],
    stop: 0.6,
  },
  {
    noise: [0.5, 0.7],
    filter: ['highpass', 2200],
    gain: [0, ['lin', 0.45, 0.03], ['hold', 0.2], ['exp', 0.001, 0.5]],
  },
  { hz: [85, ['exp', 30, 0.12]], gain: [0.7, ['exp', 0.001, 0.15]], stop: 0.15 },
];
