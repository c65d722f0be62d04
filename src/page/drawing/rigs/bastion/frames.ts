/* Places of joints in space: x to the walker's right, y ahead of it, z up. */

export type Vec = readonly [x: number, y: number, z: number];

/** A rotation, row by row, and the shift that follows it. */
// biome-ignore format: three rows and the shift
export type JointFrame = readonly [
  number, number, number,
  number, number, number,
  number, number, number,
  number, number, number,
];

/** Turns `b`, a frame relative to `a`, into a frame relative to the parent of `a`. */
export function bwCat(a: JointFrame, b: JointFrame): JointFrame {
  const [x, y, z] = bwAt(a, [b[9], b[10], b[11]]);
  return [...turned(a, b, 0), ...turned(a, b, 3), ...turned(a, b, 6), x, y, z];
}

/** A row of the product of two rotations. */
function turned(a: JointFrame, b: JointFrame, row: 0 | 3 | 6): [number, number, number] {
  const [p, q, r] = [a[row], a[row + 1], a[row + 2]];
  return [p * b[0] + q * b[3] + r * b[6], p * b[1] + q * b[4] + r * b[7], p * b[2] + q * b[5] + r * b[8]];
}

export function bwAt(f: JointFrame, [x, y, z]: Vec): [number, number, number] {
  return [
    f[0] * x + f[1] * y + f[2] * z + f[9],
    f[3] * x + f[4] * y + f[5] * z + f[10],
    f[6] * x + f[7] * y + f[8] * z + f[11],
  ];
}

export function bwT(x: number, y: number, z: number): JointFrame {
  return [1, 0, 0, 0, 1, 0, 0, 0, 1, x, y, z];
}

export function bwRx(angle: number): JointFrame {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [1, 0, 0, 0, cos, -sin, 0, sin, cos, 0, 0, 0];
}

export function bwRy(angle: number): JointFrame {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [cos, 0, sin, 0, 1, 0, -sin, 0, cos, 0, 0, 0];
}

export function bwRz(angle: number): JointFrame {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [cos, -sin, 0, sin, cos, 0, 0, 0, 1, 0, 0, 0];
}
