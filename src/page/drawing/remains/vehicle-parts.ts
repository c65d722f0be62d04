import type { SlotColor } from '../../../match/world/match-setup';
import { box, disc, oval, shape } from '../brush';
import { gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import { around, bolts, dots, litLip, litSector, STUB, tornEdge } from './piece-marks';
import {
  drawVehPart_aabarrel,
  drawVehPart_fueldrum,
  drawVehPart_prismhead,
  drawVehPart_radardish,
  drawVehPart_rocket,
  drawVehPart_rocketpod,
  drawVehPart_sensordome,
  drawVehPart_spade,
  drawVehPart_sparewheel,
  drawVehPart_stowagebin,
  drawVehPart_teslacoil,
  drawVehPart_warhead,
} from './vehicle-fittings';

type PiecePainter = (ctx: Surface2D, sc: SlotColor) => void;

/** The painter of each piece. It draws the piece as large as on a main battle tank. */
const VEH_PART_ART: Readonly<Record<string, PiecePainter>> = {
  tyre: drawVehPart_tyre,
  sprocket: drawVehPart_sprocket,
  skirt: drawVehPart_skirt,
  fender: drawVehPart_fender,
  glacis: drawVehPart_glacis,
  door: drawVehPart_door,
  bonnet: drawVehPart_bonnet,
  bumper: drawVehPart_bumper,
  plate: drawVehPart_plate,
  roadwheel: drawVehPart_roadwheel,
  hatch: drawVehPart_hatch,
  enginedeck: drawVehPart_enginedeck,
  exhaust: drawVehPart_exhaust,
  radardish: drawVehPart_radardish,
  rocketpod: drawVehPart_rocketpod,
  aabarrel: drawVehPart_aabarrel,
  prismhead: drawVehPart_prismhead,
  sensordome: drawVehPart_sensordome,
  rocket: drawVehPart_rocket,
  teslacoil: drawVehPart_teslacoil,
  warhead: drawVehPart_warhead,
  sparewheel: drawVehPart_sparewheel,
  spade: drawVehPart_spade,
  fueldrum: drawVehPart_fueldrum,
  stowagebin: drawVehPart_stowagebin,
};

/** Draws a piece of a vehicle around the current origin. An unknown `partId` is drawn as a torn plate. */
export function drawVehPartArt(ctx: Surface2D, partId: string, sc: SlotColor): void {
  const painter = Object.hasOwn(VEH_PART_ART, partId) ? VEH_PART_ART[partId] : drawVehPart_plate;
  painter(ctx, sc);
}

// ---------------------------------------------------------------- running gear

const WHEEL_NUTS = around(5, 1.55);

/** A wheel with its tyre, lying flat. */
function drawVehPart_tyre(ctx: Surface2D, { dcol }: SlotColor): void {
  disc(ctx, '#171717', 0, 0, 4.2);
  ctx.strokeStyle = '#343434';
  ctx.lineWidth = 0.8;
  ctx.setLineDash(TREAD);
  ctx.beginPath();
  ctx.arc(0, 0, 3.7, 0, 2 * Math.PI);
  ctx.stroke();
  ctx.setLineDash(SOLID);
  litSector(ctx, 4.2);
  disc(ctx, dcol, 0, 0, 2.2);
  disc(ctx, '#9aa0a6', 0, 0, 0.9);
  dots(ctx, '#c4c9ce', 0.3, WHEEL_NUTS);
}

const TREAD = [1.1, 0.8];
const SOLID: number[] = [];

const TEETH = 10;
const LIGHTENING_HOLES = around(6, 1.75);

/** The toothed wheel that drives a track. */
function drawVehPart_sprocket(ctx: Surface2D): void {
  ctx.fillStyle = '#2b2b2b';
  ctx.beginPath();
  for (let i = 0; i < TEETH; i++) {
    const angle = (i * 2 * Math.PI) / TEETH;
    ctx.moveTo(3 * Math.cos(angle - 0.2), 3 * Math.sin(angle - 0.2));
    ctx.lineTo(4.5 * Math.cos(angle - 0.1), 4.5 * Math.sin(angle - 0.1));
    ctx.lineTo(4.5 * Math.cos(angle + 0.1), 4.5 * Math.sin(angle + 0.1));
    ctx.lineTo(3 * Math.cos(angle + 0.2), 3 * Math.sin(angle + 0.2));
  }
  ctx.fill();
  disc(ctx, '#262626', 0, 0, 3.4);
  disc(ctx, '#555a5f', 0, 0, 2.7);
  dots(ctx, '#1c1c1c', 0.5, LIGHTENING_HOLES);
  disc(ctx, '#9aa0a6', 0, 0, 0.9);
  litSector(ctx, 3.4);
}

const HUB_BOLTS = around(5, 1.5);

/** One of the wheels inside a track. */
function drawVehPart_roadwheel(ctx: Surface2D): void {
  disc(ctx, '#181818', 0, 0, 3.6);
  litSector(ctx, 3.6);
  disc(ctx, '#46494d', 0, 0, 2.2);
  disc(ctx, '#8b9096', 0, 0, 0.9);
  dots(ctx, '#23262a', 0.32, HUB_BOLTS);
}

// ---------------------------------------------------------------- skin

/** A piece of side skirt, torn at one end and bent at the other. */
function drawVehPart_skirt(ctx: Surface2D, { col }: SlotColor): void {
  shape(ctx, col, -8.5, -2, 4.6, -2, 8.5, -0.9, 8, 3, 4.4, 2, -7.9, 2, -7.2, 1, -8.2, 0.1, -7.4, -0.9);
  litLip(ctx, -8, -2, 12.6, 1);
  shape(ctx, 'rgba(0,0,0,0.28)', 4.6, -2, 8.5, -0.9, 8, 3, 4.4, 2);
  box(ctx, 'rgba(0,0,0,0.38)', -3.6, -2, 0.5, 4);
  box(ctx, 'rgba(0,0,0,0.38)', 0.7, -2, 0.5, 4);
  for (const x of [-6.2, -1.6, 2.6]) box(ctx, STUB, x, -3, 1.3, 1.4);
  tornEdge(ctx, -8.5, -2, -7.4, -0.9, -8.2, 0.1, -7.2, 1, -7.9, 2);
}

/** A mudguard with its marker light. */
function drawVehPart_fender(ctx: Surface2D, { col, dcol }: SlotColor): void {
  ctx.fillStyle = col;
  ctx.beginPath();
  ctx.moveTo(-5, -2.5);
  ctx.lineTo(1.4, -2.5);
  ctx.quadraticCurveTo(4.8, -2.3, 5, 2.5);
  ctx.lineTo(2.5, 2.5);
  ctx.quadraticCurveTo(2.3, 1.1, 0.6, 1.1);
  ctx.lineTo(-4.5, 1.1);
  ctx.lineTo(-3.7, 0);
  ctx.lineTo(-4.7, -1);
  ctx.closePath();
  ctx.fill();
  litLip(ctx, -4.7, -2.5, 6.6, 0.9);
  box(ctx, dcol, -4.3, 0.3, 5.2, 0.8);
  box(ctx, '#ffb347', 2.5, -1.1, 1.2, 1.1);
  tornEdge(ctx, -5, -2.5, -4.7, -1, -3.7, 0, -4.5, 1.1);
}

/** The thick front plate, with the hole of the shot that destroyed the tank. */
function drawVehPart_glacis(ctx: Surface2D, { col, lcol, dcol }: SlotColor): void {
  shape(ctx, col, -6.1, -3.5, 6.1, -3.5, 7.5, 1.8, 7.5, 3.5, -7.5, 3.5, -7.5, 1.8);
  const alpha = ctx.globalAlpha;
  ctx.globalAlpha = alpha * 0.45;
  shape(ctx, lcol, -6.1, -3.5, 6.1, -3.5, 7, 0, -7, 0);
  ctx.globalAlpha = alpha;
  disc(ctx, 'rgba(46,28,16,0.8)', 1.3, -0.6, 1.9);
  disc(ctx, '#0b0908', 1.3, -0.6, 1.1);
  box(ctx, dcol, -7.5, 2.1, 15, 1.4);
  bolts(ctx, -5.2, -2.5, 5.2, -2.5);
}

/** A cab's door with its window. */
function drawVehPart_door(ctx: Surface2D, { col, dcol }: SlotColor): void {
  gfxRR(ctx, -4.2, -3.2, 8.4, 6.4, 1, col);
  litLip(ctx, -3.8, -3.2, 7.6, 0.8);
  gfxRR(ctx, -2.7, -2.3, 6, 2.7, 0.5, '#151b21');
  shape(ctx, 'rgba(200,228,245,0.5)', -1.6, -2.1, -0.2, -2.1, -1.3, 0.2, -2.5, 0.2);
  box(ctx, '#b8bdc2', 1.6, 1.7, 1.8, 0.6);
  box(ctx, dcol, -4.2, -2.6, 0.9, 5.2);
  box(ctx, 'rgba(0,0,0,0.3)', -3, 1, 6.6, 0.4);
}

/** A bonnet with its ventilation slats. */
function drawVehPart_bonnet(ctx: Surface2D, { col }: SlotColor): void {
  shape(ctx, col, -5.4, -3.5, 5.4, -3.5, 6, 2.6, 4.1, 1.9, 2.4, 3.4, 0.5, 2.3, -1.6, 3.5, -3.5, 2.2, -6, 3);
  litLip(ctx, -5.4, -3.5, 10.8, 0.9);
  box(ctx, 'rgba(0,0,0,0.3)', -0.25, -3.5, 0.5, 5.8);
  box(ctx, '#1b1e22', 1.3, -1.8, 3.4, 3);
  for (const y of [-1.3, -0.4, 0.5]) box(ctx, 'rgba(255,255,255,0.3)', 1.6, y, 2.8, 0.35);
  tornEdge(ctx, 6, 2.6, 4.1, 1.9, 2.4, 3.4, 0.5, 2.3, -1.6, 3.5, -3.5, 2.2, -6, 3);
}

/** A steel bumper, bent by the blast, with a headlight and a tow eye. */
function drawVehPart_bumper(ctx: Surface2D, { col }: SlotColor): void {
  shape(ctx, '#50555b', -7, -1.9, 0, -0.5, 7, -1.9, 7, 0.5, 0, 1.9, -7, 0.5);
  shape(ctx, 'rgba(255,255,255,0.18)', -7, -1.9, 0, -0.5, 7, -1.9, 7, -1.2, 0, 0.2, -7, -1.2);
  disc(ctx, '#fff2cc', 5.2, -0.4, 0.95);
  disc(ctx, '#16181b', -5.2, -0.4, 0.95);
  shape(ctx, col, -1.5, -0.4, 0, -0.1, 1.5, -0.4, 1.5, 1.2, 0, 1.5, -1.5, 1.2);
}

/** A torn piece of the hull's skin. The weld across it is a thin line: anything broader would look like a gap. */
function drawVehPart_plate(ctx: Surface2D, { col, dcol }: SlotColor): void {
  shape(
    ctx,
    col,
    -4.5,
    -2.4,
    -1.6,
    -3.5,
    3.5,
    -3.2,
    4.5,
    -0.4,
    4,
    2,
    2.4,
    1.4,
    1.2,
    3.2,
    -0.4,
    2,
    -1.8,
    3.5,
    -3,
    2.1,
    -4.2,
    2.5,
  );
  shape(ctx, 'rgba(255,255,255,0.16)', -4.5, -2.4, -1.6, -3.5, 3.5, -3.2, 3.7, -2.4, -1.5, -2.6, -4.5, -1.4);
  box(ctx, 'rgba(0,0,0,0.35)', -4.3, -0.5, 8.6, 0.4);
  box(ctx, dcol, -2.7, 1.1, 4.6, 0.9);
  bolts(ctx, -3.1, -1.5, 0.6, -1.9, 3.1, -1.5);
  tornEdge(ctx, 4, 2, 2.4, 1.4, 1.2, 3.2, -0.4, 2, -1.8, 3.5, -3, 2.1, -4.2, 2.5);
}

/** A round lid. */
function drawVehPart_hatch(ctx: Surface2D, { col, dcol }: SlotColor): void {
  disc(ctx, dcol, 0, 0, 3);
  disc(ctx, col, 0, 0, 2.3);
  litSector(ctx, 2.3);
  box(ctx, '#22262a', -1.3, -0.35, 2.6, 0.7);
  box(ctx, STUB, -0.9, 2.4, 1.8, 1.2);
}

/** The grille over the engine. */
function drawVehPart_enginedeck(ctx: Surface2D): void {
  box(ctx, '#1d2024', -4.5, -3.2, 9, 6.4);
  for (const y of [-1.9, -0.8, 0.3, 1.4]) box(ctx, 'rgba(255,255,255,0.26)', -4, y, 7, 0.5);
  box(ctx, '#6b7078', -4.5, -3.2, 9, 0.8);
  box(ctx, '#6b7078', -4.5, 2.4, 9, 0.8);
  tornEdge(ctx, 4.5, -3.2, 3.4, -1.6, 4.4, 0, 3.4, 1.6, 4.5, 3.2);
}

/** A pipe with soot in its mouth. */
function drawVehPart_exhaust(ctx: Surface2D): void {
  oval(ctx, '#675a4e', 0, 0, 1.7, 4.2);
  oval(ctx, 'rgba(255,255,255,0.18)', -0.8, 0.2, 0.5, 3);
  oval(ctx, '#12100e', 0, -3.2, 1.1, 0.8);
  box(ctx, '#3c3630', -1.6, 1.7, 3.2, 0.8);
}
