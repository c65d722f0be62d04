/*
 * Draws three towers and the ring of dots that shows a missile stock. Each tower moves the origin
 * to its middle, paints the mount, and then rotates the context to the last attack angle, so the
 * weapon helpers can use fixed coordinates. The muzzle flash belongs to that rotated frame and has
 * to come before the restore. Gradients are kept under string keys, which makes the key part of
 * the drawing: it must contain every value that varies the gradient.
 */
import { BDEF } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { box, disc, fillDisc, oval, seg } from '../brush';
import { ctxGrad } from '../gradients';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { drawTurretFlash } from './muzzle-flash';
import { gfxPoly, gfxRR } from './primitives';

/*
 * Three towers on concrete, each a fixed mount in the side's colour with a weapon that turns on it. Places are pixels
 * from the footprint's middle; on the turning part x runs along the barrels.
 */

/** Where the gun turret and the two anti-air towers point before their first shot, in radians. */
export const GUN_REST = Math.PI / 2;
/**
 * Canvas angles grow clockwise, so this points up and to the right, while the gun's rest points
 * straight down.
 */
export const SKY_REST = -Math.PI / 4;

/** A gradient of two shades along a line, made once for each surface. */
function shade(ctx: Surface2D, key: string, x0: number, y0: number, x1: number, y1: number, from: string, to: string) {
  // The callback is there for a key the surface doesn't have yet. Calls that share a key therefore
  // have to pass the same line and shades, or the later ones get the first one's gradient.
  return ctxGrad(ctx, key, () => {
    const gradient = ctx.createLinearGradient(x0, y0, x1, y1);
    gradient.addColorStop(0, from);
    gradient.addColorStop(1, to);
    return gradient;
  });
}

// ---------------------------------------------------------------- the gun turret

/** The barrels by level: the y of each, and their thickness. */
const GUN_BARRELS = [
  { at: [0], thickness: 2.6 },
  { at: [-2.6, 2.6], thickness: 2.2 },
  { at: [-4, 0, 4], thickness: 1.9 },
];

export function drawBuilding_GUN_TURRET(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawGunMount(ctx, C);
  // The nullish test matters here: an angle of 0 is a real direction, to the right, and must not
  // fall back to the rest position.
  ctx.rotate(e.lastAttackAngle ?? GUN_REST);
  oval(ctx, 'rgba(0,0,0,0.3)', 1, 2, 8, 6);
  disc(ctx, '#4a5259', 0, 0, 5);
  gfxRR(ctx, -6, -5, 12, 10, 1.5, shade(ctx, 'nt_rws', -5, -5, 5, 5, '#8d939a', '#4a5057'));
  box(ctx, '#2a2e32', -4, -6.8, 5, 2.6);
  box(ctx, C.acc, -2.8, -6.3, 1.6, 1.6);
  box(ctx, '#5a6166', -5.5, 3.5, 7, 2.6);
  // A level of 0 counts as 1, and a level beyond the table gets the three barrels of the last row.
  const { at, thickness } = GUN_BARRELS[(e.upgradeLevel || 1) - 1] ?? GUN_BARRELS[2];
  for (const y of at) drawBarrel(ctx, y, thickness);
  // The barrels end at x = 20, and at[0] is the y of the first one, which is 0 for a single barrel
  // and -2.6 for a pair.
  drawTurretFlash(ctx, e, 21, at[0], 7);
  ctx.restore();
}

function drawGunMount(ctx: Surface2D, C: BuildingPalette): void {
  oval(ctx, 'rgba(0,0,0,0.28)', 3, 4, 17, 14);
  gfxRR(ctx, -15, -15, 30, 30, 4, shade(ctx, 'nt_tower', -15, -15, 15, 15, '#6b7064', '#353a31'));
  gfxRR(ctx, -12, -12, 24, 24, 3, shade(ctx, 'nt_tower_top', -12, -12, 12, 12, '#8a9082', '#4d5348'));
  ctx.strokeStyle = C.mid;
  ctx.lineWidth = 2;
  ctx.beginPath();
  ctx.roundRect(-10, -10, 20, 20, 2.5);
  ctx.stroke();
  ctx.fillStyle = '#8a9080';
  for (const x of [-13, 13]) for (const y of [-13, 13]) fillDisc(ctx, x, y, 1.1);
  box(ctx, '#3a3f3a', -14, 9, 6, 4);
  box(ctx, '#e9c23a', -13.4, 9.6, 4.8, 1);
}

