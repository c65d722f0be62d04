import type { SlotColor } from '../../../match/world/match-setup';
import { clock } from '../../../match/world/state';
import { spareTime } from '../pictures/spare-time';
import type { Surface2D } from '../types';
import { type BakedPicture, isShelfFull, type Pictures, shelve } from './shelf';

/*
 * Pictures of lit models, one for each heading and attitude and team, since lighting a model takes far longer than
 * drawing its picture. They are taken when they are first needed, a few per frame. Once a team has been in view, its
 * other pictures are taken in advance.
 */

/** A box as x0, y0, x1, y1, relative to the unit's point, in world pixels. */
export type Box = readonly [number, number, number, number];

/** A team's pictures by attitude and heading. */
interface TeamPictures {
  team: SlotColor;
  pictures: Pictures;
  /** How many pictures have been prepared in advance; null until the team comes into view. */
  done: number | null;
}

export interface PictureBank {
  /** Draws the model with the unit's point at the surface's origin. Returns the box around the model. */
  draw(ctx: Surface2D, team: SlotColor, heading: number, attitude: number): Box;
  /** The attitudes in the order in which their pictures are taken in advance; the first is level flight. */
  attitudes: readonly number[];
  teams: Map<string, TeamPictures>;
}

/** Teams that were in view and whose pictures aren't all taken yet. */
const waiting: { bank: PictureBank; own: TeamPictures }[] = [];

const FACINGS = 32;
const FACING_STEP = (2 * Math.PI) / FACINGS;

/** Picture pixels per world pixel, so that the pictures stay sharp when zoomed in. */
const DENSITY = 2;

/** Free space around the model, for its smoothed edges. */
const MARGIN = 2;

/** How many missing pictures may be taken per frame while aircraft are drawn. All types share this number. */
const RUSHED_PER_FRAME = 2;
const rush = { frame: Number.NaN, left: 0 };

export function makeBank(draw: PictureBank['draw'], attitudes: readonly number[]): PictureBank {
  return { draw, attitudes, teams: new Map() };
}

/** The picture to show in this frame; null when there is none and the model itself must be drawn. */
export function pictureFor(
  bank: PictureBank,
  team: SlotColor,
  heading: number,
  attitude: number,
  frameId: number,
): BakedPicture | null {
  const own = teamPictures(bank, team);
  const facing = nearestFacing(heading);
  const known = own.pictures[attitude * FACINGS + facing];
  if (known) known.used = frameId;
  if (known !== undefined) return known;
  if (!claimRush(frameId)) {
    const level = bank.attitudes[0];
    return nearestLevel(own, level, facing) ?? take(bank, own, facing, level, frameId);
  }
  return take(bank, own, facing, attitude, frameId);
}

function claimRush(frameId: number): boolean {
  if (spareTime.isNow) return true;
  if (rush.frame !== frameId) {
    rush.frame = frameId;
    rush.left = RUSHED_PER_FRAME;
  }
  return rush.left-- > 0;
}

/** Draws the picture at (x, y), turned from its own heading to `heading`. */
export function blitPicture(ctx: Surface2D, picture: BakedPicture, x: number, y: number, heading: number): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(heading - picture.heading);
  ctx.drawImage(picture.bitmap, picture.x, picture.y, picture.w, picture.h);
  ctx.restore();
}

function teamPictures(bank: PictureBank, team: SlotColor): TeamPictures {
  let own = bank.teams.get(team.col);
  if (!own) bank.teams.set(team.col, (own = { team, pictures: [], done: null }));
  if (own.done === null && !spareTime.isNow) {
    own.done = 0;
    waiting.push({ bank, own });
  }
  return own;
}

/** Takes one picture in advance, in spare time; false when there is nothing to do. */
export function takePictureAhead(): boolean {
  if (waiting.length === 0 || isShelfFull()) return false;
  const { bank, own } = waiting[0];
  const done = own.done!++;
  const attitude = bank.attitudes[Math.floor(done / FACINGS)];
  const facing = done % FACINGS;
  if (own.pictures[attitude * FACINGS + facing] === undefined) take(bank, own, facing, attitude, clock.animTick);
  if (own.done === FACINGS * bank.attitudes.length) waiting.shift();
  return true;
}

function nearestFacing(heading: number): number {
  return ((Math.round(heading / FACING_STEP) % FACINGS) + FACINGS) % FACINGS;
}

/**
 * The picture of level flight with the nearest heading. It is shown when no more pictures may be taken in this frame.
 * Its light may be wrong for a moment, but drawing many aircraft as models would stall the frame.
 */
function nearestLevel({ pictures }: TeamPictures, level: number, facing: number): BakedPicture | null {
  for (let off = 0; off <= FACINGS / 2; off++) {
    const picture =
      pictures[level * FACINGS + ((facing + off) % FACINGS)] ??
      pictures[level * FACINGS + ((facing - off + FACINGS) % FACINGS)];
    if (picture) return picture;
  }
  return null;
}

// ---------------------------------------------------------------- taking a picture

function take(
  bank: PictureBank,
  own: TeamPictures,
  facing: number,
  attitude: number,
  frameId: number,
): BakedPicture | null {
  const heading = facing * FACING_STEP;
  const picture = takePicture((ctx) => bank.draw(ctx, own.team, heading, attitude), DENSITY, heading);
  shelve(own.pictures, attitude * FACINGS + facing, picture, frameId);
  return picture;
}

/** Side length, in pixels, of the surface on which pictures are drawn before they are cut out. */
const BENCH = 256;
let bench: Surface2D | null = null;

/** A picture of what `draw` draws around the origin, cut to the box that it returns; null where none can be made. */
export function takePicture(draw: (ctx: Surface2D) => Box, density: number, heading: number): BakedPicture | null {
  try {
    bench ??= makeBench();
    return bench && cutPicture(bench, draw, density, heading);
  } catch {
    // Probably out of memory. The caller then draws the model itself; any other error shows up there.
    return null;
  }
}

function cutPicture(
  on: Surface2D,
  draw: (ctx: Surface2D) => Box,
  density: number,
  heading: number,
): BakedPicture | null {
  on.reset();
  on.translate(BENCH / 2, BENCH / 2);
  on.scale(density, density);
  const box = draw(on);
  const x = Math.max(-BENCH / 2, Math.floor((box[0] - MARGIN) * density));
  const y = Math.max(-BENCH / 2, Math.floor((box[1] - MARGIN) * density));
  const w = Math.min(BENCH / 2, Math.ceil((box[2] + MARGIN) * density)) - x;
  const h = Math.min(BENCH / 2, Math.ceil((box[3] + MARGIN) * density)) - y;
  const cut = new OffscreenCanvas(w, h);
  const ctx = cut.getContext('2d', { willReadFrequently: true });
  if (!ctx) return null;
  ctx.drawImage(on.canvas, -BENCH / 2 - x, -BENCH / 2 - y);
  const bitmap = cut.transferToImageBitmap();
  return { bitmap, heading, x: x / density, y: y / density, w: w / density, h: h / density, used: 0 };
}

/** `willReadFrequently` keeps the canvas out of the graphics card's memory, so that pictures are cut from it faster. */
function makeBench(): Surface2D | null {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = BENCH;
  return canvas.getContext('2d', { willReadFrequently: true });
}
