/*
 * Draws the arc tank and the beam tank from above, together with their turrets. Each unit painter
 * works out how active the weapon is, enters hull space, paints tracks, fenders and hull, fills
 * its options object and then mounts the turret over its shadow. The turret painters know the unit
 * only through those options; called without them, they draw the weapon at rest. Much of the glow
 * is set directly on the canvas as shadow blur and global alpha, which outlast a single shape, so
 * the order of drawing and resetting matters.
 */
import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { box, disc, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, TurretArtOptions, UnitLook } from '../types';
import { aimOnHull, enterHull, LIT, mountTurret, type Runs, runsOf, SHADED } from './hull';
import { unitGlowBlur } from './light';
import { lightArc } from './turret-parts';
import { castTurretShadow, TURRET_SHADOWS } from './turret-shadows';

const FAINT_LIGHT = 'rgba(255,255,255,0.12)';

/** Filled anew for every tank. */
const arcOptions: TurretArtOptions = {};
/**
 * Kept apart from the arc tank's options because the two turrets read different fields: this one
 * needs charge, game time and seed.
 */
const beamOptions: TurretArtOptions = {};

// ---------------------------------------------------------------- the arc tank

/** The arc tank; its fittings glow brighter while it fights. */
export function drawUnit_TESLA_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  // Either sign is enough, so the glow stays on while the attack timer runs, even if the state has
  // already changed.
  const hot = e.attackTimer > 0 || e.state === 'attacking';
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  oval(ctx, 'rgba(0,0,0,0.22)', 1.5, 2, 14, 17);
  box(ctx, 'rgba(0,0,0,0.35)', -14, -16, 28, 32);
  drawTracks(ctx, TESLA_TRACKS);
  drawTeslaHull(ctx, look.sc);
  drawFenders(ctx, -14.6, 12.8, 24, look.sc, -2.5, 5, hot ? 0.6 : 0.3);
  // While hot, the glow swings between 0.30 and 0.80; at rest it stays at 0.18.
  drawChargeCells(ctx, hot ? 0.55 + 0.25 * Math.sin(9 * clock.animTick) : 0.18, look.sc);
  arcOptions.charging = hot;
  arcOptions.animTick = clock.animTick;
  // The arc changes the global alpha and needs this value to put it back afterwards.
  arcOptions.alpha = look.alpha;
  castTurretShadow(ctx, TURRET_SHADOWS.TESLA_TANK, 0, aimOnHull(e));
  mountTurret(ctx, drawTurret_TESLA_TANK, look, 0, 0, aimOnHull(e), arcOptions);
  ctx.restore();
}

/** Both tracks. Each has eight tread bars, which begin at `first`; `edge` is the width of the lit or shaded edge. */
interface Tracks extends Runs {
  /**
   * Half the length of a track, which runs from -half to half.
   */
  half: number;
  first: number;
  step: number;
  bar: number;
  edge: number;
  run: string;
  tread: string;
}

const TESLA_TRACKS: Tracks = {
  ...runsOf('TESLA_TANK'),
  half: 15,
  first: -14,
  step: 4,
  bar: 2,
  edge: 1.2,
  run: '#1a1a1a',
  tread: '#0d0d0d',
};

const PRISM_TRACKS: Tracks = {
  ...runsOf('PRISM_TANK'),
  half: 14,
  first: -13,
  step: 3.5,
  bar: 1.5,
  edge: 1,
  run: '#222',
  tread: '#1a1a1a',
};

/**
 * Bar i starts at `first + step * i`; for the beam tank that gives -13, -9.5 and so on up to 11.5.
 * Nothing here depends on the unit, so the bars keep their place on the track.
 */
