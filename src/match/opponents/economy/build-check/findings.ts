import type { BuildingType } from '../../../world/buildings';

/** What one build check works out and hands from step to step. */
export type BuildCheck = ReturnType<typeof freshCheck>;

export function freshCheck() {
  return {
    /** The middle of the base, in tiles. */
    bcx: 0,
    bcy: 0,

    // How many buildings the side has, including those under construction and those waiting to be placed.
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
    /** How many buildings of each type are under construction or waiting to be placed. */
    pendingTypes: new Map<BuildingType, number>(),

    // How many buildings of each type the side wants.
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
    /** Extra anti-air turrets wanted because of air raids. */
    aaPress: 0,

    aiPowerMax: 0,
    aiPowerUsed: 0,
    aiPowerFree: 0,
    /** Free power once everything under construction or queued is finished. */
    aiPowerPlanned: 0,
    needMorePower: false,

    econBudget: 0,
    prodBudget: 0,
    defBudget: 0,
    specBudget: 0,
    /** Buildings ordered by the economy tier, and by the production tier. */
    econSpent: 0,
    prodSpent: 0,
  };
}
