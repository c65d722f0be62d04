/** Points that aircraft are steered to lie this far inside the map, in px. */
export const AIR_EDGE_IN = 24;
