import { match } from '../../match/world/state';
import type { Lag } from '../../multiplayer/hooks';
import { mpCoopStatusText } from '../../multiplayer/session/staged-start';
import { byId, el, setShown, setText } from '../ui/element';

const FLASH_MS = 4000;
const LEVEL_COLOURS: Readonly<Record<Lag['level'], string>> = { good: '#44ff66', warn: '#ffcc22', bad: '#ff4444' };

/**
 * What the top bar says of a multiplayer match: who plays, and how the connection is. Hidden until such a match begins.
 */
export function connectionReadouts(): HTMLElement[] {
  return [
    el('div', { id: 'h-mp-status', class: 'hud-item', hidden: true }),
    el(
      'div',
      { id: 'h-mp-lag', class: 'hud-item', hidden: true },
      el('i', { id: 'h-mp-lag-dot', class: 'hud-lag-dot' }),
      el('span', { id: 'h-mp-lag-ms' }),
    ),
  ];
}

/** Writes the line about who plays. Without a text the line is hidden; without a colour it has the usual one. */
export function showMatchLine(text = '', colour = ''): void {
  const line = byId('h-mp-status');
  setText(line, text);
  line.style.color = colour;
  setShown(line, text !== '');
}

/** Shows a text for a few seconds, in place of the line about who plays. Another text may replace it earlier. */
export function mpFlashStatus(text: string): void {
  showMatchLine(text);
  setTimeout(() => {
    if (match.isMultiplayer && byId('h-mp-status').textContent === text) showMatchLine(mpCoopStatusText());
  }, FLASH_MS);
}

/** Shows how the connection is; null hides the readout. */
export function showLag(lag: Lag | null): void {
  const item = byId('h-mp-lag');
  setShown(item, lag !== null);
  if (!lag) return;
  const isBad = lag.level === 'bad';
  item.title = lag.title;
  item.style.color = isBad ? LEVEL_COLOURS.bad : '';
  byId('h-mp-lag-dot').style.background = LEVEL_COLOURS[lag.level];
  setText(byId('h-mp-lag-ms'), `${lag.rtt ?? '--'} ms${isBad ? ' LAG' : ''}`);
}
