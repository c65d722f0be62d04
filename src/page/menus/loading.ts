import { byId, el, setShown, setText } from '../ui/element';
import { showPlayfield } from '../ui/skeleton';

/** How long the full bar is shown at the end. */
const READY_MS = 300;

export function mountLoading(): void {
  document.body.append(
    el(
      'div',
      { id: 'loading-overlay', hidden: true, attrs: { role: 'status' } },
      el('h1', { class: 'title' }, 'LOADING'),
      el('div', { id: 'loading-track', class: 'recess' }, el('div', { id: 'loading-bar' })),
      el('div', { id: 'loading-text', class: 'soft' }),
    ),
  );
}

/** Shows the loading screen at 0 %. */
export function showLoadingScreen(): void {
  setShown(byId('loading-overlay'), true);
  updateLoading(0, 'Initializing...');
}

/** Moves the loading bar to `pct` percent and says what is being done. */
export function updateLoading(pct: number, msg: string): void {
  byId('loading-bar').style.width = `${pct}%`;
  setText(byId('loading-text'), msg);
}

/** Shows the match and ends the loading screen. */
export function hideLoadingScreen(): void {
  updateLoading(100, 'Ready!');
  showPlayfield(true);
  setTimeout(dropLoadingScreen, READY_MS);
}

/** Hides the loading screen at once. After a failed start, it would otherwise stay over the menu. */
export function dropLoadingScreen(): void {
  setShown(byId('loading-overlay'), false);
}
