/** How one kind of remark competes with everything else that an opponent could say. */
interface Remark {
  /** 1 is the most urgent, 5 the least. */
  priority: 1 | 2 | 3 | 4 | 5;
  /** The least time until the same opponent makes another remark of this kind; a minute by default. */
  pauseSeconds?: number;
  /** Doesn't wait for a pause in the talk. */
  urgent?: true;
  /** Can be said after a longer wait. Earlier remarks of this kind don't make it less likely. */
  lasting?: true;
  /** If the remark is addressed to another opponent, that opponent may reply. */
  answerable?: true;
  /** May be followed by a quick second line. */
  followUp?: true;
}

const REMARKS = {
  // Common events
  attacked: { priority: 3, followUp: true },
  repelled: { priority: 3 },
  lost_building: { priority: 3, followUp: true },
  lost_unit: { priority: 3, pauseSeconds: 150, followUp: true },
  killed_building: { priority: 4, answerable: true },
  killed_unit: { priority: 4, pauseSeconds: 90 },
  breakthrough: { priority: 3, followUp: true },
  attack_launched: { priority: 4, pauseSeconds: 150, answerable: true },
  nuke_fired: { priority: 2, answerable: true },
  nuke_hit: { priority: 1, followUp: true },
  crisis: { priority: 1, followUp: true },
  missile_hit: { priority: 3, followUp: true },
  match_start: { priority: 4, lasting: true },
  nuke_ready: { priority: 2, lasting: true },
  killed_hq: { priority: 1, urgent: true, followUp: true },
  lost_hq: { priority: 1, urgent: true },
  last_words: { priority: 1, urgent: true },
  taunt: { priority: 5, answerable: true, followUp: true },

  // Rarer events
  home_strike: { priority: 3 },
  escalate_1: { priority: 2 },
  escalate_2: { priority: 1, urgent: true },
  escalate_3: { priority: 1, urgent: true },
  rage_unleashed: { priority: 2, answerable: true },
  punish: { priority: 2, pauseSeconds: 150, answerable: true },
  proto_fielded: { priority: 2, lasting: true },
  econ_raided: { priority: 3, pauseSeconds: 180 },
  carrier_strike: { priority: 3, pauseSeconds: 180, answerable: true },
  rival_fallen: { priority: 2, lasting: true },
  evolved: { priority: 1, urgent: true, lasting: true },
  musing: { priority: 5, pauseSeconds: 150 },
  reply: { priority: 3, lasting: true },
  expanded: { priority: 3, pauseSeconds: 240, lasting: true },
  outnumbered: { priority: 2, pauseSeconds: 300, followUp: true },
  enemy_nuke_seen: { priority: 2, pauseSeconds: 600, lasting: true },
  followup: { priority: 2 },
  repeat_hit: { priority: 2, followUp: true },
  concede: { priority: 1, urgent: true, lasting: true },
  payback: { priority: 2, lasting: true },
  chatter: { priority: 3 },

  // Answers to what a player typed
  heard_greet: { priority: 2 },
  heard_gg: { priority: 2 },
  heard_insult: { priority: 2, followUp: true },
  heard_praise: { priority: 2 },
  heard_question: { priority: 2 },
  heard_peace: { priority: 2 },
  heard_threat: { priority: 2, followUp: true },
  heard_laugh: { priority: 2, followUp: true },
  heard_other: { priority: 2 },
  heard_ally: { priority: 2 },
  heard_answer: { priority: 2 },
  heard_thanks: { priority: 2 },
  heard_sorry: { priority: 2 },
  heard_bot: { priority: 2 },
  heard_strategy: { priority: 2 },
  heard_unit: { priority: 2 },
  heard_boast: { priority: 2 },
  heard_complain: { priority: 2 },
  heard_surprise: { priority: 2 },
  heard_help: { priority: 2 },
  heard_command: { priority: 2 },
  heard_bye: { priority: 2 },
  heard_rematch: { priority: 2 },
  heard_emote: { priority: 2 },
  heard_repeat: { priority: 2 },
  heard_ally_help: { priority: 2 },
  heard_ally_command: { priority: 2 },
  heard_ask_units: { priority: 2 },
  heard_ask_oil: { priority: 2 },
  heard_ask_plan: { priority: 2 },
  heard_ask_winning: { priority: 2 },
  heard_ask_why: { priority: 2 },
  heard_ask_where: { priority: 2 },
  heard_ask_ally: { priority: 2 },
  heard_ask_who: { priority: 2 },
} satisfies Record<string, Remark>;

/** What a remark is about; also the key of its lines in `ChatLines`. */
export type ChatKind = keyof typeof REMARKS;

export const CHAT_KINDS: Readonly<Record<ChatKind, Readonly<Remark>>> = REMARKS;
