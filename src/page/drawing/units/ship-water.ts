import { WAKE_GEO } from '../../../match/effects/marks';
import type { Unit } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { disc, oval } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { drawStill, enterShip, type ShipPainter } from './ship-pictures';

const FOAM = 'rgba(236,248,255,1)';

/**
 * Draws the bow wave and the wash under a moving ship. They don't depend on its speed, so the ship needs only one
 * cached picture while it moves.
 */
export function drawShipWater(e: Unit, s: Point): void {
  const hull = WAKE_GEO[e.type];
  if (!hull) return;
  const { ctx } = surface;
  const { beam, bow, stern } = hull;
  if (e.type !== 'ACV') drawStill(e, s, WATER, bowWavesOf(e.type), 0, 0, Math.max(WAVE_BEAMS * beam, bow));
  ctx.save();
  enterShip(ctx, e, s);
  ctx.fillStyle = FOAM;
  if (e.type === 'PT_BOAT') drawSpray(ctx, e.id, bow, beam / 2);
  drawWash(ctx, e.id, beam, stern);
  ctx.restore();
}

/**
 * The `ring` for `drawStill`, in multiples of the ship's `beam`: large enough for the bow waves to fit in the picture.
 */
const WAVE_BEAMS = 2;

/** Water looks the same around the ships of every side. */
const WATER: UnitLook = {
  col: '',
  lcol: '',
  acol: '',
  sc: SLOT_COLORS[0],
  moving: true,
  alpha: 1,
  crashShadowOff: false,
};

/** Bow waves cover much water and never change, so each type has a picture of them. */
const bowWaves = new Map<UnitType, ShipPainter>();

function bowWavesOf(type: UnitType): ShipPainter {
  let paint = bowWaves.get(type);
  if (!paint) bowWaves.set(type, (paint = (ctx) => paintBowWaves(ctx, type)));
  return paint;
}

function paintBowWaves(ctx: Surface2D, type: UnitType): void {
  const { beam, bow, len } = WAKE_GEO[type]!;
  ctx.fillStyle = FOAM;
  for (const side of [-1, 1]) drawBowWave(ctx, side, beam, bow, 0.3 * len + 4);
  ctx.globalAlpha = 1;
}

/** Two crests: one close to the hull, and a fainter one further out and further back. */
function drawBowWave(ctx: Surface2D, side: number, beam: number, bow: number, length: number): void {
  const half = beam / 2;
  const out = (share: number) => side * (half + share * beam);
  ctx.globalAlpha = 0.5;
  ctx.beginPath();
  ctx.moveTo(bow + 2, 0);
  ctx.quadraticCurveTo(bow - 0.2 * length, out(0.3), bow - length, out(0.42));
  ctx.quadraticCurveTo(bow - 0.3 * length, out(0.05), bow - 1, side);
  ctx.closePath();
  ctx.fill();
  ctx.globalAlpha = 0.2;
  ctx.beginPath();
  ctx.moveTo(bow - 0.4 * length, out(0.25));
  ctx.quadraticCurveTo(bow - 1.2 * length, out(0.7), bow - 2 * length, out(0.9));
  ctx.quadraticCurveTo(bow - 1.1 * length, out(0.35), bow - 0.5 * length, out(0.15));
  ctx.closePath();
  ctx.fill();
}

function drawSpray(ctx: Surface2D, id: number, bow: number, half: number): void {
  for (let i = 0; i < 5; i++) {
    const phase = 11 * clock.gameTime + 1.3 * i + 0.7 * id;
    const side = i % 2 === 0 ? -1 : 1;
    ctx.globalAlpha = 0.55 * (0.4 + 0.6 * Math.abs(Math.sin(phase + 1)));
    const y = side * (half + 3 + 1.4 * i + 1.5 * Math.sin(phase));
    disc(ctx, FOAM, bow - 1 - 2.4 * i, y, 1 + 1.8 * Math.abs(Math.sin(phase)));
  }
}

/** The ship's id shifts the phase, so that neighbouring ships don't have the same wash. */
function drawWash(ctx: Surface2D, id: number, beam: number, stern: number): void {
  for (let i = 0; i < 5; i++) {
    const phase = 6 * clock.gameTime + 1.9 * i + 0.7 * id;
    const r = beam * (0.14 + 0.05 * Math.sin(phase));
    ctx.globalAlpha = 0.3 + 0.14 * Math.sin(1.3 * phase);
    oval(ctx, FOAM, -stern - beam * (0.05 + 0.05 * i), 0.2 * beam * Math.sin(phase), 1.2 * r, r);
  }
}
