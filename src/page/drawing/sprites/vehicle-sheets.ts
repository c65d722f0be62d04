import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { oval } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import { spriteDecodeDone } from './decoding';

/*
 * Two types of vehicles can be drawn from pictures of a 3D model, one for each heading, instead of by their painters.
 * The model is seen at a slant, and always lit from the same direction. There are also such pictures of the wrecks and
 * of the parts that fly off.
 */

/** Off until the pictures exist. While this is off, none are loaded, and each vehicle is drawn by its own painter. */
const VEH_SPRITES_ENABLED: boolean = false;

const VEH_SPRITE_DIR = 'assets/vehicles/';

/** The vehicles are seen at a slant, so lengths on the ground from north to south are multiplied by this. */
export const SQUASH = 0.65;

/** Each sheet in `STRIPS` is a row of pictures, one per heading. The sheet `pieces` holds the parts that fly off. */
const STRIPS = ['hull', 'turret', 'wreck'] as const;
const SHEETS = [...STRIPS, 'pieces'] as const;
type Strip = (typeof STRIPS)[number];
type Sheet = (typeof SHEETS)[number];
/** Each sheet has a mask: the more opaque its pixel, the more of the owner's colour is painted there. */
type SheetFile = Sheet | `${Sheet}_m`;

interface Cell {
  w: number;
  h: number;
  /** Where the vehicle's position lies in the cell. */
  ax: number;
  ay: number;
}

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Sizes are in pixels of the sheet unless a field says otherwise. */
interface SheetLayout {
  dir: string;
  /** Sheet pixels for each world pixel. */
  res: number;
  headings: Readonly<Record<Strip, number>>;
  /** How far the turret sits ahead of the middle of the hull, in world pixels. */
  turretForward: number;
  cells: Readonly<Record<Strip, Readonly<Cell>>>;
  pieces: { readonly [partId: string]: Readonly<Box> };
}

// biome-ignore format: a row of figures for each sheet
const VEH_SPRITE_META: { readonly [type in 'APC' | 'SCOUT']: SheetLayout } = {
  APC: {
    dir: 'apc', res: 2, headings: { hull: 16, turret: 32, wreck: 16 }, turretForward: 5,
    cells: {
      hull: { w: 104, h: 87, ax: 45, ay: 50 },
      turret: { w: 42, h: 30, ax: 21, ay: 35 },
      wreck: { w: 121, h: 101, ax: 64, ay: 64 },
    },
    pieces: {
      tyre: { x: 0, y: 0, w: 18, h: 19 },
      door: { x: 18, y: 0, w: 14, h: 16 },
      hatch: { x: 32, y: 0, w: 12, h: 10 },
      stowagebin: { x: 44, y: 0, w: 18, h: 9 },
      turret: { x: 62, y: 0, w: 27, h: 15 },
    },
  },
  SCOUT: {
    dir: 'scout', res: 2, headings: { hull: 16, turret: 32, wreck: 16 }, turretForward: 1,
    cells: {
      hull: { w: 77, h: 67, ax: 34, ay: 40 },
      turret: { w: 30, h: 21, ax: 15, ay: 28 },
      wreck: { w: 74, h: 66, ax: 32, ay: 39 },
    },
    pieces: {
      tyre: { x: 0, y: 0, w: 16, h: 18 },
      sparewheel: { x: 16, y: 0, w: 16, h: 14 },
      bonnet: { x: 32, y: 0, w: 16, h: 16 },
      turret: { x: 48, y: 0, w: 21, h: 9 },
    },
  },
};

interface VehicleSprites {
  layout: SheetLayout;
  images: Readonly<Record<SheetFile, HTMLImageElement>>;
  /** The sheets in their owners' colours, by the owner's hull colour. */
  painted: Readonly<Record<Sheet, Map<string, Picture>>>;
}

/** The types whose pictures have all loaded. */
const bank = new Map<string, VehicleSprites>();
whenPicturesAreLost(() => {
  for (const { painted } of bank.values()) for (const sheet of SHEETS) painted[sheet].clear();
});

