import { isInView } from '../world/camera';
import type { TrackMark, TrailPoint, WakeParticle } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import { field } from '../world/state';
import type { UnitTable } from '../world/units';

/** What moving units leave behind: tracks of vehicles, wakes of ships, trails of engines. */
type Mark = TrackMark | WakeParticle | TrailPoint;

/** Used records, for the next marks. */
export const trackFreeList: TrackMark[] = [];
export const wakeFreeList: WakeParticle[] = [];
export const airTrailFreeList: TrailPoint[] = [];

const TRACK_STOCK = 600;
const WAKE_STOCK = 300;
const AIR_TRAIL_STOCK = 800;

/**
 * Creates records before a match, so that its first battles don't have to. This is needed before every match, because
 * the marks that were left at the end of the last one don't return their records.
 */
export function stockMarks(): void {
  while (trackFreeList.length < TRACK_STOCK) trackFreeList.push(makeTrack());
  while (wakeFreeList.length < WAKE_STOCK) wakeFreeList.push(makeWake());
  while (airTrailFreeList.length < AIR_TRAIL_STOCK) airTrailFreeList.push(makeTrail());
}

// Each kind of record is created in one place only, so that all have the same shape. This keeps the ageing of hundreds
// of marks fast.

export function makeTrack(): TrackMark {
  return { x: 0, y: 0, angle: 0, age: 0, utype: 'INFANTRY', seen: false };
}

export function makeWake(): WakeParticle {
  return { x: 0, y: 0, angle: 0, spd: 0, age: 0, utype: 'PT_BOAT', uid: 0, seed: 0, seen: false };
}

export function makeTrail(): TrailPoint {
  return { x: 0, y: 0, dx: 0, dy: 0, age: 0, maxLife: 0, shadowTrail: false };
}

/** Ages all marks and drops those whose time is over. */
export function ageMarks(dt: number): void {
  age(field.tracks, trackFreeList, trackLife, dt);
  age(field.wakes, wakeFreeList, wakeLife, dt);
  age(field.airTrails, airTrailFreeList, trailLife, dt);
}

/** The marks keep their order, so that the oldest are at the front when a list is trimmed. */
function age<M extends Mark>(marks: M[], freeList: M[], lifeOf: (mark: M) => number, dt: number): void {
  let kept = 0;
  for (const mark of marks) {
    mark.age += dt;
    if (mark.age < lifeOf(mark)) marks[kept++] = mark;
    else freeList.push(mark);
  }
  marks.length = kept;
}

/** Seconds that a track lasts. */
export const TRACK_MAX_AGE = 60;

function trackLife(): number {
  return TRACK_MAX_AGE;
}

/**
 * A ship's hull as it is drawn, and its wake. `stern` and `bow` are measured from the ship's middle. `maxAge` is in
 * seconds, the rest in px.
 */
interface WakeGeometry {
  maxAge: number;
  spawnDist: number;
  stern: number;
  beam: number;
  len: number;
  bow: number;
}

export const WAKE_GEO: UnitTable<{ body: 'hull' }, Readonly<WakeGeometry>> = {
  PT_BOAT: { maxAge: 3.0, spawnDist: 6, stern: 18, beam: 14, len: 36, bow: 18 },
  SUBMARINE: { maxAge: 3.2, spawnDist: 8, stern: 25, beam: 14, len: 51, bow: 26 },
  DESTROYER: { maxAge: 4.0, spawnDist: 8, stern: 28, beam: 22, len: 56, bow: 28 },
  BATTLESHIP: { maxAge: 5.4, spawnDist: 8, stern: 48, beam: 34, len: 94, bow: 46 },
  AEGIS: { maxAge: 4.2, spawnDist: 8, stern: 30, beam: 22, len: 62, bow: 32 },
  ACV: { maxAge: 3.4, spawnDist: 7, stern: 20, beam: 30, len: 44, bow: 22 },
  AIRCRAFT_CARRIER: { maxAge: 8.1, spawnDist: 8, stern: 84, beam: 48, len: 176, bow: 90 },
  ZEUS_SUB: { maxAge: 4.5, spawnDist: 8, stern: 66, beam: 28, len: 127, bow: 61 },
  DREADNOUGHT: { maxAge: 8.5, spawnDist: 8, stern: 84, beam: 50, len: 176, bow: 90 },
};

function wakeLife({ utype }: WakeParticle): number {
  return WAKE_GEO[utype]?.maxAge ?? 0;
}

function trailLife({ maxLife }: TrailPoint): number {
  return maxLife;
}

/**
 * For tracks, then for wakes: how many marks are kept when the list is trimmed, and the number above which it is
 * trimmed. Marks in view, or at most `…_TRIM_MARGIN` px outside it, are dropped last.
 */
const TRACK_CAP = 600;
const TRACK_CAP_HI = 700;
const TRACK_TRIM_MARGIN = 96;
const WAKE_CAP = 700;
const WAKE_CAP_HI = 800;
const WAKE_TRIM_MARGIN = 150;

/** Limits the number of vehicle tracks. Those out of view are dropped first. */
export function trimTracks(): void {
  if (field.tracks.length > TRACK_CAP_HI) trimMarks(field.tracks, TRACK_CAP, TRACK_TRIM_MARGIN, trackFreeList);
}

export function trimWakes(): void {
  if (field.wakes.length > WAKE_CAP_HI) trimMarks(field.wakes, WAKE_CAP, WAKE_TRIM_MARGIN, wakeFreeList);
}

function trimMarks<T extends Point>(marks: T[], cap: number, margin: number, freeList: T[]): void {
  let excess = marks.length - cap;
  let kept = 0;
  for (const mark of marks) {
    if (excess === 0 || isInView(mark.x, mark.y, margin)) marks[kept++] = mark;
    else {
      freeList.push(mark);
      excess--;
    }
  }
  marks.length = kept;
  if (excess > 0) freeList.push(...marks.splice(0, excess));
}
