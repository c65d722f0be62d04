import { byId, el } from './element';

/** The most toasts that are shown at once; those that are fading out don't count. */
const NOTIF_MAX = 5;
const SHOWN_MS = 3000;
/** If too many toasts are shown, the oldest one fades for the first of these times, and is removed after the second. */
const DISMISS_MS = 250;
const GONE_AFTER_MS = 260;

/** A toast slides in, stays and fades out. `offset` is a share of its whole time. */
const LIFE: Keyframe[] = [
  { opacity: 0, transform: 'translateY(-10px)', offset: 0 },
  { opacity: 1, transform: 'none', offset: 0.06 },
  { opacity: 1, transform: 'none', offset: 0.7 },
  { opacity: 0, transform: 'none', offset: 1 },
];

interface Toast {
  element: HTMLElement;
  message: string;
  /** How many times the message has come. */
  count: number;
  life: Animation;
  removal: number;
  leaving: boolean;
}

/** All toasts on the page. The one that was last added or repeated comes first. */
const toasts: Toast[] = [];

/** Shows a short message; `color` tints its border and text, `durationMs` defaults to 3000. */
export function showNotification(message: string, color?: string, durationMs?: number): void {
  const duration = durationMs || SHOWN_MS;
  const same = toasts.find((toast) => !toast.leaving && toast.message === message);
  if (same) {
    repeat(same, duration);
    return;
  }
  putOnTop(makeToast(message, color, duration));
  const standing = toasts.filter((toast) => !toast.leaving);
  for (const surplus of standing.slice(NOTIF_MAX)) dismissNotification(surplus);
}

/**
 * Adds 1 to the toast's count and restarts its time, so that a battle's many losses take one line. The toast keeps its
 * colour.
 */
function repeat(toast: Toast, duration: number): void {
  toast.count++;
  toast.element.textContent = `${toast.message}  ×${toast.count}`;
  toast.life.effect?.updateTiming({ duration });
  toast.life.currentTime = 0;
  toast.life.play();
  clearTimeout(toast.removal);
  toast.removal = window.setTimeout(remove, duration, toast);
  if (toasts[0] === toast) return;
  toasts.splice(toasts.indexOf(toast), 1);
  putOnTop(toast);
}

function makeToast(message: string, color: string | undefined, duration: number): Toast {
  const element = el('div', { class: 'notif' }, message);
  if (color) {
    element.style.borderColor = color;
    element.style.color = color;
  }
  const life = element.animate(LIFE, { duration, fill: 'forwards' });
  const toast: Toast = { element, message, count: 1, life, removal: 0, leaving: false };
  toast.removal = window.setTimeout(remove, duration, toast);
  return toast;
}

function putOnTop(toast: Toast): void {
  toasts.unshift(toast);
  byId('notif-area').prepend(toast.element);
}

/** Fades a toast out before its time is over. */
function dismissNotification(toast: Toast): void {
  if (toast.leaving) return;
  toast.leaving = true;
  clearTimeout(toast.removal);
  const { opacity } = getComputedStyle(toast.element);
  toast.life.cancel();
  toast.element.animate([{ opacity }, { opacity: 0 }], { duration: DISMISS_MS, fill: 'forwards' });
  window.setTimeout(remove, GONE_AFTER_MS, toast);
}

/** Removes all toasts, so that none from one match is seen in the next. */
export function clearNotifications(): void {
  for (const toast of [...toasts]) {
    clearTimeout(toast.removal);
    remove(toast);
  }
}

function remove(toast: Toast): void {
  toast.element.remove();
  const place = toasts.indexOf(toast);
  if (place >= 0) toasts.splice(place, 1);
}