/** Starts loading the sheets. With `isPreview`, they are loaded even while they are switched off. */
export function vsInit(isPreview = false): void {
  if (!VEH_SPRITES_ENABLED && !isPreview) return;
  for (const [type, layout] of Object.entries(VEH_SPRITE_META)) void loadSheets(type, layout);
}

/** If a picture is missing, the type is still drawn by its painter. */
async function loadSheets(type: string, layout: SheetLayout): Promise<void> {
  const images = {} as Record<SheetFile, HTMLImageElement>;
  const files = SHEETS.flatMap((sheet): SheetFile[] => [sheet, `${sheet}_m`]);
  const load = async (file: SheetFile) => {
    images[file] = new Image();
    images[file].src = `${VEH_SPRITE_DIR}${layout.dir}/${file}.png`;
    await images[file].decode().catch(() => {
      throw new Error(`vehicle sprite missing: ${type} ${file}`);
    });
  };
  try {
    await Promise.all(files.map(load));
  } catch (error) {
    console.warn((error as Error).message);
    return;
  }
  bank.set(type, {
    layout,
    images,
    painted: { hull: new Map(), turret: new Map(), wreck: new Map(), pieces: new Map() },
  });
  spriteDecodeDone();
}

/** Whether the type is drawn from its sheets. */
export function vsReady(type: string): boolean {
  return bank.has(type);
}

// ---------------------------------------------------------------- what is drawn

/** Draws a live vehicle from its sheets; false when there are none and its painter must draw it. */
export function vsDraw(ctx: Surface2D, e: Unit, s: Point, sc: SlotColor, noTurret: boolean): boolean {
  const sprites = bank.get(e.type);
  if (!sprites) return false;
  const heading = headingOf(e.facingAngle, sprites.layout.headings.hull);
  drawCell(ctx, sprites, 'hull', heading, s.x, s.y, sc);
  if (noTurret) return true;
  const { x, y } = turretRing(sprites.layout, heading);
  drawCell(ctx, sprites, 'turret', headingOf(e.turretAngle, sprites.layout.headings.turret), s.x + x, s.y + y, sc);
  return true;
}

/** How far a shifted turret lies off its ring, as a share of the ring's radius, and how far it has turned, rad. */
const SHIFTED = 0.28;
const SHIFTED_TURN = 0.55;

/**
 * Draws a whole wreck with the heading `face`, around the surface's origin. The surface must not be turned. Returns
 * false when the type has no sheets.
 */
export function vsWreck(ctx: Surface2D, e: Unit, face: number, sc: SlotColor): boolean {
  const sprites = bank.get(e.type);
  if (!sprites) return false;
  const { hw, hh, tr } = WRECK_GEO[e.type]!;
  const heading = headingOf(face, sprites.layout.headings.wreck);
  stain(ctx, 'rgba(14,11,9,0.45)', face, hw + 7, hh + 5);
  drawCell(ctx, sprites, 'wreck', heading, 0, 0, sc);
  if (e.death?.wreckTurret && e.death.wreckTurret !== 'blown') {
    const isShifted = e.death.wreckTurret === 'shifted';
    const off = isShifted ? SHIFTED * tr : 0;
    const ring = turretRing(sprites.layout, heading);
    const [x, y] = [ring.x + off, ring.y + 0.6 * off];
    const aim = headingOf(e.turretAngle + (isShifted ? SHIFTED_TURN : 0), sprites.layout.headings.turret);
    drawCell(ctx, sprites, 'turret', aim, x, y, sc);
    oval(ctx, 'rgba(24,18,15,0.62)', x, y - 3, 1.1 * tr, 0.9 * tr);
  }
  if (e.death?.burning) stain(ctx, 'rgba(200,84,18,0.28)', face, 0.8 * hw, 0.7 * hh);
  return true;
}

