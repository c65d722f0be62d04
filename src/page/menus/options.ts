import { clock, options } from '../../match/world/state';
import { net } from '../../multiplayer/net';
import { audio } from '../sound/audio';
import { setSlider } from '../ui/controls';
import { byId, setShown, setText } from '../ui/element';
import { resetPauseMenuPanels } from './pause-faces';
import { keptUIScale } from './settings';

/*
 * The options panel belongs to the pause menu and is opened over the main menu as well. Every change is stored at
 * once.
 */

/** The switches' buttons, and their texts when on and when off. */
const SWITCHES: Readonly<Record<keyof typeof options, readonly [button: string, on: string, off: string]>> = {
  showFps: ['opt-fps-btn', 'ON', 'OFF'],
  edgeScrollEnabled: ['opt-edge-btn', 'ON', 'OFF'],
  alwaysHpBars: ['opt-hpbars-btn', 'ALWAYS', 'AUTO'],
  screenShakeEnabled: ['opt-shake-btn', 'ON', 'OFF'],
  hiDpiRendering: ['opt-hidpi-btn', 'ON', 'OFF'],
  buildMenuTabs: ['opt-buildtabs-btn', 'TABS', 'LIST'],
  hudClassic: ['opt-hud-btn', 'CLASSIC', 'FRONTLINE'],
};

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
  byId<HTMLSelectElement>('opt-ui-scale').value = keptUIScale();
}

/** Writes the state of the switches on their buttons. */
export function syncOptionButtons(): void {
  for (const setting of Object.keys(options) as (keyof typeof options)[]) {
    const [id, on, off] = SWITCHES[setting];
    const button = document.getElementById(id);
    if (!button) continue;
    setText(button, options[setting] ? on : off);
    // A button that chooses between two modes is never lit, since neither mode means off.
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
  // Must come before `focus`, which does nothing in an inert menu.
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

/** Closes the options on Escape, and keeps the key from the menu below. An open hotkeys panel is closed first. */
function menuOptsKeyHandler(event: KeyboardEvent): void {
  if (event.key?.toLowerCase() !== 'escape') return;
  if (byId('keybind-overlay').classList.contains('show')) return;
  event.stopImmediatePropagation();
  closeMenuOptions();
}
