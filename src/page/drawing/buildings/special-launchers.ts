/*
 * Paints two launchers whose look follows their ammunition and timers: a pit in which a drone
 * grows as the reload timer runs, and a box of tubes whose doors slide apart after a shot. Both
 * draw their ground plate in canvas coordinates, move the origin to the middle for the central
 * part, then restore and go back to canvas coordinates for the lamp and the edge details. Apart
 * from the cached pit gradient nothing is kept between frames; the doors' position is worked out
 * anew from the attack timer.
 */
import { getAttackRate } from '../../../match/combat/reload';
import { BDEF } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import { box, disc, fillDisc } from '../brush';
import { getCachedGradient } from '../gradients';
import { surface } from '../surface';
import type { BuildingLook, Surface2D } from '../types';
import { gfxPoly } from './primitives';

function drawBolts(ctx: Surface2D, sx: number, sy: number, W: number, H: number, colour: string): void {
  ctx.fillStyle = colour;
  // The far offset of 5 is the 3 px margin plus the bolt's own 2 px, which makes the margins equal
  // on both sides.
  for (const x of [sx + 3, sx + W - 5]) for (const y of [sy + 3, sy + H - 5]) ctx.fillRect(x, y, 2, 2);
}

function drawLamp(ctx: Surface2D, x: number, y: number, r: number, colour: string): void {
  ctx.fillStyle = colour;
  ctx.shadowColor = colour;
  ctx.shadowBlur = 5;
  fillDisc(ctx, x, y, r);
  // Without this reset the blur would carry over to whatever is drawn next.
  ctx.shadowBlur = 0;
}

// ---------------------------------------------------------------- the drone pit

const RESTOCK = BDEF.SHADOW_LAUNCHER.ammoReloadTime ?? 20;

/** The drone pit, in which the next drone can be seen growing. */
export function drawBuilding_SHADOW_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const isReady = (e.ammo ?? 0) > 0;
  // Ammunition in stock wins over the timer, so a full drone stays visible while another one is
  // being made. With a reload time of 20, an empty launcher whose timer stands at 5 gives 0.25.
  const done = isReady ? 1 : Math.min(1, e.ammoReloadTimer / RESTOCK);
  box(ctx, '#4a4a4a', sx + 1, sy + 1, W - 2, H - 2);
  box(ctx, '#3a3a3a', sx + 3, sy + 3, W - 6, H - 6);
  drawBolts(ctx, sx, sy, W, H, '#666');
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawPit(ctx, 0.32 * Math.min(W, H));
  if (done > 0.1) {
    ctx.globalAlpha = 0.4 + 0.5 * done;
    // The drone appears after the first tenth and reaches its full scale of 0.5 at 0.8; from there
    // only its opacity still rises. At 0.45 the scale is 0.25 and the opacity 0.625.
    drawDrone(ctx, 0.5 * Math.min(1, (done - 0.1) / 0.7));
    ctx.globalAlpha = alpha;
  }
  ctx.restore();
  ctx.fillStyle = '#ccaa00';
  // Stripes and gaps are 3 px each. The bound of W - 6 keeps the last stripe from passing the
  // right edge.
  for (let i = 0; i < W - 6; i += 6) {
    ctx.fillRect(sx + 3 + i, sy + 1, 3, 2);
    ctx.fillRect(sx + 3 + i, sy + H - 3, 3, 2);
  }
  drawLamp(ctx, sx + W - 6, sy + 5, 2.5, isReady ? '#00ff44' : '#ff2200');
}

