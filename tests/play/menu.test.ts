import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { ServerStatus } from '../../src/page/desktop';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame({ width: 900, height: 600 });
});
after(() => game.close());

test('the menu fits into the smallest window, even with its multiplayer entries open', async () => {
  await game.page.click('#menu-mp-btn');
  const fits = await game.page.evaluate(() => {
    const menu = document.getElementById('lobby-overlay')!;
    return menu.scrollHeight <= menu.clientHeight && menu.scrollWidth <= menu.clientWidth;
  });
  assert.ok(fits);
});

test('entries of the main menu open their pages, and each page leads back to the menu', async () => {
  const { page } = game;
  // The menu is locked while the desktop version starts its relay.
  await page.evaluate(() => {
    const status = async () => ({ running: true, ip: '127.0.0.1', wsPort: 8080 }) as ServerStatus;
    globalThis.drovaneServer = { start: status, stop: status, status, onStatus: () => {} };
  });
  const ways: [entry: string, shows: string, back?: string][] = [
    ['SANDBOX', 'START SANDBOX', 'MAIN MENU'],
    ['OPTIONS', 'Master Volume', 'BACK'],
    ['ABOUT', 'CHANGELOG', 'MAIN MENU'],
    ['FULL CHANGELOG', 'CHANGELOG', 'MAIN MENU'],
    ['HOST LAN', 'ROOM CODE', 'CANCEL'],
    ['HOST ONLINE', 'No online server is set'],
    ['JOIN ONLINE', 'No online server is set'],
    ['JOIN LAN', 'SCAN LAN', 'BACK'],
  ];
  for (const [entry, shows, back] of ways) {
    const isFolded = (await page.getAttribute('#menu-mp-btn', 'aria-expanded')) === 'false';
    if (isFolded && / (LAN|ONLINE)$/.test(entry)) await page.click('#menu-mp-btn');
    await page.click(`#lobby-main >> text=${entry}`);
    await page.waitForSelector(`text=${shows} >> visible=true`);
    if (back) await page.click(`text=${back} >> visible=true`);
    await page.waitForSelector('#lobby-main:visible');
  }
});

test('a match with a single team can’t start, and going back to the menu resets the rules but not the money', async () => {
  const { page } = game;
  await page.click('.menu-entry.main');
  await page.selectOption('#map-mode-select', 'continental');
  await page.evaluate(() => {
    for (const slot of drovane.match.gameSlots) slot.team = 3;
    Object.assign(drovane.match, { oilRich: true, peaceTime: 10, startingOil: 5000 });
    drovane.match.spawnAssignments[0] = 6;
  });
  await page.click('text=START GAME');
  assert.equal(await page.evaluate(() => drovane.match.matchState), 'menu');
  assert.ok(await page.isVisible('#lobby-singleplayer'));

  await page.keyboard.press('Escape');
  assert.ok(await page.isVisible('#lobby-main'));
  await page.click('.menu-entry.main');
  const { oilRich, peaceTime, startingOil, mapMode, spawnAssignments } = await page.evaluate(() => drovane.match);
  assert.deepEqual({ oilRich, peaceTime, startingOil }, { oilRich: false, peaceTime: 0, startingOil: 5000 });
  assert.deepEqual([mapMode, spawnAssignments[0]], ['classic', 0]);
});

test('Tab walks through the pause menu, though it is the key of the standings too', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish());
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });
  await page.keyboard.press('Escape');
  await page.keyboard.press('Tab');
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'pause-options-btn');
});
