/*
 * Draws bare earth, stones, ice and the oil pad with the helpers of the plants, plus two of its
 * own: `blob` traces a wavy outline for the caller to fill or stroke, and `facet` fills a polygon
 * of chosen corners. As with the plants, `look` decides the variant and the details, and later
 * shapes cover earlier ones. `artDapple` and `artOilPad` change the transform of `ctx` and don't
 * reset it, so the caller has to restore it before the next thing is drawn.
 */
import { TILE } from '../../../match/world/match-setup';
import type { Surface2D } from '../types';
import { blot, hair, tone, trait } from './ground-plants';
import { fbm, hash, sn } from './noise';
import type { GroundArt } from './stamps';

/* Stone, earth, ice and asphalt, drawn like the plants. */

/** An outline through `points` points at steps of `step` radians. */
function blob(ctx: Surface2D, points: number, step: number, radius: (angle: number) => number): void {
  // The points have to stop just short of a full turn, or the outline would cross itself. 16 steps
  // of 0.4 end at 6.0 of about 6.28 radians, and `closePath` bridges the rest. `radius` is called
  // twice per point and must give the same result both times.
  ctx.beginPath();
  for (let i = 0; i < points; i++) {
    const angle = i * step;
    ctx.lineTo(Math.cos(angle) * radius(angle), Math.sin(angle) * radius(angle));
  }
  ctx.closePath();
}

/** Bare ground with a worn middle and some gravel. */
export const artEarth: GroundArt = (ctx, look, { patchRGB, patchAlpha, rockRGB, detailType }) => {
  // The two halves of `look`, each from 0 to 15, choose the place in the noise from which the
  // outline is read.
  const column = look & 15;
  const row = look >> 4;
  const radius = (angle: number) => 4 + 8 * fbm(2 * angle + column, row + angle, 2);
  blob(ctx, 16, 0.4, radius);
  ctx.fillStyle = tone(patchRGB, 0, patchAlpha);
  ctx.fill();
  ctx.save();
  // The worn middle is the same outline at 60 % of its size, moved to the upper left. The
  // `restore` below keeps the cracks and the gravel from being shrunk as well.
  ctx.translate(-1.2, -1);
  ctx.scale(0.6, 0.6);
  blob(ctx, 16, 0.4, radius);
  ctx.fillStyle = tone(patchRGB, 22, patchAlpha * 0.7);
  ctx.fill();
  ctx.restore();
  if (detailType === 'scrub') {
    hair(ctx, 0.5, tone(patchRGB, -50, 0.5), -4, -1, -1, 0.5, 2, -1.5);
    hair(ctx, 0.5, tone(patchRGB, -50, 0.4), 0, 2.5, 2, 1.6, 4, 2.6);
  }
  for (let i = 0; i < 3; i++) {
    const x = trait(look, i) * 9 - 4.5;
    const y = trait(look, i + 4) * 7 - 3.5;
    blot(ctx, x + 0.4, y + 0.4, 1, 0.6, 'rgba(0,0,0,0.25)');
    blot(ctx, x, y, 0.9, 0.6, tone(rockRGB, 6, 0.85));
  }
};

export const artBoulder: GroundArt = (ctx, look, { rockRGB }) => {
  const size = look & 64 ? 3.6 : 2.6;
  blot(ctx, size * 0.4, size * 0.4, size * 1.2, size * 0.65, 'rgba(0,0,0,0.28)');
  const x: number[] = [];
  const y: number[] = [];
  for (let i = 0; i < 7; i++) {
    const angle = (i / 7) * 2 * Math.PI + 0.3;
    const r = size * (0.85 + 0.35 * trait(look, i));
    x.push(Math.cos(angle) * r);
    // Flattens the outline to 0.6 of its height and lifts it a little, so that the stone is seen
    // at a slant and its shadow shows below.
    y.push(Math.sin(angle) * r * 0.6 - size * 0.2);
  }
  // The whole stone gets a middle tone first. The two faces drawn later leave it visible at the
  // right, between corners 6, 0, 1 and the ridge.
  facet(ctx, x, y, [0, 1, 2, 3, 4, 5, 6], tone(rockRGB, -22));
  // Corner 7 is the stone's ridge, inside the outline. The face above it is lit, the one below it is dark.
  x.push(-size * 0.1);
  y.push(-size * 0.1);
  facet(ctx, x, y, [3, 4, 5, 6, 7], tone(rockRGB, 24));
  facet(ctx, x, y, [1, 2, 3, 7], tone(rockRGB, -44));
};

/**
 * `corners` holds indexes into `x` and `y`, in the order in which the outline runs. This lets the
 * faces share corners, so that no gap opens between them.
 */
function facet(ctx: Surface2D, x: number[], y: number[], corners: number[], fill: string): void {
  ctx.beginPath();
  for (const corner of corners) ctx.lineTo(x[corner], y[corner]);
  ctx.closePath();
  ctx.fillStyle = fill;
  ctx.fill();
}

export const artPebble: GroundArt = (ctx, look, { rockRGB }) => {
  const r = 0.8 + 0.6 * trait(look, 1);
  blot(ctx, 0.5, 0.5, r * 1.1, r * 0.7, 'rgba(0,0,0,0.25)');
  blot(ctx, 0, 0, r, r * 0.7, tone(rockRGB, -8));
  blot(ctx, -r * 0.25, -r * 0.2, r * 0.5, r * 0.3, tone(rockRGB, 30));
};

