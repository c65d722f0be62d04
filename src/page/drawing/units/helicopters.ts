import { spawnEffect } from '../../../match/effects/pool';
import type { Aircraft, Unit } from '../../../match/world/entity';
import { NEVER } from '../../../match/world/entity-fields';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { artRand } from '../art-noise';
import { notesOfEach } from '../memory';
import { hlDraw, hlShadow } from '../rigs/rotorcraft';
import { surface } from '../surface';
import type { UnitLook } from '../types';
import { shedParts, toShadow } from './aircraft';

/** The naval helicopter. */
export function drawUnit_HARPOON(e: Aircraft, s: Point, look: UnitLook): void {
  drawRotorcraft(e, s, look, 0);
}

/** The attack helicopter. */
export function drawUnit_HELICOPTER(e: Aircraft, s: Point, look: UnitLook): void {
  drawRotorcraft(e, s, look, 0);
}

/** The heavy gunship. */
export function drawUnit_GUNSHIP(e: Aircraft, s: Point, look: UnitLook): void {
  drawRotorcraft(e, s, look, 0);
  if (look.moving && !surface.isBaking) puffSmoke(e);
}

/** The tiltrotor transport. */
export function drawUnit_THUNDERHAWK(e: Aircraft, s: Point, look: UnitLook): void {
  drawRotorcraft(e, s, look, shedParts(e));
}

function drawRotorcraft(e: Aircraft, s: Point, { sc, crashShadowOff }: UnitLook, mask: number): void {
  const { ctx } = surface;
  if (!crashShadowOff) {
    ctx.save();
    toShadow(ctx, e, s);
    hlShadow(ctx, e, sc, mask);
    ctx.restore();
  }
  hlDraw(ctx, s, e, sc, mask);
}

// ---------------------------------------------------------------- the gunship's exhaust

/** Seconds between two puffs. */
const PUFF_GAP = 0.12;
/** When the gunship hasn't been drawn for a while, only this many seconds count toward the next puff. */
const LONGEST_GAP = 0.25;
/**
 * Where the exhausts are, behind and beside the mast, and the width over which puffs are scattered, in world pixels.
 */
const EXHAUST = { behind: 7.5, beside: 5.6, scatter: 4 };
/** How often per second the smoke changes from one engine to the other. */
const SIDE_CHANGES = 8;

const smokeOf = notesOfEach(() => ({ seconds: 0, lastAt: NEVER }));

/** Smoke from the left and the right engine in turn. The puffs follow game time, not the frame rate. */
function puffSmoke(e: Unit): void {
  const smoke = smokeOf(e);
  const now = clock.gameTime;
  const since = smoke.lastAt === Number.NEGATIVE_INFINITY ? 0 : now - smoke.lastAt;
  smoke.seconds += Math.max(0, Math.min(LONGEST_GAP, since));
  smoke.lastAt = now;
  if (smoke.seconds <= PUFF_GAP) return;
  smoke.seconds = 0;
  const [cos, sin] = [Math.cos(e.facingAngle), Math.sin(e.facingAngle)];
  const beside = Math.floor(SIDE_CHANGES * now) % 2 ? EXHAUST.beside : -EXHAUST.beside;
  const rand = artRand(e.id, Math.floor(60 * now));
  const puff = spawnEffect(
    'smoke',
    e.x - EXHAUST.behind * cos - beside * sin + (rand() - 0.5) * EXHAUST.scatter,
    e.y - EXHAUST.behind * sin + beside * cos + (rand() - 0.5) * EXHAUST.scatter,
  );
  if (!puff) return;
  puff.maxLife = 0.25 + 0.2 * rand();
  puff.dx = (rand() - 0.5) * 5;
  puff.dy = (rand() - 0.5) * 5;
}
