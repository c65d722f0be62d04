import type { BuildingType } from '../../match/world/buildings';
import { hooks } from '../../match/world/hooks';
import { clock } from '../../match/world/state';
import { keepValue, keptRecord } from '../ui/store';

/*
 * Which key does what. A binding is a text like `ctrl+alt+shift+key`: in lower case, with only the modifiers that it
 * needs, in this order. The space bar is `space`, and the empty text means no key. Some keys serve two actions; the
 * selection decides which of them a press triggers.
 */

interface KeybindAction {
  id: string;
  name: string;
  def: string;
  group: string;
}

/** Every action whose key the player can change, in the order of the hotkeys panel. */
export const KEYBIND_ACTIONS = [
  { id: 'panUp', name: 'Pan up', def: 'w', group: 'Camera' },
  { id: 'panDown', name: 'Pan down', def: 's', group: 'Camera' },
  { id: 'panLeft', name: 'Pan left', def: 'a', group: 'Camera' },
  { id: 'panRight', name: 'Pan right', def: 'd', group: 'Camera' },
  { id: 'jumpAlert', name: 'Jump to last alert', def: 'backspace', group: 'Camera' },
  { id: 'selectAll', name: 'Select all units', def: 'ctrl+a', group: 'Selection' },
  { id: 'cycleType', name: 'Cycle unit type', def: 'tab', group: 'Selection' },
  { id: 'scoreboard', name: 'Standings board (hold)', def: 'tab', group: 'Selection' },
  { id: 'stop', name: 'Stop', def: 'space', group: 'Orders' },
  { id: 'hold', name: 'Hold position', def: 'h', group: 'Orders' },
  { id: 'patrol', name: 'Patrol', def: 'p', group: 'Orders' },
  { id: 'rtb', name: 'Return to base', def: 'b', group: 'Orders' },
  { id: 'land', name: 'Land', def: 'l', group: 'Orders' },
  { id: 'repair', name: 'Repair', def: 'r', group: 'Orders' },
  { id: 'deploy', name: 'Deploy / Fire', def: 'f', group: 'Orders' },
  { id: 'eject', name: 'Eject garrison', def: 'j', group: 'Orders' },
  { id: 'unload', name: 'Unload transport', def: 'u', group: 'Orders' },
  { id: 'upgrade', name: 'Upgrade building', def: 'u', group: 'Orders' },
  { id: 'dive', name: 'Dive / Surface', def: 'v', group: 'Orders' },
  { id: 'selfDestruct', name: 'Self-destruct', def: 'g', group: 'Orders' },
  { id: 'kill', name: 'Kill unit', def: 'delete', group: 'Orders' },
  { id: 'mute', name: 'Mute', def: 'ctrl+m', group: 'Audio' },
  { id: 'nextTrack', name: 'Next track', def: 'ctrl+n', group: 'Audio' },
  { id: 'chat', name: 'Chat (Shift: to all)', def: 'enter', group: 'Multiplayer' },
  { id: 'build.OIL_DERRICK', name: 'Build Oil Derrick', def: 'e', group: 'Build' },
  { id: 'build.OIL_PLATFORM', name: 'Build Oil Platform', def: 'h', group: 'Build' },
  { id: 'build.POWER_PLANT', name: 'Build Power Plant', def: 'r', group: 'Build' },
  { id: 'build.NUCLEAR_PLANT', name: 'Build Nuclear Plant', def: 'g', group: 'Build' },
  { id: 'build.RADAR', name: 'Build Radar', def: 'o', group: 'Build' },
  { id: 'build.BARRACKS', name: 'Build Barracks', def: 't', group: 'Build' },
  { id: 'build.VEHICLE_FACTORY', name: 'Build Vehicle Factory', def: 'y', group: 'Build' },
  { id: 'build.AIRFIELD', name: 'Build Airfield', def: 'p', group: 'Build' },
  { id: 'build.NAVAL_DOCK', name: 'Build Naval Dock', def: 'i', group: 'Build' },
  { id: 'build.EXPERIMENTAL_FACTORY', name: 'Build Experimental Factory', def: 'l', group: 'Build' },
  { id: 'build.TECH_CENTER', name: 'Build Tech Center', def: '', group: 'Build' },
  { id: 'build.WALL', name: 'Build Wall', def: 'v', group: 'Build' },
  { id: 'build.GUN_TURRET', name: 'Build Gun Turret', def: 'z', group: 'Build' },
  { id: 'build.ARTILLERY_TOWER', name: 'Build Artillery Tower', def: 'q', group: 'Build' },
  { id: 'build.TESLA_COIL', name: 'Build Tesla Coil', def: 'n', group: 'Build' },
  { id: 'build.AA_TURRET', name: 'Build AA Turret', def: 'x', group: 'Build' },
  { id: 'build.SAM_TOWER', name: 'Build SAM Tower', def: 'j', group: 'Build' },
  { id: 'build.MISSILE_LAUNCHER', name: 'Build Missile Launcher', def: 'c', group: 'Build' },
  { id: 'build.MISSILE_SHIELD', name: 'Build Missile Shield', def: 'm', group: 'Build' },
  { id: 'build.BUNKER', name: 'Build Bunker', def: 'b', group: 'Build' },
  { id: 'build.SHADOW_LAUNCHER', name: 'Build Shadow Launcher', def: 'k', group: 'Build' },
  { id: 'build.TACTICAL_LAUNCHER', name: 'Build Tactical Launcher', def: '', group: 'Build' },
] as const satisfies readonly KeybindAction[];