function drawTracks(ctx: Surface2D, { xl, xr, w, half, first, step, bar, edge, run, tread }: Tracks): void {
  ctx.fillStyle = run;
  ctx.fillRect(xl, -half, w, 2 * half);
  ctx.fillRect(xr, -half, w, 2 * half);
  ctx.fillStyle = tread;
  for (let i = 0; i < 8; i++) {
    ctx.fillRect(xl, first + step * i, w, bar);
    ctx.fillRect(xr, first + step * i, w, bar);
  }
  box(ctx, 'rgba(255,255,255,0.10)', xl, -half, edge, 2 * half);
  box(ctx, 'rgba(0,0,0,0.30)', xr + w - edge, -half, edge, 2 * half);
}

function drawTeslaHull(ctx: Surface2D, { dcol, col }: SlotColor): void {
  // The darker box is 1 px larger on each side than the next one and remains visible as a rim.
  box(ctx, dcol, -9, -14, 18, 28);
  box(ctx, col, -8, -13, 16, 26);
  box(ctx, LIT, -8, -13, 2.6, 26);
  box(ctx, SHADED, 5.4, -13, 2.6, 26);
  box(ctx, 'rgba(255,255,255,0.07)', -8, -13, 16, 7);
  shape(ctx, dcol, -8, -13, -5, -15.6, 5, -15.6, 8, -13);
  shape(ctx, 'rgba(255,255,255,0.10)', -8, -13, -5, -15.6, -3, -15.6, -6, -13);
  seg(ctx, 'rgba(0,0,0,0.14)', 0.5, -8, -6, 8, -6);
  box(ctx, 'rgba(0,0,0,0.20)', -3.6, -4.6, 7.2, 3);
  box(ctx, 'rgba(255,255,255,0.10)', -3.6, -4.6, 7.2, 0.6);
}

/** Fenders outside the tracks, each with a patch that glows. */
function drawFenders(
  ctx: Surface2D,
  xl: number,
  xr: number,
  length: number,
  colours: SlotColor,
  glowY: number,
  glowLength: number,
  glow: number,
): void {
  // Both x values are left edges. For a symmetric pair, `xr` must be `-xl - 1.8`, as with -14.6
  // and 12.8.
  box(ctx, colours.dcol, xl, -length / 2, 1.8, length);
  box(ctx, colours.dcol, xr, -length / 2, 1.8, length);
  box(ctx, FAINT_LIGHT, xl, -length / 2, 0.7, length);
  // `glowRgba` is the open start of an rgba() colour; the alpha and the closing bracket are added
  // here.
  ctx.fillStyle = `${colours.glowRgba}${glow})`;
  ctx.fillRect(xl, glowY, 1.8, glowLength);
  ctx.fillRect(xr, glowY, 1.8, glowLength);
}

/** The charge cells at the rear, their cables, and the block to which the cables run. */
function drawChargeCells(ctx: Surface2D, glow: number, colours: SlotColor): void {
  const band = `${colours.glowRgba}${glow})`;
  for (const x of [-3.4, 3.4]) {
    oval(ctx, '#2b3038', x, 9, 2.6, 3.4);
    oval(ctx, 'rgba(255,255,255,0.10)', x - 0.7, 8.4, 1.1, 1.9);
    for (const y of [8, 10.4]) seg(ctx, band, 0.8, x - 2.4, y, x + 2.4, y);
  }
  // Both cables form one path with a single stroke, mirrored by `side`. They start inside the
  // cells, and the block painted afterwards hides the point where they meet.
  ctx.strokeStyle = '#1c1f24';
  ctx.lineWidth = 1.8;
  ctx.beginPath();
  for (const side of [-1, 1]) {
    ctx.moveTo(3.4 * side, 6.2);
    ctx.quadraticCurveTo(2 * side, 3, 0, 2.5);
  }
  ctx.stroke();
  box(ctx, '#333a44', -4.2, -1.5, 8.4, 5);
  box(ctx, FAINT_LIGHT, -4.2, -1.5, 1.4, 5);
}

/** The arc jumps between two balls: their y, and their distance from the middle. */
const BALL_Y = -19.4;
const BALL_X = 4.2;

