import { phrases } from './intent';

/*
 * What a player may write that is no matter of play. Any remark would be out of place, and an attack would read as
 * encouragement, so nothing is said for a while. Only what is meant for people counts: players may kill, hate and nuke
 * each other's tanks all day, and themselves with their own warhead.
 */

const SELF = '(my|your|ur|him|her|them|our) ?sel(f|ves)';

/** Behind "suicide": a weapon or a manoeuvre that is merely called so. */
const OF_WAR = 'attack|bomb|boat|charge|dive|drone|jet|mission|move|plane|play|push|raid|run|rush|squad|tank|unit|wave';

const HARM_TO_ONESELF = phrases(
  `(kill|hang|shoot|cut|hurt|harm|drown|neck|off)(ed|s|t?ing)? ${SELF}`,
  `kys|self[- ]?harm(ing)?|unalive|suicid(e|al)(?! ?(${OF_WAR}))`,
  '(end|ending|take|taking) (it all|(my|your|ur) (own )?life)',
  '(?<!(you|u) )(want to|wanna) (die|be dead)|(i|you|u) should( just)? die|go( and)? die',
  "don't (want to|wanna) (live|be alive|exist|be here anymore)|(no reason|nothing left) to live( for)?",
  'wish (i|you|u) (was|were) dead|better off dead',
);

const SLURS = phrases(
  'nigg(er|a|ah)s?|fag(got)?s?|kikes?|spics?|gooks?|wetbacks?|beaners?|coons?|pakis?|(rag|towel)heads?|trann(y|ies)',
  // One in the armour is none.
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