/** Draws an oval on the ground, turned like the hull. */
function stain(ctx: Surface2D, colour: string, face: number, across: number, along: number): void {
  ctx.save();
  ctx.scale(1, SQUASH);
  oval(ctx, colour, 0, 0, across, along, face + Math.PI / 2);
  ctx.restore();
}

/** Draws one thrown part around the current origin; false when the sheets lack it. */
export function vsPiece(ctx: Surface2D, type: string, partId: string, sc: SlotColor, scale = 1): boolean {
  const sprites = bank.get(type);
  const box = sprites?.layout.pieces[partId];
  if (!sprites || !box) return false;
  const w = (box.w / sprites.layout.res) * scale;
  const h = (box.h / sprites.layout.res) * scale;
  ctx.drawImage(paintedSheet(sprites, 'pieces', sc), box.x, box.y, box.w, box.h, -w / 2, -h / 2, w, h);
  return true;
}

// ---------------------------------------------------------------- pictures

/**
 * The index of the picture whose heading is nearest to `angle`. There are `count` pictures around the circle, and the
 * first one faces east.
 */
function headingOf(angle: number, count: number): number {
  const nearest = Math.round((angle / (2 * Math.PI)) * count) % count;
  return nearest < 0 ? nearest + count : nearest;
}

const ringPoint: Point = { x: 0, y: 0 };

/**
 * Where the turret sits on a hull with this heading, relative to the hull's middle. The next call overwrites the
 * result.
 */
function turretRing({ headings, turretForward }: SheetLayout, heading: number): Readonly<Point> {
  const angle = (heading * 2 * Math.PI) / headings.hull;
  ringPoint.x = turretForward * Math.cos(angle);
  ringPoint.y = SQUASH * turretForward * Math.sin(angle);
  return ringPoint;
}

function drawCell(
  ctx: Surface2D,
  sprites: VehicleSprites,
  strip: Strip,
  heading: number,
  x: number,
  y: number,
  sc: SlotColor,
): void {
  const { res, cells } = sprites.layout;
  const { w, h, ax, ay } = cells[strip];
  const sheet = paintedSheet(sprites, strip, sc);
  ctx.drawImage(sheet, heading * w, 0, w, h, x - ax / res, y - ay / res, w / res, h / res);
}

/** A sheet in its owner's colour, made when it is first needed. */
function paintedSheet({ images, painted }: VehicleSprites, sheet: Sheet, sc: SlotColor): Picture {
  let copy = painted[sheet].get(sc.col);
  if (!copy) painted[sheet].set(sc.col, (copy = paint(images[sheet], images[`${sheet}_m`], plateColour(sc))));
  return copy;
}

function paint(base: HTMLImageElement, mask: HTMLImageElement, colour: string): Picture {
  const plates = makePicture(base.width, base.height);
  plates.ctx.drawImage(mask, 0, 0);
  plates.ctx.globalCompositeOperation = 'source-in';
  plates.ctx.fillStyle = colour;
  plates.ctx.fillRect(0, 0, base.width, base.height);
  const { picture, ctx } = makePicture(base.width, base.height);
  ctx.drawImage(base, 0, 0);
  ctx.globalCompositeOperation = 'multiply';
  ctx.drawImage(plates.picture, 0, 0);
  return picture;
}

/** A mix of the hull's colour and its light shade, made a little greyer. */
function plateColour({ col, lcol }: SlotColor): string {
  const [dark, light] = [col, lcol].map((colour) => Number.parseInt(colour.slice(1), 16)) as [number, number];
  const mixed = [16, 8, 0].map((shift) => {
    const from = (dark >> shift) & 255;
    return from + 0.6 * (((light >> shift) & 255) - from);
  }) as [number, number, number];
  const grey = 0.3 * mixed[0] + 0.59 * mixed[1] + 0.11 * mixed[2];
  return `rgb(${mixed.map((value) => Math.round(value + 0.15 * (grey - value))).join()})`;
}
