import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Look } from '../../tools/pictures/looks';
import { shareGame } from '../play/shared-page';

const game = shareGame();

/** States that a player must see at once, although a dreadnought at rest is drawn from kept pictures. */
const IN_USE: Record<string, Look> = {
  'a tactical missile is gone': { dtAmmo: 3 },
  'an anti-air missile is gone': { samAmmo: 5 },
  'an interceptor is gone': { ammo: 5 },
  'a close-in gun fires': { cwFire: [0, 0.2] },
  'its fore guns are lost': { dead: true, hp: 0, navalTurretsLost: 1, sinkTime: 10, sinkLinger: 10 },
};

test('a dreadnought shows at once what its weapons do', async () => {
  await game.page.evaluate(async () => {
    await drovane.startSkirmish();
    drovane.clock.gameRunning = false;
  });
  assert.deepEqual(await game.page.evaluate(findUnchanged, IN_USE), []);
});

/** Runs in the page: returns the states that look like a dreadnought at rest. */
function findUnchanged(looks: Record<string, Look>): string[] {
  const { debug, drawAlone, fog, give, makeUnit } = drovane;
  const SIZE = 240;
  const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE });
  const ctx = canvas.getContext('2d', { willReadFrequently: true })!;
  fog.fogMap!.fill(2);
  debug.lodEnabled = false;
  const atRest = takePicture({});
  return Object.keys(looks).filter((name) => {
    const picture = takePicture(looks[name]);
    return countChanges(picture) < 3 || countChanges(takePicture({})) > 0;
  });

  function takePicture(look: Look): Uint8ClampedArray {
    ctx.reset();
    ctx.translate(SIZE / 2, SIZE / 2);
    drawAlone(ctx, give(makeUnit('DREADNOUGHT', 1280, 1280, 'player'), look));
    return ctx.getImageData(0, 0, SIZE, SIZE).data;
  }

  /** Counts the pixels that are clearly darker or brighter than at rest. Resampled edges differ less. */
  function countChanges(picture: Uint8ClampedArray): number {
    let count = 0;
    for (let i = 0; i < picture.length; i += 4) if (Math.abs(picture[i] - atRest[i]) > 60) count++;
    return count;
  }
}
