import { BODY_LINGER } from '../../../match/combat/step';
import { AIR_CRASH_LINGER, AIR_GROUND_SHADOW } from '../../../match/destruction/falls';
import { WRECK_LINGER } from '../../../match/destruction/vehicles';
import { AIR_ALT_PROJ } from '../../../match/effects/airframe-break';
import { isSubmergedSub } from '../../../match/movement/submarines';
import { isEntityVisible } from '../../../match/vision/queries';
import { stealthVisible } from '../../../match/vision/stealth';
import type { Fallen, Unit } from '../../../match/world/entity';
import { fallen, isDived } from '../../../match/world/entity';
import { SLOT_COLORS, T_WATER, TILE } from '../../../match/world/match-setup';
import { clamp01 } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { getSlot } from '../../../match/world/seats';
import { debug, frame, view } from '../../../match/world/state';
import { isEnemySide, isPlayerSide } from '../../../match/world/teams';
import { getTile } from '../../../match/world/tiles';
import { AMPHIBIOUS_TYPES, FOOT_SOLDIERS, NAVAL_TYPES } from '../../../match/world/type-sets';
import { drawBlip } from '../impostors/blips';
import { lodTryDraw } from '../impostors/draw';
import { unitMoving } from '../impostors/probes';
import { drawVehicleWreck } from '../remains/wrecks';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { liftOff } from './aircraft';
import { UNIT_PAINTERS } from './dispatch';
import { drawUnitOverlays } from './overlays';
import { drawShipWater } from './ship-water';
import { drawUnitSprite } from './sprites';

/** World pixels outside the view within which any unit's art may still reach into it. */
const CULL_PAD = 80;

/** Opacity of a falling aircraft's mark on the ground at the start of its fall, and what it gains by the end. */
const CRASH_MARK_ALPHA = 0.2;
const CRASH_MARK_GAIN = 0.3;

/** How a sinking ship fades, heels and shortens; see `pushSinking`. */
const SINK_FADE_AT = 0.4;
const SINK_BEAM_MIN = 0.28;
const SINK_NARROW = 0.3;
const SINK_SHORTEN = 0.55;
const SINK_PIVOT = 0.5;

/**
 * Where the unit at hand stands in the view. Drawing it may first bake a picture, which draws an entity of its own
 * on the way, so the two have a point each.
 */
const livePoint: Point = { x: 0, y: 0 };
const bakePoint: Point = { x: 0, y: 0 };

const look: UnitLook = {
  col: '',
  lcol: '',
  acol: '',
  sc: SLOT_COLORS[0],
  moving: false,
  alpha: 1,
  crashShadowOff: false,
};

/** Draws one unit in its place, alive, dying or dead: as a blip, from its cached picture or in full. */
export function drawUnit(e: Unit): void {
  if (isHidden(e) || isCulled(e)) return;
  if (drawBlip(e, e.x - view.camX, e.y - view.camY)) return;
  if (lodTryDraw(e)) return;
  drawInFull(e);
}

function isHidden(e: Unit): boolean {
  if (e.state === 'garrisoned') return true;
  if (e.dead && e.deadTimer > drawnLife(e)) return true;
  const baking = debug.lodBuilding;
  const enemy = isEnemySide(e.side);
  if (!baking && (enemy || e.side === 'neutral') && !isEntityVisible(e)) return true;
  // One that is sunk under water shows itself.
  if (enemy && isDived(e) && !e.dead && !frame.detectedSubIds.has(e.id)) return true;
  return !baking && !stealthVisible(e);
}

/** Seconds that a dead unit is drawn: as long as combat keeps it, so that no body lingers unseen or pops away. */
function drawnLife(e: Unit): number {
  const plain = FOOT_SOLDIERS.has(e.type) ? BODY_LINGER : e.death?.wreckState ? WRECK_LINGER : 1;
  return plain + (e.death?.crashLinger ?? 0) + (e.death?.sinkLinger ?? 0);
}

function isCulled(e: Unit): boolean {
  const pad = Math.max(CULL_PAD, 1.5 * e.def.ring);
  const x = e.x - view.camX;
  const y = e.y - view.camY;
  return x < -pad || y < -pad || x > view.viewW / view.camZoom + pad || y > view.viewH / view.camZoom + pad;
}

