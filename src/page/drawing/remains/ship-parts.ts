import type { SlotColor } from '../../../match/world/match-setup';
import { box, disc, oval, seg, shape } from '../brush';
import type { Surface2D } from '../types';
import { litLip, STUB, tornEdge, tornWire } from './piece-marks';

type PiecePainter = (ctx: Surface2D, sc: SlotColor) => void;

/** The painter of each piece. It draws the piece as large as on the type of ship that the piece belongs to. */
const SHIP_PART_ART: Readonly<Record<string, PiecePainter>> = {
  plate: drawShipPart_plate,
  mast: drawShipPart_mast,
  funnel: drawShipPart_funnel,
  deckgun: drawShipPart_deckgun,
  torpedotube: drawShipPart_torpedotube,
  vls: drawShipPart_vls,
  bridge: drawShipPart_bridge,
  sail: drawShipPart_sail,
  diveplane: drawShipPart_diveplane,
  sternengine: drawShipPart_sternengine,
  ductedfan: drawShipPart_ductedfan,
};

/** Draws a piece torn off a ship, around the current origin. An unknown `partId` is drawn as torn plating. */
export function drawShipPartArt(ctx: Surface2D, partId: string, sc: SlotColor): void {
  const painter = Object.hasOwn(SHIP_PART_ART, partId) ? SHIP_PART_ART[partId] : drawShipPart_plate;
  painter(ctx, sc);
}

/** Torn plating, with the stripe of the waterline across it. */
function drawShipPart_plate(ctx: Surface2D, { col }: SlotColor): void {
  shape(ctx, col, -5.2, -3, -2, -4.1, 4.2, -3.6, 5.2, -0.4, 4.4, 2, 2.6, 1.4, 1.4, 4, -0.6, 2.4, -2.4, 4.1, -4.4, 2);
  shape(ctx, 'rgba(255,255,255,0.18)', -5.2, -3, -2, -4.1, 4.2, -3.6, 4.4, -2.7, -1.9, -3.1, -5, -2);
  shape(ctx, 'rgba(0,0,0,0.4)', -5, -0.8, 5.1, -0.8, 4.8, 0.9, -4.7, 0.9);
  tornEdge(ctx, 5.2, -0.4, 4.4, 2, 2.6, 1.4, 1.4, 4, -0.6, 2.4, -2.4, 4.1, -4.4, 2);
}

/** A mast whose radar has stopped. */
function drawShipPart_mast(ctx: Surface2D): void {
  seg(ctx, '#aab1b8', 1, 0, -2.5, 0, 2.5);
  seg(ctx, '#aab1b8', 0.7, -3, -1.6, 3, -1.6);
  seg(ctx, '#aab1b8', 0.7, -2.2, -0.2, 2.2, -0.2);
  seg(ctx, '#aab1b8', 0.7, -1.4, 1.1, 1.4, 1.1);
  seg(ctx, '#dfe4e9', 1.1, -2.6, 1.2, 2.6, -2.2);
  disc(ctx, '#6d747c', 0, -0.5, 0.9);
  box(ctx, '#24272b', -1, 2, 2, 1.3);
}

function drawShipPart_funnel(ctx: Surface2D): void {
  shape(ctx, '#1f2225', -2.6, 2.4, 2.6, 2.4, 3, 5, 1.2, 4.2, 0, 5.4, -1.4, 4.2, -2.8, 5);
  oval(ctx, '#6e757d', 0, 0, 3, 4);
  oval(ctx, '#0f1113', 0, -0.4, 1.9, 2.7);
  oval(ctx, 'rgba(255,255,255,0.2)', -2.2, -0.6, 0.5, 2);
}

function drawShipPart_deckgun(ctx: Surface2D): void {
  disc(ctx, '#202327', 0, 0, 5.8);
  disc(ctx, '#858c94', 0, 0, 5);
  for (const y of [-2, 0.6]) box(ctx, '#4c535b', 1, y, 11, 1.4);
  litLip(ctx, -3, -4, 6, 1);
  disc(ctx, '#6b727a', -1, 0, 1.8);
}

function drawShipPart_torpedotube(ctx: Surface2D): void {
  box(ctx, '#1f2225', -1.6, 1, 3.2, 2.2);
  box(ctx, '#7b828a', -4, -1.5, 8, 3);
  litLip(ctx, -4, -1.5, 8, 0.8);
  for (const x of [-3.4, 3.4]) disc(ctx, '#121417', x, 0, 1.1);
}

