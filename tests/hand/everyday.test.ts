import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { shareMatch } from '../play/shared-page';

const game = shareMatch();

/** Far more frames than the game needs to react. */
const PATIENCE_FRAMES = 100;

test('everyday clicks and keys have their effect', async () => {
  const { page } = game;
  const { keyboard, mouse } = page;
  await page.evaluate(() => {
    const { advance, clock, field, fog, makeBuilding, makeUnit, sides, view } = drovane;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    Object.assign(view, { camX: base.x - 500, camY: base.y - 250, camZoom: 1 });
    fog.noFog = true;
    for (const east of [160, 220]) makeUnit('APC', base.x + east, base.y + 160, 'player');
    for (const [type, east] of [
      ['RADAR', 8],
      ['BARRACKS', 12],
      ['BUNKER', 4],
      ['NUCLEAR_PLANT', 16],
    ] as const) {
      makeBuilding(type, Math.floor(base.x / 32) + east, Math.floor(base.y / 32) - 4, 'player').constructing = false;
    }
    advance(0.1);
    sides.slotOil.player = 77_000;
    // So that no unit drives away from under the mouse.
    clock.timeScale = 0;
  });
  /** Places on the screen: the first of the two carriers, free ground and the bunker. */
  const [carrier, ground, bunker] = [
    { x: 660, y: 446 },
    { x: 660, y: 566 },
    { x: 660, y: 190 },
  ] as const;

  const army = () =>
    [...drovane.selection.selectedIds].map((id) => {
      const { order, state } = drovane.field.entityMap.get(id)!;
      return [state, order?.holdPos !== null, order?.playerOrder];
    });
  const selected = () => drovane.selection.selectedIds.size;
  const camera = () => [drovane.view.camX, drovane.view.camY];
  const standing = () =>
    drovane.field.entities.flatMap((e) => (e.isBuilding && !e.dead && e.side === 'player' ? e.type : []));
  const select = (type: string) =>
    page.evaluate((wanted) => {
      const { id } = drovane.field.entities.find((e) => e.type === wanted && e.side === 'player')!;
      drovane.selection.selectedIds = new Set([id]);
      drovane.clock.uiDirty = true;
    }, type);
  const holding = async (key: string, act: () => Promise<unknown>) => {
    await keyboard.down(key);
    await act();
    await keyboard.up(key);
  };
  const frame = () => page.evaluate(() => new Promise(requestAnimationFrame));

  /** What the player does, and the state that must change: to `becomes`, or to anything else if that is left out. */
  const day: [deed: string, act: () => Promise<unknown>, state: () => unknown, becomes?: unknown][] = [
    ['a double click selects all of a kind', () => mouse.dblclick(carrier.x, carrier.y), selected, 2],
    ['H makes units hold their position', () => keyboard.press('h'), army, Array(2).fill(['idle', true, false])],
    [
      'Alt + right click makes units attack on their way',
      () => holding('Alt', () => mouse.click(ground.x, ground.y, { button: 'right' })),
      army,
      Array(2).fill(['moving', false, false]),
    ],
    ['Space stops units', () => keyboard.press(' '), army, Array(2).fill(['idle', false, false])],
    [
      'a right click on the minimap sends units there',
      () => page.locator('#minimap').click({ button: 'right' }),
      army,
      Array(2).fill(['moving', false, true]),
    ],
    [
      'PATROL waits for a click on the map',
      () => page.click('#unit-actions >> text=PATROL').then(() => mouse.click(ground.x, ground.y)),
      () => [...drovane.selection.selectedIds].filter((id) => drovane.field.entityMap.get(id)!.order?.patrolA).length,
      2,
    ],
    ['Ctrl + A selects the whole army', () => keyboard.press('Control+a'), selected],
    [
      'a right click on a bunker sends soldiers into it',
      () => mouse.click(bunker.x, bunker.y, { button: 'right' }),
      () => document.getElementById('notif-area')!.textContent!.includes('Garrisoning'),
      true,
    ],
    ['Escape clears the selection', () => keyboard.press('Escape'), selected, 0],
    [
      'a key and a click place a building',
      () => keyboard.press('o').then(() => mouse.click(ground.x, ground.y)),
      () => drovane.field.entities.filter((e) => e.type === 'RADAR').length,
      2,
    ],
    [
      'a right click sets where new soldiers go',
      () => select('BARRACKS').then(() => mouse.click(ground.x, ground.y, { button: 'right' })),
      () => drovane.field.entities.find((e) => e.type === 'BARRACKS')!.rallyPoint !== null,
      true,
    ],
    [
      'a click trains a soldier',
      () => page.click('#unit-actions .action-btn >> text=Infantry'),
      () => /\ds/.test(document.querySelector('.prod-queues')!.textContent!),
      true,
    ],
    [
      'the queue shows how long the soldier will take',
      () =>
        page.evaluate(() => {
          drovane.clock.timeScale = 1;
          drovane.advance(3);
          drovane.clock.timeScale = 0;
        }),
      () => document.querySelector('.prod-queues')!.textContent,
    ],
    [
      'SELL takes a building off the map',
      () => select('BARRACKS').then(() => page.click('#unit-actions .btn-sell')),
      standing,
    ],
    [
      'the panel describes what is selected',
      () => select('RADAR'),
      () => document.getElementById('sel-name')!.textContent,
      'RADAR',
    ],
    [
      'the top bar shows the oil',
      () => page.evaluate(() => void (drovane.sides.slotOil.player = 55_000)),
      () => document.getElementById('h-oil')!.textContent,
      '55000',
    ],
    [
      'the top bar shows the power',
      () => page.evaluate(() => void (drovane.makeBuilding('POWER_PLANT', 5, 5, 'player').constructing = false)),
      () => document.getElementById('h-power')!.textContent,
    ],
    ['S moves the camera', () => holding('s', () => frame().then(frame)), camera],
    [
      'the middle button drags the map',
      async () => {
        await mouse.move(700, 400);
        await mouse.down({ button: 'middle' });
        await mouse.move(800, 300);
        await mouse.up({ button: 'middle' });
      },
      camera,
    ],
    [
      'the mouse at the edge of the window moves the camera',
      async () => {
        const scrollAtEdges = (isOn: boolean) =>
          page.evaluate((isOn) => void (drovane.options.edgeScrollEnabled = isOn), isOn);
        await scrollAtEdges(true);
        await mouse.move(700, 799);
        await frame().then(frame);
        await mouse.move(700, 400);
        await scrollAtEdges(false);
      },
      camera,
    ],
    ['the wheel zooms', () => mouse.wheel(0, 240), () => drovane.view.camZoom],
    [
      'Backspace shows where the base was attacked',
      () =>
        page
          .evaluate(() => void Object.assign(drovane.alerts, { lastAlertX: 2000, lastAlertY: 2000 }))
          .then(() => keyboard.press('Backspace')),
      camera,
    ],
    ['a button sets the speed', () => page.click('#spd-2'), () => drovane.clock.timeScale, 2],
    [
      'Alt + click on the minimap marks a place for a while',
      () => page.locator('#minimap').click({ modifiers: ['Alt'] }),
      () => drovane.pings.minimapPings.some(({ age }) => age > 0),
      true,
    ],
    [
      'Escape pauses once nothing is selected',
      () => keyboard.press('Escape').then(() => keyboard.press('Escape')),
      () => drovane.clock.gamePaused && document.getElementById('pause-overlay')!.classList.contains('show'),
      true,
    ],
  ];
  const inVain: string[] = [];
  for (const [deed, act, state, becomes] of day) {
    const before = await page.evaluate(state);
    await act();
    const isDone = async () => {
      const now = await page.evaluate(state);
      return becomes === undefined ? !isDeepStrictEqual(now, before) : isDeepStrictEqual(now, becomes);
    };
    let frames = 0;
    while (!(await isDone()) && frames++ < PATIENCE_FRAMES) await frame();
    if (frames > PATIENCE_FRAMES) inVain.push(deed);
  }
  assert.deepEqual(inVain, []);

  const time = () => drovane.clock.gameTime;
  const stoodAt = await page.evaluate(time);
  for (let i = 0; i < 8; i++) await frame();
  assert.equal(await page.evaluate(time), stoodAt, 'a paused match stands still');
});
