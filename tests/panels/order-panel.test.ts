import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeUnit } from '../../src/match/world/entity';
import { selection } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { selectOne } from '../../src/page/input/selection';
import { shareMatch } from '../play/shared-page';
import { emptyWorld } from '../world/fixture';

const game = shareMatch();

type Wanted = readonly (readonly [type: UnitType | BuildingType, side?: 'player' | 'player2'])[];

/** Makes these units and buildings near the player's base and selects them. Returns the labels of the buttons. */
async function select(...wanted: Wanted): Promise<string[]> {
  await game.page.evaluate(async (list) => {
    const { makeUnit, makeBuilding, field, selection, clock } = drovane;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const made = list.map(([type, side = 'player'], i) => {
      const isBuilding = ['POWER_PLANT', 'WALL', 'BARRACKS'].includes(type);
      // The units do no damage, so that none is dead before the test uses their buttons.
      if (!isBuilding)
        return Object.assign(makeUnit(type as 'TANK', base.x + 200 + 40 * i, base.y + 160, side), { attack: 0 });
      return makeBuilding(type as 'WALL', Math.floor(base.x / 32) + 8 + 4 * i, Math.floor(base.y / 32) + 10, side);
    });
    selection.selectedIds = new Set(made.map((e) => e.id));
    clock.uiDirty = true;
    await drovane.until(() => !clock.uiDirty);
  }, wanted);
  return labels();
}

const labels = () => game.page.locator('#unit-actions .btn-label').allInnerTexts();
const button = (label: string) => game.page.locator('#unit-actions .action-btn', { hasText: label });

test('the panel offers the orders that the selection can take', async () => {
  const ORDERS = ['STOP', 'HOLD', 'PATROL', 'ATTACK MOVE'];
  const cases: [Wanted, string[]][] = [
    [[['TANK', 'player2']], []],
    [
      [['TANK', 'player2'], ['INFANTRY']],
      [...ORDERS, 'KILL'],
    ],
    [
      [['HIMARS'], ['HIMARS']],
      [...ORDERS, 'DEPLOY', 'ATTACK GROUND (2)'],
    ],
    [[['ROBOT_DOG']], [...ORDERS, 'DETONATE', 'KILL']],
    [[['POWER_PLANT'], ['POWER_PLANT'], ['TANK']], ['UPGRADE (2/2)']],
  ];
  for (const [wanted, expected] of cases) assert.deepEqual(await select(...wanted), expected);
});

test('a button stays while it is pressed, and is lit while its order waits for a target', async () => {
  const { page } = game;
  await select(['TANK']);
  const patrol = button('PATROL');
  await patrol.hover();
  await page.mouse.down();
  await page.evaluate(() => {
    drovane.selection.selectedIds.clear();
    drovane.clock.uiDirty = true;
  });
  await page.evaluate(async () => {
    for (let frame = 0; frame < 15; frame++) await new Promise(requestAnimationFrame);
  });
  assert.equal((await labels()).length, 4, 'a held button must not be taken away');
  await page.mouse.up();
  await page.waitForFunction(() => document.querySelectorAll('#unit-actions > *').length === 0);

  // Releasing the mouse armed the patrol, and another click on the button would cancel it.
  await page.evaluate(() => {
    drovane.hand.armed = null;
  });
  await select(['TANK']);
  const armed = () => page.evaluate(() => drovane.hand.armed?.kind);
  await patrol.click();
  await page.waitForSelector('#unit-actions .btn-active');
  await button('ATTACK MOVE').click();
  assert.equal(await armed(), 'attackMove');
  await button('ATTACK MOVE').dblclick();
  assert.equal(await armed(), 'attackMove', 'a double click turns the order off and on again');
  await button('ATTACK MOVE').click();
  assert.equal(await armed(), undefined);
});

test('when rocket launchers and bombers are selected, only the button of those being aimed is lit', async () => {
  await select(['HIMARS'], ['B2']);
  const litAfter = (label: string) =>
    button(label).evaluate(async (pressed: HTMLElement) => {
      pressed.click();
      await drovane.until(() => !drovane.clock.uiDirty);
      return [...document.querySelectorAll('#unit-actions .btn-active .btn-label')].map((lit) => lit.textContent);
    });
  assert.deepEqual(await litAfter('ATTACK GROUND'), ['ATTACK GROUND']);
  assert.deepEqual(await litAfter('MOAB STRIKE'), ['MOAB STRIKE']);
  assert.deepEqual(await litAfter('MOAB STRIKE'), []);
});

