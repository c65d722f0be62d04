import { AIR_SIGNATURE_PARTS } from '../../../match/destruction/aircraft-parts';
import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D } from '../types';
import { jetBankTick } from './attitude';
import { drawJet, makeJet } from './jets';
import { addFace, addSkin, type Material, type Mesh, type Rig, type Vertex } from './mesh';
import { addSided, along, partOn, SIDES } from './shapes';

/*
 * The heavy bomber, slim and pale with eight engines under high swept wings, and the flying wing, dark and without a
 * tail. Both models are measured in metres from the nose.
 */

const STEEPEST_BANK = 0.42;

const TEAM_COATS = {
  team: { coat: ['lcol', 1], shine: 0.25 },
  teamDk: { coat: ['dcol', 1], shine: 0.1 },
} satisfies Record<string, Material>;

export const HEAVY_BOMBER: Rig = {
  scale: 1.3,
  mid: 24.25,
  greying: 0.2,
  materials: {
    ...TEAM_COATS,
    body: { coat: [132, 136, 140], shine: 0.16 },
    flank: { coat: [122, 126, 130], shine: 0.16 },
    camo: { coat: [116, 120, 124], shine: 0.16 },
    belly: { coat: [100, 103, 106], shine: 0.1 },
    intake: { coat: [22, 24, 27], shine: 0.1 },
    metal: { coat: [96, 98, 102], shine: 0.4 },
    nozzle: { coat: [46, 46, 48], shine: 0.1 },
    glass: { coat: [30, 44, 58], shine: 1, sharp: true },
  },
  parts: AIR_SIGNATURE_PARTS.BOMBER!,
  build: buildHeavyBomber,
  mesh: null,
};

export const FLYING_WING: Rig = {
  scale: 1.5,
  mid: 10.5,
  greying: 0.2,
  materials: {
    ...TEAM_COATS,
    body: { coat: [72, 76, 82], shine: 0.18 },
    flank: { coat: [64, 68, 74], shine: 0.18 },
    camo: { coat: [60, 64, 70], shine: 0.16 },
    belly: { coat: [54, 57, 62], shine: 0.1 },
    intake: { coat: [16, 18, 21], shine: 0.1 },
    nozzle: { coat: [30, 30, 33], shine: 0.1 },
    glass: { coat: [34, 46, 60], shine: 1, sharp: true },
  },
  parts: AIR_SIGNATURE_PARTS.B2!,
  build: buildFlyingWing,
  mesh: null,
};

const B1 = makeJet(HEAVY_BOMBER, STEEPEST_BANK);
const B2 = makeJet(FLYING_WING, STEEPEST_BANK);

/** Draws the heavy bomber's airframe, without the lost parts in `mask`. */
export function b1Draw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  drawJet(ctx, B1, s, e, sc, jetBankTick(e), mask);
}

/** Draws the flying wing's airframe, without the lost parts in `mask`. */
export function b2Draw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  drawJet(ctx, B2, s, e, sc, jetBankTick(e), mask);
}

// ---------------------------------------------------------------- shapes

type Ring = readonly [aft: number, halfWidth: number, halfHeight: number, up: number];

interface TubeLook {
  /** Distance from the centreline. */
  x?: number;
  top?: string;
  flank?: string;
  frontCap?: string;
  aftCap?: string;
  part?: string | null;
}

/** A round body built from its cross-sections. */
function addTube(mesh: Mesh, rings: readonly Ring[], look: TubeLook = {}): void {
  const { x = 0, top = 'body', flank = 'flank', frontCap, aftCap, part = null } = look;
  const rows = rings.map(([aft, halfWidth, halfHeight, up]) => {
    return Array.from({ length: 9 }, (_, i): Vertex => {
      const angle = ((i % 8) * Math.PI) / 4;
      return [x + halfWidth * Math.cos(angle), aft, up + halfHeight * Math.sin(angle)];
    });
  });
  addSkin(mesh, part, rows, (_segment, strip) => (strip > 3 ? 'belly' : strip === 1 || strip === 2 ? top : flank));
  if (frontCap) addFace(mesh, frontCap, part, ...rows[0].slice(1));
  if (aftCap) addFace(mesh, aftCap, part, ...rows.at(-1)!.slice(1));
}

/** The wing's cross-section at the distance `x` from the centreline. */
type Station = readonly [x: number, front: number, back: number, base: number, thickness: number];

/**
 * The wing's profile. Each row holds how far back the point is (0 is the front edge, 1 the back edge) and its share of
 * the wing's thickness.
 */
