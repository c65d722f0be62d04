import { clock } from '../../match/world/state';
import { type Child, type ElementOptions, el } from './element';

const FOCUSABLE = 'button, input, select, textarea, a[href], [tabindex]';

/** For each open overlay, the element that had the focus before. */
const focusBefore = new WeakMap<HTMLElement, Element | null>();

/**
 * A layer over the whole window with a box in its middle, hidden until `openOverlay`. The Tab key moves the focus only
 * inside the box; the Escape key is handled by the game's key handler.
 */
export function overlay(id: string, label: string, options: ElementOptions<'div'>, ...box: Child[]): HTMLDivElement {
  const layer = el(
    'div',
    {
      ...options,
      id,
      class: ['overlay', options.class].filter(Boolean).join(' '),
      attrs: { role: 'dialog', 'aria-modal': 'true', 'aria-label': label, ...options.attrs },
    },
    el('div', { class: 'overlay-box plate' }, ...box),
  );
  layer.addEventListener('keydown', (event) => {
    if (event.key === 'Tab') keepFocusInside(layer, event);
  });
  return layer;
}

/** Shows an overlay and moves the focus to the element marked `autofocus`, else to its first control. */
export function openOverlay(layer: HTMLElement): void {
  if (isOverlayOpen(layer)) return;
  focusBefore.set(layer, document.activeElement);
  layer.classList.add('show');
  (layer.querySelector<HTMLElement>('[autofocus]') ?? controlsOf(layer)[0])?.focus({ preventScroll: true });
}

/** Hides an overlay and returns the focus to the element that had it before. */
export function closeOverlay(layer: HTMLElement): void {
  if (!isOverlayOpen(layer)) return;
  const hadFocus = layer.contains(document.activeElement);
  layer.classList.remove('show');
  const before = focusBefore.get(layer);
  focusBefore.delete(layer);
  if (!hadFocus) return;
  // If nothing had the focus before, `focus` below changes nothing. Without `blur`, a hidden control would get the next
  // keys.
  (document.activeElement as HTMLElement | null)?.blur();
  if (before instanceof HTMLElement) before.focus({ preventScroll: true });
}

export function isOverlayOpen(layer: HTMLElement): boolean {
  return layer.classList.contains('show');
}

/**
 * Moves the focus in place of the browser: in a match, the Tab key also shows the standings, so the game blocks the
 * browser's own handling of that key. While the key is held, the focus moves only once.
 */
function keepFocusInside(layer: HTMLElement, event: KeyboardEvent): void {
  event.preventDefault();
  const controls = controlsOf(layer);
  if (event.repeat || controls.length === 0) return;
  const present = controls.indexOf(document.activeElement as HTMLElement);
  const next = event.shiftKey ? Math.max(present, 0) - 1 : present + 1;
  controls.at(next % controls.length)!.focus();
}

function controlsOf(layer: HTMLElement): HTMLElement[] {
  return [...layer.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (control) => control.tabIndex >= 0 && !control.matches(':disabled') && control.checkVisibility(),
  );
}

/** Whether the pause menu is open while the match continues. */
export function localPauseMenuUp(): boolean {
  return !clock.gamePaused && document.getElementById('pause-overlay')?.className === 'show';
}
