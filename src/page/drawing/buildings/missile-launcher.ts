/*
 * Draws the silo afresh from its timers on each call. The entry function condenses the building
 * into a SiloState and moves the origin to the footprint's middle, so the painters need neither
 * the building nor its place on the map. They work from the ground up, through collar, control
 * box, stripe and mouth to tube and lid, and later parts cover earlier ones. The tube is skipped
 * while the lid hides it.
 */
import { SILO_DOOR_OPEN, siloReloadTime } from '../../../match/strikes/silo';
import type { Building } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { box, disc, fillDisc, oval } from '../brush';
import { ctxGrad } from '../gradients';
import { surface } from '../surface';
import type { BuildingLook, Surface2D } from '../types';
import { gfxPoly, type XY } from './primitives';

/*
 * The missile silo, seen from straight above. It has a collar around its mouth, a lid with its hinge in the east, and
 * in the west a control box that shows the silo's state. Places are pixels from the footprint's middle.
 */

const G_BASE = '#4d5f3a';
const G_LITE = '#62774a';
const G_HI = '#7d9460';
const G_DARK = '#38452b';

/**
 * Radius of the tube, and the distance of the lid's hinge from the middle. The two rings inside
 * the tube and the bright spot of its gradient are written as plain numbers that fit 17, so they
 * must follow a change.
 */
const TUBE = 17;
/** How long the tube glows after a launch. */
const GLOW_SECONDS = 1.1;
/** A lid open less than this counts as shut. */
const AJAR = 0.02;

/** The state in which the silo is drawn, computed from its timers. */
interface SiloState {
  /**
   * A missing or zero level counts as 1; above 4, the drawing stays that of level 4.
   */
  level: number;
  /** How far the lid is open, 0 to 1. */
  open: number;
  isLoaded: boolean;
  /** How strongly the tube glows: 1 at the launch, 0 once it is dark again. */
  heat: number;
  isReady: boolean;
  /**
   * Share of the reload that is done, 0 to 1; it is 0 throughout the launch sequence.
   */
  reloaded: number;
}

/** The missile silo. */
export function drawBuilding_MISSILE_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { bSC }: BuildingLook,
): void {
  const { ctx } = surface;
  const state = stateOf(e);
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawCollar(ctx, state.heat);
  drawControlBox(ctx, state);
  drawStripe(ctx, bSC);
  drawMouth(ctx, state.level);
  if (state.open > AJAR) drawTube(ctx, state);
  drawLid(ctx, state);
  ctx.restore();
}

function stateOf(e: Building): SiloState {
  const door = e.siloDoorT;
  // Time since the launch, negative before it. It means nothing when no launch is running, so the
  // fields below test `door` as well.
  const since = (door ?? 0) - SILO_DOOR_OPEN;
  const isReloading = e.attackTimer > 0;
  // For example, 0.55 s after the launch `heat` is 1 − 0.55 / 1.1 = 0.5, and with a quarter of the
  // reload time left `reloaded` is 0.75. The launch sequence takes precedence over the reload
  // timer.
  return {
    level: e.upgradeLevel || 1,
    open: Math.max(0, Math.min(1, e.doorOpen || 0)),
    isLoaded: door === undefined || since < 0,
    heat: door !== undefined && since >= 0 ? Math.max(0, 1 - since / GLOW_SECONDS) : 0,
    isReady: door === undefined && !isReloading,
    reloaded: door !== undefined ? 0 : isReloading ? Math.max(0, 1 - e.attackTimer / siloReloadTime(e)) : 1,
  };
}

/**
 * The corners go clockwise on the screen, which drawPlate needs to tell shaded edges from lit
 * ones. With r = 30, the straight sides are 30 px long and 15 px are cut off at each corner.
 */
function octagon(r: number, dx = 0, dy = 0): XY[] {
  const h = r / 2;
  const corners: XY[] = [
    [-h, -r],
    [h, -r],
    [r, -h],
    [r, h],
    [h, r],
    [-h, r],
    [-r, h],
    [-r, -h],
  ];
  return corners.map(([x, y]): XY => [x + dx, y + dy]);
}

