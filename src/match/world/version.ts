/** The build's version, as players read it. */
export const GAME_VERSION = '0.9.72';

/** Version of what crosses the wire; machines with different ones can't play together. */
export const MP_WIRE_VERSION = 35;
