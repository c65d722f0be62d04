import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { Browser, Page } from 'playwright-core';
import { joinRoom, openRoom } from '../../tools/online/meeting';
import { openRelayServer, type RelayServer } from '../../tools/relay';
import { openBrowser } from '../../tools/setup/page';
import { type OpenGame, openGame } from './page';

let relay: RelayServer;
let browser: Browser;
let games: OpenGame[];
before(async () => {
  relay = await openRelayServer(0, { trustProxy: false });
  browser = await openBrowser();
  games = await Promise.all(['Anna', 'Bernhard'].map(openMultiplayer));
});
after(async () => {
  await browser.close();
  await relay.close();
});

async function openMultiplayer(name: string): Promise<OpenGame> {
  const game = await openGame({ width: 1280, height: 720, browser });
  await game.page.evaluate((port) => {
    drovane.net.onlineWsUrl = `ws://127.0.0.1:${port}`;
  }, relay.port);
  await game.page.fill('#lobby-name', name);
  return game;
}

/** What the lobby says of the match's rules. */
const rulesOn = (page: Page) => page.locator('#lobby-settings .btn-ocean').allTextContents();

/** Clicks each rule once, or until its text is in `wanted`, and waits until the guest reads the same as the host. */
async function changeRules(host: Page, guest: Page, wanted?: string[]): Promise<string[]> {
  await host.evaluate((texts) => {
    // The last rule also changes the seats, which sends all rules. Clicked first, it can't hide that one isn't sent.
    const rules = [...document.querySelectorAll<HTMLElement>('#lobby-settings .btn-ocean')].reverse();
    for (const rule of rules) {
      for (let clicks = 0; clicks < (texts ? 9 : 1) && !texts?.includes(rule.textContent); clicks++) rule.click();
    }
  }, wanted);
  const rules = await rulesOn(host);
  const areShown = (texts: string[]) =>
    [...document.querySelectorAll('#lobby-settings .btn-ocean')].every((rule, i) => rule.textContent === texts[i]);
  await guest.waitForFunction(areShown, rules);
  return rules;
}

/** The guest finds the host's relay on the local network and pastes the invitation that the host has copied. */
async function acceptInvitation(host: Page, guest: Page): Promise<void> {
  await host.click('#lobby-invite-btn');
  await host.waitForSelector('text=COPIED');
  const answer = { type: 'DROVANE_SERVER', name: 'In the den', wsPort: relay.port };
  const headers = { 'access-control-allow-origin': '*' };
  await guest.route('**/api/discover', (request) => request.fulfill({ json: answer, headers }));
  await guest.click('#menu-mp-btn');
  await guest.click('text=JOIN LAN');
  await guest.click('text=In the den');
  await guest.waitForSelector('#lobby-join-status:has-text("Connected")');
  await guest.keyboard.press('Control+v');
  await guest.click('text=JOIN GAME');
}

/** Orders a wall below the Command Center, and waits until the host has built it. */
async function buildWall(guest: Page, host: Page, column: number): Promise<void> {
  const tile = await guest.evaluate((right) => {
    const base = drovane.field.entities.find(({ type, side }) => type === 'COMMAND_CENTER' && side === 'player')!;
    const at = { tx: Math.floor(base.x / 32) + right, ty: Math.floor(base.y / 32) + 6 };
    drovane.command({ action: 'BUILD', btype: 'WALL', ...at });
    return at;
  }, column);
  await host.waitForFunction(
    ({ tx, ty }) => drovane.field.entities.some((one) => one.type === 'WALL' && one.tx === tx && one.ty === ty),
    tile,
  );
}

const groundOf = (page: Page) => page.evaluate(() => drovane.ground.tileMap!.join(''));

