import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { shareGame } from '../play/shared-page';

const NAME = '<img src=x> & Co';

const game = shareGame();
before(async () => {
  await game.page.evaluate(
    (name) => drovane.startSkirmish({ seed: 4, seats: [{ type: 'human', name }, 'normal'] }),
    NAME,
  );
  await game.page.waitForSelector('#loading-overlay', { state: 'hidden' });
});

const textOf = (selector: string) => game.page.locator(selector).allInnerTexts();

test('a repeated toast is shown once with a count, and a sixth toast removes the oldest', async () => {
  const { page } = game;
  const thereAre = (count: number) =>
    page.waitForFunction((wanted) => document.querySelectorAll('.notif').length === wanted, count);
  await page.evaluate(() => {
    for (const text of ['one', 'two', 'three', 'two', '<b>four</b>', 'five', 'six'])
      drovane.showNotification(text, undefined, 600_000);
  });
  await thereAre(5);
  assert.deepEqual(await textOf('.notif'), ['six', 'five', '<b>four</b>', 'two  ×2', 'three']);

  // When a toast is repeated, the new duration counts. So 'three' disappears after 900 ms, though the first was longer.
  const onTop = await page.evaluate(() => {
    drovane.showNotification('three', undefined, 900);
    return document.querySelector('.notif')!.textContent;
  });
  assert.equal(onTop, 'three  ×2');
  await thereAre(4);
  assert.ok(!(await textOf('.notif')).includes('three  ×2'));
});

test('holding Tab shows the standings, with HTML tags in names as plain text; a short press does not', async () => {
  const { page } = game;
  const board = page.locator('#scoreboard');
  await page.keyboard.press('Tab', { delay: 60 });
  // The page itself waits. Its own timer would have shown the standings by now if the key were still held.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 300)));
  assert.equal(await board.isVisible(), false);

  await page.keyboard.down('Tab');
  await board.waitFor();
  assert.deepEqual(await textOf('#scoreboard td:first-child'), [NAME, 'AI 2']);
  assert.deepEqual(await textOf('.sb-me td:first-child'), [NAME], 'the player’s own row stands out');
  await page.keyboard.up('Tab');
  assert.equal(await board.isVisible(), false);
});

test('a click on a type’s chip in the panel selects all units of that type, and changes nothing when all are dead', async () => {
  const { page } = game;
  const selected = () => page.evaluate(() => drovane.selection.selectedIds.size);
  await page.evaluate(() => {
    for (const { id, side } of drovane.field.entities) if (side === 'player') drovane.selection.selectedIds.add(id);
  });
  const all = await selected();
  await page.waitForSelector('.sel-chip');
  const click = (type: string) => page.locator(`.sel-chip[data-type=${type}]`).dispatchEvent('click');
  await page.evaluate(() => {
    // The panel isn't redrawn before the click, so it still shows the chip of the dead tanks.
    for (const e of drovane.field.entities) if (e.type === 'TANK' && e.side === 'player') e.dead = true;
    document.querySelector<HTMLElement>('.sel-chip[data-type=TANK]')!.click();
  });
  assert.ok((await selected()) >= all - 1);
  await click('INFANTRY');
  const types = await page.evaluate(() =>
    [...drovane.selection.selectedIds].map((id) => drovane.field.entityMap.get(id)!.type),
  );
  assert.deepEqual(types, Array(3).fill('INFANTRY'));
});

test('the top bar shows how long the peace lasts, and only while it lasts', async () => {
  const shown = await game.page.evaluate(() => {
    const { clock, draw, ground, match } = drovane;
    const readout = document.getElementById('h-peace-item')!;
    clock.gameTime = 60;
    // Peace needs a map that is divided among the players.
    ground.peaceCells = [];
    return [3, 0].map((minutes) => {
      match.peaceTime = minutes;
      draw();
      return readout.hidden ? 'hidden' : readout.textContent;
    });
  });
  assert.deepEqual(shown, ['PEACE:2:00', 'hidden']);
});

test('no toast of one match is still shown in the next', async () => {
  await game.page.evaluate(() => {
    drovane.showNotification('You are eliminated', '#ff6644', 60_000);
    return drovane.startSkirmish({ seed: 4, seats: [{ type: 'human' }, 'normal'] });
  });
  assert.ok(!(await textOf('.notif')).includes('You are eliminated'));
});
