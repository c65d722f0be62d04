import type { Building, Unit } from '../../match/world/entity';
import type { SlotColor } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';

/** What everything is drawn on: the playfield or, while a picture is baked, that picture. */
export type Surface2D = CanvasRenderingContext2D;

/** A picture kept off the screen. */
export type Picture = HTMLCanvasElement;

/** What the unit pipeline tells a painter about the unit to draw. All calls share one record: never keep it. */
export interface UnitLook {
  /** The side's body, light and accent shades, '#rrggbb'. */
  col: string;
  lcol: string;
  acol: string;
  /** All colours of the side, including `dcol`, `glowRgba`, `rgbLo`, `rgbBr` and `rgbSat`. */
  sc: SlotColor;
  /** The unit is faster than 8 world pixels a second. */
  moving: boolean;
  /** The opacity already set on the surface. A painter that changes the opacity must restore this value, not 1. */
  alpha: number;
  /** Tells the painter of an aircraft to leave out the ground shadow. */
  crashShadowOff: boolean;
}

export type UnitPainter = { paint(e: Unit, s: Point, look: UnitLook): void }['paint'];

/** The shades that a side's buildings are painted in. */
export interface BuildingPalette {
  base: string;
  mid: string;
  lite: string;
  acc: string;
  roof: string;
  dark: string;
  win: string;
}

/** What the building pipeline tells a painter. All calls share one record: never keep it. */
export interface BuildingLook {
  C: BuildingPalette;
  bSC: SlotColor;
  /** The building is the local player's or an ally's. */
  P: boolean;
  /** The opacity already set on the surface. A painter that changes the opacity must restore this value, not 1. */
  alpha: number;
}

/** `sx`, `sy` is the footprint's top-left corner relative to the camera, `W`, `H` its size, all in world pixels. */
export type BuildingPainter = (e: Building, sx: number, sy: number, W: number, H: number, look: BuildingLook) => void;

/** How a turret differs from its look at rest; every option may be left out. */
export interface TurretArtOptions {
  /** 0 to 1. For the mega tank, how far the barrels slide instead, in units of its art. */
  recoil?: number;
  /** Seconds, for blinking lenses. */
  tick?: number;
  charging?: boolean;
  animTick?: number;
  alpha?: number;
  /** 0 to 1. */
  charge?: number;
  gameTime?: number;
  seed?: number;
  /** Recoil of each tube, 0 to 1. */
  barrels?: number[];
}

export type TurretPainter = (
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
) => void;

export type SpriteKind = 'units' | 'buildings';

/** Whether an animated picture set has decoded. */
export interface SpriteSetStatus {
  loaded: boolean;
}

/** A decoded frame, or the whole file where the browser can't decode single frames. */
export type SpritePicture = ImageBitmap | HTMLImageElement;

export type SpriteFrames<Key extends string = string> = Record<Key, SpritePicture[]>;

/** A square of the baked ground: where it lies and how large it is, in world pixels. */
export interface GroundPiece {
  x: number;
  y: number;
  w: number;
  h: number;
  /** A pixel for each world pixel. */
  full: ImageBitmap;
  /**
   * The ground at half its size, for views from far away: `full` would skip most pixels there, and small things would
   * flicker.
   */
  half: ImageBitmap;
}

/** Every tile on which the map layer can animate anything, so that plain land is never visited. */
export interface AnimTileIndex {
  /** Bits: 1 water, 2 land oil, 4 offshore deposit, 8 shore foam. */
  flags: Uint8Array;
  /** Index into `foam`, -1 for none. */
  foamIx: Int32Array;
  foam: Float32Array[];
  /** Where each row starts in `tx`; the last entry is the total. */
  rowStart: Int32Array;
  tx: Uint16Array;
  /** How strongly the swell shows, 4 × 4 samples a tile: 0 at the beach, 255 away from it. */
  wet: Uint8Array;
  /** What the index was built from. If any of it has been replaced since, the index is out of date. */
  src: {
    tileMap: Uint8Array | null;
    foamSegs: Map<number, Float32Array> | null;
    W: number;
    H: number;
    oil: Set<number> | null;
    oilSize: number;
  };
}

/** A picture as the screen shows it at one zoom and heading. */
export interface ScreenCopy {
  bitmap: ImageBitmap | null;
  /** The `version` of the original that this copy shows. */
  of: number;
  /** Screen pixels for each world pixel. */
  scale: number;
  /** Its top-left corner, relative to the pivot, in screen pixels. */
  x: number;
  y: number;
  /** How often the copy was asked for since it was last made; below 0 while it is being made. */
  wishes: number;
  /** `animTick` of its last use. */
  used: number;
}

/** The picture that screen copies are made from. */
export interface Original {
  cv: Picture;
  /** The point that lies on the unit's position and around which the picture turns, in the picture's pixels. */
  pivotX: number;
  pivotY: number;
  /** Pixels for each world pixel. */
  dpr: number;
  /** How often the picture was taken. */
  version: number;
  copies: Map<number, ScreenCopy>;
}

/** One of an impostor's cached pictures. */
export interface ImpostorEntry extends Original {
  /** Half the picture's side in world pixels. */
  half: number;
  bytes: number;
  /** `gameTime` and `animTick` of the bake. */
  bakedAt: number;
  bakedWall: number;
  /** Every use of a cached picture gets the next number. This is the number of this picture's last use. */
  u: number;
  /** Used since the cache was last sorted, so its key still has to move to the end. */
  p: boolean;
  bldg: boolean;
}

/** What changes a unit's picture, found by drawing the unit with one thing changed at a time. */
export interface UnitImpostorProfile {
  anim: boolean;
  animIdle: boolean;
  live: boolean;
  turret: boolean;
  hotArt: boolean;
  speedArt: boolean;
  /** The art moves even while the unit is at rest. */
  restless: boolean;
  /** The art turns with the heading as one piece, so that one picture serves all headings. */
  turns: boolean;
  /** Half the side of a picture that holds all of the art at any heading, in world pixels. */
  half: number;
  states: { id: string; buckets: Map<number, number> }[];
}

export interface BuildingImpostorProfile {
  reload: boolean;
  flash: boolean;
  ammo: boolean;
  ammoReload: boolean;
  turret: boolean;
  anim: boolean;
  door: boolean;
  recoil: boolean;
  queue: boolean;
  research: boolean;
}

/** The look of one kind of ring. */
export interface RingStyle {
  fill: string;
  stroke: string;
  fillA: number;
  strokeA: number;
  lw: number;
  dash: number[];
  /** The dashes' offset starts again at 0 after this many px; 0 for dashes that don't move. */
  mod: number;
  /** The dashes move by this many whole pixels a second; absent when they move smoothly. */
  rate?: number;
}

/** The circle's centre, relative to the camera, and its radius, both in world pixels. */
export type RingCircle = [x: number, y: number, r: number];

/** Rings of one style and entity type, drawn as one merged outline. */
interface RingGroup {
  style: string;
  circles: RingCircle[];
}

export type RingGroups = Record<string, RingGroup>;
