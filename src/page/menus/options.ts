import { clock, options } from '../../match/world/state';
import { isRecord } from '../../match/world/unchecked';
import { net } from '../../multiplayer/net';
import { audio } from '../sound/audio';
import { setSlider } from '../ui/controls';
import { byId, setShown, setText } from '../ui/element';
import { getLobbyName, NAME_LENGTH, setLobbyName } from './commander';
import { resetPauseMenuPanels } from './pause-faces';

/*
 * The options panel belongs to the pause menu and is opened over the main menu as well. Every change is stored at
 * once.
 */

/** What the switches' buttons read when on and when off. */
const SWITCHES: readonly [button: string, setting: keyof typeof options, on: string, off: string][] = [
  ['opt-fps-btn', 'showFps', 'ON', 'OFF'],
  ['opt-edge-btn', 'edgeScrollEnabled', 'ON', 'OFF'],
  ['opt-hpbars-btn', 'alwaysHpBars', 'ALWAYS', 'AUTO'],
  ['opt-shake-btn', 'screenShakeEnabled', 'ON', 'OFF'],
  ['opt-hidpi-btn', 'hiDpiRendering', 'ON', 'OFF'],
  ['opt-buildtabs-btn', 'buildMenuTabs', 'TABS', 'LIST'],
  ['opt-hud-btn', 'hudClassic', 'CLASSIC', 'FRONTLINE'],
];

// ---------------------------------------------------------------- the panel

/** Opens or closes the options panel. */
export function togglePauseOptions(): void {
  const opens = byId('pause-options').classList.toggle('show');
  setShown(byId('pause-options-btn'), !opens);
  if (opens) {
    showSettings();
    setShown(byId('pause-about'), false);
    setShown(byId('pause-about-btn'), true);
    byId('opt-volume').focus();
  } else if (byId('pause-overlay').classList.contains('menu-opts')) {
    closeMenuOptions();
  } else {
    byId('pause-options-btn').focus();
  }
}

function showSettings(): void {
  setSlider(byId<HTMLInputElement>('opt-volume'), Math.round(audio.masterVolume * 100));
  setSlider(byId<HTMLInputElement>('opt-music'), Math.round(audio.musicVolume * 100));
  syncOptionButtons();
  byId<HTMLInputElement>('opt-online-relay').value = net.onlineWsUrl;
  const scale = read(SCALE_KEY);
  if (scale) byId<HTMLSelectElement>('opt-ui-scale').value = scale;
}

/** Writes the state of the switches on their buttons. */
export function syncOptionButtons(): void {
  for (const [id, setting, on, off] of SWITCHES) {
    const button = document.getElementById(id);
    if (!button) continue;
    setText(button, options[setting] ? on : off);
    // A choice between two looks has no lamp: neither of them is off.
    if (off === 'OFF') button.classList.toggle('on', options[setting]);
  }
}

/** Opens the options over the main menu. */
export function openMenuOptions(): void {
  // In a match, the pause menu owns the panel.
  if (clock.gameRunning) return;
  resetPauseMenuPanels();
  byId('pause-overlay').className = 'show menu-opts';
  byId('lobby-overlay').inert = true;
  nameOptions('OPTIONS', 'BACK');
  togglePauseOptions();
  window.addEventListener('keydown', menuOptsKeyHandler, { capture: true });
}

/** Closes the options that were opened over the main menu. */
export function closeMenuOptions(): void {
  byId('pause-overlay').className = '';
  // An inert button would refuse the focus below.
  byId('lobby-overlay').inert = false;
  resetPauseMenuPanels();
  nameOptions('PAUSED', 'CLOSE');
  window.removeEventListener('keydown', menuOptsKeyHandler, { capture: true });
  byId('lobby-options-btn').focus();
}

function nameOptions(title: string, close: string): void {
  setText(byId('pause-title'), title);
  setText(byId('pause-options-close'), close);
}

/** Hears Escape before the game does, which would pause. The hotkeys panel above it has the first word. */
function menuOptsKeyHandler(event: KeyboardEvent): void {
  if (event.key?.toLowerCase() !== 'escape') return;
  if (byId('keybind-overlay').classList.contains('show')) return;
  event.stopImmediatePropagation();
  closeMenuOptions();
}

// ---------------------------------------------------------------- the size of the interface

const SCALE_KEY = 'drovane-ui-scale';

/** Applies and stores a UI scale: `auto`, `small`, `medium`, `large` or `xlarge`. */
export function setUIScale(scale: string): void {
  const { classList } = document.body;
  classList.remove('ui-small', 'ui-medium', 'ui-large', 'ui-xlarge');
  if (scale !== 'auto') classList.add(`ui-${scale}`);
  write(SCALE_KEY, scale);
  // The playfield, the camera and the minimap follow the panels as they follow the window.
  window.dispatchEvent(new Event('resize'));
}

// ---------------------------------------------------------------- the store

const SETTINGS_KEY = 'drovane-settings';

/** Stores the settings. */
export function saveSettings(): void {
  const { masterVolume, musicVolume, audioMuted } = audio;
  const { showFps, edgeScrollEnabled, alwaysHpBars, screenShakeEnabled } = options;
  const { hiDpiRendering, buildMenuTabs, hudClassic } = options;
  const settings = {
    masterVolume,
    musicVolume,
    audioMuted,
    showFps,
    edgeScrollEnabled,
    alwaysHpBars,
    screenShakeEnabled,
    hiDpiRendering,
    buildMenuTabs,
    hudClassic,
    onlineRelay: net.onlineWsUrl,
    commander: getLobbyName(),
  };
  write(SETTINGS_KEY, JSON.stringify(settings));
}

/** Applies the stored settings. One that is damaged, or unknown to this version, keeps its default. */
export function loadSettings(): void {
  const stored = storedSettings();
  for (const name of ['masterVolume', 'musicVolume'] as const) {
    const volume = stored[name];
    if (typeof volume === 'number' && Number.isFinite(volume)) audio[name] = Math.min(1, Math.max(0, volume));
  }
  if (typeof stored.audioMuted === 'boolean') audio.audioMuted = stored.audioMuted;
  for (const [, name] of SWITCHES) {
    const flag = stored[name];
    if (typeof flag === 'boolean') options[name] = flag;
  }
  if (typeof stored.onlineRelay === 'string') net.onlineWsUrl = readRelayAddress(stored.onlineRelay) ?? '';
  if (typeof stored.commander === 'string') setLobbyName(stored.commander.slice(0, NAME_LENGTH));
  setSlider(byId<HTMLInputElement>('mus-vol'), Math.round(audio.musicVolume * 100));
}

/**
 * Reads what players write for the address of an online relay: empty for none, null for nonsense. It is taken for a
 * secure one unless they say otherwise.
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

function storedSettings(): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(read(SETTINGS_KEY) ?? '{}');
    return isRecord(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}

/** A store that is missing, full or locked costs only what the next start would have known. */
function write(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // The change holds until then.
  }
}

function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}
