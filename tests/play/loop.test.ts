import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;

before(async () => {
  game = await openGame();
});
after(() => game.close());

/** How many seconds the match goes on in so many of the player's. */
async function progressIn(seconds: number): Promise<number> {
  const gameTime = () => game.page.evaluate(() => drovane.clock.gameTime);
  const from = await gameTime();
  await game.page.waitForTimeout(seconds * 1000);
  return (await gameTime()) - from;
}

function setHidden(hidden: boolean): Promise<void> {
  return game.page.evaluate((isHidden) => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden });
    // A hidden window gets no display frames.
    if (isHidden) window.requestAnimationFrame = () => 0;
    document.dispatchEvent(new Event('visibilitychange'));
  }, hidden);
}

test('a match runs, goes on for its guests while the host is hidden, and stops when a step throws', async () => {
  await game.page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  assert.ok((await progressIn(1)) > 0.3, 'the match runs');

  await setHidden(true);
  assert.ok((await progressIn(1)) < 0.1, 'a single player alone waits');
  await game.page.evaluate(() => {
    drovane.match.isMultiplayer = true;
  });
  assert.ok((await progressIn(1)) > 0.5, 'a hidden host steps on');

  await game.page.evaluate(() => drovane.field.entities.push(null as never));
  await progressIn(0.2);
  assert.equal(await progressIn(0.5), 0, 'nothing runs on half-way');
});
