/** The build's version, as players read it. */
export const GAME_VERSION = '0.9.72';

/**
 * Version of what crosses the wire; machines with different ones can't play together. It goes up with every new unit,
 * building, research or order, and with every new member of a record: they travel by their places in the tables.
 *
 * The format of today's version is fixed: hosts and guests that others have written use it too. So the readers take
 * more than this game writes, such as a unit's speed: leave that in, even if it looks unused.
 */
export const MP_WIRE_VERSION = 35;
