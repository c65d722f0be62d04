import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame({ hasPicture: true });
});
after(() => game.close());

test('an error in the match shows a report, and DISMISS continues the match', async () => {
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
    assert.equal(stored, round + 1, 'each crash must be stored');
    // If the same crash follows at once, it must be shown again. Otherwise the player would only see a frozen picture.
    if (round === 0) await page.click('text=DISMISS');
  }
  await page.evaluate(() => void drovane.field.entities.pop());
  await page.click('text=DISMISS');
  const time = await page.evaluate(() => drovane.clock.gameTime);
  await page.waitForFunction((before) => drovane.clock.gameTime > before + 0.2, time);
  assert.ok(await page.isHidden('#crash-overlay'));
});

test('the buttons of a crash report end a match that is still loading, and nothing of it is left', async () => {
  const { page } = game;
  // Each call needs another map: the previous map would load too fast for an error during loading.
  const failWhileLoading = (mapMode: 'plains' | 'islands' | 'classic') =>
    page.evaluate(async (mapMode) => {
      void drovane.startSkirmish({ seed: 5, mapMode });
      const stage = document.getElementById('loading-text')!;
      for (let i = 0; i < 10_000 && stage.textContent !== 'Rendering terrain...'; i++) {
        await new Promise((resolve) => setTimeout(resolve));
      }
      window.dispatchEvent(new ErrorEvent('error', { message: 'something else broke' }));
    }, mapMode);
  await failWhileLoading('plains');
  await page.click('text=RESTART GAME');
  await page.waitForFunction(() => drovane.clock.gameRunning && drovane.clock.gameTime > 0.2);
  const bases = await page.evaluate(
    () => drovane.field.entities.filter(({ type }) => type === 'COMMAND_CENTER').length,
  );
  assert.equal(bases, 2, 'one Command Center for each side');

  for (const [mapMode, way] of [
    ['islands', 'EXIT'],
    ['classic', 'DISMISS'],
  ] as const) {
    await failWhileLoading(mapMode);
    await page.click(`#crash-buttons >> text=${way}`);
    // The game still finishes painting the ground, but must not begin the next step.
    await page.waitForFunction(() => document.getElementById('loading-bar')!.style.width === '50%');
    const stage = await page.evaluate(async () => {
      for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
      return document.getElementById('loading-text')!.textContent;
    });
    assert.equal(stage, 'Rendering terrain...', 'no match starts behind the menu');
    assert.ok((await page.isVisible('#lobby-overlay')) && (await page.isHidden('#loading-overlay')));
  }
});

test('a crash report opens even when the log is damaged, and in the menu its RESTART starts no match', async () => {
  const { page } = game;
  await page.evaluate(() => {
    const snapshot = { topTypes: null, avgTiming: null, sides: 'none', perf: 7, fps: {} };
    const entry = { type: 'error', time: new Date().toISOString(), message: 'of yesterday', snapshot };
    localStorage.setItem('drovane_crashlog', JSON.stringify([entry]));
  });
  await page.reload();
  await page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
  const word = 'a'.repeat(300);
  await page.evaluate((text) => {
    window.dispatchEvent(new ErrorEvent('error', { message: `the menu broke ${text}` }));
  }, word);
  const report = (await page.textContent('#crash-body'))!;
  assert.match(report, /the menu broke.*of yesterday/s);
  assert.doesNotMatch(report, /NaN/);
  const { x, width } = (await page.locator('#crash-box').boundingBox())!;
  assert.ok(x >= 0 && x + width <= 1280, 'a very long word must not push the report out of the window');
  await page.click('text=RESTART GAME');
  assert.ok((await page.isHidden('#crash-overlay')) && (await page.isVisible('#lobby-main')));
  assert.ok(await page.isHidden('#loading-overlay'));
});

test('an address that the browser refuses is reported as out of reach', async () => {
  const { page } = game;
  await page.click('text=MULTIPLAYER');
  await page.click('text=JOIN LAN');
  await page.fill('#server-ip-input', 'a#b');
  await page.keyboard.press('Enter');
  await page.waitForSelector('text=Could not connect to a#b >> visible=true');
  assert.ok(await page.isHidden('#crash-overlay'));
});

test('a frame that took too long is reported, a clock that is set forward is not', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  await page.waitForFunction(() => drovane.clock.gameTime > 0.2);
  await page.evaluate(() => {
    // Even on a busy machine, no frame of a working page takes 30 s.
    drovane.watchdog.frozenAfterMs = 30_000;
    const { now } = Date;
    Date.now = () => now() + 40_000;
  });
  await page.waitForFunction(() => drovane.clock.gameTime > 0.5);
  assert.ok(await page.isHidden('#crash-overlay'));
  await page.evaluate(() => {
    drovane.watchdog.frozenAfterMs = 200;
    requestAnimationFrame(() => {
      for (const end = Date.now() + 300; Date.now() < end; );
    });
  });
  await page.waitForSelector('text=Game loop unresponsive for');
});

test('after a reset of the graphics card, no picture is blank', async () => {
  const { page } = game;
  await page.evaluate(async () => {
    await drovane.startSkirmish({ seed: 4 });
    const { x, y } = drovane.field.entities.find(({ type }) => type === 'COMMAND_CENTER')!;
    drovane.field.entities.push(drovane.makeUnit('DREADNOUGHT', x + 200, y, 'player'));
  });
  /** The mean colours of the ship and of the minimap. The ship's hull is drawn from a cached picture. */
  const look = () =>
    page.evaluate(() => {
      const { field, view } = drovane;
      const ship = field.entities.find(({ type }) => type === 'DREADNOUGHT')!;
      const scale = view.camZoom * view.renderDpr;
      const pen = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
      pen.imageSmoothingQuality = 'high';
      const meanOf = (id: string, x: number, y: number, w: number, h: number) => {
        pen.clearRect(0, 0, 1, 1);
        pen.drawImage(document.getElementById(id) as HTMLCanvasElement, x, y, w, h, 0, 0, 1, 1);
        return [...pen.getImageData(0, 0, 1, 1).data.subarray(0, 3)];
      };
      const [x, y] = [(ship.x - view.camX - 16) * scale, (ship.y - view.camY - 64) * scale];
      const { width, height } = document.getElementById('minimap') as HTMLCanvasElement;
      return [meanOf('game-canvas', x, y, 32 * scale, 128 * scale), meanOf('minimap', 0, 0, width, height)].flat();
    });
  await page.waitForFunction(() => drovane.clock.gameTime > 1);
  const before = await look();
  const isReset = page.evaluate(
    () =>
      new Promise((resolve) => {
        document.getElementById('game-canvas')!.addEventListener('contextrestored', () => setTimeout(resolve, 500));
      }),
  );
  const session = await page.context().browser()!.newBrowserCDPSession();
  await session.send('Browser.crashGpuProcess');
  await isReset;
  const after = await look();
  assert.ok(
    after.every((value, i) => Math.abs(value - before[i]) < 8),
    `${before} became ${after}`,
  );
});