function drawBarrel(ctx: Surface2D, y: number, thickness: number): void {
  const top = y - thickness / 2;
  // The gradient runs across the barrel between fixed y values, so both the place and the
  // thickness belong in the key. Without them a second barrel would be painted with shades that
  // lie beside it.
  const key = `nt_bar|${y}|${thickness}`;
  box(ctx, shade(ctx, key, 0, top, 0, top + thickness, '#9aa0a6', '#4d5257'), 5, top, 15, thickness);
  box(ctx, '#2b3034', 17.4, top - 0.6, 2.6, thickness + 1.2);
  box(ctx, 'rgba(0,0,0,0.5)', 19.4, y - 0.18 * thickness, 0.6, 0.36 * thickness);
}

// ---------------------------------------------------------------- the anti-air turret

/** The anti-air turret: a gatling beside its radome. */
export function drawBuilding_AA_TURRET(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawRoundMount(ctx, C);
  ctx.rotate(e.lastAttackAngle ?? SKY_REST);
  oval(ctx, 'rgba(0,0,0,0.3)', 1, 2, 9, 7);
  gfxRR(ctx, -8, -6, 13, 12, 2, shade(ctx, 'nt_aa_drum', -7, -6, 7, 6, '#d8dbd8', '#8a8f8c'));
  drawRadome(ctx);
  // Three barrels at level 1, four at level 2 and five at level 3.
  drawGatling(ctx, 2 + (e.upgradeLevel || 1));
  drawTurretFlash(ctx, e, 19, 0, 7);
  ctx.restore();
}

function drawRoundMount(ctx: Surface2D, C: BuildingPalette): void {
  oval(ctx, 'rgba(0,0,0,0.28)', 3, 4, 17, 13);
  oval(ctx, shade(ctx, 'nt_aa_pad', -15, -13, 15, 13, '#5c6152', '#2f332b'), 0, 0, 15.5, 13);
  oval(ctx, shade(ctx, 'nt_aa_deck', -12, -10, 12, 10, '#767c69', '#404539'), 0, 0, 12.5, 10.5);
  ctx.strokeStyle = C.mid;
  ctx.lineWidth = 1.8;
  // Strokes the deck's edge, whose path is still current from the oval before it.
  ctx.stroke();
  ctx.fillStyle = '#8a9080';
  for (const side of [-1, 1]) {
    fillDisc(ctx, 13.5 * side, 0, 1);
    fillDisc(ctx, 0, 11.5 * side, 1);
  }
}

function drawRadome(ctx: Surface2D): void {
  disc(ctx, 'rgba(0,0,0,0.25)', -1.5, 1.2, 5.2);
  ctx.fillStyle = ctxGrad(ctx, 'nt_radome', () => {
    // The bright centre is set off to the upper left of the dome. It lies in the rotated frame, so
    // the highlight turns with the turret.
    const dome = ctx.createRadialGradient(-4.32, -1.82, 0.52, -2.5, 0, 5.2);
    dome.addColorStop(0, '#ffffff');
    dome.addColorStop(0.7, '#d5d8d6');
    dome.addColorStop(1, '#8d9290');
    return dome;
  });
  fillDisc(ctx, -2.5, 0, 5.2);
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.4;
  ctx.stroke();
}

/** The distance between two barrels, px. */
const PITCH = 1.6;

function drawGatling(ctx: Surface2D, count: number): void {
  const width = count * PITCH;
  box(ctx, '#3a3f44', 4, -width / 2 - 0.8, 5.85, width + 1.6);
  for (let i = 0; i < count; i++) {
    // Centres the row on the axis: three barrels lie at -1.6, 0 and 1.6, four at -2.4, -0.8, 0.8
    // and 2.4.
    const y = (i - (count - 1) / 2) * PITCH;
    const metal = shade(ctx, `nt_aa_gun|${y}`, 0, y - 0.8, 0, y + 0.8, '#b0b6bc', '#5b6166');
    box(ctx, metal, 4, y - 0.64, 13, 1.28);
  }
  box(ctx, '#2b3034', 15.4, -width / 2 - 0.4, 1.6, width + 0.8);
}

// ---------------------------------------------------------------- the missile tower

/** The missile tower: its radar, and canisters in which the loaded missiles can be seen. */
export function drawBuilding_SAM_TOWER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  const ammo = e.ammo ?? 0;
  // Level 1 has two canisters, level 2 three, and from level 3 on there are four.
  const canisters = Math.min(4, 1 + (e.upgradeLevel || 1));
  // Spreads the canisters evenly about the axis. Two lie at -2.9 and 2.9; the step of 5.8 leaves
  // 0.8 px between canisters 5 px wide.
  const canisterAt = (i: number) => (i - (canisters - 1) / 2) * 5.8;
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawSquarePad(ctx, W, H, C);
  drawTrackingRadar(ctx, W, H, C);
  // A second save, so that the rotation can be undone while the origin stays in the middle for the
  // stock ring, whose first dot must remain at the top.
  ctx.save();
  ctx.rotate(e.lastAttackAngle ?? SKY_REST);
  oval(ctx, 'rgba(0,0,0,0.3)', 2, 3, 17, 13);
  disc(ctx, '#3a3f44', 0, 0, 9);
  gfxRR(ctx, -11, -9, 16, 18, 2, shade(ctx, 'nt_sam_frame', -10, -9, 10, 9, '#8d938a', '#4a5046'));
  // A missile is shown for each round up to the number of canisters; the ring counts the whole
  // stock.
  for (let i = 0; i < canisters; i++) drawCanister(ctx, canisterAt(i), i < ammo);
  box(ctx, C.mid, -11, -9, 3, 18);
  drawTurretFlash(ctx, e, 25, canisterAt(0), 10);
  ctx.restore();
  drawStockRing(ctx, ammo, BDEF.SAM_TOWER.maxAmmo ?? 8, Math.min(W, H) / 2 - 3);
  ctx.restore();
}

