import type { Unit } from '../../../match/world/entity';
import { NEVER } from '../../../match/world/entity-fields';
import { clock, view } from '../../../match/world/state';
import { disc } from '../brush';
import { notesOfEach } from '../memory';
import { surface } from '../surface';

/*
 * Each drone has a trail of its own, so a trail is never part of the picture that drones share. Trails are measured in
 * game time: their length is the same at any frame rate and speed, and they stand still in a pause.
 */

/** Seconds between two points, seconds that a point stays, and the most points that a trail has. */
const STEP = 1 / 60;
const LIFE = 18 / 60;
const MOST_POINTS = 18;

/** Tolerance in seconds: rounding can make a step slightly too short, and it must still count. */
const ROUNDING = 1e-9;

/** Px from the middle of the drone to its exhaust. */
const ASTERN = 10;

interface SmokeTrail {
  points: { x: number; y: number; t: number }[];
  laidAt: number;
}

const trailOf = notesOfEach<SmokeTrail>(() => ({ points: [], laidAt: NEVER }));

/** Lays, ages and draws the smoke behind a Shadow Drone. */
export function drawSmokeTrail(e: Unit, moving: boolean): void {
  const trail = trailOf(e).points;
  if (moving) lay(e, trailOf(e));
  while (trail.length > MOST_POINTS || (trail.length > 0 && !(clock.gameTime - trail[0].t < LIFE))) trail.shift();
  for (let i = 0; i < trail.length; i++) {
    const age = (trail.length - i) / trail.length;
    const { x, y } = trail[i];
    disc(surface.ctx, `rgba(140,140,140,${(1 - age) * 0.12})`, x - view.camX, y - view.camY, 1.2 + 2.5 * age);
  }
}

/** Adds a point when one is due. When a guest's clock steps back a little, a point is due at once. */
function lay(e: Unit, trail: SmokeTrail): void {
  const { gameTime } = clock;
  const since = gameTime - trail.laidAt;
  if (since >= 0 && since < STEP - ROUNDING) return;
  const { x, y, facingAngle } = e;
  trail.points.push({ x: x - Math.cos(facingAngle) * ASTERN, y: y - Math.sin(facingAngle) * ASTERN, t: gameTime });
  trail.laidAt = gameTime;
}
