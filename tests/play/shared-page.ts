import { after, before } from 'node:test';
import { type OpenGame, openGame } from './page';

/** The page that all test files of a folder share. Each file finds it as the previous one left it. */
const game = {} as OpenGame;
let filesLeft = 0;
/** Whether any file needs sound. */
let isHeard = false;

/** The page for the tests of one file. The first file opens it, the last one closes it. */
export function shareGame({ hasSound = false } = {}): OpenGame {
  filesLeft++;
  isHeard ||= hasSound;
  before(async () => {
    if (game.page) await game.page.setViewportSize({ width: 1280, height: 800 });
    else Object.assign(game, await openGame({ hasSound: isHeard }));
    game.errors.length = 0;
  });
  after(async () => {
    if (--filesLeft === 0) await game.close();
  });
  return game;
}

/** As `shareGame`, with a match that has just begun. */
export function shareMatch(needs?: { hasSound: boolean }): OpenGame {
  shareGame(needs);
  before(async () => {
    await game.page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
    await game.page.waitForSelector('#loading-overlay', { state: 'hidden' });
  });
  return game;
}
