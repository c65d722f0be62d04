import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

/* A player's evening: set up a match, win it, read the statistics, play again, and leave early. */

let game: OpenGame;
before(async () => {
  // A lower window shows the kinds of maps as a list instead of buttons.
  game = await openGame({ hasPicture: true, height: 900 });
});
after(() => game.close());

/** Destroys all Command Centers except those of the side `spared`. */
const raze = (spared: string) =>
  game.page.evaluate((side) => {
    const { advance, field } = drovane;
    advance(6);
    for (const entity of field.entities) {
      if (entity.type === 'COMMAND_CENTER' && entity.side !== side) entity.dead = true;
    }
    advance(1);
  }, spared);

/** The player's tanks destroy all other Command Centers. */
const conquer = () =>
  game.page.evaluate(() => {
    const { advance, command, field, makeUnit } = drovane;
    for (const { id, x, y, type, side } of [...field.entities]) {
      if (type !== 'COMMAND_CENTER' || side === 'player') continue;
      const tanks = [0, 1, 2, 3].map((i) =>
        makeUnit('MEGA_TANK', x + 150 * Math.cos(i), y + 150 * Math.sin(i), 'player'),
      );
      command({ action: 'ATTACK', unitIds: tanks.map((tank) => tank.id), targetId: id });
    }
    return advance(60);
  });

/** The figures on the tab of each commander, by their names. */
const figures = () =>
  game.page.locator('.stat-panel:has(section)').evaluateAll((tabs) =>
    tabs.map((tab) => {
      const lines = [...tab.querySelectorAll('p')].map((line) => [...line.children].map((part) => part.textContent));
      return Object.fromEntries(lines.map(([name, value]) => [name, Number(value!.replaceAll(',', ''))]));
    }),
  );

/** Whether the preview has the first seat's colour beside the number at its right edge. */
function isOwnStartShown(): boolean {
  const map = document.querySelector<HTMLCanvasElement>('#map-preview')!;
  const bar = document.querySelector<HTMLElement>('.slot-row .slot-colour')!;
  // This point lies inside the mark, left of its number.
  const [x, y] = [0.915 * map.width, 0.478 * map.height];
  const [red, green, blue] = map.getContext('2d')!.getImageData(x, y, 1, 1).data;
  return bar.style.background === `rgb(${red}, ${green}, ${blue})`;
}

/** How far each commander's line in the graph rises from its first to its last point, in px. */
function risesOfLines(): number[] {
  const graph = document.querySelector<HTMLCanvasElement>('#stat-graph')!;
  const { data, width } = graph.getContext('2d')!.getImageData(0, 80, graph.width, graph.height - 80);
  return Array.from(document.querySelectorAll<HTMLElement>('.stat-dot'), ({ style }) => {
    const colour = style.background.match(/\d+/g)!.map(Number);
    const line: { x: number; y: number }[] = [];
    for (let at = 0; at < data.length; at += 4) {
      if (colour.some((value, i) => Math.abs(data[at + i] - value) > 2)) continue;
      line.push({ x: (at / 4) % width, y: Math.floor(at / 4 / width) });
    }
    line.sort((a, b) => a.x - b.x);
    return line[0].y - line.at(-1)!.y;
  });
}

const matchRuns = () => game.page.waitForFunction(() => drovane.clock.gameRunning && !drovane.clock.gameOver);

