import type { UnitType } from '../world/units';

/** The side from which a soldier is seen. */
export type SoldierView = 'side' | 'front' | 'back';

/** Where the firing hand is on the body, in px, and how far the weapon is turned, in radians. */
export const SOL_VIEWPOSE: Readonly<Record<SoldierView, { x: number; y: number; rot: number }>> = {
  side: { x: 1.2, y: -2, rot: 0 },
  front: { x: 2.4, y: 0.6, rot: 0.4 },
  back: { x: 2.7, y: -0.9, rot: -0.4 },
};

/** Corrections to `SOL_VIEWPOSE` for types that carry their weapon differently. */
export const SOL_GUNPOSE: { readonly [type in UnitType]?: { dy: number; rot: number } } = {
  SNIPER: { dy: -0.4, rot: 0 },
  ENGINEER: { dy: 0.8, rot: 0.12 },
  MEDIC: { dy: 1.4, rot: 0 },
  ROCKET_LAUNCHER: { dy: -3.4, rot: 0 },
  MORTAR: { dy: -1.2, rot: -1.05 },
};

/** One way to draw a soldier. With `mirror` −1, he and his weapon point to the left. */
export interface SoldierStance {
  view: SoldierView;
  mirror: 1 | -1;
  /** A heading that is drawn this way, in radians. */
  heading: number;
}

/** All stances in clockwise order, beginning with the soldier who looks right. */
export const SOLDIER_STANCES: readonly SoldierStance[] = [
  { view: 'side', mirror: 1, heading: 0 },
  { view: 'front', mirror: 1, heading: 0.375 * Math.PI },
  { view: 'front', mirror: -1, heading: 0.625 * Math.PI },
  { view: 'side', mirror: -1, heading: Math.PI },
  { view: 'back', mirror: -1, heading: 1.375 * Math.PI },
  { view: 'back', mirror: 1, heading: 1.625 * Math.PI },
];

/**
 * For each quarter of the circle, clockwise from the right: the index in `SOLDIER_STANCES` for a soldier who looks
 * right, and the index for one who looks left.
 */
const STANCE_OF = [
  [0, 0],
  [1, 2],
  [3, 3],
  [5, 4],
] as const;

/**
 * A soldier is drawn looking left if the cosine of his heading is below this. With 0, he would keep turning round while
 * he walks straight up or down.
 */
const LEFTWARD = -0.1;

/** The index in `SOLDIER_STANCES` of the stance that shows a heading. */
export function soldierStance(facingAngle: number): number {
  const turn = 2 * Math.PI;
  const quarter = Math.round((((facingAngle % turn) + turn) % turn) / (Math.PI / 2)) % 4;
  return STANCE_OF[quarter][Math.cos(facingAngle) < LEFTWARD ? 1 : 0];
}
