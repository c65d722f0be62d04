import type { Page } from 'playwright-core';
import { openGame } from '../setup/page';
import { type Figures, spreadOf } from './figures';

const UNITS = 300;
/** The first orders don't count, since the compiler still optimises the code. */
const WARM_UP_ORDERS = 3;
const ORDERS = 20;

/** How fast the game answered: the mouse handlers in ms, and the frames until the first and the last unit set off. */
interface Response {
  selectMs: number;
  orderMs: number;
  isMarked: boolean;
  firstOffFrames: number;
  allOffFrames: number;
}

/**
 * Measures how fast the real page answers the mouse: when it selects 300 units with a box, sends them off, and sends
 * off a single unit. The time until units move is counted in frames, because a machine without a graphics card shows
 * few frames per second.
 */
export async function benchHand(): Promise<Figures> {
  const { page, close } = await openGame();
  try {
    await page.evaluate(() => drovane.startSkirmish({ seed: 7, mapMode: 'plains', localSide: 'player' }));
    const group = await orderAbout(page, UNITS);
    const single = await orderAbout(page, 1);
    return {
      boxSelectP95Ms: spreadOf(group.map((order) => order.selectMs)).p95,
      groupOrderP95Ms: spreadOf(group.map((order) => order.orderMs)).p95,
      ordersWithoutMarker: [...group, ...single].filter((order) => !order.isMarked).length,
      singleSetsOffFrames: spreadOf(single.map((order) => order.firstOffFrames)).max,
      groupAllOffFrames: spreadOf(group.map((order) => order.allOffFrames)).max,
    };
  } finally {
    await close();
  }
}

async function orderAbout(page: Page, units: number): Promise<Response[]> {
  await placeBlock(page, units);
  const responses: Response[] = [];
  for (let i = 0; i < WARM_UP_ORDERS + ORDERS; i++) {
    const response = await selectAndSend(page, units, i % 2 === 0 ? -500 : 500);
    if (i >= WARM_UP_ORDERS) responses.push(response);
  }
  return responses;
}

/** Replaces all units by new ones of several kinds, in the middle of the map and of the screen. */
async function placeBlock(page: Page, units: number): Promise<void> {
  await page.evaluate((count) => {
    const { view, ground, field, makeUnit } = drovane;
    const types = ['TANK', 'INFANTRY', 'HEAVY_TANK', 'ARTILLERY', 'SNIPER', 'APC', 'SCOUT', 'MORTAR'] as const;
    for (const entity of field.entities) if (!entity.isBuilding) entity.dead = true;
    view.camZoom = 0.6;
    view.camX = (ground.WORLD_W - view.viewW / view.camZoom) / 2;
    view.camY = (ground.WORLD_H - view.viewH / view.camZoom) / 2;
    for (let i = 0; i < count; i++) {
      const x = ground.WORLD_W / 2 + ((i % 20) - 10) * 36;
      makeUnit(types[i % types.length], x, ground.WORLD_H / 2 + (Math.floor(i / 20) - 8) * 36, 'player');
    }
  }, units);
}

/** Sends the mouse events of a box around the units, then of a right click `below` px under the map's middle. */
function selectAndSend(page: Page, units: number, below: number): Promise<Response> {
  return page.evaluate(
    async ([count, dy]) => {
      const { view, ground, field, selection } = drovane;
      const canvas = document.getElementById('game-canvas')!;
      const { top } = canvas.getBoundingClientRect();
      const nextFrame = () => new Promise(requestAnimationFrame);
      const send = (type: string, wx: number, wy: number, button: number, buttons: number): number => {
        const clientX = (wx - view.camX) * view.camZoom;
        const clientY = (wy - view.camY) * view.camZoom + top;
        const began = performance.now();
        canvas.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, button, buttons }));
        return performance.now() - began;
      };

      const group = field.entities.filter((e) => !e.isBuilding && !e.dead && e.side === 'player');
      for (const unit of group) Object.assign(unit, { state: 'idle', path: [], pathIdx: 0, vx: 0, vy: 0 });
      await nextFrame();
      const xs = group.map((unit) => unit.x);
      const ys = group.map((unit) => unit.y);
      send('mousedown', Math.min(...xs) - 20, Math.min(...ys) - 20, 0, 1);
      send('mousemove', Math.max(...xs) + 20, Math.max(...ys) + 20, 0, 1);
      const selectMs = send('mouseup', Math.max(...xs) + 20, Math.max(...ys) + 20, 0, 0);
      if (selection.selectedIds.size !== count) throw new Error(`The box took ${selection.selectedIds.size} units.`);

      const angles = group.map((unit) => unit.facingAngle);
      const orderMs = send('mousedown', ground.WORLD_W / 2, ground.WORLD_H / 2 + dy, 2, 2);
      const isMarked = field.effects.some((effect) => effect.type === 'move_marker' && effect.age === 0);
      const isWaiting = (i: number) =>
        group[i].x === xs[i] && group[i].y === ys[i] && group[i].facingAngle === angles[i];
      let waiting = group.map((_, i) => i);
      let frames = 0;
      let firstOffFrames = 0;
      while (waiting.length > 0 && frames < 300) {
        await nextFrame();
        frames++;
        waiting = waiting.filter(isWaiting);
        if (waiting.length < count) firstOffFrames ||= frames;
      }
      return { selectMs, orderMs, isMarked, firstOffFrames, allOffFrames: frames };
    },
    [units, below] as const,
  );
}
