import { cheats, clock, debug, match, pointer, selection, sides } from '../../match/world/state';
import { toggleDebug } from '../diagnostics/console';
import { mpChatAvailable, mpChatIsOpen, mpChatOpen } from '../hud/chat-box';
import { closeOilTransferPopup } from '../hud/oil-transfer';
import { sbPress, sbRelease } from '../hud/standings';
import { hand } from '../input/armed';
import { cancelArmed, startBuildMode } from '../input/arming';
import { controlGroupKey, cycleSelectionType, selectAllUnits } from '../input/control-groups';
import { type ActionId, buildingOfKey, keyIs, keyName, keyUpIs, sbSharesKey } from '../input/key-bindings';
import { jumpToLastAlert, pings, togglePingMode } from '../input/minimap';
import { launchMission } from '../input/mission-planner';
import { giveOrderByKey } from '../input/order-keys';
import { closeSaveMapPrompt } from '../menus/map-prompts';
import { leaveMenuPanel } from '../menus/menu-look';
import { toggleLocalPauseMenu } from '../menus/pause-faces';
import { resumeGame, togglePause } from '../menus/pause-menu';
import { useToolKey } from '../sandbox/tools';
import { musicNext } from '../sound/music';
import { toggleMute } from '../sound/mute';
import { closeGameConfirm } from '../ui/confirm';
import { localPauseMenuUp } from '../ui/overlays';
import { kept } from '../ui/store';

/** The key-down listener of the game window: passes the key to one step after the other, until a step returns true. */
export function onKeyDown(e: KeyboardEvent): void {
  noteModifiers(e);
  STEPS.some((usesUp) => usesUp(e));
}

/** Dialogs that may open over a running match. They get every key but Escape. */
const DIALOGS = [
  'oil-transfer-overlay',
  'game-confirm-overlay',
  'save-map-overlay',
  'file-dialog-overlay',
  'crash-overlay',
];

/** The steps' order decides which of two actions on one key wins, and what works while the match is paused. */
const STEPS: readonly ((e: KeyboardEvent) => boolean)[] = [
  (e) => e.metaKey && !isEscape(e),
  mpChatIsOpen,
  (e) => DIALOGS.some(isShown) && !isEscape(e),
  (e) => leaveToFocus(e) && !isEscape(e),
  useToolKey,
  launchMissionByEnter,
  openChat,
  holdPanKey,
  selectAll,
  pressStandingsKey,
  cycleType,
  cancelByEscape,
  () => clock.gamePaused || localPauseMenuUp(),
  // From here on, a key that is held acts once.
  (e) => e.repeat,
  (e) => press(e, 'jumpAlert', jumpToLastAlert),
  (e) => press(e, 'mute', toggleMute),
  // Without a match, the keys below do nothing: the last match's units still exist behind the menus.
  () => !clock.gameRunning,
  (e) => press(e, 'nextTrack', musicNext),
  controlGroupKey,
  typeDebugCode,
  giveOrderByKey,
  placeBuilding,
];

function noteModifiers(e: KeyboardEvent): void {
  pointer.panKeys.shift = e.shiftKey;
  pointer.strikeCtrlHeld = e.ctrlKey;
}

function isEscape(e: KeyboardEvent): boolean {
  return keyName(e) === 'escape';
}

function isShown(overlayId: string): boolean {
  return document.getElementById(overlayId)?.classList.contains('show') ?? false;
}

function press(e: KeyboardEvent, id: ActionId, act: () => void): boolean {
  if (!keyIs(e, id)) return false;
  e.preventDefault();
  act();
  return true;
}

// ---------------------------------------------------------------- who has the focus

/** The types of `<input>` that take no text. */
const PUSHED_INPUTS = ['range', 'checkbox', 'radio', 'button', 'submit', 'reset', 'color', 'file', 'image'];
/** The keys that move a slider or change a list, besides the printable ones. */
const CONTROL_KEYS = /^(arrow|enter|home|end|page)/;

/**
 * True if the key belongs to the element with the focus, as in a text field. In a running match, all other controls
 * lose the focus, and the game gets the key.
 */
function leaveToFocus(e: KeyboardEvent): boolean {
  const focused = e.target;
  if (!(focused instanceof HTMLElement)) return false;
  if (isTextField(focused)) return true;
  if (focused instanceof HTMLInputElement || focused instanceof HTMLSelectElement) {
    if (!clock.gameRunning || clock.gamePaused) return true;
    focused.blur();
    if (e.key.length === 1 || CONTROL_KEYS.test(keyName(e))) e.preventDefault();
  } else if (focused instanceof HTMLButtonElement && clock.gameRunning && !isInDialog(focused)) {
    focused.blur();
    if (['space', 'enter'].includes(keyName(e))) e.preventDefault();
  }
  return false;
}

export function isTextField(element: HTMLElement): boolean {
  if (element instanceof HTMLInputElement) return !PUSHED_INPUTS.includes(element.type);
  return element instanceof HTMLTextAreaElement || element.isContentEditable;
}

/** A dialog's buttons answer to Space and Enter, also over a match that goes on behind it. */
function isInDialog(element: HTMLElement): boolean {
  return element.closest('[id$="overlay"], .dlg-overlay') !== null;
}

// ---------------------------------------------------------------- also while paused

/** While a mission is being planned, Enter only launches it. Without a waypoint, the key does nothing. */
function launchMissionByEnter(e: KeyboardEvent): boolean {
  const { armed } = hand;
  if (keyName(e) !== 'enter' || clock.gamePaused || armed?.kind !== 'mission') return false;
  launchMission(armed);
  return true;
}

function openChat(e: KeyboardEvent): boolean {
  return mpChatAvailable() && press(e, 'chat', () => mpChatOpen(e.shiftKey));
}

