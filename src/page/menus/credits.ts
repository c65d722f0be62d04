import { el } from '../ui/element';

const SUPPORT_LINKS = [
  { text: 'GET HELP', href: 'https://support.drovane.example/' },
  { text: 'COMMUNITY', href: 'https://community.drovane.example/' },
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

/** They open in the player's own browser. */
export function supportLinks(): HTMLElement {
  return el(
    'div',
    { class: 'about-links' },
    ...SUPPORT_LINKS.map(({ text, href }) =>
      el('a', { class: 'btn', props: { href, target: '_blank', rel: 'noopener' } }, text),
    ),
  );
}
