import type { SlotColor } from '../../../match/world/match-setup';
import type { UnitTable, UnitType } from '../../../match/world/units';
import { box, disc, fillOutline, seg } from '../brush';
import type { Surface2D, TurretArtOptions, TurretPainter } from '../types';
import { drawTurret_PRISM_TANK, drawTurret_TESLA_TANK } from './tesla-prism';
import { drawSleeve, drawTube, GUNMETAL, lightArc, MUZZLE, SLOT, STEEL_DARK } from './turret-parts';
import {
  drawTurret_BATTLESHIP,
  drawTurret_BATTLESHIP_2,
  drawTurret_DREADNOUGHT,
  drawTurret_DREADNOUGHT_2,
} from './warship-mounts';

/*
 * Turrets in their own space: the origin is the ring's centre, the barrel points toward -y. These painters draw the
 * turrets of living vehicles and of wrecks, and turrets that are thrown off. So a turret looks the same before and
 * after its vehicle is destroyed.
 */

interface TurretRow {
  fn: TurretPainter;
  /** The second turret of a type that has two. */
  fn2?: TurretPainter;
  /** The scale at which the type's hull is drawn; absent for 1. */
  scale?: number;
}

export const TURRET_HELPERS: UnitTable<{ turreted: true; body: 'tracks' | 'wheels' | 'hull' }, TurretRow> = {
  TANK: { fn: drawTurret_TANK },
  HEAVY_TANK: { fn: drawTurret_HEAVY_TANK },
  APC: { fn: drawTurret_APC },
  ANTIAIR: { fn: drawTurret_ANTIAIR },
  SCOUT: { fn: drawTurret_SCOUT },
  TESLA_TANK: { fn: drawTurret_TESLA_TANK },
  PRISM_TANK: { fn: drawTurret_PRISM_TANK },
  MEGA_TANK: { fn: drawTurret_MEGA_TANK_1, fn2: drawTurret_MEGA_TANK_2, scale: 1.3 },
  BATTLESHIP: { fn: drawTurret_BATTLESHIP, fn2: drawTurret_BATTLESHIP_2 },
  DREADNOUGHT: { fn: drawTurret_DREADNOUGHT, fn2: drawTurret_DREADNOUGHT_2, scale: 1.15 },
};

/**
 * Draws a turret at rest in its own space, for wrecks and thrown turrets. A type without a turret gets a charred lump.
 */
export function drawTurretArt(ctx: Surface2D, type: UnitType, sc: SlotColor, r: number, turretIdx: number): void {
  const row = TURRET_HELPERS[type];
  if (!row) {
    drawTurretLump(ctx, r);
    return;
  }
  if (row.scale) ctx.scale(row.scale, row.scale);
  const painter = turretIdx === 2 && row.fn2 ? row.fn2 : row.fn;
  painter(ctx, sc.col, sc.lcol, sc.acol, sc);
}

const PLAIN_LUMP = 6;

function drawTurretLump(ctx: Surface2D, r: number): void {
  const half = 0.7 * (r > 0 ? r : PLAIN_LUMP);
  box(ctx, '#2a2522', -half, -half, 2 * half, 2 * half);
}

// ---------------------------------------------------------------- angular turrets

/** A turret's body with its roof and cheeks, for a ring of radius r. */
interface Shell {
  outline: number[];
  roof: number[];
  litCheek: number[];
  shadedCheek: number[];
}

/** Kept for as long as the game runs: turrets are drawn hundreds of times a second. */
const shells = new Map<number, Shell>();

function shellOf(r: number): Shell {
  let shell = shells.get(r);
  if (!shell) shells.set(r, (shell = buildShell(r)));
  return shell;
}

