import type { UnitTable } from '../world/units';

/*
 * Where everything on an airfield stands. The same layout moves the aircraft and draws the field, so that the two
 * always match. The field was drawn for 192 × 96 px and is scaled up to the width of its footprint.
 */

/** The scale at which parked aircraft are drawn on the apron. */
export const AIR_PARK_SCALE: UnitTable<{ fixedWing: true }, number> = {
  FIGHTER: 0.68,
  BOMBER: 0.38,
  STEALTH_BOMBER: 0.56,
  AWACS: 0.45333,
  RAPIER: 0.6,
  B2: 0.35,
};

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A parking spot, measured from the field's middle; `a` is the heading of an aircraft parked there. */
interface ParkingSpot {
  x: number;
  y: number;
  a: number;
}

interface FieldLayout {
  w: number;
  h: number;
  /** The runway: its middle line, west and east ends and width. */
  rwY: number;
  rw0: number;
  rw1: number;
  rwH: number;
  /** The taxiway and the lane between the spots, both one-way westbound. */
  txY: number;
  laneY: number;
  /** The two lanes that join the taxiway and `laneY`: departures in the west, arrivals in the east. */
  laneW: number;
  laneE: number;
  /** Distances from the middle along the runway. */
  entry: number;
  touchdown: number;
  rollout: number;
  /** Aircraft lift off at most this far past the runway's east end. */
  liftoff: number;
  spots: readonly ParkingSpot[];
  hangars: readonly Box[];
  tower: Box;
  fuel: Box;
}

/** The layout as drawn. */
export const AIR_FIELD_ART: Readonly<FieldLayout> = {
  w: 192,
  h: 96,
  rwY: -34,
  rw0: -90,
  rw1: 90,
  rwH: 14,
  txY: -19,
  laneY: 15,
  laneW: -70,
  laneE: 70,
  entry: 215,
  touchdown: 78,
  rollout: 60,
  liftoff: 70,
  spots: Array.from({ length: 12 }, (_, i) => ({ x: -52 + (i % 6) * 22, y: i < 6 ? -2 : 33, a: -Math.PI / 2 })),
  hangars: [
    { x: -94, y: -8, w: 20, h: 22 },
    { x: -94, y: 18, w: 20, h: 22 },
  ],
  tower: { x: 80, y: -8, w: 14, h: 16 },
  fuel: { x: 78, y: 12, w: 16, h: 30 },
};

export const AIR_FIELD_SCALE = 4 / 3;

/** The layout in world pixels. The footprint is taller than the drawing: there is grass above and below. */
export const AIRBASE_GEO: Readonly<FieldLayout> = scaled(AIR_FIELD_ART, AIR_FIELD_SCALE, 256, 160);

function scaled(art: Readonly<FieldLayout>, k: number, w: number, h: number): FieldLayout {
  const box = (b: Box): Box => ({ x: b.x * k, y: b.y * k, w: b.w * k, h: b.h * k });
  return {
    w,
    h,
    rwY: art.rwY * k,
    rw0: art.rw0 * k,
    rw1: art.rw1 * k,
    rwH: art.rwH * k,
    txY: art.txY * k,
    laneY: art.laneY * k,
    laneW: art.laneW * k,
    laneE: art.laneE * k,
    entry: art.entry * k,
    touchdown: art.touchdown * k,
    rollout: art.rollout * k,
    liftoff: art.liftoff * k,
    spots: art.spots.map(({ x, y, a }) => ({ x: x * k, y: y * k, a })),
    hangars: art.hangars.map(box),
    tower: box(art.tower),
    fuel: box(art.fuel),
  };
}