/** The arc turret in turret space: origin at the ring's centre, barrel toward -y. */
export function drawTurret_TESLA_TANK(
  ctx: Surface2D,
  _col: string,
  _lcol: string,
  _acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  // Wrecks and thrown turrets are drawn without options, so they get no arc and the weaker glow.
  const charging = opts?.charging ?? false;
  // Painted from the rear forward, each disc narrower than the last and overlapping it, so they
  // look like a stack.
  drawInsulator(ctx, 1, 8.4);
  drawInsulator(ctx, -1.4, 7.7);
  drawInsulator(ctx, -3.8, 7);
  box(ctx, '#2c3138', -5.6, -8, 11.2, 2.6);
  box(ctx, FAINT_LIGHT, -5.6, -8, 3, 2.6);
  for (const x of [-BALL_X, BALL_X]) drawElectrode(ctx, x, charging, sc);
  // Comes after both electrodes, so the arc lies over the balls.
  if (charging) drawArc(ctx, opts?.animTick ?? 0, opts?.alpha ?? 1, sc);
}

/** A ceramic disc with its darker underside. */
function drawInsulator(ctx: Surface2D, y: number, width: number): void {
  // The underside lies 0.9 px lower, and only its rear rim shows below the lighter disc.
  oval(ctx, '#4d545d', 0, y + 0.9, width / 2, 0.36 * width);
  oval(ctx, '#c3cad2', 0, y, width / 2, 0.34 * width);
  oval(ctx, 'rgba(255,255,255,0.5)', -0.2 * width, y - 0.6, 0.16 * width, 0.12 * width);
}

function drawElectrode(ctx: Surface2D, x: number, charging: boolean, sc: SlotColor): void {
  box(ctx, '#6b727b', x - 1.1, -18, 2.2, 11.6);
  box(ctx, 'rgba(255,255,255,0.3)', x - 1.1, -18, 0.6, 11.6);
  box(ctx, 'rgba(0,0,0,0.3)', x + 0.5, -18, 0.6, 11.6);
  for (const y of [-11.4, -15]) box(ctx, sc.glow, x - 1.6, y, 3.2, 1.2);
  ctx.shadowColor = sc.glowLt;
  ctx.shadowBlur = unitGlowBlur(charging ? 11 : 6);
  // The ball also hides the top of the post: it reaches down to y -16.5, and the post begins at
  // -18.
  disc(ctx, sc.glowBr, x, BALL_Y, 2.9);
  // Blur stays on the context until it is changed. Without this reset the highlight would get a
  // halo too.
  ctx.shadowBlur = 0;
  disc(ctx, 'rgba(255,255,255,0.85)', x - 0.9, BALL_Y - 0.9, 0.8);
}

function drawArc(ctx: Surface2D, t: number, alpha: number, sc: SlotColor): void {
  ctx.shadowColor = sc.glowDk;
  ctx.shadowBlur = 12;
  // A wide coloured line goes first and a thin white one over it. Adding `pass` shifts the second
  // wave, so the two lines do not run exactly on top of each other.
  for (let pass = 0; pass < 2; pass++) {
    ctx.strokeStyle = pass === 0 ? `${sc.glowRgba}0.75)` : 'rgba(255,255,255,0.85)';
    ctx.lineWidth = pass === 0 ? 2 : 0.8;
    ctx.beginPath();
    ctx.moveTo(-BALL_X, BALL_Y);
    // Five inner points, 1.4 px apart, divide the 8.4 px between the balls into six equal parts,
    // so a new BALL_X needs a new step. The sine moves only y, by up to 2.4 px, and the ends stay
    // on the balls.
    for (let j = 1; j <= 5; j++) ctx.lineTo(-BALL_X + 1.4 * j, BALL_Y + 2.4 * Math.sin(22 * t + 2.1 * j + pass));
    ctx.lineTo(BALL_X, BALL_Y);
    ctx.stroke();
  }
  ctx.shadowBlur = 0;
  // Replaces the current alpha instead of multiplying it: the halo flickers between 0.14 and 0.26
  // whatever the unit's own alpha is.
  ctx.globalAlpha = 0.14 + 0.12 * Math.abs(Math.sin(7 * t));
  oval(ctx, sc.glowHalo, 0, BALL_Y, 10, 6);
  ctx.globalAlpha = alpha;
}

