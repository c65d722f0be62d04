import type { Turn } from '../../turn';
import { aiOverrideLatch } from '../directive';
import type { Directive } from '../memory';
import type { AnalystSnapshot } from '../snapshot';

/**
 * The most missile launchers, and the most Shadow Launchers, that a strategy asks for. Below that, it asks for more
 * than the side has.
 */
const AI_OVERRIDE_MISSILE_CAP = 12;
const AI_OVERRIDE_SHADOW_CAP = 20;

const LIFE_S = 60;

/** A directive that changes only what `wishes` contains. */
function ask(
  snap: AnalystSnapshot,
  strategy: Directive['strategy'],
  wishes: Partial<Directive>,
  lifeSeconds = LIFE_S,
): Directive {
  return {
    strategy,
    budgetMult: {},
    buildOverrides: {},
    unitWeightMult: {},
    attackHold: false,
    aggressionOverride: null,
    forceNuke: false,
    expires: snap.gameTime + lifeSeconds,
    ...wishes,
  };
}

function budget(econ: number, prod: number, def: number, spec: number): Directive['budgetMult'] {
  return { econ, prod, def, spec };
}

function moreLaunchers(snap: AnalystSnapshot, more: number): number {
  return Math.min(AI_OVERRIDE_MISSILE_CAP, snap.myMissileLaunchers.total + more);
}

function moreShadowLaunchers(snap: AnalystSnapshot, more: number): number {
  return Math.min(AI_OVERRIDE_SHADOW_CAP, snap.myShadowLaunchers + more);
}

function moreDerricks(t: Turn, snap: AnalystSnapshot, strategy: string, more: number): number {
  return aiOverrideLatch(t, strategy, 'OIL_DERRICK', snap.myDerricks + more);
}

function moreShields(t: Turn, snap: AnalystSnapshot, strategy: string): number {
  return aiOverrideLatch(t, strategy, 'MISSILE_SHIELD', snap.myMissileShields + 2);
}

/** Only a launcher of the third level carries a nuclear warhead. */
function hasNuke(snap: AnalystSnapshot): boolean {
  return snap.myMissileLaunchers.lv3 > 0;
}

// ---------------------------------------------------------------- attack

/**
 * Once the side has a launcher of level 2 or higher, its army stays home and leaves the attack to the missiles. Only a
 * rusher's army still attacks.
 */
export function directiveMissileBlitz(snap: AnalystSnapshot, t: Turn): Directive {
  const { lv2, lv3 } = snap.myMissileLaunchers;
  const waits = lv2 + lv3 > 0 && !t.pDef.earlyRush;
  return ask(snap, 'missile_blitz', {
    budgetMult: budget(1, waits ? 1.5 : 0.8, 1.5, 0.5),
    buildOverrides: { MISSILE_LAUNCHER: moreLaunchers(snap, 4) },
    attackHold: waits,
    aggressionOverride: waits ? 0.3 : 0.6,
    forceNuke: hasNuke(snap),
  });
}

export function directiveShadowSwarm(snap: AnalystSnapshot): Directive {
  return ask(snap, 'shadow_swarm', {
    budgetMult: budget(0.5, 0.8, 0.5, 3),
    buildOverrides: { SHADOW_LAUNCHER: moreShadowLaunchers(snap, 6) },
  });
}

export function directiveAllOutAssault(snap: AnalystSnapshot): Directive {
  return ask(snap, 'all_out_assault', {
    budgetMult: budget(0.5, 2, 0.3, 1),
    aggressionOverride: 1,
    forceNuke: hasNuke(snap),
  });
}

/** Phase 1 is short, so this plan is short, too. */
export function directiveEarlyAggression(snap: AnalystSnapshot): Directive {
  const wishes: Partial<Directive> = {
    budgetMult: budget(0.8, 2, 0.2, 0),
    unitWeightMult: { INFANTRY: 1.5, RANGER: 1.5 },
    aggressionOverride: 0.9,
  };
  return ask(snap, 'early_aggression', wishes, 40);
}

