import { MEGA_REAR_DEAD } from '../../../match/combat/mounts';
import type { HeavyUnit, Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { box, disc, oval, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, TurretArtOptions, TurretPainter, UnitLook } from '../types';
import { aimOnHull, enterHull, LUG_STEP, mountTurret, TREAD_STEPS, tankLugs, treadStep } from './hull';
import { drawStill, type ShipPainter } from './ship-pictures';
import { castTurretShadow, TURRET_SHADOWS } from './turret-shadows';
import { drawTurret_MEGA_TANK_1, drawTurret_MEGA_TANK_2 } from './turrets';

/** World pixels per unit of the drawing. Everything below is in the drawing's units. */
const SCALE = 1.3;

const FRONT_RING = -11;
const REAR_RING = 8.5;

/** Filled anew for every turret. */
const turretOptions: TurretArtOptions = {};

/** Where the hull is drawn: the unit's position, moved by the recoil of both guns. */
const hull: Point = { x: 0, y: 0 };

/**
 * The land cruiser with two turrets. Each gun's recoil pushes the hull back along the gun's line of fire. Most of the
 * art never changes and comes from pictures.
 */
export function drawUnit_MEGA_TANK(e: HeavyUnit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const front = Math.min(1, e.recoil || 0);
  const rear = Math.min(1, e.recoil2 || 0);
  const frontAim = e.turretAngle ?? e.facingAngle;
  const rearAim = e.armament.turretAngle2 ?? e.facingAngle + Math.PI;
  hull.x = s.x - Math.cos(frontAim) * 1.3 * front - Math.cos(rearAim) * 0.9 * rear;
  hull.y = s.y - Math.sin(frontAim) * 1.3 * front - Math.sin(rearAim) * 0.9 * rear;
  drawStill(e, hull, look, HULLS[treadStep(e)]);
  enter(ctx, e);
  drawCells(ctx, e, look);
  castTurretShadow(ctx, TURRET_SHADOWS.MEGA_REAR, REAR_RING, rearAim - e.facingAngle, 3.3 * rear);
  ctx.restore();
  drawTurret(ctx, e, look, REAR, rearAim - e.facingAngle, 2.4 * rear);
  enter(ctx, e);
  castTurretShadow(ctx, TURRET_SHADOWS.MEGA_FRONT, FRONT_RING, aimOnHull(e), 4.1 * front);
  ctx.restore();
  drawTurret(ctx, e, look, FRONT, aimOnHull(e), 3 * front);
}

/** Saves the surface and moves into the drawing's own space. */
function enter(ctx: Surface2D, e: Unit): void {
  ctx.save();
  enterHull(ctx, e, hull.x, hull.y);
  ctx.scale(SCALE, SCALE);
}

/** Turns and scales a painter's art for pictures, in which the nose points toward +x. */
function inPicture(paint: ShipPainter): ShipPainter {
  return (ctx, look) => {
    ctx.rotate(Math.PI / 2);
    ctx.scale(SCALE, SCALE);
    paint(ctx, look);
  };
}

/** A painter of the hull for each step of the tracks. */
const HULLS = Array.from({ length: TREAD_STEPS }, (_, step) =>
  inPicture((ctx, look) => {
    drawRunningGear(ctx, look, (step * LUG_STEP) / TREAD_STEPS);
    drawHull(ctx, look);
    drawRings(ctx);
    drawWaist(ctx, look);
    drawRearDeck(ctx, look);
  }),
);

const FRONT = makeTurret(FRONT_RING, drawTurret_MEGA_TANK_1);
const REAR = makeTurret(REAR_RING, drawTurret_MEGA_TANK_2);

function makeTurret(ringY: number, painter: TurretPainter) {
  return { ringY, painter, paint: inPicture((ctx, { col, lcol, acol, sc }) => painter(ctx, col, lcol, acol, sc)) };
}

/** The `ring` for `drawStill`: large enough for a turret with its barrels to fit in the picture. */
const TURRET_REACH = 24;

/** Draws a turret from its picture, unless its barrels are sliding. */
function drawTurret(ctx: Surface2D, e: Unit, look: UnitLook, turret: typeof FRONT, turn: number, slide: number): void {
  const { ringY, painter, paint } = turret;
  if (surface.noTurret) return;
  if (slide === 0) {
    drawStill(e, hull, look, paint, -ringY * SCALE, turn, TURRET_REACH);
    return;
  }
  turretOptions.recoil = slide;
  enter(ctx, e);
  mountTurret(ctx, painter, look, 0, ringY, turn, turretOptions);
  ctx.restore();
}

function drawRunningGear(ctx: Surface2D, { sc }: UnitLook, phase: number): void {
  box(ctx, 'rgba(0,0,0,0.35)', -20, -27, 40, 54);
  ctx.fillStyle = '#1d1d1d';
  ctx.fillRect(-19, -26, 8, 52);
  ctx.fillRect(11, -26, 8, 52);
  ctx.fillStyle = '#0b0b0b';
  tankLugs(ctx, -19, 11, 8, 26, phase, 2);
  box(ctx, 'rgba(255,255,255,0.10)', -19, -26, 1, 52);
  box(ctx, 'rgba(0,0,0,0.30)', 18, -26, 1, 52);
  box(ctx, '#141414', -11.8, -26, 0.8, 52);
  box(ctx, '#141414', 11, -26, 0.8, 52);
  for (const x of [-19.8, 12.8]) {
    box(ctx, sc.dcol, x, -19, 7, 37);
    for (const y of [-11.6, -4.2, 3.2, 10.6]) box(ctx, 'rgba(0,0,0,0.45)', x, y, 7, 0.5);
    box(ctx, 'rgba(255,255,255,0.12)', x, -19, 7, 0.6);
  }
}

function drawHull(ctx: Surface2D, { col, lcol, sc }: UnitLook): void {
  shape(ctx, col, -11, -21, -7.5, -26.5, 7.5, -26.5, 11, -21, 11, 25, -11, 25);
  shape(ctx, lcol, -11, -21, -7.5, -26.5, 7.5, -26.5, 11, -21, 9.4, -17.4, -9.4, -17.4);
  box(ctx, 'rgba(0,0,0,0.18)', -9.4, -18.3, 18.8, 0.9);
  box(ctx, 'rgba(255,255,255,0.13)', -11, -21, 3, 46);
  box(ctx, 'rgba(0,0,0,0.22)', 8, -21, 3, 46);
  for (const x of [-7, -2.1, 2.8]) {
    box(ctx, sc.dcol, x, -25, 4.2, 3);
    box(ctx, 'rgba(255,255,255,0.18)', x, -25, 4.2, 0.5);
  }
  box(ctx, sc.dcol, -2.2, -21.4, 4.4, 2.8);
  box(ctx, 'rgba(140,200,255,0.75)', -1.6, -21.2, 3.2, 0.7);
  box(ctx, '#ffe9a8', -8.2, -25.4, 1.3, 0.9);
  box(ctx, '#ffe9a8', 6.9, -25.4, 1.3, 0.9);
}

/** The turrets' rings, and two stops: the rear turret can't aim between them. */
function drawRings(ctx: Surface2D): void {
  disc(ctx, 'rgba(0,0,0,0.30)', 0, FRONT_RING, 10.2);
  disc(ctx, 'rgba(0,0,0,0.30)', 0, REAR_RING, 8.6);
  for (const side of [-1, 1]) {
    const angle = -Math.PI / 2 + side * MEGA_REAR_DEAD;
    box(ctx, '#c9a23a', Math.cos(angle) * 8.9 - 1, REAR_RING + Math.sin(angle) * 8.9 - 1, 2, 2);
  }
}

/** Storage boxes between the turrets. */
function drawWaist(ctx: Surface2D, { sc }: UnitLook): void {
  for (const x of [-9.6, 5.6]) {
    box(ctx, sc.dcol, x, -1.6, 4, 2.6);
    box(ctx, 'rgba(255,255,255,0.18)', x, -1.6, 4, 0.5);
  }
}

function drawRearDeck(ctx: Surface2D, { acol }: UnitLook): void {
  for (const x of [-10, 6]) {
    box(ctx, '#1b1e22', x, 17.6, 4, 6.4);
    for (let slat = 0; slat < 4; slat++) box(ctx, 'rgba(255,255,255,0.10)', x, 18.6 + 1.5 * slat, 4, 0.5);
  }
  box(ctx, '#2c2f33', 8.4, 23.6, 2.4, 2);
  box(ctx, '#20242a', -5.2, 17.2, 10.4, 7.6);
  box(ctx, acol, -5.2, 17.2, 10.4, 0.7);
}

const CELLS = 4;

/** The exhaust while the tank moves, and the missiles on the rear deck. */
function drawCells(ctx: Surface2D, e: HeavyUnit, { moving }: UnitLook): void {
  if (moving) oval(ctx, 'rgba(100,80,50,0.32)', 9.6, 29, 2.8, 5.5);
  for (let i = 0; i < CELLS; i++) {
    const x = -3.75 + 2.5 * i;
    const isLoaded = i < (e.armament.samAmmo || 0);
    disc(ctx, isLoaded ? '#8a9199' : '#07090b', x, 21.2, 1.05);
    if (isLoaded) box(ctx, '#d23a2a', x - 0.45, 20.75, 0.9, 0.9);
  }
}
