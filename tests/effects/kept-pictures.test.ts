import assert from 'node:assert/strict';
import { test } from 'node:test';
import { view } from '../../src/match/world/state';
import {
  askForPicture,
  beginKeptPictures,
  drawKept,
  endKeptPictures,
  keepPicture,
  keptPicture,
} from '../../src/page/drawing/effects/kept-pictures';

test('a picture is kept once it is drawn often, and never drawn after it was closed', (t) => {
  t.after(() => Reflect.deleteProperty(globalThis, 'OffscreenCanvas'));
  let made = 0;
  let closed = 0;
  globalThis.OffscreenCanvas = class {
    constructor(
      public width: number,
      public height: number,
    ) {}
    getContext = () => ({ canvas: this });
    transferToImageBitmap() {
      made++;
      const { width, height } = this;
      return { width, height, isClosed: false, close: closePicture };
    }
  } as unknown as typeof OffscreenCanvas;
  function closePicture(this: { isClosed: boolean }) {
    this.isClosed = true;
    closed++;
  }
  const drawImage = (picture: ImageBitmap & { isClosed?: boolean }) => assert.ok(!picture.isClosed);
  const ctx = { drawImage } as unknown as CanvasRenderingContext2D;
  Object.assign(view, { camZoom: 1, renderDpr: 1 });

  const owner = {};
  const draw = (id: number) => {
    let picture = keptPicture(owner, id);
    if (!picture && askForPicture(owner, id, 250, 250)) picture = keepPicture(owner, id, 250, 250, () => {});
    if (picture) drawKept(ctx, picture, 0, 0);
    return picture !== undefined;
  };
  beginKeptPictures();
  assert.ok(!draw(0));
  for (let i = 0; i < 20; i++) draw(0);
  assert.ok(draw(0));
  assert.equal(made, 1);
  for (let id = 1; id < 600; id++) {
    beginKeptPictures();
    for (let i = 0; i < 20; i++) draw(id);
    draw(id - 1);
  }
  assert.ok(closed > 0 && made - closed < 300);
  endKeptPictures();
  assert.ok(!draw(9999), 'no kept picture is drawn after `endKeptPictures`');
});
