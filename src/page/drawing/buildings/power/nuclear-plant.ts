/*
 * Draws the nuclear plant, from a picture if drawPlantPicture manages it and otherwise from canvas
 * shapes. The shapes go down from back to front: slab, towers, turbine building, dome, pipes, then
 * steam and lights. Their places hang on the footprint's width and height, mostly measured up from
 * its lower edge, so parts that meet must share the same offsets. The upgrade level adds rings,
 * glow, steam and sparks, and the game clock drives the movement.
 */
import type { Building } from '../../../../match/world/entity';
import { TAU } from '../../../../match/world/numbers';
import { clock } from '../../../../match/world/state';
import { box, disc, fillDisc, oval, seg } from '../../brush';
import { nuclearPlantFrames, nuclearPlantSprites } from '../../sprites/sets';
import { surface } from '../../surface';
import type { BuildingLook, Surface2D } from '../../types';
import { gfxPoly, type XY } from '../primitives';
import { drawPlantPicture } from './picture';

/* Places are pixels from the footprint's top-left corner. The art is grey for every side. */

/** Two cooling towers, a turbine building and the containment dome with its glow. */
export function drawBuilding_NUCLEAR_PLANT(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  // Advances eight frames for each unit of the tick: 2.3 gives frame 18.
  const frame = Math.floor(8 * clock.animTick);
  const look = { key: 'np_sh', size: 150, up: 85, dx: 3, dy: 0, inner: 18, outer: 82.5, dark: 0.4 };
  const { anim } = nuclearPlantFrames;
  // Returns before the save below, so there is no canvas state to undo.
  if (drawPlantPicture(ctx, e, anim, nuclearPlantSprites.loaded, frame, sx + W / 2, sy + H / 2, look)) return;
  const level = e.upgradeLevel || 1;
  const towers: Tower[] = [
    { x: 0.28 * W, base: H - 16, width: 20, height: 36 },
    { x: 0.55 * W, base: H - 13, width: 19, height: 34 },
  ];
  ctx.save();
  ctx.translate(sx, sy);
  drawSlab(ctx, W, H);
  for (const tower of towers) drawCoolingTower(ctx, tower, level);
  drawTurbineBuilding(ctx, H - 28);
  drawDome(ctx, W - 12, H - 26, level);
  drawPipes(ctx, W, H, level);
  drawSteam(ctx, towers, level);
  const { gameTime: t } = clock;
  oval(
    ctx,
    `rgba(255,255,255,${0.08 + 0.05 * Math.sin(2 * t)})`,
    BLOCK.x + BLOCK.w / 2,
    H - 28 + BLOCK.d / 2 - 4 + 1.5 * Math.sin(3.2 * t + 0.7),
    2,
    3,
  );
  // The power lamp, at the foot of the turbine building's left-hand front wall.
  const lampY = H - 28 + 0.75 * BLOCK.d + BLOCK.h - 2.2;
  disc(ctx, e.powered ? '#00ff88' : '#ff3333', BLOCK.x + BLOCK.w / 4, lampY, 1.3);
  // Sparks need both level 3 and power, whereas the dome's glow depends on the level alone.
  if (level >= 3 && e.powered) drawSparks(ctx, W - 12, H - 26);
  ctx.restore();
  ctx.globalAlpha = alpha;
}

function drawSlab(ctx: Surface2D, W: number, H: number): void {
  const shadow: XY[] = [
    [8, H - 8],
    [W / 2 + 6, H],
    [W + 4, H - 8],
    [0.55 * W + 16, H - 42],
    [0.28 * W - 4, H - 47],
    [9, H - 18],
  ];
  gfxPoly(ctx, shadow, 'rgba(0,0,0,0.18)');
  // The corners of a flat diamond 16 px deep. The two faces below it reuse the front edges,
  // shifted 4 px down, to give the slab its thickness.
  const [front, right, back, left]: XY[] = [
    [W / 2, H - 5],
    [W - 2, H - 13],
    [W / 2, H - 21],
    [2, H - 13],
  ];
  gfxPoly(ctx, [front, right, back, left], '#5a5a5a');
  gfxPoly(ctx, [front, right, [W - 2, H - 9], [W / 2, H - 1]], '#404040');
  gfxPoly(ctx, [front, left, [2, H - 9], [W / 2, H - 1]], '#484848');
  // Spreads six marks over the width: 80 gives a step of 11. In each mark the black covers the
  // right half of the yellow, and each sits 1 px higher than the one before.
  const step = Math.floor((W - 10) / 6);
  for (let i = 0; i < 6; i++) {
    box(ctx, '#ccaa00', 4 + i * step, H - 12 - i, 4, 2);
    box(ctx, '#111', 6 + i * step, H - 12 - i, 2, 2);
  }
}

/**
 * The x is the tower's middle line, base the height of its foot on the canvas, and width its full
 * width at the foot.
 */
