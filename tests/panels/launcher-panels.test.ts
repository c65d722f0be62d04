import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import type { Building } from '../../src/match/world/entity';
import { shareMatch } from '../play/shared-page';

type LauncherType = 'MISSILE_LAUNCHER' | 'SHADOW_LAUNCHER' | 'TACTICAL_LAUNCHER';

const game = shareMatch();
before(async () => {
  await game.page.evaluate(() => {
    const base = drovane.field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player') as Building;
    for (let i = 0; i < 4; i++) drovane.makeBuilding('POWER_PLANT', base.tx + 4 * i, base.ty + 6, 'player');
    drovane.advance(1);
  });
});

/** Makes and selects a launcher for each state. Returns the labels of the buttons, disabled ones in brackets. */
async function select(type: LauncherType, ...states: Partial<Building>[]): Promise<string[]> {
  await game.page.evaluate(
    async ({ type, states }) => {
      const { field, selection, clock } = drovane;
      const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player') as Building;
      const made = states.map((state, i) =>
        Object.assign(drovane.makeBuilding(type, base.tx + 3 * i, base.ty + 10, 'player'), state),
      );
      drovane.advance(1 / 60);
      selection.selectedIds = new Set(made.map((e) => e.id));
      clock.uiDirty = true;
      await drovane.until(() => !clock.uiDirty);
    },
    { type, states },
  );
  return labels();
}

const labels = () =>
  game.page.locator('#unit-actions .action-btn').evaluateAll((buttons) =>
    buttons.map((button) => {
      const label = button.querySelector('.btn-label')!.textContent;
      return button.classList.contains('disabled') ? `[${label}]` : label;
    }),
  );

test('the buttons show the number of launchers, and how long it takes until the first is ready', async () => {
  const cases: [type: LauncherType, states: Partial<Building>[], says: string[]][] = [
    ['MISSILE_LAUNCHER', [{ attackTimer: 12.5 }, { attackTimer: 30 }], ['FIRE MISSILE (2) (13s)']],
    ['MISSILE_LAUNCHER', [{ attackTimer: 12.5 }, {}], ['FIRE MISSILE (2)']],
    ['SHADOW_LAUNCHER', [{ ammoReloadTimer: 4.5 }], ['LAUNCH DRONE (16s)']],
    ['TACTICAL_LAUNCHER', [{}], ['BUY MISSILE 0/10', '[FIRE MISSILE]', '[STOP]']],
    [
      'TACTICAL_LAUNCHER',
      [
        { ammo: 10, upgradeLevel: 2 },
        { ammo: 4, ammoQueue: 2 },
        { ammo: 3, upgrading: true },
      ],
      ['BUY MISSILE 17/30 (+2)', 'FIRE MISSILE (2)', '[STOP]', 'AUTO TARGET: ON (1)'],
    ],
  ];
  for (const [type, states, says] of cases) {
    assert.deepEqual((await select(type, ...states)).slice(0, says.length), says);
  }
});

/** Whether an element for `selector` shows the text within 30 frames, however slow the machine is. */
const isSoonSeen = (selector: string, text: string) =>
  game.page.evaluate(
    async ([selector, text]) => {
      for (let frame = 0; frame < 30; frame++) {
        const shown = [...document.querySelectorAll(selector)].map((element) => element.textContent);
        if (shown.some((one) => one.replace(/\s+/g, ' ').includes(text))) return true;
        await new Promise(requestAnimationFrame);
      }
      return false;
    },
    [selector, text],
  );

test('the panel shows at once what a click on it has changed', async () => {
  await select('TACTICAL_LAUNCHER', { ammo: 2 });
  const { page } = game;
  await page.locator('#unit-actions .action-btn', { hasText: 'BUY MISSILE' }).click();
  assert.ok(await isSoonSeen('#unit-actions', 'BUY MISSILE 2/10 (+1)'));
  await page.locator('#unit-actions .action-btn', { hasText: 'FIRE MISSILE' }).click();
  assert.ok(await isSoonSeen('#unit-actions .btn-active', 'FIRE MISSILE'));
  assert.deepEqual(game.errors, []);
});
