/*
 * Paints a soldier's arms and what he holds, in three layers: one arm, the weapon, then the other
 * arm over it. The weapon is drawn in its own coordinates, and the canvas is moved, mirrored and
 * tilted to fit the hand, so one painter per unit type serves all views. A table picks the painter
 * and also decides who counts as armed. Each painter ends with a glove, which has to lie on top of
 * the weapon it grips.
 */
import { SOL_GUNPOSE, SOL_VIEWPOSE, type SoldierView } from '../../../match/combat/soldier-pose';
import type { UnitTable, UnitType } from '../../../match/world/units';
import { box, disc, seg } from '../brush';
import { gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import { solArm } from './body';
import { SOL_P, solGlove } from './constants';

/**
 * Both arms with the weapon between them. A recoil pushes the weapon back by `rec` px; `fx` is −1 for a mirrored view.
 */
export function solWeapon(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  type: UnitType,
  view: SoldierView,
  fx: number,
  rec: number,
): void {
  if (view === 'side') solArm(ctx, col, lcol, -1.5 * fx, -1.7, -3.2 * fx, 1.5, true, false);
  else if (view === 'front') solArm(ctx, col, lcol, -4.2 * fx, -1.5, -5.3 * fx, 2, false, true);
  else solArm(ctx, col, lcol, -4 * fx, -1.5, -5 * fx, 1.8, true, true);

  const hand = SOL_VIEWPOSE[view];
  const carried = SOL_GUNPOSE[type];
  ctx.save();
  // The order of these transforms matters. The offset comes before the mirroring and so needs `fx`
  // itself; the tilt comes after and is mirrored with the weapon. The recoil is last, so it runs
  // along the tilted barrel, not across the screen.
  ctx.translate(hand.x * fx, hand.y + (carried?.dy ?? 0));
  ctx.scale(fx, 1);
  ctx.rotate(hand.rot + (carried?.rot ?? 0));
  ctx.translate(-rec, 0);
  solGun(ctx, type, acol);
  ctx.restore();

  // From the side, this hand moves back with the weapon: a recoil of 1.5 px puts it at 2.7 instead
  // of 4.2. In the other views it stays where it is.
  if (view === 'side') solArm(ctx, col, lcol, fx, -1.6, fx * (4.2 - rec), -0.7, false, false);
  else if (view === 'front') solArm(ctx, col, lcol, 4.2 * fx, -1.5, 5.2 * fx, 1.2, false, false);
  else solArm(ctx, col, lcol, 4 * fx, -1.5, 4.8 * fx, -0.4, true, false);
}

type GunPainter = (ctx: Surface2D, acol: string) => void;

/**
 * A type without an entry gets arms but no weapon, and `isArmed` is false for it. The engineer's
 * tool and the medic's case count as arms here.
 */
const GUNS: UnitTable<{ body: 'person'; from: 'BARRACKS' }, GunPainter> = {
  INFANTRY: drawRifle,
  RANGER: drawMarksmansRifle,
  SNIPER: drawSniperRifle,
  ENGINEER: drawTool,
  MEDIC: drawCase,
  ROCKET_LAUNCHER: drawRocketTube,
  GRENADIER: drawDrumLauncher,
  MORTAR: drawMortar,
};

/** Whether units of this type are soldiers with something in their hands. */
export function isArmed(type: UnitType): boolean {
  return type in GUNS;
}

/** One weapon, with the firing hand at the origin and the barrel along +x. */
function solGun(ctx: Surface2D, type: UnitType, acol: string): void {
  GUNS[type]?.(ctx, acol);
}

/** Stock, receiver, barrel and magazine. */
function drawRifleBody(ctx: Surface2D, length: number): void {
  // The barrel starts at −4.2, so its tip is at `length` − 4.2: 5.2 for the rifle, 7.4 for the
  // marksman's and 11.2 for the sniper's. Parts added near the tip must move when a length
  // changes.
  gfxRR(ctx, -6.6, -0.7, 3, 2.1, 0.6, SOL_P.vestD);
  gfxRR(ctx, -4.2, -0.9, 6.4, 1.8, 0.4, SOL_P.gun);
  box(ctx, SOL_P.gun, -4.2, -0.55, length, 1.1);
  box(ctx, SOL_P.gunL, -4.2, -0.9, length, 0.5);
  gfxRR(ctx, -0.9, 0.7, 1.5, 2.3, 0.4, SOL_P.vestD);
}

function drawRifle(ctx: Surface2D): void {
  drawRifleBody(ctx, 9.4);
  box(ctx, SOL_P.gunL, -2.6, -1.4, 3.6, 0.6);
  box(ctx, SOL_P.vestD, 2.7, 0.4, 0.9, 1.5);
  box(ctx, SOL_P.gunD, 4.7, -0.75, 1.4, 1.5);
  solGlove(ctx, 2.5, 0.6);
}

function drawMarksmansRifle(ctx: Surface2D, acol: string): void {
  drawRifleBody(ctx, 11.6);
  box(ctx, SOL_P.gunL, -2.6, -1.4, 4.4, 0.6);
  gfxRR(ctx, -2, -2.6, 2.6, 1.4, 0.4, SOL_P.vestD);
  disc(ctx, acol, 0.6, -1.9, 0.5);
  box(ctx, SOL_P.vestD, 2.6, 0.4, 3, 1.1);
  solGlove(ctx, 3, 0.6);
}

function drawSniperRifle(ctx: Surface2D): void {
  drawRifleBody(ctx, 15.4);
  gfxRR(ctx, -3, -2.7, 5, 1.5, 0.6, SOL_P.vestD);
  disc(ctx, '#9fd6ee', 2, -1.95, 0.6);
  // Two legs spread from one point under the barrel, 1.8 px short of its tip.
  seg(ctx, SOL_P.gunL, 0.5, 9.4, 0.4, 8.4, 2.8);
  seg(ctx, SOL_P.gunL, 0.5, 9.4, 0.4, 10.4, 2.8);
  solGlove(ctx, 1.4, 1);
}

function drawTool(ctx: Surface2D): void {
  gfxRR(ctx, -3, -1.1, 6.4, 2.2, 0.6, '#7d5a30');
  gfxRR(ctx, 2.6, -1.4, 2.4, 2.8, 0.5, '#8f959c');
  // The wide, faint disc goes under the small bright one and makes a glow around it.
  disc(ctx, 'rgba(255,214,130,0.35)', 5.4, 0, 1.4);
  disc(ctx, '#ffdf9a', 5.2, 0, 0.7);
  solGlove(ctx, -1.4, 0.9);
}

function drawCase(ctx: Surface2D): void {
  box(ctx, '#8f959c', -1.2, -3.2, 2.4, 0.7);
  gfxRR(ctx, -2.8, -2.6, 5.6, 4.6, 0.7, '#eef0f1');
  // Both bars are centred on (0, −0.3), the middle of the case, and form an even cross.
  box(ctx, '#c02020', -0.5, -1.8, 1, 3);
  box(ctx, '#c02020', -1.5, -0.8, 3, 1);
  solGlove(ctx, 1.6, -1.6);
}

function drawRocketTube(ctx: Surface2D, acol: string): void {
  gfxRR(ctx, -9, -2.3, 2.4, 4.6, 0.5, SOL_P.vestD);
  // Runs from −8 to 9.6, so the tube sticks out behind the hand almost as far as in front.
  gfxRR(ctx, -8, -1.85, 17.6, 3.7, 0.8, SOL_P.gun);
  box(ctx, SOL_P.gunL, -7.4, -1.85, 16.2, 0.8);
  gfxRR(ctx, -2.6, -1.6, 3, 3.2, 0.4, '#6a7048');
  gfxRR(ctx, 8.2, -2.2, 1.7, 4.4, 0.4, SOL_P.vestD);
  gfxRR(ctx, 2, -3.9, 2.6, 2.1, 0.4, SOL_P.vestD);
  disc(ctx, acol, 4.4, -2.9, 0.55);
  solGlove(ctx, -3.2, 1.6);
}

function drawDrumLauncher(ctx: Surface2D): void {
  gfxRR(ctx, -6.6, -0.8, 3, 2.3, 0.6, SOL_P.vestD);
  gfxRR(ctx, -4, -1.3, 8.6, 2.6, 0.6, SOL_P.gun);
  box(ctx, SOL_P.gunL, -3.6, -1.3, 7.6, 0.6);
  // The drum's top edge is at 2.4 − 2.4 = 0, which tucks it into the body instead of leaving it
  // hanging below.
  disc(ctx, SOL_P.vestD, 0.9, 2.4, 2.4);
  disc(ctx, SOL_P.gunD, 0.9, 2.4, 0.9);
  gfxRR(ctx, 4.4, -1.7, 1.9, 3.4, 0.4, SOL_P.vestD);
  solGlove(ctx, 2.6, 0.7);
}

function drawMortar(ctx: Surface2D): void {
  // The legs come before the tube, which then covers their upper ends.
  seg(ctx, '#7b8288', 0.9, 6.8, 1, 1.6, 5.8);
  seg(ctx, '#7b8288', 0.9, 6.8, 1, 4.6, 7.2);
  gfxRR(ctx, -3.6, -2.6, 1.7, 5.2, 0.5, SOL_P.vestD);
  gfxRR(ctx, -2.4, -1.65, 14.4, 3.3, 0.7, SOL_P.gun);
  box(ctx, SOL_P.gunL, -2, -1.65, 13.4, 0.7);
  gfxRR(ctx, 11, -2, 1.3, 4, 0.4, SOL_P.vestD);
  solGlove(ctx, 1, 2);
}
