import type { Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';
import { AI_PERSONALITIES, type PersonalityKey } from '../../world/personalities';
import { randomBetween } from '../../world/random';
import type { Point } from '../../world/records/geometry';

/** The enemy's known forces, counted by kind, so that production can counter them. */
export interface PlayerComposition {
  infantry: number;
  vehicles: number;
  heavyVeh: number;
  air: number;
  artillery: number;
  naval: number;
  turrets: number;
}

/** An order that a unit of a launched wave will get in one of the next frames. */
export interface PendingAttackOrder {
  u: Unit;
  type: 'attack' | 'move';
  /** The target of an attack. */
  targetId: number | null;
  /** Where a move goes. */
  x: number;
  y: number;
  /** The building a flanking unit attacks from its waypoint. */
  flankTargetId: number | null;
  /** The building to which an escort accompanies the wave. */
  escortId: number | null;
}

/** The recent attacks on one building. */
export interface TargetTry {
  n: number;
  first: number;
  /** The lowest share of health that the building had when it was attacked. */
  best: number;
  /** Waves value the building less until this match second. */
  tired: number;
}

export interface WaveNote {
  t: number;
  size: number;
  /** How many enemy buildings the side had destroyed when the wave left. */
  k0: number;
  /** Enemy buildings destroyed between this wave and the next one; null for the newest wave. */
  gain: number | null;
}

interface WaveResult {
  time: number;
  lossRatio: number;
}

/** What an opponent remembers of its fights. Moments are match seconds, timers count seconds. */
export type Military = ReturnType<typeof freshMilitary>;

export function freshMilitary(personality: PersonalityKey) {
  const { baseAggression } = AI_PERSONALITIES[personality];
  return {
    // The threat at home
    /** Enemy force at home: 0 none, 1 light, 2 an attack, 3 a heavy one. */
    threatLevel: 0,
    threatSides: new Map<SideKey, number>(),
    chatThreatSide: null as SideKey | null,
    missileThreatAt: NEVER,
    playerComp: {
      infantry: 0,
      vehicles: 0,
      heavyVeh: 0,
      air: 0,
      artillery: 0,
      naval: 0,
      turrets: 0,
    } as PlayerComposition,
    playerAirCount: 0,
    playerLandCount: 0,
    baseHitAt: NEVER,
    baseHitBy: null as SideKey | null,
    /** The ship that last hit one of the side's buildings, and when. */
    shelledBy: null as number | null,
    shelledAt: NEVER,
    /** When an enemy silo missile last exploded near one of the side's buildings. */
    hitByMissile: NEVER,
    hitByMissileSide: null as SideKey | null,

    // Defence
    /** Seconds until a hit on a building other than the Command Center may call idle units again. */
    buildingDamageRallyCD: 0,
    /** When a hit last called units to the Command Center, and to each derrick, by its id. */
    ccDefenseCD: NEVER,
    derrickRallyCooldowns: new Map<number, number>(),
    defenderBuf: [] as Unit[],
    enemyScoreMap: new Map<number, number>(),
    sortedEnemyBuf: [] as Unit[],

    // How much it wants to attack
    aggression: baseAggression,
    baseAggression,
    lastBuildingCount: null as number | null,

    // Waves
    attackTimer: 0,
    /** Whether the side has ever sent a wave or gone to war. */
    hasAttacked: false,
    /** Whether the first wave has been due, even if it didn't leave. */
    isOpeningOver: false,
    pendingAttackOrders: [] as PendingAttackOrder[],
    /** The number of the last wave that left, counted from 1, and the number for a wave that is being launched. */
    waveId: 0,
    waveIdPending: 0,
    /** The best target of the last wave, and when it was chosen. */
    waveStrikeId: null as number | null,
    waveStrikeAt: NEVER,
    lastAttackLaunchTime: NEVER,
    lastWaveLossTime: NEVER,
    lastWaveResult: null as WaveResult | null,
    suppressLogged: null as string | null,
    atkCooldownLogged: false,
    crossWaterSuppressions: 0,
    /** By the id of the attacked building. */
    tgtTry: new Map<number, TargetTry>(),
    /** Until when a wave marches to a rival's start position because no target is known. */
    scoutUntil: NEVER,
    loggedHold: false,
    waveHist: [] as WaveNote[],
    /** Since when a larger wave than usual has been gathering. */
    massSince: null as number | null,
    massLogAt: NEVER,
    staged: false,
    stagedForce: null as number[] | null,
    stageTimer: 0,

    // Rage
    rageMeter: null as number | null,
    rageUnitDeaths: 0,
    rageBldDeaths: 0,
    /** The time of the last missile hit that the meter has counted. */
    rageMissileAt: NEVER,
    /** When the rage attack ends. */
    rageCooldownUntil: 0,
    /** Until when no rage attack starts, because water stopped the last one. */
    rageWaterUntil: NEVER,
    /** Until when the rage meter of a losing turtle can't rise. */
    rageSuppressUntil: NEVER,
    rageHeldLogged: false,
    /**
     * Seconds since the last check for a repelled attack, the threat at that check, and when such an attack last
     * added rage.
     */
    defCounterTimer: randomBetween(0, 5),
    prevThreatForCounter: 0,
    lastRepelBonus: NEVER,
    chatThreatAt: NEVER,
    chatRepelAt: NEVER,

    // Raids, scouts and escorts
    harassTimer: randomBetween(30, 40),
    lastHarassType: null as number | null,
    airRaidTimer: randomBetween(90, 110),
    lastLauncherStrike: NEVER,
    transportTimer: randomBetween(0, 6),
    scoutTimer: randomBetween(45, 55),
    airScoutTimer: randomBetween(25, 35),
    airPatrolIds: new Set<number>(),
    calmPicket: null as Point | null,

    // Shadow Drones
    aiShadowTimer: randomBetween(0, 4),
    shadowDroneSent: 0,
    shadowDroneLost: 0,
    /** Whether drones are saved up for volleys: decided once by chance, null until then. Heavy losses turn it on. */
    shadowRaidMode: null as boolean | null,
  };
}