interface Tower {
  x: number;
  base: number;
  width: number;
  height: number;
}

/** Narrow at the waist, half in the light and half in the shade. */
function drawCoolingTower(ctx: Surface2D, { x, base, width, height }: Tower, level: number): void {
  // Canvas y grows downwards, so the top is the smaller number. A base of H - 16 and a height of
  // 36 put the top at H - 52 and the waist at H - 35.8.
  const top = base - height;
  const waist = top + 0.45 * height;
  const foot = width / 2;
  const narrow = 0.32 * width;
  const rim = 0.42 * width;
  // One outline is mirrored by the sign of side. Each half closes along the middle line, so the
  // light and dark halves meet there.
  for (const side of [-1, 1]) {
    ctx.fillStyle = side < 0 ? '#8a8a90' : '#6a6a70';
    ctx.beginPath();
    ctx.moveTo(x + side * foot, base);
    // The control points next to the waist lie straight below and above it, so the two curves join
    // without a kink.
    ctx.bezierCurveTo(x + side * foot, base - 0.25 * height, x + side * narrow, waist + 2, x + side * narrow, waist);
    ctx.bezierCurveTo(x + side * narrow, waist - 2, x + side * rim, top + 4, x + side * rim, top);
    ctx.lineTo(x, top);
    ctx.lineTo(x, base);
    ctx.closePath();
    ctx.fill();
  }
  oval(ctx, '#a0a0a5', x, top, rim + 1, 3);
  oval(ctx, '#1a1a22', x, top, rim - 1, 2);
  oval(ctx, '#606068', x, base, foot + 1, 2.5);
  if (level < 2) return;
  seg(ctx, '#9a9aa0', 1, x - narrow - 0.5, waist, x + narrow + 0.5, waist);
  if (level < 3) return;
  // Keeps the shadow settings from spilling over to whatever is drawn next.
  ctx.save();
  ctx.shadowBlur = 6;
  ctx.shadowColor = 'rgba(100,255,100,0.4)';
  ctx.strokeStyle = 'rgba(100,255,100,0.2)';
  ctx.beginPath();
  ctx.ellipse(x, top, rim, 2.5, 0, 0, TAU);
  ctx.stroke();
  ctx.restore();
}

/** The turbine building: its left corner, width, depth and height. */
const BLOCK = { x: 3, w: 18, d: 11, h: 15 };

/**
 * The y is that of the roof's back corner. The walls reuse the roof's front edges, moved down by
 * the building's height.
 */
function drawTurbineBuilding(ctx: Surface2D, y: number): void {
  const { x, w, d, h } = BLOCK;
  const left: XY = [x, y + d / 2];
  const front: XY = [x + w / 2, y + d];
  const right: XY = [x + w, y + d / 2];
  const down = ([px, py]: XY): XY => [px, py + h];
  gfxPoly(ctx, [left, [x + w / 2, y], right, front], '#4e4e56');
  gfxPoly(ctx, [left, front, down(front), down(left)], '#3e3e46');
  gfxPoly(ctx, [front, right, down(right), down(front)], '#333340');
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  for (let k = 0; k < 4; k++) {
    const vent = y + d / 2 + 2 + 3 * k;
    ctx.moveTo(x + 2, vent);
    ctx.lineTo(x + w / 2 - 2, vent + d / 2 - 1);
  }
  ctx.stroke();
  box(ctx, '#3a3a42', x + w / 2 - 2, y + d / 2 - 2, 4, 2);
  drawRadiationSign(ctx, x + 0.75 * w, y + d / 2 + h / 2);
}

function drawRadiationSign(ctx: Surface2D, x: number, y: number): void {
  disc(ctx, '#ccaa00', x, y, 3);
  disc(ctx, '#111', x, y, 1.2);
  ctx.fillStyle = '#ccaa00';
  // The blades are 120 degrees apart and about 40 degrees wide. They have the disc's own yellow,
  // so they show by cutting the black middle into three parts.
  for (const angle of [-Math.PI / 2, Math.PI / 6, (5 * Math.PI) / 6]) {
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.arc(x, y, 3, angle - 0.35, angle + 0.35);
    ctx.closePath();
    ctx.fill();
  }
}

/**
 * The radius also sets where the main pipe ends and how widely the sparks circle, so those follow
 * when it changes.
 */
const DOME_R = 9;

/** The strength of the reactor's glow, and the reach of its halo in px, by level. */
const GLOW = [0.3, 0.3, 0.5, 0.7];
/**
 * Levels index the table directly. The first two entries aren't used, because drawDome returns
 * below level 2 before it reads them.
 */
const HALO = [0, 0, 10, 18];

