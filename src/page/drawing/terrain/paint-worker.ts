import type { TerrainPalette } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import { drawPlants } from './details';
import { makePainter, makeSheet, type Painter, paintPiece } from './pieces';
import { type Area, makeStamper, type Stamper } from './stamps';
import type { PaintOrder } from './workers';

/*
 * A worker that paints pieces of the ground; `workers.ts` starts several. It is sent the palette first, then the map
 * with its distances, and then one area after the other.
 */

let stamper: Stamper;
let painter: Painter;

addEventListener('message', ({ data }: MessageEvent<TerrainPalette | PaintOrder | Area>) => {
  if ('detailType' in data) {
    stamper = makeStamper(makeSheet(), data);
    drawPlants(stamper);
  } else if ('fields' in data) {
    Object.assign(ground, data.ground);
    painter = makePainter(stamper, data.fields);
  } else {
    const work = paintPiece(painter, data);
    let step = work.next();
    while (!step.done) step = work.next();
    postMessage(step.value, { transfer: [step.value.full, step.value.half] });
  }
});
