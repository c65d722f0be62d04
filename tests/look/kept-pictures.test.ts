import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shareGame } from '../play/shared-page';

const game = shareGame();

test('in a large window, a base looks the same with and without kept pictures', async () => {
  await game.page.setViewportSize({ width: 1536, height: 864 });
  const difference = await game.page.evaluate(async () => {
    const { advance, clock, command, debug, draw, field, fog, makeBuilding, makeUnit, startSkirmish, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    const play = async (frames: number, seconds: number) => {
      for (let i = 0; i < frames; i++) {
        clock.gameRunning = true;
        advance(seconds);
        clock.gameRunning = false;
        draw();
        await new Promise((done) => setTimeout(done));
      }
    };
    /** The picture at an eighth of its size, so that slightly softer edges don't count. */
    const look = () => {
      const pen = new OffscreenCanvas(canvas.width / 8, canvas.height / 8).getContext('2d')!;
      pen.imageSmoothingQuality = 'high';
      pen.drawImage(canvas, 0, 0, pen.canvas.width, pen.canvas.height);
      return pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height).data;
    };
    await startSkirmish({ seed: 5, mapMode: 'plains' });
    fog.noFog = true;
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    Object.assign(view, { camZoom: 1.2, camX: x - 640, camY: y - 275 });
    const tanks = [100, 140, 180].map((below) => makeUnit('TANK', x - 300, y + below, 'player'));
    command({ action: 'MOVE', unitIds: tanks.map((tank) => tank.id), wx: x + 300, wy: y + 140 });
    await play(12, 1);
    // The tanks' tracks fade away before the walls are built.
    await play(12, 5);
    for (let i = -4; i < 8; i++) {
      makeBuilding('WALL', Math.floor(x / 32) + i, Math.floor(y / 32) - 4, 'player').constructing = false;
    }
    await play(8, 1 / 60);
    const kept = look();
    debug.lodEnabled = false;
    canvas.dispatchEvent(new Event('contextrestored'));
    draw();
    debug.lodEnabled = true;
    const afresh = look();
    return Math.max(...kept.map((value, i) => Math.abs(value - afresh[i])));
  });
  assert.ok(difference < 25, `${difference}`);
});

test('a turning Mega Tank is drawn at its exact heading, even when the view is zoomed out', async () => {
  const difference = await game.page.evaluate(async () => {
    const { advance, clock, debug, draw, field, makeUnit, startSkirmish, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    await startSkirmish({ seed: 4 });
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const tank = makeUnit('MEGA_TANK', x + 250, y - 100, 'player');
    Object.assign(view, { camZoom: 0.5, camX: tank.x - view.viewW, camY: tank.y - view.viewH });
    advance(1 / 60);
    clock.gameRunning = false;
    const look = (isKept: boolean) => {
      debug.lodEnabled = isKept;
      draw();
      return canvas.getContext('2d')!.getImageData(canvas.width / 2 - 30, canvas.height / 2 - 30, 60, 60).data;
    };
    let worst = 0;
    for (let i = 0; i < 120; i++) {
      clock.animTick += 1 / 60;
      clock.gameTime += 1 / 60;
      tank.facingAngle = tank.turretAngle = 0.03 * i;
      const full = look(false);
      worst = Math.max(
        worst,
        look(true).reduce((sum, value, at) => sum + Math.abs(value - full[at]), 0),
      );
      // New kept pictures become ready only between two frames.
      await new Promise((done) => setTimeout(done));
    }
    view.camZoom = 1;
    return worst / (60 * 60 * 4);
  });
  assert.ok(difference < 4, `${difference}`);
});

test('the muzzles of a resting Tesla Tank glow in its kept picture, too', async () => {
  const [kept, full] = await game.page.evaluate(async () => {
    const { advance, clock, debug, draw, field, makeUnit, startSkirmish, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    await startSkirmish({ seed: 4 });
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const tank = makeUnit('TESLA_TANK', x + 250, y - 100, 'player');
    Object.assign(view, { camZoom: 1, camX: tank.x - view.viewW / 2, camY: tank.y - view.viewH / 2 });
    advance(1 / 60);
    clock.gameRunning = false;
    const brightness = () => {
      const { data } = canvas.getContext('2d')!.getImageData(canvas.width / 2 - 40, canvas.height / 2 - 40, 80, 80);
      return data.reduce((sum, value) => sum + value, 0) / data.length;
    };
    // The picture is taken within a few frames.
    for (let i = 0; i < 10; i++) {
      clock.animTick += 1 / 60;
      draw();
      await new Promise((done) => setTimeout(done));
    }
    const kept = brightness();
    debug.lodEnabled = false;
    draw();
    debug.lodEnabled = true;
    return [kept, brightness()];
  });
  assert.ok(Math.abs(kept - full) < 0.25, `${kept} and ${full}`);
});

test('kept pictures are right, whatever the first unit in view was doing', async () => {
  const differences = await game.page.evaluate(async () => {
    const { advance, clock, debug, draw, field, give, makeUnit, startSkirmish, view } = drovane;
    const canvas = document.getElementById('game-canvas') as HTMLCanvasElement;
    await startSkirmish({ seed: 4 });
    const { x, y } = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const look = (isKept: boolean) => {
      debug.lodEnabled = isKept;
      draw();
      return canvas.getContext('2d')!.getImageData(canvas.width / 2 - 40, canvas.height / 2 - 40, 80, 80).data;
    };
    const firstSeen = {
      // The first has just fired. The shadow of the next one's missile must not turn with the truck.
      SCUD: { zoom: 1, looks: [{ scudLoaded: false }, { scudLoaded: true, facingAngle: 2.5 }] },
      // A walking Bastion looks the same whether it fires or not.
      BASTION: { zoom: 0.7, looks: [{ vx: 1 }, { vx: 0 }, { state: 'attacking' as const }] },
    };
    const found: Record<string, number> = {};
    for (const [type, { zoom, looks }] of Object.entries(firstSeen)) {
      const unit = makeUnit(type as keyof typeof firstSeen, x + 250, y - 100, 'player');
      clock.gameRunning = true;
      advance(1 / 60);
      clock.gameRunning = false;
      if (type === 'SCUD') give(unit, { deployed: true, deployProgress: 1 });
      Object.assign(view, {
        camZoom: zoom,
        camX: unit.x - view.viewW / 2 / zoom,
        camY: unit.y - view.viewH / 2 / zoom,
      });
      for (const one of looks) {
        give(unit, one);
        // Each frame measures the art of one type, and later frames take the picture.
        for (let i = 0; i < 20; i++) {
          clock.animTick += 1 / 60;
          look(true);
          await new Promise((done) => setTimeout(done));
        }
      }
      const kept = look(true);
      const full = look(false);
      found[type] = kept.reduce((sum, value, at) => sum + Math.abs(value - full[at]), 0) / kept.length;
      unit.dead = true;
      unit.deadTimer = 99;
    }
    debug.lodEnabled = true;
    view.camZoom = 1;
    return found;
  });
  for (const [type, difference] of Object.entries(differences)) assert.ok(difference < 0.3, `${type}: ${difference}`);
});