function buildShell(r: number): Shell {
  const scaled = (...corners: number[]) => corners.map((value) => value * r);
  return {
    outline: scaled(-0.42, -1, 0.42, -1, 0.98, -0.42, 1, 0.55, 0.72, 1.06, -0.72, 1.06, -1, 0.55, -0.98, -0.42),
    roof: scaled(-0.32, -0.6, 0.32, -0.6, 0.68, -0.22, 0.68, 0.5, 0.5, 0.74, -0.5, 0.74, -0.68, 0.5, -0.68, -0.22),
    litCheek: scaled(-0.42, -1, -0.32, -0.6, -0.68, -0.22, -0.98, -0.42),
    shadedCheek: scaled(0.42, -1, 0.32, -0.6, 0.68, -0.22, 0.98, -0.42),
  };
}

/** The body that the tank's and the land cruiser's turrets have in common. */
function drawShell(ctx: Surface2D, r: number, lcol: string, acol: string, outline: number, cupola: number): void {
  const shell = shellOf(r);
  box(ctx, '#23272c', -0.7 * r, 0.86 * r, 1.4 * r, 0.46 * r);
  ctx.fillStyle = '#8a9098';
  for (let i = 0; i < 5; i++) ctx.fillRect((-0.6 + 0.28 * i) * r, 0.94 * r, 0.08 * r, 0.34 * r);
  fillOutline(ctx, lcol, shell.outline);
  ctx.strokeStyle = acol;
  ctx.lineWidth = outline;
  ctx.stroke();
  fillOutline(ctx, 'rgba(0,0,0,0.32)', shell.roof);
  fillOutline(ctx, 'rgba(255,255,255,0.16)', shell.litCheek);
  fillOutline(ctx, 'rgba(0,0,0,0.20)', shell.shadedCheek);
  disc(ctx, acol, 0.32 * r, 0.32 * r, cupola * r);
  disc(ctx, 'rgba(0,0,0,0.45)', 0.32 * r, 0.32 * r, 0.62 * cupola * r);
}

function drawGunnersSight(ctx: Surface2D, r: number): void {
  box(ctx, '#23272c', -0.56 * r, -0.38 * r, 0.34 * r, 0.36 * r);
  box(ctx, 'rgba(165,220,255,0.95)', -0.52 * r, -0.38 * r, 0.26 * r, 0.12 * r);
}

/** A gunmetal bar across the front of the turret; the tubes slide in it. */
function drawMantlet(ctx: Surface2D, r: number, width: number, depth: number): void {
  box(ctx, GUNMETAL, -width / 2, -r - 0.8, width, depth);
  box(ctx, 'rgba(255,255,255,0.18)', -width / 2, -r - 0.8, 0.3 * width, depth);
}

/** The main battle tank's turret. */
export function drawTurret_TANK(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const r = 7;
  const recoil = opts?.recoil ?? 0;
  if (recoil) ctx.translate(0, 0.9 * recoil);
  drawShell(ctx, r, lcol, acol, 0.9, 0.27);
  drawGunnersSight(ctx, r);
  seg(ctx, acol, 0.5, -0.62 * r, 0.66 * r, -0.84 * r, 1.6 * r);
  drawMantlet(ctx, r, 6, 2.4);
  const tip = drawTube(ctx, 0, -r, 13, 2.6, 3 * recoil);
  drawSleeve(ctx, STEEL_DARK, 0, tip + 4.4, 2.6, 0.5, 2.4);
  drawSleeve(ctx, MUZZLE, 0, tip, 2.6, 0.3, 1.5);
}

/** The ring's radius, and outlines that fit it. */
const HEAVY_RING = 10;
const HEAVY_OUTLINE = [-4, -10, 4, -10, 6.2, -6.5, 6.2, 7.5, 4.4, 11, -4.4, 11, -6.2, 7.5, -6.2, -6.5];
const HEAVY_LIT = [-4, -10, -2.4, -10, -4, -6, -4, 7.2, -2.8, 11, -4.4, 11, -6.2, 7.5, -6.2, -6.5];
const HEAVY_SHADED = [4, -10, 2.4, -10, 4, -6, 4, 7.2, 2.8, 11, 4.4, 11, 6.2, 7.5, 6.2, -6.5];

