/*
 * Paints two trucks, one with missile canisters and one with a turning dish. Each exported
 * function saves the surface, enters the hull's space, paints its layers so that later strokes
 * cover earlier ones, and restores the surface. `deployProgress`, used as a share from 0 to 1,
 * blends legs, canisters, mast and dish between a driving and a deployed pose, while pulses and
 * the sweep take their phase from `clock.gameTime`. The functions here write nothing to the unit;
 * what they keep between calls is fixed geometry worked out at load.
 */
import { interceptorCellOffset } from '../../../match/strikes/interceptor-batteries';
import { interceptInterval } from '../../../match/strikes/interceptor-specs';
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { box, disc, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { enterHull, lightFlanks, runsOf } from './hull';

/** A leg that reaches out from the hull, and its planted foot. */
function drawLeg(ctx: Surface2D, x: number, y: number, footX: number, footY: number): void {
  seg(ctx, '#5a606a', 2, x, y, footX, footY);
  seg(ctx, 'rgba(255,255,255,0.22)', 0.6, x, y - 0.6, footX, footY - 0.6);
}

// ---------------------------------------------------------------- the interceptor truck

const BATTERY = UDEF.SENTINEL.interceptors!;

/** The cells' places on the hull never change. */
const CELLS: readonly Point[] = Array.from({ length: BATTERY.max }, (_, i) => interceptorCellOffset(BATTERY, i));

/** The y of the mast on the shelter's roof. */
const MAST_Y = -8;

/**
 * The interceptor truck: its missile canisters lie flat while it drives, and show their openings when it is deployed.
 */
export function drawUnit_SENTINEL(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const deployed = e.deployProgress;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  drawCarrier(ctx, look);
  if (deployed > 0) {
    // The feet slide straight out from the hull's sides: at 0.5 they stand 11 + 4.5 = 15.5 from
    // the middle line, at 1 they stand 20 from it. The shelter and canisters are painted later, so
    // they cover the legs where they overlap.
    const reach = 9 * deployed;
    for (const y of [-1, 18]) {
      for (const side of [-1, 1]) {
        const foot = side * (11 + reach);
        drawLeg(ctx, 7 * side, y, foot, y);
        box(ctx, '#8d8d8d', foot - 2, y - 2.5, 4, 5);
        box(ctx, 'rgba(0,0,0,0.3)', foot - 2, y + 1.4, 4, 1.1);
      }
    }
  }
  drawShelter(ctx, look, deployed);
  drawCanisters(ctx, e, look, deployed);
  // The mast's stem shrinks as its head grows: the stem goes from 3.5 long to nothing, and the
  // outer disc's radius from 1.1 to 2.3.
  seg(ctx, '#8a929c', 0.9, 0, MAST_Y, 0, MAST_Y + 3.5 * (1 - deployed));
  disc(ctx, '#9aa3ad', 0, MAST_Y, 1.1 + 1.2 * deployed);
  disc(ctx, '#5c636c', 0, MAST_Y, 0.5 + 0.5 * deployed);
  drawLinkLamp(ctx, e);
  ctx.restore();
}

function drawCarrier(ctx: Surface2D, { col, lcol }: UnitLook): void {
  box(ctx, 'rgba(0,0,0,0.35)', -12, -20.5, 24, 41);
  for (const y of [-15, -7, 5, 13]) {
    for (const x of [-11, 7]) {
      box(ctx, '#141414', x, y - 3.25, 4, 6.5);
      disc(ctx, '#6b7078', x + 2, y, 1);
    }
  }
  box(ctx, col, -7, -20, 14, 39);
  lightFlanks(ctx, -7, -20, 14, 39, 0.18);
  box(ctx, lcol, -6.5, -19.5, 13, 8);
  box(ctx, '#9fd0f0', -5.4, -18.8, 10.8, 2.2);
  box(ctx, 'rgba(255,255,255,0.5)', -4.8, -18.6, 3.4, 0.7);
  for (const x of [-6, 6]) disc(ctx, '#2c2f33', x, -9, 1.2);
}

function drawShelter(ctx: Surface2D, { acol }: UnitLook, deployed: number): void {
  box(ctx, acol, -5, -11, 10, 6);
  for (const x of [-3.6, -1, 1.6]) box(ctx, '#1b1e22', x, -7.2, 1.8, 1.4);
  box(ctx, '#1c3450', -4.5, -11.6, 9, 1.3);
  if (deployed <= 0.5) return;
  // Clipping the sine at 0 holds the strip at its dimmest, 0.25, for half of each cycle; in the
  // other half it swells to 0.6 and back.
  const glow = 0.25 + 0.35 * Math.max(0, Math.sin(2.2 * clock.gameTime));
  box(ctx, `rgba(130,210,255,${glow.toFixed(3)})`, -4.5, -11.6, 9, 0.6);
}

/**
 * While the truck drives, canisters lie in pairs, one behind the other, at these y. When it is deployed, each canister
 * stands over the cell that it fires from.
 */
const STOWED = [0, 9];

function drawCanisters(ctx: Surface2D, e: Unit, look: UnitLook, deployed: number): void {
  // A canister seen from the side is 9 long with a 1.4 strip of opening. Both lengths end at 4.2,
  // so a deployed canister is a square that is all opening; halfway they are 6.6 and 2.8.
  const length = 9 + (4.2 - 9) * deployed;
  const face = 1.4 + (4.2 - 1.4) * deployed;
  const middleOf = (i: number) => {
    // `STOWED` needs an entry for each column of the battery. A missing one would turn the
    // position into NaN, and `top` and `bottom` with it.
    const stowed = STOWED[i % BATTERY.cells.cols];
    // Cell offsets have x pointing ahead, but in this drawing ahead is -y. So a cell's -x becomes
    // the y here, and its y becomes the x further down.
    return stowed + (-CELLS[i].x - stowed) * deployed;
  };
  let top = Number.POSITIVE_INFINITY;
  let bottom = Number.NEGATIVE_INFINITY;
  // The extent is measured in a pass of its own, because the rack under the canisters has to be
  // painted before the first of them.
  for (let i = 0; i < CELLS.length; i++) {
    top = Math.min(top, middleOf(i) - length / 2);
    bottom = Math.max(bottom, middleOf(i) + length / 2);
  }
  if (deployed > 0) for (const x of [-3.5, 3.5]) seg(ctx, '#6b727b', 1.3, x, 1, x, top);
  box(ctx, '#262b30', -8, top - 1, 16, bottom - top + 2);
  box(ctx, 'rgba(255,255,255,0.10)', -8, top - 1, 16, 1);
  box(ctx, '#454b53', -7.5, 17, 15, 1.6);
  // Only a missing count means a full battery; a count of 0 stays 0 and shows every cell as spent.
  const stock = e.ammo ?? BATTERY.max;
  for (let i = 0; i < CELLS.length; i++) {
    const x = CELLS[i].y - 2.1;
    const y = middleOf(i) - length / 2;
    box(ctx, '#5b6670', x, y, 4.2, length);
    box(ctx, 'rgba(255,255,255,0.14)', x, y, 1, length);
    box(ctx, '#23272c', x, y + length - face, 4.2, face);
    // Cells empty from the highest index down. With a stock of 5, cells 0 to 4 get a negative
    // value, cell 5 gets 0 and later ones are above 0. The height runs from 0.6 when stowed to 3.4
    // when deployed.
    drawBore(ctx, e, look, i - stock, x + 0.5, y + length - face + 0.4, Math.max(0.6, face - 0.8));
  }
}

/** `past` is below 0 for a loaded cell and 0 for the one that fired last, which glows and then fills again. */
function drawBore(ctx: Surface2D, e: Unit, { lcol }: UnitLook, past: number, x: number, y: number, h: number): void {
  if (past < 0) {
    box(ctx, lcol, x, y, 3.2, h);
    // At the full height of 3.4 the missile's nose is a circle of radius 1.15. Lower openings
    // flatten it, and the minimum keeps it visible when stowed, where the formula gives only about
    // 0.2.
    oval(ctx, '#eef3f8', x + 1.6, y + h / 2, 1.15, Math.max(0.3, (1.15 * h) / 3.4));
    oval(ctx, '#2f7fd8', x + 1.6, y + h / 2, 0.5, Math.max(0.2, (0.5 * h) / 3.4));
    return;
  }
  // This is the share of the firing interval still to wait: 1 just after a shot, 0 once the
  // cooldown has run out.
  const hot = e.interceptCooldown > 0 ? Math.min(1, e.interceptCooldown / interceptInterval(e, BATTERY)) : 0;
  // The glow comes before the refill, so the refill stays hidden until the cell has cooled. At
  // `hot` 1 the green is 220 and the opacity 0.9; they fall toward 150 and 0.35.
  if (past === 0 && hot > 0) {
    box(ctx, `rgba(255,${Math.round(150 + 70 * hot)},70,${(0.35 + 0.55 * hot).toFixed(3)})`, x, y, 3.2, h);
    return;
  }
  box(ctx, '#0c0e10', x, y, 3.2, h);
  if (past > 0) return;
  // `reload` covers the whole battery, so one cell's share is `reload / max`. The bar grows from
  // the lower edge: at 0.25 it covers the bottom quarter.
  const filled = Math.max(0, Math.min(1, e.ammoReloadTimer / (BATTERY.reload / BATTERY.max)));
  box(ctx, 'rgba(110,200,255,0.75)', x, y + h * (1 - filled), 3.2, h * filled);
}

/**
 * The lamp is dark until the truck is deployed. Then it is amber while the truck is alone, and cyan with rings while it
 * shares its sight with others.
 */
function drawLinkLamp(ctx: Surface2D, e: Unit): void {
  const { gameTime } = clock;
  if (!e.deployed) {
    disc(ctx, '#3a4048', 3.3, -8.8, 0.9);
    return;
  }
  const pulse = (0.55 + 0.45 * Math.sin(5 * gameTime)).toFixed(3);
  const isLinked = e.icNetSize > 1;
  disc(ctx, isLinked ? `rgba(110,235,255,${pulse})` : `rgba(255,190,70,${pulse})`, 3.3, -8.8, 0.9);
  if (!isLinked) return;
  ctx.lineWidth = 0.7;
  for (let k = 0; k < 2; k++) {
    // The two rings are half a cycle apart, so one is well under way when the other starts. At
    // game time 1 the phases are 0.2 and 0.7, which gives radii of 3.7 and 6.45; each ring fades
    // to nothing as it reaches 8.1.
    const phase = (1.2 * gameTime + 0.5 * k) % 1;
    ctx.strokeStyle = `rgba(110,235,255,${(0.55 * (1 - phase)).toFixed(3)})`;
    ctx.beginPath();
    ctx.arc(0, MAST_Y, 2.6 + 5.5 * phase, 0, Math.PI * 2);
    ctx.stroke();
  }
}

// ---------------------------------------------------------------- the radar truck

/** The radar truck: its dish opens as it deploys, and then sweeps. */
export function drawUnit_MOBILE_RADAR(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const deployed = e.deployProgress;
  const isRunning = deployed > 0.5;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  oval(ctx, 'rgba(0,0,0,0.22)', 1.5, 2, 11, 13);
  drawRadarTracks(ctx);
  drawRadarHull(ctx, look);
  box(ctx, '#2b3038', -3.4, 8.4, 6.8, 4);
  for (let vent = 0; vent < 4; vent++) {
    box(ctx, '#14171a', -2.9 + 1.8 * vent, 9.2, 1.1, 2.4);
    if (!isRunning) continue;
    // `glowRgba` has to be a colour string left open before its opacity, since the opacity and the
    // closing bracket are added here.
    box(ctx, `${look.sc.glowRgba}${0.35 + 0.12 * Math.sin(4 * clock.gameTime)})`, -2.9 + 1.8 * vent, 9.2, 1.1, 0.9);
  }
  if (deployed > 0) drawRadarLegs(ctx, 8 * deployed, 2.6 * deployed);
  box(ctx, '#3a4149', -3, 1.4, 6, 2.4);
  box(ctx, '#4c545e', -2, -4, 4, 7);
  box(ctx, 'rgba(255,255,255,0.14)', -2, -4, 1.2, 7);
  const bearing = isRunning ? 1.6 * clock.gameTime : 0;
  // The turn is an illusion: the ellipse narrows with the cosine of the bearing. The absolute
  // value keeps the radius from going negative, which `ellipse` rejects, and the 1.2 leaves a rim
  // when the dish is edge-on. Stowed, the result is about 2.5; deployed, it swings between 1.2 and
  // 8.6.
  drawDish(ctx, 7.4 * (0.18 + 0.82 * deployed) * Math.abs(Math.cos(bearing)) + 1.2);
  // The halo shares the dish's centre and is strongest, at 0.1, when the dish is edge-on.
  if (isRunning) disc(ctx, `rgba(68,255,136,${0.05 + 0.05 * Math.abs(Math.sin(bearing))})`, 0, -6.5, 13);
  ctx.restore();
}

const RADAR_RUNS = runsOf('MOBILE_RADAR');

function drawRadarTracks(ctx: Surface2D): void {
  // `xl` and `xr` are the left edges of the two tracks and `w` is their common width, so the
  // outermost edge on the right is `xr + w`.
  const { xl, xr, w } = RADAR_RUNS;
  for (const x of [xl, xr]) {
    box(ctx, '#1a1a1a', x, -14, w, 28);
    ctx.fillStyle = '#0d0d0d';
    for (let y = -13; y < 14; y += 4) ctx.fillRect(x, y, w, 1.8);
    for (let wheel = 0; wheel < 5; wheel++) disc(ctx, '#33383e', x + w / 2, -11 + 5.5 * wheel, 0.9);
  }
  box(ctx, 'rgba(255,255,255,0.10)', xl, -14, 0.9, 28);
  box(ctx, 'rgba(0,0,0,0.30)', xr + w - 0.9, -14, 0.9, 28);
}

function drawRadarHull(ctx: Surface2D, { col, sc }: UnitLook): void {
  box(ctx, sc.dcol, -6, -13.6, 12, 27.2);
  // The side's colour is inset by 1 on each side, which leaves the darker box below as a rim.
  box(ctx, col, -5, -12.6, 10, 25.2);
  lightFlanks(ctx, -5, -12.6, 10, 25.2, 0.2);
  box(ctx, 'rgba(255,255,255,0.07)', -5, -12.6, 10, 8.4);
  shape(ctx, sc.dcol, -5, -12.6, -3.4, -15, 3.4, -15, 5, -12.6);
  shape(ctx, 'rgba(255,255,255,0.12)', -5, -12.6, -3.4, -15, 0, -15, 0, -12.6);
  seg(ctx, 'rgba(0,0,0,0.18)', 0.5, -5, 5, 5, 5);
  disc(ctx, 'rgba(0,0,0,0.28)', 2.6, -10, 1.4);
}

/** The front pair of legs points a little forward, the rear pair a little backward. */
function drawRadarLegs(ctx: Surface2D, reach: number, splay: number): void {
  for (const side of [-1, 1]) {
    // Fully deployed, with a reach of 8 and a splay of 2.6, the front feet stand at 17 to either
    // side and y -11.6, the rear ones at 15.4 and y 10.6.
    for (const [y, length, drop] of [
      [-9, reach, -splay],
      [8, 0.8 * reach, splay],
    ] as const) {
      const footX = side * (9 + length);
      drawLeg(ctx, 9 * side, y, footX, y + drop);
      oval(ctx, 'rgba(0,0,0,0.25)', footX + 0.6, y + drop + 0.8, 2.2, 1.1);
      oval(ctx, '#7d838b', footX, y + drop, 2.2, 1.3);
    }
  }
}

function drawDish(ctx: Surface2D, ry: number): void {
  const rx = 7.4;
  ctx.save();
  ctx.translate(0, -6.5);
  oval(ctx, '#8f97a1', 0, 0, rx, ry);
  oval(ctx, '#c3cad2', -0.8, -0.6, 0.82 * rx, Math.max(0.6, 0.72 * ry));
  oval(ctx, '#6c737c', 0, 0.7, 0.55 * rx, Math.max(0.4, 0.42 * ry));
  // The arms and the box at their tip don't depend on `ry`, so they keep their size while the dish
  // narrows behind them.
  seg(ctx, '#5a606a', 0.7, -2.4, 0, 0, -2.6);
  seg(ctx, '#5a606a', 0.7, 0, -2.6, 2.4, 0);
  box(ctx, '#9aa1a9', -0.7, -3.4, 1.4, 1.4);
  ctx.strokeStyle = '#5c636c';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  ctx.ellipse(0, 0, rx, ry, 0, 0, Math.PI * 2);
  ctx.stroke();
  ctx.restore();
}