function drawPit(ctx: Surface2D, r: number): void {
  // The key holds the radius in whole pixels, so pits that differ by less than a pixel can share
  // the gradient made for the first of them.
  ctx.fillStyle = getCachedGradient(`sl_pit_${Math.floor(r)}`, () => {
    const pit = ctx.createRadialGradient(-2, -2, 0, 0, 0, r);
    pit.addColorStop(0, '#1a1a1a');
    pit.addColorStop(0.8, '#111');
    pit.addColorStop(1, '#2a2a2a');
    return pit;
  });
  fillDisc(ctx, 0, 0, r);
  ctx.strokeStyle = '#555';
  ctx.lineWidth = 1.5;
  ctx.stroke();
  ctx.strokeStyle = '#666';
  ctx.lineWidth = 1;
  ctx.beginPath();
  ctx.moveTo(2 - r, 0);
  ctx.lineTo(r - 2, 0);
  ctx.moveTo(0, 2 - r);
  ctx.lineTo(0, r - 2);
  ctx.stroke();
}

function drawDrone(ctx: Surface2D, scale: number): void {
  // The scaling stays on the context, so the caller has to restore before it draws at normal size
  // again.
  ctx.scale(scale, scale);
  gfxPoly(
    ctx,
    [
      [0, -12],
      [-10, 8],
      [-6, 8],
      [0, 2],
      [6, 8],
      [10, 8],
    ],
    '#999',
  );
  disc(ctx, '#ff4444', 0, -6, 2);
}

// ---------------------------------------------------------------- the tactical launcher

/** Seconds from a launch until the doors are open and until they begin to close, and how long closing takes. */
const HATCH = { opened: 0.1, held: 0.85, closing: 0.55 };

/** The tactical launcher: its doors open for every launch, and a bar counts its missiles. */
export function drawBuilding_TACTICAL_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  _look: BuildingLook,
): void {
  const { ctx } = surface;
  const ammo = e.ammo ?? 0;
  const travel = hatchTravel(e);
  // Smooths the linear travel so that the doors start and stop gently: 0.25 becomes about 0.16,
  // while 0.5 stays 0.5.
  const open = travel * travel * (3 - 2 * travel);
  drawPad(ctx, sx, sy, W, H);
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2 - 1);
  ctx.rotate(-0.18);
  drawLaunchBox(ctx, 0.54 * W, 0.46 * H, open, ammo > 0);
  ctx.restore();
  drawStockBar(ctx, sx + 4, sy + H - 6, W - 8, ammo, e.ammoQueue);
  // Amber for open doors comes before the ammunition colours, so the last missile's launch shows
  // amber first and red once the doors have closed.
  drawLamp(ctx, sx + W - 6, sy + 5, 2.2, open > 0.05 ? '#ffaa22' : ammo > 0 ? '#00ff44' : '#ff2200');
}

/**
 * Turns the time left on the attack timer into time since the launch, then into a share from 0
 * (closed) to 1 (open). At a rate of 0.5 the period is 2: a timer of 1.5 means 0.5 has passed and
 * the doors are held open, and a timer of 0.875 means 1.125 has passed, which is halfway through
 * closing.
 */
function hatchTravel(e: Building): number {
  if (!(e.attackTimer > 0)) return 0;
  // A timer longer than the present period would give a negative time, so it counts as a launch at
  // this instant.
  const since = Math.max(0, 1 / getAttackRate(e) - e.attackTimer);
  if (since < HATCH.opened) return since / HATCH.opened;
  return since < HATCH.held ? 1 : Math.max(0, 1 - (since - HATCH.held) / HATCH.closing);
}

function drawPad(ctx: Surface2D, sx: number, sy: number, W: number, H: number): void {
  box(ctx, '#4a4e46', sx + 1, sy + 1, W - 2, H - 2);
  box(ctx, '#3a3e36', sx + 3, sy + 3, W - 6, H - 6);
  ctx.save();
  ctx.beginPath();
  ctx.rect(sx + 3, sy + 3, W - 6, 3);
  // Confines the slanted stripes to a 3 px strip, since the loop runs on past its right end.
  ctx.clip();
  for (let i = -6; i < W; i += 6) {
    const x = sx + 3 + i;
    gfxPoly(
      ctx,
      [
        [x, sy + 6],
        [x + 3, sy + 3],
        [x + 6, sy + 3],
        [x + 3, sy + 6],
      ],
      (i / 6) % 2 === 0 ? '#2f2e26' : '#6a6031',
    );
  }
  // Lifts the clip, without which the frame and the bolts would be cut down to the strip.
  ctx.restore();
  ctx.strokeStyle = '#5a5e52';
  ctx.lineWidth = 1;
  ctx.strokeRect(sx + 2.5, sy + 2.5, W - 5, H - 5);
  drawBolts(ctx, sx, sy, W, H, '#6a6e62');
}