test('a tooltip stays visible while the panel replaces its buttons', async () => {
  const { page } = game;
  await select(['POWER_PLANT']);
  await button('UPGRADE').hover();
  const tooltip = page.locator('#tooltip');
  await tooltip.waitFor({ state: 'visible' });
  const isSameButton = await page.evaluate(async () => {
    const before = document.querySelector('#unit-actions button');
    const [id] = drovane.selection.selectedIds;
    drovane.give(drovane.field.entityMap.get(id)!, { weaponsHold: true });
    drovane.clock.uiDirty = true;
    await drovane.until(() => !drovane.clock.uiDirty);
    return before === document.querySelector('#unit-actions button');
  });
  assert.equal(isSameButton, false);
  assert.ok(await tooltip.isVisible());
});

test('the list of production queues keeps its scroll position when units are added', async () => {
  const { page } = game;
  const queues = page.locator('.prod-queues');
  const train = () =>
    page.evaluate(async () => {
      const { selection, field, clock } = drovane;
      for (const id of selection.selectedIds) field.entityMap.get(id)!.trainQueue.push('INFANTRY', 'INFANTRY');
      clock.uiDirty = true;
      await drovane.until(() => !clock.uiDirty);
    });
  const barracks = Array.from({ length: 8 }, () => ['BARRACKS'] as const);
  await select(...barracks);
  await train();
  await queues.evaluate((list) => list.scrollTo(0, 20));
  await train();
  assert.equal(await queues.evaluate((list) => list.scrollTop), 20);
  await select(...barracks);
  await train();
  assert.equal(await queues.evaluate((list) => list.scrollTop), 0, 'the list of another selection begins at the top');
});

test('the upgrade button of several buildings shows what a click buys now, even in a frozen sandbox', async () => {
  const { page } = game;
  await select(['POWER_PLANT'], ['POWER_PLANT']);
  for (const [timeScale, oil, words] of [
    [1, 250, 'UPGRADE [U] $200'],
    [0, 1000, 'UPGRADE (2/2) [U] $400'],
    [1, 250, 'UPGRADE [U] $200'],
  ] as const) {
    await page.evaluate(
      ([speed, amount]) => {
        drovane.clock.timeScale = speed;
        drovane.sides.slotOil.player = amount;
      },
      [timeScale, oil] as const,
    );
    await page.waitForFunction(
      (text) =>
        [...document.querySelectorAll('#unit-actions button span')].map((e) => e.textContent).join(' ') === text,
      words,
    );
  }
});

test('a button that has nothing to do keeps its place, so that no other button moves under the mouse', async () => {
  const { page } = game;
  const placesOf = async (type: BuildingType, state: Partial<Building>) => {
    await select([type]);
    await page.evaluate(async (fields) => {
      const [id] = drovane.selection.selectedIds;
      Object.assign(drovane.field.entityMap.get(id)!, fields);
      drovane.clock.uiDirty = true;
      await drovane.until(() => !drovane.clock.uiDirty);
    }, state);
    return page.locator('#unit-actions .action-btn').evaluateAll((buttons) =>
      buttons.map((one) => {
        const { x, y, width } = one.getBoundingClientRect();
        return [x, y, width].map(Math.round).join();
      }),
    );
  };
  for (const type of ['POWER_PLANT', 'BARRACKS'] as const) {
    const underRepair = await placesOf(type, { hp: 50, repairing: true });
    assert.deepEqual(await placesOf(type, {}), underRepair, type);
  }
});

test('in a small window no label sticks out of its button, however many orders there are', async () => {
  const { page } = game;
  await page.setViewportSize({ width: 900, height: 600 });
  await select(['AIRCRAFT_CARRIER'], ['SUBMARINE'], ['THUNDERHAWK']);
  const outside = await page
    .locator('#unit-actions > .action-btn > span')
    .evaluateAll((parts) =>
      parts
        .filter((part) => part.getBoundingClientRect().bottom > part.parentElement!.getBoundingClientRect().bottom + 1)
        .map((part) => part.textContent),
    );
  assert.deepEqual(outside, []);
  await page.setViewportSize({ width: 1280, height: 800 });
});

