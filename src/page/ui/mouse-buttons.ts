/* What a mouse event calls its buttons. */

export const LEFT = 0;
export const MIDDLE = 1;
export const RIGHT = 2;