test('two friends meet by a room’s code, agree on a match, and start it even after a KICK', async () => {
  const [host, guest] = games.map((game) => game.page) as [Page, Page];
  const code = await openRoom(host);
  await joinRoom(guest, code);

  const seat = host.locator('#mp-slot-config .slot-row', { hasText: 'Bernhard' });
  await seat.waitFor();
  const usual = await rulesOn(host);
  const changed = await changeRules(host, guest);
  assert.ok(changed.every((rule, i) => rule !== usual[i]));
  assert.deepEqual(await changeRules(host, guest, usual), usual);

  await host.selectOption('#map-mode-select-host', 'islands');
  await host.click('#btn-shared-control-host');
  await guest.waitForSelector('#mp-slot-config >> text=co-pilot of Anna');
  assert.equal(await groundOf(guest), await groundOf(host));
  assert.ok(await guest.isDisabled('#btn-start-oil-host'), 'only the host changes the rules');

  // Together, the messages are taller than the chat, so it has to scroll.
  for (const [writer, reader, name] of [
    [guest, host, 'Bernhard'],
    [host, guest, 'Anna'],
  ] as const) {
    await writer.fill('#lobby-chat-input', 'Ready when <b>you</b> are! '.repeat(7));
    await writer.keyboard.press('Enter');
    await reader.waitForSelector(`text=${name}: Ready when <b>you</b> are`);
  }
  for (const { page } of games) {
    const hidden = await page.evaluate(() => {
      const chat = document.getElementById('lobby-chat-messages')!;
      return chat.scrollHeight - chat.clientHeight - chat.scrollTop;
    });
    assert.ok(Math.abs(hidden) < 2, 'the newest chat message is in sight');
  }
  const teams = await seat.locator('.slot-team').elementHandle();
  await guest.click('#lobby-ready-btn');
  await host.waitForSelector('text=Everyone is ready.');
  await seat.getByText('READY', { exact: true }).waitFor();
  assert.ok(await teams.evaluate((list) => list.isConnected), 'a list that the host has opened stays open');

  await seat.getByText('KICK').click();
  await guest.waitForSelector('#lobby-status:has-text("The host removed you from the lobby.")');
  await host.waitForSelector('text=Waiting for players to join…');

  await joinRoom(guest, code);
  await guest.waitForSelector('#lobby-ready-btn:visible');
  const mapSize = (await host.locator('#btn-map-size-host').boundingBox())!;
  await host.click('#lobby-start-btn');
  await host.waitForFunction(() => drovane.match.matchState === 'ingame');
  // The lobby is still shown for a moment, but the guest wouldn't hear of another size any more.
  await host.mouse.click(mapSize.x + 9, mapSize.y + 9);
  for (const { page } of games) await page.waitForFunction(() => drovane.clock.gameRunning);
  assert.equal(await host.textContent('#h-mp-status'), 'CO-OP: Bernhard');
  assert.equal(await guest.evaluate(() => drovane.match.localSide), 'player', 'a co-pilot plays its partner’s side');
  assert.equal(await groundOf(guest), await groundOf(host));

  await guest.keyboard.press('Enter');
  await guest.keyboard.type('<i>they</i> come from the north\n');
  for (const { page } of games)
    await page.waitForSelector('.ai-chat-row:has-text("Bernhard"):has-text("<i>they</i> come from the north")');
  await guest.keyboard.down('Tab');
  await guest.waitForSelector('.sb-me:has-text("Anna")');
  await guest.keyboard.up('Tab');
  // The first mouse moves may still hit the loading screen, which is fading out.
  for (let i = 0; !(await host.evaluate(() => drovane.shared.coPres?.c)); i++)
    await guest.mouse.move(640 + (i % 2), 200);
  assert.deepEqual(
    games.flatMap((game) => game.errors),
    [],
  );
});

test('players who lose the connection play on, and so does a guest who reloads the window, even after a skirmish', async () => {
  const [host, guest] = games.map((game) => game.page) as [Page, Page];
  await guest.evaluate(() => drovane.net.mpWs!.close());
  await host.waitForSelector('text=Bernhard (co-pilot) disconnected');
  await guest.waitForSelector('text=Reconnected');

  // The page gets this event when the player clicks the browser's Back button. Forward would then restore the page.
  await host.evaluate(() => dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true })));
  await guest.waitForSelector('text=Host connection lost');
  await host.waitForSelector('text=Reconnected');

  await buildWall(guest, host, 0);
  await guest.reload();
  await guest.evaluate(async () => {
    const { advance, field, startSkirmish } = drovane;
    await startSkirmish();
    for (const one of field.entities) if (one.type === 'COMMAND_CENTER') one.dead = one.side === 'player';
    advance(3);
  });
  await guest.click('#mainmenu-btn');
  await guest.click('text=REJOIN MATCH');
  await guest.waitForFunction(() => drovane.following.mpSnapTime > 0);
  assert.equal(await guest.textContent('#h-mp-status'), 'CO-OP: Anna');
  await buildWall(guest, host, 1);
  assert.deepEqual(
    games.flatMap((game) => game.errors),
    [],
  );
});

test('everybody reads the same result, and a new match can follow, which goes on when a guest leaves', async () => {
  const [host, guest] = games.map((game) => game.page) as [Page, Page];
  await host.evaluate(() => {
    const { x, y } = drovane.field.entities.find((one) => one.type === 'COMMAND_CENTER' && one.side !== 'player')!;
    for (let i = 0; i < 12; i++)
      drovane.makeUnit('MEGA_TANK', x + 200 * Math.cos(i / 2), y + 200 * Math.sin(i / 2), 'player');
  });
  for (const { page } of games) await page.waitForSelector('#overlay-title:has-text("VICTORY")');
  assert.equal(await guest.innerText('#overlay-stats'), await host.innerText('#overlay-stats'));

  await host.click('text=PLAY AGAIN');
  await guest.click('#mainmenu-btn');
  await openRoom(host);
  await acceptInvitation(host, guest);
  await host.waitForSelector('text=0 of 1 ready');
  await host.click('#lobby-start-btn');
  for (const { page } of games) await page.waitForFunction(() => drovane.clock.gameRunning);
  assert.equal(await guest.textContent('#h-mp-status'), 'VS: Anna');
  assert.equal(await guest.evaluate(() => drovane.match.localSide), 'player2');

  await host.keyboard.press('Escape');
  await guest.waitForSelector('#pause-by:has-text("Paused by Anna")');
  await host.keyboard.press('Escape');
  await guest.waitForSelector('#pause-overlay', { state: 'hidden' });
  await guest.keyboard.press('Escape');
  await host.waitForSelector('#pause-by:has-text("Paused by Bernhard")');
  await guest.click('#pause-mainmenu-btn');
  await guest.click('text=YES');
  await guest.waitForSelector('#menu-mp-btn:visible');
  await host.waitForSelector('text=Bernhard left while holding the pause — resuming');
  assert.deepEqual(
    games.flatMap((game) => game.errors),
    [],
  );
});

