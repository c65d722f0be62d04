import { type Child, type ElementOptions, el } from './element';

export type ButtonTone = 'primary' | 'danger' | 'quiet';

/** A push button. `primary` is what the screen is for, `danger` loses something, `quiet` steps back. */
export function button(
  label: Child,
  onClick: () => void,
  options: ElementOptions<'button'> & { tone?: ButtonTone } = {},
): HTMLButtonElement {
  const { tone, ...rest } = options;
  const classes = ['btn', tone && `btn-${tone}`, rest.class].filter(Boolean).join(' ');
  const made = el('button', { ...rest, class: classes, props: { type: 'button', ...rest.props } }, label);
  made.addEventListener('click', onClick);
  return made;
}

export interface Segment {
  key: string;
  text: string;
  title?: string;
}

/** A row of keys of which one is pressed, for a choice of two to eight things. */
export function segmented(
  label: string,
  segments: readonly Segment[],
  chosen: string,
  onPick: (key: string) => void,
  options: ElementOptions<'div'> = {},
): HTMLDivElement {
  const row = el('div', {
    ...options,
    class: ['segments', options.class].filter(Boolean).join(' '),
    attrs: { role: 'radiogroup', 'aria-label': label, ...options.attrs },
  });
  row.append(...segments.map(segmentKey));
  row.addEventListener('click', (event) => pick((event.target as Element).closest('button')));
  row.addEventListener('keydown', (event) => {
    const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const keys = [...row.querySelectorAll('button')];
    const next = keys.at((keys.indexOf(document.activeElement as HTMLButtonElement) + step) % keys.length);
    next?.focus();
    pick(next ?? null);
  });
  chooseSegment(row, chosen);
  return row;

  function pick(key: HTMLButtonElement | null): void {
    if (!key || key.disabled || key.classList.contains('on')) return;
    chooseSegment(row, key.dataset.k ?? '');
    onPick(key.dataset.k ?? '');
  }
}

function segmentKey({ key, text, title }: Segment): HTMLButtonElement {
  return el('button', { class: 'segment', title, data: { k: key }, attrs: { role: 'radio' } }, text);
}

/** Presses the key of a segmented control without telling its listener. */
export function chooseSegment(row: HTMLElement, chosen: string): void {
  for (const key of row.querySelectorAll('button')) {
    const on = key.dataset.k === chosen;
    key.classList.toggle('on', on);
    key.setAttribute('aria-checked', String(on));
    key.tabIndex = on ? 0 : -1;
  }
}

/** A slider from 0 to 100. */
export function slider(
  id: string,
  value: number,
  onInput: (value: number) => void,
  options: ElementOptions<'input'> = {},
): HTMLInputElement {
  const made = el('input', { ...options, id, class: ['slider', options.class].filter(Boolean).join(' ') });
  made.type = 'range';
  made.min = '0';
  made.max = '100';
  made.value = String(value);
  const paint = () => made.style.setProperty('--filled', `${made.value}%`);
  made.addEventListener('input', () => {
    paint();
    onInput(Number(made.value));
  });
  paint();
  return made;
}

/** Moves a slider without telling its listener. */
export function setSlider(made: HTMLInputElement, value: number): void {
  made.value = String(value);
  made.style.setProperty('--filled', `${made.value}%`);
}