const WING_PROFILE = [
  [0, 0.05],
  [0.12, 0.75],
  [0.45, 1],
  [1, 0.12],
] as const;

/**
 * A wing from root to tip. `materialOf` gets the index of the span (0 at the root) and of the strip (0 at the front).
 */
function addPanel(
  mesh: Mesh,
  side: number,
  part: string | null,
  stations: readonly Station[],
  materialOf: (span: number, strip: number) => string,
): void {
  const rows = stations.map(([x, front, back, base, thickness]) =>
    WING_PROFILE.map(([chord, height]): Vertex => {
      return [side * x, front + chord * (back - front), base + height * thickness];
    }),
  );
  addSkin(mesh, part, rows, materialOf);
  const [x0, front0, back0, base0] = stations[0];
  const [x1, front1, back1, base1] = stations.at(-1)!;
  const [up0, up1] = [base0 - 0.04, base1 - 0.04];
  addSided(mesh, side, 'belly', part, [x0, front0, up0], [x1, front1, up1], [x1, back1, up1], [x0, back0, up0]);
}

// ---------------------------------------------------------------- the heavy bomber

/** The wing at the distance `x` from the centreline: its front edge, its underside, and its whole `Station`. */
const frontAt = (x: number) => 15.5 + (x - 1.2) * 0.72;
const baseAt = (x: number) => 1.55 - (x - 1.2) * 0.012;
const wingAt = (x: number): Station => [x, frontAt(x), 26.5 + (x - 1.2) * 0.45, baseAt(x), 0.9 - (x - 1.2) * 0.022];

const INNER_WING = [1.2, 10.1, 19];
const OUTER_WING = [19, 22.07, 25.13, 28.2];
const WING_COATS = ['team', 'body', 'camo'];

function buildHeavyBomber(mesh: Mesh): void {
  addTube(mesh, [
    [0, 0.1, 0.1, 0],
    [1.2, 0.85, 0.75, 0],
    [3.2, 1.35, 1.3, 0.1],
    [5.8, 1.5, 1.6, 0.2],
    [9, 1.55, 1.75, 0.25],
    [36, 1.55, 1.75, 0.25],
    [42, 1.25, 1.3, 0.55],
    [46.5, 0.7, 0.8, 0.85],
    [48.5, 0.35, 0.5, 1],
  ]);
  for (const side of SIDES) {
    addPanel(mesh, side, null, INNER_WING.map(wingAt), (_span, strip) => WING_COATS[strip]);
    addPanel(mesh, side, partOn(side, 'btip'), OUTER_WING.map(wingAt), (span, strip) =>
      span === 2 ? 'team' : WING_COATS[strip],
    );
    addPods(mesh, side, 9.5, null);
    addPods(mesh, side, 16.5, partOn(side, 'bengine'));
    const tailplane: Station[] = [
      [1, 40.4, 46.8, 1.1, 0.35],
      [8, 44.6, 47.8, 1.05, 0.12],
    ];
    addPanel(mesh, side, partOn(side, 'belevon'), tailplane, () => 'team');
    addSided(mesh, side, 'glass', null, [0.2, 2.9, 1.5], [1, 2.9, 1.2], [1.36, 5.1, 1.45], [0.2, 5.1, 1.78]);
  }
  addTailFin(mesh);
}

/** Two engines side by side ahead of the wing, and the pylon that holds them. */
function addPods(mesh: Mesh, side: number, x: number, part: string | null): void {
  const front = frontAt(x);
  const rings: Ring[] = [
    [front - 5.2, 0.5, 0.52, 0.3],
    [front - 4.6, 0.62, 0.62, 0.3],
    [front + 0.5, 0.6, 0.6, 0.3],
    [front + 1.8, 0.45, 0.48, 0.3],
  ];
  for (const off of [-0.62, 0.62]) {
    const look = { x: side * x + off, top: 'flank', flank: 'belly', frontCap: 'intake', aftCap: 'nozzle', part };
    addTube(mesh, rings, look);
  }
  const [fore, aft, up] = [front - 3.6, front + 0.3, baseAt(x)];
  const [x0, x1] = [x - 0.18, x + 0.18];
  addSided(mesh, side, 'metal', part, [x0, fore, 0.95], [x1, fore, 0.95], [x1, aft, up], [x0, aft, up]);
}