test('every button can be clicked when the Tech Center is selected with a launcher or a factory', async () => {
  const covered = await game.page.evaluate(async () => {
    const types = ['TECH_CENTER', 'MISSILE_LAUNCHER', 'BARRACKS'] as const;
    const [center, launcher, barracks] = types.map((type, i) => drovane.makeBuilding(type, 40 + 4 * i, 40, 'player'));
    for (const building of [center, launcher, barracks]) building.constructing = false;
    const { selectedIds } = drovane.selection;
    const panel = document.getElementById('unit-actions')!;
    const isCovered = (button: HTMLElement) => {
      button.scrollIntoView({ block: 'nearest' });
      const { x, y, width, height } = button.getBoundingClientRect();
      return !button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    };
    const found: string[] = [];
    for (const group of [
      [center, launcher],
      [center, barracks],
      [center, launcher, barracks],
    ]) {
      selectedIds.clear();
      await drovane.until(() => !panel.querySelector('.rsch-console'));
      for (const { id } of group) selectedIds.add(id);
      await drovane.until(() => panel.querySelector('.rsch-console'));
      const buttons = [...panel.querySelectorAll('button')].filter(
        (button) => button.checkVisibility() && isCovered(button),
      );
      found.push(...buttons.map((button) => `${group.length} selected: ${button.textContent}`));
    }
    selectedIds.clear();
    for (const building of [center, launcher, barracks]) building.dead = true;
    return found;
  });
  assert.deepEqual(covered, []);
});

test('the panel is empty once all selected units are dead', async () => {
  const { page } = game;
  await select(['INFANTRY'], ['MEDIC']);
  await button('KILL').click();
  await page.waitForFunction(() => document.querySelectorAll('#unit-actions > *').length === 0);
  assert.equal(await page.evaluate(() => drovane.selection.selectedIds.size), 0);
});

test('the deploy key deploys the units whose button shows it, and packs them up again', async () => {
  const { page } = game;
  await select(['SCUD'], ['MOBILE_RADAR']);
  assert.deepEqual(await button('DEPLOY').locator('.btn-key').allInnerTexts(), ['[F]']);
  const press = async () => {
    await page.keyboard.press('f');
    return page.evaluate(() => {
      const units = [...drovane.selection.selectedIds].map((id) => drovane.field.entityMap.get(id)!);
      const phases = units.map(({ deployPhase }) => deployPhase);
      drovane.advance(3);
      return phases;
    });
  };
  assert.deepEqual(await press(), ['deploying', null]);
  assert.deepEqual(await press(), ['retracting', null]);
  await select(['MOBILE_RADAR']);
  assert.deepEqual(await press(), ['deploying']);
});

// The last test that uses the page, since the submarines' warheads kill everything near them.
test('three submarines fire or hold fire together', async () => {
  const { page } = game;
  await select(['ZEUS_SUB'], ['ZEUS_SUB'], ['ZEUS_SUB']);
  const holding = () =>
    page.evaluate(() =>
      [...drovane.selection.selectedIds].map((id) => drovane.field.entityMap.get(id)!.submarine!.weaponsHold),
    );
  await page.evaluate(() => {
    const [first] = drovane.selection.selectedIds;
    drovane.field.entityMap.get(first)!.submarine!.weaponsHold = true;
  });
  await button('WEAPONS FREE').click();
  assert.deepEqual(await holding(), [true, true, true]);
  await button('HOLD FIRE').click();
  assert.deepEqual(await holding(), [false, false, false]);
  assert.deepEqual(game.errors, []);
});

test('a unit can be selected alone, added to the selection or removed from it, but not selected once it is dead', () => {
  emptyWorld();
  const [first, second] = [makeUnit('TANK', 500, 500, 'player'), makeUnit('TANK', 600, 500, 'player')];
  const after = (...choice: Parameters<typeof selectOne>) => [selectOne(...choice), ...selection.selectedIds];
  assert.deepEqual(after(first.id), [true, first.id]);
  assert.deepEqual(after(second.id, false, true), [true, first.id, second.id]);
  assert.deepEqual(after(first.id, false, true), [true, second.id]);
  first.dead = true;
  assert.deepEqual(after(first.id), [false, second.id]);
});
