import { SCORCH_RADIUS } from '../../../match/effects/kinds';
import { isOutOfSight } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import { TAU } from '../../../match/world/numbers';
import { roll } from '../../../match/world/random';
import type { Effect } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { disc, shape } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import { isOnBridge } from '../terrain/bridges';
import type { Picture, Surface2D } from '../types';

/*
 * Burnt ground. There are twelve pictures, each baked when it is first drawn. Every scorch is drawn from one of them,
 * turned by the scorch's seed and sized by its severity.
 */

/** A picture shows a scorch of this radius in world px, at twice the resolution, to stay sharp at full zoom. */
const SCORCH_BAKE_R = 40;
const SCORCH_BAKE_RES = 2;
/** Nothing is painted beyond this many radii. */
const SCORCH_REACH = 1.5;
/** Half a picture's side: the reach and a margin for ragged edges. */
const SCORCH_BAKE_HALF = 128;
const SCORCH_VARIANTS = 4;
/** A scorch is drawn with half the radius that its `scorchR` gives. */
const SCORCH_DRAW_SCALE = 0.5;

/**
 * By severity: the chance of a crater, the least and greatest radius of its bowl as shares of the scorch's, and the
 * fewest and most streaks.
 */
const SCORCH_BANDS = [
  { maxR: 20, crater: 0.3, c0: 0.25, c1: 0.32, s0: 8, s1: 16 },
  { maxR: 45, crater: 0.8, c0: 0.3, c1: 0.45, s0: 4, s1: 16 },
  { maxR: Number.POSITIVE_INFINITY, crater: 1, c0: 0.42, c1: 0.5, s0: 10, s1: 16 },
] as const;

/** The proportions of one picture; sizes are fractions of its radius. */
interface ScorchRecipe {
  crater: boolean;
  craterR: number;
  streaks: number;
  body: number;
  wobble: number;
  flecks: number;
  /** The share of flecks that are earth; the rest are soot. */
  soil: number;
  ash: number;
  halo: number;
}

type Draw = () => number;

const SCORCH_SPRITES: Picture[][] = SCORCH_BANDS.map(() => []);

/** Every scorch in view on the ground, or on the bridges. */
export function drawScorches(onBridges: boolean): void {
  const { ctx } = surface;
  const base = ctx.getTransform();
  turned.left = TURNED_PER_FRAME;
  for (const ef of field.effects) {
    if (ef.type !== 'scorch') continue;
    const p = ef.age / ef.maxLife;
    if (!(p >= 0 && p < 1)) continue;
    const r = ef.scorchR ?? SCORCH_RADIUS;
    const drawnR = r * SCORCH_DRAW_SCALE;
    if (!isInView(ef.x, ef.y, Math.max(100, SCORCH_REACH * drawnR)) || isOnBridge(ef) !== onBridges) continue;
    // A scorch out of sight would tell the player of a kill there.
    if (isOutOfSight(ef.x, ef.y)) continue;
    const alpha = Math.min(1, 3 * ef.age) * (p > 0.75 ? 1 - (p - 0.75) / 0.25 : 1);
    if (alpha <= 0) continue;
    const x = ef.x - view.camX;
    const y = ef.y - view.camY;
    const half = (SCORCH_BAKE_HALF / SCORCH_BAKE_RES) * (drawnR / SCORCH_BAKE_R);
    ctx.globalAlpha = alpha;
    const copy = turnedScorch(ef, r, half, base);
    if (copy) {
      ctx.setTransform(1, 0, 0, 1, 0, 0);
      const left = Math.round(x * base.a + base.e - copy.width / 2);
      ctx.drawImage(copy, left, Math.round(y * base.d + base.f - copy.height / 2));
    } else {
      ctx.translate(x, y);
      paintScorch(ctx, ef, r, half);
    }
    ctx.setTransform(base);
  }
  ctx.globalAlpha = 1;
}

/** Paints a scorch around the surface's origin. */
function paintScorch(ctx: Surface2D, { seed }: Effect, r: number, half: number): void {
  ctx.rotate(seed);
  ctx.drawImage(scorchSprite(scorchBand(r), scorchVariantIdx(seed)), -half, -half, 2 * half, 2 * half);
}