/** A steel plate with a light rim, which is darkened where it faces down or to the right. */
function drawPlate(ctx: Surface2D, corners: readonly XY[], fill: string, bevel: number): void {
  // The outline stays the current path, and both the clip and the first stroke reuse it.
  gfxPoly(ctx, corners, fill);
  ctx.save();
  ctx.clip();
  // The clip removes the outer half of the stroke, so twice the width leaves `bevel` px visible.
  ctx.lineWidth = 2 * bevel;
  ctx.strokeStyle = 'rgba(255,255,255,0.20)';
  ctx.stroke();
  ctx.strokeStyle = 'rgba(0,0,0,0.38)';
  ctx.beginPath();
  let isDrawing = false;
  // Visits the first edge twice, so that a shaded line across the first corner has no gap.
  for (let i = 0; i <= corners.length; i++) {
    const from = corners[i % corners.length];
    const to = corners[(i + 1) % corners.length];
    // With clockwise corners, dy − dx is positive where an edge faces down or to the right. The
    // right side of an octagon, (30, −15) to (30, 15), gives 30 and is shaded; its top gives −30.
    // The upper right slant gives 0, and the margin keeps it light.
    const isShaded = to[1] - from[1] - (to[0] - from[0]) > 0.01;
    if (isShaded && !isDrawing) ctx.moveTo(...from);
    if (isShaded) ctx.lineTo(...to);
    isDrawing = isShaded;
  }
  ctx.stroke();
  ctx.restore();
}

function drawRivets(ctx: Surface2D, points: readonly XY[], r: number): void {
  const trace = (shift: number) => {
    ctx.beginPath();
    for (const [x, y] of points) {
      // Moving to the dot's own rim first keeps the path from joining neighbouring dots with
      // lines.
      ctx.moveTo(x + shift + r, y + shift);
      ctx.arc(x + shift, y + shift, r, 0, TAU);
    }
    ctx.fill();
  };
  ctx.fillStyle = 'rgba(0,0,0,0.45)';
  trace(0.4);
  ctx.fillStyle = G_HI;
  trace(0);
}

function drawCollar(ctx: Surface2D, heat: number): void {
  gfxPoly(ctx, octagon(30, 4, 5), 'rgba(0,0,0,0.30)');
  drawPlate(ctx, octagon(30), G_DARK, 2);
  drawPlate(ctx, octagon(26), G_BASE, 1.6);
  // The rivets sit in the corners between the two plates: |x| + |y| is 42 for them, while the
  // slanted edges run at 39 and 45.
  drawRivets(
    ctx,
    [
      [-21, -21],
      [21, -21],
      [-21, 21],
      [21, 21],
    ],
    1.3,
  );
  for (const [slot, flame] of [
    [21.5, 22.4],
    [-25.5, -24.6],
  ] as const) {
    box(ctx, '#262f1d', -7, slot, 14, 4);
    box(ctx, heat > 0.02 ? `rgba(255,150,40,${0.3 + 0.7 * heat})` : '#0f120b', -6, flame, 12, 2.2);
  }
}

const CELLS = 6;

function drawControlBox(ctx: Surface2D, { isReady, reloaded, open }: SiloState): void {
  const cabinet: XY[] = [
    [-29, -8],
    [-21, -8],
    [-21, 8],
    [-29, 8],
  ];
  drawPlate(ctx, cabinet, G_LITE, 1.2);
  ctx.fillStyle = '#12150d';
  ctx.fillRect(-27.8, -6.8, 4.2, 13.6);
  for (let i = 0; i < CELLS; i++) {
    // Cells light up from the bottom: at 0.5, the lower three are lit. The tiny margin keeps a
    // rounding error from darkening a cell that has just reached its share.
    const isLit = reloaded >= (i + 1) / CELLS - 1e-6;
    box(ctx, isLit ? (isReady ? '#35e06a' : '#e0a020') : '#2b3222', -27, 6 - 2 * (i + 1) + 0.4, 2.6, 1.2);
  }
  disc(ctx, '#15180f', -23.4, 0, 2.6);
  const lamp = lampColour(isReady, open);
  ctx.fillStyle = lamp;
  ctx.shadowColor = lamp;
  ctx.shadowBlur = 6;
  fillDisc(ctx, -23.4, 0, 1.7);
  // Without this reset, shapes painted later would glow as well.
  ctx.shadowBlur = 0;
}

/**
 * Green means ready, red not ready with the lid shut. While the lid is open the lamp blinks about
 * 2.2 times a second, and as it follows the match clock, it stands still whenever that does.
 */
function lampColour(isReady: boolean, open: number): string {
  if (isReady) return '#22ff55';
  if (open <= AJAR) return '#ff2a10';
  return Math.sin(14 * clock.gameTime) > 0 ? '#ffb020' : '#553a10';
}

function drawStripe(ctx: Surface2D, colours: SlotColor): void {
  box(ctx, colours.col, -12, -29.5, 24, 3.2);
  box(ctx, colours.lcol, -12, -29.5, 24, 1.1);
  ctx.strokeStyle = 'rgba(0,0,0,0.4)';
  ctx.lineWidth = 0.6;
  ctx.strokeRect(-12, -29.5, 24, 3.2);
}

