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
  await page.evaluate(() => drovane.showNotification('three'));
  assert.equal((await textOf('.notif'))[0], 'three', 'a toast that is gone can be shown again');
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

test('a tooltip shows only while the mouse rests on its element, and stays inside the window', async () => {
  const seen = await game.page.evaluate(async () => {
    const { setTimeout } = window;
    // Delays are left out, so that the test needn't wait for a tooltip.
    Object.assign(window, { setTimeout: (run: () => void) => setTimeout(run) });
    const texts: string[] = [];
    for (const [thing, tip] of [
      ['[data-type=BUNKER]', '#tooltip'],
      ['#hud-oil-item', '#oil-breakdown-tip'],
    ]) {
      const element = document.querySelector<HTMLElement>(tip)!;
      const after = async (clientX: number, clientY: number, ...events: string[]) => {
        for (const type of events)
          document.querySelector(thing)!.dispatchEvent(new MouseEvent(type, { clientX, clientY }));
        await new Promise((resolve) => setTimeout(resolve));
        const { left, top, right, bottom } = element.getBoundingClientRect();
        const isInside = left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight;
        return element.hidden ? 'none' : isInside ? element.textContent!.slice(0, 6) : 'cut off';
      };
      texts.push(
        await after(0, 0, 'mouseenter', 'mouseleave'),
        await after(0, 0, 'mouseenter'),
        await after(innerWidth, innerHeight, 'mouseleave', 'mouseenter'),
        await after(0, 0, 'mouseleave'),
      );
    }
    Object.assign(window, { setTimeout });
    return texts;
  });
  assert.deepEqual(seen, ['none', 'Bunker', 'Bunker', 'none', 'none', 'OIL IN', 'OIL IN', 'none']);
});

test('a click on a type’s chip selects all units of that type, and changes nothing when all are dead', async () => {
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

test('a new match begins with the base in view, at normal speed, and with nothing left of the last one', async () => {
  const left = await game.page.evaluate(async () => {
    const { clock, draw, field, hand, match, onMpMessage, pings, selection, showNotification, view } = drovane;
    showNotification('You are eliminated', '#ff6644', 60_000);
    Object.assign(match, { isMultiplayer: true, isHost: false });
    onMpMessage({ type: 'AI_CHAT', text: 'We meet again', side: 'enemy', fromSide: 'player' });
    document.getElementById('spd-2')!.click();
    const guestSpeed = clock.timeScale;
    Object.assign(match, { isMultiplayer: false, isHost: true });
    for (const id of ['spd-3', 'minimap-ping-btn']) document.getElementById(id)!.click();
    clock.alertTimer = 60;
    Object.assign(view, { camX: 3000, camY: 0 });
    selection.selectedIds = new Set(field.entities.map(({ id }) => id));
    hand.armed = { kind: 'patrol' };
    draw();

    await drovane.startSkirmish({ seed: 4, seats: [{ type: 'human' }, 'normal'] });
    draw();
    const rests = ['.notif', '.ai-chat-row', '#unit-actions > *', '#h-alert:not([hidden])'];
    const base = field.entities.find(({ type, side }) => type === 'COMMAND_CENTER' && side === 'player')!;
    const [x, y] = [(base.x - view.camX) * view.camZoom, (base.y - view.camY) * view.camZoom];
    return {
      guestSpeed,
      rests: rests.filter((selector) => document.querySelector(selector)),
      selected: document.getElementById('sel-name')!.textContent,
      armed: [hand.armed, pings.isArmed, document.querySelector('.mm-ping-btn.btn-active')],
      speed: [clock.timeScale, document.querySelector('.spd-btn.on')!.id],
      isBaseInView: x > 300 && x < view.viewW && y > 0 && y < view.viewH,
    };
  });
  assert.deepEqual(left, {
    guestSpeed: 1,
    rests: [],
    selected: 'DROVANE',
    armed: [null, false, null],
    speed: [1, 'spd-1'],
    isBaseInView: true,
  });
});

test('oil can be given to a player without a Command Center while a teammate stands, but to nobody who is beaten', async () => {
  await game.page.evaluate(() => {
    const { gameSlots } = drovane.match;
    for (const [i, type, team] of [
      [0, 'human', 1],
      [1, 'human', 1],
      [2, 'ai', 1],
      [3, 'human', 2],
      [4, 'ai', 3],
    ] as const) {
      Object.assign(gameSlots[i], { type, team, name: `Seat ${i}` });
      drovane.sides.gameStats[gameSlots[i].side].eliminatedAt = i % 4 === 0 ? 0 : 90;
    }
  });
  await game.page.click('#hud-oil-item');
  assert.deepEqual(await textOf('#oil-transfer-target option'), ['● Seat 1', '● Seat 4 [enemy]']);
  await game.page.keyboard.press('Escape');
});
