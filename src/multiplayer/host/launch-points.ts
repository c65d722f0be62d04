import type { Point } from '../../match/world/records/geometry';
import type { TeamVisionGrid } from '../records/host';
import type { BombRecord, ShellRecord } from '../wire/projectiles';
import { mpSeatSees } from './team-vision';

/**
 * The start point of an enemy's bomb or shell would reveal the gun. A team that doesn't see this point gets another
 * one, at the edge of its own sight. The line of flight, the speed and the moment of landing stay the same.
 */
export function withLaunchInSight<Thrown extends BombRecord | ShellRecord>(
  round: Thrown,
  vision: TeamVisionGrid,
): Thrown {
  const { startX, startY, tx, ty, life, travel } = round;
  if (mpSeatSees(startX, startY, vision)) return round;
  const start = lastSeenOnTheWayBack(round, vision);
  const secondsLeft = Math.max(0, travel - life);
  const pxLeft = Math.hypot(tx - round.x, ty - round.y);
  const px = Math.hypot(tx - start.x, ty - start.y);
  const seconds = pxLeft >= 1 ? Math.max(secondsLeft, (px * secondsLeft) / pxLeft) : secondsLeft;
  const moved = { ...round, startX: start.x, startY: start.y, travel: seconds, life: seconds - secondsLeft };
  // Keeps the arc as steep as before.
  if ('arcH' in moved) moved.arcH *= px / Math.max(1, Math.hypot(tx - startX, ty - startY));
  return moved;
}

type Flight = Pick<BombRecord, 'x' | 'y' | 'startX' | 'startY'>;

const STEP_PX = 16;
/** The new start is at least this far behind the projectile, so that the two still differ after rounding to px. */
const LEAST_PX = 2;

function lastSeenOnTheWayBack({ x, y, startX, startY }: Flight, vision: TeamVisionGrid): Point {
  const length = Math.hypot(startX - x, startY - y) || 1;
  const ux = (startX - x) / length;
  const uy = (startY - y) / length;
  let px = 0;
  while (px + STEP_PX <= length && mpSeatSees(x + ux * (px + STEP_PX), y + uy * (px + STEP_PX), vision)) px += STEP_PX;
  px = Math.max(px, LEAST_PX);
  return { x: x + ux * px, y: y + uy * px };
}