function drawSquarePad(ctx: Surface2D, W: number, H: number, C: BuildingPalette): void {
  const x = -W / 2;
  const y = -H / 2;
  oval(ctx, 'rgba(0,0,0,0.28)', 4, 5, W / 2, H / 2.4);
  // The gradient spans the whole footprint, so its width and height are part of the key.
  box(ctx, shade(ctx, `sam_pad|${W}|${H}`, x, y, -x, -y, '#5c6152', '#2f332b'), x, y, W, H);
  const deck = shade(ctx, `sam_deck|${W}|${H}`, x + 5, y + 4, -x - 5, -y - 4, '#767c69', '#404539');
  box(ctx, deck, x + 5, y + 4, W - 10, H - 8);
  box(ctx, C.mid, x + 5, y + 4, W - 10, 3);
  ctx.strokeStyle = 'rgba(0,0,0,0.4)';
  ctx.lineWidth = 1;
  ctx.strokeRect(x, y, W, H);
  ctx.fillStyle = '#8a9080';
  // The far offset of 7 is the 3 px margin plus the plate's own 4 px.
  for (const px of [x + 3, -x - 7]) for (const py of [y + 3, -y - 7]) ctx.fillRect(px, py, 4, 4);
}

function drawTrackingRadar(ctx: Surface2D, W: number, H: number, C: BuildingPalette): void {
  box(ctx, '#4a5259', -W / 2 + 3, 4, 8, 5);
  box(ctx, '#3a3f44', -W / 2 + 4, 5, 6, 3);
  seg(ctx, '#2a2a2a', 0.5, -W / 2 + 7, 9, -W / 2 + 12, H / 2 - 15);
  ctx.save();
  ctx.translate(-W / 2 + 12, H / 2 - 12);
  // The array sways 0.3 radians, about 17 degrees, to either side of its middle direction. It
  // follows the clock and not the launcher's angle, which is why it is drawn before the rotation.
  ctx.rotate(-Math.PI / 4 + 0.3 * Math.sin(0.4 * clock.gameTime));
  box(ctx, 'rgba(0,0,0,0.3)', 0, -6, 3, 14);
  box(ctx, '#4a4f54', -2.5, -2, 5, 4);
  box(ctx, shade(ctx, 'nt_sam_array', 0, -7, 0, 7, '#c9cdd0', '#7c8286'), -1, -7, 3, 14);
  box(ctx, C.acc, 1.4, -6.2, 0.8, 12.4);
  ctx.restore();
}

function drawCanister(ctx: Surface2D, y: number, isLoaded: boolean): void {
  // The canister reaches from x = -9 to 23. The missile's tip ends at 23 as well, level with the
  // mouth.
  box(ctx, shade(ctx, `nt_sam_can|${y}`, 0, y - 2.5, 0, y + 2.5, '#6b7166', '#383d34'), -9, y - 2.5, 32, 5);
  if (!isLoaded) return;
  box(ctx, '#dfe3e8', -7, y - 1.6, 27, 3.2);
  gfxPoly(
    ctx,
    [
      [20, y - 1.6],
      [23, y],
      [20, y + 1.6],
    ],
    '#c0392b',
  );
  box(ctx, '#8e959c', -7, y - 2.5, 1.2, 5);
}

/** A ring of dots, one for each missile that fits. Those of loaded missiles are lit, clockwise from the top. */
export function drawStockRing(ctx: Surface2D, stock: number, room: number, r: number): void {
  for (let i = 0; i < room; i++) {
    // Subtracting a quarter turn puts the first dot at the top. With room for 8 and a stock of 3,
    // the lit dots are at -90, -45 and 0 degrees. A room of 0 draws nothing, as the loop doesn't
    // run.
    const angle = (TAU * i) / room - Math.PI / 2;
    disc(ctx, i < stock ? '#44ff88' : '#1a2a1a', Math.cos(angle) * r, Math.sin(angle) * r, 1.5);
  }
}
