import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shareMatch } from '../play/shared-page';

/* What the player does with the mouse. Places are in world pixels, and must be in view before the mouse goes there. */

const game = shareMatch();

type Place = [x: number, y: number];

/** Moves the mouse to a place in the world. */
async function pointAt([x, y]: Place): Promise<void> {
  const [sx, sy] = await game.page.evaluate(
    ([wx, wy]) => {
      const { camX, camY, camZoom } = drovane.view;
      return [(wx - camX) * camZoom, (wy - camY) * camZoom + 36];
    },
    [x, y],
  );
  await game.page.mouse.move(sx, sy);
}

async function click(place: Place, button: 'left' | 'right' = 'left'): Promise<void> {
  await pointAt(place);
  await game.page.mouse.down({ button });
  await game.page.mouse.up({ button });
}

async function drag(from: Place, to: Place): Promise<void> {
  await pointAt(from);
  await game.page.mouse.down();
  await pointAt(to);
  await game.page.mouse.up();
}

/** The types of the selected units and buildings. */
function selected(): Promise<string[]> {
  return game.page.evaluate(() =>
    [...drovane.selection.selectedIds].map((id) => drovane.field.entityMap.get(id)!.type).sort(),
  );
}

/** Brings the player's Command Center into view and returns its place. */
function lookAtBase(): Promise<Place> {
  return game.page.evaluate(async () => {
    const base = drovane.field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    Object.assign(drovane.view, { camX: base.x - 500, camY: base.y - 250, camZoom: 1 });
    for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
    return [base.x, base.y];
  });
}

test('a click or double click selects what was pressed, though it drives on before the button is released', async () => {
  const [x, y] = await lookAtBase();
  for (const clicks of [1, 2]) {
    await game.page.evaluate(
      ([wx, wy]) => {
        for (const side of [-40, 40]) drovane.makeUnit('APC', wx, wy + side, 'player');
        drovane.advance(0.05);
      },
      [x + 200, y + 60],
    );
    await pointAt([x + 200, y + 20]);
    for (let clickCount = 1; clickCount <= clicks; clickCount++) {
      await game.page.mouse.down({ clickCount });
      await game.page.evaluate(() => {
        for (const unit of drovane.field.entities) if (unit.type === 'APC') unit.x += 100;
        drovane.advance(0.05);
      });
      await game.page.mouse.up({ clickCount });
    }
    assert.deepEqual(await selected(), ['APC', 'APC'].slice(-clicks));
    await game.page.evaluate(() => {
      for (const unit of drovane.field.entities) if (unit.type === 'APC') unit.dead = true;
    });
  }
});

test('a dragged box selects soldiers, not the base, and they walk to their waypoints one after the other', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  await pointAt([x + 90, y - 60]);
  await page.mouse.down();
  // The map scrolls, so that the soldiers come between the box's corner and the mouse.
  await page.evaluate(() => void (drovane.view.camX -= 150));
  await pointAt([x + 60, y + 100]);
  await page.mouse.up();
  assert.deepEqual(await selected(), ['INFANTRY', 'INFANTRY', 'INFANTRY']);

  await click([x + 200, y + 60], 'right');
  const orders = () =>
    page.evaluate(async () => {
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      const units = [...drovane.selection.selectedIds].map((id) => drovane.field.entityMap.get(id)!);
      return units.map((unit) => `${unit.state} +${unit.order!.waypoints?.length ?? 0}`);
    });
  assert.deepEqual(await orders(), Array(3).fill('moving +0'));
  await page.keyboard.down('Shift');
  await click([x + 200, y - 60], 'right');
  await click([x + 300, y - 60], 'right');
  await page.keyboard.up('Shift');
  assert.deepEqual(await orders(), Array(3).fill('moving +2'));

  await page.evaluate(() => drovane.advance(20));
  const arrived = await page.evaluate(
    ([tx, ty]) =>
      [...drovane.selection.selectedIds]
        .map((id) => drovane.field.entityMap.get(id)!)
        .every((unit) => unit.state === 'idle' && Math.hypot(unit.x - tx, unit.y - ty) < 80),
    [x + 300, y - 60],
  );
  assert.ok(arrived, 'the soldiers must stop at the last waypoint');
});

