import type { SlotColor } from '../../../match/world/match-setup';
import type { UnitType } from '../../../match/world/units';
import { box, disc, seg, shape } from '../brush';
import type { Surface2D, TurretArtOptions, TurretPainter } from '../types';
import { _drawTurret_PRISM_TANK, _drawTurret_TESLA_TANK } from './tesla-prism';
import {
  _drawTurret_BATTLESHIP,
  _drawTurret_BATTLESHIP_2,
  _drawTurret_DREADNOUGHT,
  _drawTurret_DREADNOUGHT_2,
} from './warship-mounts';

/*
 * Turrets in their own space: the origin is the ring's centre, the barrel points toward -y. Living vehicles, their
 * wrecks and turrets thrown off them are all drawn from here, so that a turret never changes its looks on the way.
 */

interface TurretRow {
  fn: TurretPainter;
  /** The second turret of a type that has two. */
  fn2?: TurretPainter;
  /** Of a type whose hull is drawn scaled. */
  scale?: number;
}

export const _TURRET_HELPERS: { readonly [type in UnitType]?: TurretRow } = {
  TANK: { fn: _drawTurret_TANK },
  HEAVY_TANK: { fn: _drawTurret_HEAVY_TANK },
  APC: { fn: _drawTurret_APC },
  ANTIAIR: { fn: _drawTurret_ANTIAIR },
  SCOUT: { fn: _drawTurret_SCOUT },
  TESLA_TANK: { fn: _drawTurret_TESLA_TANK },
  PRISM_TANK: { fn: _drawTurret_PRISM_TANK },
  MEGA_TANK: { fn: _drawTurret_MEGA_TANK_1, fn2: _drawTurret_MEGA_TANK_2, scale: 1.3 },
  BATTLESHIP: { fn: _drawTurret_BATTLESHIP, fn2: _drawTurret_BATTLESHIP_2 },
  DREADNOUGHT: { fn: _drawTurret_DREADNOUGHT, fn2: _drawTurret_DREADNOUGHT_2, scale: 1.15 },
};

/** A turret at rest in its own space, for wrecks and thrown turrets; a type without one is a charred lump. */
export function _drawTurretArt(ctx: Surface2D, type: UnitType, sc: SlotColor, r: number, turretIdx: number): void {
  const row = _TURRET_HELPERS[type];
  if (!row) {
    _drawTurretLump(ctx, r);
    return;
  }
  if (row.scale) ctx.scale(row.scale, row.scale);
  const painter = turretIdx === 2 && row.fn2 ? row.fn2 : row.fn;
  painter(ctx, sc.col, sc.lcol, sc.acol, sc);
}

const PLAIN_LUMP = 6;

export function _drawTurretLump(ctx: Surface2D, r: number): void {
  const half = 0.7 * (r > 0 ? r : PLAIN_LUMP);
  box(ctx, '#2a2522', -half, -half, 2 * half, 2 * half);
}

const STEEL = '#7b838c';
const STEEL_DARK = '#4a5058';
const MUZZLE = '#2a2e33';
const GUNMETAL = '#565d66';

// ---------------------------------------------------------------- angular turrets

/** A shell with its roof and cheeks, for a ring of radius r. */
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
    roof: scaled(-0.32, -0.62, 0.32, -0.62, 0.62, -0.2, 0.62, 0.62, -0.62, 0.62, -0.62, -0.2),
    litCheek: scaled(-0.42, -1, -0.32, -0.62, -0.62, -0.2, -0.98, -0.42),
    shadedCheek: scaled(0.42, -1, 0.32, -0.62, 0.62, -0.2, 0.98, -0.42),
  };
}

/** The body that the tank's and the land cruiser's turrets have in common. */
function drawShell(ctx: Surface2D, r: number, lcol: string, acol: string, outline: number, cupola: number): void {
  const shell = shellOf(r);
  box(ctx, '#23272c', -0.7 * r, 0.86 * r, 1.4 * r, 0.44 * r);
  for (let i = 0; i < 5; i++) box(ctx, '#8a9098', (-0.6 + 0.28 * i) * r, 0.94 * r, 0.06 * r, 0.34 * r);
  shape(ctx, lcol, ...shell.outline);
  ctx.strokeStyle = acol;
  ctx.lineWidth = outline;
  ctx.stroke();
  shape(ctx, 'rgba(0,0,0,0.32)', ...shell.roof);
  shape(ctx, 'rgba(255,255,255,0.16)', ...shell.litCheek);
  shape(ctx, 'rgba(0,0,0,0.20)', ...shell.shadedCheek);
  disc(ctx, acol, 0.36 * r, 0.34 * r, cupola * r);
  disc(ctx, 'rgba(0,0,0,0.45)', 0.36 * r, 0.34 * r, 0.6 * cupola * r);
}

