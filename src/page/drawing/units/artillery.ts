/*
 * Draws three trucks from above in hull coordinates, with the cab toward -y and the tail toward
 * +y: a gun, a missile launcher and a rocket launcher. Each drawing function saves the context,
 * enters the hull, paints from the ground upward and restores the context, so the order of calls
 * decides what covers what. The moving parts keep no state here: every frame they are worked out
 * again from the unit's recoil, deployment and reload values, and some motion comes from the
 * shared clock. For the missile truck these values are first gathered into one pose, which the
 * cradle and missile helpers then share.
 */
import { himarsLoad } from '../../../match/movement/himars';
import type { Unit } from '../../../match/world/entity';
import { clamp01, eased } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { box, disc, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { enterHull, enterKickedHull, lightFlanks } from './hull';

/** Rows of tyres on both sides, lit along their left edges. */
function drawTyres(ctx: Surface2D, rows: readonly number[], xl: number, xr: number, w: number, h: number): void {
  // Each y is the middle of a tyre, while `xl` and `xr` are the left edges of the two columns.
  for (const y of rows) {
    for (const x of [xl, xr]) {
      box(ctx, '#141414', x, y - h / 2, w, h);
      box(ctx, 'rgba(255,255,255,0.10)', x, y - h / 2, 0.8, h);
    }
  }
}

// ---------------------------------------------------------------- the truck gun

/** The truck gun: it fires over its cab, and rocks back on the spade at its tail. */
export function drawUnit_ARTILLERY(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const recoil = clamp01(e.recoil);
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  // Shifting the whole truck toward its tail must come after the hull is entered, so that the
  // recoil follows the heading. The tube slides up to 3.6 further on its own, which makes 4.7 in
  // all at full recoil.
  ctx.translate(0, 1.1 * recoil);
  box(ctx, 'rgba(0,0,0,0.30)', -12, -19, 24, 37);
  drawTyres(ctx, [-9.9, 7.1, 15.1], -12, 8.4, 3.6, 7.2);
  ctx.fillStyle = '#262626';
  // These are the front edges of the tyres above, not their middles: -9.9 less half of 7.2 gives
  // -13.5. Both lists have to change together.
  for (const y of [-13.5, 3.5, 11.5]) {
    for (let rib = 0; rib < 4; rib++) {
      ctx.fillRect(-12, y + 0.8 + 1.7 * rib, 3.6, 0.6);
      ctx.fillRect(8.4, y + 0.8 + 1.7 * rib, 3.6, 0.6);
    }
  }
  drawSpade(ctx);
  drawGunBed(ctx, look);
  drawCab(ctx, look);
  // Comes last because the tube runs from y -31 to 4 and so lies over the cab, which covers -19 to
  // -8.
  drawTruckGun(ctx, 3.6 * recoil);
  ctx.restore();
}

function drawSpade(ctx: Surface2D): void {
  // The struts start under the gun bed, which is drawn later and ends at y 17, so only their rear
  // ends show.
  for (const x of [-5, 4]) box(ctx, '#7b838c', x, 15, 1.2, 4.4);
  box(ctx, '#565b62', -9, 18.6, 18, 2.4);
  box(ctx, 'rgba(255,255,255,0.25)', -9, 18.6, 18, 0.6);
}

function drawGunBed(ctx: Surface2D, { col, sc }: UnitLook): void {
  box(ctx, '#24272c', -6, -17, 12, 34);
  box(ctx, sc.dcol, -9, -3, 18, 20);
  lightFlanks(ctx, -9, -3, 18, 20);
  for (const x of [-8, 4.4]) {
    box(ctx, col, x, 3, 3.6, 10);
    for (let rib = 0; rib < 4; rib++) box(ctx, 'rgba(0,0,0,0.25)', x, 4.4 + 2.3 * rib, 3.6, 0.6);
  }
  box(ctx, col, -7.4, -6.8, 11, 3.4);
  for (let bar = 0; bar < 4; bar++) box(ctx, '#1b1e22', -6.4 + 2.4 * bar, -6.2, 1.4, 2.2);
  disc(ctx, '#3a3f45', 5.6, -4.9, 1.5);
  disc(ctx, '#111316', 5.6, -4.9, 0.8);
}

function drawCab(ctx: Surface2D, { col, lcol, acol }: UnitLook): void {
  const outline = [-6.5, -19, 6.5, -19, 9, -16, 9, -8, -9, -8, -9, -16] as const;
  // The flat list alternates x and y, so an odd index is a y and moves by 1, and an even one is an
  // x and moves by 0.8.
  shape(ctx, 'rgba(0,0,0,0.25)', ...outline.map((value, i) => value + (i % 2 ? 1 : 0.8)));
  shape(ctx, col, ...outline);
  const alpha = ctx.globalAlpha;
  // Scales the current alpha instead of replacing it, so that a truck drawn half transparent keeps
  // its fade. The old value is put back before the edge is stroked.
  ctx.globalAlpha = 0.35 * alpha;
  shape(ctx, lcol, ...outline);
  ctx.globalAlpha = alpha;
  ctx.strokeStyle = 'rgba(0,0,0,0.4)';
  ctx.lineWidth = 0.6;
  // Strokes the path that is current at this point, so nothing that begins another path may come
  // between the cab's outline and this call.
  ctx.stroke();
  lightFlanks(ctx, -9, -16, 18, 8, 0.16);
  for (const x of [-6, 0.5]) {
    box(ctx, '#1c2a36', x, -18, 5.5, 2.2);
    box(ctx, 'rgba(170,215,255,0.55)', x + 0.6, -17.8, 1.8, 0.7);
  }
  for (const x of [-8.6, 7.4]) box(ctx, '#1c2a36', x, -15, 1.2, 3);
  disc(ctx, '#33383e', -5.2, -11.6, 1.9);
  disc(ctx, acol, -5.2, -11.6, 1.3);
  box(ctx, acol, -9, -9.4, 18, 0.9);
}

/** The cradle stands still; breech and tube slide back in it. */
function drawTruckGun(ctx: Surface2D, slide: number): void {
  box(ctx, '#2f3338', -3.4, 2, 6.8, 12.5);
  for (const x of [-3, 1.8]) box(ctx, '#6a7078', x, -4, 1.2, 8);
  // At the full slide of 3.6 the breech ends at y 13.6, still inside the cradle, which ends at
  // 14.5.
  box(ctx, '#444a51', -2.4, 4 + slide, 4.8, 6);
  box(ctx, 'rgba(0,0,0,0.28)', -0.4, -30 + slide, 3, 34);
  box(ctx, '#565b62', -1.5, -31 + slide, 3, 35);
  box(ctx, 'rgba(255,255,255,0.25)', -1.5, -31 + slide, 0.9, 35);
  box(ctx, 'rgba(0,0,0,0.25)', 0.8, -31 + slide, 0.7, 35);
  box(ctx, '#6a7078', -2.8, -31 + slide, 5.6, 4.2);
  for (const y of [-30.1, -28.5]) box(ctx, '#2a2e33', -2.8, y + slide, 5.6, 0.7);
  box(ctx, '#0f1113', -0.8, -31 + slide, 1.6, 0.9);
  // This collar has no `slide` and is drawn after the tube, so the tube appears to run back
  // through it.
  box(ctx, '#454b52', -2.3, -13.6, 4.6, 1.5);
}

// ---------------------------------------------------------------- the ballistic missile truck

/**
 * The y of the missile's foot, around which the cradle turns, and the length and width of the missile while it lies
 * flat.
 */
const PIVOT = 13;
const MISSILE_LENGTH = 30;
const MISSILE_WIDTH = 4.6;

/** How far the missile rises, in radians. It isn't quite upright, so that a little of its side shows from above. */
const FULL_RISE = (Math.PI / 2) * 0.867;

/** The positions of the truck's moving parts, worked out from its timers. */
interface LaunchPose {
  isLoaded: boolean;
  /** How far the outriggers are down. */
  jacks: number;
  /** Cosine and sine of the cradle's rise. */
  co: number;
  si: number;
  rise: number;
  /** How far a fresh missile has been winched onto the cradle. */
  winch: number;
  /**
   * Strength of the shaking and of the flash at the missile's foot, from 0 to 1.
   */
  blast: number;
  /** The missile's size as seen from above. */
  length: number;
  /**
   * Grows by up to 16 percent with the sine of the rise, as the missile comes nearer to the
   * viewer: from 4.6 when flat to about 5.3 at full rise.
   */
  width: number;
}

function launchPose(e: Unit): LaunchPose {
  const deployed = clamp01(e.deployProgress);
  // Only an explicit false means empty; a unit without this value counts as loaded.
  const isLoaded = e.scudLoaded !== false;
  const left = isLoaded ? 0 : Math.max(0, e.scudReloadLeft);
  // Time since the launch, derived from the reload that remains. With a total of 10 and 8 left it
  // is 2.
  const since = isLoaded ? 0 : Math.max(0, e.scudReloadTotal - left);
  // After a launch the empty cradle stays up, comes down, and rises again with the next missile.
  const hold = isLoaded ? 1 : Math.max(1 - eased((since - 1.2) / 1.5), eased(1 - left / 1.6));
  // The rise uses the part of the deployment from 0.34 to 1 and the jacks the part up to 0.4, so
  // the truck is nearly propped up before the cradle moves. `hold` then lowers the cradle during a
  // reload without touching the deployment. The arguments can leave the range from 0 to 1, so the
  // pose depends on how `eased` treats such values.
  const rise = eased((deployed - 0.34) / 0.66) * hold * FULL_RISE;
  const si = Math.sin(rise);
  // Winching runs from 3.2 to 1.6 before the end of the reload, and at 1.6 the second term of
  // `hold` starts to lift the cradle. The missile is thus fully on before it rises. With 2.4 left,
  // the winch is at the middle of its stretch.
  const isWinching = left > 0 && left <= 3.2;
  return {
    isLoaded,
    jacks: eased(deployed / 0.4),
    co: Math.cos(rise),
    si,
    rise,
    winch: isLoaded ? 1 : isWinching ? eased((3.2 - left) / 1.6) : 0,
    blast: clamp01(e.recoil),
    length: MISSILE_LENGTH * Math.cos(rise),
    width: MISSILE_WIDTH * (1 + 0.16 * si),
  };
}

/** The ballistic missile truck. */
export function drawUnit_SCUD(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const pose = launchPose(e);
  const { animTick } = clock;
  // The shake is added to the position on the map, not along the hull. The two rates differ, so
  // the truck jitters instead of circling, and with no blast both offsets are 0.
  const shakeX = Math.sin(90 * animTick) * 0.5 * pose.blast;
  const shakeY = Math.cos(70 * animTick) * 0.5 * pose.blast;
  ctx.save();
  enterHull(ctx, e, s.x + shakeX, s.y + shakeY);
  box(ctx, 'rgba(0,0,0,0.35)', -12, -19, 24, 38);
  drawScudWheels(ctx, look.moving);
  drawOutriggers(ctx, pose.jacks);
  drawScudBody(ctx, look);
  drawCradle(ctx, e, pose);
  if (pose.winch > 0) drawWinchedMissile(ctx, pose);
  if (pose.blast > 0) {
    const b = pose.blast;
    // The opacity falls with the square of the blast but the radius only linearly, so the flash
    // fades faster than it shrinks: at 0.5 the outer disc has opacity 0.225 and radius 6.5.
    disc(ctx, `rgba(255,150,40,${(0.9 * b * b).toFixed(3)})`, 0, 14, 4 + 5 * b);
    disc(ctx, `rgba(255,245,200,${(b * b).toFixed(3)})`, 0, 14, 2 + 2.5 * b);
  }
  ctx.restore();
}

function drawScudWheels(ctx: Surface2D, moving: boolean): void {
  const rows = [-14, -6, 5, 13];
  drawTyres(ctx, rows, -12, 8, 4, 6.6);
  // The remainder by the rib spacing of 1.7 lets the pattern repeat without a visible jump.
  const roll = moving ? (14 * clock.gameTime) % 1.7 : 0;
  ctx.fillStyle = '#262626';
  for (const y of rows) {
    for (let rib = -2.6 + roll; rib < 3; rib += 1.7) {
      ctx.fillRect(-12, y + rib, 4, 0.6);
      ctx.fillRect(8, y + rib, 4, 0.6);
    }
  }
}

function drawOutriggers(ctx: Surface2D, jacks: number): void {
  if (jacks > 0) {
    for (const y of [-9.5, 9.5]) {
      for (const side of [-1, 1]) {
        const foot = side * (9 + 7 * jacks);
        // A box needs its left edge. With the jacks half down the foot is at 12.5 or -12.5, so the
        // beam starts at 9 on the right and at -12.5 on the left, and is 3.5 long on both sides.
        const left = Math.min(9 * side, foot);
        box(ctx, '#5a6067', left, y - 1, 7 * jacks, 2);
        box(ctx, '#9aa1a8', left, y - 1, 7 * jacks, 0.6);
        disc(ctx, '#2d3136', foot, y, 2.4);
        box(ctx, '#8b9299', foot - 1, y - 1, 2, 2);
      }
    }
  }
  box(ctx, '#23262b', -7.5, -18.5, 15, 37);
  box(ctx, '#3b4046', -5, 17, 10, 1.5 + 4.5 * jacks);
  if (jacks <= 0.3) return;
  ctx.strokeStyle = '#8b9299';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.arc(0, 19 + 1.5 * jacks, 3, 0, Math.PI * 2);
  ctx.stroke();
}

function drawScudBody(ctx: Surface2D, { col, lcol, acol, sc }: UnitLook): void {
  box(ctx, col, -9, -9, 18, 27);
  lightFlanks(ctx, -9, -9, 18, 27, 0.14);
  for (const y of [-7, 0, 7]) {
    for (const x of [-8.6, 5.2]) {
      box(ctx, sc.dcol, x, y, 3.4, 5.6);
      box(ctx, 'rgba(255,255,255,0.16)', x, y, 3.4, 0.6);
    }
  }
  box(ctx, '#1b1e22', -4, -8.2, 8, 25);
  // The two cabs leave a gap from x -3 to 3, in which the flat missile lies with its 4.6 width and
  // its nose at y -17.
  for (const x of [-9, 3]) {
    box(ctx, lcol, x, -19, 6, 9.4);
    lightFlanks(ctx, x, -19, 6, 9.4, 0.2);
    box(ctx, 'rgba(120,180,225,0.9)', x + 0.7, -18.4, 4.6, 2);
    box(ctx, 'rgba(255,255,255,0.45)', x + 1, -18.3, 1.5, 0.6);
    box(ctx, acol, x + 1.6, -14.4, 2.8, 2.8);
    // Puts the lamp at the outer front corner of each cab, at mirrored places.
    box(ctx, '#ffe9a8', x + (x < 0 ? 0.2 : 4.6), -19.4, 1.2, 0.7);
  }
  disc(ctx, '#2c2f33', -9, -8, 1.4);
}

function drawCradle(ctx: Surface2D, e: Unit, { rise, si, isLoaded, length, width }: LaunchPose): void {
  if (rise > 0.02) {
    for (const x of [-width / 2 - 2.4, width / 2 + 2.4]) {
      // The arms lean inward toward the cradle, and their far ends follow the foreshortened
      // length, so they look shorter as it rises.
      seg(ctx, '#b9c0c7', 1, x, PIVOT - 7, 0.85 * x, PIVOT - Math.max(length, 2.5));
    }
  }
  // Must come before the rails, so that the shadow lies beneath them.
  if (si > 0.05 && isLoaded) castMissileShadow(ctx, e, si, width);
  const rails = 0.86 * length;
  ctx.fillStyle = '#4a4f55';
  ctx.fillRect(-width / 2 - 1.5, PIVOT - rails, 1.3, rails);
  ctx.fillRect(width / 2 + 0.2, PIVOT - rails, 1.3, rails);
  // The crossbars sit at fractions of the visible length and so crowd together toward the pivot as
  // the cradle rises.
  for (const f of [0.15, 0.39, 0.63]) ctx.fillRect(-width / 2 - 1.5, PIVOT - f * length, width + 3, 0.7);
}

/** The shadow falls down and to the right on the map, whichever way the truck faces. */
function castMissileShadow(ctx: Surface2D, e: Unit, si: number, width: number): void {
  const h = MISSILE_LENGTH * si * 0.74;
  // The context is already turned with the truck, so the fixed map direction (0.62, 0.78) is
  // turned back by the same angle. For a truck facing right, `turn` is a quarter turn back and the
  // offset becomes (0.78h, -0.62h) in the hull, which on the map is (0.62h, 0.78h) again.
  const turn = -(e.facingAngle + Math.PI / 2);
  const x = 0.62 * h * Math.cos(turn) - 0.78 * h * Math.sin(turn);
  const y = 0.62 * h * Math.sin(turn) + 0.78 * h * Math.cos(turn);
  const paint = 'rgba(0,0,0,0.34)';
  const half = width / 2;
  shape(ctx, paint, -half, PIVOT, half, PIVOT, half + x, PIVOT + y, -half + x, PIVOT + y);
  // Rounds off the far end of the shadow.
  disc(ctx, paint, x, PIVOT + y, half);
}

/** A missile that is still being loaded slides in over the tail. */
function drawWinchedMissile(ctx: Surface2D, pose: LaunchPose): void {
  const slide = (1 - pose.winch) * 38;
  ctx.save();
  if (slide > 0) {
    ctx.beginPath();
    // The clip is set before the shift and so stays fixed to the truck, ending at the pivot's y of
    // 13. With the winch at 0.5 the flat missile is 19 too far back: its body would span y 2 to
    // 32, and only the part up to 13 shows.
    ctx.rect(-12, -22, 24, 35);
    ctx.clip();
    ctx.translate(0, slide);
  }
  drawMissile(ctx, pose);
  ctx.restore();
}

function drawMissile(ctx: Surface2D, { si, co, length: L, width: W }: LaunchPose): void {
  const half = W / 2;
  const nose = PIVOT - L;
  for (const side of [-1, 1]) {
    const root = side * half;
    shape(ctx, '#8d8a73', root, PIVOT - 0.16 * L - 1, root + 2.2 * side, 13.6, root, 13.6);
  }
  // The fin in the middle is seen edge-on when flat, so it appears only with some rise and
  // lengthens with the sine. The body drawn next covers its front half.
  if (si > 0.2) box(ctx, '#8d8a73', -0.7, PIVOT - (half + 2.2) * si, 1.4, (W + 4.4) * si);
  box(ctx, '#c9c3a2', -half, nose, W, L);
  box(ctx, '#5d6347', -half, PIVOT - 0.3 * L, W, 0.07 * L);
  box(ctx, '#5d6347', -half, PIVOT - 0.72 * L, W, 0.05 * L);
  box(ctx, 'rgba(255,255,255,0.30)', -half, nose, 0.26 * W, L);
  box(ctx, 'rgba(0,0,0,0.22)', half - 0.26 * W, nose, 0.26 * W, L);
  // The tip's visible length shrinks with the cosine, from 6 when flat to about 1.2 at full rise.
  shape(ctx, '#3c4136', -half, nose, 0, nose - 6 * co, half, nose);
  // Above this sine the front end turns toward the viewer, and ellipses that get rounder with the
  // rise are laid over the flattened tip.
  if (si <= 0.25) return;
  oval(ctx, '#c9c3a2', 0, nose, half, half * si);
  oval(ctx, '#3c4136', 0, nose, 0.3 * W, 0.3 * W * si);
  box(ctx, 'rgba(255,255,255,0.55)', -0.22 * W, nose - 0.2 * W * si, 0.2 * W, 0.2 * W);
}

// ---------------------------------------------------------------- the rocket truck

/** The rocket truck; its pod tilts up when deployed and shows how many rockets are left. */
export function drawUnit_HIMARS(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const deployed = e.deployProgress;
  ctx.save();
  enterKickedHull(ctx, e, s, e.recoil || 0);
  box(ctx, 'rgba(0,0,0,0.35)', -12, -17, 24, 34);
  drawTyres(ctx, [-12, 0, 12], -11, 7, 4, 7);
  for (const y of [-12, 0, 12]) for (const x of [-9, 9]) disc(ctx, '#6b7078', x, y, 1.1);
  box(ctx, look.col, -7, -16, 14, 32);
  lightFlanks(ctx, -7, -16, 14, 32, 0.18);
  box(ctx, look.lcol, -6, -15, 12, 9);
  box(ctx, 'rgba(150,200,235,0.9)', -5, -14.2, 10, 2.4);
  box(ctx, 'rgba(255,255,255,0.45)', -4.4, -14, 3, 0.7);
  for (const y of [-5, 1.2, 7]) box(ctx, SHADE, -7, y, 14, 0.7);
  for (const x of [-6.2, 3.4]) {
    for (const y of [-4, 2.2]) box(ctx, look.sc.dcol, x, y, 2.8, 4.6);
  }
  disc(ctx, SHADE, 3.2, -8.6, 1.5);
  box(ctx, look.acol, -5, 9, 10, 6);
  box(ctx, SHADE, -5, 13, 10, 2);
  drawPod(ctx, deployed, himarsLoad(e).rockets);
  // The feet are drawn after the pod and reach out by 9 at full deployment; while the truck is
  // stowed they are left out.
  if (deployed > 0) drawFeet(ctx, 9 * deployed);
  ctx.restore();
}

const SHADE = 'rgba(0,0,0,0.25)';

/**
 * The limit of 6 rockets and the division by 2 in `drawPod` belong to this number and have to
 * change with it.
 */
const TUBES = 3;

function drawPod(ctx: Surface2D, deployed: number, rockets: number): void {
  // Tilting is suggested by changing the rectangle: from stowed to deployed the pod goes from 20
  // long and 10 wide to 15 long and 15 wide, and moves toward the tail.
  const back = 12 + 9 * deployed;
  const front = -8 + 14 * deployed;
  const width = 10 + 5 * deployed;
  const left = -width / 2;
  ctx.save();
  // Turns the pod around (0, 12), the middle of its rear edge when stowed, instead of around the
  // truck's origin.
  ctx.translate(0, 12);
  ctx.rotate(-0.17 * deployed);
  ctx.translate(0, -12);
  box(ctx, '#2b3035', left, front, width, back - front);
  box(ctx, 'rgba(255,255,255,0.14)', left, front, 2, back - front);
  box(ctx, '#565e66', left, front, width, 2.5);
  // Each tube stands for two rockets. The tubes on the left are emptied first.
  const loaded = Math.ceil(Math.max(0, Math.min(6, rockets)) / 2);
  // The 4 held back leaves a margin on the left and room for the duct on the right. A tube's share
  // is 2 when stowed and about 3.7 when deployed, of which 1 is the gap to the next.
  const tube = (width - 4) / TUBES;
  for (let i = 0; i < TUBES; i++) {
    const x = left + 1.5 + i * tube;
    // With 3 rockets left, `loaded` rounds up to 2, so tube 0 is dark and tubes 1 and 2 are
    // filled.
    const isLoaded = i >= TUBES - loaded;
    box(ctx, isLoaded ? '#6b6052' : '#101010', x, front + 1.5, tube - 1, Math.max(2, back - front - 3));
    if (isLoaded) box(ctx, 'rgba(255,220,150,0.22)', x, front + 1.5, tube - 1, 1.6);
  }
  // The cable duct beside the tubes.
  box(ctx, '#454d55', width / 2 - 2.2, front + 2.5, 1.2, back - front - 3.5);
  for (const f of [0.36, 0.68]) box(ctx, 'rgba(0,0,0,0.35)', left, front + f * (back - front), width, 0.6);
  if (deployed > 0.15) box(ctx, '#23282c', left - 1.5, back - 3, width + 3, 3.5);
  ctx.restore();
}

function drawFeet(ctx: Surface2D, reach: number): void {
  box(ctx, '#5a5a5a', -11 - reach, 5, reach, 3);
  box(ctx, '#5a5a5a', 11, 5, reach, 3);
  // The pads are 4 wide, and these left edges align their outer sides with the beam ends: at a
  // reach of 9 both stop at 20 from the middle.
  for (const x of [-11 - reach, 7 + reach]) {
    box(ctx, '#8d8d8d', x, 3, 4, 7);
    box(ctx, 'rgba(0,0,0,0.3)', x, 9.5, 4, 1.6);
  }
}
