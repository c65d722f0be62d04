import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { shareMatch } from '../play/shared-page';

const game = shareMatch();

test('what the hand does all the time has its effect', async () => {
  const { page } = game;
  const [x, y] = await page.evaluate(() => {
    const { field, fog, makeBuilding, makeUnit, view } = drovane;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    Object.assign(view, { camX: base.x - 500, camY: base.y - 250, camZoom: 1 });
    fog.noFog = true;
    for (const east of [0, 60]) makeUnit('APC', base.x + 160 + east, base.y + 160, 'player');
    makeBuilding('RADAR', Math.floor(base.x / 32) + 8, Math.floor(base.y / 32) - 4, 'player');
    drovane.advance(0.1);
    return [660, 446];
  });
  const { keyboard, mouse } = page;
  const held = async (key: string) => {
    await keyboard.down(key);
    await frames();
    await keyboard.up(key);
  };
  const frames = () =>
    page.evaluate(async () => {
      for (let i = 0; i < 8; i++) await new Promise(requestAnimationFrame);
    });
  const army = () =>
    [...drovane.selection.selectedIds].map((id) => {
      const { order, state } = drovane.field.entityMap.get(id)!;
      return [state, order?.holdPos !== null, order?.playerOrder];
    });
  const deeds: [what: string, act: () => Promise<unknown>, figure: () => unknown, becomes?: unknown][] = [
    ['a double click takes both', () => mouse.dblclick(x, y), () => drovane.selection.selectedIds.size, 2],
    ['H', () => keyboard.press('h'), army, Array(2).fill(['idle', true, false])],
    [
      'Alt + right click',
      async () => {
        await keyboard.down('Alt');
        await mouse.click(x, y + 120, { button: 'right' });
        await keyboard.up('Alt');
      },
      army,
      Array(2).fill(['moving', false, false]),
    ],
    ['speed', () => page.click('#spd-2'), () => drovane.clock.timeScale, 2],
    ['the camera', () => held('s'), () => drovane.view.camY],
    ['the wheel', () => mouse.move(700, 300).then(() => mouse.wheel(0, 240)), () => drovane.view.camZoom],
    [
      'the oil',
      () => page.evaluate(() => void (drovane.sides.slotOil.player = 77_000)),
      () => document.getElementById('h-oil')!.textContent!.slice(0, 2),
      '77',
    ],
    [
      'SELL',
      async () => {
        await page.evaluate(() => {
          const { id } = drovane.field.entities.find((e) => e.type === 'RADAR')!;
          drovane.selection.selectedIds = new Set([id]);
          drovane.clock.uiDirty = true;
        });
        await page.locator('#unit-actions .btn-sell').click();
      },
      () => drovane.field.entities.some((e) => e.type === 'RADAR' && !e.dead),
      false,
    ],
  ];
  const idle: string[] = [];
  for (const [what, act, figure, becomes] of deeds) {
    const before = await page.evaluate(figure);
    await act();
    await frames();
    const after = await page.evaluate(figure);
    if (isDeepStrictEqual(after, becomes ?? before) === (becomes === undefined)) idle.push(what);
  }
  assert.deepEqual(idle, []);

  const pause = () => page.evaluate(() => void (drovane.clock.gamePaused = true));
  const time = () => drovane.clock.gameTime;
  await pause();
  const stoodAt = await page.evaluate(time);
  await frames();
  assert.equal(await page.evaluate(time), stoodAt, 'a paused match stands still');
});