function drawMouth(ctx: Surface2D, level: number): void {
  disc(ctx, 'rgba(0,0,0,0.3)', 1.5, 2, 21.5);
  disc(ctx, G_DARK, 0, 0, 21);
  ctx.fillStyle = level >= 4 ? '#1fb8e0' : '#d0a814';
  ctx.beginPath();
  ctx.arc(0, 0, 19.6, 0, TAU);
  // The inner arc runs backwards, which leaves a hole in the fill and so makes a ring.
  ctx.arc(0, 0, 17.4, TAU, 0, true);
  ctx.fill();
  ctx.fillStyle = '#1c1c1a';
  ctx.beginPath();
  // Odd twentieths only, so ten dark segments of 18° alternate with the ring's own colour.
  for (let i = 1; i < 20; i += 2) {
    const from = (i * TAU) / 20;
    ctx.moveTo(Math.cos(from) * 19.6, Math.sin(from) * 19.6);
    ctx.arc(0, 0, 19.6, from, from + TAU / 20);
    ctx.arc(0, 0, 17.4, from + TAU / 20, from, true);
    ctx.closePath();
  }
  ctx.fill();
  if (level < 2) return;
  ctx.strokeStyle = '#b0160c';
  ctx.lineWidth = 1.2;
  strokeRing(ctx, 20.6);
}

function strokeRing(ctx: Surface2D, r: number): void {
  ctx.beginPath();
  ctx.arc(0, 0, r, 0, TAU);
  ctx.stroke();
}

/** The missile in the tube, by level: its share of the tube's width, and the colours of body, shoulder and tip. */
const MISSILES = [
  { size: 0.38, body: '#c2c7cd', shoulder: '#ff4400', tip: '#e4e7ea' },
  { size: 0.44, body: '#838a92', shoulder: '#cc1100', tip: '#2b2e33' },
  { size: 0.58, body: '#3a4048', shoulder: '#c9a227', tip: '#23262b' },
  { size: 0.66, body: '#dfe3e8', shoulder: '#1fb8e0', tip: '#dfe3e8' },
] as const;

function drawTube(ctx: Surface2D, { level, isLoaded, heat }: SiloState): void {
  // This gradient can be cached because the tube is always centred on the origin. The glow further
  // down can't be, as its colours depend on `heat`.
  ctx.fillStyle = ctxGrad(ctx, 'ml_clam_pit', () => {
    const pit = ctx.createRadialGradient(-4.25, -4.25, 1.7, 0, 0, TUBE);
    pit.addColorStop(0, '#1d211a');
    pit.addColorStop(0.75, '#0c0e0b');
    pit.addColorStop(1, '#20261a');
    return pit;
  });
  fillDisc(ctx, 0, 0, TUBE);
  ctx.strokeStyle = 'rgba(255,255,255,0.07)';
  ctx.lineWidth = 0.8;
  strokeRing(ctx, 13.94);
  strokeRing(ctx, 10.54);
  if (isLoaded) drawMissile(ctx, level);
  if (heat <= 0.01) return;
  const glow = ctx.createRadialGradient(0, 0, 0, 0, 0, TUBE);
  glow.addColorStop(0, `rgba(255,240,190,${0.95 * heat})`);
  glow.addColorStop(0.5, `rgba(255,140,30,${0.75 * heat})`);
  glow.addColorStop(1, 'rgba(200,50,0,0)');
  disc(ctx, glow, 0, 0, TUBE);
}

function drawMissile(ctx: Surface2D, level: number): void {
  // Level 1 takes the first entry, with a radius of 0.38 × 17 = 6.46 px; level 4 and above take
  // the last, with 11.22 px.
  const { size, body, shoulder, tip } = MISSILES[Math.min(level, 4) - 1];
  const r = size * TUBE;
  disc(ctx, 'rgba(0,0,0,0.5)', 1.2, 1.6, r);
  disc(ctx, body, 0, 0, r);
  disc(ctx, shoulder, 0, 0, 0.78 * r);
  disc(ctx, tip, 0, 0, 0.64 * r);
  if (level >= 4) {
    ctx.fillStyle = '#e8261a';
    fillRound(ctx, 3, 0.26 * r, -Math.PI / 2, 1.1);
    ctx.fillStyle = '#f0a01c';
    fillRound(ctx, 6, 0.5 * r, 0, 0.8);
  }
  disc(ctx, 'rgba(255,255,255,0.35)', -0.2 * r, -0.22 * r, 0.2 * r);
  ctx.fillStyle = 'rgba(0,0,0,0.30)';
  ctx.beginPath();
  ctx.arc(0, 0, r, 0.15 * Math.PI, 0.85 * Math.PI);
  ctx.arc(0, 0, 0.55 * r, 0.85 * Math.PI, 0.15 * Math.PI, true);
  ctx.fill();
}