function drawLaunchBox(ctx: Surface2D, w: number, h: number, open: number, isLoaded: boolean): void {
  const x = -w / 2;
  const y = -h / 2;
  box(ctx, 'rgba(0,0,0,0.30)', x + 1.5, y + 2, w, h);
  box(ctx, '#2e3a30', x, y, w, h);
  box(ctx, '#3c4a3e', x, y, w, 0.3 * h);
  box(ctx, '#232d24', x + 1.5, y + 1.5, w - 3, h - 3);
  if (open > 0.02) box(ctx, `rgba(255,150,60,${0.16 * open})`, x + 1.5, y + 1.5, w - 3, h - 3);
  const mouth = Math.max(1.4, 0.105 * w);
  for (const mx of [-w / 4, w / 4]) for (const my of [-h / 4, h / 4]) drawTubeMouth(ctx, mx, my, mouth, isLoaded);
  // At full opening each door has moved its own height plus 1 px. With h at 20 the slide is 11, so
  // the upper door ends 1 px above the box and the lower one starts 1 px below it. The tubes are
  // painted before the doors so that closed doors hide them.
  const slide = (0.5 * h + 1) * open;
  drawLeaf(ctx, x, y - slide, w, h / 2, '#46543f', -0.9 - slide, open);
  drawLeaf(ctx, x, slide, w, h / 2, '#3d4a37', -0.1 + slide, open);
  ctx.strokeStyle = '#20281f';
  ctx.lineWidth = 1;
  ctx.strokeRect(x, y, w, h);
}

function drawTubeMouth(ctx: Surface2D, x: number, y: number, r: number, isLoaded: boolean): void {
  disc(ctx, '#0e1109', x, y, r);
  ctx.strokeStyle = '#4a5442';
  ctx.lineWidth = 0.7;
  ctx.stroke();
  if (!isLoaded) return;
  disc(ctx, '#b8bcae', x, y, 0.62 * r);
  disc(ctx, '#cc3322', x, y, 0.28 * r);
}

/** One of the two doors; `lip` is the y of its lit inner edge. */
function drawLeaf(
  ctx: Surface2D,
  x: number,
  y: number,
  w: number,
  h: number,
  colour: string,
  lip: number,
  open: number,
): void {
  box(ctx, colour, x, y, w, h);
  for (const share of [0.25, 0.5, 0.75]) box(ctx, 'rgba(0,0,0,0.20)', x + share * w - 0.4, y + 1, 0.8, h - 2);
  box(ctx, `rgba(210,225,190,${0.25 + 0.45 * open})`, x, lip, w, 0.9);
  ctx.strokeStyle = '#20281f';
  ctx.lineWidth = 0.8;
  ctx.strokeRect(x, y, w, h);
}

/** Green cells for missiles that are ready, brown ones for those still being built. */
function drawStockBar(ctx: Surface2D, x: number, y: number, w: number, ready: number, queued: number): void {
  const room = BDEF.TACTICAL_LAUNCHER.maxAmmo ?? 10;
  const cell = w / room;
  box(ctx, '#14180f', x, y, w, 3);
  // The cap keeps cells inside the bar when ready and queued missiles together exceed the room.
  // With w at 40 and room for 10, a cell is 4 px with 3 px painted; 3 ready and 2 queued give
  // three green and two brown.
  for (let i = 0; i < Math.min(room, ready + queued); i++) {
    box(ctx, i < ready ? '#44ff88' : '#886600', x + i * cell + 0.5, y + 0.5, Math.max(1, cell - 1), 2);
  }
}
