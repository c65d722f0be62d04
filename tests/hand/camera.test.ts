import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { shareMatch } from '../play/shared-page';

const game = shareMatch();

before(() =>
  game.page.evaluate(() => {
    // Stops the units, so that the camera's target stays in its place.
    drovane.clock.timeScale = 0;
  }),
);

test('a jump shows its target in the middle between the panels, at any interface size and zoom', async () => {
  // In a window this wide, the automatic interface size is large.
  await game.page.setViewportSize({ width: 1920, height: 1080 });
  const missed = await game.page.evaluate(() => {
    const { alerts, ground, makeUnit, selection, view } = drovane;
    const place = { x: 0.5 * ground.WORLD_W, y: 0.4 * ground.WORLD_H };
    const tank = makeUnit('TANK', place.x, place.y, 'player');
    selection.controlGroups[3] = new Set([tank.id]);
    Object.assign(alerts, { lastAlertX: place.x, lastAlertY: place.y });

    const areaOf = (id: string) => document.getElementById(id)!.getBoundingClientRect();
    const press = (...keys: string[]) => {
      for (const key of keys) document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    };
    const clickMinimap = () => {
      const { left, top, width, height } = areaOf('minimap');
      const at = { clientX: left + 0.5 * width, clientY: top + 0.4 * height, bubbles: true };
      for (const type of ['mousedown', 'mouseup', 'click'])
        document.getElementById('minimap')!.dispatchEvent(new MouseEvent(type, at));
    };
    const jumps: [how: string, jump: () => void][] = [
      ['a click on the minimap', clickMinimap],
      ['a group’s key, pressed twice', () => press('3', '3')],
      ['the key that jumps to the last attack', () => press('Backspace')],
      ['a click on the alarm in the top bar', () => document.getElementById('h-alert')!.click()],
    ];
    const sizes = document.getElementById('opt-ui-scale') as HTMLSelectElement;
    const setSize = (size: string) => {
      sizes.value = size;
      sizes.dispatchEvent(new Event('change'));
    };

    const far: string[] = [];
    for (const size of ['small', 'large', 'auto']) {
      setSize(size);
      const [top, bottom, left] = [areaOf('hud').bottom, areaOf('bottom-panel').top, areaOf('action-area').right];
      for (const zoom of [0.6, 1.2]) {
        for (const [how, jump] of jumps) {
          Object.assign(view, { camX: 0, camY: 0, camZoom: zoom });
          jump();
          const east = (place.x - view.camX) * zoom - (left + innerWidth) / 2;
          const south = (place.y - view.camY) * zoom + top - (top + bottom) / 2;
          // A pixel of the minimap covers many on the map, so a click there is less exact.
          if (Math.hypot(east, south) > 20)
            far.push(`${how}, ${size}, zoom ${zoom}: ${east} px right, ${south} px low`);
        }
      }
    }
    return far;
  });
  await game.page.setViewportSize({ width: 1280, height: 800 });
  assert.deepEqual(missed, []);
});

test('direction keys move the camera until they are released, and faster with Shift', async () => {
  const ways = await game.page.evaluate(async () => {
    const { clock, ground, view } = drovane;
    Object.assign(view, { camX: ground.WORLD_W / 2, camY: ground.WORLD_H / 2, camZoom: 1 });
    /** How far the camera moves in two frames of the greatest length while these keys are held. */
    const hold = async (...keys: string[]) => {
      const { camX, camY } = view;
      const turn = (type: string) => {
        for (const key of keys)
          document.body.dispatchEvent(
            new KeyboardEvent(type, { key, shiftKey: keys.includes('Shift'), bubbles: true }),
          );
      };
      turn('keydown');
      for (let frame = 0; frame < 2; frame++) {
        clock.lastTime = 1;
        await new Promise(requestAnimationFrame);
      }
      turn('keyup');
      return [view.camX - camX, view.camY - camY].map(Math.round);
    };
    return [
      await hold('d', 's'),
      await hold('a', 'w'),
      await hold('ArrowRight', 'ArrowDown'),
      await hold('ArrowLeft', 'ArrowUp'),
      await hold(),
      await hold('Shift', 'd'),
    ];
  });
  const [[step]] = ways;
  assert.ok(step > 0);
  assert.deepEqual(ways.slice(0, 5), [
    [step, step],
    [-step, -step],
    [step, step],
    [-step, -step],
    [0, 0],
  ]);
  assert.ok(ways[5][0] > step);
});