test('a right click attacks the building under the cursor, and the player can build there afterwards', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const site: Place = await page.evaluate(
    ([bx, by]) => {
      const plant = drovane.field.entities.find((e) => e.type === 'POWER_PLANT' && e.side === 'player2')!;
      const tx = Math.floor(bx / 32) + 7;
      const ty = Math.floor(by / 32) - 2;
      Object.assign(plant, { tx, ty, x: tx * 32 + plant.w / 2, y: ty * 32 + plant.h / 2 });
      // A short step, so that the plant is seen and can be clicked at its new place.
      drovane.advance(0.2);
      return [plant.x, plant.y];
    },
    [x, y],
  );
  await click([x - 80, y + 176]);
  assert.deepEqual(await selected(), ['TANK']);
  await pointAt(site);
  await page.waitForFunction(() => document.getElementById('game-canvas')!.style.cursor === 'crosshair');
  // The plant must survive the next clicks, even on a slow machine, and be destroyed soon after them.
  await page.evaluate(() => {
    drovane.clock.timeScale = 0;
    drovane.field.entities.find((e) => e.type === 'POWER_PLANT' && e.side === 'player2')!.hp = 30;
  });
  await click(site, 'right');

  const build = async () => {
    await page.evaluate(() => {
      drovane.hand.armed = { kind: 'building', type: 'BARRACKS' };
    });
    await click([site[0] - 16, site[1] - 16]);
    return page.evaluate(() => drovane.hand.armed?.kind);
  };
  assert.equal(await build(), 'building', 'a refused site doesn’t end the placing');
  await click(site, 'right');
  await page.evaluate(() => {
    drovane.clock.timeScale = 1;
    drovane.advance(20);
  });
  assert.equal(await build(), undefined);
  await click(site);
  assert.deepEqual(await selected(), ['BARRACKS']);
});

test('a dragged wall follows the mouse when the camera moves, and is built where it is shown', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  await page.evaluate(() => {
    drovane.sides.slotOil.player = 5000;
  });
  await page.keyboard.press('v');
  await pointAt([x - 150, y + 230]);
  await page.mouse.down();
  await pointAt([x - 60, y + 230]);
  const [shown, end] = await page.evaluate(async () => {
    drovane.view.camX += 120;
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    const { armed } = drovane.hand;
    const line = armed?.kind === 'wall' ? armed.drag!.line! : null;
    return [line!.tiles.filter(({ valid }) => valid).length, Math.floor(drovane.pointer.mouseWorld.x / 32)];
  });
  await page.mouse.up();
  const walls = await page.evaluate(() =>
    drovane.field.entities.flatMap((e) => (e.type === 'WALL' && e.isBuilding ? [e.tx] : [])),
  );
  assert.ok(shown > 4, `${shown} tiles: the line must grow as the camera moves`);
  assert.deepEqual([walls.length, Math.max(...walls)], [shown, end]);
  await page.evaluate(() => {
    for (const e of drovane.field.entities) if (e.type === 'WALL') e.dead = true;
    drovane.advance(1);
  });
});

test('a unit that is ordered to attack a parked jet attacks the Airfield instead', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const { ids, parked } = await page.evaluate(
    ([bx, by]) => {
      const base = drovane.makeBuilding('AIRFIELD', Math.floor(bx / 32) + 4, Math.floor(by / 32) - 5, 'player2');
      const jet = drovane.makeUnit('FIGHTER', base.x, base.y, 'player2');
      drovane.give(jet, { state: 'docked', deckPhase: 'parked', homeBaseId: base.id, deckSlot: 2 });
      const tank = drovane.makeUnit('TANK', bx + 100, by + 100, 'player');
      drovane.selection.selectedIds = new Set([tank.id]);
      drovane.advance(0.1);
      return { ids: [tank.id, base.id, jet.id], parked: [jet.x, jet.y] as Place };
    },
    [x, y],
  );
  await click(parked, 'right');
  const targetId = await page.evaluate((made) => {
    const [tank, ...foes] = made.map((id) => drovane.field.entityMap.get(id)!);
    // The next tests need the army as it was at the start of the match.
    for (const one of [tank, ...foes]) one.dead = true;
    return tank.targetId;
  }, ids);
  assert.equal(targetId, ids[1]);
});

