import { el } from '../ui/element';

/*
 * The rich tooltip that the HUD's buttons share. Its content is HTML made from the game's own tables: a text from a
 * player or a file must never go into it.
 */

const DEFAULT_DELAY_MS = 500;
/** Between the pointer and the tooltip, in pixels. */
const POINTER_GAP = 12;
/** Between the tooltip and the window's edge. */
const EDGE_GAP = 4;

let tooltip: HTMLElement | null = null;
/** The source of the visible tooltip's content, and where the pointer was when it appeared. */
let shown: { html: () => string; x: number; y: number } | null = null;
/** The last content written, so that unchanged content isn't written again. */
let shownHtml = '';
/** The timer of the next tooltip; there is at most one. */
let timer: number | undefined;
/** The element that the visible or the coming tooltip belongs to. */
let owner: Element | null = null;
/** Where the pointer entered the owner, and since when it has rested there. */
const hover = { x: 0, y: 0, since: 0 };

export function mountTooltip(): void {
  tooltip = el('div', { id: 'tooltip', class: 'match-ui', attrs: { role: 'tooltip' }, hidden: true });
  document.body.append(tooltip);
  // A click restarts the delay: a player who clicks isn't waiting for an explanation.
  window.addEventListener('mousedown', () => {
    hover.since = performance.now();
  });
}

/** Shows the HTML that `html` returns, once the pointer has rested on the element for the delay. */
export function showTooltipDelayed(html: () => string, evt: MouseEvent, delayMs = DEFAULT_DELAY_MS): void {
  clearTooltipTimer();
  const element = elementUnder(evt);
  if (element !== owner) Object.assign(hover, { x: evt.clientX, y: evt.clientY, since: performance.now() });
  owner = element;
  const wait = (delayMs || DEFAULT_DELAY_MS) - (performance.now() - hover.since);
  if (wait > 0) timer = window.setTimeout(() => displayTooltip(html, evt), wait);
  else displayTooltip(html, evt);
}

/**
 * The element whose listener received the event. After the listeners have run, `currentTarget` is null. Then `target`
 * is used.
 */
function elementUnder(evt: MouseEvent): Element | null {
  const element = evt.currentTarget ?? evt.target;
  return element instanceof Element ? element : null;
}

function displayTooltip(html: () => string, { clientX: x, clientY: y }: MouseEvent): void {
  shown = { html, x, y };
  shownHtml = '';
  refreshTooltip();
}

/** Keeps the tooltip up to date while it is read: oil comes in, and queues get shorter. */
export function refreshTooltip(): void {
  if (!tooltip || !shown) return;
  const html = shown.html();
  if (html === shownHtml) return;
  tooltip.innerHTML = html;
  shownHtml = html;
  tooltip.hidden = html === '';
  placeTooltip(tooltip, shown.x, shown.y);
}

/**
 * Puts the tooltip above and to the right of the pointer. Without room there, it goes below or to the left. It doesn't
 * follow the pointer.
 */
function placeTooltip(tooltip: HTMLElement, x: number, y: number): void {
  const { offsetWidth: width, offsetHeight: height } = tooltip;
  let left = x + POINTER_GAP;
  let top = y - height - POINTER_GAP;
  if (top < EDGE_GAP) top = y + POINTER_GAP;
  if (left + width > window.innerWidth - EDGE_GAP) left = x - width - POINTER_GAP;
  tooltip.style.left = `${left}px`;
  tooltip.style.top = `${top}px`;
}

/** Cancels a tooltip that is about to show. */
function clearTooltipTimer(): void {
  clearTimeout(timer);
}

/** Hides the tooltip and cancels one that is about to show. */
export function hideTooltip(): void {
  clearTooltipTimer();
  if (tooltip) tooltip.hidden = true;
  shown = null;
  shownHtml = '';
  owner = null;
}

/**
 * Rebuilds a panel's buttons and hides their tooltip. If the same button is under the pointer afterwards, its tooltip's
 * delay goes on. A busy factory rebuilds its panel so often that a restarted delay would never end.
 */
export function remakeUnderTooltip(panel: Element, remake: () => void): void {
  const old = owner;
  if (!old || panel.contains(old)) hideTooltip();
  remake();
  if (!old || owner === old) return;
  const { x, y } = hover;
  const fresh = document.elementFromPoint(x, y)?.closest('button');
  if (!fresh || !panel.contains(fresh) || fresh.textContent !== old.textContent) return;
  owner = fresh;
  fresh.dispatchEvent(new MouseEvent('mouseenter', { clientX: x, clientY: y }));
}