/** `count` dots, evenly spaced around the middle. */
function fillRound(ctx: Surface2D, count: number, reach: number, first: number, r: number): void {
  for (let i = 0; i < count; i++) {
    const angle = first + (i * TAU) / count;
    fillDisc(ctx, Math.cos(angle) * reach, Math.sin(angle) * reach, r);
  }
}

/** The lid turns about its eastern edge; seen from above, it narrows as it opens. */
function drawLid(ctx: Surface2D, { level, open }: SiloState): void {
  // Full opening is 84.6° rather than 90°, so `k` ends at about 0.094 and a sliver of the lid
  // stays visible.
  const angle = open * 0.47 * Math.PI;
  const k = Math.cos(angle);
  // Keeps the hinged edge in place, as x + TUBE × k is always TUBE. Half open, `k` is about 0.74
  // and the lid's middle has moved 4.4 px east.
  const x = TUBE - TUBE * k;
  if (open > AJAR) {
    oval(
      ctx,
      `rgba(0,0,0,${0.28 * open})`,
      Math.min(22, x + 4 + 6 * open),
      4,
      Math.max(3, TUBE * k) + 2 + 5 * open,
      16,
    );
  }
  ctx.strokeStyle = '#9aa38a';
  ctx.lineWidth = 1.6;
  ctx.beginPath();
  for (const side of [-1, 1]) {
    ctx.moveTo(13, 15 * side);
    ctx.lineTo(x + 4 * k, 10 * side);
  }
  ctx.stroke();
  ctx.save();
  ctx.translate(x, 0);
  ctx.scale(Math.max(0.09, k), 1);
  drawLidFace(ctx, level);
  ctx.restore();
  if (open > AJAR) box(ctx, G_DARK, x + TUBE * k - 0.5, -12, 1.8 + 2.2 * Math.sin(angle), 24);
  box(ctx, '#2a3120', 15.5, -9, 4, 18);
  box(ctx, G_HI, 15.5, -9, 4, 1.2);
}

/**
 * Paints the face as if the lid were shut; the caller's scaling narrows it. Its radius of 17.4
 * covers the tube and meets the inner edge of the striped ring.
 */
function drawLidFace(ctx: Surface2D, level: number): void {
  const quarter = (from: number, fill: string) => {
    ctx.fillStyle = fill;
    ctx.beginPath();
    ctx.moveTo(0, 0);
    ctx.arc(0, 0, 17.4, from, from + Math.PI / 2);
    ctx.fill();
  };
  disc(ctx, G_LITE, 0, 0, 17.4);
  quarter(Math.PI, 'rgba(255,255,255,0.16)');
  quarter(0, 'rgba(0,0,0,0.20)');
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.8;
  strokeRing(ctx, 12);
  const rivets = Array.from({ length: 8 }, (_, j): XY => {
    const angle = 0.39 + (j * Math.PI) / 4;
    return [Math.cos(angle) * 14.6, Math.sin(angle) * 14.6];
  });
  drawRivets(ctx, rivets, 1);
  if (level >= 4) drawSplitterEmblem(ctx);
  else if (level === 3) drawTrefoil(ctx);
  else {
    box(ctx, G_DARK, -4, -1.2, 8, 2.4);
    box(ctx, G_HI, -4, -1.2, 8, 0.8);
  }
}

function drawSplitterEmblem(ctx: Surface2D): void {
  for (const [r, fill] of [
    [9.6, '#10161a'],
    [8.6, '#1fb8e0'],
    [5.4, '#10161a'],
  ] as const) {
    disc(ctx, fill, 0, 0, r);
  }
  ctx.fillStyle = '#ff3322';
  fillRound(ctx, 3, 2.7, -Math.PI / 2, 1.5);
  ctx.fillStyle = '#10161a';
  // A reach of 7 is the middle of the blue ring, which spans 5.4 to 8.6. The smaller amber dots go
  // on top and leave a dark rim.
  fillRound(ctx, 6, 7, Math.PI / 6, 1.2);
  ctx.fillStyle = '#ffb020';
  fillRound(ctx, 6, 7, Math.PI / 6, 0.75);
}

function drawTrefoil(ctx: Surface2D): void {
  disc(ctx, '#ffcc00', 0, 0, 7.5);
  ctx.fillStyle = '#111';
  // Three blades, 120° apart and 1 radian wide, with the first pointing up. The yellow disc
  // painted afterwards cuts off their inner tips.
  for (const angle of [-Math.PI / 2, Math.PI / 6, (5 * Math.PI) / 6]) {
    ctx.beginPath();
    ctx.moveTo(0, 0);
    ctx.arc(0, 0, 6, angle - 0.5, angle + 0.5);
    ctx.fill();
  }
  disc(ctx, '#ffcc00', 0, 0, 1.92);
  disc(ctx, '#111', 0, 0, 1.08);
}