/** The fin stands upright. From above it is only a line, and its side shows only when the bomber banks. */
function addTailFin(mesh: Mesh): void {
  const at = (share: number, lift: number): [Vertex, Vertex] => [
    [0.5 - 0.3 * share, 32 + 9.2 * share, 1.95 + 9.15 * share + lift],
    [0.2, 47 + 0.5 * share, 1.95 + 9.15 * share + lift],
  ];
  const ends = (share: number, lift: number) => at(share, lift).reverse();
  for (const side of SIDES) {
    addSided(mesh, side, 'team', null, ...at(0, 0), ...ends(1, 0));
    addSided(mesh, side, 'teamDk', null, ...at(0.85, 0.01), ...ends(1, 0.01));
  }
  const [front, back] = at(1, 0.02);
  addFace(mesh, 'teamDk', null, front, back, [-back[0], back[1], back[2]], [-front[0], front[1], front[2]]);
}

// ---------------------------------------------------------------- the flying wing

const FLYING_STATIONS = [0, 1.6, 3.5, 5.5, 7.8, 10, 13.5, 17, 21.5, 26.2];
const SWEEP = Math.tan((33 * Math.PI) / 180);
/** The trailing edge, a double W, as points x0, aft0, x1, aft1 … */
const TRAILING_EDGE = [0, 21, 5.5, 14.2, 10, 17.3, 17, 13.6, 26.2, 18.6];
const THICKNESS = [0, 2, 3.5, 1.5, 5.5, 1.2, 10, 0.8, 17, 0.5, 26.2, 0.12];

/**
 * Distances from the centreline. Beyond `TEAM_EDGE_FROM`, the front edge has the team's colour. Beyond `TIP_FROM`, the
 * wing can break off.
 */
const TEAM_EDGE_FROM = 10;
const TIP_FROM = 17;

function buildFlyingWing(mesh: Mesh): void {
  for (const side of SIDES) {
    for (let i = 1; i < FLYING_STATIONS.length; i++) {
      addFlyingPanel(mesh, side, FLYING_STATIONS[i - 1], FLYING_STATIONS[i]);
    }
    addElevon(mesh, side, partOn(side, 'b2flap'), 17.6, 21.5);
    addElevon(mesh, side, partOn(side, 'b2tip'), 21.5, 25.4);
    addEngineHump(mesh, side);
    addSided(mesh, side, 'glass', null, [0.2, 2, 1.5], [1.1, 2.2, 1.2], [1.45, 4.1, 1.45], [0.2, 4.1, 1.82]);
  }
  addTube(mesh, [
    [0.2, 0.1, 0.1, 0.3],
    [2, 1.1, 0.6, 0.6],
    [4, 1.85, 1, 0.75],
    [6, 2.15, 1.15, 0.8],
    [10, 1.9, 1, 0.75],
    [14, 1.1, 0.6, 0.6],
    [18, 0.15, 0.1, 0.3],
  ]);
}

function addFlyingPanel(mesh: Mesh, side: number, inner: number, outer: number): void {
  const stations = [inner, outer].map((x): Station => [x, x * SWEEP, along(TRAILING_EDGE, x), 0, along(THICKNESS, x)]);
  const isLast = outer === FLYING_STATIONS.at(-1);
  const coats = [inner >= TEAM_EDGE_FROM ? 'team' : 'flank', isLast ? 'team' : 'body', isLast ? 'team' : 'camo'];
  addPanel(mesh, side, inner >= TIP_FROM ? partOn(side, 'b2tip') : null, stations, (_span, strip) => coats[strip]);
}

/** A control surface along the trailing edge. */
function addElevon(mesh: Mesh, side: number, part: string, inner: number, outer: number): void {
  const corner = (x: number, ahead: number): Vertex => [
    x,
    along(TRAILING_EDGE, x) - ahead,
    0.14 * along(THICKNESS, x) + (ahead > 0 ? 0.07 : 0.03),
  ];
  addSided(mesh, side, 'camo', part, corner(inner, 1.5), corner(outer, 1.5), corner(outer, 0), corner(inner, 0));
}

/** An engine under its hump, and the open channel behind it, which hides the exhaust from below. */
function addEngineHump(mesh: Mesh, side: number): void {
  const x = 4.6;
  const part = partOn(side, 'b2eng');
  const rings: Ring[] = [
    [5.2, 0.9, 0.35, 0.95],
    [6.2, 1.45, 0.7, 0.95],
    [10.5, 1.45, 0.72, 0.85],
    [13.4, 1, 0.35, 0.6],
  ];
  addTube(mesh, rings, { x: side * x, frontCap: 'intake', part });
  const up = 0.6 * along(THICKNESS, x) + 0.02;
  addSided(
    mesh,
    side,
    'nozzle',
    part,
    [x - 1.1, 13.2, up],
    [x + 1.1, 13.2, up],
    [x + 1.265, 15.4, up / 2],
    [x - 1.265, 15.4, up / 2],
  );
}
