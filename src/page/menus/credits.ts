import { el } from '../ui/element';

/**
 * A link without an address isn't shown. The desktop window only opens links to hosts that src/shell/guards.ts names.
 */
const SUPPORT_LINKS = [
  { text: 'GET HELP', href: '' },
  { text: 'COMMUNITY', href: '' },
];

export function creditLines(): HTMLElement[] {
  return [
    el('p', { class: 'soft' }, 'Design, code, art and sound made for this game.'),
    el(
      'p',
      { class: 'faint' },
      'Set in IBM Plex Sans Condensed and Big Shoulders Display, both under the SIL Open Font License.',
    ),
    el(
      'p',
      { class: 'faint' },
      'The music is played with the instruments of MuseScore General by S. Christian Collins and others, under the MIT License.',
    ),
  ];
}

/** Links that open in the player's own browser. */
export function supportLinks(): HTMLElement {
  return el(
    'div',
    { class: 'about-links' },
    ...SUPPORT_LINKS.filter(({ href }) => href).map(({ text, href }) =>
      el('a', { class: 'btn', props: { href, target: '_blank', rel: 'noopener' } }, text),
    ),
  );
}
