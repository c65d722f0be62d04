import { WRECK_GEO, type WreckGeo } from '../../../match/destruction/wreck-geometry';
import type { Fallen } from '../../../match/world/entity';
import { SLOT_COLORS, type SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { getSlot } from '../../../match/world/seats';
import { box, oval } from '../brush';
import { vsWreck } from '../sprites/vehicle-sheets';
import type { Surface2D } from '../types';
import { TURRET_HELPERS } from '../units/turrets';
import { drawShearedRing } from '../units/warship-mounts';
import { drawBurntTurret, type WreckBake, wreckHullBake, wreckTurretBake } from './wreck-pictures';

export { WRECK_GEO };

/** The row of `SLOT_COLORS` for a side without a slot. */
export const NOBODYS_COLOUR = 2;

/** A wreck is turned by only this share of its `wreckSpin`, because a blast turns a heavy vehicle just a little. */
const SLEW_SHOWN = 0.25;

/** Draws a burnt-out vehicle at `s`: its charred hull, with the damage from its death. */
export function drawVehicleWreck(ctx: Surface2D, e: Fallen, s: Point): void {
  const geo = WRECK_GEO[e.type]!;
  const colorIdx = getSlot(e.side)?.colorIdx ?? NOBODYS_COLOUR;
  const sc = SLOT_COLORS[colorIdx];
  const face = e.facingAngle + SLEW_SHOWN * e.death.wreckSpin;
  const isFaded = ctx.globalAlpha !== 1;
  ctx.save();
  ctx.translate(s.x, s.y);
  if (vsWreck(ctx, e, face, sc)) {
    ctx.restore();
    return;
  }
  ctx.rotate(face + Math.PI / 2);
  oval(ctx, 'rgba(14,11,9,0.45)', 0, 0, geo.hw + 7, geo.hh + 5);
  const hull = wreckHullBake(e, colorIdx);
  if (hull) drawHull(ctx, hull, e, geo);
  else drawPlainHull(ctx, e, geo, sc);
  if (e.death.wreckState === 'gutted') drawOpenDeck(ctx, geo);
  // Types without a turret painter already have their superstructure in the hull's picture.
  if (geo.tr > 0 && (!hull || TURRET_HELPERS[e.type])) {
    if (e.death.wreckTurret === 'blown') drawShearedRing(ctx, 0, geo.ty, geo.tr, e.death.burning);
    else drawTurret(ctx, e, geo, sc, hull && !isFaded ? colorIdx : null);
  }
  ctx.restore();
}

// ---------------------------------------------------------------- the hull

function drawHull(ctx: Surface2D, { cv, half }: WreckBake, e: Fallen, { hw, hh }: WreckGeo): void {
  ctx.drawImage(cv, -half, -half);
  const holes = Math.min(4, Math.ceil(e.death.wreckPanels / 2));
  for (let i = 0; i < holes; i++) drawHole(ctx, e.id | 0, i, hw, hh);
  if (e.death.burning) oval(ctx, 'rgba(200,84,18,0.30)', 0, hh / 4, 0.7 * hw, 0.45 * hh);
}

/** A hole with a bright edge, where a plate was torn off. Its place depends on the unit's id, so that wrecks differ. */
function drawHole(ctx: Surface2D, seed: number, i: number, hw: number, hh: number): void {
  const x = (((seed * 5 + 17 * i) % 13) / 12 - 0.5) * 1.5 * hw;
  const y = (((seed * 3 + 23 * i) % 19) / 18 - 0.5) * 1.6 * hh;
  const r = 1.6 + ((seed + 7 * i) % 5) * 0.35;
  ctx.beginPath();
  for (let k = 0; k < 7; k++) {
    const angle = (k * 2 * Math.PI) / 7;
    const reach = r * (0.7 + (((seed + 3 * i + 5 * k) % 7) / 6) * 0.6);
    ctx.lineTo(x + Math.cos(angle) * reach, y + Math.sin(angle) * reach);
  }
  ctx.closePath();
  ctx.fillStyle = 'rgba(6,5,4,0.92)';
  ctx.fill();
  ctx.strokeStyle = 'rgba(170,110,60,0.55)';
  ctx.lineWidth = 0.5;
  ctx.stroke();
}

/** Drawn when no picture of the hull can be made. */
function drawPlainHull(ctx: Surface2D, e: Fallen, geo: WreckGeo, { col }: SlotColor): void {
  const { hw, hh } = geo;
  const seed = e.id | 0;
  if (geo.tw > 0) drawRuns(ctx, e, geo);
  box(ctx, '#2b2724', -hw, -hh, 2 * hw, 2 * hh);
  const alpha = ctx.globalAlpha;
  ctx.globalAlpha = alpha * 0.2;
  box(ctx, col, -hw, -hh, 2 * hw, 2 * hh);
  ctx.globalAlpha = alpha;
  box(ctx, 'rgba(255,255,255,0.07)', -hw, -hh, 1.6, 2 * hh);
  box(ctx, 'rgba(0,0,0,0.45)', hw - 2.2, -hh, 2.2, 2 * hh);
  for (let i = 0; i < 3; i++) {
    const px = ((seed * 7 + 13 * i) % 11) / 10 - 0.5;
    const py = ((seed * 11 + 29 * i) % 17) / 16 - 0.5;
    box(ctx, 'rgba(10,8,7,0.72)', px * 1.4 * hw, py * 1.6 * hh, 0.8 * hw, 0.5 * hh);
  }
  box(ctx, 'rgba(120,70,38,0.30)', -0.7 * hw, -0.15 * hh, 1.4 * hw, 0.28 * hh);
  if (e.death.burning) box(ctx, 'rgba(78,30,10,0.30)', -hw, -hh, 2 * hw, 2 * hh);
}

function drawRuns(ctx: Surface2D, e: Fallen, { tw, to, hh }: WreckGeo): void {
  for (let i = 0; i < 2; i++) {
    const x = (i === 0 ? -to : to) - tw / 2;
    const isLost = e.death.wreckTrackMask ? (e.death.wreckTrackMask & (i + 1)) !== 0 : i < e.death.wreckTracks;
    if (!isLost) {
      box(ctx, '#191614', x, -hh, tw, 2 * hh);
      continue;
    }
    const out = i === 0 ? -1.5 : 1.5;
    box(ctx, '#191614', x + out, -0.1 * hh, tw, 1.1 * hh);
    box(ctx, '#241f1b', x + 2.6 * out, -hh, 0.8 * tw, 0.5 * hh);
  }
}

/** The deck after an ammunition fire: a black hole with a lighter edge. */
function drawOpenDeck(ctx: Surface2D, { hw, hh }: WreckGeo): void {
  box(ctx, 'rgba(8,7,6,0.85)', -0.85 * hw, -0.45 * hh, 1.7 * hw, 0.6 * hh);
  box(ctx, 'rgba(150,110,70,0.35)', -0.85 * hw, -0.45 * hh, 1.7 * hw, 1.1);
}

// ---------------------------------------------------------------- the turret

/** Draws the turret on its ring. A shifted turret lies a little beside the ring, and is turned. */
function drawTurret(ctx: Surface2D, e: Fallen, geo: WreckGeo, sc: SlotColor, pictureColour: number | null): void {
  ctx.translate(0, geo.ty);
  if (e.death.wreckTurret === 'shifted') {
    ctx.translate(0.28 * geo.tr, 0.18 * geo.tr);
    ctx.rotate(0.55);
  }
  const picture = pictureColour === null ? null : wreckTurretBake(e, pictureColour, sc, geo);
  if (picture) ctx.drawImage(picture.cv, -picture.half, -picture.half, 2 * picture.half, 2 * picture.half);
  else drawBurntTurret(ctx, e, sc, geo);
}
