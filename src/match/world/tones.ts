/* How it looks when a player is told no, and how long he can read it. */

export const REFUSED = '#ffaa44';
export const REFUSED_MS = 2500;
