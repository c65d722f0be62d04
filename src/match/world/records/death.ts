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
  bwDeath: 'gib' | 'dis' | 'half' | 'whole' | null = null;

  // A corpse, and its flight through the air.
  corpseState: string | null = null;
  corpsePose = 0;
  /** The lost limbs as bits: head 1, arms 2 and 4, legs 8 and 16. */
  corpseLost = 0;
  fallAngle = 0;
  corpseSpin = 0;
  corpseRot = 0;
  corpseZ = 0;
  corpseVZ = 0;
  corpseVX = 0;
  corpseVY = 0;
  corpseLanded = false;

  // A wreck.
  wreckState: 'wrecked' | 'gutted' | null = null;
  wreckTurret: 'attached' | 'shifted' | 'blown' | null = null;
  wreckTracks = 0;
  wreckTrackMask = 0;
  wreckPanels = 0;
  wreckSpin = 0;

  // An aircraft's fall.
  crashAlt0 = 0;
  crashAlt = 0;
  crashPeak = 0;
  crashT = 0;
  crashFall = 0;
  crashVX = 0;
  crashVY = 0;
  crashSpin = 0;
  crashBank = 0;
  crashHit = false;
  crashLinger = 0;
  crashShed = 0;
  crashShedIdx = 0;
  crashShedT = 0;
  crashTrail = 0;

  // A ship's sinking.
  sinkTime = 0;
  sinkT = 0;
  sinkList = 0;
  sinkListTarget = 0;
  sinkListRate = 0;
  sinkBowFirst = false;
  sinkFoamT = 0;
  sinkSubmerged = false;
  sinkLinger = 0;
  navalTurretsLost = 0;
}
