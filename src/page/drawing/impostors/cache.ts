import type { Building, Entity, Unit } from '../../../match/world/entity';
import { clock, view } from '../../../match/world/state';
import { LOD_SEED_TILES, seedTile } from '../buildings/seed-tile';
import { type Look, lodRenderToCanvas, wear } from '../entity-picture';
import { unitDensity } from '../pictures/density';
import { whenPicturesAreLost } from '../pictures/lost';
import { grid } from '../pictures/pixel-grid';
import { whenSpritesCome } from '../sprites/decoding';
import { LOD_ANIM_PERIOD } from '../stride';
import type { BuildingImpostorProfile, ImpostorEntry, Picture, UnitImpostorProfile } from '../types';
import { aimOfPicture, lodBuildingProfile, lodTileVariant, movesByItself } from './building-probes';
import { LOD_ANIM_BUCKETS, LOD_TURRET_BUCKETS, lodAnimates, lodTurretBucket, lodTypeProfile } from './probes';

/** At most this many keys are kept, including those whose picture can't be taken. */
const LOD_IMPOSTOR_MAX = 4096;

/** The most bytes for pictures of units, and for pictures of buildings. Neither can push out the other. */
const LOD_IMPOSTOR_BYTES = 100 * 1024 * 1024;
const LOD_IMPOSTOR_BLDG_BYTES = 64 * 1024 * 1024;

/** Pictures by key, the longest unused first; null when the key's picture can't be taken. */
const lodImpostors = new Map<string, ImpostorEntry | null>();
whenPicturesAreLost(() => lodClearImpostors(true));
whenSpritesCome(lodClearImpostors);

/** Bytes of all pictures, and of the buildings' pictures alone. */
const held = { lodImpostorBytes: 0, lodImpostorBldgBytes: 0 };

/** Pictures of moving art are taken again after this many seconds. */
const LOD_BLDG_ANIM_REFRESH = 1 / 12;

/** The picture under a key; null when none can be taken, undefined when none was taken yet. */
export function cachedPicture(key: string): ImpostorEntry | null | undefined {
  const entry = lodImpostors.get(key);
  if (entry === null) markFailed(key);
  return entry;
}

/**
 * Whether a picture of moving art has to be taken again. In a fast match, real time counts as well: game time alone
 * would demand a new picture in every frame.
 */
export function isOutOfDate({ bakedAt, bakedWall }: ImpostorEntry): boolean {
  const age = clock.gameTime - bakedAt;
  if (age < LOD_BLDG_ANIM_REFRESH) return false;
  if (clock.timeScale <= 1) return true;
  if (clock.gamePaused) return false;
  return clock.animTick - bakedWall >= LOD_BLDG_ANIM_REFRESH || age >= 2 * LOD_BLDG_ANIM_REFRESH;
}

/** Takes the picture of a key, or takes it again; null when it fails. */
export function lodBuild(
  e: Entity,
  key: string,
  oct: number,
  animBucket: number,
  prof: UnitImpostorProfile | BuildingImpostorProfile,
): ImpostorEntry | null {
  if (!e.isBuilding) {
    const { half } = prof as UnitImpostorProfile;
    return takePicture(e, key, oct, unitPin(e, animBucket, prof as UnitImpostorProfile), unitDensity(), half);
  }
  const variant = lodTileVariant(e);
  seedTile.baked = LOD_SEED_TILES[variant] ?? null;
  const profile = prof as BuildingImpostorProfile;
  const density = movesByItself(e, profile) ? movingDensity() : fullDensity();
  const entry = takePicture(e, key, 0, buildingPin(e, profile), density);
  seedTile.baked = null;
  return entry;
}

function fullDensity(): number {
  return Math.max(1, view.renderDpr);
}

/** Whether the view is now too close for this picture of an animated building. */
export function isTooCoarse({ bldg, dpr }: ImpostorEntry): boolean {
  return bldg && dpr < movingDensity();
}

/**
 * Animated buildings need new pictures all the time. From afar, these are taken in the size that they have on the
 * screen, so that no resized copies are needed.
 */
function movingDensity(): number {
  return grid.scale > 0 ? Math.min(grid.scale, fullDensity()) : fullDensity();
}

/** Sets stride and turret to the middle of their buckets, so that the picture suits every unit that shares it. */
function unitPin(e: Unit, animBucket: number, prof: UnitImpostorProfile): Look {
  const pin: Look = {};
  if (lodAnimates(e, prof)) pin.lodProbeTime = ((animBucket + 0.5) * LOD_ANIM_PERIOD) / LOD_ANIM_BUCKETS;
  if (prof.turret) pin.turretAngle = (lodTurretBucket(e, prof) * 2 * Math.PI) / LOD_TURRET_BUCKETS;
  return pin;
}

/** Pins only the turret: each new picture shows the animation as it is at that moment. */
function buildingPin(e: Building, prof: BuildingImpostorProfile): Look {
  return prof.turret ? { lastAttackAngle: aimOfPicture(e) } : {};
}