type PanSlot = keyof typeof pointer.panKeys;

/** Each direction has two keys: one that the player can change, and an arrow. */
const PAN_KEYS: readonly { id: ActionId; slot: PanSlot; arrow: PanSlot }[] = [
  { id: 'panUp', slot: 'w', arrow: 'up' },
  { id: 'panLeft', slot: 'a', arrow: 'left' },
  { id: 'panDown', slot: 's', arrow: 'down' },
  { id: 'panRight', slot: 'd', arrow: 'right' },
];

/**
 * The physical key that holds each slot. Its release is recognised by this, since Shift or a new binding may have
 * changed the key's name.
 */
const heldBy: { [slot in PanSlot]?: string } = {};

/** Only notes that the key is held: the camera moves with the next frame. Later steps can use the key, too. */
function holdPanKey(e: KeyboardEvent): boolean {
  for (const { id, slot, arrow } of PAN_KEYS) {
    if (keyIs(e, id)) {
      pointer.panKeys[slot] = true;
      heldBy[slot] = e.code;
    } else if (keyName(e) === `arrow${arrow}`) {
      pointer.panKeys[arrow] = true;
    }
  }
  return false;
}

function isMatchOn(): boolean {
  return clock.gameRunning && !clock.gameOver;
}

function selectAll(e: KeyboardEvent): boolean {
  return press(e, 'selectAll', () => !e.repeat && isMatchOn() && selectAllUnits());
}

/** If the type cycle has the same key, only the release tells which of the two is meant. */
function pressStandingsKey(e: KeyboardEvent): boolean {
  const isShared = sbSharesKey();
  return isMatchOn() && press(e, 'scoreboard', () => sbPress(isShared)) && isShared;
}

function cycleType(e: KeyboardEvent): boolean {
  return isMatchOn() && press(e, 'cycleType', () => !e.repeat && cycleSelectionType());
}

// ---------------------------------------------------------------- Escape

/** What Escape closes or cancels. Each press acts only on the first entry that applies. */
const ESCAPES: readonly [isThere: () => boolean, putAway: () => void][] = [
  // Stays until the system's file dialog is closed.
  [() => isShown('file-dialog-overlay'), () => {}],
  [() => isShown('oil-transfer-overlay'), closeOilTransferPopup],
  [() => isShown('game-confirm-overlay'), closeGameConfirm],
  [() => isShown('save-map-overlay'), closeSaveMapPrompt],
  [() => isShown('lobby-overlay'), leaveMenuPanel],
  [() => clock.gameOver || clock.leftMatchEarly, () => {}],
  [() => clock.gamePaused, resumeGame],
  [localPauseMenuUp, toggleLocalPauseMenu],
  [() => debug.debugOpen, toggleDebug],
  // An aimed weapon comes first, since the next click would fire it. In a sandbox, so does whatever else is armed.
  [() => hand.armed !== null && ('shooterIds' in hand.armed || match.sandboxMode), cancelArmed],
  [() => pings.isArmed, togglePingMode],
  [() => hand.armed !== null, cancelArmed],
  [() => selection.selectedIds.size > 0, dropSelection],
  [() => true, togglePause],
];

function cancelByEscape(e: KeyboardEvent): boolean {
  if (!isEscape(e)) return false;
  if (!e.repeat) ESCAPES.find(([isThere]) => isThere())?.[1]();
  return true;
}

function dropSelection(): void {
  selection.selectedIds.clear();
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- the debug console

const DEBUG_CODE = '6294';

/** Typing the four digits of the code in a row opens the console. Each digit also selects its control group. */
function typeDebugCode(e: KeyboardEvent): boolean {
  const key = keyName(e);
  if (!/^\d$/.test(key)) {
    if (!['shift', 'control', 'alt', 'meta'].includes(key)) cheats.debugKeyBuf = '';
    return false;
  }
  cheats.debugKeyBuf = (cheats.debugKeyBuf + key).slice(-DEBUG_CODE.length);
  if (cheats.debugKeyBuf !== debugCode()) return false;
  cheats.debugKeyBuf = '';
  toggleDebug();
  return true;
}

/** Four digits in the page's store replace the usual code. */
function debugCode(): string {
  const own = kept('drovane-debug-code') ?? '';
  return /^\d{4}$/.test(own) ? own : DEBUG_CODE;
}

// ---------------------------------------------------------------- buildings

function placeBuilding(e: KeyboardEvent): boolean {
  const type = buildingOfKey(e);
  if (!type) return false;
  sides.gameStats.shared.hotkeysUsed++;
  startBuildMode(type);
  return true;
}

// ---------------------------------------------------------------- keys let go

/** The key-up listener of the game window. It runs wherever the focus is, so that nothing stays held. */
export function onKeyUp(e: KeyboardEvent): void {
  noteModifiers(e);
  // In a dialog, the same key (usually Tab) has moved the focus, so it doesn't cycle the selection.
  const isTap = keyUpIs(e, 'scoreboard') && sbRelease(sbSharesKey());
  if (isTap && !(e.target instanceof HTMLElement && isInDialog(e.target))) cycleSelectionType();
  const { panKeys } = pointer;
  for (const { id, slot, arrow } of PAN_KEYS) {
    if (keyUpIs(e, id) || (e.code && heldBy[slot] === e.code)) panKeys[slot] = false;
    if (keyName(e) === `arrow${arrow}`) panKeys[arrow] = false;
  }
  // Keys that are released while Meta is down raise no event.
  if (['meta', 'os'].includes(keyName(e))) {
    for (const slot of Object.keys(panKeys) as PanSlot[]) panKeys[slot] = false;
  }
}
