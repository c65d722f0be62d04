import { F6_RAILS } from '../../../match/air/air-to-air';
import { AIR_SIGNATURE_PARTS } from '../../../match/destruction/aircraft-parts';
import type { Aircraft } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { Surface2D } from '../types';
import { jetBankTick } from './attitude';
import { drawRails, railFills } from './f6-rails';
import { drawJet, makeJet, picturedBank } from './jets';
import { addSkin, type Mesh, type Rig, type Vertex } from './mesh';
import { addCanopy, addFuselage, addNozzle, addSided, along, partOn, SIDES } from './shapes';

/*
 * The multi-role jet, in the team's colours: a pointed nose, kinked wings with a squadron band, canted fins and square
 * nozzles. Its model is measured in world pixels from the unit's own point.
 */

export const F6: Rig = {
  scale: 1,
  mid: 0,
  greying: 0.1,
  materials: {
    body: { coat: ['lcol', 1], shine: 0.2 },
    flank: { coat: ['lcol', 0.86], shine: 0.18 },
    wing: { coat: ['col', 1.12], shine: 0.2 },
    band: { coat: ['acol', 1], shine: 0.2 },
    fin: { coat: ['dcol', 1.25], shine: 0.2 },
    belly: { coat: ['col', 0.6], shine: 0.1 },
    seam: { coat: ['col', 0.62], shine: 0.1 },
    intake: { coat: [21, 24, 29], shine: 0.1 },
    metal: { coat: [74, 78, 84], shine: 0.35 },
    nozzle: { coat: [36, 39, 44], shine: 0.1 },
    glass: { coat: [118, 186, 232], shine: 0.95, sharp: true },
  },
  parts: AIR_SIGNATURE_PARTS.FIGHTER!,
  build: buildF6,
  mesh: null,
};

const FIGHTER = makeJet(F6, 0.6);

/** Draws the fighter's missiles and, over them, its airframe without the lost parts in `mask`. */
export function f6Draw(ctx: Surface2D, s: Point, e: Aircraft, sc: SlotColor, mask: number): void {
  const bank = jetBankTick(e);
  // The missiles need the bank of the picture that is shown, which differs a little from the jet's exact bank.
  drawRails(ctx, s.x, s.y, e.facingAngle, picturedBank(FIGHTER, bank), railFills(e, clock.gameTime), mask);
  drawJet(ctx, FIGHTER, s, e, sc, bank, mask);
}

// ---------------------------------------------------------------- the model

function buildF6(mesh: Mesh): void {
  addFuselage(
    mesh,
    [
      [-20, 0, 0.2, 0.2, 0],
      [-16, 1.6, 0.9, 1.3, -0.7],
      [-11, 2.6, 1.6, 2.2, -1.4],
      [-8.2, 4.3, 1.9, 2.6, -1.7],
      [-3.6, 5.5, 2, 2.8, -1.9],
      [-1, 5.6, 2, 2.8, -1.9],
      [8, 5, 1.9, 2.6, -1.8],
      [13, 5.4, 1.7, 2.2, -1.6],
      [16, 4.6, 1.4, 1.8, -1.4],
    ],
    0.15,
    3,
  );
  for (const side of SIDES) {
    addWing(mesh, side);
    addTailplane(mesh, side);
    addNozzle(mesh, side, NOZZLE);
    addFin(mesh, side);
  }
  addCanopy(mesh, [
    [-15.8, 0, 1.2, 1.3],
    [-14.2, 1.3, 1.6, 2.9],
    [-11.5, 1.9, 2.1, 3.9],
    [-8.6, 1.6, 2.5, 3.6],
    [-6.2, 0, 2.7, 2.8],
  ]);
}

const NOZZLE = {
  inner: 0.9,
  outer: 4.3,
  aft: [13, 16.5],
  top: [2, 1.7],
  bottom: [-1.2, -1.2],
  flap: [15.4, 15.8, 1.82],
} as const;

/** Distances from the centreline, root to tip. The squadron's band lies between the fourth and the fifth. */
const WING_STATIONS = [3.5, 6, 9.5, 12, 13.6, 16.5];
const BAND_SPAN = 3;
const WING_FRONT = [3.5, -5, 6, -3.5, 16.5, 6.5];
const WING_BACK = [3.5, 9.5, 9.5, 11.5, 16.5, 9.5];
/**
 * The wing's profile. Each row holds how far back the point is (0 is the front edge, 1 the back edge), then its height
 * at the wing's root and at its tip.
 */
const WING_PROFILE = [
  [0, 0.35, 0.25],
  [0.14, 0.95, 0.5],
  [0.45, 1.1, 0.55],
  [1, 0.3, 0.22],
] as const;

function addWing(mesh: Mesh, side: number): void {
  const part = partOn(side, 'fwing');
  const rows = WING_STATIONS.map((x) => {
    const [front, back] = [along(WING_FRONT, x), along(WING_BACK, x)];
    return WING_PROFILE.map(([chord, root, tip]): Vertex => {
      return [side * x, front + chord * (back - front), along([3.5, root, 16.5, tip], x)];
    });
  });
  addSkin(mesh, part, rows, (span) => (span === BAND_SPAN ? 'band' : 'wing'));
  const under = (edge: readonly number[]) => WING_STATIONS.map((x): Vertex => [x, along(edge, x), -0.15]);
  addSided(mesh, side, 'belly', part, ...under(WING_FRONT), ...under(WING_BACK).reverse());
  addSided(mesh, side, 'seam', part, [4, 6.8, 0.78], [15.5, 8.2, 0.62], [15.5, 8.7, 0.6], [4, 7.3, 0.76]);
  for (const { sg, x, yNose } of F6_RAILS) {
    if (sg !== side) continue;
    const [x0, x1, front, back] = [x - 0.5, x + 0.5, yNose + 2.4, yNose + 7];
    addSided(mesh, side, 'metal', part, [x0, front, -0.6], [x1, front, -0.6], [x1, back, -0.6], [x0, back, -0.6]);
  }
}

function addTailplane(mesh: Mesh, side: number): void {
  const part = partOn(side, 'fstab');
  const ridge: Vertex[] = [
    [11, 16.7, 0.35],
    [3, 12.2, 0.6],
  ];
  const outline = (up: number): Vertex[] => [
    [3, 9.5, up],
    [11, 15.5, up],
    [11, 18, up],
    [5.5, 17.5, up],
    [3, 15, up],
  ];
  const top = outline(0.15);
  addSided(mesh, side, 'wing', part, top[0], top[1], ...ridge);
  addSided(mesh, side, 'wing', part, ...ridge, top[4], top[3], top[2]);
  addSided(mesh, side, 'belly', part, ...outline(-0.1));
}

function addFin(mesh: Mesh, side: number): void {
  const part = partOn(side, 'ffin');
  const tip = [7.2, 16.4, 6] as const;
  addSided(mesh, side, 'fin', part, [2.6, 7.5, 2], [3.9, 7.5, 3.4], [7.6, 14.5, 6.4], tip, [5.4, 16.4, 1.6]);
  addSided(mesh, side, 'band', part, [6.6, 14.2, 5.4], [7.6, 14.5, 6.5], [7.2, 16.4, 6.1], [6, 16.4, 4.5]);
}
