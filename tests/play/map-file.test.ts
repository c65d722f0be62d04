import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame();
  // Replaces the functions of the desktop window that would open file dialogs.
  await game.page.addInitScript(() => {
    let file = '';
    const done = { success: true };
    const saveMap = async (text: string) => {
      file = text;
      return done;
    };
    const loadMap = async () => ({ ...done, data: file });
    Object.assign(globalThis, { desktopAPI: { saveMap, loadMap } });
  });
  await game.page.reload();
  await game.page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
});
after(() => game.close());

test('a saved map can be loaded for the next match, and locks the settings that would contradict it', async () => {
  const { page } = game;
  await page.evaluate(async () => {
    await drovane.startSkirmish({ seed: 4, mapSize: 'large' });
    drovane.promptSaveMap();
  });
  const played = await page.evaluate(() => [...drovane.ground.tileMap!]);
  await page.keyboard.type('Two Fords <1>');
  await page.keyboard.press('Enter');
  await page.waitForSelector('text=Map saved!');
  assert.ok(await page.evaluate(() => !drovane.clock.gamePaused), 'keys typed in the prompt must not reach the match');

  await page.keyboard.press('Escape');
  await page.click('#pause-mainmenu-btn');
  await page.click('#game-confirm-yes');
  await page.click('#mainmenu-btn');
  await page.click('.menu-entry.main');
  await page.evaluate(() => {
    if (drovane.match.mapSize === 'large') document.getElementById('btn-map-size')!.click();
  });
  await page.click('#btn-load-map');
  await page.waitForSelector('text=Loaded: Two Fords <1>');
  assert.match((await page.textContent('#btn-map-size'))!, /LARGE/);
  assert.ok(await page.isDisabled('#map-mode-select'));
  const isAsPlayed = (saved: number[]) => saved.every((tile, i) => tile === drovane.ground.tileMap![i]);
  assert.ok(await page.evaluate(isAsPlayed, played), 'the ground must be the same as when it was saved');

  await page.click('text=REGENERATE MAP');
  assert.ok(await page.isEnabled('#map-mode-select'));
  assert.deepEqual(game.errors, []);
});

test('the player reads what is wrong with a map file only after the file dialog’s overlay is gone', async () => {
  const framesWithout = await game.page.evaluate(async () => {
    const layer = document.getElementById('file-dialog-overlay')!;
    let frames = 0;
    const count = () => {
      frames = layer.classList.contains('show') ? 0 : frames + 1;
      requestAnimationFrame(count);
    };
    count();
    globalThis.desktopAPI!.loadMap = async () => {
      await new Promise((resolve) => setTimeout(resolve, 200));
      return { success: true, data: 'no map' };
    };
    return new Promise<number>((resolve) => {
      globalThis.alert = () => resolve(frames);
      document.getElementById('btn-load-map')!.click();
    });
  });
  assert.ok(framesWithout > 0);
});
