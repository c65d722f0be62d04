import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame();
});
after(() => game.close());

const press = (label: string) => game.page.locator('#debug-overlay button').getByText(label, { exact: true }).click();
const toasts = () => game.page.locator('.notif').allTextContents();

/** The types of all the player's units and buildings, and the player's oil. */
function holdings(): Promise<{ types: string[]; oil: number }> {
  return game.page.evaluate(() => {
    const own = drovane.field.entities.filter(({ dead, side }) => !dead && side === 'player');
    return { types: own.map(({ type }) => type), oil: drovane.sides.slotOil.player };
  });
}

test('a secret code opens the console, which cheats, lets a computer play and shows what opponents do', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish({ seed: 4, startingOil: 1000 }));
  assert.equal(await page.isVisible('#debug-overlay'), false);
  await page.keyboard.type('6294');

  const before = await holdings();
  await press('+2000');
  await page.selectOption('#dbg-spawn-sel', 'MEGA_TANK');
  await press('x5');
  // Space must give its order to the units, and not press the last button again.
  await page.keyboard.press('Space');
  const now = await holdings();
  assert.ok(now.oil >= before.oil + 2000);
  assert.equal(now.types.filter((type) => type === 'MEGA_TANK').length, 5);

  await press('Reveal Map');
  assert.equal(await page.evaluate(() => drovane.fog.fogMap!.every((sight) => sight === 2)), true);
  await page.waitForSelector('text=Fog of war disabled');
  await press('Player AI: OFF');
  await page.evaluate(() => drovane.advance(30));
  assert.ok((await holdings()).types.length > now.types.length, 'the computer has built something');
  await page.waitForSelector('text=Player AI: ON');

  await press('AI VIEW');
  await page.waitForSelector('#debug-ai-content article:has-text("Derricks:")');
  await page.keyboard.press('Escape');
  assert.equal(await page.isVisible('#debug-overlay'), false);

  await page.keyboard.type('6294');
  await press('CHEATS');
  await press('Win');
  await page.waitForFunction(() => drovane.clock.gameOver);
  assert.deepEqual(game.errors, []);
});

test('in multiplayer guests can cheat only if the host allows it, and everybody is told of it', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
  await page.keyboard.type('6294');
  const heal = (isHost: boolean, mpAllowCheats: boolean) =>
    page.evaluate(
      async (role) => {
        Object.assign(drovane.match, { isMultiplayer: true, ...role });
        const sent: string[] = [];
        const send = (message: string | Uint8Array) => void (typeof message === 'string' && sent.push(message));
        drovane.net.mpWs = { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {} };
        const [button] = [...document.querySelectorAll('button')].filter(
          ({ textContent }) => textContent === 'Heal All',
        );
        button.click();
        const messages = sent.map((message) => JSON.parse(message));
        return messages.filter(({ cheat }) => cheat).map(({ type, cheat }) => `${type} ${cheat}`);
      },
      { isHost, mpAllowCheats },
    );
  assert.deepEqual(await heal(false, false), []);
  assert.ok((await toasts()).includes('Cheats are off in this match (host setting)'));
  assert.deepEqual(await heal(false, true), ['CMD healAll']);
  assert.deepEqual(await heal(true, false), ['CHEAT_NOTICE healAll']);
  assert.ok((await toasts()).includes('[CHEAT] Player healed everything they own'));

  // A guest's copies of the opponents stay as they were at the start, so it would show wrong figures.
  await page.evaluate(() => Object.assign(drovane.match, { mpAllowCheats: true }));
  await press('AI VIEW');
  await page.waitForSelector('#debug-ai-content article');
  await page.evaluate(() => Object.assign(drovane.match, { isHost: false }));
  await page.waitForSelector('#debug-ai-content article', { state: 'detached' });
  await press('CHEATS');
});

test('each match logs its computer opponents in new files, and a match without them ends the log', async () => {
  const { page } = game;
  const asked = await page.evaluate(async () => {
    const calls: string[] = [];
    globalThis.desktopAPI = {
      ...globalThis.desktopAPI!,
      aiLogStart: async (sides) => {
        calls.push(`start ${sides.map(({ side, personality }) => `${side} ${personality}`)}`);
        return { success: true, paths: {} };
      },
      aiLogWrite: async (side, line) => void calls.push(`${side} ${line}`),
      aiLogStop: async () => {
        calls.push('stop');
        return { success: true };
      },
    };
    const play = (seats: ('normal' | 'calm' | { type: 'human' })[]) => drovane.startSkirmish({ seed: 4, seats });
    await play([{ type: 'human' }, 'normal']);
    document.getElementById('dbg-ailog-btn')!.click();
    await play([{ type: 'human' }, 'calm']);
    drovane.advance(5);
    await play([{ type: 'human' }, { type: 'human' }]);
    return calls;
  });
  const isAboutFiles = (call: string) => /^start|^stop|AI logging/.test(call);
  assert.deepEqual(asked.filter(isAboutFiles), [
    'start player2 normal',
    'player2 [0:00] AI logging started — personality: normal',
    'stop',
    'start player2 calm',
    'player2 [0:00] AI logging continued in a new file for this match — personality: calm',
    'stop',
  ]);
  assert.ok(asked.length > 6, 'the opponent must have logged something');
  await page.keyboard.type('6294');
  await page.waitForSelector('text=AI Log: OFF');

  // The log of an enemy computer would show its plans to the host, so it must not be written.
  const logged = await page.evaluate(async () => {
    await drovane.startSkirmish({ seed: 4, seats: [{ type: 'human' }, 'normal', 'calm'] });
    const { match } = drovane;
    match.gameSlots[0].team = match.gameSlots[1].team = 1;
    Object.assign(match, { isMultiplayer: true, isHost: true, mpAllowCheats: false });
    return new Promise((resolve) => {
      globalThis.desktopAPI!.aiLogStart = async (sides) => {
        resolve(sides.map(({ side }) => side));
        return { success: true, paths: {} };
      };
      document.getElementById('dbg-ailog-btn')!.click();
    });
  });
  assert.deepEqual(logged, ['player2'], 'only the allied computer is logged');

  // A guest's files would stay empty, since the host runs the computers.
  await page.evaluate(() => {
    Object.assign(drovane.match, { isHost: false, mpAllowCheats: true });
    const button = document.getElementById('dbg-ailog-btn')!;
    button.click();
    button.click();
  });
  await page.waitForSelector("text=AI players run on the host's machine only");
});

test('the console shows which type of computer plays the player’s side, even a type that its list doesn’t offer', async () => {
  const { page } = game;
  await page.evaluate(() => drovane.startSkirmish({ seed: 4, seats: ['calm', 'normal'] }));
  if (await page.isHidden('#debug-overlay')) await page.keyboard.type('6294');
  await page.waitForFunction(
    () => (document.getElementById('dbg-pai-type') as HTMLSelectElement).selectedOptions[0]?.text === 'AI (Calm)',
  );
});