/** The heavy tank's turret: a slab between armour pods. */
export function drawTurret_HEAVY_TANK(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const recoil = opts?.recoil ?? 0;
  if (recoil) ctx.translate(0, 1.3 * recoil);
  drawPods(ctx, -9.2, sc.dcol);
  drawPods(ctx, 6, sc.dcol);
  fillOutline(ctx, lcol, HEAVY_OUTLINE);
  ctx.strokeStyle = acol;
  ctx.lineWidth = 1.1;
  ctx.stroke();
  fillOutline(ctx, 'rgba(255,255,255,0.15)', HEAVY_LIT);
  fillOutline(ctx, 'rgba(0,0,0,0.22)', HEAVY_SHADED);
  drawHeavyRoof(ctx, acol, isSightLit(opts?.tick ?? 0));
  drawMantlet(ctx, HEAVY_RING, 8, 3);
  const width = 3.888;
  const tip = drawTube(ctx, 0, -HEAVY_RING, 17, width, 4.2 * recoil);
  drawSleeve(ctx, STEEL_DARK, 0, tip + 7, width, 0.4, 3);
  drawSleeve(ctx, MUZZLE, 0, tip, width, 0.8, 4);
  ctx.fillStyle = SLOT;
  for (let i = 0; i < 3; i++) ctx.fillRect(-width / 2 - 0.8, tip + 0.7 + 1.1 * i, width + 1.6, 0.45);
}

/** The heavy tank's sight blinks. Nothing else on the tank moves by itself. */
export function isSightLit(tick: number): boolean {
  return Math.sin(3.2 * tick) > 0.6;
}

/** A smoke-grenade pod with an armour pod behind it, both to the right of `x`. */
function drawPods(ctx: Surface2D, x: number, dcol: string): void {
  box(ctx, '#2a2e33', x + 0.3, -9.2, 2.6, 3.4);
  ctx.fillStyle = '#8a9098';
  for (let i = 0; i < 3; i++) ctx.fillRect(x + 0.55 + 0.8 * i, -8.9, 0.5, 1.2);
  box(ctx, dcol, x, -5.4, 3.2, 11);
  box(ctx, 'rgba(255,255,255,0.22)', x, -5.4, 3.2, 0.8);
}

function drawHeavyRoof(ctx: Surface2D, acol: string, isLensBright: boolean): void {
  ctx.fillStyle = 'rgba(0,0,0,0.22)';
  ctx.fillRect(-5.8, -3, 11.6, 0.5);
  ctx.fillRect(-5.8, 3.6, 11.6, 0.5);
  ctx.strokeStyle = acol;
  ctx.lineWidth = 1.2;
  ctx.beginPath();
  ctx.moveTo(-2.6, 1.9);
  ctx.lineTo(0, -0.7);
  ctx.lineTo(2.6, 1.9);
  ctx.stroke();
  box(ctx, 'rgba(0,0,0,0.32)', -2.6, 5, 5.2, 3.6);
  disc(ctx, '#1d2126', 3.2, -5.2, 0.19 * HEAVY_RING);
  disc(ctx, isLensBright ? 'rgba(120,230,255,1)' : 'rgba(120,230,255,0.25)', 3.2, -5.2, 1.05);
  box(ctx, '#23272c', -4.6, -6.6, 3, 3);
  box(ctx, '#e0503f', -4.2, -6.6, 2.2, 0.9);
}

// ---------------------------------------------------------------- the land cruiser's pair

/** Ring radius, tube length and width, and the outline's width, in the hull's own units. */
const FRONT = { r: 9, length: 13, width: 2.3, outline: 1.1, sight: true };
const REAR = { r: 7.5, length: 10, width: 1.9, outline: 0.9, sight: false };

/** The land cruiser's front turret; `recoil` is how far the tubes slide. */
export function drawTurret_MEGA_TANK_1(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  drawTwinTurret(ctx, FRONT, lcol, acol, opts?.recoil ?? 0);
}

