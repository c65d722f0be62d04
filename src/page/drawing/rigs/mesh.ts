import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Surface2D } from '../types';

/*
 * Aircraft as small polygon models seen from straight above. The light always comes from the upper left of the screen,
 * so the light on an aircraft's faces changes when it turns or banks.
 */

/** Distances to the right (`x`), to the back (`aft`) and up, in the rig's own unit. */
export type Vertex = readonly [x: number, aft: number, up: number];

type Rgb = readonly [red: number, green: number, blue: number];

/** A plain colour, or one of the team's shades and its brightness. */
type Coat = Rgb | readonly [shade: 'col' | 'lcol' | 'acol' | 'dcol', brightness: number];

export interface Material {
  coat: Coat;
  /** Strength of the highlight, 0 to 1. */
  shine: number;
  /** A highlight as small and sharp as on glass. */
  sharp?: true;
}

interface Face {
  corners: number[];
  material: string;
  /** The part that the face belongs to; null if it can't break off. */
  part: string | null;
}

export interface Mesh {
  vertices: Vertex[];
  faces: Face[];
}

export interface Rig {
  /** World pixels per unit of the rig. */
  scale: number;
  /** The value of `aft` at the unit's position. */
  mid: number;
  materials: Readonly<Record<string, Material>>;
  /** How grey the team's colours are on this airframe: 0 is their full colour, 1 is plain grey. */
  greying: number;
  /** The parts that the aircraft can lose, in the order of the bits in a mask of lost parts. */
  parts: readonly string[];
  build(mesh: Mesh): void;
  /** Null until the rig is first drawn. */
  mesh: Mesh | null;
}

export interface Pose {
  /** Radians, as `facingAngle`. */
  heading: number;
  /** Radians; positive is the starboard wing down. */
  bank: number;
  team: SlotColor;
  /** Bits of the parts it has lost. */
  mask: number;
}

/** A face as it is painted: its corners as x0, y0, x1, y1 … around the unit's point. */
export interface LitFace {
  corners: number[];
  height: number;
  fill: string;
}

// ---------------------------------------------------------------- building

/** Adds a face. Corners at the same place share a vertex. */
export function addFace(mesh: Mesh, material: string, part: string | null, ...corners: readonly Vertex[]): void {
  const { vertices, faces } = mesh;
  const indices = corners.map((corner) => {
    const known = vertices.findIndex((v) => v[0] === corner[0] && v[1] === corner[1] && v[2] === corner[2]);
    return known >= 0 ? known : vertices.push(corner) - 1;
  });
  faces.push({ corners: indices, material, part });
}

/** Connects each row of points to the next with four-cornered faces. `materialOf` gets a face's row and column. */
export function addSkin(
  mesh: Mesh,
  part: string | null,
  rows: readonly (readonly Vertex[])[],
  materialOf: (row: number, column: number) => string,
): void {
  for (let row = 0; row + 1 < rows.length; row++) {
    const [near, far] = [rows[row], rows[row + 1]];
    for (let column = 0; column + 1 < near.length; column++) {
      const material = materialOf(row, column);
      addFace(mesh, material, part, near[column], near[column + 1], far[column + 1], far[column]);
    }
  }
}

function meshOf(rig: Rig): Mesh {
  if (!rig.mesh) {
    rig.mesh = { vertices: [], faces: [] };
    rig.build(rig.mesh);
  }
  return rig.mesh;
}

// ---------------------------------------------------------------- drawing

/** The lit faces of the airframe, for taking a picture or for drawing an aircraft that has no picture yet. */
export function litAirframe(rig: Rig, pose: Pose): LitFace[] {
  return litFaces(rig, meshOf(rig), pose);
}

export function paintFaces(ctx: Surface2D, faces: readonly LitFace[], x: number, y: number): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.lineJoin = 'round';
  ctx.lineWidth = SEAM_WIDTH;
  for (const { corners, fill } of faces) {
    ctx.fillStyle = ctx.strokeStyle = fill;
    ctx.beginPath();
    for (let i = 0; i < corners.length; i += 2) ctx.lineTo(corners[i], corners[i + 1]);
    ctx.closePath();
    ctx.fill();
    ctx.stroke();
  }
  ctx.restore();
}

/** Strokes of this width cover the gaps that smoothed edges leave between neighbouring faces, px. */
const SEAM_WIDTH = 0.35;

/** One part alone, nose up, its middle at the surface's origin. */
export function paintPart(ctx: Surface2D, rig: Rig, part: string, team: SlotColor): void {
  const { vertices, faces } = meshOf(rig);
  const own = faces.filter((face) => face.part === part);
  const corners = new Set(own.flatMap((face) => face.corners));
  let [x, y] = [0, 0];
  for (const corner of corners) {
    x -= (vertices[corner][0] * rig.scale) / corners.size;
    y -= ((vertices[corner][1] - rig.mid) * rig.scale) / corners.size;
  }
  paintFaces(ctx, litFaces(rig, { vertices, faces: own }, { heading: -Math.PI / 2, bank: 0, team, mask: 0 }), x, y);
}