/**
 * A scorch as the screen shows it. Copying this is ten times as fast as turning and sizing the scorch's picture again.
 */
interface TurnedScorch {
  picture: Picture;
  seed: number;
  r: number;
  /** Screen pixels for each world pixel. */
  scale: number;
}

const MOST_TURNED = 256;
const TURNED_PER_FRAME = 2;

/**
 * The copies by effect record, and how many more may be made in this frame. Records are reused, so a copy may belong to
 * an earlier effect.
 */
const turned = { copies: new Map<Effect, TurnedScorch>(), left: 0 };

whenPicturesAreLost(() => {
  for (const band of SCORCH_SPRITES) band.length = 0;
  turned.copies.clear();
});

/** Side of the greatest copy in screen pixels; few scorches are larger. */
const LARGEST_TURNED = 160;

/**
 * The copy of a scorch, made now if it is missing or out of date; null when the caller has to paint the scorch itself.
 */
function turnedScorch(ef: Effect, r: number, half: number, { a: scale, b }: DOMMatrix): Picture | null {
  // The picture's corners are empty, so the art can turn without needing a larger square.
  const side = 2 * Math.ceil(half * scale);
  // `b` isn't 0 while a strong shake turns the view.
  if (b !== 0 || side > LARGEST_TURNED) return null;
  const { copies } = turned;
  const known = copies.get(ef);
  if (known && known.seed === ef.seed && known.r === r && known.scale === scale) return known.picture;
  if (turned.left-- <= 0) return null;
  const { picture, ctx } = makePicture(side, side);
  ctx.translate(side / 2, side / 2);
  ctx.scale(scale, scale);
  paintScorch(ctx, ef, r, half);
  if (copies.size >= MOST_TURNED) copies.clear();
  copies.set(ef, { picture, seed: ef.seed, r, scale });
  return picture;
}

function scorchBand(r: number): number {
  if (r === 45) return 1;
  const band = SCORCH_BANDS.findIndex(({ maxR }) => r < maxR);
  return band < 0 ? SCORCH_BANDS.length - 1 : band;
}

function scorchVariantIdx(seed: number): number {
  const h = Math.abs(Math.sin(seed * 127.1) * 43758.5453);
  return Math.floor((h - Math.floor(h)) * SCORCH_VARIANTS) % SCORCH_VARIANTS;
}

/** Bakes all scorch pictures in advance. */
export function bakeScorches(): void {
  for (let band = 0; band < SCORCH_BANDS.length; band++) {
    for (let variant = 0; variant < SCORCH_VARIANTS; variant++) scorchSprite(band, variant);
  }
}

function scorchSprite(band: number, variant: number): Picture {
  return (SCORCH_SPRITES[band][variant] ??= bakeVariant(band, variant));
}

function bakeVariant(band: number, variant: number): Picture {
  const rng = scorchRng(9001 + 100 * band + 17 * variant);
  return scorchBake(scorchRecipe(band, rng), rng);
}

/** Random numbers from a fixed seed, so that the pictures are the same in every match and on every machine. */
function scorchRng(seed: number): Draw {
  const dice = { state: seed };
  return () => roll(dice);
}

/** The order of the random numbers decides how every picture looks. */
function scorchRecipe(band: number, rng: Draw): ScorchRecipe {
  const B = SCORCH_BANDS[band];
  const crater = rng() < B.crater;
  return {
    crater,
    craterR: B.c0 + (B.c1 - B.c0) * rng(),
    streaks: Math.round(B.s0 + (B.s1 - B.s0) * rng()),
    body: 0.74 + 0.12 * rng(),
    wobble: 0.25 + 0.12 * rng(),
    flecks: Math.round(16 + 14 * rng()),
    soil: crater ? 0.45 : 0.12,
    ash: Math.round(3 + 4 * rng()),
    halo: 0.4 + 0.1 * rng(),
  };
}

