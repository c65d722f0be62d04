import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator } from 'playwright-core';
import { shareMatch } from '../play/shared-page';

/* Buying buildings, soldiers, research and upgrades with the mouse. */

const game = shareMatch();

/** Brings a free building site beside the player's Command Center into view; returns its centre on the screen. */
function lookAtLot(): Promise<[number, number]> {
  return game.page.evaluate(() => {
    const base = drovane.field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const { view } = drovane;
    Object.assign(view, { camX: base.x - 500, camY: base.y - 250, camZoom: 1 });
    const tile = (px: number, tiles: number) => (Math.floor(px / 32) + tiles) * 32;
    return [tile(base.x, 5) + 16 - view.camX, tile(base.y, -2) + 16 - view.camY + 36];
  });
}

/**
 * Clicks twice while the page's clock stands still. The page still draws frames in between, so the second click hits
 * whatever is under the pointer by then.
 */
function clickTwice(button: Locator): Promise<void> {
  return button.evaluate(async (element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const now = performance.now();
    performance.now = () => now;
    for (let click = 0; click < 2; click++) {
      const under = document.elementFromPoint(left + width / 2, top + height / 2)!;
      for (const type of ['mousedown', 'mouseup', 'click'])
        under.dispatchEvent(new MouseEvent(type, { bubbles: true }));
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }
    Reflect.deleteProperty(performance, 'now');
  });
}

const oil = () => game.page.evaluate(() => Math.floor(drovane.sides.slotOil.player));

test('a player builds a Barracks and trains five soldiers with the mouse', async () => {
  const { page } = game;
  const [x, y] = await lookAtLot();
  const before = await oil();
  await page.click('.build-tab-production');
  await page.click('#action-area [data-type=BARRACKS]');
  await page.waitForSelector('[data-type=BARRACKS].btn-active');
  await page.mouse.click(x, y);
  await page.waitForSelector('[data-type=BARRACKS]:not(.btn-active)');
  assert.ok((await oil()) < before - 250);

  // During its construction, the Barracks has no power and trains no soldiers.
  await page.mouse.click(x + 8, y + 8);
  const infantry = page.locator('#unit-actions .prod-grid .action-btn', { hasText: 'Infantry' });
  await page.waitForSelector('.prod-grid .disabled');
  await infantry.click();
  assert.equal(await page.locator('.queue-slot').count(), 0);

  await page.evaluate(() => drovane.advance(10));
  await page.waitForSelector('.prod-grid .action-btn:not(.disabled)');
  const paid = await oil();
  await infantry.click({ modifiers: ['Shift'] });
  await page.waitForSelector('.queue-slot');
  assert.equal(await page.locator('.queue-slot').count(), 5);
  assert.ok(paid - (await oil()) >= 5 * 75 - 30);

  // A double click on the second slot cancels only one soldier. The next click on Infantry adds one again.
  await clickTwice(page.locator('.queue-slot').nth(1));
  await page.waitForFunction(() => document.querySelectorAll('.queue-slot').length === 4);
  await infantry.click();
  await page.waitForFunction(() => document.querySelectorAll('.queue-slot').length === 5);

  const soldiers = () =>
    page.evaluate(() => drovane.field.entities.filter((e) => e.type === 'INFANTRY' && e.side === 'player').length);
  const had = await soldiers();
  await page.evaluate(() => drovane.advance(32));
  assert.equal((await soldiers()) - had, 5);
  await page.waitForFunction(() => !document.querySelector('.queue-slot'));
  assert.deepEqual(game.errors, []);
});

test('several Barracks share an order for soldiers, and a double click buys research and upgrades once', async () => {
  const { page } = game;
  const queues = await page.evaluate(() => {
    const { makeBuilding, selection, sides, field } = drovane;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const [tx, ty] = [Math.floor(base.x / 32), Math.floor(base.y / 32) + 12];
    for (let i = 0; i < 3; i++) makeBuilding('POWER_PLANT', tx + 3 * i, ty, 'player');
    const waiting = [2, 0, 5].map((length, i) => {
      const factory = makeBuilding('BARRACKS', tx + 3 * i, ty + 4, 'player');
      factory.trainQueue = Array(length).fill('MEDIC');
      return factory;
    });
    // The panel of the last selection has an Infantry button, too, so it is removed.
    document.getElementById('unit-actions')!.replaceChildren();
    selection.selectedIds = new Set(waiting.map((factory) => factory.id));
    drovane.clock.uiDirty = true;
    return new Promise<number[]>((resolve) => {
      document.getElementById('unit-actions')!.addEventListener('click', () => {
        resolve(waiting.map((factory) => factory.trainQueue.length));
      });
      const ready = setInterval(() => {
        const infantry = document.querySelector<HTMLElement>('.prod-grid .action-btn:not(.disabled)');
        if (!infantry) return;
        clearInterval(ready);
        sides.slotOil.player = 7 * 75;
        infantry.dispatchEvent(new MouseEvent('click', { shiftKey: true, bubbles: true }));
      }, 50);
    });
  });
  assert.deepEqual(queues, [4, 3, 7], 'the shortest queues get soldiers first, until the oil runs out');
  await page.waitForFunction(() => /Queued 7 of 15 Infantry — not enough oil/.test(document.body.textContent));

  const select = (type: 'TECH_CENTER' | 'OIL_DERRICK') =>
    page.evaluate((wanted) => {
      const { makeBuilding, selection, sides, field, clock } = drovane;
      const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
      const made = makeBuilding(wanted, Math.floor(base.x / 32) - 6, Math.floor(base.y / 32) + 6, 'player');
      selection.selectedIds = new Set([made.id]);
      sides.slotOil.player = 5000;
      clock.uiDirty = true;
      return made.id;
    }, type);
  const center = await select('TECH_CENTER');
  await clickTwice(page.locator('.rsch-card:not(.gated)', { hasText: 'Infantry Armor' }));
  const research = await page.evaluate((id) => {
    const { researchKey, researchQueue } = drovane.field.entityMap.get(id)!;
    return [researchKey, ...researchQueue];
  }, center);
  assert.deepEqual(research, ['infantryArmor']);

  await select('OIL_DERRICK');
  await clickTwice(page.locator('#unit-actions .action-btn', { hasText: 'UPGRADE Lv.2' }));
  const spent = 5000 - (await oil());
  assert.ok(spent > 100 && spent <= 200, `paid ${spent} for an upgrade of 200`);
});
