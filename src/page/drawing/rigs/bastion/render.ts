import type { SlotColor } from '../../../../match/world/match-setup';
import type { Surface2D } from '../../types';
import type { Box } from '../banks';
import { bwAt, bwCat, bwT, type JointFrame, type Vec } from './frames';
import { bwCol, bwMats, type Material } from './materials';
import { bastionBody, type PartGroup, type PlacedSolid } from './meshes';
import { type BastionLook, BW, bwPose, type Joints, stanceOf } from './pose';
import { areaNormal, cornerAt } from './solids';

/*
 * Paints the walker's flat faces from the back to the front, with light from the north-west. In this file, x runs east,
 * y south and z up, in world pixels from the walker's point on the ground.
 */

/** Directions to the light, to the viewer, and halfway between. */
const LIGHT = unitVector([-0.5, -0.45, 0.75]);
const VIEW = unitVector([0, 1, 0.65]);
const HALFWAY = unitVector([LIGHT[0] + VIEW[0], LIGHT[1] + VIEW[1], LIGHT[2] + VIEW[2]]);

/** The walker is seen at a slant, so lengths on the ground from north to south are multiplied by this. */
export const SQUASH = 0.65;
/** How far east and south a shadow falls, per pixel of height. */
const SHADOW_X = 0.25;
const SHADOW_Y = 0.3;

const GLOW_OUT = '#1a1e20';

/**
 * Something to paint. Layers are sorted by `near`, the nearness of their whole solid, and then by `faceNear`, their own
 * nearness.
 */
interface Layer {
  near: number;
  faceNear: number;
  paint: (ctx: Surface2D) => void;
}

/**
 * Draws the walker, or only some groups of its parts, with its point on the ground at the surface's origin. Returns the
 * box around it. The surface's colours and line styles stay changed.
 */
export function bwRender(
  ctx: Surface2D,
  unit: BastionLook,
  team: SlotColor,
  time: number,
  moving: boolean,
  only?: ReadonlySet<PartGroup>,
  noShadow = false,
): Box {
  const stance = stanceOf(unit, time, moving);
  const joints = bwPose(stance.pose);
  const toWorld = facingWorld(unit.facingAngle);
  const solids = bastionBody()
    .filter(({ group }) => !only || only.has(group))
    .map((placed) => ({ placed, points: worldPoints(placed, joints, stance.spin, toWorld) }));
  const belts = (['L', 'R'] as const)
    .filter((side) => !only || only.has(`gun${side}`))
    .map((side) => beltPoints(joints, side).map(toWorld));
  standOnGround(
    solids.flatMap(({ points }) => points),
    belts.flat(),
  );

  const materials = bwMats(team);
  const layers: Layer[] = [];
  const shadow = new Path2D();
  for (const { placed, points } of solids) {
    const heat = placed.barrel === undefined ? 0 : stance.heat;
    const material = materials[placed.material];
    const near = mean(points.map(nearness));
    placed.solid.faces.forEach((face, i) => {
      const corners = face.map((corner) => points[corner]);
      const normal = outward(corners);
      if (!normal) return;
      const isLit = normal[2] - SHADOW_X * normal[0] - SHADOW_Y * normal[1] > 0;
      if (placed.casts && !noShadow && isLit) addOutline(shadow, corners.map(shadowOf));
      if (dot(normal, VIEW) <= 0.002) return;
      const fill = placed.material === 'gl' ? visor(material, stance.glows) : shade(material, normal, corners, i, heat);
      layers.push({ near, faceNear: mean(corners.map(nearness)), paint: (to) => fillFace(to, corners, fill) });
    });
  }
  for (const belt of belts) layers.push({ near: nearness(belt[3]), faceNear: 0, paint: (to) => strokeBelt(to, belt) });

  ctx.fillStyle = 'rgba(0,0,0,0.32)';
  if (!noShadow) ctx.fill(shadow);
  ctx.lineJoin = 'round';
  layers.sort((a, b) => a.near - b.near || a.faceNear - b.faceNear);
  for (const layer of layers) layer.paint(ctx);
  const outline = solids.flatMap(({ points }) => points);
  return boxAround([...outline, ...belts.flat()].map(onScreen), noShadow ? [] : outline.map(shadowOf));
}

// ---------------------------------------------------------------- where everything is

/** Returns a function that turns a point of the model into a point of the world, for a heading. */
function facingWorld(heading: number): (point: Vec) => [number, number, number] {
  const [cos, sin] = [Math.cos(heading) * BW.scale, Math.sin(heading) * BW.scale];
  return ([x, y, z]) => [cos * y - sin * x, sin * y + cos * x, z * BW.scale];
}

function worldPoints(
  { solid, joint, barrel }: PlacedSolid,
  joints: Joints,
  spin: number,
  toWorld: (point: Vec) => [number, number, number],
): [number, number, number][] {
  const frame = barrel === undefined ? joints[joint] : bwCat(joints[joint], barrelPlace(barrel, joint, spin));
  return Array.from({ length: solid.corners.length / 3 }, (_, i) => toWorld(bwAt(frame, cornerAt(solid.corners, i))));
}

