import { pending } from '../../match/world/pending';

/** The binding that a key-down event describes; none for Escape, a lone modifier or anything with Meta. */
export function bindingFromEvent(ev: KeyboardEvent): string | null {
  return pending('bindingFromEvent', null);
}

/** The label of a binding. */
export function formatBinding(binding: string): string {
  return pending('formatBinding', binding);
}

/** An action's live binding, else its default; empty for an unbound one. */
export function keyOf(id: string): string {
  return pending('keyOf', '');
}

/** The label of an action's key, as buttons and tooltips show it. */
export function keyLabel(id: string): string {
  return pending('keyLabel', '');
}

/** Why a key can't be bound, or none for a free one. */
export function reservedBindingReason(binding: string, code?: string): string | null {
  return pending('reservedBindingReason', null);
}

/** Binds an action; the empty text unbinds it. */
export function setKeybind(id: string, binding: string): boolean {
  return pending('setKeybind', false);
}

/** Puts every action back to its default key. */
export function resetKeybinds(): void {
  pending('resetKeybinds');
}

/** The actions behind every binding that more than one action holds. */
export function keybindConflicts(): Map<string, string[]> {
  return pending('keybindConflicts', new Map<string, string[]>());
}

/** Whether the standings board and the type cycle share a key. */
export function _sbSharesKey(): boolean {
  return pending('_sbSharesKey', false);
}

/** Rewrites the HUD hover texts that name a key. */
export function refreshKeyTitles(): void {
  pending('refreshKeyTitles');
}