export function directiveArtilleryBarrage(snap: AnalystSnapshot): Directive {
  return ask(snap, 'artillery_barrage', {
    budgetMult: budget(0.8, 2, 0.5, 1),
    unitWeightMult: { SCUD: 3, ARTILLERY: 2.5, MORTAR: 2, SPIDER_ARTILLERY: 2, SCOUT: 0.3 },
    attackHold: snap.myUnits < 15,
    aggressionOverride: 0.6,
  });
}

export function directiveAirSuperiority(snap: AnalystSnapshot): Directive {
  return ask(snap, 'air_superiority', {
    budgetMult: budget(0.8, 1.5, 0.5, 1),
    buildOverrides: { AIRFIELD: 3 },
    unitWeightMult: { FIGHTER: 2.5, GUNSHIP: 2, BOMBER: 2, DEATHRAY: 2, HELICOPTER: 1.5, SPY_DRONE: 0.5 },
    aggressionOverride: 0.8,
  });
}

export function directiveBlitzCombinedArms(snap: AnalystSnapshot): Directive {
  return ask(snap, 'blitz_combined_arms', {
    budgetMult: budget(0.5, 2, 0.3, 1),
    unitWeightMult: { TANK: 1.5, HEAVY_TANK: 1.5, ANTIAIR: 1.5, HELICOPTER: 1.5, ROCKET_LAUNCHER: 1.3, RANGER: 1.3 },
    aggressionOverride: 0.8,
    forceNuke: hasNuke(snap),
  });
}

// ---------------------------------------------------------------- growth and defence

export function directiveEconomyBoom(snap: AnalystSnapshot, t: Turn): Directive {
  const stands = snap.myDerricks >= 8;
  return ask(snap, 'economy_boom', {
    budgetMult: stands ? budget(1.5, 1, 0.8, 0.3) : budget(3, 0.5, 0.5, 0.3),
    buildOverrides: { OIL_DERRICK: moreDerricks(t, snap, 'economy_boom', 5) },
    attackHold: !stands,
    aggressionOverride: stands ? 0.4 : 0.15,
  });
}

export function directiveDefensiveTurtle(snap: AnalystSnapshot, t: Turn): Directive {
  return ask(snap, 'defensive_turtle', {
    budgetMult: budget(1.5, 1, 2.5, 0.5),
    buildOverrides: {
      GUN_TURRET: 20,
      TESLA_COIL: 15,
      MISSILE_SHIELD: moreShields(t, snap, 'defensive_turtle'),
      OIL_DERRICK: moreDerricks(t, snap, 'defensive_turtle', 3),
    },
    attackHold: true,
    aggressionOverride: 0.2,
  });
}

export function directiveFortressGarrison(snap: AnalystSnapshot, t: Turn): Directive {
  return ask(snap, 'fortress_garrison', {
    budgetMult: budget(1.2, 1, 3, 0.3),
    buildOverrides: {
      BUNKER: 8,
      GUN_TURRET: 15,
      TESLA_COIL: 10,
      AA_TURRET: 6,
      OIL_DERRICK: moreDerricks(t, snap, 'fortress_garrison', 3),
    },
    unitWeightMult: { SNIPER: 2, ROCKET_LAUNCHER: 2, ENGINEER: 2, MORTAR: 1.5, ANTIAIR: 1.5 },
    attackHold: true,
    aggressionOverride: 0.15,
  });
}

export function directiveTechRush(snap: AnalystSnapshot, t: Turn): Directive {
  const isReady = snap.myExpUnits >= 3;
  return ask(snap, 'tech_rush', {
    budgetMult: budget(1.5, 1, 0.8, 3),
    buildOverrides: { EXPERIMENTAL_FACTORY: 2, OIL_DERRICK: moreDerricks(t, snap, 'tech_rush', 3) },
    unitWeightMult: { DEATHRAY: 3, MEGA_TANK: 2.5, SPIDER_ARTILLERY: 2, TESLA_TANK: 1.5, PRISM_TANK: 1.5 },
    attackHold: !isReady,
    aggressionOverride: isReady ? 0.9 : 0.3,
  });
}

