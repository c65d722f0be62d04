import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

/** A narrow window, in which the toasts at the right edge reach far into the middle. */
let game: OpenGame;
before(async () => {
  game = await openGame({ width: 900, height: 600 });
});
after(() => game.close());

test('a chat row stands in the middle of the window, and a long remark is shown in full', async () => {
  await game.page.setViewportSize({ width: 1280, height: 800 });
  const seen = await game.page.evaluate(async () => {
    const { match, onMpMessage } = drovane;
    await drovane.startSkirmish({ seed: 3 });
    Object.assign(match, { isMultiplayer: true, isHost: false });
    const remark = 'This line is as long as a remark of the computer gets, and it has to be read in a short time.';
    return ['short', remark].map((text) => {
      onMpMessage({ type: 'AI_CHAT', text, side: 'enemy', fromSide: 'player' });
      const words = [...document.querySelectorAll('.ai-chat-row bdi')].at(-1)!;
      const { left, right } = words.parentElement!.getBoundingClientRect();
      return { middle: Math.round((left + right) / 2), isWhole: words.scrollWidth <= words.clientWidth };
    });
  });
  assert.deepEqual(seen, [
    { middle: 640, isWhole: true },
    { middle: 640, isWhole: true },
  ]);
  await game.page.setViewportSize({ width: 900, height: 600 });
});

test('a player’s chat line stays while computer players keep talking, and nothing covers the chat', async () => {
  const { rows, feedRight, newsLeft, atTheEnd } = await game.page.evaluate(async () => {
    const { match, onMpMessage, showNotification, field, makeUnit, advance } = drovane;
    await drovane.startSkirmish({ seed: 3 });
    Object.assign(match, { isMultiplayer: true, isHost: false });
    const hear = (type: string, text: string) => onMpMessage({ type, text, side: 'enemy', fromSide: 'player' });
    hear('CHAT', 'hold the bridge');
    for (let i = 1; i <= 5; i++) hear('AI_CHAT', `remark ${i}, which is long enough to fill a whole row of the feed`);
    showNotification('News that is long enough to fill all of the width that it may take in a narrow window');
    Object.assign(match, { isMultiplayer: false, isHost: true });

    const edges = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();
    const seen = {
      rows: [...document.querySelectorAll('.ai-chat-row bdi')].map((row) => row.textContent.split(',')[0]),
      feedRight: Math.max(
        ...[...document.querySelectorAll('.ai-chat-row')].map((r) => r.getBoundingClientRect().right),
      ),
      newsLeft: edges('.notif').left,
    };

    const centre = field.entities.find(({ type, side }) => type === 'COMMAND_CENTER' && side !== 'player')!;
    centre.hp = 1;
    for (let i = 0; i < 4; i++) makeUnit('TANK', centre.x + 80 + i * 20, centre.y + 90, 'player');
    const goesOn = advance(20);
    // Clicks normally pass through the feed, so `elementsFromPoint` wouldn't find it.
    document.getElementById('ai-chat')!.style.pointerEvents = 'auto';
    const { x, y } = edges('.ai-chat-row');
    const [front] = document.elementsFromPoint(x + 9, y + 9).flatMap((at) => at.closest('#ai-chat, #overlay') ?? []);
    return { ...seen, atTheEnd: !goesOn && front?.id };
  });
  assert.deepEqual(rows, ['hold the bridge', 'remark 3', 'remark 4', 'remark 5']);
  assert.ok(feedRight <= newsLeft, `the feed ends at ${feedRight}, the toasts begin at ${newsLeft}`);
  assert.equal(atTheEnd, 'ai-chat');
  assert.deepEqual(game.errors, []);
});

test('Enter writes to the team, Shift+Enter to everybody, and Alt with a click on the minimap sends a ping', async () => {
  const { page } = game;
  await page.evaluate(async () => {
    const { match, net, startSkirmish } = drovane;
    const friend = { type: 'human', team: 1 } as const;
    await startSkirmish({ seed: 3, seats: [friend, friend, 'normal'] });
    Object.assign(match, { isMultiplayer: true, isHost: true });
    const sent: string[] = [];
    const send = (message: string | Uint8Array) => void (typeof message === 'string' && sent.push(message));
    net.mpWs = { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {} };
    Object.assign(globalThis, { sent });
  });
  await page.waitForSelector('#loading-overlay', { state: 'hidden' });
  for (const [key, text, friend] of [
    ['Enter', 'north', 'human'],
    ['Enter', 'south', 'ai'],
    ['Shift+Enter', 'hello', 'human'],
  ] as const) {
    await page.evaluate((type) => void (drovane.match.gameSlots[1].type = type), friend);
    await page.keyboard.press(key);
    await page.keyboard.type(`${text}\n`);
  }
  // The result of the last match may still cover the minimap.
  await page.locator('#minimap').dispatchEvent('click', { altKey: true });
  const lines = await page.evaluate(() =>
    (globalThis as unknown as { sent: string[] }).sent.map((it) => JSON.parse(it)),
  );
  const chats = lines.filter(({ type }) => type === 'CHAT').map(({ text, to }) => [text, to]);
  assert.deepEqual(chats, [
    ['north', 'team'],
    ['south', 'team'],
    ['hello', undefined],
  ]);
  assert.ok(lines.some((line) => line.type === 'PING' && 'wx' in line));
});
