/** When and where a unit last left a trace behind it, only for drawing: seconds and world pixels. */
export class GroundMarks {
  exhaustTimer = 0;
  trailTimer = 0;
  spiderDustT = 0;
  wakeX: number | null = null;
  wakeY: number | null = null;
}