interface WreckFaces extends Pose {
  faces: LitFace[];
}

const wreckFaces = new WeakMap<Unit, WreckFaces>();

/**
 * Draws a dead airframe without its lost parts. Its faces are computed again only when it turns or loses another part.
 */
export function paintWreck(ctx: Surface2D, rig: Rig, x: number, y: number, wreck: Unit, pose: Pose): void {
  let kept = wreckFaces.get(wreck);
  if (!kept || kept.heading !== pose.heading || kept.mask !== pose.mask || kept.team !== pose.team) {
    kept = { ...pose, faces: litAirframe(rig, pose) };
    wreckFaces.set(wreck, kept);
  }
  paintFaces(ctx, kept.faces, x, y);
}

// ---------------------------------------------------------------- light

/** The directions toward the light, and halfway between the light and the viewer: x right, y down, z up. */
const LIGHT = { x: -0.442912, y: -0.54921, z: 0.708659 };
const HALFWAY = { x: -0.239593, y: -0.297096, z: 0.924299 };

const AMBIENT = 0.42;
const DIFFUSE = 0.72;
const SOFT_POWER = 18;
const SHARP_POWER = 40;

/** The faces of a mesh in the rig's materials, lowest first. */
export function litFaces(rig: Rig, mesh: Mesh, pose: Pose): LitFace[] {
  const places = project(rig, mesh, pose);
  const lit: LitFace[] = [];
  for (const { corners, material, part } of mesh.faces) {
    if (part !== null && pose.mask & (1 << rig.parts.indexOf(part))) continue;
    const face = lightFace(places, corners, rig.materials[material], rig, pose.team);
    if (face) lit.push(face);
  }
  return lit.sort((a, b) => a.height - b.height);
}

/** The vertices as x, y, z on the screen, around the unit's point. */
function project({ scale, mid }: Rig, { vertices }: Mesh, { heading, bank }: Pose): Float32Array {
  const places = new Float32Array(3 * vertices.length);
  const [cosH, sinH, cosB, sinB] = [Math.cos(heading), Math.sin(heading), Math.cos(bank), Math.sin(bank)];
  vertices.forEach(([x, aft, up], i) => {
    const across = (x * cosB + up * sinB) * scale;
    const ahead = (mid - aft) * scale;
    places[3 * i] = ahead * cosH - across * sinH;
    places[3 * i + 1] = ahead * sinH + across * cosH;
    places[3 * i + 2] = (up * cosB - x * sinB) * scale;
  });
  return places;
}

/** The face as it is painted; null when it has no area. */
function lightFace(
  places: Float32Array,
  corners: readonly number[],
  material: Material,
  { greying }: Rig,
  team: SlotColor,
): LitFace | null {
  const outline: number[] = [];
  let [nx, ny, nz, height] = [0, 0, 0, 0];
  let from = 3 * corners.at(-1)!;
  for (const corner of corners) {
    const to = 3 * corner;
    const [x0, y0, z0] = [places[from], places[from + 1], places[from + 2]];
    const [x1, y1, z1] = [places[to], places[to + 1], places[to + 2]];
    nx += (y0 - y1) * (z0 + z1);
    ny += (z0 - z1) * (x0 + x1);
    nz += (x0 - x1) * (y0 + y1);
    height += z1 / corners.length;
    outline.push(x1, y1);
    from = to;
  }
  const length = Math.hypot(nx, ny, nz);
  if (length < 1e-6) return null;
  // The visible side of a face always points up, whatever the order of its corners.
  const toUnit = (nz < 0 ? -1 : 1) / length;
  const diffuse = Math.max(0, (nx * LIGHT.x + ny * LIGHT.y + nz * LIGHT.z) * toUnit);
  const mirrored = Math.max(0, (nx * HALFWAY.x + ny * HALFWAY.y + nz * HALFWAY.z) * toUnit);
  const glint = 255 * material.shine * mirrored ** (material.sharp ? SHARP_POWER : SOFT_POWER);
  const [r, g, b] = colourOf(material.coat, greying, team);
  const k = AMBIENT + DIFFUSE * diffuse;
  return {
    corners: outline,
    height,
    fill: `rgb(${level(r * k + glint)},${level(g * k + glint)},${level(b * k + glint)})`,
  };
}

function colourOf(coat: Coat, greying: number, team: SlotColor): Rgb {
  if (coat.length === 3) return coat;
  const rgb = Number.parseInt(team[coat[0]].slice(1), 16);
  const [r, g, b] = [rgb >> 16, (rgb >> 8) & 255, rgb & 255];
  const grey = ((r + g + b) / 3) * greying;
  const strength = 1 - greying;
  return [(r * strength + grey) * coat[1], (g * strength + grey) * coat[1], (b * strength + grey) * coat[1]];
}

function level(value: number): number {
  return Math.trunc(Math.max(0, Math.min(255, value)));
}
