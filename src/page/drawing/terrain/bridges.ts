import { T_BRIDGE, T_GRASS, T_OIL, type TerrainPalette, TILE } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { ground } from '../../../match/world/state';
import { getTile, tileOf } from '../../../match/world/tiles';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { tone } from './ground-plants';
import { hash as bHash } from './noise';

/** Decks per row of the picture. A wider picture might be too large for a graphics card. */
const BRIDGE_ATLAS_COLS = 64;

/** Things this near to a deck count as lying on it, in world pixels. */
const LYING_REACH = 16;

/** Whether something at this place lies on a deck, at least in part. */
export function isOnBridge({ x, y }: Readonly<Point>): boolean {
  if (surface.bridgeTiles.length === 0) return false;
  const right = tileOf(x + LYING_REACH);
  const bottom = tileOf(y + LYING_REACH);
  for (let ty = tileOf(y - LYING_REACH); ty <= bottom; ty++) {
    for (let tx = tileOf(x - LYING_REACH); tx <= right; tx++) if (getTile(tx, ty) === T_BRIDGE) return true;
  }
  return false;
}

/** Lists the bridges and paints each deck into its own cell of a small picture. */
export function bakeBridges(palette: Readonly<TerrainPalette>): void {
  const { tileMap, MAP_W } = ground;
  const tiles: number[] = [];
  for (let i = 0; tileMap && i < tileMap.length; i++) if (tileMap[i] === T_BRIDGE) tiles.push(i);
  surface.bridgeTiles = tiles;
  if (tiles.length === 0) return;
  const columns = Math.min(tiles.length, BRIDGE_ATLAS_COLS);
  const { picture, ctx } = makePicture(columns * TILE, Math.ceil(tiles.length / columns) * TILE);
  for (let k = 0; k < tiles.length; k++) {
    ctx.save();
    ctx.translate((k % columns) * TILE, Math.floor(k / columns) * TILE);
    ctx.beginPath();
    ctx.rect(0, 0, TILE, TILE);
    ctx.clip();
    const tx = tiles[k] % MAP_W;
    const ty = Math.floor(tiles[k] / MAP_W);
    const isTurned = runsEast(tx, ty);
    // Mirrored on the cell's diagonal, a road from north to south runs from west to east.
    if (isTurned) ctx.transform(0, 1, 1, 0, 0, 0);
    drawDeck(ctx, lookAround(tx, ty, isTurned), palette);
    ctx.restore();
  }
  surface.bridgeAtlasCols = columns;
  surface.bridgeOverlayCanvas = picture;
}

whenPicturesAreLost(() => {
  if (surface.bridgeOverlayCanvas) bakeBridges(surface.cachedPal!);
});

/** What lies beyond a side of the deck. */
type Beyond = 'bridge' | 'land' | 'water';

/**
 * A bridge tile, painted as if its road ran from north to south. If the road runs from west to east, the painting is
 * mirrored, and `north` is the tile's west side.
 */
interface Deck {
  tx: number;
  ty: number;
  north: Beyond;
  south: Beyond;
  west: Beyond;
  east: Beyond;
  /** The x of the road's left and right edges, in px. Barriers take up the rest of the tile. */
  left: number;
  right: number;
}

const BARRIER = 4;

/**
 * Whether the road runs from west to east. A road runs in the direction in which the bridge joins land at both ends. If
 * this is true of both directions or of neither, the road follows the bridge's longer side.
 */
function runsEast(tx: number, ty: number): boolean {
  const [west, east] = [tilesBeyond(tx, ty, -1, 0), tilesBeyond(tx, ty, 1, 0)];
  const [north, south] = [tilesBeyond(tx, ty, 0, -1), tilesBeyond(tx, ty, 0, 1)];
  const [midX, midY] = [tx + ((east - west) >> 1), ty + ((south - north) >> 1)];
  const joinsEast = beyond(tx - west - 1, midY) === 'land' && beyond(tx + east + 1, midY) === 'land';
  const joinsSouth = beyond(midX, ty - north - 1) === 'land' && beyond(midX, ty + south + 1) === 'land';
  return joinsEast === joinsSouth ? west + east > north + south : joinsEast;
}

/** How many more tiles of the bridge follow in a direction. */
function tilesBeyond(tx: number, ty: number, dx: number, dy: number): number {
  let tiles = 0;
  while (beyond(tx + (tiles + 1) * dx, ty + (tiles + 1) * dy) === 'bridge') tiles++;
  return tiles;
}

