import { options } from '../../match/world/state';
import { net } from '../../multiplayer/net';
import { audio } from '../sound/audio';
import { setSlider } from '../ui/controls';
import { byId } from '../ui/element';
import { keep, keepValue, kept, keptRecord } from '../ui/store';

/* The player's settings, kept from one start to the next. */

// ---------------------------------------------------------------- the size of the interface

const SCALE_KEY = 'drovane-ui-scale';

/** The UI scales that the player may choose; `auto` depends on the window's width. */
export const UI_SCALES = { auto: 'Auto', small: 'Small', medium: 'Medium', large: 'Large', xlarge: 'X-Large' };

export function keptUIScale(): string {
  const scale = kept(SCALE_KEY) ?? '';
  return Object.hasOwn(UI_SCALES, scale) ? scale : 'auto';
}

/** Applies a UI scale: before the page is laid out for the first time, and whenever the player chooses another. */
export function applyUIScale(scale: string): void {
  const { classList } = document.body;
  for (const other in UI_SCALES) classList.toggle(`ui-${other}`, other === scale && scale !== 'auto');
}

/** Applies and stores a UI scale. */
export function setUIScale(scale: string): void {
  applyUIScale(scale);
  keep(SCALE_KEY, scale);
  // Fits the playfield, the camera and the minimap to the new panels, as when the window changes its size.
  window.dispatchEvent(new Event('resize'));
}

// ---------------------------------------------------------------- everything else

const SETTINGS_KEY = 'drovane-settings';

export function saveSettings(): void {
  const { masterVolume, musicVolume, audioMuted } = audio;
  keepValue(SETTINGS_KEY, { masterVolume, musicVolume, audioMuted, ...options, onlineRelay: net.onlineWsUrl });
}

/** Applies the stored settings. A setting that is missing or damaged keeps its default. */
export function loadSettings(): void {
  const stored = keptRecord(SETTINGS_KEY);
  for (const name of ['masterVolume', 'musicVolume'] as const) {
    const volume = stored[name];
    if (typeof volume === 'number' && Number.isFinite(volume)) audio[name] = Math.min(1, Math.max(0, volume));
  }
  if (typeof stored.audioMuted === 'boolean') audio.audioMuted = stored.audioMuted;
  for (const name of Object.keys(options) as (keyof typeof options)[]) {
    const flag = stored[name];
    if (typeof flag === 'boolean') options[name] = flag;
  }
  if (typeof stored.onlineRelay === 'string') net.onlineWsUrl = readRelayAddress(stored.onlineRelay) ?? '';
  setSlider(byId<HTMLInputElement>('mus-vol'), Math.round(audio.musicVolume * 100));
}

/**
 * Reads the address of an online relay that a player has typed: empty if there is none, null if it isn't valid. An
 * address without a protocol gets `wss://`.
 */
export function readRelayAddress(typed: string): string | null {
  const text = typed.trim();
  if (!text) return '';
  if (/\s/.test(text)) return null;
  const address = /^(ws|http)s?:/i.test(text) ? text.replace(/^http/i, 'ws') : `wss://${text}`;
  if (!URL.canParse(address)) return null;
  const { protocol, host, pathname } = new URL(address);
  return `${protocol}//${host}${pathname}`.replace(/\/+$/, '');
}
