import type { AircraftDeathOutcome, NavalDeathOutcome, VehicleDeathOutcome } from './effects';

/** How an entity died, and what is left of it. */
export class Death {
  burning = false;
  burnTimer = 0;
  /** The body has sunk in water and can't be seen any more. */
  drowned = false;
  vehDeath: VehicleDeathOutcome | null = null;
  airDeath: AircraftDeathOutcome | null = null;
  navalDeath: NavalDeathOutcome | null = null;
  /** How a Bastion dies: blown to pieces, torn apart, cut in half or in one piece. */
  bwDeath: 'gib' | 'dis' | 'half' | 'whole' | null = null;

  // A corpse, and its flight through the air.
  corpseState: string | null = null;
  corpsePose = 0;
  /** The lost limbs as bits: head 1, arms 2 and 4, legs 8 and 16. */
  corpseLost = 0;
  fallAngle = 0;
  corpseSpin = 0;
  corpseRot = 0;
  /** The height in px, and the upward speed in px/s. */
  corpseZ = 0;
  corpseVZ = 0;
  /** The speed over the ground in px/s, also of a wreck that a blast shoves. */
  corpseVX = 0;
  corpseVY = 0;
  corpseLanded = false;

  // A wreck.
  wreckState: 'wrecked' | 'gutted' | null = null;
  wreckTurret: 'attached' | 'shifted' | 'blown' | null = null;
  /** How many tracks are torn off, and which ones, as bits: left 1, right 2. */
  wreckTracks = 0;
  wreckTrackMask = 0;
  wreckPanels = 0;
  /** How far the blast turns the hull, in radians. The wreck is drawn turned by only a quarter of this. */
  wreckSpin = 0;

  // An aircraft's fall.
  /** The height at the death, the present height, and the greatest height of the fall, px. */
  crashAlt0 = 0;
  crashAlt = 0;
  crashPeak = 0;
  /** Seconds since the death, and seconds that the whole fall takes. */
  crashT = 0;
  crashFall = 0;
  /** The drift in px/s, the yaw rate in rad/s and the bank in radians. */
  crashVX = 0;
  crashVY = 0;
  crashSpin = 0;
  crashBank = 0;
  crashHit = false;
  /** Seconds for which the aircraft stays on the field beyond the usual time. */
  crashLinger = 0;
  /** How many parts are still to fly off, the index of the next one, and the seconds since the last one. */
  crashShed = 0;
  crashShedIdx = 0;
  crashShedT = 0;
  crashTrail = 0;

  // A ship's sinking.
  /** Seconds that the sinking takes, and seconds since it began. */
  sinkTime = 0;
  sinkT = 0;
  /** How far the hull heels over now and in the end, in radians, and how fast it rolls, in rad/s. */
  sinkList = 0;
  sinkListTarget = 0;
  sinkListRate = 0;
  sinkBowFirst = false;
  sinkFoamT = 0;
  sinkSubmerged = false;
  sinkLinger = 0;
  navalTurretsLost = 0;
}