function lookAround(tx: number, ty: number, isTurned: boolean): Deck {
  const at = (x: number, y: number) => (isTurned ? beyond(tx + y, ty + x) : beyond(tx + x, ty + y));
  const west = at(-1, 0);
  const east = at(1, 0);
  return {
    tx,
    ty,
    north: at(0, -1),
    south: at(0, 1),
    west,
    east,
    left: west === 'bridge' ? 0 : BARRIER,
    right: east === 'bridge' ? TILE : TILE - BARRIER,
  };
}

function beyond(tx: number, ty: number): Beyond {
  const kind = getTile(tx, ty);
  if (kind === T_BRIDGE) return 'bridge';
  return kind === T_GRASS || kind === T_OIL ? 'land' : 'water';
}

function drawDeck(ctx: Surface2D, deck: Deck, palette: Readonly<TerrainPalette>): void {
  ctx.fillStyle = '#3c3c3c';
  ctx.fillRect(deck.left, 0, deck.right - deck.left, TILE);
  drawGrain(ctx, deck);
  drawWear(ctx, deck);
  if (deck.west === 'bridge' && deck.east === 'bridge') drawCentreLine(ctx);
  if (deck.west !== 'bridge') drawBarrier(ctx);
  if (deck.east !== 'bridge') mirrored(ctx, drawBarrier);
  drawKerbs(ctx, deck);
  drawDrains(ctx, deck);
  drawRamps(ctx, deck, palette);
}

function mirrored(ctx: Surface2D, draw: (ctx: Surface2D) => void): void {
  ctx.save();
  ctx.translate(TILE, 0);
  ctx.scale(-1, 1);
  draw(ctx);
  ctx.restore();
}

function drawGrain(ctx: Surface2D, { tx, ty, left, right }: Deck): void {
  const light = new Path2D();
  const dark = new Path2D();
  for (let y = 0; y < TILE; y += 2) {
    for (let x = left; x < right; x += 2) {
      const h = bHash(x + 41 * tx, y + 59 * ty, 7);
      if (h < 40) light.rect(x, y, 2, 2);
      else if (h > 230) dark.rect(x, y, 2, 2);
    }
  }
  ctx.fillStyle = 'rgba(255,255,255,0.05)';
  ctx.fill(light);
  ctx.fillStyle = 'rgba(0,0,0,0.1)';
  ctx.fill(dark);
}

/** Draws repaired patches, a stain and cracks, at places that depend on the tile's hashes. */
function drawWear(ctx: Surface2D, { tx, ty }: Deck): void {
  const h = (salt: number) => bHash(tx, ty, salt);
  const x = (salt: number) => 6 + (h(salt) * 12) / 256;
  drawPatch(ctx, x(11), x(12) - 2, 8 + (h(13) & 3), 6 + (h(14) & 3), 0.06);
  if (h(15) > 100) drawPatch(ctx, x(16), x(17) + 4, 8 + (h(18) & 3), 6 + (h(19) & 3), 0.035);
  if (h(0) > 120) {
    ctx.fillStyle = 'rgba(14,13,12,0.35)';
    ctx.beginPath();
    ctx.ellipse(x(20) + 4, x(21) + 2, 3, 2.5, 0, 0, 2 * Math.PI);
    ctx.fill();
  }
  ctx.lineWidth = 0.6;
  ctx.strokeStyle = 'rgba(16,16,16,0.55)';
  if (h(22) > 60) drawCrack(ctx, x(23), x(24), x(25) + 4, x(26) + 3, x(27) + 6, x(28) + 8);
  if (h(29) > 140) drawCrack(ctx, x(30) + 3, x(31) + 6, x(32) + 7, x(33) + 2);
}

function drawPatch(ctx: Surface2D, x: number, y: number, w: number, h: number, alpha: number): void {
  ctx.fillStyle = `rgba(255,255,255,${alpha})`;
  ctx.fillRect(Math.round(x), Math.round(y), w, h);
  ctx.lineWidth = 0.5;
  ctx.strokeStyle = 'rgba(0,0,0,0.22)';
  ctx.strokeRect(Math.round(x), Math.round(y), w, h);
}

function drawCrack(ctx: Surface2D, ...points: number[]): void {
  ctx.beginPath();
  for (let i = 0; i < points.length; i += 2) ctx.lineTo(points[i], points[i + 1]);
  ctx.stroke();
}

function drawCentreLine(ctx: Surface2D): void {
  ctx.fillStyle = 'rgba(226,214,160,0.75)';
  for (let y = 2; y < TILE; y += 8) ctx.fillRect(TILE / 2 - 0.5, y, 1, 4);
}

