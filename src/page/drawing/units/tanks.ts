/*
 * Draws the two tracked tanks from above, in layers from the ground up. Each painter limits the
 * unit's recoil to 0..1, enters hull space, where the front points toward -y, and paints the dark
 * base, tracks, hull, dust if the tank moves, and finally the turret over its shadow. Both follow
 * the same steps but have their own hull art and gun numbers. They share one options object, which
 * must be filled before the gun is mounted. Each tank is enclosed in save and restore, so its
 * transform does not reach the next one.
 */
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { box, disc, oval, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, TurretArtOptions, UnitLook } from '../types';
import { aimOnHull, DUST, enterHull, lightFlanks, mountTurret, type Runs, runsOf, tankLugs, treadPhase } from './hull';
import { castTurretShadow, TURRET_SHADOWS } from './turret-shadows';
import { drawTurret_HEAVY_TANK, drawTurret_TANK } from './turrets';

/**
 * The gun on its hull: where its ring is, how far a shot pushes back the muzzle's shadow, and how far it rocks the
 * whole tank, in px.
 */
export const TANK_GUNS = {
  TANK: { ringY: 0, slide: 3.9, rock: 0.8, shadow: TURRET_SHADOWS.TANK, paint: drawTurret_TANK },
  HEAVY_TANK: { ringY: -2, slide: 5.5, rock: 1.2, shadow: TURRET_SHADOWS.HEAVY_TANK, paint: drawTurret_HEAVY_TANK },
};

const TANK_RUNS = runsOf('TANK');
const HEAVY_RUNS = runsOf('HEAVY_TANK');

/** Filled anew for every tank. */
const turretOptions: TurretArtOptions = {};

/** The main battle tank. */
export function drawUnit_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const recoil = recoilOf(e);
  ctx.save();
  enterRockedHull(ctx, e, s, recoil * TANK_GUNS.TANK.rock);
  // Reaches 1 px past the tracks at front and rear, 15 against 14, so a dark rim shows there.
  box(ctx, 'rgba(0,0,0,0.35)', -13, -15, 26, 30);
  drawTracks(ctx, e, TANK_RUNS, 14, 2, '#222', '#111');
  drawTankHull(ctx, look);
  if (look.moving) oval(ctx, DUST, 6.7, 16.5, 2.6, 5);
  turretOptions.recoil = recoil;
  mountGun(ctx, e, look, TANK_GUNS.TANK, recoil);
  ctx.restore();
}

/** The heavy tank. */
export function drawUnit_HEAVY_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const recoil = recoilOf(e);
  ctx.save();
  enterRockedHull(ctx, e, s, recoil * TANK_GUNS.HEAVY_TANK.rock);
  box(ctx, 'rgba(0,0,0,0.35)', -16, -18, 32, 36);
  drawTracks(ctx, e, HEAVY_RUNS, 17, 1.6, '#1a1a1a', '#0d0d0d');
  drawHeavyHull(ctx, look);
  if (look.moving) oval(ctx, 'rgba(100,80,50,0.35)', 0, 19.5, 3.2, 7);
  turretOptions.recoil = recoil;
  // Drives the blinking sight in the turret painter. The other tank's painter reads only the
  // recoil.
  turretOptions.tick = clock.animTick;
  mountGun(ctx, e, look, TANK_GUNS.HEAVY_TANK, recoil);
  ctx.restore();
}

type TankGun = (typeof TANK_GUNS)[keyof typeof TANK_GUNS];

/**
 * The shadow goes down first, with the same ring and angle as the turret, so the two stay
 * together. The gun's `slide` is the sum of two movements in the turret painter: for TANK the
 * whole turret moves back 0.9 px and the tube another 3, which makes 3.9 at full recoil. Change
 * them together.
 */
function mountGun(ctx: Surface2D, e: Unit, look: UnitLook, gun: TankGun, recoil: number): void {
  castTurretShadow(ctx, gun.shadow, gun.ringY, aimOnHull(e), gun.slide * recoil);
  mountTurret(ctx, gun.paint, look, 0, gun.ringY, aimOnHull(e), turretOptions);
}

/**
 * A missing or NaN recoil becomes 0. Without that, NaN would pass through min and max into every
 * coordinate that depends on it.
 */
function recoilOf(e: Unit): number {
  return Math.max(0, Math.min(1, e.recoil || 0));
}

/**
 * Moves the tank against the direction of its gun, before hull space is entered, so hull, tracks
 * and turret all rock together. With aim 0 and rock 0.8 the tank is drawn 0.8 px to the left. An
 * angle of 0 is kept; only a missing turret angle falls back to the hull's.
 */
function enterRockedHull(ctx: Surface2D, e: Unit, s: Point, rock: number): void {
  const aim = e.turretAngle ?? e.facingAngle;
  enterHull(ctx, e, s.x - Math.cos(aim) * rock, s.y - Math.sin(aim) * rock);
}

/** Both tracks with their lugs; `half` is half the length of a track. */
function drawTracks(
  ctx: Surface2D,
  e: Unit,
  { xl, xr, w }: Readonly<Runs>,
  half: number,
  lug: number,
  run: string,
  tread: string,
): void {
  ctx.fillStyle = run;
  ctx.fillRect(xl, -half, w, 2 * half);
  ctx.fillRect(xr, -half, w, 2 * half);
  // The lugs take no colour argument, so the tread colour has to be on the context before the
  // call.
  ctx.fillStyle = tread;
  tankLugs(ctx, xl, xr, w, half, treadPhase(e), lug);
  box(ctx, 'rgba(255,255,255,0.10)', xl, -half, 1.2, 2 * half);
  box(ctx, 'rgba(0,0,0,0.30)', xr + w - 1.2, -half, 1.2, 2 * half);
}

