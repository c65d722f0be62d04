import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import { clock, debug } from '../../../match/world/state';
import { box, disc, oval, shape } from '../brush';
import { _drawSmokeTrail } from '../impostors/drone-trail';
import { _airLight, _artRand } from '../shared';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { enterHull } from './hull';
import { drawUnitStandIn } from './stand-in';

/** The one-way attack drone: a grey delta in its side's tint. */
export function _drawUnit_SHADOW_DRONE(e: Unit, s: Point, look: UnitLook): void {
  if (!debug._lodBuilding) _drawSmokeTrail(e, look.moving);
  const { ctx } = surface;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  if (look.moving) sputter(ctx, e);
  if (!look._crashShadowOff) oval(ctx, 'rgba(0,0,0,0.18)', 2, 2, 10, 4);
  shape(ctx, '#aaa', 0, -10, -10, 6, -6, 6, 0, 1, 6, 6, 10, 6);
  // The tint and the light go over the wing, whose outline is still the path.
  ctx.globalAlpha = look.alpha * 0.5;
  ctx.fillStyle = look.col;
  ctx.fill();
  _airLight(ctx, 11, 'y');
  ctx.globalAlpha = look.alpha;
  oval(ctx, '#888', 0, -1, 2.5, 9);
  ctx.globalAlpha = look.alpha * 0.75;
  ctx.fillStyle = look.col;
  ctx.fill();
  ctx.globalAlpha = look.alpha;
  disc(ctx, 'rgba(255,50,50,0.9)', 0, -6, 1.8);
  box(ctx, look.lcol, -6, 4, 12, 1.2);
  ctx.restore();
}

/** A piston engine's exhaust: it flickers with game time, so it stands still in a pause. */
function sputter(ctx: Surface2D, e: Unit): void {
  const rand = _artRand(e.id, Math.floor(60 * clock.gameTime));
  const strength = 0.3 + 0.4 * rand();
  oval(ctx, `rgba(180,120,40,${strength})`, 0, 10, 2, 4 + 2 * rand());
  oval(ctx, `rgba(120,120,120,${0.6 * strength})`, 0, 13, 1.5, 3);
}

/** The orbital weapon. */
export function _drawUnit_DEATHRAY(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DEATHRAY');
  drawUnitStandIn(e, s, look);
}
