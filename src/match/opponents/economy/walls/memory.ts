/** Inclusive tile bounds. */
export interface WallRegion {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** The ring of walls as it is planned. Tiles are stored by their index. */
export type Walls = ReturnType<typeof freshWalls>;

export function freshWalls() {
  return {
    wallRing: null as number[] | null,
    wallGaps: null as Set<number> | null,
    wallGapCentres: null as number[] | null,
    wallReserved: null as Set<number> | null,
    wallInside: null as Uint8Array | null,
    wallRegion: null as WallRegion | null,
    /** Buildings farther than this from the Command Center, in tiles, stay outside the ring. */
    wallCoreCap: null as number | null,
    wallLineCount: 0,
    /** Calls of `aiWallStep` until a ring is planned again, after one that left no way out. */
    wallPlanWait: 0,
    /** The gaps of earlier, smaller rings and the tiles beside them, which stay free. */
    wallKeepOpen: null as Set<number> | null,
    /** Calls of `aiWallStep` since the ring was last compared with the base. */
    wallGrowTick: 0,
    wallGrowMaxed: false,
    /** The ids of old walls inside a grown ring, which are still to be removed. */
    wallStale: [] as number[],
  };
}
