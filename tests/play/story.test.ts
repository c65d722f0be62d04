import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

/* A player's evening: set up a match, win it, read the figures, play again, and leave early. */

let game: OpenGame;
before(async () => {
  game = await openGame({ hasPicture: true });
});
after(() => game.close());

/** Every Command Center but those of `spared` falls. */
const raze = (spared: string) =>
  game.page.evaluate((side) => {
    const { advance, field } = drovane;
    advance(6);
    for (const entity of field.entities) {
      if (entity.type === 'COMMAND_CENTER' && entity.side !== side) entity.dead = true;
    }
    advance(1);
  }, spared);

const matchRuns = () => game.page.waitForFunction(() => drovane.clock.gameRunning && !drovane.clock.gameOver);

test('a player can set up a match, win it, read the figures, play again and leave', async () => {
  const { page } = game;
  await page.fill('#lobby-name', '<b>Ada</b>');
  await page.click('.menu-entry.main');
  await page.selectOption('.slot-row:nth-child(2) .slot-type', 'ai_newbie');
  const colour = () => page.getAttribute('.slot-row:nth-child(2) .slot-colour', 'aria-label');
  const firstColour = await colour();
  await page.click('.slot-row:nth-child(2) .slot-colour');
  assert.notEqual(await colour(), firstColour);
  await page.selectOption('.slot-row:nth-child(2) .slot-team', '2');
  assert.equal(await page.textContent('.slot-row:nth-child(2) .slot-name'), 'AI 2 (Newbie)');

  // A picked start stays when the rules change. With a random one, the preview still shows the ground of the match.
  const map = (await page.locator('#map-preview').boundingBox())!;
  const clickRightCentre = () => page.mouse.click(map.x + 0.935 * map.width, map.y + 0.478 * map.height);
  await clickRightCentre();
  await page.click('#btn-oil-rich');
  assert.equal(await page.textContent('.slot-row .slot-spawn'), 'Right-Center');
  await clickRightCentre();
  assert.equal(await page.textContent('.slot-row .slot-spawn'), 'Random');
  const ground = () => page.evaluate(() => drovane.ground.tileMap!.join(''));
  const shown = await ground();
  await page.click('text=START GAME');
  await matchRuns();
  assert.equal(await ground(), shown);
  assert.equal(await page.evaluate(() => drovane.view.camZoom), 1, 'the first match begins neither near nor far');
  const seed = await page.evaluate(() => drovane.match.currentMapSeed);

  await raze('player');
  await page.waitForSelector('#overlay.show.win');
  assert.equal(await page.textContent('.end-head'), 'VICTORYEnemy command center destroyed. The battlefield is yours.');
  const rows = await page.locator('[data-panel=_overview] tbody tr').allTextContents();
  assert.equal(rows.length, 3);
  assert.match(rows[0], /^<B>ADA<\/B>Standing/, 'a name is text, whatever it holds');
  assert.match(rows[1], /Out at 0:0\d/);
  await page.click('text=GRAPHS');
  await page.click('#stat-graph-prev');
  assert.equal(await page.textContent('#stat-graph-label'), 'Income (oil/s)  (8/8)');

  await page.click('text=PLAY AGAIN');
  await matchRuns();
  assert.ok(await page.isHidden('#overlay'));
  assert.equal(await page.evaluate(() => drovane.match.currentMapSeed), seed);
  await page.keyboard.press('v');
  await page.mouse.move(600, 200);
  await page.mouse.down();
  await page.mouse.move(700, 200);
  await raze('enemy');
  await page.waitForSelector('#overlay.show.lose');
  assert.match((await page.textContent('.end-head'))!, /^DEFEATYour command center has been destroyed/);
  await page.mouse.up();
  assert.ok(
    await page.evaluate(() => drovane.field.entities.every(({ type }) => type !== 'WALL')),
    'nothing is built in a match that is over',
  );
  await page.click('text=PLAY AGAIN');
  await matchRuns();
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });

  await page.keyboard.press('Escape');
  await page.click('#pause-mainmenu-btn');
  assert.match((await page.textContent('#game-confirm-msg'))!, /^Return to main menu\?\nGame statistics/);
  await page.keyboard.press('Escape');
  assert.ok(await page.isVisible('#pause-overlay'), 'Escape closes the question, not the pause menu behind it');
  await page.click('#pause-mainmenu-btn');
  await page.click('#game-confirm-yes');
  assert.equal(await page.textContent('#overlay-title'), 'GAME STATISTICS');
  await page.click('#overlay >> text=MAIN MENU');
  assert.ok(await page.isVisible('#lobby-main'));
  await page.keyboard.press('Control+a');
  assert.equal(await page.evaluate(() => drovane.selection.selectedIds.size), 0, 'in the menu no key selects units');
  assert.notEqual(await page.evaluate(() => drovane.match.currentMapSeed), seed, 'the next match has another map');
  assert.deepEqual(game.errors, []);
});
