import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';
import { perMatch } from '../../world/per-match';
import type { UnitType } from '../../world/units';
import type { ChatKind } from './kinds';

/** What is known of an event. Lines that need an absent field aren't said. */
export interface ChatContext {
  /** Whom the remark is addressed to. */
  to?: SideKey | null;
  /** Display names of the types involved. */
  bld?: string;
  unit?: string;
  /** A count, such as the size of a wave, the attackers at the base or the buildings lost to one enemy. */
  n?: number;
  /** The lost building is essential to the base. */
  major?: boolean;
  /** Not the first building that the side has lost. */
  again?: boolean;
  /** The side whose Command Center was destroyed has lost the match. */
  final?: boolean;
  /** Whether the event happened near the speaker's own buildings. */
  home?: boolean;
  /**
   * For a departing wave: whether any unit is a ground unit, whether all are aircraft, and whether any is experimental.
   */
  ground?: boolean;
  air?: boolean;
  proto?: boolean;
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

/** Something that an opponent could say. */
export interface ChatCandidate {
  kind: ChatKind;
  ctx: ChatContext;
  /** When the event happened; for a line that is still being typed, when the typing ends. */
  at: number;
  /** An answer or a second line. It has already been decided on, so it isn't held back by a pause or by chance. */
  talk: boolean;
}

/** Everything that the opponents have said in this match; the lines still have their tags and placeholders. */
export const transcript = perMatch(() => ({ said: [] as SaidLine[] }));

/** Until when all opponents are silent, whatever happens. */
export const hush = perMatch(() => ({ until: NEVER }));

interface SaidLine {
  side: SideKey;
  kind: ChatKind;
  line: string;
  at: number;
}

/** When the opponent of `side` last made a remark of `kind`; without an argument, any side or kind counts. */
export function lastSaid(side?: SideKey, kind?: ChatKind): number {
  const last = transcript.said.findLast(
    (line) => line.side === (side ?? line.side) && line.kind === (kind ?? line.kind),
  );
  return last?.at ?? NEVER;
}

/** What an opponent remembers of talking. Times are match seconds. */
export type Chat = ReturnType<typeof freshChat>;

export function freshChat() {
  return {
    /** What the opponent could say: at most one of each kind, apart from those with `talk`. */
    pending: [] as ChatCandidate[],
    /** When the opponent next considers speaking, and until when it rests after its last line. */
    tickAt: 0,
    nextAt: 0,

    /** The value in oil of what the side destroyed and of what it lost, both fading, and when they last faded. */
    won: 0,
    lost: 0,
    balAt: 0,
    /** When the side destroyed buildings lately, and when each enemy destroyed buildings of this side. */
    kills: [] as number[],
    hitBy: new Map<SideKey, number[]>(),
    /** The most buildings the side ever had, not counting walls. */
    peakBld: 0,
    crisisSaid: false,
    concedeSaid: false,
    fielded: new Set<UnitType>(),

    greeted: false,
    /**
     * When the opponent may next taunt, when it may next think aloud, and how many thoughts it has had with a player
     * among its enemies.
     */
    tauntAt: 0,
    museAt: 0,
    museN: 0,
    /**
     * When the opponent last replied to another opponent, and when it last followed a remark of its own with a second
     * line.
     */
    replyAt: NEVER,
    followAt: NEVER,

    /** When the opponent asked the players a question that is still open, and when it last answered a player. */
    askedAt: NEVER,
    heardAt: NEVER,
    /** Who insulted the opponent last, and when. */
    insultBy: null as { side: SideKey; at: number } | null,
  };
}

/** How long an insult is remembered. */
const AI_CHAT_GRUDGE_S = 600;

/** Whether the latest insult came from this side and isn't forgotten yet. */
export function aiChatResents({ insultBy }: Chat, side: SideKey, now: number): boolean {
  return insultBy?.side === side && now - insultBy.at <= AI_CHAT_GRUDGE_S;
}