function drawInFull(e: Unit): void {
  const { ctx } = surface;
  const s = debug.lodBuilding ? bakePoint : livePoint;
  s.x = e.x - view.camX;
  s.y = e.y - view.camY;
  const alpha = deathAlpha(e);
  ctx.globalAlpha = alpha;
  const body = e.dead ? fallen(e) : null;
  if (body?.death.wreckState) {
    drawVehicleWreck(ctx, body, s);
    ctx.globalAlpha = 1;
    return;
  }
  // A parked aircraft casts no shadow, except while it lifts off or touches down.
  let shadowOff = e.state === 'docked' && !liftOff.height;
  if (body && body.death.crashFall > 0) shadowOff = followFall(ctx, body, s, alpha) || shadowOff;
  const sinking = body !== null && body.death.sinkTime > 0;
  if (sinking) pushSinking(ctx, body, s);
  if (makesWater(e)) drawShipWater(e, s);
  dressUnit(e, alpha, shadowOff);
  if (!drawUnitSprite(e, s, look)) UNIT_PAINTERS[e.type](e, s, look);
  if (sinking) ctx.restore();
  if (!debug.lodBuilding && !isCorpse(e)) drawUnitOverlays(e, s);
  ctx.globalAlpha = 1;
}

/** A body on the ground wears no badges. */
function isCorpse(e: Unit): boolean {
  return e.dead && FOOT_SOLDIERS.has(e.type);
}

/** Bodies and wrecks don't fade: the remains pass carries the same picture on, and a fade would blink. */
function deathAlpha(e: Unit): number {
  if (!e.dead) return 1;
  const { death } = fallen(e);
  if (death.sinkTime > 0) {
    const k = clamp01(death.sinkT / death.sinkTime);
    return k <= SINK_FADE_AT ? 1 : Math.max(0, 1 - (k - SINK_FADE_AT) / (1 - SINK_FADE_AT));
  }
  if (death.crashFall > 0) return clamp01(1 - (e.deadTimer - death.crashFall) / AIR_CRASH_LINGER);
  if (death.wreckState || FOOT_SOLDIERS.has(e.type)) return 1;
  return Math.max(0, 1 - e.deadTimer);
}

/**
 * Marks the ground under a falling aircraft and moves its point toward the mark, which it meets at touchdown: from then
 * on it is there in truth.
 * True from the moment on when the mark stands in for the painter's own shadow.
 */
function followFall(ctx: Surface2D, e: Fallen, s: Point, alpha: number): boolean {
  const shadow = AIR_GROUND_SHADOW[e.type]!;
  const dx = e.death.crashHit ? 0 : shadow.dx;
  const dy = e.death.crashHit ? 0 : shadow.dy;
  const k = clamp01(e.death.crashT / e.death.crashFall);
  if (k > 0) {
    const growth = 1 + 0.35 * k;
    ctx.globalAlpha = alpha * (CRASH_MARK_ALPHA + CRASH_MARK_GAIN * k);
    ctx.fillStyle = '#000';
    ctx.beginPath();
    ctx.ellipse(s.x + dx, s.y + dy, shadow.rx * growth, shadow.ry * growth, 0, 0, Math.PI * 2);
    ctx.fill();
    ctx.globalAlpha = alpha;
  }
  s.x += dx * k;
  if (!e.death.crashHit) s.y += (e.death.crashAlt0 - Math.max(0, e.death.crashAlt)) * AIR_ALT_PROJ;
  return k > 0;
}

/**
 * The hull narrows as it heels and shortens toward the end that stays up longest. The caller restores the surface
 * before it draws bars and badges.
 */
function pushSinking(ctx: Surface2D, e: Fallen, s: Point): void {
  const k = clamp01(e.death.sinkT / e.death.sinkTime);
  const across = Math.max(SINK_BEAM_MIN, Math.cos(e.death.sinkList)) * (1 - SINK_NARROW * k);
  const along = 1 - SINK_SHORTEN * k;
  const pivot = (e.death.sinkBowFirst ? -1 : 1) * e.def.ring * SINK_PIVOT;
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle);
  ctx.translate(pivot, 0);
  ctx.scale(along, across);
  ctx.translate(-pivot, 0);
  ctx.rotate(-e.facingAngle);
  ctx.translate(-s.x, -s.y);
}

/** A dead hull makes no water, whatever speed it died at. */
function makesWater(e: Unit): boolean {
  if (e.dead || !unitMoving(e)) return false;
  if (NAVAL_TYPES.has(e.type)) return !isSubmergedSub(e);
  if (!AMPHIBIOUS_TYPES.has(e.type)) return false;
  return (e.currentTileT ?? getTile(Math.floor(e.x / TILE), Math.floor(e.y / TILE))) === T_WATER;
}

function dressUnit(e: Unit, alpha: number, shadowOff: boolean): void {
  const slot = getSlot(e.side);
  const row = SLOT_COLORS[slot ? slot.colorIdx : isPlayerSide(e.side) ? 0 : 2];
  const civilian = e.type === 'CIVILIAN';
  look.col = civilian ? '#cccccc' : row.col;
  look.lcol = civilian ? '#e8e8e8' : row.lcol;
  look.acol = civilian ? '#ffffff' : row.acol;
  look.sc = row;
  look.moving = unitMoving(e);
  look.alpha = alpha;
  look.crashShadowOff = shadowOff;
}
