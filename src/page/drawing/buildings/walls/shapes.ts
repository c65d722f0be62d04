/*
 * The shapes of a concrete wall, by the neighbours that it joins. Places are pixels from the tile's top-left corner. No
 * shape reaches into a neighbour's tile, since each wall draws its own half of the joint.
 */

/** Left, top, right, bottom; a seam has no width or no height. */
export type Rect = readonly [x0: number, y0: number, x1: number, y1: number];

/**
 * The parts are painted in layers: body, cap, light, shade, plate with its line, seams, and last
 * the side's colour. A later layer hides an earlier one where they overlap, so rectangles may
 * cross freely. An `accent` of exactly two rectangles is taken for the crossing of four walls and
 * drawn at full strength; a row with one rectangle gets a fainter colour.
 */
export interface WallShape {
  /**
   * Serves three times: grown by 1 px for the outline, as it is for the surface, and as the clip
   * for damage. Edges at 0 and 32 count as joined to a neighbour and get no outline, so an open
   * end must stay clear of these two values.
   */
  body: readonly Rect[];
  /**
   * Strips within the body, 3 px wide. They run along the top of parts from west to east.
   */
  lit: readonly Rect[];
  /**
   * Strips 2 px wide, painted over the light ones. In the crossing, the shade at 19.5 to 21.5
   * therefore cuts through the light strip of the other direction.
   */
  dark: readonly Rect[];
  /** A steel plate with a bright line along its top. */
  plate?: Rect;
  /**
   * Painted on its own after the plate, so it has to lie within it to look like a part of it.
   */
  plateLine?: Rect;
  /**
   * Each is stroked as a line from the first point to the second. `[0, 13.5, 32, 13.5]` is a line
   * across the whole tile at height 13.5.
   */
  seams?: readonly Rect[];
  /**
   * Middles of small discs, used in the corner shapes, where they lie on the plate along one
   * diagonal.
   */
  rivets?: readonly (readonly [x: number, y: number])[];
  /** The parts in the side's colour; if absent, a disc shows that colour instead. */
  accent?: readonly Rect[];
  /** A half-disc at the wall's open end: its middle, and the direction in which its round side points. */
  cap?: { x: number; y: number; bulge: number; isLit: boolean };
}

/**
 * The four bits must match those of `wallMask`, whose result is the key into the table below.
 * North and south make 3, west and east 12, and all four 15. Each sum from 1 to 15 has its row, so
 * only 0 finds nothing.
 */
const N = 1;
const S = 2;
const W = 4;
const E = 8;

/**
 * 11 px thick around the tile's middle at 16. Every row keeps to 10.5 and 21.5 at its joints; with
 * other numbers, a wall would show a step where two tiles meet.
 */
const ACROSS: Rect = [0, 10.5, 32, 21.5];
const DOWN: Rect = [10.5, 0, 21.5, 32];
/**
 * Shared by the four corners, which differ in their rivets. `as const` keeps the lists as tuples
 * of fixed length; as plain arrays of numbers they wouldn't fit `Rect`.
 */
const CORNER_PLATE = { plate: [12, 12, 20, 20], plateLine: [13, 13, 19, 14] } as const;

/**
 * Angles for `bulge`. The canvas has y growing downwards, so a negative angle points up, and `-UP`
 * points down. A cap of radius 5.5 around (16, 11.5) that points up spans 10.5 to 21.5, just the
 * wall's thickness, and reaches up to 6.
 */
const UP = -Math.PI / 2;
/**
 * Angles start at the right; the opposite direction, left, is written as `Math.PI` in the table.
 */
const RIGHT = 0;

