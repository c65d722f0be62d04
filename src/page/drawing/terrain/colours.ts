import { type Rgb, T_BRIDGE, T_GRASS, T_WATER, type TerrainPalette, TILE } from '../../../match/world/match-setup';
import { clamp01, eased, lerp } from '../../../match/world/numbers';
import { ground } from '../../../match/world/state';
import { type GroundFields, MAX_DEPTH, SUB } from './fields';
import { GRAIN_SIZE, weaveGrain } from './grain';
import { goToRow, gridRows, noiseRows, type RowReader, valueAt } from './rows';
import { type Area, rowStart, type Sheet } from './stamps';

/**
 * A colour in one number, with red in the lowest byte, as in the picture's memory. Alpha is added when a pixel is
 * written.
 */
type Packed = number;

const OPAQUE = 0xff000000;

/** A flag that is added to a tile's kind when the beach can reach the tile. */
const COASTAL = 8;
/** How far the beach can reach inland and out to sea, in tiles. */
const BEACH_INLAND = 3;
const BEACH_AT_SEA = 2;

/** The colour of the dirt under an oil pad. */
const OIL_DIRT: Packed = pack(44, 36, 24);

/** What gives each pixel of a piece of ground its colour. */
interface GroundColours extends GroundDyes {
  waterSample: RowReader;
  shoreSample: RowReader;
  noise: Record<keyof typeof NOISES, RowReader>;
  /** The index in `grain` at which the current pixel row begins. */
  grainRow: number;
}

/** The data that all pieces of the ground share. */
export interface GroundDyes {
  fields: GroundFields;
  palette: Readonly<TerrainPalette>;
  /** The kind of each tile, plus `COASTAL` where the beach may reach. */
  kinds: Uint8Array;
  grain: Int32Array;
}

/**
 * For each noise: its lattice points per pixel, then a shift in x and y, which keeps two noises from having the same
 * pattern.
 */
const NOISES = {
  grass: [0.028, 0, 0],
  grassFine: [0.056, 0, 0],
  meadow: [0.009, 0, 0],
  depth: [0.0018, 0, 0],
  ripples: [0.06, 0, 0],
  ripplesFine: [0.102, 5.3, 8.1],
  deeps: [0.008, 0, 0],
  meander: [0.015, 0, 0],
  dirt: [0.04, 0, 0],
  sand: [0.05, 0, 0],
  surf: [0.007, 0, 0],
} as const;

export function mixDyes(fields: GroundFields, palette: Readonly<TerrainPalette>): GroundDyes {
  return { fields, palette, kinds: markCoast(fields), grain: weaveGrain(palette.detailType) };
}

export function mixColours(dyes: GroundDyes, { x, w }: Area): GroundColours {
  const noise = {} as GroundColours['noise'];
  for (const [name, [frequency, shiftX, shiftY]] of Object.entries(NOISES)) {
    noise[name as keyof typeof NOISES] = noiseRows(x, w, frequency, shiftX, shiftY);
  }
  const { waterDist, shoreDist } = dyes.fields;
  return {
    ...dyes,
    waterSample: gridRows(x, w, waterDist, ground.MAP_W, TILE),
    shoreSample: gridRows(x, w, shoreDist, ground.MAP_W * SUB, TILE / SUB),
    noise,
    grainRow: 0,
  };
}

function markCoast({ landDist, waterDist }: GroundFields): Uint8Array {
  const kinds = ground.tileMap?.slice() ?? new Uint8Array(ground.MAP_W * ground.MAP_H);
  for (let i = 0; i < kinds.length; i++) {
    const isCoast =
      (kinds[i] === T_GRASS && landDist[i] <= BEACH_INLAND) || (kinds[i] === T_WATER && waterDist[i] <= BEACH_AT_SEA);
    if (isCoast) kinds[i] |= COASTAL;
  }
  return kinds;
}

/**
 * Colours the part of the world's pixel row `y` that lies on the sheet. Colours are computed only for every second
 * pixel, and nobody sees the difference. The beach needs one for each pixel, or its narrow bands would look jagged.
 */
