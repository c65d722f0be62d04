/** A place in the world, in world pixels unless said otherwise. */
export interface Point {
  x: number;
  y: number;
}

/** A place on the map, in whole tiles. */
export interface Tile {
  tx: number;
  ty: number;
}
