import { SLOT_COLORS } from '../../match/world/match-setup';
import type { Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { type Child, type ElementOptions, el } from '../ui/element';
import { owner } from './toolbox';

/*
 * The elements that the tabs of the sandbox's panel are built from. They are never updated, since the panel is drawn
 * anew after each click on a button and each choice from a list.
 */

/** A button that is highlighted if `isOn`. */
export function choice(
  label: Child,
  isOn: boolean,
  choose: () => void,
  options: ElementOptions<'button'> = {},
): HTMLButtonElement {
  const made = el('button', { ...options, class: isOn ? 'segment on' : 'segment', on: { click: choose } }, label);
  made.type = 'button';
  return made;
}

/** A row of buttons, of which one is chosen. */
export function choices(...buttons: HTMLElement[]): HTMLElement {
  return el('div', { class: 'segments' }, ...buttons);
}

/** Several buttons side by side. */
export function keys(...buttons: HTMLElement[]): HTMLElement {
  return el('div', { class: 'sandbox-keys' }, ...buttons);
}

export function caption(text: string): HTMLElement {
  return el('h3', { class: 'faint' }, text);
}

export function hint(text: string): HTMLElement {
  return el('p', { class: 'faint' }, text);
}

// ---------------------------------------------------------------- colours

export function colourOf({ colorIdx }: Slot): string {
  return SLOT_COLORS[colorIdx].hud;
}

/** A button for each colour, to choose the side that owns what is placed and fires the strikes. */
export function swatches(): HTMLElement {
  return el('div', { class: 'sandbox-swatches' }, ...match.gameSlots.map(swatch));
}

function swatch(slot: Slot): HTMLElement {
  const choose = () => {
    owner.side = slot.side;
  };
  const made = choice(null, owner.side === slot.side, choose, { title: slot.name, attrs: { 'aria-label': slot.name } });
  made.style.background = colourOf(slot);
  return made;
}
