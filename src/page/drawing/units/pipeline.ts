import { AIR_GROUND_SHADOW } from '../../../match/destruction/falls';
import { AIR_ALT_PROJ } from '../../../match/effects/airframe-break';
import { isSubmergedSub } from '../../../match/movement/submarines';
import type { Fallen, Unit } from '../../../match/world/entity';
import { fallen } from '../../../match/world/entity';
import { SLOT_COLORS, T_WATER, TILE } from '../../../match/world/match-setup';
import { clamp01 } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { getSlot } from '../../../match/world/seats';
import { clock } from '../../../match/world/state';
import { isPlayerSide } from '../../../match/world/teams';
import { getTile } from '../../../match/world/tiles';
import { AMPHIBIOUS_TYPES, NAVAL_TYPES } from '../../../match/world/type-sets';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { liftOff } from './aircraft';
import { UNIT_PAINTERS } from './dispatch';
import { drawShipWater } from './ship-water';
import { drawUnitSprite } from './sprites';

/**
 * Opacity of the dark mark on the ground under a falling aircraft when its fall begins, and how much it increases by
 * the end.
 */
const CRASH_MARK_ALPHA = 0.2;
const CRASH_MARK_GAIN = 0.3;

/**
 * How a sinking ship looks. When it heels over, at least the share `SINK_BEAM_MIN` of its width still shows. By the end
 * it has lost `SINK_NARROW` of its width and `SINK_SHORTEN` of its length. It shrinks toward a point that lies
 * `SINK_PIVOT` × `ring` from its middle.
 */
const SINK_BEAM_MIN = 0.28;
const SINK_NARROW = 0.3;
const SINK_SHORTEN = 0.55;
const SINK_PIVOT = 0.5;

const look: UnitLook = {
  col: '',
  lcol: '',
  acol: '',
  sc: SLOT_COLORS[0],
  moving: false,
  alpha: 1,
  crashShadowOff: false,
};

/**
 * Draws one unit in full, alive or dying, at the surface's current opacity. `s` is the unit's position relative to the
 * camera. For a falling aircraft, `s` is changed to the point at which the art is drawn.
 */
export function drawUnitArt(e: Unit, s: Point): void {
  const { ctx } = surface;
  const alpha = ctx.globalAlpha;
  const body = e.dead ? fallen(e) : null;
  // A parked aircraft casts no shadow, except while it lifts off or touches down.
  let shadowOff = e.state === 'docked' && !liftOff.height;
  if (body && body.death.crashFall > 0) shadowOff = followFall(ctx, body, s, alpha) || shadowOff;
  const sinking = body !== null && body.death.sinkTime > 0;
  if (sinking) pushSinking(ctx, body, s);
  if (makesWater(e)) drawShipWater(e, s);
  dressUnit(e, alpha, shadowOff);
  if (!drawUnitSprite(e, s, look)) UNIT_PAINTERS[e.type](e, s, look);
  if (sinking) ctx.restore();
}

/**
 * Draws the dark mark on the ground under a falling aircraft and moves `s` toward the mark. After the impact, the mark
 * lies under the aircraft. Returns true when the mark replaces the painter's own shadow.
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
 * A sinking hull gets narrower as it heels, and shrinks toward the end that sinks last. The caller restores the surface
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

/** A dead ship has neither bow wave nor wash, whatever its speed when it died. */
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

/** A unit counts as under way above this speed, in world pixels a second. */
const MOVING_SPEED = 8;

/** Whether the unit is under way; `vx` and `vy` are the distances that it moved in the last step. */
export function unitMoving(e: Unit): boolean {
  const step = MOVING_SPEED * clock.simDt;
  return e.vx * e.vx + e.vy * e.vy > step * step;
}