// ---------------------------------------------------------------- the beam tank

/** Below this charge the tank looks idle. */
const WARM = 0.05;

/** The beam tank; vents and fenders light up while the beam charges. */
export function drawUnit_PRISM_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  // A missing charge counts as 0, so the tank looks idle.
  const charge = e.prismCharge || 0;
  const hot = charge > WARM;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  oval(ctx, 'rgba(0,0,0,0.22)', 1.5, 2, 13, 16);
  drawTracks(ctx, PRISM_TRACKS);
  drawFenders(ctx, -13.4, 11.6, 22, look.sc, -2, 4, hot ? 0.6 : 0.32);
  drawPrismHull(ctx, look.sc, hot);
  // The unit's id shifts the wave, so tanks side by side do not pulse in step. The turret repeats
  // this formula with the game time and seed it is given, which keeps head and conduits together;
  // change both.
  const breath = 0.24 + 0.07 * Math.sin(2 * clock.gameTime + e.id);
  // The pulse, 0.17 to 0.31, shows until the charge exceeds it. The alpha is then about 0.34 to
  // 0.41 at rest and 0.75 at a charge of 1.
  const conduit = `${look.sc.glowRgba}${0.25 + 0.5 * Math.max(breath, charge)})`;
  for (const x of [-1.6, 1.6]) seg(ctx, conduit, 2.2, x, 5, x, -2);
  disc(ctx, '#22262c', 0, -9.6, 2.1);
  disc(ctx, look.sc.acol, -0.5, -10, 0.9);
  beamOptions.charge = charge;
  beamOptions.gameTime = clock.gameTime;
  beamOptions.seed = e.id;
  castTurretShadow(ctx, TURRET_SHADOWS.PRISM_TANK, 0, aimOnHull(e));
  mountTurret(ctx, drawTurret_PRISM_TANK, look, 0, 0, aimOnHull(e), beamOptions);
  ctx.restore();
}

function drawPrismHull(ctx: Surface2D, colours: SlotColor, hot: boolean): void {
  const { dcol, col } = colours;
  shape(ctx, dcol, 0, -15.5, 5.2, -11, 7.6, -3, 7.6, 11, 4.6, 13.5, -4.6, 13.5, -7.6, 11, -7.6, -3, -5.2, -11);
  shape(ctx, col, 0, -13.6, 4.3, -9.8, 6.2, -3, 6.2, 10, 3.8, 12, -3.8, 12, -6.2, 10, -6.2, -3, -4.3, -9.8);
  ctx.save();
  // Clips to the path that the hull shape has just left on the context, so no other path may be
  // drawn in between. It keeps the straight strips of light and shade inside the tapering outline
  // until the restore.
  ctx.clip();
  box(ctx, LIT, -6.2, -14, 2.1, 27);
  box(ctx, SHADED, 4.1, -14, 2.1, 27);
  box(ctx, 'rgba(255,255,255,0.06)', -6.2, -14, 12.4, 6);
  box(ctx, SHADED, -3.4, 3.4, 6.8, 3.4);
  box(ctx, 'rgba(255,255,255,0.10)', -3.4, 3.4, 6.8, 0.7);
  for (let k = 0; k < 4; k++) {
    const x = -4.2 + 2.3 * k;
    box(ctx, '#1b1f24', x, 8, 1.5, 3.2);
    // Lights only the front 1.2 px of each 3.2 px vent.
    if (hot) box(ctx, `${colours.glowRgba}0.5)`, x, 8, 1.5, 1.2);
  }
  ctx.restore();
  seg(ctx, 'rgba(0,0,0,0.14)', 0.5, -6, -2.4, 6, -2.4);
  seg(ctx, 'rgba(0,0,0,0.10)', 0.5, 0, -13, 0, -3);
}

