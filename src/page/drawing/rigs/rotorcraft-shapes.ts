import { lerp } from '../../../match/world/numbers';
import { addFace, addSkin, type Mesh, type Vertex } from './mesh';
import { addSided, SIDES } from './shapes';

/*
 * The shapes that the models of helicopters are made of. Sizes are in world pixels, and `aft` is the distance behind
 * the nose.
 */

/** A ring of a tube: half its width and height, and the height of its middle. */
type Ring = readonly [aft: number, halfWidth: number, halfHeight: number, middle: number];

interface TubeLook {
  /** How far to starboard the tube lies. */
  x?: number;
  part?: string;
  top?: string;
  side?: string;
  /** Materials of the tube's two ends. An end without one stays open. */
  front?: string;
  back?: string;
  /** Can choose another material for a segment, counted from the front. */
  coatOf?: (segment: number, place: Place) => string | undefined;
}

type Place = 'top' | 'side';

/**
 * Where a tube's four upper faces are, starting from starboard. Its lower faces are left out, since they are never
 * seen.
 */
const PLACES: readonly Place[] = ['side', 'top', 'top', 'side'];
const DEFAULT_COATS = { top: 'body', side: 'flank' };

/** Tubes with the same material on their top and sides. */
export const METAL: TubeLook = { top: 'metal', side: 'metal' };
export const STORE: TubeLook = { top: 'store', side: 'store' };
const SKID: TubeLook = { top: 'skid', side: 'skid' };

export function addTube(mesh: Mesh, rings: readonly Ring[], look: TubeLook = {}): void {
  const { x = 0, part = null, front, back, coatOf } = look;
  const rows = rings.map(([aft, halfWidth, halfHeight, middle]) =>
    octagon((across, up) => [x + halfWidth * across, aft, middle + halfHeight * up]),
  );
  const upper = rows.map((row) => row.slice(0, PLACES.length + 1));
  addSkin(mesh, part, upper, (segment, strip) => {
    const place = PLACES[strip];
    return coatOf?.(segment, place) ?? look[place] ?? DEFAULT_COATS[place];
  });
  if (front) addFace(mesh, front, part, ...rows[0].slice(1));
  if (back) addFace(mesh, back, part, ...rows.at(-1)!.slice(1));
}

/** The corners of an octagon, the first of them again at the end. */
function octagon(corner: (across: number, up: number) => Vertex): Vertex[] {
  const corners: Vertex[] = [];
  for (let i = 0; i < 8; i++) corners.push(corner(Math.cos((i * Math.PI) / 4), Math.sin((i * Math.PI) / 4)));
  corners.push(corners[0]);
  return corners;
}

/** Paints the first segments of a nose as glass: `windscreen` segments on top and `windows` segments on the sides. */
export function glassNose(windscreen: number, windows: number): NonNullable<TubeLook['coatOf']> {
  return (segment, place) => (segment < (place === 'top' ? windscreen : windows) ? 'glass' : undefined);
}

/** Paints the second segment of a tail boom in the team's colour. */
export function teamBand(segment: number): string | undefined {
  return segment === 1 ? 'team' : undefined;
}

/** A nacelle that is tilted around `pivot`. Each section has its place along the nacelle and its radius. */
export function addPod(
  mesh: Mesh,
  pivot: Vertex,
  tilt: number,
  sections: readonly (readonly [along: number, radius: number])[],
  part: string,
): void {
  const rows = sections.map(([along, radius]) =>
    octagon((across, up) => podPoint(pivot, tilt, along, radius * across, radius * up)),
  );
  addSkin(mesh, part, rows, () => 'body');
  addFace(mesh, 'dark', part, ...rows[0].slice(1));
  addFace(mesh, 'spinner', part, ...rows.at(-1)!.slice(1));
}

/**
 * The place of a point on a nacelle: `along` is its distance from the pivot, `across` and `behind` are its distances
 * from the nacelle's axis. At tilt 0 a nacelle points up, at tilt 1 forward.
 */
export function podPoint([x, aft, up]: Vertex, tilt: number, along: number, across = 0, behind = 0): Vertex {
  const [sin, cos] = [Math.sin((tilt * Math.PI) / 2), Math.cos((tilt * Math.PI) / 2)];
  return [x + across, aft - along * sin + behind * cos, up + along * cos + behind * sin];
}

/** An end of a wing: its distance from the centreline, and its front and back edge. */
type WingEnd = readonly [x: number, lead: number, trail: number];
type FromRootToTip = readonly [root: number, tip: number];

