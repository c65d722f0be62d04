import { SOLDIER_STANCES, soldierStance } from '../../match/combat/soldier-pose';
import type { Entity } from '../../match/world/entity';
import { TAU } from '../../match/world/numbers';
import { clock, view } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { drawBuildingArt } from './buildings/pipeline';
import { sectorOf } from './pictures/sectors';
import { surface } from './surface';
import type { Picture, Surface2D } from './types';
import { drawUnitArt } from './units/pipeline';

/** Most units have pictures for this many headings. For the headings in between, the nearest picture is turned. */
const LOD_OCTANTS = 8;

/**
 * The number of headings for types whose pictures are never turned. Round drones look the same from all sides, a deer
 * looks left or right.
 */
const VIEWS: { readonly [type in UnitType]?: number } = {
  SPY_DRONE: 1,
  MINI_DRONE: 1,
  DEER: 2,
  ROBOT_DOG: 4,
  BASTION: 16,
};

/** The least width of a unit's picture, in world pixels: wakes and shadows reach beyond a small hull. */
const LEAST_SIDE = 54;
const JET_SIDE = 110;
const LEAST_SIDES: { readonly [type in UnitType]?: number } = {
  BASTION: 76,
  FIGHTER: JET_SIDE,
  BOMBER: JET_SIDE,
  B2: JET_SIDE,
  STEALTH_BOMBER: JET_SIDE,
  RAPIER: JET_SIDE,
};

/** Free space on every side of a picture, in world pixels. */
const MARGIN = 12;

/**
 * Draws one entity into the middle of a square picture, by the entity's own painter, and then restores all that the
 * painter changed. Returns null when the drawing fails. `mutate` may change the entity's look for this picture, see
 * `Look`. With `forRead`, the picture's pixels are cheap to read. `reuse` is an old picture that may be drawn over.
 * `half` is half the picture's side in world pixels.
 */
export function lodRenderToCanvas(
  e: Entity,
  facingBucket: number,
  mutate: (() => void) | null,
  density: number,
  forRead: boolean,
  reuse: Picture | null,
  half = halfSide(e),
): Picture | null {
  // Even, so that half the side is a whole number of pixels.
  const side = 2 * Math.ceil(half * density);
  const picture = !forRead && reuse?.width === side && reuse.height === side ? reuse : document.createElement('canvas');
  // Setting the size also empties a reused picture and resets its context.
  picture.width = picture.height = side;
  const ctx = picture.getContext('2d', forRead ? { willReadFrequently: true } : undefined);
  if (!ctx) return null;
  if (density !== 1) ctx.scale(density, density);
  return drawInto(ctx, e, side / density / 2, facingBucket, mutate) ? picture : null;
}

/** Half the side of the entity's picture, in whole world pixels, so that a building's edges stay sharp. */
export function halfSide(e: Entity): number {
  const reach = e.isBuilding ? Math.max(e.w, e.h) * 1.1 : Math.max(LEAST_SIDES[e.type] ?? LEAST_SIDE, 3 * e.def.ring);
  return Math.ceil(reach / 2) + MARGIN;
}

function drawInto(ctx: Surface2D, e: Entity, half: number, facingBucket: number, mutate: (() => void) | null): boolean {
  const screen = surface.ctx;
  const { camX, camY, camZoom } = view;
  const { gameTime, animTick } = clock;
  const look = keepLook(e);
  try {
    surface.isBaking = true;
    surface.ctx = ctx;
    view.camZoom = 1;
    view.camX = e.x - half;
    view.camY = e.y - half;
    if (!e.isBuilding) e.facingAngle = lodBucketAngle(e.type, facingBucket);
    mutate?.();
    if (e.isBuilding) drawBuildingArt(e);
    else drawUnitArt(e, { x: e.x - view.camX, y: e.y - view.camY });
    ctx.globalAlpha = 1;
    return true;
  } catch {
    // In most cases, the entity is then drawn directly. If the error persists, it is thrown there.
    return false;
  } finally {
    surface.ctx = screen;
    Object.assign(view, { camX, camY, camZoom });
    Object.assign(clock, { gameTime, animTick });
    wear(e, look);
    surface.isBaking = false;
  }
}

/** Copies every field that taking a picture may change, to restore it afterwards. */
function keepLook(e: Entity) {
  return {
    facingAngle: e.facingAngle,
    state: e.state,
    turretAngle: e.turretAngle,
    turretAngle2: e.armament?.turretAngle2 ?? 0,
    attackTimer: e.attackTimer,
    ammo: e.ammo,
    ammoReloadTimer: e.ammoReloadTimer,
    ammoQueue: e.ammoQueue,
    lastAttackAngle: e.lastAttackAngle,
    powered: e.powered,
    doorOpen: e.doorOpen,
    doorOpenTimer: e.doorOpenTimer,
    researchKey: e.researchKey,
    researchTimer: e.researchTimer,
    vx: e.vx,
    vy: e.vy,
    currentTileT: e.currentTileT,
    lastTrackX: e.lastTrackX,
    lastTrackY: e.lastTrackY,
    scudLoaded: e.scudLoaded,
    recoil: e.recoil,
    prismCharge: e.prismCharge,
    salvoLeft: e.salvoLeft,
    salvoReloading: e.salvoReloading,
    sbSweep: e.flight?.sbSweep ?? 1,
  };
}

/** How an entity looks while its picture is taken. */
export type Look = Partial<ReturnType<typeof keepLook>> & {
  /** `gameTime` and `animTick` are set to this time while the picture is taken. */
  lodProbeTime?: number;
};

/** Gives the entity the fields of the look; `lodProbeTime` sets `gameTime` and `animTick`. */
export function wear(e: Entity, { turretAngle2, sbSweep, lodProbeTime, ...own }: Look): void {
  Object.assign(e, own);
  if (lodProbeTime !== undefined) clock.gameTime = clock.animTick = lodProbeTime;
  if (e.armament && turretAngle2 !== undefined) e.armament.turretAngle2 = turretAngle2;
  if (e.flight && sbSweep !== undefined) e.flight.sbSweep = sbSweep;
}

/** Whether a type's pictures are turned to a unit's exact heading. */
export function lodTurns(type: UnitType): boolean {
  return VIEWS[type] === undefined && !isPerson(type);
}

/** The pictures of people show the `SOLDIER_STANCES`, whose headings aren't evenly spaced. */
function isPerson(type: UnitType): boolean {
  return UDEF[type].body === 'person';
}

/** The number of the picture that fits a unit's heading. */
export function lodFacingBucket({ type, facingAngle }: { type: UnitType; facingAngle: number }): number {
  return isPerson(type) ? soldierStance(facingAngle || 0) : sectorOf(facingAngle, VIEWS[type] ?? LOD_OCTANTS);
}

/** The angle at the middle of a heading bucket, in radians. */
export function lodBucketAngle(type: UnitType, b: number): number {
  return isPerson(type) ? SOLDIER_STANCES[b].heading : (b * TAU) / (VIEWS[type] ?? LOD_OCTANTS);
}