/** The land cruiser's rear turret. */
export function drawTurret_MEGA_TANK_2(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  drawTwinTurret(ctx, REAR, lcol, acol, opts?.recoil ?? 0);
}

function drawTwinTurret(ctx: Surface2D, gun: typeof FRONT, lcol: string, acol: string, slide: number): void {
  const { r } = gun;
  if (slide) ctx.translate(0, 0.36 * slide);
  drawShell(ctx, r, lcol, acol, gun.outline, 0.24);
  if (gun.sight) drawGunnersSight(ctx, r);
  drawMantlet(ctx, r, 1.24 * r, 2.6);
  drawTwinTube(ctx, gun, -0.34 * r, slide);
  drawTwinTube(ctx, gun, 0.34 * r, slide);
}

function drawTwinTube(ctx: Surface2D, { r, length, width }: typeof FRONT, x: number, slide: number): void {
  const tip = drawTube(ctx, x, -r, length, width, slide);
  drawSleeve(ctx, STEEL_DARK, x, tip + 0.42 * length, width, 0.35, 0.18 * length);
  drawSleeve(ctx, MUZZLE, x, tip, width, 0.5, 2.8);
  ctx.fillStyle = SLOT;
  ctx.fillRect(x - width / 2 - 0.5, tip + 0.7, width + 1, 0.4);
  ctx.fillRect(x - width / 2 - 0.5, tip + 1.7, width + 1, 0.4);
}

// ---------------------------------------------------------------- light mounts

/** The troop carrier's pintle gun. */
export function drawTurret_APC(ctx: Surface2D): void {
  disc(ctx, '#444', 0, 0, 4);
  disc(ctx, '#5c5c5c', 0, 0, 2.5);
  lightArc(ctx, 3.4);
  box(ctx, '#666', -1.5, -3, 3, 4);
  box(ctx, '#888', -1, -8, 2, 6);
  box(ctx, 'rgba(255,255,255,0.25)', -1, -8, 0.6, 6);
}

/** Where the anti-air vehicle's four barrels lie side by side. */
const BARRELS = [-3.5, -1, 1, 3.5];

/** The anti-air vehicle's turret: four barrels, and a search dish at the back. */
export function drawTurret_ANTIAIR(ctx: Surface2D, _col: string, lcol: string, acol: string): void {
  disc(ctx, '#33373c', 0, 0, 8);
  disc(ctx, lcol, 0, 0, 6);
  lightArc(ctx, 5.2);
  disc(ctx, acol, 1.6, 2.4, 1.5);
  for (const x of BARRELS) box(ctx, '#555b62', x - 1, -7, 2, 4);
  for (const x of BARRELS) {
    box(ctx, '#8a9098', x - 0.6, -18, 1.2, 12);
    box(ctx, 'rgba(255,255,255,0.25)', x - 0.6, -18, 0.4, 12);
  }
  for (const x of BARRELS) box(ctx, MUZZLE, x - 0.9, -18, 1.8, 1.6);
  seg(ctx, '#88ff88', 0.8, 0, 5, 0, 7.6);
  ctx.beginPath();
  ctx.arc(0, 6, 4, 0.15 * Math.PI, 0.85 * Math.PI);
  ctx.stroke();
}

/** The scout car's pintle gun. */
export function drawTurret_SCOUT(ctx: Surface2D, _col: string, lcol: string, _acol: string, sc?: SlotColor): void {
  disc(ctx, '#2b2f34', 0, -1, 2.3);
  ctx.strokeStyle = sc?.lcol ?? lcol;
  ctx.lineWidth = 0.7;
  ctx.stroke();
  box(ctx, '#5a6067', -0.9, -4, 1.8, 3.8);
  box(ctx, '#9aa1a8', -0.45, -9.2, 0.9, 5.4);
  box(ctx, '#22262a', -0.65, -9.9, 1.3, 1);
}
