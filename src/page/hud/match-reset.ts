import { pending } from '../../match/world/pending';

/** Makes every panel forget the last match: its rates, what it has shown, who was attacked where. */
export function resetPanels(): void {
  pending('resetPanels');
}
