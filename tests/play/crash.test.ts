import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame();
});
after(() => game.close());

test('a step that throws shows its report, and DISMISS goes on with the match from there', async () => {
  const { page } = game;
  await page.evaluate(async () => {
    await drovane.startSkirmish({ seed: 4 });
    const trap = new Proxy(drovane.makeUnit('TANK', 500, 500, 'player'), {
      get: () => {
        throw new Error('<i>the trap is sprung</i>');
      },
    });
    drovane.field.entities.push(trap);
  });
  for (let round = 0; round < 2; round++) {
    await page.waitForSelector('#crash-overlay.show');
    const report = await page.textContent('#crash-body article');
    assert.match(report!, /\[ERROR\].*<i>the trap is sprung<\/i>.*FPS:\d+.*Player: \d+ units/s);
    const stored = await page.evaluate(() => JSON.parse(localStorage.getItem('drovane_crashlog')!).length);
    assert.equal(stored, round + 1, 'each crash outlives the game');
    // The same crash at once again is shown again, instead of leaving the player before a still picture.
    if (round === 0) await page.click('text=DISMISS');
  }
  await page.evaluate(() => void drovane.field.entities.pop());
  await page.click('text=DISMISS');
  const time = await page.evaluate(() => drovane.clock.gameTime);
  await page.waitForFunction((before) => drovane.clock.gameTime > before + 0.2, time);
  assert.ok(await page.isHidden('#crash-overlay'));
});

test('a report that comes up while a match loads leads out of it, and nothing of it reaches the next one', async () => {
  const { page } = game;
  const failWhileLoading = () =>
    page.evaluate(async () => {
      void drovane.startSkirmish({ seed: 4 });
      await new Promise((resolve) => setTimeout(resolve, 300));
      window.dispatchEvent(new ErrorEvent('error', { message: 'something else broke' }));
    });
  await failWhileLoading();
  await page.click('text=RESTART GAME');
  await page.waitForFunction(() => drovane.clock.gameRunning && drovane.clock.gameTime > 0.2);
  const bases = await page.evaluate(
    () => drovane.field.entities.filter(({ type }) => type === 'COMMAND_CENTER').length,
  );
  assert.equal(bases, 2, 'one for each side');

  for (const way of ['EXIT', 'DISMISS']) {
    await failWhileLoading();
    await page.click(`#crash-buttons >> text=${way}`);
    await page.waitForTimeout(3000);
    assert.equal(await page.evaluate(() => drovane.clock.gameRunning), false, 'no match starts behind the menu');
    assert.ok((await page.isVisible('#lobby-overlay')) && (await page.isHidden('#loading-overlay')));
  }
});

test('a damaged log keeps no report from opening, and from the menu no match can be restarted', async () => {
  const { page } = game;
  await page.evaluate(() => {
    const snapshot = { topTypes: null, avgTiming: null, sides: 'none', perf: 7, fps: {} };
    const entry = { type: 'error', time: new Date().toISOString(), message: 'of yesterday', snapshot };
    localStorage.setItem('drovane_crashlog', JSON.stringify([entry]));
  });
  await page.reload();
  await page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
  await page.evaluate(() => window.dispatchEvent(new ErrorEvent('error', { message: 'the menu broke' })));
  const report = (await page.textContent('#crash-body'))!;
  assert.match(report, /the menu broke.*of yesterday/s);
  assert.doesNotMatch(report, /NaN/);
  await page.click('text=RESTART GAME');
  assert.ok((await page.isHidden('#crash-overlay')) && (await page.isVisible('#lobby-main')));
  assert.ok(await page.isHidden('#loading-overlay'));
});

test('a frame that took seconds is reported', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  await page.waitForFunction(() => drovane.clock.gameTime > 0.2);
  await page.evaluate(() => {
    requestAnimationFrame(() => {
      for (const end = Date.now() + 3100; Date.now() < end; );
    });
  });
  await page.waitForSelector('text=Game loop unresponsive for');
});
