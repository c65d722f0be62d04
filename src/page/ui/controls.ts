import { type Child, type ElementOptions, el } from './element';

type ButtonTone = 'primary' | 'danger' | 'quiet';

/**
 * A push button. `primary` marks the main action of a screen, `danger` an action that loses something, and `quiet` a
 * less important one.
 */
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

/** Moves a slider without calling its `onInput`. */
export function setSlider(made: HTMLInputElement, value: number): void {
  made.value = String(value);
  made.style.setProperty('--filled', `${made.value}%`);
}

/** A drop-down list of values. */
export function picker<T extends string | number>(
  title: string,
  present: T,
  offered: readonly (readonly [value: T, label: string])[],
  choose: (value: T) => void,
): HTMLSelectElement {
  const made = el(
    'select',
    { class: 'select', title, attrs: { 'aria-label': title } },
    ...offered.map(([value, label]) =>
      el('option', { props: { value: String(value), selected: value === present } }, label),
    ),
  );
  made.addEventListener('change', () => choose(offered[made.selectedIndex][0]));
  return made;
}