/** A block of launch cells, all still loaded. */
function drawShipPart_vls(ctx: Surface2D): void {
  box(ctx, '#1b1e21', -8.4, -7, 2, 14);
  box(ctx, '#6f767e', -7, -8, 14, 16);
  ctx.strokeStyle = '#3b4148';
  ctx.lineWidth = 0.8;
  ctx.strokeRect(-7, -8, 14, 16);
  for (const y of [-5.1, 0, 5.1]) {
    for (const x of [-3.4, 3.4]) {
      box(ctx, '#17191c', x - 2.5, y - 2, 5, 4);
      disc(ctx, '#5e6b3c', x, y, 1.6);
      disc(ctx, '#a3ad7c', x, y, 0.7);
    }
  }
}

/** The ship's command bridge, in the owner's colours. */
function drawShipPart_bridge(ctx: Surface2D, { acol, lcol }: SlotColor): void {
  shape(ctx, '#1b1e21', -9, 7, 9, 7, 9.4, 10.4, 5, 9.4, 1, 10.8, -4, 9.4, -9.2, 10.6);
  box(ctx, acol, -9, -9, 18, 18);
  ctx.strokeStyle = 'rgba(255,255,255,0.25)';
  ctx.lineWidth = 0.7;
  ctx.strokeRect(-9, -9, 18, 18);
  box(ctx, lcol, -6.5, -6.5, 13, 13);
  box(ctx, '#2e4a6b', -6.5, -6.5, 13, 4.2);
  for (let x = -5.6; x < 5; x += 2.4) box(ctx, '#cfe6f7', x, -5.6, 1.6, 1.5);
  box(ctx, '#3b6088', -3, -0.8, 6, 5);
  disc(ctx, '#dde3e8', 0, 1.7, 1.6);
  for (const x of [-6, 4]) box(ctx, '#596068', x, 3.4, 2, 2.4);
}

function drawShipPart_sail(ctx: Surface2D, { acol }: SlotColor): void {
  shape(ctx, '#17191c', -7.5, -3.4, -8.9, -2, -7.9, 0, -9, 2, -7.5, 3.4);
  ctx.fillStyle = acol;
  ctx.beginPath();
  ctx.roundRect(-7.5, -4, 15, 8, [0, 4, 4, 0]);
  ctx.fill();
  litLip(ctx, -7.2, -4, 11, 1);
  disc(ctx, '#1c1f23', 2.4, 0, 1.1);
  disc(ctx, '#9aa2aa', 2.4, 0, 0.5);
  disc(ctx, '#1c1f23', -1.6, 0, 0.9);
}

function drawShipPart_diveplane(ctx: Surface2D, { lcol }: SlotColor): void {
  box(ctx, lcol, -2.5, -0.8, 5, 1.6);
  litLip(ctx, -2.5, -0.8, 5, 0.5);
  box(ctx, '#202327', -3.4, -0.5, 1.2, 1);
}

function drawShipPart_sternengine(ctx: Surface2D): void {
  box(ctx, '#3d434a', -2, -2, 4, 4);
  litLip(ctx, -2, -2, 4, 0.8);
  disc(ctx, '#0f1113', 1.9, 0, 0.9);
  tornWire(ctx, -2, 0.6, -3.4, 1.4, -4.2, 0.6);
}

/** A ducted fan whose blades have stopped. */
function drawShipPart_ductedfan(ctx: Surface2D): void {
  disc(ctx, '#7a8189', 0, 0, 8);
  disc(ctx, '#22262a', 0, 0, 6.9);
  for (let i = 0; i < 8; i++) {
    const angle = (i * Math.PI) / 4 + 0.2;
    seg(ctx, 'rgba(255,255,255,0.12)', 0.5, 0, 0, 6.9 * Math.cos(angle), 6.9 * Math.sin(angle));
  }
  for (let i = 0; i < 4; i++) {
    const angle = (i * Math.PI) / 2 + 0.5;
    seg(ctx, '#9aa2aa', 1.7, 0, 0, 6.4 * Math.cos(angle), 6.4 * Math.sin(angle));
  }
  disc(ctx, STUB, 0, 0, 1.9);
  tornWire(ctx, -7.4, 2.8, -9.4, 4, -8.8, 5.6);
}
