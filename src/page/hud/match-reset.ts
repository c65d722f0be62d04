import { releaseActionArea } from './build-menu';
import { mpChatClose } from './chat-box';
import { rebuildOrderPanel } from './order-panel';
import { resetResearchConsole } from './research-panel';
import { hostStandings } from './standings';
import { hideTooltip } from './tooltip';
import { forgetIncomeRate } from './top-bar';

/** Makes every panel forget the last match: its rates, what it has shown, which button was held. */
export function resetPanels(): void {
  forgetIncomeRate();
  resetResearchConsole();
  releaseActionArea();
  // An old button would give its order to a unit of the last match.
  rebuildOrderPanel();
  hostStandings.mpScoreboard = null;
  mpChatClose();
  hideTooltip();
}
