import { T_GRASS, T_OIL, type TerrainPalette, TILE } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { type GroundFields, SUB } from './fields';
import { artBush, artDeadGrass, artFlower, artScrub, artStump, artTuft } from './ground-plants';
import {
  artBoulder,
  artDapple,
  artEarth,
  artFloe,
  artFrost,
  artIce,
  artOilPad,
  artPebble,
  artShorePebble,
} from './ground-stones';
import { hash, sn, tileByte } from './noise';
import { drawAhead, type GroundArt, type Stamper, stamp, tint } from './stamps';

/** The tile that is being decorated. The same record is used for all tiles. */
interface Spot {
  tx: number;
  ty: number;
  /** The tile's own random byte. */
  v: number;
  /** Its top-left corner in world pixels. */
  x: number;
  y: number;
}

interface Detail {
  /** The kind of land on which the detail appears; all kinds when absent. */
  climate?: TerrainPalette['detailType'];
  grows(v: number): boolean;
  art: GroundArt;
  lay(stamper: Stamper, spot: Spot, art: GroundArt): void;
}

/** In the order of painting; a tile gets every detail that grows on it. */
const DETAILS: readonly Detail[] = [
  { climate: 'grass', grows: (v) => (v & 7) !== 0, art: artTuft, lay: layTufts },
  { climate: 'scrub', grows: (v) => (v & 7) < 3, art: artScrub, lay: layAt(8, 15, 8, 15, 4) },
  { climate: 'frost', grows: (v) => (v & 7) < 2, art: artDeadGrass, lay: layAt(6, 15, 6, 15, 4) },
  { climate: 'frost', grows: (v) => (v & 15) === 2, art: artIce, lay: layAt(10, 14, 10, 14, 3) },
  { climate: 'frost', grows: (v) => (v & 15) === 4, art: artFrost, lay: layAt(8, 12, 8, 12, 4) },
  { grows: (v) => (v & 31) === 5, art: artEarth, lay: layAt(8, 15, 8, 15, 4) },
  { grows: (v) => (v & 15) === 8 || (v & 15) === 9, art: artBoulder, lay: layRocks },
  { grows: (v) => (v & 31) === 10, art: artDapple, lay: layDapple },
  { grows: (v) => (v & 15) === 3, art: artFlower, lay: layFlowers },
  { grows: (v) => (v & 31) === 6, art: artStump, lay: layStump },
  { grows: (v) => (v & 63) === 7, art: artBush, lay: layBushes },
];

function suits({ climate }: Detail, { palette }: Stamper): boolean {
  return !climate || climate === palette.detailType;
}

/** Draws the pictures of all that grows on this kind of land in advance, instead of when they are first needed. */
export function drawPlants(stamper: Stamper): void {
  for (const detail of DETAILS) if (suits(detail, stamper)) drawAhead(stamper, detail.art);
}

const spot: Spot = { tx: 0, ty: 0, v: 0, x: 0, y: 0 };

/**
 * Draws all small things on a row of tiles, as far as the sheet shows them. Things can reach onto neighbouring tiles,
 * so those on the tiles around the sheet are drawn, too.
 */
export function decorateRow(stamper: Stamper, { landDist, shoreDist }: GroundFields, ty: number): void {
  shore = shoreDist;
  const { x, w } = stamper.sheet;
  const end = Math.min(Math.ceil((x + w) / TILE) + 1, ground.MAP_W);
  for (let tx = Math.max(x / TILE - 1, 0); tx < end; tx++) {
    const kind = getTile(tx, ty);
    if (kind !== T_GRASS && kind !== T_OIL) continue;
    const i = ty * ground.MAP_W + tx;
    spot.tx = tx;
    spot.ty = ty;
    spot.v = tileByte(tx, ty);
    spot.x = tx * TILE;
    spot.y = ty * TILE;
    if (kind === T_OIL) {
      stamp(stamper, artOilPad, hash(tx, ty, 71), spot.x + TILE / 2, spot.y + TILE / 2);
      continue;
    }
    for (const detail of DETAILS) {
      if (suits(detail, stamper) && detail.grows(spot.v)) detail.lay(stamper, spot, detail.art);
    }
    if (landDist[i] > 0 && landDist[i] <= 1.5) layShore(stamper, spot);
    layOilFringes(stamper, spot);
  }
}

// ---------------------------------------------------------------- on the grass

let shore: Float32Array = new Float32Array(0);

/**
 * Plants grow only where `shoreDist` is at least this. The rounded coast cuts corners off grass tiles, and nothing may
 * grow in the water there.
 */
const TIDE = 0.5;

/** Puts something on the ground unless sand or water lies there. */
function plant(stamper: Stamper, art: GroundArt, look: number, x: number, y: number): void {
  const cell = TILE / SUB;
  const column = Math.min(Math.floor(x / cell), ground.MAP_W * SUB - 1);
  const row = Math.min(Math.floor(y / cell), ground.MAP_H * SUB - 1);
  if (shore[row * ground.MAP_W * SUB + column] >= TIDE) stamp(stamper, art, look, x, y);
}

/** Places a thing on the tile by the tile's byte: its low bits decide x, the shifted ones y. */
function layAt(x: number, maskX: number, y: number, maskY: number, shift: number): Detail['lay'] {
  return (stamper, { tx, ty, v, x: left, y: top }, art) =>
    plant(stamper, art, hash(tx, ty, v), left + x + (v & maskX), top + y + ((v >> shift) & maskY));
}