/** For a side that is losing badly. It may still strike back, with small waves. */
export function directiveSurvival(snap: AnalystSnapshot): Directive {
  const wishes: Partial<Directive> = {
    budgetMult: budget(1, 1.2, 2, 0.3),
    buildOverrides: { GUN_TURRET: 10, AA_TURRET: 4, BUNKER: 4 },
    unitWeightMult: { ENGINEER: 2, ROCKET_LAUNCHER: 1.5, ANTIAIR: 1.5, MORTAR: 1.5 },
    aggressionOverride: 0.3,
    minWaveOverride: 10,
  };
  return ask(snap, 'survival', wishes, 120);
}

// ---------------------------------------------------------------- islands

export function directiveNavalDominance(snap: AnalystSnapshot): Directive {
  return ask(snap, 'naval_dominance', {
    budgetMult: budget(1, 1.5, 0.8, 1),
    buildOverrides: { NAVAL_DOCK: 3 },
    unitWeightMult: { BATTLESHIP: 3, DESTROYER: 2, SUBMARINE: 1.5, ACV: 2 },
  });
}

export function directiveAmphibiousAssault(snap: AnalystSnapshot): Directive {
  return ask(snap, 'amphibious_assault', {
    budgetMult: budget(0.8, 1.5, 0.5, 0.5),
    buildOverrides: { AIRFIELD: 2, NAVAL_DOCK: 2 },
    unitWeightMult: { THUNDERHAWK: 3, ACV: 2.5, HELICOPTER: 1.5, DESTROYER: 1.5 },
    attackHold: snap.myTransports < 2,
    aggressionOverride: 0.7,
  });
}

export function directiveIslandSiege(snap: AnalystSnapshot, t: Turn): Directive {
  const wishes: Partial<Directive> = {
    budgetMult: budget(1.2, 1, 1.5, 2),
    buildOverrides: {
      MISSILE_LAUNCHER: moreLaunchers(snap, 3),
      SHADOW_LAUNCHER: moreShadowLaunchers(snap, 4),
      NAVAL_DOCK: 2,
      OIL_DERRICK: moreDerricks(t, snap, 'island_siege', 3),
    },
    unitWeightMult: { BATTLESHIP: 3, DESTROYER: 2, SCUD: 2, SPIDER_ARTILLERY: 2, ACV: 1.5 },
    attackHold: true,
    aggressionOverride: 0.3,
    forceNuke: hasNuke(snap),
  };
  return ask(snap, 'island_siege', wishes, 80);
}

// ---------------------------------------------------------------- side strategies
// The main strategy alone decides whether to attack and how long the plan lasts.

export function directiveEconomicRaid(snap: AnalystSnapshot): Directive {
  const wishes: Partial<Directive> = {
    budgetMult: budget(1, 1.5, 0.5, 0.5),
    buildOverrides: { AIRFIELD: 2 },
    unitWeightMult: { HELICOPTER: 2.5, ROBOT_DOG: 2, SCOUT: 2, BOMBER: 2, SPY_DRONE: 1.5, RANGER: 1.5 },
    aggressionOverride: 0.7,
  };
  return ask(snap, 'economic_raid', wishes, 50);
}

export function directiveCounterAir(snap: AnalystSnapshot): Directive {
  const wishes: Partial<Directive> = {
    budgetMult: budget(0.8, 1.5, 2, 0.5),
    buildOverrides: { AA_TURRET: 8, SAM_TOWER: 4 },
    unitWeightMult: { FIGHTER: 3, ANTIAIR: 2.5, ROCKET_LAUNCHER: 2 },
    aggressionOverride: 0.5,
  };
  return ask(snap, 'counter_air', wishes, 50);
}

export function directiveLauncherHunt(snap: AnalystSnapshot, t: Turn): Directive {
  return ask(snap, 'launcher_hunt', {
    buildOverrides: { MISSILE_SHIELD: moreShields(t, snap, 'launcher_hunt') },
    unitWeightMult: { HELICOPTER: 1.5, BOMBER: 1.5, ARTILLERY: 1.3 },
    huntLaunchers: true,
  });
}
