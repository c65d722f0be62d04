import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import type { Building } from '../../src/match/world/entity';
import { shareMatch } from '../play/shared-page';

const game = shareMatch();
let baseId: number;
before(async () => {
  baseId = await game.page.evaluate(() => {
    const { field, selection, clock, makeBuilding, makeUnit } = drovane;
    const home = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player') as Building;
    for (let i = 0; i < 4; i++) makeBuilding('POWER_PLANT', home.tx + 4 * i, home.ty + 8, 'player');
    const base = makeBuilding('AIRFIELD', home.tx + 6, home.ty, 'player');
    for (let deckSlot = 0; deckSlot < 9; deckSlot++) {
      const a = makeUnit(deckSlot === 2 ? 'RAPIER' : 'FIGHTER', base.x, base.y, 'player');
      drovane.give(a, { state: 'docked', deckPhase: 'parked', homeBaseId: base.id, deckSlot });
    }
    base.trainQueue.push('B2', 'HELICOPTER', 'B2');
    drovane.advance(0.1);
    selection.selectedIds = new Set([base.id]);
    clock.uiDirty = true;
    return base.id;
  });
  await frame();
});

/** Waits until the panel has been redrawn. */
const frame = () =>
  game.page.evaluate(async () => {
    await new Promise(requestAnimationFrame);
    await drovane.until(() => !drovane.clock.uiDirty);
    await new Promise(requestAnimationFrame);
  });
const cards = (kind = '') => game.page.locator(`.air-card${kind}`);
const control = (label: string) => game.page.locator('.air-controls .action-btn', { hasText: label });

test('an airfield shows its aircraft, what it builds and its free places, all inside the panel', async () => {
  assert.deepEqual(
    await Promise.all(['', '.air-building', '.air-empty'].map((kind) => cards(kind).count())),
    [12, 2, 1],
  );
  assert.equal(await game.page.locator('.air-panel .prod-right .nameplate').innerText(), 'WING 11/12');
  for (const [width, height] of [
    [900, 600],
    [1280, 800],
    [1024, 720],
    [1920, 1080],
  ] as const) {
    await game.page.setViewportSize({ width, height });
    await frame();
    const end = await control('RTB ALL').boundingBox();
    assert.ok(end && end.x + end.width <= width && end.y + end.height <= height, `${width}: the controls are cut off`);
    const column = await game.page.locator('.air-panel .prod-left').boundingBox();
    const repair = await game.page.locator('.air-panel .btn-repair').boundingBox();
    assert.ok(column && repair && repair.x + repair.width <= column.x + column.width, `${width}: REPAIR is cut off`);
  }
});

test('a player picks aircraft by clicking their cards, and sets their route by clicking the map', async () => {
  const { page } = game;
  const picked = () => cards('.picked').locator('.air-code').allInnerTexts();
  for (const card of [1, 0]) {
    await cards().nth(card).click();
    await frame();
  }
  await cards()
    .nth(2)
    .click({ modifiers: ['Shift'] });
  await frame();
  assert.equal((await picked()).length, 2);
  await cards()
    .nth(0)
    .click({ modifiers: ['Shift'] });
  await frame();
  assert.match((await picked()).join(), /^RPR \d+$/);

  await control('LAUNCH (1)').click();
  await frame();
  assert.equal(
    await control('CLICK WAYPOINTS…').innerText(),
    'CLICK WAYPOINTS…',
    'the button shows no key, since the key does nothing yet',
  );
  await page.mouse.click(900, 200);
  await frame();
  // The wait starts before the click, since the toast disappears quickly.
  const toast = page.waitForSelector('.notif:text-is("1 aircraft launching")');
  await control('LAUNCH 1 (1 wp)').click();
  await toast;
});

test('a double click on a card selects a flying aircraft, but no parked one', async () => {
  const selected = () => game.page.evaluate(() => [...drovane.selection.selectedIds]);
  await cards().nth(4).dblclick();
  await frame();
  assert.deepEqual(await selected(), [baseId]);
  await game.page.evaluate(() => drovane.advance(25));
  await frame();
  await cards().nth(2).dblclick();
  await frame();
  const [id] = await selected();
  assert.equal(await game.page.evaluate((id) => drovane.field.entityMap.get(id)?.type, id), 'RAPIER');
});
