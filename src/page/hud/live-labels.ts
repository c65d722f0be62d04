import { setText } from '../ui/element';

/* Labels of the order panel whose figures change while their buttons stay. */

interface LiveLabel {
  label: HTMLElement;
  render: () => string;
  shown: string;
}

let liveLabels: LiveLabel[] = [];

/** Keeps a label's text up to date without rebuilding its button. */
export function liveLabel(label: HTMLElement, render: () => string): void {
  const shown = rendered(render);
  if (shown === null) return;
  setText(label, shown);
  liveLabels.push({ label, render, shown });
}

/** Rewrites every live label. */
export function updateLiveLabels(): void {
  for (const live of liveLabels) {
    const text = rendered(live.render);
    if (text === null || text === live.shown) continue;
    live.shown = text;
    live.label.textContent = text;
  }
}

/** Called when the panel's buttons are removed. */
export function forgetLiveLabels(): void {
  liveLabels = [];
}

/** An error in one label mustn't stop the others. */
function rendered(render: () => string): string | null {
  try {
    return render();
  } catch {
    return null;
  }
}
