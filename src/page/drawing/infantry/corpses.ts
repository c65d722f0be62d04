import { CORPSE_LIMB } from '../../../match/destruction/infantry';
import { ASH_CRUMBLE_TIME } from '../../../match/effects/remains';
import type { Fallen } from '../../../match/world/entity';
import { turnBetween } from '../../../match/world/geometry';
import { TAU } from '../../../match/world/numbers';
import { box, disc, oval } from '../brush';
import { gfxLine, gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';
import {
  CORPSE_FALL_TIME,
  CORPSE_FLAIL,
  CORPSE_POSE,
  CORPSE_STAND,
  type CorpsePose,
  corpseLerpPose,
  corpseRnd,
  type Limb,
  SOL_P,
} from './constants';

/*
 * A body has its own coordinates: +x points from the hips to the head, +y to the right side. Its look depends only on
 * how the soldier died and how long ago, so it stays the same when `remains/` takes over the drawing.
 */

/** Distance from the hips to the boots, px. */
const FEET = 8.5;

/** The colours of a burnt body, the same for every side. */
const CHARRED = {
  cloth: '#2a2620',
  clothD: '#1d1a16',
  carrier: '#26211c',
  band: '#3a332b',
  boot: '#0e0d0b',
  glove: '#15130f',
  neck: '#2b221b',
  head: '#3a2d22',
  hair: '#15110d',
  helm: '#24211b',
};

type BodyColours = typeof CHARRED;

/** All that decides how a body looks; the remains keep the same fields. */
type Casualty = Pick<Fallen, 'id' | 'type' | 'facingAngle' | 'deadTimer' | 'death'>;

/** The body of a dead soldier around the current origin; the caller saves and restores `ctx`. */
export function drawSoldierCorpse(ctx: Surface2D, e: Casualty, col: string, lcol: string): void {
  if (e.death.corpseState === 'gibbed') return;
  if (e.death.corpseState === 'ashed') drawAshFigure(ctx, e, col, lcol);
  else if (!e.death.corpseLanded && (e.death.corpseZ > 0 || e.death.corpseVZ > 0)) drawInTheAir(ctx, e, col, lcol);
  else drawOnTheGround(ctx, e, col, lcol);
}

function restAngle(e: Casualty): number {
  return (e.death.fallAngle ?? e.facingAngle ?? 0) + (e.death.corpseRot || 0);
}

/** The figure collapses onto its feet; the heap of ash is drawn elsewhere. */
function drawAshFigure(ctx: Surface2D, e: Casualty, col: string, lcol: string): void {
  const k = e.deadTimer / ASH_CRUMBLE_TIME;
  if (k >= 1) return;
  ctx.save();
  ctx.globalAlpha *= 1 - k * k;
  ctx.translate(0, 7);
  ctx.scale(1 + 0.5 * k, 1 - 0.92 * k);
  ctx.rotate(-Math.PI / 2);
  ctx.translate(FEET, 0);
  corpseFigure(ctx, { id: e.id, type: 'CIVILIAN', death: e.death }, col, lcol, CORPSE_STAND, 0, true);
  ctx.restore();
}

/** The body flails over its shadow. */
function drawInTheAir(ctx: Surface2D, e: Casualty, col: string, lcol: string): void {
  const z = e.death.corpseZ;
  const near = Math.max(0.35, 1 - z / 160);
  oval(ctx, `rgba(0,0,0,${(0.3 * near).toFixed(3)})`, 0, 3, 8 * near, 3.4 * near);
  const w = Math.sin(19 * e.deadTimer);
  const v = Math.cos(23 * e.deadTimer);
  const { armR, armL, legR, legL } = CORPSE_FLAIL;
  const flailing: CorpsePose = {
    armR: [armR[0] + 0.7 * w, armR[1] + 0.9 * v],
    armL: [armL[0] - 0.7 * v, armL[1] + 0.9 * w],
    legR: [legR[0] + 0.45 * v, legR[1] + 0.6 * w],
    legL: [legL[0] - 0.45 * w, legL[1] - 0.6 * v],
  };
  ctx.save();
  ctx.translate(0, -0.5 * z);
  ctx.rotate(restAngle(e));
  const closer = 1 + z / 380;
  ctx.scale(closer, closer);
  corpseFigure(ctx, e, col, lcol, flailing, e.death.corpseLost, e.death.burning);
  ctx.restore();
}

/** A soldier who was shot is shown falling over. One who was thrown through the air already lies as he landed. */
function drawOnTheGround(ctx: Surface2D, e: Casualty, col: string, lcol: string): void {
  const t = e.deadTimer;
  const folds = e.death.corpseState === 'intact' && !e.death.corpseRot;
  const fall = folds ? Math.min(1, t / CORPSE_FALL_TIME) : 1;
  const drop = fall * fall;
  const since = t - CORPSE_FALL_TIME;
  const thump = folds && since > 0 && since < 0.16 ? 0.06 * Math.sin((since / 0.16) * Math.PI) : 0;
  const lies = restAngle(e);
  if (drop >= 1) drawPool(ctx, e, lies);

  ctx.save();
  ctx.translate(0, 6 * (1 - drop));
  ctx.scale(1, 1 - 0.18 * drop);
  ctx.rotate(-Math.PI / 2 + turnBetween(-Math.PI / 2, lies) * drop);
  ctx.scale(1 - 0.16 * Math.sin(fall * Math.PI) + thump, 1 + 0.8 * thump);
  ctx.translate(FEET * (1 - drop), 0);
  if (drop > 0.35) corpseKit(ctx, e, lcol, Math.min(1, (drop - 0.35) / 0.65));
  const pose = corpseLerpPose(CORPSE_STAND, CORPSE_POSE[(e.death.corpsePose || 0) % 4], Math.min(1, 1.15 * drop));
  corpseFigure(ctx, e, col, lcol, pose, e.death.corpseLost, e.death.burning);
  ctx.restore();
}

/** The pool of blood spreads for some seconds, and is wider when a limb is missing. */
function drawPool(ctx: Surface2D, e: Casualty, lies: number): void {
  const p = Math.max(0, Math.min(1, (e.deadTimer - 0.25) / 2.6));
  if (p <= 0) return;
  ctx.save();
  ctx.rotate(lies);
  ctx.scale(1, 0.82);
  const blood = 'rgba(112,8,8,0.46)';
  oval(ctx, blood, 1.5, 0.6, 3 + 7.5 * p, 2.2 + 4.6 * p, 0.3);
  oval(ctx, blood, 4.5 - 2 * p, -1.5, 2 + 3.4 * p, 1.4 + 2.4 * p, -0.5);
  if (e.death.corpseLost) oval(ctx, 'rgba(104,10,10,0.55)', -3, 1.2, 2 + 4 * p, 1.5 + 2.6 * p, 0.9);
  ctx.restore();
}

// ---------------------------------------------------------------- the figure

/** The body in a pose, without the limbs in the bit mask `lost`. */
function corpseFigure(
  ctx: Surface2D,
  e: Pick<Casualty, 'id' | 'type' | 'death'>,
  col: string,
  lcol: string,
  pose: CorpsePose,
  lost: number,
  charred: boolean,
): void {
  const colours = charred ? CHARRED : livery(col, lcol);
  const { cloth, clothD } = colours;
  const left = pose.onSide ? 1 : -1;
  const half = pose.onSide ? 2.4 : 3.1;

  if (lost & CORPSE_LIMB.LEG_L) corpseStump(ctx, -2.8, 1.5 * left, 1.3, false);
  else drawLeg(ctx, colours, pose.legL, left, clothD);
  if (lost & CORPSE_LIMB.LEG_R) corpseStump(ctx, -2.8, 1.5, 1.3, false);
  else drawLeg(ctx, colours, pose.legR, 1, cloth);
  if (lost & CORPSE_LIMB.ARM_L) corpseStump(ctx, 3.3, half * left, 1.1, false);
  else drawArm(ctx, colours, pose.armL, left, half, clothD);
  drawTorso(ctx, e, colours, half, pose.prone ?? false, charred);
  if (lost & CORPSE_LIMB.ARM_R) corpseStump(ctx, 3.3, half, 1.1, false);
  else drawArm(ctx, colours, pose.armR, 1, half, cloth);
  if (lost & CORPSE_LIMB.HEAD) corpseStump(ctx, 5.4, 0, 1.2, false);
  else drawHead(ctx, e, colours, pose.prone ?? false);
}

/** Colours of the body that is being drawn; one record is reused for all bodies. */
const worn: BodyColours = {
  cloth: SOL_P.cloth,
  clothD: SOL_P.clothD,
  carrier: '',
  band: '',
  boot: SOL_P.boot,
  glove: SOL_P.glove,
  neck: SOL_P.skinD,
  head: SOL_P.skin,
  hair: '#2e2318',
  helm: SOL_P.helm,
};

function livery(col: string, lcol: string): BodyColours {
  worn.carrier = col;
  worn.band = lcol;
  return worn;
}

function drawLeg(ctx: Surface2D, { clothD, boot }: BodyColours, angles: Limb, side: number, thigh: string): void {
  corpseLimb(ctx, -2.2, 1.5 * side, angles, 4.3, 4.1, 2.9, thigh, clothD, side, boot, 1.9);
}

function drawArm(
  ctx: Surface2D,
  { glove }: BodyColours,
  angles: Limb,
  side: number,
  half: number,
  sleeve: string,
): void {
  corpseLimb(ctx, 3.3, (half - 0.3) * side, angles, 3.5, 3.2, 2.4, sleeve, sleeve, side, glove, 1.2);
}

/** A limb: two segments, and a hand or a boot at the end. */
function corpseLimb(
  ctx: Surface2D,
  x: number,
  y: number,
  [upper, lower]: Limb,
  l1: number,
  l2: number,
  width: number,
  c1: string,
  c2: string,
  side: number,
  endColour: string,
  endLength: number,
): void {
  const jointX = x + l1 * Math.cos(upper * side);
  const jointY = y + l1 * Math.sin(upper * side);
  const cos = Math.cos(lower * side);
  const sin = Math.sin(lower * side);
  const endX = jointX + l2 * cos;
  const endY = jointY + l2 * sin;
  gfxLine(ctx, x, y, jointX, jointY, c1, width);
  gfxLine(ctx, jointX, jointY, endX, endY, c2, width - 0.3);
  gfxLine(ctx, endX, endY, endX + endLength * cos, endY + endLength * sin, endColour, width - 0.1);
}

export function corpseStump(ctx: Surface2D, x: number, y: number, r: number, bone: boolean): void {
  ctx.fillStyle = '#470707';
  ctx.beginPath();
  ctx.arc(x, y, r + 0.55, 0, TAU);
  ctx.arc(x - 0.5, y + 0.6, 0.8 * r, 0, TAU);
  ctx.fill();
  disc(ctx, '#8d1313', x + 0.15, y - 0.1, 0.72 * r);
  if (bone) disc(ctx, '#cdbfa9', x + 0.2, y, 0.28 * r);
}

function drawTorso(
  ctx: Surface2D,
  e: Pick<Casualty, 'type'>,
  { cloth, clothD, carrier, band }: BodyColours,
  half: number,
  prone: boolean,
  charred: boolean,
): void {
  gfxRR(ctx, -3.2, -half, 8.4, 2 * half, 1.5, cloth);
  if (prone) {
    gfxRR(ctx, -0.4, -half + 0.7, 4.6, 2 * half - 1.4, 1, clothD);
    box(ctx, band, 3.2, -half + 0.7, 0.9, 2 * half - 1.4);
  } else {
    gfxRR(ctx, -0.6, -half + 0.4, 5.4, 2 * half - 0.8, 1.1, carrier);
    box(ctx, band, 3.9, -half + 0.4, 0.9, 2 * half - 0.8);
  }
  box(ctx, 'rgba(255,252,230,0.10)', -3, -half, 8, 1);
  if (charred) return;
  if (e.type === 'ENGINEER') box(ctx, 'rgba(255,171,36,0.9)', 1.2, -half, 1.5, 2 * half);
  if (e.type !== 'MEDIC') return;
  box(ctx, '#eef0f1', 0.8, -half, 2.2, 2 * half);
  box(ctx, '#c02020', 1.55, -1.3, 0.7, 2.6);
  box(ctx, '#c02020', 0.9, -0.35, 2, 0.7);
}

/** Whether the soldier lost his helmet in the fall. */
function isBareheaded(e: Pick<Casualty, 'id' | 'type' | 'death'>): boolean {
  return corpseRnd(e, 3) < (e.death.corpseState === 'intact' ? 0.25 : 0.6);
}

function drawHead(
  ctx: Surface2D,
  e: Pick<Casualty, 'id' | 'type' | 'death'>,
  { neck, head, hair, helm, band }: BodyColours,
  prone: boolean,
): void {
  disc(ctx, neck, 5.6, 0, 1.2);
  disc(ctx, head, 7.2, 0, 2);
  if (isBareheaded(e)) {
    disc(ctx, hair, 7.6, prone ? 0 : -0.2, prone ? 1.9 : 1.6);
    return;
  }
  disc(ctx, helm, 7.5, 0, 2.35);
  box(ctx, band, 6.3, -2.2, 0.9, 4.4);
  disc(ctx, 'rgba(255,252,230,0.16)', 7.9, -0.8, 1);
}

/** The soldier's rifle slides away to one side while he falls, and a lost helmet rolls to the other. */
function corpseKit(ctx: Surface2D, e: Casualty, lcol: string, k: number): void {
  const side = corpseRnd(e, 6) < 0.5 ? -1 : 1;
  const y = side * (5.5 + 2.5 * corpseRnd(e, 7));
  ctx.save();
  ctx.translate(2.5 * k + 1.5, y * k);
  ctx.rotate((corpseRnd(e, 5) - 0.5) * 2.4 * k);
  drawDroppedRifle(ctx);
  ctx.restore();
  if (isBareheaded(e) && !(e.death.corpseLost & CORPSE_LIMB.HEAD)) {
    ctx.save();
    ctx.translate(9.5 + 4 * k * corpseRnd(e, 8), -0.9 * y * k);
    drawDroppedHelmet(ctx, lcol);
    ctx.restore();
  }
  if (e.type !== 'MEDIC') return;
  const bagY = -0.8 * y;
  gfxRR(ctx, -7.5, bagY - 1.6, 4.4, 3.2, 0.6, '#eef0f1');
  box(ctx, '#c02020', -5.7, bagY - 1.1, 0.8, 2.2);
  box(ctx, '#c02020', -6.4, bagY - 0.4, 2.2, 0.8);
}

export function drawDroppedRifle(ctx: Surface2D): void {
  gfxRR(ctx, -4.2, -0.9, 8.4, 1.8, 0.4, SOL_P.gun);
  box(ctx, SOL_P.gunL, -4.2, -0.9, 8.4, 0.55);
  gfxRR(ctx, -4.6, -1.2, 2.4, 2.4, 0.5, SOL_P.gunD);
}

export function drawDroppedHelmet(ctx: Surface2D, lcol: string): void {
  oval(ctx, SOL_P.helmD, 0, 0, 2.5, 2.2);
  oval(ctx, SOL_P.helm, -0.3, -0.2, 2.2, 1.9);
  box(ctx, lcol, -1.9, -0.5, 3.4, 0.8);
}
