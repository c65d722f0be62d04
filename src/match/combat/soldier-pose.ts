import type { UnitType } from '../world/units';

/** How a soldier is drawn: from the side, looking at the viewer or away from him. */
export type SoldierView = 'side' | 'front' | 'back';

/** Where the firing hand is on the body, and how the weapon is turned in it. */
export const SOL_VIEWPOSE: Readonly<Record<SoldierView, { x: number; y: number; rot: number }>> = {
  side: { x: 1.2, y: -2, rot: 0 },
  front: { x: 2.4, y: 0.6, rot: 0.4 },
  back: { x: 2.7, y: -0.9, rot: -0.4 },
};

/** What types that carry their weapon differently add to `SOL_VIEWPOSE`. */
export const SOL_GUNPOSE: { readonly [type in UnitType]?: { dy: number; rot: number } } = {
  SNIPER: { dy: -0.4, rot: 0 },
  ENGINEER: { dy: 0.8, rot: 0.12 },
  MEDIC: { dy: 1.4, rot: 0 },
  ROCKET_LAUNCHER: { dy: -3.4, rot: 0 },
  MORTAR: { dy: -1.2, rot: -1.05 },
};

/** One way to draw a soldier; −1 mirrors him and his weapon, which then point to the left. */
export interface SoldierStance {
  view: SoldierView;
  mirror: 1 | -1;
  /** A heading at which he is drawn so, in radians. */
  heading: number;
}

/** Clockwise from the right. */
export const SOLDIER_STANCES: readonly SoldierStance[] = [
  { view: 'side', mirror: 1, heading: 0 },
  { view: 'front', mirror: 1, heading: 0.375 * Math.PI },
  { view: 'front', mirror: -1, heading: 0.625 * Math.PI },
  { view: 'side', mirror: -1, heading: Math.PI },
  { view: 'back', mirror: -1, heading: 1.375 * Math.PI },
  { view: 'back', mirror: 1, heading: 1.625 * Math.PI },
];

/** For each quarter of the compass, clockwise from the right: the stance looking right, and the one looking left. */
const STANCE_OF = [
  [0, 0],
  [1, 2],
  [3, 3],
  [5, 4],
] as const;

/** Below this cosine a soldier looks left. At 0 he would keep changing sides on a way straight up or down. */
const LEFTWARD = -0.1;

/** Which of the stances shows a heading. */
export function soldierStance(facingAngle: number): number {
  const turn = 2 * Math.PI;
  const quarter = Math.round((((facingAngle % turn) + turn) % turn) / (Math.PI / 2)) % 4;
  return STANCE_OF[quarter][Math.cos(facingAngle) < LEFTWARD ? 1 : 0];
}
