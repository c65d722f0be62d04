import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';

/** What one enemy has done to a calm opponent, by class; each whole point counts as one strike to answer. */
export interface Grudge {
  ground: number;
  shelling: number;
  missile: number;
  nuke: number;
  silo: number;
  last: number;
  shellerId: number | null;
}

interface CalmIntruder extends Point {
  id: number;
  side: SideKey;
  /** The value, in oil, of hitting this unit with a missile. */
  v: number;
}

/** An assault on the base: its largest value in oil, its largest number of units, and when it last was large enough. */
export interface CalmAssault {
  v: number;
  n: number;
  at: number;
}

/** An assault to avenge: who made it, how many units it had, and their value in oil. */
interface CalmRevenge {
  side: SideKey;
  size: number;
  v: number;
}

/** Until `until`, the opponent may fire missiles at `side`; at level 2, also warheads. */
interface CalmEscalation {
  level: 1 | 2;
  side: SideKey;
  until: number;
}

export interface CalmRaid {
  side: SideKey;
  waveId: number;
  since: number;
  size: number;
  revenge: boolean;
  ids: number[];
}

interface CalmStrike {
  targetId: number;
  ids: number[];
  since: number;
}

/**
 * What a calm opponent remembers of each enemy's attacks, and how it answers. Other personalities don't use this. Times
 * are match seconds.
 */
export type Calm = ReturnType<typeof freshCalm>;

export function freshCalm() {
  return {
    grudge: new Map<SideKey, Grudge>(),
    /** When an enemy's silo missile last hit the opponent's home. */
    calmStrikeAt: NEVER,

    // The state of the base, and the enemies in it
    calmIncome: 0,
    /** How many essential buildings stood at the last check, and the time of each recent loss. */
    calmCoreLast: null as number | null,
    calmCoreLost: [] as number[],
    calmTurretPeak: 0,
    calmIntruders: [] as CalmIntruder[],
    /** The opponent's buildings and its units at home: `v` is the loss in oil if its own missile hits them. */
    calmOwnInBlast: [] as (Point & { v: number })[],
    calmAssault: new Map<SideKey, CalmAssault>(),
    /** How desperate the opponent is, 0 to 1. */
    calmDesp: 0,

    // Answers
    calmRevenge: null as CalmRevenge | null,
    calmEsc: null as CalmEscalation | null,
    calmRaid: null as CalmRaid | null,
    /**
     * Used only during the launch of a raid: the side it attacks, whether it is a revenge, and how many and which units
     * have left; null if all have.
     */
    calmRaidSide: null as SideKey | null,
    calmRevengeNow: false,
    calmRaidSent: null as number | null,
    calmRaidSentIds: null as number[] | null,
    lastCalmRaid: NEVER,
    lastCalmRevenge: NEVER,
    /** The group sent at enemy artillery, and when the last group left. */
    calmStrike: null as CalmStrike | null,
    lastCalmStrike: NEVER,
    /** The enemy last chosen for a war, whether warheads may hit it, and until when the rage meter can't rise. */
    calmWarSide: null as SideKey | null,
    calmWarNuke: false,
    calmRestUntil: NEVER,

    /** Where the units last sent to camps came from, px, by id. */
    calmCampFrom: new Map<number, Point>(),
  };
}
