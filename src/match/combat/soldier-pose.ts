import type { UnitType } from '../world/units';

/** How a soldier is drawn: from the side, looking at the viewer or away from him. */
export type SoldierView = 'side' | 'front' | 'back';

/** Where the firing hand is on the body, and how the weapon is turned in it. */
export const SOL_VIEWPOSE: Readonly<Record<SoldierView, { x: number; y: number; rot: number }>> = {
  side: { x: 1.2, y: -2, rot: 0 },
  front: { x: 2.4, y: 0.6, rot: 0.4 },
  back: { x: 2.7, y: -0.9, rot: -0.4 },
};

/** What a type's way to carry its weapon adds to that; most add nothing. */
export const SOL_GUNPOSE: { readonly [type in UnitType]?: { dy: number; rot: number } } = {
  SNIPER: { dy: -0.4, rot: 0 },
  ENGINEER: { dy: 0.8, rot: 0.12 },
  MEDIC: { dy: 1.4, rot: 0 },
  ROCKET_LAUNCHER: { dy: -3.4, rot: 0 },
  MORTAR: { dy: -1.2, rot: -1.05 },
};

/** The quarter of the compass that a soldier faces: 0 right, 1 down the screen, 2 left, 3 up. */
export function soldierQuarter(facingAngle: number): number {
  const turn = 2 * Math.PI;
  return Math.round((((facingAngle % turn) + turn) % turn) / (Math.PI / 2)) % 4;
}

/** The view for each quarter; the side view is mirrored when he faces left. */
export const SOLDIER_VIEWS: readonly SoldierView[] = ['side', 'front', 'side', 'back'];