/**
 * Begins a skirmish that is always the same, and returns its records and what its panels show, by name: at first, and
 * after a minute.
 */
async function beginSkirmish(): Promise<Record<string, string>> {
  const { advance, bldgMemory, draw, startSkirmish } = drovane;
  await startSkirmish({ seed: 4 });
  const { alerts, cheats, clock, field, fog, following, frame, ground, hand, hosting } = drovane;
  const { match, pings, selection, shared, shock, sides, view } = drovane;
  const records = { alerts, cheats, clock, field, fog, following, frame, ground, hand, hosting, match, pings };
  Object.assign(records, { selection, shared, shock, sides, view, remembered: { bldgMemory } });
  const plain = (_: string, value: unknown) => {
    if (value instanceof Map || value instanceof Set) return [...value];
    return typeof value === 'number' || ArrayBuffer.isView(value) ? String(value) : value;
  };
  const parts: Record<string, string> = {};
  for (const seconds of [0, 60]) {
    advance(seconds);
    // The top bar shows new oil at most every 100 ms, and a fast machine plays the minute in less.
    for (const end = performance.now() + 100; performance.now() < end; );
    draw();
    for (const [name, record] of Object.entries(records)) {
      for (const [key, value] of Object.entries(record))
        parts[`${name}.${key} after ${seconds} s`] = JSON.stringify(value, plain);
    }
    for (const element of document.querySelectorAll<HTMLElement>('[id]')) {
      if (!element.checkVisibility()) continue;
      // biome-ignore lint/performance/useDomNodeTextContent: Hidden texts may be old.
      const { classList, id, innerText, style } = element;
      parts[`#${id} after ${seconds} s`] = [[...classList].sort(), style.cssText, innerText].join('\n');
    }
  }
  return parts;
}

/**
 * Differs between any two windows: the real time, a random number, the seat that was last clicked in the menu, and what
 * computer opponents say.
 */
const OWN_TO_WINDOW = /^(clock\.animTick|following\.mpCmdIdCounter|match\.selectedSlotIdx|#ai-chat after 60 s$)/;

test('after online matches, a sandbox and a defeat, a skirmish is the same as in a new window', async () => {
  const [{ page }] = games;
  const leave = async () => {
    await page.keyboard.press('Escape');
    await page.click('#pause-mainmenu-btn');
    await page.click('#game-confirm-yes');
    await page.click('#mainmenu-btn');
  };
  await leave();
  await page.getByRole('button', { name: 'SANDBOX' }).click();
  await page.click('text=START SANDBOX');
  await page.waitForFunction(() => drovane.clock.gameRunning);
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });
  await leave();

  await page.evaluate(async () => {
    const { advance, field, makeBuilding, makeUnit, startSkirmish } = drovane;
    await startSkirmish({ seed: 9 });
    const { x, y } = field.entities.find(({ type, side }) => type === 'COMMAND_CENTER' && side === 'player')!;
    for (let i = 0; i < 8; i++) {
      makeUnit('TANK', x + 60 * i - 300, y + 150, i % 2 ? 'player' : 'player2');
      makeBuilding('WALL', Math.floor(x / 32) + i, Math.floor(y / 32) + 6, 'player');
    }
    makeBuilding('RADAR', Math.floor(x / 32) + 8, Math.floor(y / 32), 'player2');
    advance(20);
    for (const button of ['minimap-ping-btn', 'spd-3']) document.getElementById(button)!.click();
  });
  for (const key of ['Control+a', 'Control+1', 'v']) await page.keyboard.press(key);
  await page.evaluate(() => {
    for (const one of drovane.field.entities) if (one.type === 'COMMAND_CENTER') one.dead = one.side === 'player';
    drovane.advance(3);
  });
  assert.ok(await page.isVisible('text=PLAY AGAIN'), 'only a match that was left early can’t be played again');
  await page.click('#mainmenu-btn');

  const next = await page.evaluate(beginSkirmish);
  const fresh = await openGame({ width: 1280, height: 720, browser });
  const first = await fresh.page.evaluate(beginSkirmish);
  assert.deepEqual(
    Object.keys({ ...first, ...next }).filter((part) => next[part] !== first[part] && !OWN_TO_WINDOW.test(part)),
    [],
  );
});