/** The beam turret in turret space: origin at the ring's centre, barrel toward -y. */
export function drawTurret_PRISM_TANK(
  ctx: Surface2D,
  col: string,
  _lcol: string,
  _acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const charge = opts?.charge ?? 0;
  const t = opts?.gameTime ?? 0;
  disc(ctx, '#2b3037', 0, 0, 7);
  ctx.strokeStyle = sc.lcol;
  ctx.lineWidth = 1;
  // Strokes the outline of the disc just drawn; the path is still current.
  ctx.stroke();
  disc(ctx, '#4a515a', 0, 0, 4.6);
  lightArc(ctx, 5.8);
  box(ctx, col, -5.4, -7, 10.8, 4.6);
  box(ctx, 'rgba(255,255,255,0.18)', -5.4, -7, 2.6, 4.6);
  box(ctx, SHADED, 2.8, -7, 2.6, 4.6);
  for (const x of [-5.2, 3.4]) {
    box(ctx, '#7d858e', x, -15, 1.8, 9);
    disc(ctx, '#565d66', x + 0.9, -14.4, 1.4);
  }
  // Uses the larger of idle pulse and charge, so the head never goes dark, not even on a wreck,
  // where it stays at 0.24.
  drawPrismHead(ctx, Math.max(0.24 + 0.07 * Math.sin(2 * t + (opts?.seed ?? 0)), charge));
  if (charge > WARM) {
    ctx.globalAlpha = 0.35 * charge;
    disc(ctx, sc.glowHalo, 0, -18, 9 + 2 * Math.sin(8 * t));
    ctx.globalAlpha = 1;
  }
  // Specks of light move toward the head as the charge grows.
  if (charge <= 0.1) return;
  for (let i = 0; i < 4; i++) {
    const angle = 3 * t + (i * Math.PI) / 2;
    // The distance shrinks from 12 px at a charge of 0.1 to 3 px at full charge; at 0.5 it is 8.
    // The four specks stay a quarter turn apart and circle the middle of the head.
    const reach = 10 * (1 - charge) + 3;
    const paint = `rgba(180,220,255,${0.6 * charge})`;
    disc(ctx, paint, Math.cos(angle) * reach, -17.4 + Math.sin(angle) * reach, 1 + charge);
  }
}

/**
 * All alphas here stay below 1 for a `glow` up to 1; the body, for example, ends at 0.86.
 */
function drawPrismHead(ctx: Surface2D, glow: number): void {
  ctx.shadowColor = `rgba(120,190,255,${0.5 + 0.45 * glow})`;
  ctx.shadowBlur = unitGlowBlur(5 + 15 * glow);
  shape(ctx, `rgba(150,205,255,${0.46 + 0.4 * glow})`, -4.6, -13.4, -3.4, -21.5, 3.4, -21.5, 4.6, -13.4);
  // Ends the halo before the facets, which would otherwise each cast their own.
  ctx.shadowBlur = 0;
  shape(ctx, `rgba(255,255,255,${0.28 + 0.35 * glow})`, -4.6, -13.4, -3.4, -21.5, -1.4, -21.5, -1.9, -13.4);
  // Mirrors the light facet on the left. The strip between them keeps the body's colour.
  shape(ctx, 'rgba(30,70,130,0.26)', 4.6, -13.4, 3.4, -21.5, 1.4, -21.5, 1.9, -13.4);
  seg(ctx, `rgba(255,255,255,${0.45 + 0.35 * glow})`, 0.6, -4, -17.4, 4, -17.4);
  box(ctx, `rgba(255,255,255,${0.35 + 0.55 * glow})`, -2.4, -22.4, 4.8, 1.4);
}
