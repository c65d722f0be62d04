/** Timers and places of the traces that a unit leaves behind, in seconds and world pixels; only for drawing. */
export class GroundMarks {
  exhaustTimer = 0;
  trailTimer = 0;
  spiderDustT = 0;
  wakeX: number | null = null;
  wakeY: number | null = null;
}
