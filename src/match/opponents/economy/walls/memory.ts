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
    wallCoreCap: null as number | null,
    wallLineCount: 0,
    wallPlanWait: 0,
    wallKeepOpen: null as Set<number> | null,
    wallGrowTick: 0,
    wallGrowMaxed: false,
    wallStale: [] as number[],
  };
}
