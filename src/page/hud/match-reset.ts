import { mpChatClose } from './chat-box';
import { clearChatFeed } from './chat-feed';
import { showMatchLine } from './connection-readouts';
import { rebuildOrderPanel } from './order-panel';
import { hideTooltip } from './tooltip';

/** Removes everything that the panels still show of the last match. */
export function resetPanels(): void {
  // An old button would give its order to a unit of the last match.
  rebuildOrderPanel();
  clearChatFeed();
  mpChatClose();
  showMatchLine();
  hideTooltip();
}