export type ActionId = (typeof KEYBIND_ACTIONS)[number]['id'];

/** The buildings that players can place. Each has its key above and its button in `hud/build-menu`. */
export type Placeable = Exclude<BuildingType, 'COMMAND_CENTER'>;

/** The current key of every action. */
const keybinds = new Map<string, string>(KEYBIND_ACTIONS.map(({ id, def }) => [id, def]));

// ---------------------------------------------------------------- keys pressed

/** The key of an event as bindings write it; empty for an event without a key, such as those of autofill. */
export function keyName({ key }: KeyboardEvent): string {
  if (typeof key !== 'string') return '';
  return key === ' ' ? 'space' : key.toLowerCase();
}

/** Whether the pressed key is this action's. */
export function keyIs(e: KeyboardEvent, id: ActionId): boolean {
  return keybindMatches(e, keyOf(id));
}

/** The building whose key was pressed; if two have the same key, the first in `KEYBIND_ACTIONS`. */
export function buildingOfKey(e: KeyboardEvent): Placeable | undefined {
  const action = KEYBIND_ACTIONS.find(({ id }) => id.startsWith(BUILD) && keyIs(e, id));
  return action && (action.id.slice(BUILD.length) as Placeable);
}

const BUILD = 'build.';

/** Whether the released key is this action's, whatever modifiers are still down. */
export function keyUpIs(e: KeyboardEvent, id: ActionId): boolean {
  const { key } = parseBinding(keyOf(id));
  return key !== '' && key === keyName(e);
}

/**
 * Whether a key-down matches a binding. Ctrl and Alt must match. An extra Shift doesn't matter, unless another action
 * is bound to the same key with Shift. Keys with Meta belong to the system.
 */
function keybindMatches(e: KeyboardEvent, binding: string): boolean {
  const { mods, key } = parseBinding(binding);
  if (key === '' || key !== keyName(e) || e.metaKey) return false;
  if (e.ctrlKey !== mods.includes('ctrl') || e.altKey !== mods.includes('alt')) return false;
  if (mods.includes('shift')) return e.shiftKey;
  return !e.shiftKey || !isBound([...mods, 'shift', key].join('+'));
}

function isBound(binding: string): boolean {
  for (const bound of keybinds.values()) if (bound === binding) return true;
  return false;
}

/** The binding that a key-down event describes; null for Escape, a lone modifier or anything with Meta. */
export function bindingFromEvent(e: KeyboardEvent): string | null {
  if (e.metaKey) return null;
  const key = keyName(e);
  // Printable keys are bound without `shift`: `key` is already the shifted character. So Shift+K is bound as plain K.
  const isShiftNamed = e.shiftKey && e.key?.length > 1;
  return normalizeBinding(`${e.ctrlKey ? 'ctrl+' : ''}${e.altKey ? 'alt+' : ''}${isShiftNamed ? 'shift+' : ''}${key}`);
}

// ---------------------------------------------------------------- bindings as texts

const MODIFIERS = ['ctrl', 'alt', 'shift'];
const NEVER_KEYS = ['', 'escape', 'esc', 'control', 'ctrl', 'alt', 'shift', 'meta', 'os'];

/** Brings a binding into its standard form; null for what can't be bound. */
export function normalizeBinding(text: unknown): string | null {
  if (typeof text !== 'string') return null;
  const mods = text.toLowerCase().split('+');
  const last = mods.pop()!;
  let key = last === ' ' || last === 'spacebar' ? 'space' : last.trim();
  // For the plus key, splitting at `+` leaves two empty texts.
  if (key === '' && mods.at(-1)?.trim() === '') {
    key = '+';
    mods.pop();
  }
  const named = mods.map((mod) => mod.trim()).filter((mod) => mod !== '');
  if (NEVER_KEYS.includes(key) || named.some((mod) => !MODIFIERS.includes(mod))) return null;
  return [...MODIFIERS.filter((mod) => named.includes(mod)), key].join('+');
}

