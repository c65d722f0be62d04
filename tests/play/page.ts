import type { Page } from 'playwright-core';
import { openGame as openAnyGame } from '../../tools/setup/page';
import { afterFailure } from '../../tools/test/after-failure';

export type { OpenGame } from '../../tools/setup/page';

/** Each function releases the mouse buttons and keys of one page. */
const hands: (() => Promise<void>)[] = [];

// If a test fails during a drag, the mouse must not stay pressed in the next test.
afterFailure(() => Promise.all(hands.map((letGo) => letGo())));

export const openGame: typeof openAnyGame = async (options) => {
  const game = await openAnyGame(options);
  hands.push(watchHand(game.page));
  return game;
};

function watchHand({ keyboard, mouse }: Page): () => Promise<void> {
  const pressed = new Set<string>();
  const press = keyboard.down.bind(keyboard);
  keyboard.down = (key) => {
    pressed.add(key);
    return press(key);
  };
  return async () => {
    for (const key of pressed) await keyboard.up(key);
    for (const button of ['left', 'middle', 'right'] as const) await mouse.up({ button });
  };
}