/** The barrels of the two guns turn in opposite directions. */
function barrelPlace(barrel: number, joint: string, spin: number): JointFrame {
  const angle = (barrel * Math.PI) / 3 + (joint === 'gunL' ? -spin : spin);
  return bwT(BW.ring * Math.cos(angle), 0, BW.muzzle[2] + BW.ring * Math.sin(angle));
}

const BELT_LINKS = 6;

/** The points of an ammunition belt, which hangs between the pack and the gun. */
function beltPoints(joints: Joints, side: 'L' | 'R'): Vec[] {
  const sign = side === 'L' ? -1 : 1;
  const from = bwAt(joints.torso, [5.6 * sign, -6.4, 5.6]);
  const to = bwAt(joints[`gun${side}`], [2.6 * sign, 1.4, 1.8]);
  return Array.from({ length: BELT_LINKS + 1 }, (_, i) => {
    const t = i / BELT_LINKS;
    const [x, y, z] = from.map((at, axis) => at + (to[axis] - at) * t) as [number, number, number];
    return [x, y, z - 8.8 * t * (1 - t)];
  });
}

/** Lifts a fallen body, which would otherwise lie half in the ground. */
function standOnGround(points: [number, number, number][], belts: [number, number, number][]): void {
  const lowest = points.reduce((low, [, , z]) => Math.min(low, z), 0);
  for (const point of points) point[2] -= lowest;
  for (const point of belts) point[2] -= lowest;
}

function onScreen([x, y, z]: Vec): readonly [number, number] {
  return [x, SQUASH * y - z];
}

function shadowOf([x, y, z]: Vec): readonly [number, number] {
  return [x + SHADOW_X * z, SQUASH * (y + SHADOW_Y * z)];
}

function boxAround(...points: readonly (readonly (readonly [number, number])[])[]): Box {
  const box: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points.flat()) {
    box[0] = Math.min(box[0], x);
    box[1] = Math.min(box[1], y);
    box[2] = Math.max(box[2], x);
    box[3] = Math.max(box[3], y);
  }
  return box;
}

// ---------------------------------------------------------------- light

/** Faces near the ground are darker, and the faces of a solid differ slightly in their shade. */
function shade(material: Material, normal: Vec, corners: readonly Vec[], index: number, heat: number): string {
  const halfway = dot(normal, HALFWAY);
  const shine = halfway > 0.8 ? halfway ** 22 * material.shine * 0.85 : 0;
  const height = mean(corners.map(([, , z]) => z)) / BW.scale / 32;
  const open = 0.78 + 0.22 * Math.min(1, Math.max(0, height));
  const variation = 0.96 + (((index * 7919 + corners.length * 31) % 13) / 13) * 0.08;
  const light = 0.42 + 0.78 * Math.max(0, dot(normal, LIGHT)) + 0.28 * Math.max(0, dot(normal, VIEW));
  return bwCol(material, light * open * variation + (shine * 255) / Math.max(40, material.rgb[0]), heat);
}

function visor(material: Material, glows: boolean): string {
  return glows ? bwCol(material, 1, 0) : GLOW_OUT;
}

/**
 * The face's outward normal; null for a face without an area. The world is a mirror image of the model, so the computed
 * normal points inward and has to be reversed.
 */
function outward(corners: readonly Vec[]): Vec | null {
  const [x, y, z] = areaNormal(corners);
  const length = Math.hypot(x, y, z);
  return length < 1e-9 ? null : [-x / length, -y / length, -z / length];
}

function nearness(point: Vec): number {
  return point[1] * VIEW[1] + point[2] * VIEW[2];
}

function dot(a: Vec, b: Vec): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

function unitVector([x, y, z]: Vec): Vec {
  const length = Math.hypot(x, y, z);
  return [x / length, y / length, z / length];
}

function mean(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}

// ---------------------------------------------------------------- paint

function fillFace(ctx: Surface2D, corners: readonly Vec[], fill: string): void {
  const outline = new Path2D();
  addOutline(outline, corners.map(onScreen));
  ctx.fillStyle = fill;
  ctx.fill(outline);
}

function addOutline(path: Path2D, points: readonly (readonly [number, number])[]): void {
  path.moveTo(...points[0]);
  for (const [x, y] of points) path.lineTo(x, y);
  path.closePath();
}

/** Brass links over a dark edge. */
function strokeBelt(ctx: Surface2D, points: readonly Vec[]): void {
  ctx.beginPath();
  for (const [x, y] of points.map(onScreen)) ctx.lineTo(x, y);
  ctx.strokeStyle = '#3d3020';
  ctx.lineWidth = 1.5;
  ctx.stroke();
  ctx.strokeStyle = '#c29a4c';
  ctx.lineWidth = 1;
  ctx.setLineDash([0.8, 0.45]);
  ctx.stroke();
  ctx.setLineDash([]);
}
