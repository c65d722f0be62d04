import { phrases } from './intent';

/*
 * Finds players' lines about self-harm and insults against groups of people. After such a line, any remark of an
 * opponent could hurt, so all opponents are silent for a while. Talk about the game doesn't count: players may say that
 * they kill, hate or nuke tanks, or that they killed themselves with their own warhead.
 */

/** The plural `SELVES` counts only after a `WISH`, because "killed themselves" mostly means armies. */
const SELF = '(my|your|ur|him|her|them) ?self|your ?selves';
const SELVES = '(our|them) ?selves';
const WISH = "(should|must|could|to|wanna|gonna|go|let's)( (all|both|just|go|and))*";
const HARM = '(kill|hang|shoot|cut|hurt|harm|drown|neck|off)';
/** When these words follow, "kill yourself" is about the game. */
const OWN_WARHEAD = ' with (that|the|my|your|ur|his|her|our|their) (own )?(missile|moab|nuke|warhead)';

/*
 * Players call weapons, attacks and plans "suicide". These patterns find such harmless uses. They leave out "my plan",
 * "the way out" and "it was" on purpose: next to these words, "suicide" is often meant seriously.
 */
const WEAPON = '(boat|bomb|dog|drone|jet|plane|squad|tank|unit)(s|ers?)?';
const ATTACK = '(assault|attack|charge|push|raid|rush|wave)(s|es)?';
const ATTACKING =
  '(attack|charg|cross|driv|fight|fly|land|leav|march|push|raid|rush|sail|send|storm|walk|mov(?!ing on )|go(?=ing (after|alone|at|in|into|over|there|through) ))ing';
const ANY_PLAN = '(dive|idea|mission|move|plan|play|run|strategy|tactic)s?';
const IS =
  "('?s| is| are| was| were| looks?| looked| seems?| seemed| (would|will|must|might) be)" +
  '( \\w+ly| so| very| just| quite| pretty| kinda| like| pure| plain| total){0,2}';
const CALLED_SO = `(that|this|it(?! was)|(that|this|your|his|their) ${ANY_PLAN}|${WEAPON}|(${ATTACK}|${ATTACKING})( \\w+){0,5})${IS}`;
const FOR_WAR = `( ?(${WEAPON}|${ATTACK}|(dive|mission|move|play|run|strategy|tactic)s?)| to (${ATTACK}|go in|go there))`;

const HARM_TO_ONESELF = phrases(
  `${HARM}(ed|s|t?ing)? (${SELF})(?!${OWN_WARHEAD})|${WISH} ${HARM} ${SELVES}`,
  `kys|self[- ]?harm(ing)?|unalive|(?<!${CALLED_SO} )suicide(?!${FOR_WAR})`,
  `(?<!(it was|what a|the plan (is|was)|${CALLED_SO}) )suicidal(?!${FOR_WAR})`,
  'end(ing)? it all|(end(ed|ing)?|tak(e|ing)|took) (my|your|ur|his|her|their) (own )?life',
  '(?<!(you|u) )(want to|wanna) (die|be dead)|(i|you|u) should( just)? die|go( and)? die',
  "don't (want to|wanna) (live|be alive|exist|be here anymore)|(no reason|nothing left) to live( for)?",
  'wish (i|you|u) (was|were) dead|better off dead',
);

const SLURS = phrases(
  'nigg(er|a|ah)s?|fag(got)?s?|kikes?|spics?|gooks?|wetbacks?|beaners?|coons?|pakis?|(rag|towel)heads?|trann(y|ies)',
  // A chink in the armour is no slur.
  'chinks?(?! in )|retard(s|ed)?|subhumans?',
  'heil|hitler|nazis?|(?<!nuclear )holocaust|white power',
);

const PEOPLE =
  '(jews?|muslims?|christians?|hindus?|arabs?|blacks|gays?|lesbians?|(black|trans) people|immigrants?|migrants?|' +
  'refugees?|foreigners?|gypsies|women)';

const CALLS_AGAINST_PEOPLE = phrases(
  `(hate|kill|gas|shoot|burn|hang|nuke|bomb|deport|exterminate)( all| the| these| those| you| fucking)* ${PEOPLE}`,
  `${PEOPLE} (are|r|should|must|deserve)`,
  'should all (die|burn|hang|rot|be (dead|shot|killed|gassed|hanged|burned|deported))',
);

/** Whether a player's line speaks of harming oneself or holds words of hatred. */
export function forbidsBanter(text: string): boolean {
  const line = text.toLowerCase();
  return [HARM_TO_ONESELF, SLURS, CALLS_AGAINST_PEOPLE].some((pattern) => line.search(pattern) >= 0);
}