interface WingLook {
  strips?: number;
  part?: string;
  /** The material of a face, by band (0 at the front edge, 2 at the back) and by strip (0 at the root). */
  coatOf?: (band: number, strip: number) => string;
}

/**
 * The edges of a wing's bands. Each row holds how far back the edge is (0 is the wing's front, 1 its back) and the
 * share of the wing's thickness there.
 */
const WING_SECTION = [
  [0, 0.05],
  [0.12, 0.75],
  [0.45, 1],
  [1, 0.12],
] as const;

/** The wing on one side; `base` is the height of its underside, which never shows from above. */
export function addWing(
  mesh: Mesh,
  side: number,
  [root, tip]: readonly [WingEnd, WingEnd],
  base: FromRootToTip,
  thickness: FromRootToTip,
  { strips = 1, part, coatOf = () => 'body' }: WingLook = {},
): void {
  const rows: Vertex[][] = [];
  for (let strip = 0; strip <= strips; strip++) {
    const out = strip / strips;
    const [x, lead, trail] = [lerp(root[0], tip[0], out), lerp(root[1], tip[1], out), lerp(root[2], tip[2], out)];
    rows.push(
      WING_SECTION.map(
        ([share, thick]): Vertex => [
          side * x,
          lerp(lead, trail, share),
          lerp(...base, out) + thick * lerp(...thickness, out),
        ],
      ),
    );
  }
  addSkin(mesh, part ?? null, rows, (strip, band) => coatOf(band, strip));
}

/** An end of a fin: its front and back edge, and its height. */
type FinEnd = readonly [lead: number, trail: number, up: number];

/** An upright fin. */
export function addFin(
  mesh: Mesh,
  x: number,
  [root, tip]: readonly [FinEnd, FinEnd],
  thickness: FromRootToTip,
  { coat = 'team', cap = 'teamDark', part = null }: { coat?: string; cap?: string; part?: string | null } = {},
): void {
  const [r, t] = [thickness[0] / 2, thickness[1] / 2];
  for (const side of SIDES) {
    addFace(
      mesh,
      coat,
      part,
      [x + side * r, root[0], root[2]],
      [x + side * t, tip[0], tip[2]],
      [x + side * t, tip[1], tip[2]],
      [x + (side * r) / 2, root[1], root[2]],
    );
  }
  addFace(
    mesh,
    coat,
    part,
    [x - r, root[0], root[2]],
    [x - t, tip[0], tip[2]],
    [x + t, tip[0], tip[2]],
    [x + r, root[0], root[2]],
  );
  const top = tip[2] + 0.02;
  addFace(mesh, cap, part, [x - t, tip[0], top], [x + t, tip[0], top], [x + t, tip[1], top], [x - t, tip[1], top]);
}

/**
 * The dark opening of a rotor that is built into a fin. It stands upright, so it is seen only when the helicopter
 * banks.
 */
export function addDuct(mesh: Mesh, x: number, aft: number, up: number, radius: number): void {
  const corners = octagon((along, high) => [x, aft + radius * along, up + 0.05 + radius * high]);
  addFace(mesh, 'dark', null, ...corners.slice(1));
}

/** A flat rectangle on one side. `x` and `up` are given for its inner and its outer edge. */
export function addPlate(
  mesh: Mesh,
  side: number,
  coat: string,
  x: FromRootToTip,
  aft: readonly [front: number, back: number],
  up: FromRootToTip,
): void {
  addSided(
    mesh,
    side,
    coat,
    null,
    [x[0], aft[0], up[0]],
    [x[1], aft[0], up[1]],
    [x[1], aft[1], up[1]],
    [x[0], aft[1], up[0]],
  );
}

/** A skid on each side, held by struts. */
export function addSkids(
  mesh: Mesh,
  x: number,
  [front, back]: readonly [number, number],
  up: number,
  struts: readonly number[],
): void {
  for (const side of SIDES) {
    const rings: Ring[] = [
      [front - 0.8, 0.22, 0.22, up + 0.5],
      [front + 0.2, 0.3, 0.3, up],
      [back, 0.3, 0.3, up],
    ];
    addTube(mesh, rings, { ...SKID, x: side * x });
    for (const strut of struts) addPlate(mesh, side, 'skid', [x - 3.4, x], [strut, strut + 0.5], [up + 2.3, up + 0.2]);
  }
}