function drawTankHull(ctx: Surface2D, { col, lcol, sc }: UnitLook): void {
  // The skirts come before the hull, which covers their inner 0.6 px and leaves no gap.
  drawSkirt(ctx, sc.dcol, -10.4);
  drawSkirt(ctx, sc.dcol, 7.4);
  shape(ctx, col, -8, -11, -5.5, -14, 5.5, -14, 8, -11, 8, 13, -8, 13);
  // Repeats the hull's front corners and stops at y -5, so only the bow is lighter.
  shape(ctx, lcol, -8, -11, -5.5, -14, 5.5, -14, 8, -11, 8, -5, -8, -5);
  box(ctx, 'rgba(0,0,0,0.25)', -8, -5.4, 16, 0.8);
  disc(ctx, RING_SHADE, 0, 0, 7.9);
  lightFlanks(ctx, -8, -11, 16, 24, 0.17);
  box(ctx, sc.dcol, -2.6, -11.6, 5.2, 3.6);
  box(ctx, 'rgba(150,205,255,0.9)', -2, -11.6, 4, 0.9);
  drawGrille(ctx, -6.2);
  drawGrille(ctx, 1.2);
  box(ctx, '#2c2f33', 5.6, 11.4, 2.6, 2.4);
  box(ctx, '#0e1012', 6.2, 12, 1.4, 1.8);
  box(ctx, '#8a9098', -7.6, -3, 0.7, 14);
  box(ctx, '#ffe9a8', -6, -13, 1.7, 1.1);
  box(ctx, '#ffe9a8', 4.3, -13, 1.7, 1.1);
}

/** The shade of the ring that shows around a turret. */
const RING_SHADE = 'rgba(0,0,0,0.22)';

/** A side skirt over the inner half of a track, in three plates. */
function drawSkirt(ctx: Surface2D, dcol: string, x: number): void {
  box(ctx, dcol, x, -9, 3, 17);
  ctx.fillStyle = 'rgba(0,0,0,0.45)';
  ctx.fillRect(x, -3.6, 3, 0.6);
  ctx.fillRect(x, 2, 3, 0.6);
}

function drawGrille(ctx: Surface2D, x: number): void {
  box(ctx, '#1b1e22', x, 8, 5, 4);
  ctx.fillStyle = 'rgba(255,255,255,0.16)';
  for (let slat = 0; slat < 3; slat++) ctx.fillRect(x, 8.7 + 1.2 * slat, 5, 0.4);
}

function drawHeavyHull(ctx: Surface2D, { col, lcol, acol, sc }: UnitLook): void {
  drawSkirtPlates(ctx, -13.2, col, sc.dcol);
  drawSkirtPlates(ctx, 9.2, col, sc.dcol);
  shape(ctx, col, -10, -12, -6, -17, 6, -17, 10, -12, 10, 12, 7, 16, -7, 16, -10, 12);
  box(ctx, lcol, -8.4, -14, 16.8, 6);
  ctx.fillStyle = 'rgba(0,0,0,0.35)';
  for (let gap = 0; gap < 3; gap++) ctx.fillRect(-4.5 + 4.2 * gap, -14, 0.6, 6);
  ctx.fillStyle = 'rgba(0,0,0,0.20)';
  ctx.fillRect(-8.4, -12, 16.8, 0.5);
  ctx.fillRect(-8.4, -10, 16.8, 0.5);
  // Centred on y -2, the `ringY` of this tank's gun. If one moves, the other must follow.
  disc(ctx, RING_SHADE, 0, -2, 9.2);
  lightFlanks(ctx, -10, -12, 20, 24, 0.14);
  box(ctx, acol, -1.2, 5, 2.4, 10);
  box(ctx, 'rgba(0,0,0,0.45)', -1.2, 11.6, 2.4, 0.8);
  drawVent(ctx, -5.2);
  drawVent(ctx, 5.2);
  box(ctx, '#14171a', -3, -16.4, 6, 1.8);
  box(ctx, 'rgba(110,230,255,0.95)', -2.4, -16, 4.8, 0.8);
  box(ctx, '#ff5a4a', -6.4, 14.6, 1.8, 1);
  box(ctx, '#ff5a4a', 4.6, 14.6, 1.8, 1);
}

/** Three skirt plates over the inner part of a track. The middle one has the hull's colour. */
function drawSkirtPlates(ctx: Surface2D, x: number, col: string, dcol: string): void {
  for (let plate = 0; plate < 3; plate++) {
    // The plates start at -13, -4.2 and 4.6. Each is 8.2 long in a step of 8.8, so 0.6 px of track
    // shows between them.
    const y = -13 + 8.8 * plate;
    box(ctx, plate === 1 ? col : dcol, x, y, 4, 8.2);
    box(ctx, 'rgba(255,255,255,0.18)', x, y, 4, 0.7);
  }
}

/**
 * Here `x` is the middle of the vent, whereas a grille takes its left edge.
 */
function drawVent(ctx: Surface2D, x: number): void {
  shape(ctx, '#1b1e22', x - 2.8, 10.4, x - 1.5, 8, x + 1.5, 8, x + 2.8, 10.4, x + 1.5, 12.8, x - 1.5, 12.8);
  ctx.fillStyle = 'rgba(255,255,255,0.18)';
  for (let slat = 0; slat < 3; slat++) ctx.fillRect(x - 1.9, 9 + 1.2 * slat, 3.8, 0.4);
}
