import type { BuildingType } from '../../world/buildings';
import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** A purchase a tier wants to make; `fn` orders it and answers whether it was ordered. */
export interface QueueItem {
  type: BuildingType;
  cost: number;
  fn: () => boolean;
}

/** What one build check works out and hands from step to step. */
export interface BuildCheck {
  t: AITick;
  /** The base anchor, in tiles. */
  bcx: number;
  bcy: number;

  numDerricks: number;
  numPlatforms: number;
  numPP: number;
  numNuclear: number;
  numBarracks: number;
  numFactory: number;
  numAirfield: number;
  numDock: number;
  numRadar: number;
  numMissile: number;
  numGunTurrets: number;
  numAATurrets: number;
  numSamTowers: number;
  numTeslaCoils: number;
  numBunker: number;
  numMissileShield: number;
  numShadowLauncher: number;
  numTactical: number;
  numExpFactory: number;
  numArtTowers: number;
  /** Under construction or waiting to be placed, by type. */
  _pendingTypes: Map<BuildingType, number>;

  derrickTarget: number;
  barracksTarget: number;
  factoryTarget: number;
  airfieldTarget: number;
  dockTarget: number;
  radarTarget: number;
  gunTarget: number;
  aaTarget: number;
  missileTarget: number;
  bunkerTarget: number;
  teslaTarget: number;
  samTarget: number;
  shieldTarget: number;
  artTowerTarget: number;
  /** Extra anti-air sites that air raids ask for. */
  _aaPress: number;

  aiPowerMax: number;
  aiPowerUsed: number;
  aiPowerFree: number;
  /** Free power once everything under construction or queued stands. */
  aiPowerPlanned: number;
  _needMorePower: boolean;

  econBudget: number;
  prodBudget: number;
  defBudget: number;
  specBudget: number;
  /** Buildings ordered by the first two tiers. */
  econSpent: number;
  prodSpent: number;
}

/** Decides what the side builds next. The tick keeps its clock, which runs faster with a full bank. */
export function runBuildCheck(t: AITick): void {
  pending('runBuildCheck');
}

/** A tile `d` tiles behind the base, seen from the threat, with jitter: column, row. */
export function _rear(check: BuildCheck, d: number, spread: number): [tx: number, ty: number] {
  return pending('_rear', [check.bcx, check.bcy]);
}

/** A tile `d` tiles in front of the base, toward the threat, with jitter: column, row. */
export function _front(check: BuildCheck, d: number, spread: number): [tx: number, ty: number] {
  return pending('_front', [check.bcx, check.bcy]);
}

/** Buys from the front of a tier's queue; answers how many buildings were ordered. */
export function _execQueue(check: BuildCheck, queue: readonly QueueItem[], budget: number): number {
  return pending('_execQueue', 0);
}
