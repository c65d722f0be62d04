import assert from 'node:assert/strict';
import { text } from 'node:stream/consumers';
import { after, before, test } from 'node:test';
import { type OpenGame, openGame } from './page';

let game: OpenGame;
before(async () => {
  game = await openGame();
});
after(() => game.close());

/** Presses a button of the tool panel. */
const press = (label: string) => game.page.locator('#sandbox-panel button').getByText(label, { exact: true }).click();

const placeFor = (colour: string) => game.page.click(`.sandbox-swatches [title=${colour}]`);

/** The types of a colour's living units and buildings. */
function army(colour: string): Promise<string[]> {
  return game.page.evaluate((name) => {
    const { side } = drovane.match.gameSlots.find((slot) => slot.name === name)!;
    const living = drovane.field.entities.filter((entity) => entity.side === side && !entity.dead);
    return living.map(({ type }) => type).sort();
  }, colour);
}

async function whenItRuns(): Promise<void> {
  await game.page.waitForFunction(() => drovane.clock.gameRunning);
  await game.page.waitForSelector('#loading-overlay', { state: 'hidden' });
}

async function saveScene(): Promise<string> {
  const download = game.page.waitForEvent('download');
  await press('Save scene');
  return text(await (await download).createReadStream());
}

async function loadScene(text: string, button = '#btn-sb-load-scene'): Promise<void> {
  const chooser = game.page.waitForEvent('filechooser');
  await game.page.click(button);
  const file = { name: 'scene.drovanescene', mimeType: 'application/json', buffer: Buffer.from(text) };
  await (await chooser).setFiles(file);
}

let scene: string;

test('an invasion is built by hand, played from both sides, saved, and played on after a restart', async () => {
  const { page } = game;
  await page.evaluate(() => {
    drovane.match.currentMapSeed = 4;
  });
  await page.getByRole('button', { name: 'SANDBOX' }).click();
  await page.click('text=START SANDBOX');
  await whenItRuns();

  await page.keyboard.press('Alt+f');
  await placeFor('Red');
  await press('Buildings');
  await press('Command Center');
  await page.mouse.click(800, 150);
  await press('Vehicles');
  await press('Tank');
  await press('×5');
  await page.mouse.click(800, 300);
  await placeFor('Blue');
  await press('Air');
  await press('Helicopter');
  await page.mouse.click(400, 150);
  const tanks = Array(5).fill('TANK');
  const helicopters = Array(5).fill('HELICOPTER');
  assert.deepEqual([await army('Red'), await army('Blue')], [['COMMAND_CENTER', ...tanks], helicopters]);

  // The player attacks with Blue, and a computer plays Red.
  await press('Sides');
  await page.locator('.sandbox-side', { hasText: 'Red' }).getByText('AI off').click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+a');
  await page.mouse.click(800, 150, { button: 'right' });
  await press('▶ PLAY');
  await page.waitForFunction(() => {
    const base = drovane.field.entities.find(({ type }) => type === 'COMMAND_CENTER')!;
    return base.hp < base.maxHp;
  });
  await page.keyboard.press('Alt+f');
  const before = [await army('Red'), await army('Blue')];
  await press('World');
  scene = await saveScene();
  const panelPlace = async () => {
    const { x, y } = (await page.locator('#sandbox-panel').boundingBox())!;
    return [x, y].map(Math.round);
  };
  const [x, y] = await panelPlace();
  await page.mouse.move(x + 20, y + 12);
  await page.mouse.down();
  await page.mouse.move(x - 180, y + 62);
  await page.mouse.up();
  assert.deepEqual(await panelPlace(), [x - 200, y + 50], 'the panel follows the mouse that drags it');

  await page.reload();
  await page.waitForFunction(() => globalThis.drovane && !document.getElementById('boot-screen'));
  await page.getByRole('button', { name: 'SANDBOX' }).click();
  await loadScene(scene.slice(0, -9));
  await page.waitForSelector('text=Cannot load scene: Not a scene file (bad JSON)');
  assert.ok(await page.isVisible('text=START SANDBOX'));
  await loadScene(scene);
  await whenItRuns();
  assert.deepEqual([await army('Red'), await army('Blue')], before);
  assert.deepEqual(await panelPlace(), [x - 200, y + 50], 'after a reload, the panel is where the player left it');
  await page.dblclick('.sandbox-head', { position: { x: 20, y: 12 } });
  assert.deepEqual(await panelPlace(), [x, y]);

  // Now the player defends Red, and Blue's helicopters hunt on their own.
  await press('Sides');
  await page.locator('.sandbox-side', { hasText: 'Red' }).getByText('Play as').click();
  await page.locator('.sandbox-side', { hasText: 'Blue' }).getByText('AI off').click();
  await press('▶ PLAY');
  await page.waitForSelector('#h-alert:not([hidden])');
  await page.locator('.sandbox-side', { hasText: 'Red' }).getByText('God').click();
  assert.deepEqual(await page.evaluate(() => [...drovane.cheats.godSides]), [
    await page.evaluate(() => drovane.match.localSide),
  ]);
  assert.deepEqual(game.errors, []);
});

