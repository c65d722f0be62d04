import { mpChatClose } from './chat-box';
import { clearChatFeed } from './chat-feed';
import { showMatchLine } from './connection-readouts';
import { rebuildOrderPanel } from './order-panel';
import { hideTooltip } from './tooltip';

/** Removes everything that the panels still show of the last match. */
export function resetPanels(): void {
  // Ids are used again in each match: an old button's order would reach whatever has that id now.
  rebuildOrderPanel();
  clearChatFeed();
  mpChatClose();
  showMatchLine();
  hideTooltip();
}
