import type { Entity, Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import { peaceActive, peaceBlockedAt } from '../world/peace';
import type { DeathContext } from '../world/records/effects';
import { isWalkable } from '../world/tiles';
import { BLAST_SHOVE, infantryShoveResult } from './infantry';

/** Seconds that a soldier takes to fall over. If he is hit again while he lies on the ground, the fall is skipped. */
const ALREADY_DOWN = 0.15;

/** Throws a soldier who survived a blast. */
export function applyBlastShove(t: Entity, d: DeathContext): void {
  if (t.dead || t.isBuilding || t.def.body !== 'person') return;
  if (t.state === 'garrisoned' || t.state === 'docked') return;
  const shove = infantryShoveResult(t, d);
  if (shove.speed <= 0) return;
  t.blastVX += shove.ix * shove.speed;
  t.blastVY += shove.iy * shove.speed;
  const tooFast = Math.hypot(t.blastVX, t.blastVY) / BLAST_SHOVE.speedMax;
  if (tooFast > 1) {
    t.blastVX /= tooFast;
    t.blastVY /= tooFast;
  }
  if (shove.down <= t.knockdown) return;
  t.knockdownMax = t.knockdown > 0 ? shove.down + ALREADY_DOWN : shove.down;
  t.knockdown = shove.down;
  t.knockSide = shove.ix >= 0 ? 1 : -1;
}

/** Moves a thrown soldier for one frame, and counts down the time for which he lies on the ground. */
export function tickBlastShove(e: Unit, dt: number): void {
  if (e.blastVX !== 0 || e.blastVY !== 0) slide(e, dt);
  if (e.knockdown > 0) e.knockdown = Math.max(0, e.knockdown - dt);
}

/** Moves the soldier on one axis after the other, so that he slides along a shore that he hits at an angle. */
function slide(soldier: Unit, dt: number): void {
  const x = soldier.x + soldier.blastVX * dt;
  if (shoveOpen(soldier, x, soldier.y)) soldier.x = x;
  else soldier.blastVX = 0;
  const y = soldier.y + soldier.blastVY * dt;
  if (shoveOpen(soldier, soldier.x, y)) soldier.y = y;
  else soldier.blastVY = 0;

  const keeps = BLAST_SHOVE.decay ** dt;
  soldier.blastVX *= keeps;
  soldier.blastVY *= keeps;
  if (Math.abs(soldier.blastVX) >= BLAST_SHOVE.stop || Math.abs(soldier.blastVY) >= BLAST_SHOVE.stop) return;
  soldier.blastVX = 0;
  soldier.blastVY = 0;
}

/** True when a soldier thrown by a blast may slide onto the point. */
function shoveOpen(e: Unit, x: number, y: number): boolean {
  if (!isWalkable(Math.floor(x / TILE), Math.floor(y / TILE), e.moveType)) return false;
  return !(peaceActive() && peaceBlockedAt(e.side, x, y));
}
