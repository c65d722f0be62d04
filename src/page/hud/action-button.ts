import { type ActionId, keyLabel } from '../input/key-bindings';
import { el } from '../ui/element';
import { liveLabel } from './live-labels';

/** A fixed text, or a function that is called repeatedly to keep the text up to date. */
type Text = string | (() => string);

/** Everything about an order button besides its label. */
export interface ActionButton {
  /** Small print after the label: a key in brackets, a rate, a state. */
  key?: Text;
  price?: Text;
  /** Highlights the button, because its mode is armed or its work is running. */
  lit?: boolean;
  /** Drawn as if disabled. It still takes clicks, so its handler has to check again. */
  dark?: boolean;
  /** The price of one click. The button turns dark while the player has less oil, without being rebuilt. */
  cost?: number;
  /** The button stays dark, however much oil the player has. */
  gated?: boolean;
  /** The plain hover text. */
  title?: string;
  class?: string;
  onClick?: () => void;
}

/** A button of the build menu or the order panel. */
export function actionButton(label: Text | Element, options: ActionButton = {}): HTMLButtonElement {
  const { key, price, lit, dark, cost, gated, title, onClick } = options;
  const button = el(
    'button',
    {
      class: ['action-btn', options.class, lit && 'btn-active', dark && 'disabled'].filter(Boolean).join(' '),
      title,
      data: cost === undefined ? {} : { cost, gated: gated ? 1 : 0 },
      props: { type: 'button' },
    },
    part('btn-label', label),
    key !== undefined && part('btn-key', key),
    price !== undefined && part('btn-cost', price),
  );
  if (onClick) button.addEventListener('click', onClick);
  return button;
}

function part(className: string, text: Text | Element): HTMLElement {
  if (typeof text !== 'function') return el('span', { class: className }, text);
  const label = el('span', { class: className });
  liveLabel(label, text);
  return label;
}

/** The key of an action as its buttons show it; empty brackets when the action has no key. */
export function keyTag(action: ActionId): string {
  return `[${keyLabel(action)}]`;
}