test('a player can set up a match, win it, read the statistics, play again and leave', async () => {
  const { page } = game;
  await page.fill('#lobby-name', '<b>Ada</b>');
  await page.click('.menu-entry.main');
  for (const temper of ['ai_extreme', 'ai_newbie']) {
    await page.selectOption('.slot-row:nth-child(2) .slot-type', temper);
    assert.equal(await page.evaluate(() => `ai_${drovane.match.gameSlots[1].personality}`), temper);
  }
  const colours = await page.evaluate(() =>
    Array.from({ length: 6 }, () => {
      document.querySelector<HTMLElement>('.slot-row:nth-child(2) .slot-colour')!.click();
      return drovane.match.gameSlots.slice(0, 3).map(({ colorIdx }) => colorIdx);
    }),
  );
  assert.equal(new Set(colours.map(String)).size, 6, 'each click chooses another free colour');
  for (const three of colours) assert.equal(new Set(three).size, 3, 'no two commanders have the same colour');
  for (const row of [2, 3]) await page.selectOption(`.slot-row:nth-child(${row}) .slot-team`, '2');
  for (const player of ['ai_calm', 'closed']) await page.selectOption('.slot-row:nth-child(4) .slot-type', player);
  assert.equal(await page.textContent('#menu-sp-sum'), '3 commanders · 2 teams');
  assert.equal(await page.textContent('#menu-sp-vs'), '<b>Ada</b>   vs   AI 2 (Newbie) + AI 1');
  assert.equal(await page.textContent('.slot-row:nth-child(2) .slot-name'), 'AI 2 (Newbie)');

  const ground = () => page.evaluate(() => drovane.ground.tileMap!.join(''));
  const usual = await ground();
  await page.click('#lobby-singleplayer .menu-seg >> text=Plains');
  assert.ok((await ground()) !== usual, 'another kind of map is shown at once');

  // A start position that the player has picked stays when the rules change. Even with a random position, the preview
  // shows the ground on which the match is played.
  const map = (await page.locator('#map-preview').boundingBox())!;
  const clickRightCentre = () => page.mouse.click(map.x + 0.935 * map.width, map.y + 0.478 * map.height);
  const starts = () => page.locator('.slot-spawn').allTextContents();
  const [, formerRival] = await starts();
  await clickRightCentre();
  await page.click('#btn-oil-rich');
  assert.equal((await starts())[0], 'Right-Center');
  assert.ok(await page.evaluate(isOwnStartShown), 'the map shows the start in the commander’s colour');
  await page.click('.slot-row:nth-child(2) .slot-number');
  await clickRightCentre();
  assert.deepEqual((await starts()).slice(0, 2), [formerRival, 'Right-Center'], 'two commanders exchange their starts');
  await clickRightCentre();
  assert.equal((await starts())[1], 'Random');
  const shown = await ground();
  await page.click('text=START GAME');
  await matchRuns();
  assert.equal(await ground(), shown);
  assert.equal(await page.evaluate(() => drovane.view.camZoom), 1, 'the first match begins at normal zoom');
  const seed = await page.evaluate(() => drovane.match.currentMapSeed);

  await conquer();
  await page.waitForSelector('#overlay.show.win');
  assert.equal(await page.textContent('.end-head'), 'VICTORYEnemy command center destroyed. The battlefield is yours.');
  const rows = await page.locator('[data-panel=_overview] tbody tr').allTextContents();
  assert.equal(rows.length, 3);
  assert.match(rows[0], /^<B>ADA<\/B>Standing/, 'HTML tags in a name are shown as text');
  assert.match(rows[1], /Out at 0:0\d/);
  const [winner, ...losers] = await figures();
  for (const [done, suffered] of [
    ['Units Killed', 'Units Lost'],
    ['Buildings Destroyed', 'Buildings Lost'],
    ['Army Value Destroyed', 'Value Lost'],
  ]) {
    // The losers may have lost more than that, by their own fire.
    const lost = losers.reduce((sum, loser) => sum + loser[suffered], 0);
    assert.ok(winner[done] > 0 && winner[done] <= lost, `${done}: ${winner[done]}, ${suffered}: ${lost}`);
  }
  assert.ok(losers.every((loser) => loser['Kill / Loss Ratio'] < 1));
  const header = page.locator('.stats-drag-header');
  const { x, y } = (await header.boundingBox())!;
  await header.hover({ position: { x: 9, y: 9 } });
  await page.mouse.down();
  await page.mouse.move(x + 49, y + 39);
  await page.mouse.up();
  const moved = (await header.boundingBox())!;
  assert.deepEqual([moved.x - x, moved.y - y].map(Math.round), [40, 30], 'the statistics can be dragged');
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
  await page.evaluate(() => drovane.advance(40));

  await page.keyboard.press('Escape');
  await page.click('#pause-mainmenu-btn');
  assert.match((await page.textContent('#game-confirm-msg'))!, /^Return to main menu\?\nGame statistics/);
  await page.keyboard.press('Escape');
  assert.ok(await page.isVisible('#pause-overlay'), 'Escape closes the question, not the pause menu behind it');
  await page.click('#pause-mainmenu-btn');
  await page.click('#game-confirm-yes');
  assert.equal(await page.textContent('#overlay-title'), 'GAME STATISTICS');
  await page.click('text=GRAPHS');
  for (let i = 0; i < 2; i++) await page.click('#stat-graph-next');
  assert.equal(await page.textContent('#stat-graph-label'), 'Oil In Hand  (3/8)');
  assert.deepEqual(
    (await page.evaluate(risesOfLines)).map(Math.sign),
    [1, -1, -1],
    'only the player, who has spent nothing, has more oil than at first',
  );
  await page.click('#overlay >> text=MAIN MENU');
  assert.ok(await page.isVisible('#lobby-main'));
  await page.keyboard.press('Control+a');
  assert.equal(await page.evaluate(() => drovane.selection.selectedIds.size), 0, 'in the menu no key selects units');
  assert.notEqual(await page.evaluate(() => drovane.match.currentMapSeed), seed, 'the next match has another map');
  assert.deepEqual(game.errors, []);
});