/** Makes a closed, ragged outline the current path. */
function scorchBlob(g: Surface2D, rng: Draw, cx: number, cy: number, r: number, wobble: number, n: number): void {
  const [a, b, c, d] = [TAU * rng(), TAU * rng(), TAU * rng(), TAU * rng()] as const;
  g.beginPath();
  for (let i = 0; i < n; i++) {
    const t = (TAU * i) / n;
    const waves =
      0.5 * Math.sin(2 * t + a) + 0.3 * Math.sin(3 * t + b) + 0.2 * Math.sin(5 * t + c) + 0.12 * Math.sin(8 * t + d);
    const at = r * (1 + wobble * waves) * (0.94 + 0.12 * rng());
    g.lineTo(cx + at * Math.cos(t), cy + at * Math.sin(t));
  }
  g.closePath();
}

function scorchBake(P: ScorchRecipe, rng: Draw): Picture {
  const { picture, ctx: g } = makePicture(2 * SCORCH_BAKE_HALF, 2 * SCORCH_BAKE_HALF);
  const c = SCORCH_BAKE_HALF;
  const r = SCORCH_BAKE_R * SCORCH_BAKE_RES;

  const halo = g.createRadialGradient(c, c, 0, c, c, 1.35 * r);
  halo.addColorStop(0, `rgba(20,15,10,${P.halo})`);
  halo.addColorStop(0.55, `rgba(20,15,10,${P.halo * 0.6})`);
  halo.addColorStop(1, 'rgba(20,15,10,0)');
  disc(g, halo, c, c, 1.35 * r);

  for (let i = 0; i < P.streaks; i++) {
    const a = TAU * rng();
    const length = r * (1 + 0.5 * rng());
    const w = r * (0.06 + 0.07 * rng());
    const [cos, sin] = [Math.cos(a), Math.sin(a)];
    const [x, y] = [c + 0.3 * r * cos, c + 0.3 * r * sin];
    const paint = `rgba(14,11,8,${0.3 + 0.2 * rng()})`;
    shape(g, paint, x - w * sin, y + w * cos, x + w * sin, y - w * cos, c + length * cos, c + length * sin);
  }

  scorchBlob(g, rng, c, c, r * P.body, P.wobble, 60);
  g.fillStyle = 'rgba(18,14,10,0.58)';
  g.fill();

  if (P.crater) bakeCrater(g, rng, c, r * P.craterR);
  else {
    scorchBlob(g, rng, c, c, 0.34 * r, 0.3, 40);
    g.fillStyle = 'rgba(8,6,4,0.82)';
    g.fill();
  }

  for (let i = 0; i < P.flecks; i++) {
    const a = TAU * rng();
    const d = r * (0.55 + 0.95 * rng());
    const size = Math.max(0.8, r * (0.018 + 0.03 * rng()));
    const paint = rng() < P.soil ? 'rgba(128,104,72,0.78)' : 'rgba(12,10,8,0.78)';
    disc(g, paint, c + d * Math.cos(a), c + d * Math.sin(a), size);
  }
  for (let i = 0; i < P.ash; i++) {
    const a = TAU * rng();
    const d = r * 0.5 * rng();
    disc(g, 'rgba(165,155,145,0.35)', c + d * Math.cos(a), c + d * Math.sin(a), Math.max(0.8, 0.03 * r));
  }
  return picture;
}

/** The light comes from the upper left: it falls on that part of the rim and on the opposite wall of the bowl. */
function bakeCrater(g: Surface2D, rng: Draw, c: number, b: number): void {
  g.save();
  scorchBlob(g, rng, c, c, 1.3 * b, 0.18, 44);
  g.fillStyle = 'rgba(96,78,54,0.62)';
  g.fill();
  g.clip();
  shape(g, 'rgba(175,152,112,0.45)', c - 3 * b, c + 3 * b, c + 3 * b, c - 3 * b, c - 3 * b, c - 3 * b);
  g.restore();

  g.save();
  scorchBlob(g, rng, c, c, b, 0.14, 44);
  g.fillStyle = 'rgba(22,17,12,0.9)';
  g.fill();
  g.clip();
  const light = g.createLinearGradient(c - b, c - b, c + b, c + b);
  light.addColorStop(0, 'rgba(0,0,0,0.45)');
  light.addColorStop(0.55, 'rgba(0,0,0,0)');
  light.addColorStop(0.5501, 'rgba(150,126,92,0)');
  light.addColorStop(1, 'rgba(150,126,92,0.4)');
  g.fillStyle = light;
  g.fillRect(c - 1.5 * b, c - 1.5 * b, 3 * b, 3 * b);
  g.restore();
}