function drawGunnersSight(ctx: Surface2D, r: number): void {
  box(ctx, '#2a2f35', -0.6 * r, -0.42 * r, 0.36 * r, 0.34 * r);
  box(ctx, 'rgba(150,215,255,0.9)', -0.56 * r, -0.42 * r, 0.28 * r, 0.1 * r);
}

/** A tube from its mantlet forward, lit down its left side; `y` is where it leaves the shell. */
function drawTube(ctx: Surface2D, x: number, y: number, length: number, width: number): void {
  const left = x - width / 2;
  box(ctx, STEEL, left, y - length, width, length);
  box(ctx, 'rgba(255,255,255,0.25)', left, y - length, 0.3 * width, length);
  box(ctx, 'rgba(0,0,0,0.25)', left + 0.72 * width, y - length, 0.28 * width, length);
}

/** The main battle tank's turret. */
export function _drawTurret_TANK(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  _sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const r = 7;
  const recoil = opts?.recoil ?? 0;
  if (recoil) ctx.translate(0, 0.9 * recoil);
  drawShell(ctx, r, lcol, acol, 0.9, 0.27);
  drawGunnersSight(ctx, r);
  seg(ctx, acol, 0.6, -0.62 * r, 0.7 * r, -0.9 * r, 1.7 * r);
  const slide = 3 * recoil;
  drawTube(ctx, 0, -r + slide, 13, 2.6);
  box(ctx, STEEL_DARK, -1.9, -r - 8.4 + slide, 3.8, 2.6);
  box(ctx, MUZZLE, -1.7, -r - 13 + slide, 3.4, 1.6);
  box(ctx, GUNMETAL, -3, -r - 0.6, 6, 2.4);
}

/** The heavy tank's: a slab between armour pods. */
export function _drawTurret_HEAVY_TANK(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const r = 10;
  const recoil = opts?.recoil ?? 0;
  if (recoil) ctx.translate(0, 1.3 * recoil);
  for (const side of [-1, 1]) drawArmourPod(ctx, side, sc.dcol);
  shape(ctx, lcol, -4, -10, 4, -10, 6.2, -6.5, 6.2, 7.5, 4.4, 11, -4.4, 11, -6.2, 7.5, -6.2, -6.5);
  ctx.strokeStyle = acol;
  ctx.lineWidth = 1.1;
  ctx.stroke();
  box(ctx, 'rgba(255,255,255,0.15)', -6, -6.5, 2.2, 14);
  box(ctx, 'rgba(0,0,0,0.22)', 3.8, -6.5, 2.2, 14);
  for (const y of [-3, 3.4]) box(ctx, 'rgba(0,0,0,0.22)', -6, y, 12, 0.6);
  ctx.strokeStyle = acol;
  ctx.lineWidth = 1.1;
  ctx.beginPath();
  ctx.moveTo(-2.6, 1.8);
  ctx.lineTo(0, -0.8);
  ctx.lineTo(2.6, 1.8);
  ctx.stroke();
  box(ctx, 'rgba(0,0,0,0.32)', -2.6, 5, 5.2, 3.4);
  disc(ctx, '#1d2126', 3.6, -5.6, 0.19 * r);
  const isBright = Math.sin(3.2 * (opts?.tick ?? 0)) > 0.6;
  disc(ctx, `rgba(120,230,255,${isBright ? 1 : 0.25})`, 3.6, -5.6, 1);
  disc(ctx, '#2a2f35', -3.4, -5.4, 1.7);
  disc(ctx, '#d0453a', -3.4, -5.8, 0.8);
  drawHeavyGun(ctx, r, 4.2 * recoil);
}

function drawArmourPod(ctx: Surface2D, side: number, dcol: string): void {
  const x = side < 0 ? -9 : 6;
  box(ctx, '#2a2e33', side < 0 ? -8.4 : 6, -9.4, 2.4, 3.4);
  for (let i = 0; i < 3; i++) box(ctx, '#0f1113', side < 0 ? -8 : 6.4, -9 + i, 1.6, 0.5);
  box(ctx, dcol, x, -5.4, 3, 11);
  box(ctx, 'rgba(255,255,255,0.18)', x, -5.4, 3, 0.8);
}

function drawHeavyGun(ctx: Surface2D, r: number, slide: number): void {
  const width = 3.888;
  drawTube(ctx, 0, -r + slide, 17, width);
  box(ctx, STEEL_DARK, -width / 2 - 0.5, -r - 9.4 + slide, width + 1, 3.2);
  box(ctx, MUZZLE, -width / 2 - 0.8, -r - 17 + slide, width + 1.6, 4.2);
  for (let i = 0; i < 3; i++) box(ctx, '#5d646c', -width / 2 - 0.8, -r - 16.3 + 1.2 * i + slide, width + 1.6, 0.45);
  box(ctx, GUNMETAL, -4, -r - 1, 8, 3);
  box(ctx, 'rgba(255,255,255,0.2)', -4, -r - 1, 2.4, 3);
}

