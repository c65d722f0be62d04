import { bwAt, bwRx, bwRz, type JointFrame, type Vec } from './frames';

/* Convex solids, built from flat outlines at different heights. */

export interface BastionSolid {
  /** x, y and z of every corner. */
  corners: Float64Array;
  /** The corners of each face, ordered so that its normal points out of the solid. */
  faces: readonly (readonly number[])[];
}

type Outline = readonly (readonly [x: number, y: number])[];

/** Height, width, depth, how much of the corners is cut off, and where the middle lies. */
type Section = readonly [z: number, w: number, d: number, cut?: number, ox?: number, oy?: number];

/** A body built from its cross-sections, from the bottom up. */
export function profile(...sections: readonly Section[]): BastionSolid {
  return loft(
    sections.map(([z, w, d, cut = 0.2 * Math.min(w, d), ox, oy]) => ({ z, outline: rectangle(w, d, cut, ox, oy) })),
  );
}

interface BlockShape {
  cut?: number;
  /** Height of its lower end. */
  z0?: number;
  /** The top's width and depth as shares of the bottom's, and how far the top is shifted to the front. */
  topW?: number;
  topD?: number;
  topY?: number;
}

export function block(w: number, d: number, h: number, shape: BlockShape = {}): BastionSolid {
  const { cut = 0.18 * Math.min(w, d), z0 = 0, topW = 1, topD = 1, topY = 0 } = shape;
  return loft([
    { z: z0, outline: rectangle(w, d, cut) },
    { z: z0 + h, outline: rectangle(w * topW, d * topD, cut * Math.min(topW, topD), 0, topY) },
  ]);
}

interface PrismShape {
  sides?: number;
  from?: number;
  /** Radius of the far end. */
  tip?: number;
  turn?: number;
}

/** A bar with `sides` sides that points forward. */
export function prism(radius: number, length: number, shape: PrismShape = {}): BastionSolid {
  const { sides = 8, from = 0, tip = radius, turn = 0 } = shape;
  const upright = loft([
    { z: from, outline: circle(radius, sides, turn) },
    { z: from + length, outline: circle(tip, sides, turn) },
  ]);
  return moved(upright, bwRx(-Math.PI / 2));
}

/** A bar that lies from left to right, like the pin of a joint. */
export function axle(radius: number, length: number): BastionSolid {
  return moved(prism(radius, length, { sides: 6, from: -length / 2 }), bwRz(-Math.PI / 2));
}

/** An upright bar. */
export function post(radius: number, length: number, sides: number, tip?: number): BastionSolid {
  return moved(prism(radius, length, { sides, tip }), bwRx(Math.PI / 2));
}

export function moved({ corners, faces }: BastionSolid, frame: JointFrame): BastionSolid {
  const places = new Float64Array(corners.length);
  for (let i = 0; i < corners.length; i += 3) places.set(bwAt(frame, cornerAt(corners, i / 3)), i);
  return { corners: places, faces };
}

/** Several solids that are sorted and painted as one. */
export function merged(...solids: readonly BastionSolid[]): BastionSolid {
  const corners: number[] = [];
  const faces: number[][] = [];
  for (const solid of solids) {
    const first = corners.length / 3;
    corners.push(...solid.corners);
    for (const face of solid.faces) faces.push(face.map((corner) => corner + first));
  }
  return { corners: Float64Array.from(corners), faces };
}

/** The normal of the face with these corners; its length is twice the face's area. */
export function areaNormal(points: readonly Vec[]): [number, number, number] {
  const normal: [number, number, number] = [0, 0, 0];
  points.forEach(([ax, ay, az], i) => {
    const [bx, by, bz] = points[(i + 1) % points.length];
    normal[0] += (ay - by) * (az + bz);
    normal[1] += (az - bz) * (ax + bx);
    normal[2] += (ax - bx) * (ay + by);
  });
  return normal;
}

export function cornerAt(corners: Float64Array, index: number): Vec {
  return [corners[3 * index], corners[3 * index + 1], corners[3 * index + 2]];
}

// ---------------------------------------------------------------- outlines

/** A rectangle whose corners are cut off. */
function rectangle(w: number, d: number, cut: number, ox = 0, oy = 0): Outline {
  const [x, y] = [w / 2, d / 2];
  if (cut <= 0)
    return [
      [x, -y],
      [x, y],
      [-x, y],
      [-x, -y],
    ].map(([px, py]) => [px + ox, py + oy] as const);
  const c = Math.max(0.02, Math.min(cut, 0.45 * w, 0.45 * d));
  const right = [
    [x - c, -y],
    [x, c - y],
    [x, y - c],
    [x - c, y],
  ] as const;
  return [
    ...right.map(([px, py]) => [ox + px, oy + py] as const),
    ...right.map(([px, py]) => [ox - px, oy - py] as const),
  ];
}

function circle(radius: number, sides: number, turn: number): Outline {
  return Array.from({ length: sides }, (_, i) => {
    const angle = (i / sides) * 2 * Math.PI + turn;
    return [radius * Math.cos(angle), radius * Math.sin(angle)] as const;
  });
}

// ---------------------------------------------------------------- from outlines to a solid

function loft(sections: readonly { z: number; outline: Outline }[]): BastionSolid {
  const corners = sections.flatMap(({ z, outline }) => outline.flatMap(([x, y]) => [x, y, z]));
  const n = sections[0].outline.length;
  const ring = Array.from({ length: n }, (_, i) => i);
  const faces: number[][] = [];
  for (let first = 0; first < n * (sections.length - 1); first += n) {
    for (const i of ring) {
      const next = (i + 1) % n;
      faces.push([first + i, first + next, first + n + next, first + n + i]);
    }
  }
  faces.push(
    ring,
    ring.map((i) => i + n * (sections.length - 1)),
  );
  return facingOut(Float64Array.from(corners), faces);
}

function facingOut(corners: Float64Array, faces: readonly number[][]): BastionSolid {
  const all = Array.from({ length: corners.length / 3 }, (_, i) => cornerAt(corners, i));
  const centre = meanOf(all);
  const turned = faces.map((face) => {
    const points = face.map((corner) => all[corner]);
    const normal = areaNormal(points);
    const outward = meanOf(points).reduce((sum, at, axis) => sum + normal[axis] * (at - centre[axis]), 0);
    return outward < 0 ? face.toReversed() : face;
  });
  return { corners, faces: turned };
}

function meanOf(points: readonly Vec[]): number[] {
  return [0, 1, 2].map((axis) => points.reduce((sum, point) => sum + point[axis], 0) / points.length);
}
