import {
  bindingFromEvent,
  formatBinding,
  KEYBIND_ACTIONS,
  keybindConflicts,
  keyOf,
  reservedBindingReason,
  resetKeybinds,
  setKeybind,
} from '../input/key-bindings';
import { button } from '../ui/controls';
import { byId, el } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';

/** The action that waits for its new key, and why the last key pressed for it was refused. */
let waiting: string | null = null;
let refusal = '';

/** Makes the hotkeys panel, hidden. */
export function mountHotkeys(): void {
  document.body.append(
    overlay(
      'keybind-overlay',
      'Hotkeys',
      {},
      el('h2', { class: 'title' }, 'HOTKEYS'),
      el(
        'p',
        { class: 'soft' },
        'Click a key, then press the new one. Esc cancels. × unbinds. Reserved: 1-9 (control groups, also with ',
        'Ctrl/Shift), the arrows (pan) and Esc (cancel).',
      ),
      el('div', { id: 'keybind-list', class: 'recess' }),
      el(
        'div',
        { class: 'kb-foot' },
        button('RESET DEFAULTS', resetAll, { tone: 'quiet' }),
        button('CLOSE', closeKeybindPanel, { tone: 'primary', attrs: { autofocus: '' } }),
      ),
    ),
  );
}

/** Shows the hotkeys panel. While it is open, it gets every key press, and the game gets none. */
export function openKeybindPanel(): void {
  waitFor(null);
  openOverlay(byId('keybind-overlay'));
  window.addEventListener('keydown', captureKey, { capture: true });
}

/** Hides the hotkeys panel and stops listening for keys. */
export function closeKeybindPanel(): void {
  waiting = null;
  closeOverlay(byId('keybind-overlay'));
  window.removeEventListener('keydown', captureKey, { capture: true });
}

function waitFor(id: string | null): void {
  waiting = id;
  refusal = '';
  showRows();
}

function resetAll(): void {
  resetKeybinds();
  showRows();
}

function captureKey(e: KeyboardEvent): void {
  e.stopImmediatePropagation();
  e.preventDefault();
  // Otherwise, holding Escape a little too long would first cancel the new key and then close the panel.
  if (e.repeat) return;
  if (e.key === 'Escape') {
    if (waiting) waitFor(null);
    else closeKeybindPanel();
    return;
  }
  const binding = waiting && bindingFromEvent(e);
  if (!waiting || !binding) return;
  const reason = reservedBindingReason(binding, e.code);
  if (reason) {
    refusal = `${nameOfPressed(e, binding)} is reserved: ${reason}`;
    showRows();
    return;
  }
  setKeybind(waiting, binding);
  waitFor(null);
}

/** Names digits by their key codes, since Shift turns them into punctuation marks. */
function nameOfPressed(e: KeyboardEvent, binding: string): string {
  const digit = /^(?:Digit|Numpad)([1-9])$/.exec(e.code)?.[1];
  if (!digit) return formatBinding(binding);
  return `${e.ctrlKey ? 'Ctrl+' : ''}${e.altKey ? 'Alt+' : ''}${e.shiftKey ? 'Shift+' : ''}${digit}`;
}

// ---------------------------------------------------------------- the list

type Action = (typeof KEYBIND_ACTIONS)[number];

function showRows(): void {
  const shared = keybindConflicts();
  const rows = KEYBIND_ACTIONS.flatMap((action, i) => {
    const row = actionRow(action, othersOn(action, shared));
    const isFirst = action.group !== KEYBIND_ACTIONS[i - 1]?.group;
    return isFirst ? [el('h3', { class: 'kb-group' }, action.group), row] : [row];
  });
  byId('keybind-list').replaceChildren(...rows);
}

function othersOn({ id }: Action, shared: ReadonlyMap<string, readonly string[]>): string[] {
  const ids = shared.get(keyOf(id)) ?? [];
  return KEYBIND_ACTIONS.filter((other) => other.id !== id && ids.includes(other.id)).map((other) => other.name);
}

function actionRow({ id, name }: Action, others: readonly string[]): HTMLElement {
  const isWaiting = waiting === id;
  const label = isWaiting ? 'Press a key…' : formatBinding(keyOf(id)) || 'unbound';
  const keyClass = ['kb-key', isWaiting && 'capturing', others.length > 0 && 'shared'].filter(Boolean).join(' ');
  return el(
    'div',
    { class: 'kb-row', data: { id } },
    el('span', { class: 'kb-name' }, name),
    others.length > 0 && el('span', { class: 'kb-shared' }, `also ${others.join(', ')}`),
    isWaiting && refusal !== '' && el('span', { class: 'kb-reserved', attrs: { role: 'alert' } }, refusal),
    el(
      'button',
      {
        class: keyClass,
        title: 'Click, then press the new key. Esc cancels.',
        attrs: { 'aria-label': `${name}: ${label}` },
        props: { type: 'button' },
        on: { click: () => waitFor(id) },
      },
      label,
    ),
    el(
      'button',
      {
        class: 'kb-clear',
        title: 'Unbind',
        attrs: { 'aria-label': `Unbind ${name}` },
        props: { type: 'button' },
        on: { click: () => unbind(id) },
      },
      '×',
    ),
  );
}

function unbind(id: string): void {
  setKeybind(id, '');
  showRows();
}