/** A whole number from `lo` to `hi`, chosen by the byte `h`. */
function between(lo: number, hi: number, h: number): number {
  return lo + ((h * (hi - lo + 1)) >> 8);
}

function layTufts(stamper: Stamper, { tx, ty, v, x, y }: Spot, art: GroundArt): void {
  const clumps = (v & 3) === 1 ? 2 : 1;
  for (let i = 0; i < clumps; i++) {
    const across = between(4, 28, hash(tx, ty, 11 + i) ^ v);
    const down = between(8, 29, hash(ty, tx, 17 + i) ^ (v >> 1));
    plant(stamper, art, hash(tx, ty, 23 + i), x + across, y + down);
  }
}

function layRocks(stamper: Stamper, { tx, ty, v, x, y }: Spot, art: GroundArt): void {
  const left = x + between(8, 21, hash(tx, ty, 31) ^ v);
  const top = y + between(8, 21, hash(ty, tx, 32) ^ v);
  const look = hash(tx, ty, 33);
  plant(stamper, art, look, left, top);
  const pebbles = v >= 128 ? 3 : 2;
  for (let i = 0; i < pebbles; i++) {
    const turn = (look / 256 + i / pebbles) * 2 * Math.PI;
    const h = hash(tx + i, ty, 34 + i);
    const away = between(5, 8, h);
    stamp(
      stamper,
      artPebble,
      h,
      left + Math.round(Math.cos(turn) * away),
      top + Math.round(Math.sin(turn) * away * 0.7),
    );
  }
}

function layDapple(stamper: Stamper, { tx, ty, x, y }: Spot, art: GroundArt): void {
  const across = between(0, 19, hash(tx, ty, 41));
  const down = between(0, 19, hash(ty, tx, 42));
  plant(stamper, art, hash(tx, ty, 43), x + 6 + across, y + 6 + down);
}

function layFlowers(stamper: Stamper, { tx, ty, v, x, y }: Spot, art: GroundArt): void {
  for (let k = 0; k < 3; k++) {
    const h = hash(tx + k * 7, ty + k * 3, 51 + k) ^ v;
    // The look's low bits tell which of the three colours it is.
    const look = (h & 0xfc) | k;
    plant(stamper, art, look, x + 4 + (h & 28), y + 5 + ((h >> 3) & 28));
  }
}

function layStump(stamper: Stamper, { tx, ty, v, x, y }: Spot, art: GroundArt): void {
  const across = between(8, 23, hash(tx, ty, 61) ^ v);
  const down = between(8, 23, hash(ty, tx, 62) ^ v);
  plant(stamper, art, hash(tx, ty, 63), x + across, y + down);
}

function layBushes(stamper: Stamper, { tx, ty, v, x, y }: Spot, art: GroundArt): void {
  const bushes = v & 64 ? 2 : 1;
  for (let i = 0; i < bushes; i++) {
    const across = 2 + ((hash(tx, ty, 66 + i) ^ v) % 28);
    const down = 2 + ((hash(ty, tx, 68 + i) ^ v) % 28);
    plant(stamper, art, hash(tx, ty, 70 + i), x + across, y + down);
  }
}

// ---------------------------------------------------------------- at the water and beside oil

function layShore(stamper: Stamper, { tx, ty, v, x, y }: Spot): void {
  for (let i = 0; i < 4; i++) {
    const h = hash(tx + i * 5, ty + i * 11, 81 + i) ^ v;
    stamp(stamper, artShorePebble, h, x + 2 + (h & 28), y + 16 + ((h >> 4) & 15));
  }
  if (stamper.palette.detailType !== 'frost' || (v & 7) >= 2) return;
  stamp(stamper, artFloe, v, x + 6 + (v & 14), y + 16 + ((v >> 3) & 7));
}

const FRINGE_RGB = [90, 70, 40];
const FRINGE_ALPHA = 0.25;

/** Worn dirt along the edges that an oil pad shares with the grass. */
function layOilFringes({ sheet }: Stamper, { tx, ty, x, y }: Spot): void {
  const north = getTile(tx, ty - 1) === T_OIL;
  const south = getTile(tx, ty + 1) === T_OIL;
  const west = getTile(tx - 1, ty) === T_OIL;
  const east = getTile(tx + 1, ty) === T_OIL;
  if (!north && !south && !west && !east) return;
  for (let i = 0; i < TILE; i++) {
    const down = raggedDepth(x + i, ty);
    const across = raggedDepth(y + i, tx);
    if (north) tint(sheet, x + i, y, 1, down, FRINGE_RGB, FRINGE_ALPHA);
    if (south) tint(sheet, x + i, y + TILE - down, 1, down, FRINGE_RGB, FRINGE_ALPHA);
    if (west) tint(sheet, x, y + i, across, 1, FRINGE_RGB, FRINGE_ALPHA);
    if (east) tint(sheet, x + TILE - across, y + i, across, 1, FRINGE_RGB, FRINGE_ALPHA);
  }
}

/** 4 to 7 pixels, changing gradually along the edge, so that it looks like worn ground. */
function raggedDepth(along: number, row: number): number {
  return 4 + Math.min(3, Math.floor(4 * sn(along * 0.4, row + 0.5)));
}
