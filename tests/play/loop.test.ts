import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;

before(async () => {
  game = await openGame();
});
after(() => game.close());

/** How many seconds the match advances during 20 timers of 25 ms, the length of a step in a hidden window. */
function progress(): Promise<number> {
  return game.page.evaluate(async () => {
    const from = drovane.clock.gameTime;
    for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => setTimeout(resolve, 25));
    return drovane.clock.gameTime - from;
  });
}

function setHidden(hidden: boolean): Promise<void> {
  return game.page.evaluate((isHidden) => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden });
    // A hidden window gets no display frames.
    if (isHidden) window.requestAnimationFrame = () => 0;
    document.dispatchEvent(new Event('visibilitychange'));
  }, hidden);
}

test('a player who only watches computers play sees the whole map, but one who takes part does not', async () => {
  const isAllSeen = (...seats: ('human' | 'newbie')[]) =>
    game.page.evaluate(async (types) => {
      await drovane.startSkirmish({ seed: 4, seats: types.map((type) => (type === 'human' ? { type } : type)) });
      drovane.advance(1);
      return new Set(drovane.fog.fogMap).size === 1;
    }, seats);
  assert.deepEqual([await isAllSeen('newbie', 'newbie'), await isAllSeen('human', 'newbie')], [true, false]);
});

test('a match that was started in a hidden window doesn’t run at double speed', async () => {
  const [passes, frames] = await game.page.evaluate(async () => {
    const { requestAnimationFrame, cancelAnimationFrame } = window;
    const held = new Map<number, FrameRequestCallback>();
    let asked = 0;
    await drovane.startSkirmish({ seed: 4 });
    window.requestAnimationFrame = (callback) => held.set(++asked, callback) && asked;
    window.cancelAnimationFrame = (request) => void held.delete(request);
    // The frame that the game has already requested still comes. It requests the next one, which is held back.
    for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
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

test('a match goes on for its guests while the host’s window is hidden, and stops after an error', async () => {
  await game.page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  await game.page.waitForFunction(() => drovane.clock.gameTime > 0.3);

  await setHidden(true);
  assert.ok((await progress()) < 0.1, 'a match without guests must wait');
  const lastSign = await game.page.evaluate(() => {
    drovane.watchdog.frozenAfterMs = 1;
    return drovane.watchdog.crashWatchdogTime;
  });
  // The game looks for frozen frames every two seconds.
  await game.page.waitForFunction((sign) => drovane.watchdog.crashWatchdogTime !== sign, lastSign, { polling: 50 });
  assert.ok(await game.page.isHidden('#crash-overlay'), 'a hidden window is not reported as frozen');
  await game.page.evaluate(() => {
    drovane.watchdog.frozenAfterMs = Number.POSITIVE_INFINITY;
  });
  const frames = await game.page.evaluate(async () => {
    const { clock, match, net } = drovane;
    let sent = 0;
    match.isMultiplayer = true;
    match.gameSlots.find(({ type }) => type === 'ai')!.type = 'human';
    const send = (message: string | Uint8Array) => void (typeof message !== 'string' && sent++);
    net.mpWs = { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {} };
    const end = clock.gameTime + 1;
    for (let turn = 0; clock.gameTime < end && turn < 1000; turn++)
      await new Promise((resolve) => setTimeout(resolve, 25));
    return sent;
  });
  assert.ok(frames > 7, `a hidden host steps on, and its guest gets ${frames} frames in a second of the match`);
  for (const hidden of [false, true]) await setHidden(hidden);
  assert.ok((await progress()) > 0.3, 'the match must also go on when the window is hidden again');
  await game.page.evaluate(() => Object.assign(drovane.match, { isHost: false }));
  assert.ok((await progress()) > 0.3, 'the match must go on for a hidden guest, too');

  await game.page.evaluate(() => drovane.field.entities.push(null as never));
  await game.page.waitForSelector('#crash-overlay.show');
  assert.equal(await progress(), 0, 'the match must not run on after an error');
});
