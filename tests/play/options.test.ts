import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame();
});
after(() => game.close());

const textOf = (id: string) => game.page.locator(`#${id}`).innerText();
const SWITCHES = ['fps', 'edge', 'hpbars', 'buildtabs', 'shake', 'hud', 'hidpi'].map((name) => `opt-${name}-btn`);
const positionOf = (id: string) => game.page.locator(`#${id}`).inputValue();

async function restart(settings?: string): Promise<void> {
  const { page } = game;
  if (settings !== undefined) await page.evaluate((text) => localStorage.setItem('drovane-settings', text), settings);
  await page.reload();
  await page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
}

test('options that were set in the main menu are kept after a restart', async () => {
  const { page } = game;
  const kept = () => page.evaluate(() => JSON.stringify(localStorage));
  // Each change must be stored at once, since the player may close the game before the next change.
  const isKept = async (what: string, change: () => Promise<unknown>) => {
    const before = await kept();
    await change();
    assert.notEqual(await kept(), before, `${what} must be kept`);
  };
  await page.click('#lobby-options-btn');
  for (const id of SWITCHES) await isKept(id, () => page.click(`#${id}`));
  await isKept('the volume', () => page.locator('#opt-volume').fill('70'));
  await isKept('the music’s volume', () => page.locator('#opt-music').fill('0'));
  await isKept('the size of the interface', () => page.selectOption('#opt-ui-scale', 'large'));
  await page.fill('#opt-online-relay', 'relay.example.org:8443/');
  await isKept('the relay', () => page.press('#opt-online-relay', 'Tab'));

  const looks = () => page.evaluate(() => [...document.body.classList].sort());
  assert.deepEqual(await looks(), ['hud-classic', 'ui-large']);

  // The first Escape closes the hotkeys, the second the options; neither pauses.
  await page.click('#opt-keys-btn');
  const hold = page.locator('.kb-row[data-id=hold]');
  await isKept('an action without a key', () => hold.getByTitle('Unbind').click());
  assert.match(await hold.innerText(), /unbound/);
  await isKept('the usual keys', () => page.click('text=RESET DEFAULTS'));
  assert.doesNotMatch(await hold.innerText(), /unbound/);
  await page.keyboard.press('Escape');
  assert.ok(await page.isVisible('#pause-options'));
  await page.keyboard.press('Escape');
  assert.ok(!(await page.isVisible('#pause-overlay')));
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'lobby-options-btn');

  await restart();
  assert.deepEqual(await looks(), ['hud-classic', 'ui-large']);
  await page.click('#lobby-options-btn');
  assert.deepEqual(await Promise.all(SWITCHES.map(textOf)), ['ON', 'ON', 'ALWAYS', 'LIST', 'OFF', 'CLASSIC', 'ON']);
  assert.deepEqual(
    await Promise.all(['opt-volume', 'opt-music', 'mus-vol', 'opt-ui-scale', 'opt-online-relay'].map(positionOf)),
    ['70', '0', '0', 'large', 'wss://relay.example.org:8443'],
  );
});

test('a damaged setting is reset alone, but unreadable settings are all reset', async () => {
  const { page } = game;
  await restart('{"masterVolume":1.7,"musicVolume":"0.9","showFps":1,"edgeScrollEnabled":true,"buildMenuTabs":null}');
  await page.click('#lobby-options-btn');
  const shown = () =>
    Promise.all([positionOf('opt-volume'), positionOf('opt-music'), ...['fps', 'edge', 'buildtabs'].map(switchOf)]);
  const switchOf = (name: string) => textOf(`opt-${name}-btn`);
  assert.deepEqual(await shown(), ['100', '15', 'OFF', 'ON', 'TABS']);
  for (const record of ['[1,2]', '7', '{"showFps":tr']) {
    await restart(record);
    await page.click('#lobby-options-btn');
    assert.deepEqual(await shown(), ['38', '15', 'OFF', 'OFF', 'TABS'], record);
  }
  assert.deepEqual(game.errors, []);
});

test('Escape pauses and resumes, and every pause begins with the same buttons', async () => {
  const { page } = game;
  await restart('');
  await page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });
  const isPaused = () => page.evaluate(() => drovane.clock.gamePaused);
  const buttons = () => page.locator('#pause-box > .btn:visible').allInnerTexts();
  const first = ['RESUME', 'OPTIONS', 'RESTART', 'ABOUT', 'MAIN MENU'];

  await page.keyboard.press('Escape');
  assert.deepEqual([await isPaused(), await buttons()], [true, first]);
  await page.click('#pause-about-btn');
  assert.deepEqual(await buttons(), ['RESUME']);
  await page.keyboard.press('Escape');
  assert.deepEqual([await isPaused(), await page.isVisible('#pause-overlay')], [false, false]);
  await page.keyboard.press('Escape');
  assert.deepEqual(await buttons(), first);
  await page.click('#pause-resume-btn');
  assert.equal(await isPaused(), false);

  // An Escape that is pressed while the next match loads doesn't pause it.
  await page.keyboard.press('Escape');
  await page.click('#pause-restart-btn');
  await page.click('#game-confirm-yes');
  await page.waitForFunction(() => {
    if (document.getElementById('loading-text')!.textContent === 'Initializing...') return false;
    return window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  });
  await page.waitForFunction(() => drovane.clock.gameRunning);
  assert.equal(await isPaused(), false);
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });

  // A guest without a connection gets the menu but no pause, and the message that he can't send stays in the field.
  await page.evaluate(() => Object.assign(drovane.match, { isMultiplayer: true, isHost: false }));
  await page.keyboard.press('Escape');
  assert.equal(await textOf('pause-by'), 'No connection to the host');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Enter');
  await page.keyboard.type('wait for me\n\n');
  assert.equal(await page.inputValue('#mp-chat-input'), 'wait for me');
  await page.keyboard.press('Escape');

  // A player who is out can open the menu while the others play on.
  await page.evaluate(() => {
    drovane.clock.localEliminated = true;
  });
  await page.keyboard.press('Escape');
  assert.equal(await textOf('pause-by'), 'The match continues — you are out');
  assert.deepEqual([await isPaused(), await buttons()], [false, first.filter((name) => name !== 'RESTART')]);
  await page.keyboard.press('Escape');
  assert.equal(await page.isVisible('#pause-overlay'), false);
  assert.deepEqual(game.errors, []);
});