function drawDome(ctx: Surface2D, x: number, y: number, level: number): void {
  box(ctx, '#808088', x - DOME_R, y + 6, 2 * DOME_R, 8);
  oval(ctx, '#606068', x, y + 14, 10, 2.5);
  ctx.fillStyle = '#b0b0b8';
  ctx.beginPath();
  // From PI to TAU the arc runs over the top, which leaves the upper half of the circle.
  ctx.arc(x, y + 7, DOME_R, Math.PI, TAU);
  ctx.fill();
  oval(ctx, '#9a9aa2', x, y + 7, DOME_R, 2.5);
  ctx.fillStyle = 'rgba(255,255,255,0.1)';
  ctx.beginPath();
  ctx.ellipse(x - 2, y + 3, 3.6, 4.5, -0.3, Math.PI, TAU);
  ctx.fill();
  // Runs from 0 to 1, so the window goes fully dark once a cycle and at level 3 peaks at an
  // opacity of 0.7.
  const pulse = 0.5 + 0.5 * Math.sin(2.5 * clock.gameTime);
  ctx.fillStyle = `rgba(40,220,40,${(GLOW[level] ?? 0.3) * pulse})`;
  ctx.fillRect(x - 2, y + 8, 4, 3);
  if (level < 2) return;
  ctx.save();
  ctx.shadowColor = '#33ff33';
  ctx.shadowBlur = HALO[level] ?? 10;
  oval(ctx, `rgba(50,255,50,${0.12 * pulse})`, x, y + 5, 11, 9);
  ctx.restore();
}

function drawPipes(ctx: Surface2D, W: number, H: number, level: number): void {
  const { x, w, d } = BLOCK;
  // Must match the height passed to drawTurbineBuilding, or the pipes come away from its walls.
  const y = H - 28;
  const from: XY = [x + w, y + d / 2 + 6];
  // The dome's left edge: its middle is at W - 12, so the pipe ends at W - 21.
  const to: XY = [W - 12 - DOME_R, H - 16];
  seg(ctx, '#666', 2.2, ...from, ...to);
  seg(ctx, '#585858', 1.5, x + w / 2 + 3, y + 2, 0.55 * W, H - 13);
  if (level >= 2) seg(ctx, '#555', 1.2, x + w / 2 - 1, y + 1, 0.28 * W, H - 16);
  disc(ctx, '#777', ...from, 1.5);
  fillDisc(ctx, ...to, 1.5);
}

/**
 * A puff over a tower: its shift aside and up, how strongly it moves up and down, its radii, its share of the steam's
 * opacity, and the lowest level that has it.
 */
type Puff = readonly [dx: number, up: number, bob: number, rx: number, ry: number, share: number, level: number];

/**
 * One list for each tower, in the order of the towers array; a further tower would need its own
 * list and its own sway.
 */
const PUFFS: readonly (readonly Puff[])[] = [
  [
    [0, 2, 1, 7, 9, 1, 1],
    [2, 11, 0.7, 5, 7, 0.65, 1],
    [3, 18, 0.5, 4, 5, 0.4, 2],
    [-1, 25, 0.3, 4, 5, 0.3, 3],
  ],
  [
    [0, 2, 1, 7, 8, 1, 1],
    [-1, 10, 0.6, 5, 6, 0.65, 1],
    [-2, 16, 0.4, 4, 5, 0.4, 2],
    [1, 22, 0.3, 3, 4, 0.3, 3],
  ],
];

const STEAM = [0.14, 0.14, 0.19, 0.24];

function drawSteam(ctx: Surface2D, towers: readonly Tower[], level: number): void {
  const t = clock.gameTime;
  // Each tower sways up to 3 px at its own speed. Scaled by bob, the lowest puff moves the full 3
  // px and the highest 0.9.
  const sways = [3 * Math.sin(1.8 * t), 3 * Math.sin(2.3 * t + 1.2)];
  const strength = STEAM[level] ?? 0.14;
  towers.forEach(({ x, base, height }, i) => {
    for (const [dx, up, bob, rx, ry, share, from] of PUFFS[i]) {
      if (level < from) continue;
      // At level 2 a puff with a share of 0.65 has an opacity of 0.19 * 0.65, about 0.12.
      oval(ctx, `rgba(255,255,255,${strength * share})`, x + dx, base - height - up + bob * sways[i], rx, ry);
    }
  });
}

/** The sparks circle the dome. */
function drawSparks(ctx: Surface2D, x: number, y: number): void {
  for (let k = 0; k < 4; k++) {
    // A step of 1.6 is close to a quarter turn, so the four sparks are spread almost evenly. The
    // orbit is an oval, 12 px wide and 4 px high from its middle, and each spark brightens twice a
    // round.
    const q = 4 * clock.gameTime + 1.6 * k;
    box(
      ctx,
      `rgba(100,255,100,${Math.max(0, 0.3 + 0.3 * Math.sin(2 * q))})`,
      x + (DOME_R + 3) * Math.cos(q) - 0.7,
      y + 6 + 4 * Math.sin(q) - 0.7,
      1.4,
      1.4,
    );
  }
}