export function colourRow(colours: GroundColours, sheet: Sheet, y: number): void {
  goToRow(colours.waterSample, y);
  goToRow(colours.shoreSample, y);
  for (const name in colours.noise) goToRow(colours.noise[name as keyof typeof NOISES], y);
  colours.grainRow = (y & (GRAIN_SIZE - 1)) * GRAIN_SIZE;
  const { pixels } = sheet;
  const start = rowStart(sheet, y);
  const firstTile = Math.floor(y / TILE) * ground.MAP_W + sheet.x / TILE;
  const tiles = Math.ceil(sheet.w / TILE);
  for (let tx = 0, end = 1; tx < tiles; tx = end++) {
    const kind = colours.kinds[firstTile + tx];
    while (end < tiles && colours.kinds[firstTile + end] === kind) end++;
    const from = tx * TILE;
    const to = Math.min(end * TILE, sheet.w);
    if (kind === T_GRASS) colourMeadow(colours, pixels, start, from, to);
    else if (kind === T_WATER) colourSea(colours, pixels, start, from, to);
    else {
      const step = kind & COASTAL ? 1 : 2;
      for (let x = from; x < to; x += step) {
        const variation = ground.tileVariation?.[firstTile + Math.floor(x / TILE)] ?? 0;
        const colour = OPAQUE | colourAt(colours, kind, variation, x);
        pixels[start + x] = colour;
        if (step === 2) pixels[start + x + 1] = colour;
      }
    }
  }
}

function colourMeadow(colours: GroundColours, pixels: Uint32Array, start: number, from: number, to: number): void {
  for (let x = from; x < to; x += 2) {
    const colour = meadow(colours, x);
    pixels[start + x] = OPAQUE | (colour + grainAt(colours, x));
    pixels[start + x + 1] = OPAQUE | (colour + grainAt(colours, x + 1));
  }
}

function colourSea(colours: GroundColours, pixels: Uint32Array, start: number, from: number, to: number): void {
  for (let x = from; x < to; x += 2) {
    const colour = OPAQUE | water(colours, x);
    pixels[start + x] = colour;
    pixels[start + x + 1] = colour;
  }
}

function colourAt(colours: GroundColours, kind: number, variation: number, x: number): Packed {
  if (kind & COASTAL) return beach(colours, kind === (T_WATER | COASTAL), x);
  if (kind === T_WATER) return water(colours, x);
  if (kind === T_BRIDGE) return bridgeWater(colours, variation, x);
  return OIL_DIRT;
}

// ---------------------------------------------------------------- land

function grass(colours: GroundColours, x: number): Packed {
  return meadow(colours, x) + grainAt(colours, x);
}

function grainAt({ grain, grainRow }: GroundColours, x: number): number {
  return grain[grainRow + (x & (GRAIN_SIZE - 1))];
}

function meadow({ palette, noise }: GroundColours, x: number): Packed {
  const { grassRGB, grassVar } = palette;
  const n = 0.5 * valueAt(noise.grass, x) + 0.25 * valueAt(noise.grassFine, x);
  const d = valueAt(noise.meadow, x);
  return pack(
    grassRGB[0] + (n - 0.5 * d) * grassVar[0],
    grassRGB[1] + (n + 0.2 * d) * grassVar[1],
    grassRGB[2] + n * grassVar[2],
  );
}

/** Dirt and sand: one noise for all channels, weaker in green and blue. */
function soil(colour: Rgb, n: number, green: number, blue: number): Packed {
  return pack(colour[0] + n, colour[1] + green * n, colour[2] + blue * n);
}

function dirt({ palette, noise }: GroundColours, x: number): Packed {
  return soil(palette.dirtRGB, valueAt(noise.dirt, x) * palette.dirtVar[0], 0.8, 0.5);
}

function drySand({ palette, noise }: GroundColours, x: number): Packed {
  return soil(palette.drySandRGB, valueAt(noise.sand, x) * palette.drySandVar[0], 0.8, 0.6);
}

function wetSand({ palette, noise }: GroundColours, x: number): Packed {
  return soil(palette.wetSandRGB, valueAt(noise.sand, x) * palette.wetSandVar[0], 0.8, 0.5);
}

// ---------------------------------------------------------------- water

/** 0 at the shore, 1 in the deep. */
function depthAt({ waterSample, noise }: GroundColours, x: number): number {
  return clamp01((valueAt(waterSample, x) - 1 + 0.6 * valueAt(noise.depth, x)) / (MAX_DEPTH - 1));
}

