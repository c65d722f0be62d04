import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { shareMatch } from '../play/shared-page';

/* What the player does with the keyboard. */

const game = shareMatch();

after(() => {
  assert.deepEqual(game.errors, []);
});

/** What is armed, how much is selected, and which keys that move the camera are held. */
function state(): Promise<{ armed: string | null; selected: number; pans: string[] }> {
  return game.page.evaluate(() => {
    const { hand, selection, pointer } = drovane;
    const pans = Object.entries(pointer.panKeys).flatMap(([slot, isHeld]) => (isHeld ? [slot] : []));
    const armed = hand.armed && ('type' in hand.armed ? hand.armed.type : hand.armed.kind);
    return { armed, selected: selection.selectedIds.size, pans };
  });
}

test('a key gives an order or places a building, and each press of Escape takes back one thing', async () => {
  const { keyboard } = game.page;
  await keyboard.press('Control+a');
  const { selected } = await state();
  await keyboard.press('p');
  await game.page.click('#minimap-ping-btn');
  await keyboard.press('Escape');
  assert.deepEqual(await state(), { armed: 'patrol', selected, pans: [] }, 'only the ping is taken back');
  await keyboard.press('Escape');
  assert.deepEqual(await state(), { armed: null, selected, pans: [] });
  await keyboard.press('Escape');
  assert.deepEqual(await state(), { armed: null, selected: 0, pans: [] });
  await keyboard.press('t');
  await keyboard.down('w');
  assert.deepEqual(await state(), { armed: 'BARRACKS', selected: 0, pans: ['w'] });
  await keyboard.up('w');
  await keyboard.press('Escape');
  assert.deepEqual(await state(), { armed: null, selected: 0, pans: [] });
});

test('in a match, keys don’t operate a focused slider or button, but do type into a text field', async () => {
  const { page } = game;
  const values = await page.evaluate(() => {
    document
      .getElementById('hud')!
      .insertAdjacentHTML(
        'beforeend',
        '<input id="t-range" type="range" value="50"><button id="t-button">x</button><input id="t-text">',
      );
    document.getElementById('t-button')!.onclick = () => document.getElementById('t-button')!.append('!');
    return true;
  });
  assert.ok(values);
  for (const [id, key] of [
    ['t-range', 'ArrowRight'],
    ['t-button', 'Space'],
    ['t-text', 't'],
  ]) {
    await page.focus(`#${id}`);
    await page.keyboard.press(key);
  }
  const after = await page.evaluate(() => {
    const [range, button, text] = ['t-range', 't-button', 't-text'].map((id) => document.getElementById(id)!);
    const seen = [(range as HTMLInputElement).value, button.textContent, (text as HTMLInputElement).value];
    for (const element of [range, button, text]) element.remove();
    return seen;
  });
  assert.deepEqual([after, (await state()).armed], [['50', 'x', 't'], null]);
});

test('a player can send oil with the keyboard alone, and typing the amount gives no orders', async () => {
  const { page } = game;
  await page.evaluate(() => {
    // So that no oil is earned while the player types.
    drovane.clock.timeScale = 0;
    drovane.sides.slotOil.player2 = 0;
  });
  await page.click('#hud-oil-item');
  const purses = () => page.evaluate(() => [drovane.sides.slotOil.player, drovane.clock.gamePaused]);
  const [before] = (await purses()) as [number, boolean];
  await page.keyboard.press('Control+a');
  for (const [amount, complaint] of [
    ['0.5', 'Enter a valid amount.'],
    ['999999', 'Not enough oil!'],
  ]) {
    await page.keyboard.type(amount);
    await page.keyboard.press('Enter');
    assert.equal(await page.textContent('#oil-transfer-error'), complaint);
    await page.keyboard.press('Control+a');
  }
  assert.match((await page.textContent('#oil-transfer-target'))!, /AI 2 \[enemy\]$/);
  await page.keyboard.type('50');
  await page.keyboard.press('Enter');
  await page.waitForSelector('text=Sent 50 oil to AI 2!');
  const [after] = (await purses()) as [number, boolean];
  assert.equal(after, before - 50);
  assert.deepEqual(await state(), { armed: null, selected: 0, pans: [] });

  await page.click('#hud-oil-item');
  await page.keyboard.press('Escape');
  assert.deepEqual([await page.isVisible('#oil-transfer-overlay'), (await purses())[1]], [false, false]);
});

test('the hotkeys panel lets no key reach the game, refuses reserved keys and changes hotkeys at once', async () => {
  const { page } = game;
  const row = (id: string) => page.locator(`.kb-row[data-id="${id}"]`);
  await page.evaluate(() => drovane.openKeybindPanel());
  assert.match((await row('hold').textContent()) ?? '', /also Build Oil Platform/);

  await row('build.BARRACKS').locator('.kb-key').click();
  await page.keyboard.press('Shift+Digit5');
  assert.match((await row('build.BARRACKS').textContent()) ?? '', /Shift\+5 is reserved: 1-9 are the control groups/);
  await page.keyboard.down('Control');
  await page.keyboard.press('k');
  await page.keyboard.up('Control');
  assert.match((await row('build.BARRACKS').textContent()) ?? '', /Ctrl\+K/);
  await page.keyboard.press('w');
  assert.deepEqual((await state()).pans, []);

  await page.keyboard.press('Escape');
  assert.ok(await page.isHidden('#keybind-overlay'));
  await page.keyboard.press('t');
  assert.equal((await state()).armed, null);
  await page.keyboard.press('Control+k');
  assert.equal((await state()).armed, 'BARRACKS');
  const kept = () => page.evaluate(() => localStorage.getItem('drovane-keybinds'));
  assert.equal(await kept(), '{"build.BARRACKS":"ctrl+k"}');
  await page.evaluate(() => drovane.openKeybindPanel());
  await page.click('text=RESET DEFAULTS');
  await page.click('#keybind-overlay >> text=CLOSE');
  await page.keyboard.press('t');
  assert.deepEqual([await kept(), (await state()).armed], ['{}', 'BARRACKS']);
  await page.keyboard.press('Escape');
});

test('Escape takes the focus off the button that was clicked last, as every key does', async () => {
  const { page } = game;
  await page.click('#spd-1');
  await page.evaluate(() => {
    drovane.hand.armed = { kind: 'patrol' };
  });
  await page.keyboard.press('Escape');
  assert.ok(await page.evaluate(() => document.activeElement === document.body));
});
