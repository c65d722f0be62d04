import { addFace, addSkin, type Mesh, type Vertex } from './mesh';

/* The shapes that the models of aircraft have in common. */

/** Port and starboard. */
export const SIDES = [-1, 1] as const;

/** The name of a part that exists on both sides, with L or R at its end. */
export function partOn(side: number, name: string): string {
  return name + (side < 0 ? 'L' : 'R');
}

/** Adds a face on one side; its corners are given for the starboard side. */
export function addSided(
  mesh: Mesh,
  side: number,
  material: string,
  part: string | null,
  ...corners: readonly Vertex[]
): void {
  addFace(mesh, material, part, ...corners.map(([x, aft, up]): Vertex => [side * x, aft, up]));
}

/** The value at `x` on the line through points given as x0, y0, x1, y1 …; beyond the last point, that point's value. */
export function along(points: readonly number[], x: number): number {
  for (let i = 2; i < points.length; i += 2) {
    if (x > points[i]) continue;
    const share = (x - points[i - 2]) / (points[i] - points[i - 2]);
    return points[i - 1] + share * (points[i + 1] - points[i - 1]);
  }
  return points.at(-1)!;
}

type Section = readonly [aft: number, halfWidth: number, shoulder: number, spine: number, keel: number];

/**
 * A body built from its cross-sections, with a nozzle plate at the tail. `edge` is the height of the edge along both
 * sides. `intakeAt` is the index of the segment with the air intakes.
 */
export function addFuselage(mesh: Mesh, sections: readonly Section[], edge: number, intakeAt: number): void {
  const rings = sections.map(([aft, w, shoulder, spine, keel]): Vertex[] => [
    [-w, aft, edge],
    [-0.55 * w, aft, shoulder],
    [0, aft, spine],
    [0.55 * w, aft, shoulder],
    [w, aft, edge],
    [0.5 * w, aft, 0.8 * keel],
    [0, aft, keel],
    [-0.5 * w, aft, 0.8 * keel],
    [-w, aft, edge],
  ]);
  addSkin(mesh, null, rings, (segment, strip) => {
    if (strip === 1 || strip === 2) return 'body';
    if (strip > 3) return 'belly';
    return segment === intakeAt ? 'intake' : 'flank';
  });
  addFace(mesh, 'nozzle', null, ...rings.at(-1)!.slice(1));
}

/**
 * The glass over the cockpit. Its rings go from front to back. Each holds its distance aft, half its width, and the
 * heights of its base and its top.
 */
export function addCanopy(mesh: Mesh, rings: readonly (readonly [number, number, number, number])[]): void {
  const rows = rings.map(([aft, w, base, top]): Vertex[] => {
    const shoulder = base + 0.78 * (top - base);
    return [
      [-w, aft, base],
      [-0.62 * w, aft, shoulder],
      [0, aft, top],
      [0.62 * w, aft, shoulder],
      [w, aft, base],
    ];
  });
  addSkin(mesh, null, rows, () => 'glass');
}

interface Nozzle {
  inner: number;
  outer: number;
  /** How far aft the nozzle's front and back ends lie, and the heights of its top and its bottom at these ends. */
  aft: readonly [number, number];
  top: readonly [number, number];
  bottom: readonly [number, number];
  /** The dark line across the top that shows the flaps. */
  flap: readonly [front: number, back: number, up: number];
}

/** A square nozzle. Only its top, outer side and exit are built, since nothing else is ever seen. */
export function addNozzle(mesh: Mesh, side: number, { inner, outer, aft, top, bottom, flap }: Nozzle): void {
  const [front, back] = aft;
  const topFront: Vertex = [outer, front, top[0]];
  const topBack: Vertex = [outer, back, top[1]];
  const bottomBack: Vertex = [outer, back, bottom[1]];
  addSided(mesh, side, 'metal', null, [inner, front, top[0]], topFront, topBack, [inner, back, top[1]]);
  addSided(mesh, side, 'metal', null, topFront, topBack, bottomBack, [outer, front, bottom[0]]);
  addSided(mesh, side, 'nozzle', null, [inner, back, top[1]], topBack, bottomBack, [inner, back, bottom[1]]);
  const [f0, f1, up] = flap;
  addSided(mesh, side, 'nozzle', null, [inner, f0, up], [outer, f0, up], [outer, f1, up], [inner, f1, up]);
}
