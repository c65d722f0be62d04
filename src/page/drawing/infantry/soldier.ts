import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

export type SoldierView = 'side' | 'front' | 'back';

/** One soldier or civilian, alive or fallen, standing on a point of the view. */
export function _drawSoldier(
  ctx: Surface2D,
  e: Unit,
  sx: number,
  sy: number,
  col: string,
  lcol: string,
  acol: string,
  moving: boolean,
  t: number,
): void {
  pending('_drawSoldier');
  ctx.fillStyle = col;
  ctx.fillRect(sx - 3, sy - 4, 6, 10);
  ctx.fillStyle = lcol;
  ctx.fillRect(sx - 2, sy - 8, 4, 4);
}

/** A leg from the hip; `fxx` mirrors, `ang` is the swing in pixels, `back` the darker far leg. */
export function _solLeg(ctx: Surface2D, hx: number, hy: number, fxx: number, ang: number, back: boolean): void {
  pending('_solLeg');
}

/** A straight arm from shoulder to hand; `band` adds the team's patch. */
export function _solArm(
  ctx: Surface2D,
  col: string,
  lcol: string,
  sx: number,
  sy: number,
  ex: number,
  ey: number,
  back: boolean,
  band: boolean,
): void {
  pending('_solArm');
}

/** The torso; `civ` for a civilian's shirt. */
export function _solTorso(
  ctx: Surface2D,
  col: string,
  lcol: string,
  view: SoldierView,
  fx: number,
  civ: boolean,
): void {
  pending('_solTorso');
}

/** Head and helmet, or a civilian's hair and cap. */
export function _solHelmet(
  ctx: Surface2D,
  col: string,
  lcol: string,
  view: SoldierView,
  fx: number,
  civ: boolean,
): void {
  pending('_solHelmet');
}