/** Ripples of light in the shallows; lighter and darker areas in the deep. */
function water(colours: GroundColours, x: number): Packed {
  const { noise } = colours;
  const t = depthAt(colours, x);
  let light = 0;
  const shallowness = 1 - 2.8 * t;
  if (shallowness > 0) {
    const c1 = 1 - 2 * Math.abs(valueAt(noise.ripples, x) - 0.5);
    const c2 = 1 - 2 * Math.abs(valueAt(noise.ripplesFine, x) - 0.5);
    const caustic = 0.6 * c1 + 0.4 * c2;
    light = caustic * caustic * caustic * shallowness * 0.22;
  } else if (t > 0.4) {
    light = (valueAt(noise.deeps, x) - 0.5) * 0.2 * clamp01((t - 0.4) * 3.3);
  }
  return sea(colours.palette, t, 55 * light, 85 * light, 65 * light);
}

/** Water where the sand ends. Unlike `water`, it has no ripples of light. */
function edgeWater(colours: GroundColours, x: number): Packed {
  const w = 0.04 * valueAt(colours.noise.surf, x);
  return sea(colours.palette, depthAt(colours, x), 22 * w, 32 * w, 18 * w);
}

/**
 * The brightness of the water under a bridge deck, as a share of the usual one. This shadow is painted into the ground;
 * the deck itself is drawn later, over the ships.
 */
const DECK_SHADE = 0.75;

function bridgeWater(colours: GroundColours, variation: number, x: number): Packed {
  const { waterShore, waterDeep } = colours.palette;
  const t = depthAt(colours, x);
  const shaded = (channel: 0 | 1 | 2, tint: number) =>
    Math.round((waterShore[channel] - t * (waterShore[channel] - waterDeep[channel]) + tint) * DECK_SHADE);
  return pack(shaded(0, (variation & 0x06) >> 1), shaded(1, (variation & 0x1c) >> 2), shaded(2, variation & 0x0a));
}

function sea({ waterShore, waterDeep }: Readonly<TerrainPalette>, t: number, r: number, g: number, b: number): Packed {
  return pack(
    waterShore[0] - t * (waterShore[0] - waterDeep[0]) + r,
    waterShore[1] - t * (waterShore[1] - waterDeep[1]) + g,
    waterShore[2] - t * (waterShore[2] - waterDeep[2]) + b,
  );
}

// ---------------------------------------------------------------- the beach

/**
 * The colour near the coast: grass, dirt, dry sand, wet sand or water. These bands follow the distance from the rounded
 * coast, not the edges of the tiles, and are a little wavy. Beyond them, the tile has its own colour.
 */
function beach(colours: GroundColours, isWater: boolean, x: number): Packed {
  const s = valueAt(colours.shoreSample, x);
  if (s <= 1.65 && s >= -0.95) {
    const d = s + (valueAt(colours.noise.meander, x) - 0.45) * 0.55;
    if (isWater ? d >= -0.5 : d <= 0.8) return beachAt(colours, d, x);
  }
  return isWater ? water(colours, x) : grass(colours, x);
}

function beachAt(colours: GroundColours, d: number, x: number): Packed {
  if (d > 0.8) return grass(colours, x);
  if (d > 0.45) return blendRGB(grass(colours, x), dirt(colours, x), smoothstep(0.8, 0.35, d));
  if (d > 0.2) return dirt(colours, x);
  if (d > 0.05) return blendRGB(dirt(colours, x), drySand(colours, x), smoothstep(0.2, 0, d));
  if (d > -0.1) return blendRGB(drySand(colours, x), wetSand(colours, x), smoothstep(0.05, -0.1, d));
  if (d > -0.15) return wetSand(colours, x);
  return blendRGB(wetSand(colours, x), edgeWater(colours, x), smoothstep(-0.12, -0.45, d));
}

/** Rises smoothly from 0 at `e0` to 1 at `e1`. */
function smoothstep(e0: number, e1: number, x: number): number {
  return eased((x - e0) / (e1 - e0));
}

function blendRGB(c1: Packed, c2: Packed, t: number): Packed {
  return pack(
    lerp(c1 & 255, c2 & 255, t),
    lerp((c1 >> 8) & 255, (c2 >> 8) & 255, t),
    lerp((c1 >> 16) & 255, (c2 >> 16) & 255, t),
  );
}

function pack(r: number, g: number, b: number): Packed {
  return channel(r) | (channel(g) << 8) | (channel(b) << 16);
}

function channel(value: number): number {
  return value <= 0 ? 0 : value >= 255 ? 255 : value | 0;
}
