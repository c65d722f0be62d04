export type Child = Node | string | number | false | null | undefined;

type Listeners = { [Name in keyof HTMLElementEventMap]?: (event: HTMLElementEventMap[Name]) => void };

/** `props` sets fields of the element, such as `{ value: '3' }` on an input. */
export interface ElementOptions<Tag extends keyof HTMLElementTagNameMap> {
  id?: string;
  class?: string;
  /** The browser's own tooltip. */
  title?: string;
  hidden?: boolean;
  data?: Record<string, string | number>;
  /** Other attributes, such as `aria-label`. */
  attrs?: Record<string, string>;
  props?: Partial<HTMLElementTagNameMap[Tag]>;
  on?: Listeners;
}

/** Makes an element: `el('div', { id: 'h-oil', class: 'hud-val' }, 'OIL: ', value)`. Text stays text, never markup. */
export function el<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  options: ElementOptions<Tag> = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  if (options.id) element.id = options.id;
  if (options.class) element.className = options.class;
  if (options.title) element.title = options.title;
  if (options.hidden) element.hidden = true;
  for (const [name, value] of Object.entries(options.data ?? {})) element.dataset[name] = String(value);
  for (const [name, value] of Object.entries(options.attrs ?? {})) element.setAttribute(name, value);
  if (options.props) Object.assign(element, options.props);
  for (const [name, listener] of Object.entries(options.on ?? {})) {
    element.addEventListener(name, listener as EventListener);
  }
  append(element, children);
  return element;
}

export function append(parent: Node, children: readonly Child[]): void {
  for (const child of children) {
    if (child === false || child === null || child === undefined) continue;
    parent.appendChild(child instanceof Node ? child : document.createTextNode(String(child)));
  }
}

/** An element that the page is sure to have. */
export function byId<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}".`);
  return element as Kind;
}

/** Writes a text only when it differs, so that an unchanged readout costs the page nothing. */
export function setText(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

export function setShown(element: HTMLElement, shown: boolean): void {
  if (element.hidden === shown) element.hidden = !shown;
}
