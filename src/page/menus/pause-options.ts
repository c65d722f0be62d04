import { options, shock } from '../../match/world/state';
import { net } from '../../multiplayer/net';
import { applyBuildMenuLayout } from '../hud/build-menu';
import { audio } from '../sound/audio';
import { applyMusicVolume, musicSetVolume } from '../sound/music';
import { button, slider } from '../ui/controls';
import { el } from '../ui/element';
import { openKeybindPanel } from './hotkeys';
import { syncOptionButtons, togglePauseOptions } from './options';
import { readRelayAddress, saveSettings, setUIScale, UI_SCALES } from './settings';

/** The options panel, which the pause menu and the main menu share. */
export function optionsPanel(): HTMLElement {
  return el(
    'div',
    { id: 'pause-options' },
    row('Master Volume', slider('opt-volume', 38, setPauseVolume)),
    row('Music', slider('opt-music', 15, setPauseMusic)),
    row('FPS Counter', button('OFF', toggleFpsCounter, { id: 'opt-fps-btn' })),
    row('Edge Scroll', button('OFF', toggleEdgeScroll, { id: 'opt-edge-btn' })),
    row('Building HP Bars', button('AUTO', toggleAlwaysHpBars, { id: 'opt-hpbars-btn' })),
    row(
      'Build Menu',
      button('TABS', toggleBuildMenuTabs, { id: 'opt-buildtabs-btn' }),
      'TABS: one building group at a time (Economy / Production / Defense). LIST: every group in one column under its header.',
    ),
    row('Screen Shake', button('ON', toggleScreenShake, { id: 'opt-shake-btn' })),
    row(
      'HUD Look',
      button('FRONTLINE', toggleHudLook, { id: 'opt-hud-btn' }),
      'FRONTLINE: the in-match HUD in the look of the menus. CLASSIC: the look it had before.',
    ),
    row(
      'High-DPI',
      button('OFF', toggleHiDpi, { id: 'opt-hidpi-btn' }),
      "Render the battlefield at your display's pixel density (max 2x). Sharper on Retina/HiDPI screens, heavier on the GPU.",
    ),
    row(
      'Online Server',
      el('input', {
        id: 'opt-online-relay',
        class: 'field',
        attrs: { autocomplete: 'off', spellcheck: 'false' },
        props: { type: 'text', placeholder: 'wss://…' },
        on: { change: setOnlineRelay },
      }),
      'Where HOST ONLINE and JOIN ONLINE meet: the address of a relay that you and your friends share.',
    ),
    row('Hotkeys', button('EDIT', openKeybindPanel, { id: 'opt-keys-btn' })),
    row('UI Scale', scalePicker()),
    button('CLOSE', togglePauseOptions, { id: 'pause-options-close' }),
  );
}

/** The whole row is the control's label, so a click anywhere in it works. */
function row(label: string, control: HTMLElement, title?: string): HTMLElement {
  return el('label', { class: 'opt-row', title }, el('span', {}, label), control);
}

function scalePicker(): HTMLSelectElement {
  const picker = el('select', { id: 'opt-ui-scale', class: 'select' });
  picker.append(...Object.entries(UI_SCALES).map(([value, text]) => el('option', { props: { value } }, text)));
  picker.addEventListener('change', () => setUIScale(picker.value));
  return picker;
}

// ---------------------------------------------------------------- switches

function toggleFpsCounter(): void {
  flip('showFps');
}

function toggleEdgeScroll(): void {
  flip('edgeScrollEnabled');
}

function toggleAlwaysHpBars(): void {
  flip('alwaysHpBars');
}

function toggleBuildMenuTabs(): void {
  flip('buildMenuTabs');
  applyBuildMenuLayout();
}

function toggleHudLook(): void {
  flip('hudClassic');
  applyHudLook();
}

/** If the shaking is switched off during a blast, the view stops shaking at once. */
function toggleScreenShake(): void {
  flip('screenShakeEnabled');
  if (!options.screenShakeEnabled) Object.assign(shock, { shakeX: 0, shakeY: 0, shakeIntensity: 0 });
}

/** The resize event makes the playfield use the new pixel density. */
function toggleHiDpi(): void {
  flip('hiDpiRendering');
  window.dispatchEvent(new Event('resize'));
}

function flip(name: keyof typeof options): void {
  options[name] = !options[name];
  syncOptionButtons();
  saveSettings();
}

/** Puts the chosen HUD look on the page. */
export function applyHudLook(): void {
  document.body.classList.toggle('hud-classic', options.hudClassic);
}

// ---------------------------------------------------------------- volumes

/** Sets the master volume to `val` percent. */
function setPauseVolume(val: number): void {
  audio.masterVolume = val / 100;
  if (audio.masterGain) audio.masterGain.gain.value = audio.audioMuted ? 0 : audio.masterVolume;
  applyMusicVolume();
  saveSettings();
}

/** Sets the music's volume to `val` percent. */
function setPauseMusic(val: number): void {
  musicSetVolume(val / 100);
}

// ---------------------------------------------------------------- the online relay

function setOnlineRelay({ target }: Event): void {
  const box = target as HTMLInputElement;
  const address = readRelayAddress(box.value);
  box.setCustomValidity(address === null ? 'Enter an address like wss://relay.example.org' : '');
  box.reportValidity();
  if (address === null) return;
  box.value = net.onlineWsUrl = address;
  saveSettings();
}
