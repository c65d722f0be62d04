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

test('frames that a hidden window held back do not run the next match twice over', async () => {
  const [passes, frames] = await game.page.evaluate(async () => {
    const { requestAnimationFrame, cancelAnimationFrame } = window;
    const held = new Map<number, FrameRequestCallback>();
    let asked = 0;
    await drovane.startSkirmish({ seed: 4 });
    window.requestAnimationFrame = (callback) => held.set(++asked, callback) && asked;
    window.cancelAnimationFrame = (request) => void held.delete(request);
    // The last frame that was asked for before the window was hidden comes and asks for the first that does not.
    await new Promise((resolve) => setTimeout(resolve, 200));
    await drovane.startSkirmish({ seed: 4 });
    Object.assign(window, { requestAnimationFrame, cancelAnimationFrame });
    for (const callback of held.values()) requestAnimationFrame(callback);

    const { clock } = drovane;
    const before = clock.perfFrameCount;
    for (let i = 0; i < 20; i++) await new Promise(requestAnimationFrame);
    return [clock.perfFrameCount - before, 20];
  });
  assert.ok(passes > 0 && passes <= frames + 1, `${passes} passes in ${frames} frames`);
});

test('a match runs, goes on for its guests while the host is hidden, and stops when a step throws', async () => {
  await game.page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  assert.ok((await progressIn(1)) > 0.3, 'the match runs');

  await setHidden(true);
  assert.ok((await progressIn(1)) < 0.1, 'a single player alone waits');
  const frames = await game.page.evaluate(async () => {
    const { match, net } = drovane;
    let sent = 0;
    match.isMultiplayer = true;
    match.gameSlots.find(({ type }) => type === 'ai')!.type = 'human';
    const send = (message: string | Uint8Array) => void (typeof message !== 'string' && sent++);
    net.mpWs = { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {} };
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return sent;
  });
  assert.ok(frames > 7, `a hidden host steps on, and its guest gets ${frames} frames a second`);
  await game.page.evaluate(() => Object.assign(drovane.match, { isHost: false }));
  assert.ok((await progressIn(1)) > 0.3, 'a hidden guest goes on exploring');

  await game.page.evaluate(() => drovane.field.entities.push(null as never));
  await progressIn(0.2);
  assert.equal(await progressIn(0.5), 0, 'nothing runs on half-way');
});
