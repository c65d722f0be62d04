/*
 * Paints a walking figure from fixed shapes, back to front, so the torso covers the tops of the
 * limbs; the pose comes only from the arguments.
 */
import type { Unit } from '../../../../match/world/entity';
import type { SlotColor } from '../../../../match/world/match-setup';
import { box, oval, seg } from '../../brush';
import type { Surface2D } from '../../types';

/** The walker with its ground point at the origin, seen upright from the front or the back. */
export function drawWalkerStandIn(ctx: Surface2D, e: Unit, sc: SlotColor, t: number, moving: boolean): void {
  const step = moving ? 2.4 * Math.sin(6 * t) : 0;
  const lean = Math.cos(e.facingAngle);
  oval(ctx, 'rgba(0,0,0,0.3)', 0, 0, 13, 5);
  for (const side of [-1, 1]) {
    // The clamp lifts one foot at a time: at a step of 2.4, side 1 rises 2.4 while side -1 gets
    // -2.4 and stays down.
    const foot = Math.max(0, step * side);
    seg(ctx, '#3a4048', 4, 4 * side, -17, 6 * side, -9 - foot);
    seg(ctx, '#59626d', 3.4, 6 * side, -9 - foot, 5.4 * side, -2 - foot);
    box(ctx, '#23272c', 5.4 * side - 3.4, -2.6 - foot, 6.8, 3.4);
    seg(ctx, '#2b3036', 4.4, 10 * side, -29, 11 * side + 4 * lean, -17);
    box(ctx, sc.dcol, 10 * side - 3, -33, 6, 7);
  }
  ctx.beginPath();
  ctx.roundRect(-8, -35, 16, 18, 3);
  ctx.fillStyle = sc.col;
  ctx.fill();
  ctx.strokeStyle = sc.lcol;
  ctx.lineWidth = 0.9;
  ctx.stroke();
  box(ctx, 'rgba(255,255,255,0.16)', -7.4, -34, 4, 16);
  box(ctx, 'rgba(0,0,0,0.24)', 3.4, -34, 4, 16);
  box(ctx, sc.acol, -4, -24, 8, 1.6);
  box(ctx, sc.lcol, 2 * lean - 4, -41, 8, 7);
  // Facing up the screen, the sine is -1 and the visor is hidden, since the back is seen; facing
  // sideways, it is 0 and the visor shows.
  if (Math.sin(e.facingAngle) > -0.5) box(ctx, '#bfeaff', 3.4 * lean - 2.6, -38.6, 5.2, 1.9);
}
