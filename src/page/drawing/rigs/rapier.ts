import { AIR_SIGNATURE_PARTS } from '../../../match/destruction/aircraft-parts';
import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { eased } from '../../../match/world/numbers';
import type { Flight } from '../../../match/world/records/flight';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { Surface2D } from '../types';
import { jetBankTick } from './attitude';
import { drawJet, makeJet } from './jets';
import { addSkin, litFaces, type Mesh, type Pose, paintFaces, type Rig, type Vertex } from './mesh';
import { addCanopy, addFuselage, addNozzle, addSided, along, partOn, SIDES } from './shapes';

/*
 * The air-superiority jet: a dark flat body with wide intakes, clipped diamond wings edged in the team's colour, two
 * canted fins and a golden canopy. Its model is measured in metres from the nose.
 */

export const RAPIER: Rig = {
  scale: 2.75,
  mid: 9.4,
  greying: 0.2,
  materials: {
    body: { coat: [66, 71, 79], shine: 0.22 },
    flank: { coat: [60, 65, 73], shine: 0.22 },
    camo: { coat: [54, 58, 65], shine: 0.2 },
    belly: { coat: [50, 54, 60], shine: 0.1 },
    intake: { coat: [16, 18, 21], shine: 0.1 },
    metal: { coat: [48, 50, 55], shine: 0.4 },
    nozzle: { coat: [30, 31, 34], shine: 0.1 },
    glass: { coat: [168, 128, 44], shine: 1, sharp: true },
    team: { coat: ['lcol', 1], shine: 0.25 },
    teamDk: { coat: ['dcol', 1], shine: 0.1 },
  },
  parts: AIR_SIGNATURE_PARTS.RAPIER!,
  build: buildRapier,
  mesh: null,
};

const JET = makeJet(RAPIER, 0.6);

/** Draws the Rapier's open weapon bays and, over them, its airframe without the lost parts in `mask`. */
export function rpDraw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  const bank = jetBankTick(e);
  if (e.flight?.rapBay && !e.dead)
    drawBayDoors(ctx, s, e.flight.rapBay, { heading: e.facingAngle, bank, team: sc, mask });
  drawJet(ctx, JET, s, e, sc, bank, mask);
}

// ---------------------------------------------------------------- weapon bays

/** Seconds after a shot at which doors stand open, begin to shut and are shut. */
interface DoorTimes {
  open: number;
  shutting: number;
  shut: number;
}
const SIDE_DOOR: DoorTimes = { open: 0.15, shutting: 0.62, shut: 0.85 };
const BELLY_DOORS: DoorTimes = { open: 0.12, shutting: 0.32, shut: 0.7 };

/** How far the doors swing open, in radians: the side door from straight down, the belly doors from level. */
const SIDE_SWING = 0.95;
const BELLY_SWING = 1.45;

/** Draws the open doors. Call this before drawing the airframe, which covers all but the parts that stick out. */
function drawBayDoors(ctx: Surface2D, s: Point, { kind, t0, sg }: NonNullable<Flight['rapBay']>, pose: Pose): void {
  const open = openShare(clock.gameTime - t0, kind === 'S' ? SIDE_DOOR : BELLY_DOORS);
  if (open <= 0) return;
  const doors: Mesh = { vertices: [], faces: [] };
  if (kind === 'S') addSideDoor(doors, sg, SIDE_SWING * open);
  else for (const each of SIDES) addBellyDoor(doors, each, BELLY_SWING * open);
  paintFaces(ctx, litFaces(RAPIER, doors, pose), s.x, s.y);
}

function openShare(t: number, { open, shutting, shut }: DoorTimes): number {
  return eased(t / open) * (1 - eased((t - shutting) / (shut - shutting)));
}

/** The door on the side, through which close-range missiles leave. A dark gap runs along its front. */
function addSideDoor(mesh: Mesh, side: number, swing: number): void {
  const [x, up] = [2.1, -0.12];
  const [dx, dUp] = [0.55 * Math.sin(swing), -0.55 * Math.cos(swing)];
  addPlate(mesh, side, 'belly', [x, 6.3, up], [x + dx, 9.2, up + dUp]);
  addPlate(mesh, side, 'intake', [x + 0.05, 6.4, up - 0.02], [x + 0.9 * dx, 6.55, up + 0.9 * dUp]);
}

function addBellyDoor(mesh: Mesh, side: number, swing: number): void {
  addPlate(mesh, side, 'belly', [1.25, 8.2, -0.5], [1.25 + 0.15 * Math.cos(swing), 13.2, -0.5 - Math.sin(swing)]);
}

/** A flat plate between two opposite corners. Two of its edges run straight from front to back. */
function addPlate(mesh: Mesh, side: number, material: string, from: Vertex, to: Vertex): void {
  const [x0, front, up0] = from;
  const [x1, back, up1] = to;
  addSided(mesh, side, material, null, from, [x1, front, up1], to, [x0, back, up0]);
}

