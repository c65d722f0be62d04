import { sbFrozen, sbOn, sbSetFrozen } from '../../match/sandbox/mode';
import type { SpawnType } from '../../match/sandbox/tools/catalogue';
import { SB_STRIKES, type StrikeKind } from '../../match/sandbox/tools/strikes';
import { type Armed, hand } from '../input/armed';
import { arm, cancelArmed } from '../input/arming';
import { type Tab, toolbox } from './toolbox';

/** A tool, which the player picks with a button of the panel or with Alt and a key. */
export interface Tool {
  label: string;
  /** The physical key, since the character that it writes depends on the keyboard layout, and on a Mac's Option key. */
  code: string;
  /** The tab with the tool's button. */
  tab: Tab;
  /** What the tool arms. Null arms nothing, so that clicks select and give orders as usual. */
  armed: Armed | null;
}

export const STRIKE_TOOLS: readonly Tool[] = (Object.keys(SB_STRIKES) as StrikeKind[]).map((strike, i) => ({
  label: SB_STRIKES[strike].label,
  code: `Digit${i + 1}`,
  tab: 'strike',
  armed: { kind: 'strike', strike },
}));

export const HAND_TOOLS: readonly Tool[] = [
  { label: 'Select', code: 'KeyS', tab: 'world', armed: null },
  { label: 'Grab & move', code: 'KeyG', tab: 'world', armed: { kind: 'grab' } },
  { label: 'Delete', code: 'KeyX', tab: 'world', armed: { kind: 'delete' } },
  { label: 'Heal', code: 'KeyH', tab: 'world', armed: { kind: 'heal' } },
  { label: 'Kill', code: 'KeyK', tab: 'world', armed: { kind: 'kill' } },
];

export function takeUp({ armed, tab }: Tool): void {
  if (!armed) {
    cancelArmed();
    return;
  }
  toolbox.tab = tab;
  // Copied, since a drag is stored in the armed object and would change the tool.
  arm({ ...armed });
}

export function isTakenUp({ armed }: Tool): boolean {
  const held: object | null = hand.armed;
  if (!armed || !held) return armed === held;
  return Object.entries(armed).every(([field, value]) => held[field as keyof object] === value);
}

export function takeUpType(type: SpawnType): void {
  toolbox.tab = 'spawn';
  toolbox.lastType = type;
  arm({ kind: 'spawn', entityType: type });
}

export function toggleFreeze(): void {
  sbSetFrozen(!sbFrozen());
}

// ---------------------------------------------------------------- keys

const KEYS: Readonly<Record<string, () => void>> = {
  ...Object.fromEntries([...STRIKE_TOOLS, ...HAND_TOOLS].map((tool) => [tool.code, () => takeUp(tool)])),
  KeyF: toggleFreeze,
  KeyR: () => toolbox.lastType && takeUpType(toolbox.lastType),
};

/** The shortcut as the tool's button shows it, for example "Alt+G". */
export function keyHint({ code }: Tool): string {
  return `Alt+${code.at(-1)}`;
}

/**
 * Handles Alt with a key in a sandbox. Returns true if that key does something. A key that is held down acts only once.
 */
export function useToolKey(e: KeyboardEvent): boolean {
  const act = e.altKey && !e.ctrlKey && !e.metaKey && sbOn() ? KEYS[e.code] : undefined;
  if (!act) return false;
  e.preventDefault();
  if (!e.repeat) act();
  return true;
}