/** Concrete with a rail on posts, along the west edge. */
function drawBarrier(ctx: Surface2D): void {
  ctx.fillStyle = '#626260';
  ctx.fillRect(0, 0, BARRIER, TILE);
  ctx.fillStyle = 'rgba(255,255,255,0.28)';
  ctx.fillRect(0, 0, 0.7, TILE);
  ctx.fillStyle = 'rgba(0,0,0,0.4)';
  ctx.fillRect(BARRIER - 0.7, 0, 0.7, TILE);
  ctx.fillStyle = 'rgba(0,0,0,0.16)';
  for (let y = 6; y < TILE; y += 8) ctx.fillRect(0, y, BARRIER, 0.6);
  ctx.fillStyle = 'rgba(206,208,206,0.8)';
  ctx.fillRect(1.5, 0, 0.7, TILE);
  ctx.fillStyle = '#8c8d8a';
  for (let y = 2; y < TILE; y += 8) ctx.fillRect(1, y, 2, 2);
}

function drawKerbs(ctx: Surface2D, { north, south, left, right }: Deck): void {
  const width = right - left;
  if (north === 'water') {
    ctx.fillStyle = '#5e5e5c';
    ctx.fillRect(left, 0, width, 2);
    ctx.fillStyle = 'rgba(255,255,255,0.25)';
    ctx.fillRect(left, 0, width, 0.6);
  }
  if (south === 'water') {
    ctx.fillStyle = '#5e5e5c';
    ctx.fillRect(left, TILE - 2, width, 2);
    ctx.fillStyle = 'rgba(0,0,0,0.4)';
    ctx.fillRect(left, TILE - 0.6, width, 0.6);
  }
}

function drawDrains(ctx: Surface2D, { tx, ty, west, east }: Deck): void {
  const h = bHash(tx, ty, 0);
  if (west !== 'bridge' && (h & 1) === 0) drawGrate(ctx, BARRIER + 1, 10 + ((h >> 4) & 15));
  if (east !== 'bridge' && (h & 4) === 0) drawGrate(ctx, TILE - BARRIER - 3, 8 + ((h >> 3) & 15));
}

function drawGrate(ctx: Surface2D, x: number, y: number): void {
  ctx.fillStyle = '#191919';
  ctx.fillRect(x, y, 2, 5);
  ctx.fillStyle = '#565654';
  for (let bar = 0; bar < 3; bar++) ctx.fillRect(x, y + 0.7 + bar * 1.6, 2, 0.5);
}

/** How far dirt from the land reaches onto the deck, px. */
const rampLen = 12;

function drawRamps(ctx: Surface2D, deck: Deck, palette: Readonly<TerrainPalette>): void {
  if (deck.north === 'land') drawEndRamp(ctx, deck, palette, (r) => r);
  if (deck.south === 'land') drawEndRamp(ctx, deck, palette, (r, height) => TILE - r - height);
  for (let r = 0; r < rampLen; r++) {
    ctx.fillStyle = tone(palette.dirtRGB, 0, (1 - r / rampLen) * 0.5);
    if (deck.west === 'land') ctx.fillRect(r, 0, 1, TILE);
    if (deck.east === 'land') ctx.fillRect(TILE - 1 - r, 0, 1, TILE);
  }
}

/** `place` returns the top of something that lies `r` pixels from the land and is `height` high. */
function drawEndRamp(
  ctx: Surface2D,
  { tx, ty, west, east, left, right }: Deck,
  { dirtRGB, grassRGB }: Readonly<TerrainPalette>,
  place: (r: number, height: number) => number,
): void {
  for (let r = 0; r < rampLen; r++) {
    const share = 1 - r / rampLen;
    ctx.fillStyle = tone(dirtRGB, 0, share * 0.55);
    ctx.fillRect(left, place(r, 1), right - left, 1);
    if (r >= 9) continue;
    ctx.fillStyle = tone(grassRGB, 0, share * 0.25);
    for (let x = left; x < right; x += 2) {
      if (bHash(x + TILE * tx, r + TILE * ty, 43) < 100) ctx.fillRect(x, place(r, 1), 2, 1);
    }
  }
  ctx.fillStyle = tone(dirtRGB, 0, 0.35);
  if (west !== 'bridge') ctx.fillRect(0, place(0, 6), BARRIER, 6);
  if (east !== 'bridge') ctx.fillRect(TILE - BARRIER, place(0, 6), BARRIER, 6);
}