test('a transport fetches the soldiers that are sent to it', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const ids = await page.evaluate(
    ([bx, by]) => {
      const transport = drovane.makeUnit('THUNDERHAWK', bx + 200, by - 120, 'player');
      const soldiers = [0, 30].map((east) => drovane.makeUnit('INFANTRY', bx + 120 + east, by + 120, 'player'));
      drovane.selection.selectedIds = new Set(soldiers.map(({ id }) => id));
      drovane.advance(0.1);
      return [transport.id, ...soldiers.map(({ id }) => id)];
    },
    [x, y],
  );
  await click([x + 200, y - 120], 'right');
  const cargo = await page.evaluate((id) => {
    drovane.advance(15);
    const transport = drovane.field.entityMap.get(id)!;
    const { cargo } = transport;
    // The next tests need the army as it was at the start of the match.
    for (const passenger of [transport, ...cargo!.map((one) => drovane.field.entityMap.get(one)!)])
      passenger.dead = true;
    return cargo;
  }, ids[0]);
  assert.deepEqual(new Set(cargo), new Set(ids.slice(1)));
});

test('a number key selects its group, and Tab selects one type at a time', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const soldiers = ['INFANTRY', 'INFANTRY', 'INFANTRY'];
  await page.keyboard.press('Control+a');
  assert.deepEqual(await selected(), [...soldiers, 'TANK']);
  await page.keyboard.press('Control+1');
  await click([x + 100, y - 100]);
  assert.deepEqual(await selected(), []);

  const camera = () => page.evaluate(() => drovane.view.camX);
  const before = await camera();
  await page.keyboard.press('1');
  assert.deepEqual([await selected(), await camera()], [[...soldiers, 'TANK'], before], 'the camera doesn’t move');

  const playAs = (side: 'player' | 'player2') =>
    page.evaluate((chosen) => {
      drovane.match.localSide = chosen;
      drovane.selection.selectedIds.clear();
    }, side);
  await playAs('player2');
  await page.keyboard.press('1');
  assert.deepEqual(await selected(), [], 'a player who changes sides in a sandbox can’t select the old side’s groups');
  await playAs('player');
  await page.keyboard.press('1');

  // Both events at once: on a slow machine a longer press would show the standings instead.
  const tapTab = () =>
    page.evaluate(() => {
      for (const type of ['keydown', 'keyup'])
        document.body.dispatchEvent(new KeyboardEvent(type, { key: 'Tab', code: 'Tab', bubbles: true }));
    });

  for (const next of [soldiers, ['TANK'], [...soldiers, 'TANK'], soldiers]) {
    await tapTab();
    assert.deepEqual(await selected(), next);
  }

  const board = (type: string, state: 'garrisoned' | 'idle') =>
    page.evaluate(
      ([boarding, its]) => {
        drovane.field.entities.find((e) => e.type === boarding && e.side === 'player')!.state = its;
        drovane.advance(0.05);
      },
      [type, state] as const,
    );
  await board('INFANTRY', 'garrisoned');
  await tapTab();
  assert.deepEqual(await selected(), ['TANK'], 'Tab goes on after one of the soldiers has boarded a transport');
  await board('INFANTRY', 'idle');
  await tapTab();
  await tapTab();
  await board('TANK', 'garrisoned');
  await tapTab();
  assert.deepEqual(await selected(), soldiers, 'Tab passes over a type that is inside a transport');
  await board('TANK', 'idle');
});

