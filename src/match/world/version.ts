/** The build's version, as players read it. */
export const GAME_VERSION = '0.9.72';

/**
 * The version of the wire format. Machines with different versions can't play together. Raise it with every new unit,
 * building, research or order, and with every new member of a record, because the wire names all these by their places
 * in the tables.
 *
 * The format of the present version must stay as it is, since other hosts and guests already use it. They may also send
 * members that this game never writes, such as a unit's speed. So keep the code that reads these members, even if it
 * looks unused.
 */
export const MP_WIRE_VERSION = 35;
