/* The colours of notices, by what they tell the player. Some share a shade. */

/** The colour of the notice for a refused order, and how long this notice stays, in ms. */
export const REFUSED = '#ffaa44';
export const REFUSED_MS = 2500;
/** Nothing is lost yet: a slow connection, a wait, a cheat. */
export const WARNING = '#ffaa44';
export const IMPOSSIBLE = '#ff4444';
/** A unit, a building or the connection is lost. */
export const LOST = '#ff4444';
export const BAD_NEWS = '#ff6644';
/** Oil or power is missing, or a player has left. */
export const MISSING = '#ff8844';
export const ATTACK = '#ff8844';

export const GOOD_NEWS = '#44ff88';
/** Something has changed: a level, a rally point, a pause. */
export const NEWS = '#ffdd44';
/** An order was accepted, and other plain facts. */
export const INFO = '#88ccff';
/** Something was added: a player to the lobby, or a research to the queue. */
export const ADDED = '#44ccff';
export const BUILDING = '#44aaff';
export const SWITCHED = '#44ddff';
/** A map or a scene was saved or loaded. */
export const SAVED = '#88ffbb';
export const EMPTY_GROUP = '#8899aa';

// ---------------------------------------------------------------- for one kind of notice each

export const HEAVY_ATTACK = '#ff4400';
export const CRITICAL_ATTACK = '#ff0000';
export const MOURNING = '#ff4466';
export const STOCKPILE_EMPTY = '#ffcc66';
export const CARPET_PROMPT = '#ffcc88';
export const SANDBOX = '#88ddff';
export const SANDBOX_REFUSED = '#ff8866';
export const CONSOLE = '#00ff88';