/**
 * Takes a picture of the entity with the fields of `pin` in place of its own. If the key has an old picture, its canvas
 * is used again.
 */
export function takePicture(
  e: Entity,
  key: string,
  oct: number,
  pin: Look,
  density: number,
  half?: number,
): ImpostorEntry | null {
  const old = lodImpostors.get(key) ?? null;
  const cv = lodRenderToCanvas(e, oct, () => wear(e, pin), density, false, old?.cv ?? null, half);
  if (old) count(old, -1);
  if (!cv) {
    if (old) discard(old);
    markFailed(key);
    return null;
  }
  return keep(key, cv, density, e.isBuilding, old);
}

function keep(
  key: string,
  cv: Picture,
  density: number,
  isBuilding: boolean,
  old: ImpostorEntry | null,
): ImpostorEntry {
  const entry: ImpostorEntry = {
    cv,
    pivotX: cv.width / 2,
    pivotY: cv.height / 2,
    version: (old?.version ?? 0) + 1,
    copies: old?.copies ?? new Map(),
    half: cv.width / 2 / density,
    bytes: cv.width * cv.height * 4,
    bakedAt: clock.gameTime,
    bakedWall: clock.animTick,
    u: 0,
    p: false,
    dpr: density,
    bldg: isBuilding,
  };
  lodImpostors.set(key, entry);
  count(entry, 1);
  evict(key);
  return entry;
}

/** Remembers that a key's picture can't be taken, so that it isn't tried again every frame. */
function markFailed(key: string): void {
  lodTouchFlush();
  moveToBack(key, null);
}

function count(entry: ImpostorEntry, sign: 1 | -1): void {
  held.lodImpostorBytes += sign * entry.bytes;
  if (entry.bldg) held.lodImpostorBldgBytes += sign * entry.bytes;
}

/** A picture without size gives its memory back at once. */
function discard({ cv }: ImpostorEntry): void {
  cv.width = cv.height = 0;
}

/** Empties the cache. Also forgets the measured profiles unless `keepProfiles` is true. */
export function lodClearImpostors(keepProfiles = false): void {
  lodImpostors.clear();
  held.lodImpostorBytes = held.lodImpostorBldgBytes = 0;
  if (keepProfiles) return;
  lodTypeProfile.clear();
  lodBuildingProfile.clear();
}

// ---------------------------------------------------------------- making room

/** Removes the pictures that were unused for longest until no limit is exceeded. The newest picture always stays. */
function evict(newest: string): void {
  let isOrdered = false;
  for (;;) {
    const tooMany = lodImpostors.size > LOD_IMPOSTOR_MAX;
    const buildings = held.lodImpostorBldgBytes > LOD_IMPOSTOR_BLDG_BYTES;
    const units = held.lodImpostorBytes - held.lodImpostorBldgBytes > LOD_IMPOSTOR_BYTES;
    if (!tooMany && !buildings && !units) return;
    if (!isOrdered) lodTouchFlush();
    isOrdered = true;
    const victim = findVictim(newest, tooMany, buildings, units);
    if (victim === null) return;
    const entry = lodImpostors.get(victim);
    lodImpostors.delete(victim);
    if (!entry) continue;
    count(entry, -1);
    discard(entry);
  }
}

function findVictim(newest: string, tooMany: boolean, buildings: boolean, units: boolean): string | null {
  for (const [key, entry] of lodImpostors) {
    if (key === newest) continue;
    if (tooMany || (entry && (entry.bldg ? buildings : units))) return key;
  }
  return null;
}

// ---------------------------------------------------------------- the order of use

const MOST_STAMPS = 0x3fffff00;
const MOST_NOTES = 16_384;

/**
 * How often `lodTouch` was called since the last flush, and the keys that must still move to the end of `lodImpostors`.
 */
const notes = { n: 0, keys: [] as string[] };

/**
 * Notes that an entry was used. Moving its key to the end at once would cost more than drawing the picture, and the
 * order matters only when `evict` has to remove something.
 */
export function lodTouch(imp: ImpostorEntry, key: string): void {
  imp.u = ++notes.n;
  if (!imp.p) {
    imp.p = true;
    notes.keys.push(key);
  }
  if (notes.n > MOST_STAMPS || notes.keys.length > MOST_NOTES) lodTouchFlush();
}

/** Moves the keys used since the last flush to the end of `lodImpostors`, in the order of their last use. */
function lodTouchFlush(): void {
  const used: [key: string, entry: ImpostorEntry][] = [];
  for (const key of notes.keys) {
    const entry = lodImpostors.get(key);
    if (!entry?.p) continue;
    entry.p = false;
    used.push([key, entry]);
  }
  notes.n = 0;
  notes.keys.length = 0;
  used.sort(([, a], [, b]) => a.u - b.u);
  for (const [key, entry] of used) moveToBack(key, entry);
}

function moveToBack(key: string, entry: ImpostorEntry | null): void {
  lodImpostors.delete(key);
  lodImpostors.set(key, entry);
}
