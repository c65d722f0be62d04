import type { BuildingType } from '../world/buildings';
import type { Building, Unit } from '../world/entity';
import { type SeatKey, type SideKey, TILE } from '../world/match-setup';
import { getOil } from '../world/oil';
import { perMatch } from '../world/per-match';
import { AI_PERSONALITIES, type Personality, type PersonalityKey } from '../world/personalities';
import { clock, frame, match } from '../world/state';
import { type Calm, freshCalm } from './calm/memory';
import { type Chat, freshChat } from './chat/memory';
import { type BuildCheck, freshCheck } from './economy/build-check/findings';
import { type Economy, freshEconomy, freshSaving, type Saving } from './economy/memory';
import { freshWalls, type Walls } from './economy/walls/memory';
import { freshKnowledge, type Knowledge } from './knowledge/memory';
import { freshMilitary, type Military } from './military/memory';
import { type Directive, freshStrategy, type Strategy } from './strategy/memory';
import { freshStrikes, type Strikes } from './strikes/memory';

/** The stage of an opponent's game. */
export type Phase = 1 | 2 | 3;

/** The phase that sets the size of the side's base and waves. */
export function sizePhase({ pDef, phase }: Turn): Phase {
  return pDef.staysSmall ? 1 : phase;
}

/** The side's buildings by type, when they were sorted, and how many there were. */
interface SortedBuildings {
  byType: Map<BuildingType, Building[]>;
  at: number;
  count: number;
}

/** How an evolving opponent changes its personality in the course of a match. */
export interface EvolveSchedule {
  ladder: readonly PersonalityKey[];
  /** Seconds from one step to the next. */
  delays: number[];
  stage: number;
  nextAt: number;
}

/**
 * One opponent: who it is, what it remembers, and how things stand at its present turn. Every pass gets this record.
 * Times are match seconds, places world pixels and angles radians unless a field says otherwise.
 */
export interface Turn {
  side: SeatKey;
  personality: PersonalityKey;
  /** The personality's profile, adjusted to this map. */
  pDef: Readonly<Personality>;
  evolve: EvolveSchedule | null;
  /** The opponent holds the seat of a player who dropped out, and never speaks. */
  mpTakeover: boolean;
  /** The tile of the side's base. In a sandbox, a new Command Center can move it. */
  baseX: number;
  baseY: number;
  cmdCenter: number | null;
  /** Seconds for which the opponent, or the player whose seat it holds, has played. They decide the phase. */
  phaseTimer: number;
  phase: Phase;
  lastLoggedPhase: Phase | null;

  // The opponent's memory, one record for each part of its work
  knowledge: Knowledge;
  economy: Economy;
  walls: Walls;
  saving: Saving;
  military: Military;
  calm: Calm;
  strikes: Strikes;
  strategy: Strategy;
  chat: Chat;
  /** Seconds since each step of the schedule last ran, by the step's `clock`. */
  clocks: { [clock: string]: number };

  // The present turn
  /** The simulation step in match seconds. */
  dt: number;
  now: number;
  /** The side's oil, as the opponent last read it. */
  oil: number;
  /** The side's living units, the idle ones among them, and its living buildings, as of the start of the frame. */
  units: Unit[];
  idle: Unit[];
  buildings: Building[];
  sorted: SortedBuildings;
  /** The base point in world pixels: the Command Center or, if there is none, the corner of the tile (baseX, baseY). */
  bx: number;
  by: number;
  /** The directive in force; null once it has expired. */
  directive: Directive | null;
  /** How many more units may be ordered before the army cap; Infinity until the production pass sets it. */
  capLeft: number;
  /** Whether a turtle's transports may cross the water: during its rage and for a while after it. */
  crossingOpen: boolean;
  /** What the latest build check has worked out. */
  check: BuildCheck;
}

/** The computer opponents; they exist on the machine that runs the simulation. */
export const opponents = perMatch(() => ({ aiStates: new Map<SideKey, Turn>() }));

/** The opponent that plays a side. Sets its `now` to the present, because events also happen between its turns. */
export function opponentOf(side: SideKey): Turn | undefined {
  const t = opponents.aiStates.get(side);
  if (t) t.now = clock.gameTime;
  return t;
}

/** Gives an opponent another personality. */
export function adopt(t: Turn, personality: PersonalityKey): void {
  t.personality = personality;
  t.pDef = habitsOf(personality);
  t.military.baseAggression = t.pDef.baseAggression;
  t.military.aggression = t.pDef.baseAggression;
}

/** How a personality plays on the map of this match. */
function habitsOf(personality: PersonalityKey): Readonly<Personality> {
  const habits = AI_PERSONALITIES[personality];
  const { unitWeights, amongIslands } = habits;
  if (!match.islandMaps || !amongIslands) return habits;
  return { ...habits, ...amongIslands, unitWeights: { ...unitWeights, ...amongIslands.unitWeights } };
}

export function newOpponent(side: SeatKey, baseX: number, baseY: number, personality: PersonalityKey): Turn {
  return {
    side,
    personality,
    pDef: habitsOf(personality),
    evolve: null,
    mpTakeover: false,
    baseX,
    baseY,
    cmdCenter: null,
    phaseTimer: 0,
    phase: 1,
    lastLoggedPhase: null,

    knowledge: freshKnowledge(),
    economy: freshEconomy(),
    walls: freshWalls(),
    saving: freshSaving(),
    military: freshMilitary(personality),
    calm: freshCalm(),
    strikes: freshStrikes(),
    strategy: freshStrategy(),
    chat: freshChat(),
    clocks: {},

    dt: 0,
    now: clock.gameTime,
    oil: getOil(side),
    units: frame.frameSideUnits[side],
    idle: frame.frameSideIdle[side],
    buildings: frame.frameSideBuildings[side],
    sorted: { byType: new Map(), at: Number.NaN, count: 0 },
    bx: baseX * TILE,
    by: baseY * TILE,
    directive: null,
    capLeft: Number.POSITIVE_INFINITY,
    crossingOpen: false,
    check: freshCheck(),
  };
}