export const artShorePebble: GroundArt = (ctx, look, { rockRGB }) => {
  const r = 0.5 + 1.5 * trait(look, 1);
  blot(ctx, 0, 0, r, r / 2, tone([rockRGB[0] + 10, rockRGB[1] + 5, rockRGB[2]], 0, 0.32));
};

/** A soft shadow, so that wide meadows don't look the same everywhere. */
export const artDapple: GroundArt = (ctx, look, { dappleRGB, dappleAlpha }) => {
  const r = 10 + 7 * trait(look, 1);
  // Turning before scaling squashes the circle first and then turns the resulting oval, in one of
  // four directions from 0 to 1.5 radians.
  ctx.rotate((look & 3) * 0.5);
  ctx.scale(1, 0.65);
  const shade = ctx.createRadialGradient(0, 0, r * 0.3, 0, 0, r);
  shade.addColorStop(0, tone(dappleRGB, 0, dappleAlpha));
  // The shade fades to the same colour at alpha 0, so the corners of the square, which lie outside
  // the circle, stay clear.
  shade.addColorStop(1, tone(dappleRGB, 0, 0));
  ctx.fillStyle = shade;
  ctx.fillRect(-r, -r, 2 * r, 2 * r);
};

const ICE = [132, 164, 208];

export const artIce: GroundArt = (ctx, look) => {
  for (let arm = 0; arm < 6; arm++) {
    const angle = (arm * Math.PI) / 3 + 0.16 * trait(look, arm);
    const length = 3 + 2 * trait(look, arm + 6);
    // A point at `share` of the arm's length, `turn` radians beside it. The twigs run from halfway
    // along the arm to points at 0.8 of its length on either side.
    const along = (share: number, turn: number) => [
      Math.cos(angle + turn) * length * share,
      Math.sin(angle + turn) * length * share * 0.82,
    ];
    hair(ctx, 0.7, tone(ICE, 0, 0.3), 0, 0, ...along(1, 0));
    hair(ctx, 0.5, tone(ICE, 0, 0.3), ...along(0.8, 0.35), ...along(0.5, 0));
    hair(ctx, 0.5, tone(ICE, 0, 0.3), ...along(0.8, -0.35), ...along(0.5, 0));
  }
  blot(ctx, 0, 0, 0.8, 0.7, 'rgba(246,250,255,0.9)');
};

export const artFrost: GroundArt = (ctx, look, { patchRGB }) => {
  // 13 steps of 0.5 also end at 6.0 radians, just short of a full turn.
  blob(ctx, 13, 0.5, (angle) => 5 + 7 * sn(2 * angle + (look & 15), look >> 4));
  ctx.fillStyle = tone(patchRGB, 0, 0.06);
  ctx.fill();
  ctx.lineWidth = 0.6;
  ctx.strokeStyle = tone(ICE, 20, 0.22);
  ctx.stroke();
  for (let i = 0; i < 2; i++) {
    const x = trait(look, i + 2) * 8 - 4;
    const y = trait(look, i + 5) * 6 - 3;
    hair(ctx, 0.5, 'rgba(255,255,255,0.8)', x - 1.2, y, x + 1.2, y);
    hair(ctx, 0.5, 'rgba(255,255,255,0.8)', x, y - 1.2, x, y + 1.2);
  }
};

/** A piece of ice that the water has left on the shore. The highest two bits of `look` decide its size. */
export const artFloe: GroundArt = (ctx, look) => {
  // The sizes are 2, 3.5, 5 and 6.5.
  const size = 2 + 1.5 * (look >> 6);
  ctx.beginPath();
  ctx.moveTo(-size, 0);
  ctx.lineTo(-size * 0.3, -size * 0.55);
  ctx.lineTo(size, -size * 0.25);
  ctx.lineTo(size * 0.4, size * 0.5);
  ctx.closePath();
  ctx.fillStyle = 'rgba(214,230,244,0.75)';
  ctx.fill();
  hair(ctx, 0.6, 'rgba(255,255,255,0.6)', -size, 0, -size * 0.3, -size * 0.55, size, -size * 0.25);
};

/** An oil pad around the tile's middle: asphalt with a yellow cross, held by four bolts. */
export const artOilPad: GroundArt = (ctx, look) => {
  // Moves the origin from the tile's middle to its upper left corner, from which all positions
  // below are counted.
  ctx.translate(-TILE / 2, -TILE / 2);
  ctx.fillStyle = '#141311';
  ctx.fillRect(2, 2, 28, 28);
  for (let i = 0; i < 8; i++) {
    // A random byte shifted by 7 is 0 or 1, so a speck is 1 or 2 px wide. Its place is 3 + (0 to
    // 24), at most 27, so even a wide one ends at 29, inside the asphalt's edge at 30.
    const size = 1 + (hash(look, i, 5) >> 7);
    ctx.fillStyle = i & 1 ? 'rgba(255,255,255,0.09)' : 'rgba(120,104,80,0.22)';
    ctx.fillRect(3 + ((hash(look, i, 3) * 25) >> 8), 3 + ((hash(i, look, 4) * 25) >> 8), size, size);
  }
  ctx.fillStyle = '#c9a227';
  ctx.fillRect(4, 15, 24, 2);
  ctx.fillRect(15, 4, 2, 24);
  for (const x of [3, 27]) for (const y of [3, 27]) blot(ctx, x, y, 1.5, 1.5, '#8a8a86');
};