/** Splits a binding into its modifiers and its key. A plus at the end is the key itself. */
function parseBinding(binding: string): { mods: string[]; key: string } {
  const [, mods = '', key = ''] = /^(.*?)\+?([^+]+|\+)$/.exec(binding) ?? [];
  return { mods: mods === '' ? [] : mods.split('+'), key };
}

const KEY_NAMES: { readonly [key: string]: string } = {
  space: 'Space',
  delete: 'Del',
  backspace: 'Backspace',
  tab: 'Tab',
  enter: 'Enter',
  arrowup: 'Up',
  arrowdown: 'Down',
  arrowleft: 'Left',
  arrowright: 'Right',
  pageup: 'PgUp',
  pagedown: 'PgDn',
  home: 'Home',
  end: 'End',
  insert: 'Ins',
};

/** The label of a binding. */
export function formatBinding(binding: string): string {
  const { mods, key } = parseBinding(binding);
  return [...mods.map(capitalised), KEY_NAMES[key] ?? capitalised(key)].join('+');
}

function capitalised(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/** Why a key can't be bound, or null if it can. With Shift, only the physical `code` shows that the key is a digit. */
export function reservedBindingReason(binding: string, code = ''): string | null {
  const { key } = parseBinding(binding);
  if (/^(Digit|Numpad)[1-9]$/.test(code) || /^[1-9]$/.test(key)) return '1-9 are the control groups';
  return /^arrow(up|down|left|right)$/.test(key) ? 'the arrows always pan' : null;
}

// ---------------------------------------------------------------- the player's keys

/** The action's key; empty for an unbound one. */
export function keyOf(id: string): string {
  return keybinds.get(id) ?? '';
}

/** The label of an action's key, as buttons and tooltips show it. */
export function keyLabel(id: ActionId): string {
  return formatBinding(keyOf(id));
}

/**
 * Whether the standings board and the type cycle share a key. A tap of the key then cycles, and holding it shows the
 * board.
 */
export function sbSharesKey(): boolean {
  const key = keyOf('scoreboard');
  return key !== '' && key === keyOf('cycleType');
}

/** The bindings that several actions share, with these actions. */
export function keybindConflicts(): Map<string, string[]> {
  const holders = new Map<string, string[]>();
  for (const [id, binding] of keybinds) {
    if (binding !== '') holders.set(binding, [...(holders.get(binding) ?? []), id]);
  }
  for (const [binding, ids] of holders) if (ids.length < 2) holders.delete(binding);
  return holders;
}

/** Binds an action; the empty text unbinds it. False, with nothing changed, for a key that can't be bound. */
export function setKeybind(id: string, wanted: string): boolean {
  if (!takeBinding(id, wanted)) return false;
  saveKeybinds();
  showNewLabels();
  return true;
}

function takeBinding(id: string, wanted: unknown): boolean {
  const binding = wanted === '' ? '' : normalizeBinding(wanted);
  if (!keybinds.has(id) || binding === null || reservedBindingReason(binding)) return false;
  keybinds.set(id, binding);
  return true;
}

/** Puts every action back to its default key. */
export function resetKeybinds(): void {
  putDefaults();
  saveKeybinds();
  showNewLabels();
}

function putDefaults(): void {
  for (const { id, def } of KEYBIND_ACTIONS) keybinds.set(id, def);
}

// ---------------------------------------------------------------- the store

const STORE_KEY = 'drovane-keybinds';

/** Reads the player's keys. An action whose entry is invalid gets its default key. */
export function loadKeybinds(): void {
  putDefaults();
  for (const [id, binding] of Object.entries(keptRecord(STORE_KEY))) takeBinding(id, binding);
}

/** Saves only the keys that the player has changed. The others follow the defaults of later versions. */
function saveKeybinds(): void {
  const changed = KEYBIND_ACTIONS.filter(({ id, def }) => keyOf(id) !== def).map(({ id }) => [id, keyOf(id)]);
  keepValue(STORE_KEY, Object.fromEntries(changed));
}

// ---------------------------------------------------------------- labels

/** `version` grows with each change of a key. The build menu then makes its buttons again, with the new labels. */
export const keyLabels = { version: 0 };

function showNewLabels(): void {
  keyLabels.version++;
  hooks.rebuildOrderPanel?.();
  clock.uiDirty = true;
  refreshKeyTitles();
}

/** Rewrites the HUD hover texts that name a key. */
export function refreshKeyTitles(): void {
  setTitle('mus-next', `Next track [${keyLabel('nextTrack')}]`);
  setTitle('h-alert', `Jump to the last attack [${keyLabel('jumpAlert')}]`);
}

function setTitle(id: string, title: string): void {
  const element = document.getElementById(id);
  if (element) element.title = title;
}
