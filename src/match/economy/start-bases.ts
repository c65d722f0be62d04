import { pending } from '../world/pending';
import type { Tile } from '../world/records/geometry';

/** Places every seat's start base, the peace zones, the civilian pair and the animals. */
export function _initGame_placeBases(): void {
  pending('_initGame_placeBases');
}

/** The oil tile of the start derrick for a base around tile (cx, cy), or null when the map has none. */
export function _firstFreeOil(cx: number, cy: number): Tile | null {
  return pending('_firstFreeOil', null);
}
