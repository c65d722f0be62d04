import type { UnitTable } from '../world/units';

/** Measures of a hull and its turrets, in px. The front of the hull points to −y. */
export interface WreckGeo {
  /** Half its width and half its length. */
  hw: number;
  hh: number;
  /**
   * Width of a track or a row of tyres, and its distance from the middle line of the hull. Both are 0 for hulls without
   * tracks and tyres. The marks on the ground use the same numbers.
   */
  tw: number;
  to: number;
  /** Radius of the turret ring, and its y position on the hull. */
  tr: number;
  ty: number;
  /** The same for a second turret. */
  tr2?: number;
  ty2?: number;
}

/** Used to place the pieces that fly off a hull, and to draw its wreck. */
export const WRECK_GEO: UnitTable<
  { body: 'tracks' | 'wheels' | 'legs' } | { body: 'hull'; turreted: true },
  Readonly<WreckGeo>
> = {
  TANK: { hw: 8, hh: 13, tw: 5, to: 9.5, tr: 7, ty: 0 },
  HEAVY_TANK: { hw: 10, hh: 15, tw: 6, to: 12, tr: 10, ty: -2 },
  APC: { hw: 10, hh: 14, tw: 5, to: 12.5, tr: 4, ty: -5 },
  ANTIAIR: { hw: 8, hh: 12, tw: 5, to: 12.5, tr: 8, ty: 0 },
  SCOUT: { hw: 6, hh: 9, tw: 6, to: 6, tr: 3, ty: 0 },
  TESLA_TANK: { hw: 8, hh: 13, tw: 5, to: 10.5, tr: 6, ty: 0 },
  PRISM_TANK: { hw: 7, hh: 12, tw: 4, to: 10, tr: 6, ty: 0 },
  ARTILLERY: { hw: 9, hh: 18, tw: 4, to: 10, tr: 5, ty: 2 },
  SCUD: { hw: 9, hh: 18, tw: 4, to: 10, tr: 5, ty: 2 },
  HIMARS: { hw: 7, hh: 14, tw: 4, to: 9, tr: 5, ty: 2 },
  SENTINEL: { hw: 7, hh: 19, tw: 4, to: 9, tr: 6, ty: 6 },
  MOBILE_RADAR: { hw: 7, hh: 12, tw: 4, to: 8, tr: 5, ty: 0 },
  MEGA_TANK: { hw: 14, hh: 33, tw: 10.4, to: 19.5, tr: 11, ty: -14 },
  SPIDER_ARTILLERY: { hw: 16, hh: 18, tw: 0, to: 0, tr: 12, ty: 0 },
  BATTLESHIP: { hw: 17, hh: 47, tw: 0, to: 0, tr: 8, ty: -16, tr2: 7, ty2: 42 },
  DREADNOUGHT: { hw: 25, hh: 90, tw: 0, to: 0, tr: 12, ty: -36, tr2: 12, ty2: 40 },
};