test('a drag ends and a key counts as released, even if the window misses the release', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const held = () =>
    page.evaluate(() => {
      const { dragStart, isDragging, middleMousePan, panKeys } = drovane.pointer;
      const { armed } = drovane.hand;
      const wallDrag = (armed?.kind === 'wall' && armed.drag) || null;
      return [dragStart, isDragging, middleMousePan, wallDrag, Object.values(panKeys).includes(true)];
    });
  const nothing = [null, false, false, null, false];
  const beginDrag = async () => {
    await pointAt([x - 60, y - 60]);
    await page.mouse.down();
    await page.mouse.down({ button: 'middle' });
    await pointAt([x + 60, y + 60]);
  };

  await beginDrag();
  await page.keyboard.down('w');
  assert.notDeepEqual(await held(), nothing);
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  assert.deepEqual(await held(), nothing);
  await page.mouse.up();
  await page.mouse.up({ button: 'middle' });
  await page.keyboard.up('w');
  // The held key has moved the camera away.
  await lookAtBase();

  // This time the window gets no release event at all. When the mouse comes back, its buttons are up.
  const walls = () => page.evaluate(() => drovane.field.entities.filter((e) => e.type === 'WALL').length);
  await page.evaluate(() => {
    drovane.hand.armed = { kind: 'wall', type: 'WALL' };
  });
  await beginDrag();
  await page.evaluate(() => {
    for (let i = 0; i < 2; i++) {
      window.addEventListener('mouseup', (e) => e.stopImmediatePropagation(), { capture: true, once: true });
    }
  });
  await page.mouse.up();
  await page.mouse.up({ button: 'middle' });
  await pointAt([x, y]);
  assert.deepEqual(await held(), nothing);
  assert.deepEqual([await walls(), await page.evaluate(() => drovane.hand.armed?.kind)], [0, 'wall']);

  await drag([x + 100, y + 100], [x + 170, y + 100]);
  assert.equal(await walls(), 3);
});

test('a soldier refuses every kind of order across the sea, and no order marker appears', async () => {
  const { page } = game;
  const [x, y] = await lookAtBase();
  const soldierId = await page.evaluate(
    ([bx, by]) => {
      const { clock, ground, fog, selection } = drovane;
      // So that no other notification appears.
      clock.timeScale = 0;
      // The land ends east of the base, and the player has explored the whole map.
      const shore = Math.floor(bx / 32) + 9;
      ground.tileMap = ground.tileMap!.map((kind, i) => (i % ground.MAP_W > shore ? 1 : kind));
      fog.fogMap!.fill(1);
      const soldier = drovane.makeUnit('INFANTRY', bx + 150, by, 'player');
      selection.selectedIds = new Set([soldier.id]);
      return soldier.id;
    },
    [x, y],
  );
  const out: Place = [x + 700, y];
  const map = (await page.locator('#minimap').boundingBox())!;
  const ways: [key: string, give: () => Promise<void>][] = [
    ['', () => click(out, 'right')],
    ['Shift', () => click(out, 'right')],
    ['Alt', () => click(out, 'right')],
    ['p', () => click(out)],
    ['', () => page.mouse.click(map.x + map.width - 5, map.y + map.height / 2, { button: 'right' })],
  ];
  for (const [key, give] of ways) {
    if (key) await page.keyboard.down(key);
    await page.evaluate(() => {
      for (const toast of document.querySelectorAll('.notif')) toast.textContent = '';
    });
    await give();
    if (key) await page.keyboard.up(key);
    const shown = await page.evaluate((id) => {
      const toasts = [...document.querySelectorAll('.notif')].map(({ textContent }) => textContent!.split('  ')[0]);
      const markers = drovane.field.effects.filter(({ type }) => type.endsWith('_marker'));
      return [toasts.filter(Boolean), markers.length, drovane.field.entityMap.get(id)!.state];
    }, soldierId);
    assert.deepEqual(shown, [['No way there'], 0, 'idle'], key);
  }
  await page.evaluate(() => {
    drovane.clock.timeScale = 1;
  });
});

test("in a match a right click opens the browser's menu only over a text field", async () => {
  const { page } = game;
  await page.click('#hud-oil-item');
  const held = await page.evaluate(() =>
    ['#hud', '#oil-transfer-amount'].map(
      (selector) =>
        !document
          .querySelector(selector)!
          .dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })),
    ),
  );
  await page.keyboard.press('Escape');
  assert.deepEqual(held, [true, false]);
});