test('a loaded scene replaces the running sandbox, even if all sides were allies before', async () => {
  const { page } = game;
  await page.evaluate(() => {
    for (const slot of drovane.match.gameSlots) slot.team = 1;
  });
  await press('World');
  await loadScene(scene, '#sandbox-panel >> text=Load scene');
  await page.click('#game-confirm-yes');
  await whenItRuns();
  assert.ok(await page.isVisible('text=▶ PLAY'));
  const armies = [...(await army('Red')), ...(await army('Blue'))];
  assert.equal(armies.length, JSON.parse(scene).entities.length);
});

test('no key gives an order to units while a dialog is open', async () => {
  const { page } = game;
  await page.keyboard.press('Control+a');
  const troops = await page.evaluate(() => drovane.selection.selectedIds.size);
  assert.ok(troops > 0);
  for (const ask of [() => press('Clear map'), () => page.evaluate(() => drovane.promptSaveMap())]) {
    await ask();
    // Tab leaves the dialog's text field, since no key pressed in there reaches the units anyway.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Delete');
    await page.keyboard.press('Escape');
  }
  assert.equal(await page.evaluate(() => drovane.selection.selectedIds.size), troops);
  await page.keyboard.press('Escape');
});

test('each button of the sandbox panel does what its label says', async () => {
  const inVain = await game.page.evaluate(() => {
    const { cheats, clock, field, fog, hand, match, sides } = drovane;
    const green = match.gameSlots.find(({ name }) => name === 'Green')!;
    const { side } = green;
    const army = () => field.entities.filter((one) => one.side === side && !one.dead);
    const turret = () => army().find(({ type }) => type === 'GUN_TURRET');
    const health = () => turret()!.hp / turret()!.maxHp;

    const panel = document.getElementById('sandbox-panel')!;
    const press = (...labels: string[]) => {
      for (const label of labels)
        [...panel.querySelectorAll('button')]
          .find((one) => [one.title, one.firstChild?.textContent].includes(label))!
          .click();
    };
    const itsBlock = () =>
      [...panel.querySelectorAll('.sandbox-side')].find((block) => block.textContent!.startsWith('Green'))!;
    const pressIts = (label: string) =>
      [...itsBlock().querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click();
    const pickIts = (label: string) => {
      const option = [...itsBlock().querySelectorAll('option')].find(({ textContent }) => textContent === label)!;
      option.selected = true;
      option.dispatchEvent(new Event('change', { bubbles: true }));
    };
    const clickMap = (clientX: number) => {
      for (const type of ['mousemove', 'mousedown', 'mouseup'])
        document
          .getElementById('game-canvas')!
          .dispatchEvent(new MouseEvent(type, { clientX, clientY: 250, bubbles: true }));
    };
    const useAt = (clientX: number, ...labels: string[]) => {
      press(...labels);
      clickMap(clientX);
    };
    const answer = (id: 'yes' | 'no') => document.getElementById(`game-confirm-${id}`)!.click();

    const deeds: [act: () => void, isDone: () => unknown][] = [
      [() => press('▶ PLAY', '2×'), () => clock.timeScale === 2],
      [() => press('⏸ FREEZE'), () => clock.timeScale === 0],
      [
        () => useAt(500, 'Spawn', 'Green', 'Infantry', 'Medic', '×5', 'Elite'),
        () => army().length === 5 && army().every(({ type, vetLevel }) => type === 'MEDIC' && vetLevel === 3),
      ],
      [() => useAt(700, 'Buildings', 'Gun Turret', '×1', 'Lv3'), () => turret()?.upgradeLevel === 3],
      [() => useAt(700, 'Strike', 'Red', 'Big blast', 'Visual only'), () => health() === 1],
      [() => useAt(700, 'Damage ON'), () => health() < 1],
      [() => useAt(700, 'World', 'Heal'), () => health() === 1],
      [() => useAt(700, 'Kill'), () => !turret()],
      [() => press('Select'), () => !hand.armed],
      [() => press('Clear craters'), () => field.remains.length + field.effects.length === 0],
      [() => press('Fog: OFF'), () => !fog.noFog],
      [() => press('Reveal map'), () => fog.fogMap!.every((sight) => sight > 0)],
      [() => press('Fog: ON'), () => fog.noFog],

      [() => press('Sides'), () => itsBlock()],
      [() => pressIts('God'), () => cheats.godSides.has(side)],
      [() => pressIts('God'), () => !cheats.godSides.has(side)],
      [() => pressIts('Max R&D'), () => Object.values(sides.techResearch[side]).every(Boolean)],
      [() => pickIts('Oil 10k'), () => sides.slotOil[side] === 10_000],
      [() => pickIts('Team 3'), () => green.team === 3],
      [() => pickIts('calm'), () => green.personality === 'calm'],
      [() => pressIts('AI off'), () => itsBlock().textContent!.includes('UNITS')],
      [() => pressIts('UNITS'), () => itsBlock().textContent!.includes('AI off')],
      [() => pressIts('Play as'), () => match.localSide === side],
      [
        () => {
          pressIts('Remove');
          answer('no');
        },
        () => army().length === 5,
      ],
      [
        () => {
          pressIts('Remove');
          answer('yes');
        },
        () => army().length === 0,
      ],
    ];
    return deeds.flatMap(([act, isDone]) => {
      act();
      return isDone() ? [] : String(act);
    });
  });
  assert.deepEqual(inVain, []);
});

test('the match waits while the system’s file dialog is open, and then goes on', async () => {
  const isPaused = await game.page.evaluate(async () => {
    const { clock } = drovane;
    const states = [clock.gamePaused];
    const saveScene = async () => {
      await new Promise((resolve) => setTimeout(resolve));
      states.push(clock.gamePaused);
      return { success: true };
    };
    Object.assign(globalThis, { desktopAPI: { saveScene } });
    const buttons = () => [...document.querySelectorAll<HTMLElement>('#sandbox-panel button')];
    for (const label of ['World', 'Save scene'])
      buttons()
        .find(({ textContent }) => textContent === label)!
        .click();
    await drovane.until(() => document.getElementById('notif-area')!.textContent!.includes('Scene saved'));
    Reflect.deleteProperty(globalThis, 'desktopAPI');
    return [...states, clock.gamePaused];
  });
  assert.deepEqual(isPaused, [false, true, false]);
});

test('after a sandbox the lobby is as it was before', async () => {
  const { page } = game;
  await page.keyboard.press('Escape');
  await page.click('#pause-mainmenu-btn');
  await page.click('#game-confirm-yes');
  await page.click('#mainmenu-btn');
  await page.click('.menu-entry.main');
  const lobby = await page.evaluate(() => {
    const { gameSlots, loadedMapData, localSide, sandboxMode } = drovane.match;
    return [gameSlots.filter(({ type }) => type !== 'closed').length, loadedMapData, localSide, sandboxMode];
  });
  assert.deepEqual(lobby, [2, null, 'player', false]);
  assert.ok(await page.isVisible('text=START GAME'));
});
