import type { TerrainPalette } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import { drawPlants } from './details';
import { makePainter, makeSheet, type Painter, paintPiece } from './pieces';
import { type Area, makeStamper, type Stamper } from './stamps';
import type { PaintOrder } from './workers';

/*
 * Paints pieces of the ground beside the page: a script of its own, which `workers.ts` starts several times. It hears
 * first how the land looks, then how it lies, and then one area after the other.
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
