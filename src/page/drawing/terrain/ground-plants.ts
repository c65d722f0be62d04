/*
 * Draws grass, flowers, stumps and bushes as small vector shapes, and holds the helpers that the
 * stones use, too. Each drawing turns `look` into a shape: single bits switch between fixed
 * variants, and `trait` gives the finer differences in size, lean and colour. `tone` makes most of
 * the colours, and `blot` and `hair` put ellipses and lines on the canvas. Later shapes cover
 * earlier ones, so each thing starts with its shadow.
 */
import type { Surface2D } from '../types';
import { hash } from './noise';
import type { GroundArt } from './stamps';

/*
 * What grows on the ground. Each thing stands at (0, 0), is lit from the upper left and throws its shadow down and to
 * the right.
 */

/**
 * A number from 0 to 1 for one trait of a thing, such as its size. `look` is the thing's random byte, and `which` the
 * number of the trait.
 */
export function trait(look: number, which: number): number {
  // `which` enters all three arguments, so that the traits of one thing differ from each other. A
  // drawing that uses the same `which` twice gets the same number twice, which ties the two traits
  // together.
  return hash(look * 5 + which, look ^ (which * 37), which * 3 + 1) / 255;
}

/** A colour made lighter (or darker) by `by`, as a fill. */
export function tone(rgb: readonly number[], by: number, alpha = 1): string {
  // Callers may pass fractions and large steps: 250 + 34 becomes 255, and 36 - 42 becomes 0.
  const shade = (channel: number) => Math.max(0, Math.min(255, Math.round(channel + by)));
  return `rgba(${shade(rgb[0])},${shade(rgb[1])},${shade(rgb[2])},${alpha})`;
}

export function blot(ctx: Surface2D, x: number, y: number, rx: number, ry: number, fill: string, turn = 0): void {
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, turn, 0, 2 * Math.PI);
  ctx.fill();
}

/**
 * `points` holds x and y in turn. Three points make a curve: the middle one only pulls the line
 * towards itself, which bends blades and stems. Any other number of points is joined by straight
 * lines.
 */
export function hair(ctx: Surface2D, width: number, stroke: string, ...points: number[]): void {
  ctx.lineWidth = width;
  ctx.strokeStyle = stroke;
  ctx.beginPath();
  ctx.moveTo(points[0], points[1]);
  if (points.length === 6) ctx.quadraticCurveTo(points[2], points[3], points[4], points[5]);
  else for (let i = 2; i < points.length; i += 2) ctx.lineTo(points[i], points[i + 1]);
  ctx.stroke();
}

export const artTuft: GroundArt = (ctx, look, { bladeRGB, bladeAlpha }) => {
  blot(ctx, 0.5, 0.3, 2.6, 0.8, tone(bladeRGB, -18, 0.3));
  const blades = look & 64 ? 4 : 3;
  ctx.lineCap = 'round';
  for (let i = 0; i < blades; i++) {
    // Spreads the blades evenly from -1 (left) to 1 (right): three get -1, 0 and 1, four get -1,
    // -1/3, 1/3 and 1. The outer ones lean outwards the most. A single blade would divide by zero.
    const side = (i / (blades - 1)) * 2 - 1;
    const root = side * 1.3;
    const height = 5 + 3 * trait(look, i);
    const lean = side * 3.6 * (0.45 + 0.55 * trait(look, i + 5));
    const green = 15 * trait(look, i + 10);
    const blade = [bladeRGB[0], bladeRGB[1] + green, bladeRGB[2]];
    hair(ctx, 0.8, tone(blade, 0, bladeAlpha), root, 0, root + lean * 0.15, -height * 0.6, root + lean, -height);
    // A thinner, lighter stroke lies over the upper part of the blade. It must end at the same tip
    // as the first, or the blade would seem to fork.
    const midX = root + lean * 0.35;
    hair(
      ctx,
      0.5,
      tone(blade, 34, bladeAlpha * 0.8),
      midX,
      -height * 0.55,
      midX + lean * 0.2,
      -height * 0.8,
      root + lean,
      -height,
    );
  }
};

export const artScrub: GroundArt = (ctx, look, { patchRGB, bladeRGB, bladeAlpha }) => {
  blot(ctx, 1, 0.6, 5, 1.8, tone(patchRGB, -40, 0.3));
  const stems = look & 64 ? 5 : 4;
  for (let i = 0; i < stems; i++) {
    // Centres the row of stems on 0: four stand at -3.15, -1.05, 1.05 and 3.15.
    const root = (i - (stems - 1) / 2) * 2.1;
    const height = 3 + 3 * trait(look, i);
    const tip = root + 2.6 * (trait(look, i + 5) * 2 - 1);
    hair(ctx, 0.8, tone(bladeRGB, -12, bladeAlpha), root, 0, root, -height * 0.6, tip, -height);
    blot(ctx, tip, -height, 1.2, 0.8, tone(bladeRGB, 26, bladeAlpha), trait(look, i + 9) * 3);
  }
};

export const artDeadGrass: GroundArt = (ctx, look, { bladeRGB, bladeAlpha }) => {
  blot(ctx, 0.6, 0.2, 2.6, 0.8, tone(bladeRGB, -20, 0.2));
  for (let i = 0; i < 3; i++) {
    const root = (i - 1) * 1.4;
    const height = 1.5 + 2 * trait(look, i);
    // The tip leans up to 2.3 px to either side. The curve's middle point stays above the root, so
    // the stalk rises straight and bends near its top.
    const tip = root + 2.3 * (trait(look, i + 5) * 2 - 1);
    hair(ctx, 0.7, tone(bladeRGB, -26, bladeAlpha + 0.15), root, 0, root, -height * 0.6, tip, -height);
  }
};

