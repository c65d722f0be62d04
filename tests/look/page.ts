import { after, before } from 'node:test';
import { type OpenGame, openGame } from '../play/page';

const SIZE = { width: 1280, height: 800 };

/** The one page that the files of this folder look at in turn: each leaves it to the next as it is. */
const game = {} as OpenGame;
let filesLeft = 0;

/** The page for the tests of one file. The first opens it, the last closes it. */
export function lookAtGame(): OpenGame {
  filesLeft++;
  before(async () => {
    if (game.page) await game.page.setViewportSize(SIZE);
    else Object.assign(game, await openGame(SIZE));
    game.errors.length = 0;
  });
  after(async () => {
    if (--filesLeft === 0) await game.close();
  });
  return game;
}