// ---------------------------------------------------------------- the land cruiser's pair

/** Ring radius, tube length and width, and the outline's width, in the hull's own units. */
const FRONT = { r: 9, length: 13, width: 2.3, outline: 1.1, sight: true };
const REAR = { r: 7.5, length: 10, width: 1.9, outline: 0.9, sight: false };

/** The land cruiser's front turret; `recoil` is how far the tubes slide. */
export function _drawTurret_MEGA_TANK_1(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  _sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  drawTwinTurret(ctx, FRONT, lcol, acol, opts?.recoil ?? 0);
}

/** Its rear turret. */
export function _drawTurret_MEGA_TANK_2(
  ctx: Surface2D,
  _col: string,
  lcol: string,
  acol: string,
  _sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  drawTwinTurret(ctx, REAR, lcol, acol, opts?.recoil ?? 0);
}

function drawTwinTurret(
  ctx: Surface2D,
  { r, length, width, outline, sight }: typeof FRONT,
  lcol: string,
  acol: string,
  slide: number,
): void {
  if (slide) ctx.translate(0, 0.36 * slide);
  drawShell(ctx, r, lcol, acol, outline, 0.24);
  if (sight) drawGunnersSight(ctx, r);
  for (const x of [-0.34 * r, 0.34 * r]) {
    const tip = -r - length + slide;
    drawTube(ctx, x, -r + slide, length, width);
    box(ctx, STEEL_DARK, x - width / 2 - 0.4, tip + 0.45 * length, width + 0.8, 0.2 * length);
    box(ctx, MUZZLE, x - width / 2 - 0.5, tip, width + 1, 2.8);
    for (const slot of [0.7, 1.7]) box(ctx, '#5d646c', x - width / 2 - 0.5, tip + slot, width + 1, 0.4);
  }
  box(ctx, GUNMETAL, -0.62 * r, -r - 0.8, 1.24 * r, 2.6);
}

// ---------------------------------------------------------------- light mounts

/** The troop carrier's pintle gun. */
export function _drawTurret_APC(ctx: Surface2D): void {
  disc(ctx, '#444', 0, 0, 4);
  disc(ctx, '#5c5c5c', 0, 0, 2.5);
  strokeArc(ctx, 3.4, 'rgba(255,255,255,0.25)');
  box(ctx, '#666', -1.5, -3, 3, 4);
  box(ctx, '#888', -1, -8, 2, 6);
  box(ctx, 'rgba(255,255,255,0.25)', -1, -8, 0.6, 6);
}

/** The anti-air vehicle's: four barrels side by side, and a search dish. */
export function _drawTurret_ANTIAIR(ctx: Surface2D, _col: string, lcol: string, acol: string): void {
  const barrels = [-3.5, -1, 1, 3.5];
  disc(ctx, '#33373c', 0, 0, 8);
  disc(ctx, lcol, 0, 0, 6);
  strokeArc(ctx, 5.2, 'rgba(255,255,255,0.25)');
  disc(ctx, acol, 1.6, 2.4, 1.5);
  for (const x of barrels) box(ctx, '#555b62', x - 1, -7, 2, 4);
  for (const x of barrels) {
    box(ctx, '#8a9098', x - 0.6, -18, 1.2, 12);
    box(ctx, 'rgba(255,255,255,0.25)', x - 0.6, -18, 0.4, 12);
  }
  for (const x of barrels) box(ctx, MUZZLE, x - 0.9, -18, 1.8, 1.6);
  seg(ctx, '#88ff88', 0.8, 0, 5, 0, 7.6);
  ctx.beginPath();
  ctx.arc(0, 6, 4, 0.15 * Math.PI, 0.85 * Math.PI);
  ctx.stroke();
}

/** The scout car's pintle gun. */
export function _drawTurret_SCOUT(ctx: Surface2D, _col: string, lcol: string, _acol: string, sc?: SlotColor): void {
  disc(ctx, '#2b2f34', 0, -1, 2.3);
  ctx.strokeStyle = sc?.lcol ?? lcol;
  ctx.lineWidth = 0.7;
  ctx.stroke();
  box(ctx, '#5a6067', -0.9, -4, 1.8, 3.8);
  box(ctx, '#9aa1a8', -0.45, -9.2, 0.9, 5.4);
  box(ctx, '#22262a', -0.65, -9.9, 1.3, 1);
}

/** A highlight along the left of something round. */
export function strokeArc(ctx: Surface2D, r: number, paint: string): void {
  ctx.strokeStyle = paint;
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.arc(0, 0, r, 0.75 * Math.PI, 1.35 * Math.PI);
  ctx.stroke();
}
