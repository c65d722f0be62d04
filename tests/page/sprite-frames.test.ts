import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { loadFrames } from '../../src/page/drawing/sprites/decoding';
import type { SpritePicture } from '../../src/page/drawing/types';

const { fetch } = globalThis;
after(() => Object.assign(globalThis, { fetch }));

/** Like the browser's own decoder, it knows its tracks only some time after all data has arrived. */
class LateDecoder {
  completed = Promise.resolve();
  tracks = {
    selectedTrack: null as { frameCount: number } | null,
    ready: new Promise<void>((resolve) => {
      setTimeout(() => {
        this.tracks.selectedTrack = { frameCount: 3 };
        resolve();
      });
    }),
  };
  decode = async ({ frameIndex }: { frameIndex: number }) => ({ image: { frameIndex, close: () => {} } });
  close() {}
}

test('an animated picture is split into all its frames', async () => {
  Object.assign(globalThis, {
    fetch: async () => new Response(''),
    ImageDecoder: LateDecoder,
    createImageBitmap: async ({ frameIndex }: { frameIndex: number }) => frameIndex,
  });
  const frames: SpritePicture[] = [];
  await loadFrames('radar', 'radar.webp', frames);
  assert.deepEqual(frames, [0, 1, 2]);
});
