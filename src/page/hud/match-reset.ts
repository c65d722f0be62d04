import { hostStandings } from './standings';
import { _hideTooltip } from './tooltip';
import { forgetIncomeRate } from './top-bar';

/** Makes every panel forget the last match: its rates, what it has shown, who was attacked where. */
export function resetPanels(): void {
  forgetIncomeRate();
  hostStandings._mpScoreboard = null;
  _hideTooltip();
}