/** The lowest two bits of `look` choose one of the palette's flower colours. */
export const artFlower: GroundArt = (ctx, look, { flowerColors, bladeRGB }) => {
  const size = look & 64 ? 1.5 : 1.15;
  const lean = trait(look, 1) * 1.6 - 0.8;
  blot(ctx, 0.6, 0.2, 1.4, 0.6, tone(bladeRGB, -30, 0.22));
  hair(ctx, 0.6, tone(bladeRGB, 0, 0.8), 0, 0, lean * 0.2, -2, lean, -3.4);
  const turn = trait(look, 2) * Math.PI;
  for (let petal = 0; petal < 4; petal++) {
    const angle = turn + (petal * Math.PI) / 2;
    const x = lean + Math.cos(angle) * size * 0.7;
    const y = -3.4 + Math.sin(angle) * size * 0.7;
    // A palette may have fewer than four colours: with three, a `look` that ends in binary 11
    // finds none and takes the first.
    blot(ctx, x, y, size * 0.66, size * 0.56, flowerColors[look & 3] ?? flowerColors[0], angle);
  }
  blot(ctx, lean, -3.4, size * 0.4, size * 0.4, '#fff6cf');
};

const BARK = [74, 54, 36];
const CUT = [176, 146, 100];

export const artStump: GroundArt = (ctx, look) => {
  const radius = look & 64 ? 4 : 3;
  blot(ctx, 1.6, 1.5, radius * 1.25, radius * 0.95, 'rgba(0,0,0,0.26)');
  // The two roots come before the trunk, which then covers their inner ends.
  hair(
    ctx,
    1,
    tone(BARK, -8, 0.8),
    -radius * 0.6,
    radius * 0.4,
    -radius * 1.2,
    radius * 0.8,
    -radius * 1.6,
    radius * 0.9,
  );
  hair(ctx, 1, tone(BARK, -8, 0.8), radius * 0.6, radius * 0.3, radius * 1.2, radius * 0.5, radius * 1.6, radius * 0.9);
  ctx.beginPath();
  for (let i = 0; i < 9; i++) {
    const angle = (i / 9) * 2 * Math.PI;
    // Nine corners, each at 0.94 to 1.14 times the radius, make the bark uneven. The first
    // `lineTo` of a new path only sets its start.
    const r = radius * (0.94 + 0.2 * trait(look, i));
    ctx.lineTo(Math.cos(angle) * r, Math.sin(angle) * r * 0.9);
  }
  ctx.closePath();
  ctx.fillStyle = tone(BARK, 0);
  ctx.fill();
  ctx.lineWidth = 0.6;
  ctx.strokeStyle = tone(BARK, -30);
  ctx.stroke();
  blot(ctx, -0.4, -0.5, radius * 0.74, radius * 0.66, tone(CUT, 0));
  ctx.lineWidth = 0.5;
  ctx.strokeStyle = tone(CUT, 36, 0.8);
  ctx.beginPath();
  // As y grows downwards, angles from 0.9π to 1.6π run from the left over the top: the edge that
  // faces the light.
  ctx.ellipse(-0.4, -0.5, radius * 0.66, radius * 0.58, 0, Math.PI * 0.9, Math.PI * 1.6);
  ctx.stroke();
  ctx.strokeStyle = tone(CUT, -42, 0.7);
  for (const ring of [0.24, 0.46]) {
    ctx.beginPath();
    ctx.ellipse(-0.3, -0.4, radius * ring, radius * ring * 0.88, 0, 0, 2 * Math.PI);
    ctx.stroke();
  }
  const notch = trait(look, 12) * 2 * Math.PI;
  hair(
    ctx,
    0.7,
    tone(BARK, -24),
    Math.cos(notch) * radius * 0.3,
    Math.sin(notch) * radius * 0.3,
    Math.cos(notch) * radius * 0.8,
    Math.sin(notch) * radius * 0.7,
  );
};

export const artBush: GroundArt = (ctx, look, { bushRedBase, bushGreenBase, bushBlueBase }) => {
  // Two separate bits choose width and height, which gives four shapes of bush.
  const across = look & 64 ? 6 : 4;
  const up = look & 32 ? 4 : 3;
  const leaf = [
    bushRedBase + 7 * trait(look, 1),
    bushGreenBase + 30 * trait(look, 2),
    bushBlueBase + 7 * trait(look, 3),
  ];
  blot(ctx, 1.8, 1.4, across * 1.15, up * 0.62, 'rgba(0,0,0,0.24)');
  for (let i = -1; i <= 1; i++)
    hair(ctx, 0.8, 'rgba(70,52,34,0.85)', i * 0.8, 0.8, i * 1.4, -up * 0.4, i * across * 0.45, -up * 0.9);
  for (let i = 0; i < 4; i++) {
    const x = (i / 3 - 0.5) * across * 1.25;
    // The two outer clumps sit 0.75 px lower and the inner ones 0.25 px, before their random
    // height, so that the crown is rounded. Clumps alternate between lighter and darker, which
    // keeps them apart where they overlap.
    const y = -up * (0.45 + 0.5 * trait(look, i + 4)) + Math.abs(i - 1.5) * 0.5;
    blot(ctx, x, y, across * 0.46, up * 0.56, tone(leaf, i % 2 ? -10 : 8, 0.95), trait(look, i + 8));
  }
  for (let i = 0; i < 3; i++) {
    // Subtracting 0.62 instead of 0.5 shifts the bright leaves to the left, towards the light:
    // from -0.62 to 0.38 of `across`.
    const x = (trait(look, i + 12) - 0.62) * across;
    blot(ctx, x, -up * (0.7 + 0.4 * trait(look, i + 15)), 0.7, 0.55, tone(leaf, 44, 0.7));
  }
};
