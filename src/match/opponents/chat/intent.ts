/*
 * What a player means by a typed line. Players write in a hurry, so the phrases include short forms. No line can freeze
 * the game: the time for every pattern grows only in proportion to the line's length.
 */

const ARE = '(are|r)';
const YOU = '(you|u)';
const YOUR = '(your|ur)';
const HOME = '(base|hq|home|command center|command centre|cc)';

/** Keeps a phrase from being found inside another word: "op" isn't in "stop". */
const NOT_INSIDE_WORD = '(?<!\\w(?=\\w))';

/** Finds any of these phrases, with or without their apostrophes. */
export function phrases(...wanted: string[]): RegExp {
  const any = wanted.join('|').replaceAll("'", "'?");
  return new RegExp(`${NOT_INSIDE_WORD}(${any})${NOT_INSIDE_WORD}`, 'g');
}

/** What an answer calls the units and weapons that players name. The first row that fits a line is used. */
const AI_CHAT_UNIT_WORDS: readonly (readonly [noun: string, words: RegExp])[] = [
  ['mega tanks', phrases('mega ?tanks?')],
  ['heavy tanks', phrases('heavy tanks?')],
  ['tanks', phrases('tanks?')],
  ['the b-120', phrases('b-?120s?')],
  ['the splitter', phrases('splitters?|mirvs?')],
  ['the b-2', phrases('b-?2s?|stealth bombers?|moabs?')],
  ['nukes', phrases('nukes?|nuclear|nuking')],
  ['bombers', phrases('bombers?|b-?1s?')],
  ['subs', phrases('subs?|submarines?|zeus')],
  ['carriers', phrases('carriers?')],
  ['navy', phrases('navy|naval|ships?|boats?|battleships?|destroyers?|dreadnoughts?')],
  ['air', phrases('air|planes?|jets?|fighters?|helis?|helicopters?|gunships?|drones?')],
  ['artillery', phrases('artillery|arty|himars|scuds?|mortars?')],
  ['infantry', phrases('infantry|soldiers?|rangers?|snipers?|grunts?')],
  ['deathrays', phrases('deathrays?|lasers?')],
  ['spiders', phrases('spiders?')],
  ['turrets', phrases('turrets?|walls?|towers?|bunkers?')],
  ['missiles', phrases('missiles?|silos?|rockets?')],
];

