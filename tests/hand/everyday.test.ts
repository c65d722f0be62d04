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
  /** Places on the screen: the first of the two APCs, free ground and the bunker. */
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
  const infantry = '#unit-actions .action-btn >> text=Infantry';
  const selected = () => drovane.selection.selectedIds.size;
  const camera = () => [drovane.view.camX, drovane.view.camY];
  /** Tests which way the camera has moved: 1 is east or south, -1 is west or north. */
  const moved = (east: number, south: number) => (now: number[], before: number[]) =>
    Math.sign(now[0] - before[0]) === east && Math.sign(now[1] - before[1]) === south;
  const radars = () => [drovane.field.entities.filter((e) => e.type === 'RADAR').length, drovane.hand.armed?.kind];
  const queue = () => document.querySelector('.prod-right .nameplate')?.textContent;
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
  const drag = async (button: 'left' | 'middle', from: [x: number, y: number], to: [x: number, y: number]) => {
    await mouse.move(...from);
    await mouse.down({ button });
    await mouse.move(...to);
    await mouse.up({ button });
  };
  const minimapPlace = () => {
    const { x, y } = document.getElementById('minimap-area')!.getBoundingClientRect();
    return [x, y];
  };
  const pushToEdge = async (x: number, y: number) => {
    await page.evaluate(() => void (drovane.options.edgeScrollEnabled = true));
    await mouse.move(x, y);
  };
  const leaveEdge = async () => {
    await page.evaluate(() => void (drovane.options.edgeScrollEnabled = false));
    await mouse.move(700, 400);
  };
  const frame = () => page.evaluate(() => new Promise(requestAnimationFrame));

  /**
   * Each row says what the player does. After `act`, `state` must return the value `becomes`, or one that the function
   * `becomes` accepts. Then `letGo` releases the keys or the mouse.
   */
  const day: [
    deed: string,
    act: () => Promise<unknown>,
    state: () => unknown,
    becomes: unknown,
    letGo?: () => Promise<unknown>,
  ][] = [
    ['a double click selects all of a kind', () => mouse.dblclick(carrier.x, carrier.y), selected, 2],
    [
      'Shift + click takes a unit out of the selection',
      () => holding('Shift', () => mouse.click(carrier.x, carrier.y)),
      selected,
      1,
    ],
    [
      'a box with Shift adds to the selection',
      () => holding('Shift', () => drag('left', [carrier.x - 25, carrier.y - 25], [carrier.x + 25, carrier.y + 25])),
      selected,
      2,
    ],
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
    ['Ctrl + A selects the whole army', () => keyboard.press('Control+a'), selected, 6],
    [
      'a right click on a bunker sends soldiers into it',
      () => mouse.click(bunker.x, bunker.y, { button: 'right' }),
      () => document.getElementById('notif-area')!.textContent!.includes('Garrisoning'),
      true,
    ],
    [
      'Shift + a digit adds to a group',
      async () => {
        await keyboard.press('Control+2');
        await select('RADAR');
        await keyboard.press('Shift+2');
      },
      () => drovane.selection.controlGroups[2]?.size,
      7,
    ],
    ['Escape clears the selection', () => keyboard.press('Escape'), selected, 0],
    [
      'a key and a click place a building, and Shift keeps it in hand',
      () => keyboard.press('o').then(() => holding('Shift', () => mouse.click(ground.x, ground.y))),
      radars,
      [2, 'building'],
    ],
    ['a click without Shift ends the placing', () => mouse.click(ground.x + 130, ground.y), radars, [3, undefined]],
    [
      'a right click sets where new soldiers go',
      () => select('BARRACKS').then(() => mouse.click(ground.x, ground.y, { button: 'right' })),
      () => {
        const [base, { rallyPoint }] = (['COMMAND_CENTER', 'BARRACKS'] as const).map(
          (type) => drovane.field.entities.find((e) => e.type === type && e.side === 'player')!,
        );
        return rallyPoint && [rallyPoint.x - base.x, rallyPoint.y - base.y];
      },
      [160, 280],
    ],
    [
      'CLEAR RALLY removes the rally point',
      () => page.click('#unit-actions >> text=CLEAR RALLY'),
      () => drovane.field.entities.find((e) => e.type === 'BARRACKS')!.rallyPoint,
      null,
    ],
    ['a click trains a soldier', () => page.click(infantry), queue, 'QUEUE 1'],
    ['Shift + click trains five soldiers', () => page.click(infantry, { modifiers: ['Shift'] }), queue, 'QUEUE 6'],
    [
      'the queue shows how long the soldier will take',
      () =>
        page.evaluate(() => {
          drovane.clock.timeScale = 1;
          drovane.advance(3);
          drovane.clock.timeScale = 0;
        }),
      () => Number.parseInt(document.querySelector('.queue-time')!.textContent!, 10),
      (now: number, before: number) => now < before,
    ],
    [
      'a right click cancels the last soldier in the queue, not the one in training',
      () => page.click(infantry, { button: 'right' }),
      () => ['.prod-right .nameplate', '.queue-time'].map((part) => document.querySelector(part)!.textContent),
      ([queued, time]: string[], [, before]: string[]) => queued === 'QUEUE 5' && time === before,
    ],
    [
      'SELL takes a building off the map',
      () => select('BARRACKS').then(() => page.click('#unit-actions .btn-sell')),
      () => drovane.field.entities.some((e) => e.type === 'BARRACKS' && !e.dead),
      false,
    ],
    [
      'the panel describes what is selected',
      () => select('RADAR'),
      () => document.getElementById('sel-name')!.textContent,
      'RADAR',
    ],
    [
      'REPAIR repairs a damaged building, and then offers to stop',
      async () => {
        await page.evaluate(() => void (drovane.field.entities.find((e) => e.type === 'RADAR')!.hp /= 2));
        await page.click('#unit-actions .btn-repair:not(.disabled) >> text=/^REPAIR/');
      },
      () => [
        drovane.field.entities.find((e) => e.type === 'RADAR')!.repairing,
        /^STOP/.test(document.querySelector('.btn-repair')?.textContent ?? ''),
      ],
      [true, true],
    ],
    [
      'the top bar shows the oil',
      () => page.evaluate(() => void (drovane.sides.slotOil.player = 55_000)),
      () => document.getElementById('h-oil')!.textContent,
      '55000',
    ],
    [
      'a new power plant shows in the top bar',
      () => page.evaluate(() => void (drovane.makeBuilding('POWER_PLANT', 5, 5, 'player').constructing = false)),
      () => {
        const { className, textContent } = document.getElementById('h-power')!;
        return [Number(textContent!.split('/')[1]), className];
      },
      ([now, look]: [number, string], [before]: [number]) => now > before && look.endsWith('ok'),
    ],
    [
      'dragging with the middle mouse button moves the map',
      () => drag('middle', [700, 400], [800, 300]),
      camera,
      moved(-1, 1),
    ],
    [
      'the mouse in the lower left corner of the window moves the camera that way',
      () => pushToEdge(1, 799),
      camera,
      moved(-1, 1),
      leaveEdge,
    ],
    ['the upper right corner moves the camera, too', () => pushToEdge(1279, 1), camera, moved(1, -1)],
    [
      'the map stands still once the mouse has left the window',
      () => mouse.move(1290, -10),
      async () => {
        const { camX } = drovane.view;
        for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
        return drovane.view.camX === camX;
      },
      true,
      leaveEdge,
    ],
    [
      'the wheel zooms out and keeps the same place under the mouse',
      () => mouse.wheel(0, 240),
      () => [drovane.view.camZoom, Math.round(drovane.pointer.mouseWorld.x), Math.round(drovane.pointer.mouseWorld.y)],
      (now: number[], before: number[]) => now[0] < before[0] && now[1] === before[1] && now[2] === before[2],
    ],
    [
      'a button sets the speed',
      () => page.click('#spd-2'),
      () => [drovane.clock.timeScale, document.querySelector('.spd-btn.on')?.id],
      [2, 'spd-2'],
    ],
    [
      'the minimap can be dragged by its header',
      async () => {
        const { x, y } = (await page.locator('#minimap-header').boundingBox())!;
        await drag('left', [x + 9, y + 9], [x + 209, y - 91]);
      },
      minimapPlace,
      ([x, y]: number[], [oldX, oldY]: number[]) => x === oldX + 200 && y === oldY - 100,
    ],
    [
      'the minimap stays in sight when the window gets smaller',
      () => page.setViewportSize({ width: 1280, height: 400 }),
      () => innerHeight === 400 && document.getElementById('minimap-area')!.getBoundingClientRect().bottom <= 400,
      true,
      () => page.setViewportSize({ width: 1280, height: 800 }),
    ],
    [
      'a double click on its header puts the minimap back',
      () => page.dblclick('#minimap-header', { position: { x: 9, y: 9 } }),
      minimapPlace,
      ([x, y]: number[], [, oldY]: number[]) => x === 0 && y > oldY,
    ],
    [
      'the mouse wheel switches the tabs of the build menu',
      () => page.hover('#build-tabs').then(() => mouse.wheel(0, 100)),
      () => document.querySelector('.build-tab.on')!.textContent,
      (now: string, before: string) => now !== before,
    ],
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
  for (const [deed, act, state, becomes, letGo] of day) {
    const before = await page.evaluate(state);
    await act();
    const isDone = async () => {
      const now = await page.evaluate(state);
      return typeof becomes === 'function' ? becomes(now, before) : isDeepStrictEqual(now, becomes);
    };
    let frames = 0;
    while (!(await isDone()) && frames++ < PATIENCE_FRAMES) await frame();
    if (frames > PATIENCE_FRAMES) inVain.push(deed);
    await letGo?.();
  }
  assert.deepEqual(inVain, []);

  const time = () => drovane.clock.gameTime;
  const stoodAt = await page.evaluate(time);
  for (let i = 0; i < 8; i++) await frame();
  assert.equal(await page.evaluate(time), stoodAt, 'a paused match stands still');
});
