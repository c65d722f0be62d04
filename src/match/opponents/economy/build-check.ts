import type { BuildingType } from '../../world/buildings';
import type { AITick } from '../../world/records/opponents';
import { findBase } from './build-check/base-points';
import { countBuildings } from './build-check/census';
import { upgradeNextDerrick } from './build-check/derrick-reserve';
import { buyDeterrent } from './build-check/deterrent';
import { bookLostExtractors } from './build-check/extractor-losses';
import { balancePower } from './build-check/power';
import { runSaveChain } from './build-check/save-chain';
import { setBudgets } from './build-check/spending';
import { setTargets } from './build-check/targets';
import { aiNoteLosses } from './saving';
import { runDefenceTier } from './tiers/defence';
import { runEconomyTier } from './tiers/economy';
import { buyExperimentalFactory, runProductionTier } from './tiers/production';
import { runResearch } from './tiers/research';
import { runSpecialTiers } from './tiers/special';

/** What one build check works out and hands from step to step. */
export interface BuildCheck {
  t: AITick;
  /** The base anchor, in tiles. */
  bcx: number;
  bcy: number;

  // How many the side has, those under construction and those waiting to be placed included.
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
  pendingTypes: Map<BuildingType, number>;

  // How many the tiers try to reach.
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
  aaPress: number;

  aiPowerMax: number;
  aiPowerUsed: number;
  aiPowerFree: number;
  /** Free power once everything under construction or queued stands. */
  aiPowerPlanned: number;
  needMorePower: boolean;

  econBudget: number;
  prodBudget: number;
  defBudget: number;
  specBudget: number;
  /** Buildings ordered by the first two tiers. */
  econSpent: number;
  prodSpent: number;
}

/**
 * Decides what the side builds next. The tick keeps its clock, which runs faster with a full bank. What the base has
 * and lacks comes first, then what may be spent, then the purchases, the most important first.
 */
export function runBuildCheck(t: AITick): void {
  bookLostExtractors(t);
  aiNoteLosses(t.st, t.buildings, t.now);
  upgradeNextDerrick(t);

  const check = openCheck(t);
  countBuildings(check);
  setTargets(check);
  findBase(check);
  balancePower(check);
  setBudgets(check);
  runSaveChain(check);

  runEconomyTier(check);
  runProductionTier(check);
  buyExperimentalFactory(check);
  buyDeterrent(check);
  runResearch(check);
  runDefenceTier(check);
  runSpecialTiers(check);
}

function openCheck(t: AITick): BuildCheck {
  return {
    t,
    bcx: 0,
    bcy: 0,
    numDerricks: 0,
    numPlatforms: 0,
    numPP: 0,
    numNuclear: 0,
    numBarracks: 0,
    numFactory: 0,
    numAirfield: 0,
    numDock: 0,
    numRadar: 0,
    numMissile: 0,
    numGunTurrets: 0,
    numAATurrets: 0,
    numSamTowers: 0,
    numTeslaCoils: 0,
    numBunker: 0,
    numMissileShield: 0,
    numShadowLauncher: 0,
    numTactical: 0,
    numExpFactory: 0,
    numArtTowers: 0,
    pendingTypes: new Map(),
    derrickTarget: 0,
    barracksTarget: 0,
    factoryTarget: 0,
    airfieldTarget: 0,
    dockTarget: 0,
    radarTarget: 0,
    gunTarget: 0,
    aaTarget: 0,
    missileTarget: 0,
    bunkerTarget: 0,
    teslaTarget: 0,
    samTarget: 0,
    shieldTarget: 0,
    artTowerTarget: 0,
    aaPress: 0,
    aiPowerMax: 0,
    aiPowerUsed: 0,
    aiPowerFree: 0,
    aiPowerPlanned: 0,
    needMorePower: false,
    econBudget: 0,
    prodBudget: 0,
    defBudget: 0,
    specBudget: 0,
    econSpent: 0,
    prodSpent: 0,
  };
}
