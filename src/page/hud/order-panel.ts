import { pending } from '../../match/world/pending';

/** Refreshes the order panel for the current selection. */
export function updateActions(): void {
  pending('updateActions');
}

/** Keeps a label's text up to date without rebuilding its button. */
export function _liveLabel(label: HTMLElement, render: () => string): void {
  pending('_liveLabel');
}

/** Rewrites every live label. */
export function _updateLiveLabels(): void {
  pending('_updateLiveLabels');
}

/** The key that a button shows for an action. */
export function _kbLabel(actionId: string, fallback: string): string {
  return pending('_kbLabel', fallback);
}
