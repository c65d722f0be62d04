/** A Shadow Drone's way to its target. */
export class ShadowFlight {
  shadowAge = 0;
  shadowMaxAge = 120;
  shadowTargetX: number | null = null;
  shadowTargetY: number | null = null;
  buzzTimer = 0;
}