// ---------------------------------------------------------------- the model

function buildRapier(mesh: Mesh): void {
  addFuselage(
    mesh,
    [
      [0, 0, 0.05, 0.05, 0.05],
      [1.2, 0.32, 0.2, 0.26, -0.16],
      [2.8, 0.7, 0.44, 0.56, -0.38],
      [4.6, 1, 0.6, 0.78, -0.52],
      [6.2, 1.8, 0.68, 0.9, -0.6],
      [7.4, 2.25, 0.7, 0.94, -0.62],
      [10.5, 2.35, 0.72, 0.95, -0.6],
      [13.5, 2.2, 0.7, 0.9, -0.55],
      [16, 1.95, 0.62, 0.72, -0.5],
      [17.3, 1.9, 0.55, 0.6, -0.45],
    ],
    0.05,
    3,
  );
  for (const side of SIDES) {
    addWing(mesh, side);
    addStabilator(mesh, side);
    addNozzle(mesh, side, NOZZLE);
    addFin(mesh, side);
  }
  addCanopy(mesh, [
    [2.3, 0, 0.5, 0.56],
    [3.1, 0.42, 0.6, 1.14],
    [4.1, 0.56, 0.74, 1.34],
    [5.1, 0.5, 0.84, 1.24],
    [6.3, 0, 0.9, 0.92],
  ]);
}

const NOZZLE = {
  inner: 0.12,
  outer: 1.55,
  aft: [17.2, 18.7],
  top: [0.5, 0.4],
  bottom: [-0.38, -0.3],
  flap: [18.05, 18.15, 0.46],
} as const;

/** Distances from the centreline, root to tip; then the front and back edges as x0, aft0, x1, aft1. */
const WING_STATIONS = [2.1, 5.95, 6.8];
const WING_FRONT = [2.1, 7.6, 6.8, 11.7];
const WING_BACK = [2.1, 15.2, 6.8, 13.7];
/**
 * The wing's profile. Each row holds how far back the point is (0 is the front edge, 1 the back edge), then its height
 * at the wing's root and at its tip.
 */
const WING_PROFILE = [
  [0, 0.12, 0.1],
  [0.12, 0.27, 0.15],
  [0.38, 0.34, 0.18],
  [1, 0.1, 0.08],
] as const;
const WING_PAINT = ['team', 'body', 'camo'];

function addWing(mesh: Mesh, side: number): void {
  const part = partOn(side, 'rwing');
  const rows = WING_STATIONS.map((x) => {
    const [front, back] = [along(WING_FRONT, x), along(WING_BACK, x)];
    return WING_PROFILE.map(([chord, root, tip]): Vertex => {
      return [side * x, front + chord * (back - front), along([2.1, root, 6.8, tip], x)];
    });
  });
  addSkin(mesh, part, rows, (span, strip) => (span === 1 && strip === 2 ? 'body' : WING_PAINT[strip]));
  const up = -0.02;
  addSided(mesh, side, 'belly', part, [2.1, 7.6, up], [6.8, 11.7, up], [6.8, 13.7, up], [2.1, 15.2, up]);
}

function addStabilator(mesh: Mesh, side: number): void {
  const row = (x: number, front: number, back: number, height: number): Vertex[] => [
    [side * x, front, 0.12 * height],
    [side * x, front + 0.4 * (back - front), 0.24 * height],
    [side * x, back, 0.1 * height],
  ];
  const rows = [row(1.95, 15.4, 19.3, 1), row(4.5, 17.6, 18.7, 0.6)];
  addSkin(mesh, partOn(side, 'rstab'), rows, (_span, strip) => (strip === 0 ? 'team' : 'body'));
}

/** Metres from a fin's root to its tip, and its lean outward in radians. */
const FIN_HEIGHT = 2.7;
const FIN_CANT = 0.49;
/** The dark band begins at this share of a fin's height. */
const FIN_BAND = 0.82;

function addFin(mesh: Mesh, side: number): void {
  const edge = (front: number, back: number, height: number, lift: number): Vertex[] => {
    const x = 1.5 + height * Math.sin(FIN_CANT);
    const up = height * Math.cos(FIN_CANT) + lift;
    return [
      [x, front, 0.62 + up],
      [x, back, 0.58 + up],
    ];
  };
  const tip = (lift: number) => edge(15.7, 17.45, FIN_HEIGHT, lift).reverse();
  const part = partOn(side, 'rfin');
  addSided(mesh, side, 'team', part, ...edge(13.2, 17.6, 0, 0), ...tip(0));
  // The band lies slightly above the fin, so that the fin is never painted over it.
  const band = edge(13.2 + 2.5 * FIN_BAND, 17.6 - 0.15 * FIN_BAND, FIN_HEIGHT * FIN_BAND, 0.01);
  addSided(mesh, side, 'teamDk', part, ...band, ...tip(0.01));
}
