import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';
import { perMatch } from '../../world/per-match';
import type { UnitType } from '../../world/units';
import type { ChatKind } from './kinds';

/** What is known of an event. A line that needs something which is absent can't be said. */
export interface ChatContext {
  /** Whom the remark is addressed to. */
  to?: SideKey | null;
  /** Display names of the types involved. */
  bld?: string;
  unit?: string;
  /** A count: the size of a wave, the attackers at the base, the losses in a row. */
  n?: number;
  /** The building that was lost is one that the base needs. */
  major?: boolean;
  /** It isn't the first one that was lost. */
  again?: boolean;
  /** The Command Center that fell ends that side's match. */
  final?: boolean;
  /** Near the speaker's own buildings or away from them. */
  home?: boolean;
  /** The shape of a departing wave. */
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
  /** When it happened, or when the line will have been typed, if that lies ahead. */
  at: number;
  /** An answer or a second line. It was decided on before, so neither a pause nor chance holds it back. */
  talk: boolean;
}

/** Everything that the opponents have said in this match, the lines as the library has them. */
export const transcript = perMatch(() => ({ said: [] as SaidLine[] }));

/** Until when all opponents are silent, whatever happens. */
export const hush = perMatch(() => ({ until: NEVER }));

interface SaidLine {
  side: SideKey;
  kind: ChatKind;
  line: string;
  at: number;
}

/** When the opponent of `side` last spoke, or any opponent; about `kind`, or about anything. */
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
    /** At most one of a kind, unless it is talk. */
    pending: [] as ChatCandidate[],
    /** When it next considers speaking, and until when it rests after its last line. */
    tickAt: 0,
    nextAt: 0,

    /** The value in oil of what it destroyed and of what it lost, both fading, and when they last faded. */
    won: 0,
    lost: 0,
    balAt: 0,
    /** When it last destroyed buildings, and when each enemy destroyed its own. */
    kills: [] as number[],
    hitBy: new Map<SideKey, number[]>(),
    /** The most buildings it ever had. */
    peakBld: 0,
    crisisSaid: false,
    concedeSaid: false,
    fielded: new Set<UnitType>(),

    greeted: false,
    /** When it next considers a taunt, or a remark into the silence, and how many of those it has made to players. */
    tauntAt: 0,
    museAt: 0,
    museN: 0,
    /** When it last retorted to another opponent, and when it last added a second line to its own. */
    replyAt: NEVER,
    followAt: NEVER,

    /** When it last put a question to the players, until one answers, and when it last answered one of them. */
    askedAt: NEVER,
    heardAt: NEVER,
    /** Who insulted it last. */
    insultBy: null as { side: SideKey; at: number } | null,
  };
}

/** How long an insult is remembered. */
const AI_CHAT_GRUDGE_S = 600;

/** Whether the latest insult came from this side and isn't forgotten yet. */
export function aiChatResents({ insultBy }: Chat, side: SideKey, now: number): boolean {
  return insultBy?.side === side && now - insultBy.at <= AI_CHAT_GRUDGE_S;
}