/** A wall without neighbours is a pillar and has no row. */
export const WALL_SHAPES: { readonly [neighbours: number]: WallShape } = {
  [N | S | W | E]: {
    body: [ACROSS, DOWN],
    lit: [
      [0, 10.5, 32, 13.5],
      [10.5, 0, 21.5, 3],
    ],
    dark: [
      [0, 19.5, 32, 21.5],
      [19.5, 0, 21.5, 32],
    ],
    plate: [12, 12, 20, 20],
    plateLine: [13, 13, 19, 14],
    seams: [
      [0, 13.5, 32, 13.5],
      [0, 18.5, 32, 18.5],
      [13.5, 0, 13.5, 32],
      [18.5, 0, 18.5, 32],
    ],
    accent: [
      [15.5, 13, 16.5, 19],
      [13, 15.5, 19, 16.5],
    ],
  },
  [N | S]: {
    body: [DOWN],
    lit: [[10.5, 0, 13.5, 32]],
    dark: [[19.5, 0, 21.5, 32]],
    seams: [4, 12, 20, 28].map((y): Rect => [11.5, y, 20.5, y]),
    accent: [[11.5, 10, 13, 22]],
  },
  [W | E]: {
    body: [ACROSS],
    lit: [[0, 10.5, 32, 13.5]],
    dark: [[0, 19.5, 32, 21.5]],
    seams: [4, 12, 20, 28].map((x): Rect => [x, 11.5, x, 20.5]),
    accent: [[10, 11.5, 22, 13]],
  },
  [N | S | E]: {
    body: [DOWN, [16, 10.5, 32, 21.5]],
    lit: [
      [10.5, 0, 13.5, 32],
      [16, 10.5, 32, 13.5],
    ],
    dark: [
      [19.5, 0, 21.5, 10.5],
      [19.5, 21.5, 21.5, 32],
      [16, 19.5, 32, 21.5],
    ],
    plate: [13, 13, 20, 19],
    plateLine: [14, 14, 19, 15],
    seams: [
      [13.5, 0, 13.5, 32],
      [16, 13.5, 32, 13.5],
    ],
    accent: [[11.5, 12, 13, 20]],
  },
  [N | S | W]: {
    body: [DOWN, [0, 10.5, 16, 21.5]],
    lit: [
      [18.5, 0, 21.5, 32],
      [0, 10.5, 16, 13.5],
    ],
    dark: [
      [10.5, 0, 12.5, 10.5],
      [10.5, 21.5, 12.5, 32],
      [0, 19.5, 16, 21.5],
    ],
    plate: [12, 13, 19, 19],
    plateLine: [13, 14, 18, 15],
    seams: [
      [18.5, 0, 18.5, 32],
      [0, 13.5, 16, 13.5],
    ],
    accent: [[19, 12, 20.5, 20]],
  },
  [W | E | S]: {
    body: [ACROSS, [10.5, 16, 21.5, 32]],
    lit: [
      [0, 10.5, 32, 13.5],
      [10.5, 16, 13.5, 32],
    ],
    dark: [
      [0, 19.5, 10.5, 21.5],
      [21.5, 19.5, 32, 21.5],
      [19.5, 16, 21.5, 32],
    ],
    plate: [13, 13, 19, 20],
    plateLine: [14, 14, 18, 15],
    seams: [
      [0, 13.5, 32, 13.5],
      [13.5, 16, 13.5, 32],
    ],
    accent: [[12, 11.5, 20, 13]],
  },
  [W | E | N]: {
    body: [ACROSS, [10.5, 0, 21.5, 16]],
    lit: [
      [0, 10.5, 32, 13.5],
      [10.5, 0, 13.5, 16],
    ],
    dark: [
      [0, 19.5, 10.5, 21.5],
      [21.5, 19.5, 32, 21.5],
      [19.5, 0, 21.5, 16],
    ],
    plate: [13, 12, 19, 19],
    plateLine: [14, 13, 18, 14],
    seams: [
      [0, 18.5, 32, 18.5],
      [13.5, 0, 13.5, 16],
    ],
    accent: [[12, 19, 20, 20.5]],
  },
  [S | E]: {
    body: [
      [10.5, 10.5, 21.5, 32],
      [10.5, 10.5, 32, 21.5],
    ],
    lit: [
      [10.5, 10.5, 32, 13.5],
      [10.5, 10.5, 13.5, 32],
    ],
    dark: [
      [16, 19.5, 32, 21.5],
      [19.5, 21.5, 21.5, 32],
    ],
    ...CORNER_PLATE,
    rivets: [
      [14, 14],
      [18, 18],
    ],
  },
  [S | W]: {
    body: [
      [10.5, 10.5, 21.5, 32],
      [0, 10.5, 21.5, 21.5],
    ],
    lit: [
      [0, 10.5, 21.5, 13.5],
      [18.5, 10.5, 21.5, 32],
    ],
    dark: [
      [0, 19.5, 10.5, 21.5],
      [10.5, 21.5, 12.5, 32],
    ],
    ...CORNER_PLATE,
    rivets: [
      [18, 14],
      [14, 18],
    ],
  },
  [N | E]: {
    body: [
      [10.5, 0, 21.5, 21.5],
      [10.5, 10.5, 32, 21.5],
    ],
    lit: [
      [10.5, 10.5, 32, 13.5],
      [10.5, 0, 13.5, 21.5],
    ],
    dark: [
      [16, 19.5, 32, 21.5],
      [19.5, 0, 21.5, 10.5],
    ],
    ...CORNER_PLATE,
    rivets: [
      [14, 18],
      [18, 14],
    ],
  },
  [N | W]: {
    body: [
      [10.5, 0, 21.5, 21.5],
      [0, 10.5, 21.5, 21.5],
    ],
    lit: [
      [0, 10.5, 21.5, 13.5],
      [18.5, 0, 21.5, 21.5],
    ],
    dark: [
      [0, 19.5, 10.5, 21.5],
      [10.5, 0, 12.5, 10.5],
    ],
    ...CORNER_PLATE,
    rivets: [
      [18, 18],
      [14, 14],
    ],
  },
  [S]: {
    body: [[10.5, 10.5, 21.5, 32]],
    lit: [[10.5, 10.5, 13.5, 32]],
    dark: [[19.5, 10.5, 21.5, 32]],
    plate: [13, 10.5, 19, 14.5],
    plateLine: [14, 11.5, 18, 12.5],
    accent: [[15, 12.5, 17, 15.5]],
    cap: { x: 16, y: 11.5, bulge: UP, isLit: true },
  },
  [N]: {
    body: [[10.5, 0, 21.5, 21.5]],
    lit: [[10.5, 0, 13.5, 21.5]],
    dark: [[19.5, 0, 21.5, 21.5]],
    plate: [13, 17.5, 19, 21.5],
    plateLine: [14, 18.5, 18, 19.5],
    accent: [[15, 16.5, 17, 19.5]],
    cap: { x: 16, y: 20.5, bulge: -UP, isLit: false },
  },
  [E]: {
    body: [[10.5, 10.5, 32, 21.5]],
    lit: [[10.5, 10.5, 32, 13.5]],
    dark: [[10.5, 19.5, 32, 21.5]],
    plate: [10.5, 13, 14.5, 19],
    plateLine: [11.5, 14, 12.5, 18],
    accent: [[12.5, 15, 15.5, 17]],
    cap: { x: 11.5, y: 16, bulge: Math.PI, isLit: true },
  },
  [W]: {
    body: [[0, 10.5, 21.5, 21.5]],
    lit: [[0, 10.5, 21.5, 13.5]],
    dark: [[0, 19.5, 21.5, 21.5]],
    plate: [17.5, 13, 21.5, 19],
    plateLine: [19.5, 14, 20.5, 18],
    accent: [[16.5, 15, 19.5, 17]],
    cap: { x: 20.5, y: 16, bulge: RIGHT, isLit: false },
  },
};