/** What a line may mean, and how to recognise it. When several rows fit, the first one counts. */
const AI_CHAT_INTENTS = {
  gg: phrases('gg+|ggwp|good game|well played'),
  rematch: phrases('rematch|run it back|another (game|round|one)|play again|one more|^\\s*again\\s*\\?[\\s?]*$'),
  bye: phrases("bye+|cya|see (ya|you)|gtg|g2g|got to go|gotta go|brb|afk|be right back|later all|i'm out|leaving"),

  ask_units: phrases(
    'how (many|much) (units|troops|soldiers|guys|forces|army)',
    'how (big|large|strong) is (your|ur|ya) (army|force|military)',
    `${YOUR} (army|unit) (size|count)`,
    '^\\s*army size',
    `how many (do )?${YOU} (have|got)`,
  ),
  ask_oil: phrases(
    'how (much|many) (oil|money|cash|gold|resources|credits)',
    "how's (your|ur|the) (economy|eco|income|oil|money)",
    'how is (your|ur|the) (economy|eco|income|oil)',
    `${ARE} ${YOU} (rich|broke|poor)`,
    `${YOUR} (economy|eco|income|bank)\\s*\\?`,
  ),
  ask_plan: phrases(
    `what's ${YOUR} (plan|game ?plan|next move)`,
    `what (is|are) ${YOUR} (plans?|next move)`,
    `what ${ARE} ${YOU} (building|making|doing|planning|up to|working on|saving (up )?for|going to do|gonna do)`,
    "what's next",
    `what (will|do) ${YOU} do next`,
    'whatcha (doing|building|up to)',
    'wyd',
  ),
  ask_winning: phrases(
    "(who's|who is) (winning|ahead|leading|in the lead|on top)",
    "(what's|what is) the score",
    '(am|are|r) (i|we) (winning|ahead|losing)',
    'who (will|gonna|is going to) win',
    'what place (are|r|am) (you|u|i) in',
  ),
  ask_why: phrases(
    "why( did| do| are| would| have| r|'d| 'd) (you|u|ya) (\\w+ )?(attack(ing|ed)?|hit(ting)?|target(ing|ed)?|nuk(e|ed|ing)|" +
      'bomb(ed|ing)?|rush(ed|ing)?|raid(ed|ing)?|focus(ing|ed)?|pick(ed|ing)?|hate|hunt(ing)?)',
    `why ${ARE} ${YOU} (coming|going) (at|for|after) me`,
    'why me',
    'why (does|do|is|are) (everyone|everybody|every one) (attack(ing)?|target(ing)?|hate|hit(ting)?|pick(ing)?)( on)? me',
    `what did i( ever)? do to ${YOU}`,
    'why (attack|target|pick on|hit|nuke) me',
  ),
  ask_where: phrases(
    `where ${ARE} (you|u|ya)(?! (goin|from|attacking|sending|building|headed|heading))`,
    `(where's|where is) ${YOUR} ${HOME}`,
    `where (do|d) ${YOU} live`,
  ),
  ask_ally: phrases(
    `${ARE} we (allies|allied|friends|on the same (side|team)|teammates|a team)`,
    `(will|would|are) ${YOU} (help|going to help|gonna help) me`,
    `(whose|which) side ${ARE} ${YOU} on`,
    `${ARE} ${YOU} (with me|on my (side|team)|my (ally|friend)|friendly|an ally|allied with me)`,
  ),
  ask_who: phrases(
    `who ${ARE} ${YOU}(?! (attacking|targeting|going|fighting|after|with|allied|helping))`,
    `^\\s*what ${ARE} ${YOU}[\\s?]*$`,
    `what (kind|sort|type) of (ai|bot|player|commander|enemy|opponent) ${ARE} ${YOU}`,
    `what's ${YOUR} (personality|name|deal|style|story)`,
    `what is ${YOUR} (personality|name|style)`,
    '(tell me about|describe|introduce) (yourself|urself)',
  ),

  greet: phrases('hi+|hey+|hello+|yo+|sup|howdy|greetings|gl ?hf|good luck|have fun|morning|evening'),
  bot: phrases(
    `${ARE} ${YOU} (an? )?(bot|ai|human|real|computer|robot|person)`,
    `${YOU} (an? )?(bot|robot)`,
    'is (this|that) (an? )?(bot|ai)',
    'bots?\\?',
  ),
  peace: phrases(
    'peace|truce|cease ?fire|ally|alliance|team up|surrender|give up|forfeit|mercy',
    'stop (it|attacking|shooting)|leave me alone|go away|friends?',
  ),
  strategy: phrases(
    'strats?|strategy|tactics|tips?|advice|build order|opener',
    `how do ${YOU} (play|win|do it)`,
    `what's ${YOUR} (build|secret)`,
  ),
  help: phrases('help+|save me|need (backup|support|help|units|reinforcements)|assist|sos|rescue'),
  command: phrases(
    "^((let's|everyone|all) )?(attack|push|defend|rush|focus|hit|go|send|follow|come|regroup|group up|retreat|fall back|" +
      'kill|take out|nuke|raid|charge|hold)',
  ),
  sorry: phrases("sorry|sry|soz|my bad|mb|oops|apologi[sz]e|apologies|didn't mean"),
  thanks: phrases('thanks|thank (you|u)|thx|ty|tyvm|tysm|appreciate (it|that)'),
  complain: phrases(
    'op|overpowered|unfair|cheat(s|er|ing)?|hack(s|er|ing)?|imba|broken|lag(gy|ging)?|rigged|bs|nerf|so annoying',
  ),
  boast: phrases(
    "i'm (winning|the best|so good|better|unbeatable|too good|a god|goated|a pro)",
    "i'm crushing|i win|i own (you|u|this)|easy win|too easy|get good|git gud",
    `${YOU} can't (stop|beat) me`,
  ),
  insult: phrases(
    'noob|nub|newb|trash|(?<!not )bad|ez|easy|sucks?|loser|idiot|stupid|dumb|garbage|lame|weak',
    'pathetic|clown|bot|cringe|l2p',
  ),
  praise: phrases('nice|gj|good job|wp|good one|impressive|respect|not bad|well done|good move|clean|smart|cool|wow'),
  threat: phrases(
    "(you're|ur|you are) (going down|finished|done|toast|next)|(you're|ur) dead|dead meat",
    'gonna (get|kill|destroy|end|wreck)|(destroy|end|wipe) you',
    "i'm coming|coming for you|incoming|watch out|prepare",
  ),
  unit: new RegExp(AI_CHAT_UNIT_WORDS.map(([, words]) => words.source).join('|'), 'g'),
  surprise: phrases('wtf|omg|whoa+|woah|what the|no way|holy|huh+'),
  laugh: phrases('lo+l+|lmao+|(ha){2,}h?|hah|(he){2,}|rofl|xd|kek'),
  emote: /^\s*([:;=8][-']?[()dpo3\][|\\/*]+|x+d+|\^\^|o7|:3|t_t|;_;|-_-|\._\.)\s*$/g,
};

type KnownIntent = keyof typeof AI_CHAT_INTENTS;
export type ChatIntent = KnownIntent | 'question' | 'other';
/** A question that an opponent answers with facts. */
type Question = Extract<KnownIntent, `ask_${string}`>;

const ORDER = Object.keys(AI_CHAT_INTENTS) as KnownIntent[];
/** "don't" and "done" begin no question. */
const OPENS_QUESTION = /^(why|what|how|who|where|when|are|do(?!n)|does|can|will|is|did|u |you )/;

export function aiChatIntent(text: string): ChatIntent {
  const line = text.toLowerCase();
  const known = ORDER.find((intent) => isIn(line, AI_CHAT_INTENTS[intent]));
  if (known) return known;
  return OPENS_QUESTION.test(line) || line.trimEnd().endsWith('?') ? 'question' : 'other';
}

/** The noun with which an answer names a unit or weapon in the line; undefined when the line names none. */
export function aiChatUnitWord(text: string): string | undefined {
  const line = text.toLowerCase();
  return AI_CHAT_UNIT_WORDS.find(([, words]) => isIn(line, words))?.[0];
}

/** Whether a line contains a phrase of an intent, even if the line as a whole means something else. */
export function aiChatSays(intent: KnownIntent, text: string): boolean {
  return isIn(text.toLowerCase(), AI_CHAT_INTENTS[intent]);
}

export function isQuestion(intent: string): intent is Question {
  return intent.startsWith('ask_');
}

/**
 * Whether a question also contains an insult. The words of the question itself don't count, such as "bot" in "what kind
 * of bot are you".
 */
export function insultsBesides(question: Question, text: string): boolean {
  return aiChatSays('insult', text.toLowerCase().replaceAll(AI_CHAT_INTENTS[question], ' '));
}

function isIn(line: string, pattern: RegExp): boolean {
  return line.search(pattern) >= 0;
}
