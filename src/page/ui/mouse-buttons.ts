/* The values of a mouse event's `button`. */

export const LEFT = 0;
export const MIDDLE = 1;
export const RIGHT = 2;
