import type { SideKey } from '../match-setup';
import type { UnitType } from '../units';

/** What happened, in lower case; it keys priorities, cooldowns and the library of lines. */
export type ChatKind = string;

/** What an event knows. A line that needs a field which is absent can't be said. */
export interface ChatContext {
  /** The side addressed: raisers pass its key, the engine turns it into the name that is shown. */
  name?: string | null;
  to?: SideKey;
  /** Display names of a type involved. */
  bld?: string;
  unit?: string;
  /** A count: the size of a wave, the attackers at the base, the losses in a row. */
  n?: number;
  major?: boolean;
  nuke?: boolean;
  /** The Command Center that fell ends that side's match. */
  final?: boolean;
  /** Near the speaker's own buildings or away from them. */
  home?: boolean;
  /** The shape of a departing wave. */
  ground?: boolean;
  air?: boolean;
  proto?: boolean;
  /** The trade balance at the moment of speaking. */
  ahead?: boolean;
  behind?: boolean;
  /** The line answers team chat and stays in the team. */
  team?: boolean;
  /** The facts of an answer, as texts. */
  units?: string;
  'units~'?: string;
  buildings?: string;
  oil?: string;
  'oil~'?: string;
  rank?: string;
  leader?: string;
  goal?: string;
  reason?: string;
  where?: string;
}

/** One line that waits to be said. */
interface ChatCandidate {
  kind: ChatKind;
  ctx: ChatContext;
  /** 1 is the most urgent, 5 the least. */
  pri: number;
  /** When it was raised, or when it becomes due if that lies ahead; match seconds. */
  t: number;
  /** An answer or a follow-up: rationed when it was queued, so it skips cooldowns and chance. */
  talk: boolean;
  /** No usable line was found for it. */
  skip: boolean;
}

/** What one computer opponent remembers of talking. Times are match seconds; -1e9 stands for never. */
export interface ChatState {
  pending: ChatCandidate[];
  nextAt: number;
  kindLast: Map<ChatKind, number>;
  kindHist: Map<ChatKind, number[]>;
  recent: string[];
  kills: number[];
  /** Seconds gathered toward the next speaking tick. */
  timer: number;
  peakBld: number;
  crisisSaid: boolean;
  concedeSaid: boolean;
  /** The trade balance in oil, halving with time. */
  won: number;
  lost: number;
  balAt: number;
  greeted: boolean;
  lastSaid: number;
  tauntAt: number;
  museAt: number;
  museN: number;
  replyAt: number;
  followAt: number;
  askedAt: number | null;
  heardAt: number | null;
  insultBy: { side: SideKey; at: number } | null;
  hitBy: Map<SideKey, number[]>;
  hqLostAt: number | null;
  fielded: Set<UnitType>;
}
