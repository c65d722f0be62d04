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

export interface CalmAssault {
  v: number;
  n: number;
  at: number;
}

interface CalmRevenge {
  side: SideKey;
  size: number;
  v: number;
}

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

/** What a calm opponent remembers of each enemy's attacks, and how it answers. Other personalities don't use this. */
export type Calm = ReturnType<typeof freshCalm>;

export function freshCalm() {
  return {
    grudge: new Map<SideKey, Grudge>(),
    calmStrikeAt: NEVER,

    // The state of the base, and the enemies in it
    calmIncome: 0,
    calmCoreLast: null as number | null,
    calmCoreLost: [] as number[],
    calmTurretPeak: 0,
    calmIntruders: [] as CalmIntruder[],
    calmOwnInBlast: [] as (Point & { v: number })[],
    calmAssault: new Map<SideKey, CalmAssault>(),
    /** How desperate the opponent is, 0 to 1. */
    calmDesp: 0,

    // Answers
    calmRevenge: null as CalmRevenge | null,
    calmEsc: null as CalmEscalation | null,
    calmRaid: null as CalmRaid | null,
    calmRaidSide: null as SideKey | null,
    calmRevengeNow: false,
    calmRaidSent: null as number | null,
    calmRaidSentIds: null as number[] | null,
    lastCalmRaid: NEVER,
    lastCalmRevenge: NEVER,
    calmStrike: null as CalmStrike | null,
    lastCalmStrike: NEVER,
    calmWarSide: null as SideKey | null,
    calmWarNuke: false,
    calmRestUntil: NEVER,

    calmCampFrom: new Map<number, Point>(),
  };
}
