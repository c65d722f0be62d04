import type { Unit } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import type { Look } from '../entity-picture';
import { allowance } from '../pictures/allowance';
import { blit } from '../pictures/blit';
import { otherDensity, unitDensity } from '../pictures/density';
import { sectorOf } from '../pictures/sectors';
import { surface } from '../surface';
import type { ImpostorEntry, UnitImpostorProfile } from '../types';
import { drivenAt, treadStep } from '../units/hull';
import { unitMoving } from '../units/pipeline';
import { isSightLit } from '../units/turrets';
import { cachedPicture, isOutOfDate, lodTouch, takePicture } from './cache';
import { lodPose, stateAtAnySpeed } from './probes';
import { drawTankLayers, hasLayers } from './tank-layers';
import { noteWish } from './wishes';

/*
 * Land vehicles at their full size. Their art turns as one piece, so a single sharp picture, turned to the exact
 * heading, can't be told from the art itself. Even hundreds of vehicles then cost only one call each.
 */

/** Steps of the turret on its hull: half a step is less than half a pixel at the muzzle. */
const AIM_STEPS = 128;

/** New pictures per frame. Many swinging turrets would need one for every step; the rest is drawn in full. */
const CLOSE_UPS_PER_FRAME = 4;

/** Types that do nothing at rest but blink: two pictures are enough for them. */
const BLINKS: { readonly [type in UnitType]?: (tick: number) => boolean } = { HEAVY_TANK: isSightLit };

/** The speed that all moving units have in their pictures, px/s. */
const CRUISE = 60;

const claimPicture = allowance(CLOSE_UPS_PER_FRAME);

/** Up to this ring radius, vehicles are numerous enough to be worth a picture, and small enough to keep it. */
const LARGEST_RING = 24;

/** Whether units of this kind have close-ups, if their art allows. */
export function hasCloseUps(e: Unit): boolean {
  return e.moveType === 'land' && e.def.ring <= LARGEST_RING;
}

/** Draws a vehicle from its picture; false when it needs its full art. */
export function drawCloseUp(e: Unit, prof: UnitImpostorProfile): boolean {
  // In pictures, a turning dish would stutter.
  if (!hasCloseUps(e) || !prof.turns || prof.live) return false;
  const state = stateAtAnySpeed(e, prof);
  // Pictures show a second turret in eight directions only.
  if (state === null || state.includes('u')) return false;
  // A tank under way or in recoil would need a picture for every step at every aim.
  const isWhole = !hasLayers(e.type) || (e.recoil === 0 && !unitMoving(e));
  return (isWhole && drawWhole(e, prof, state)) || (hasLayers(e.type) && drawInLayers(e, e.type, prof, state));
}

function drawWhole(e: Unit, prof: UnitImpostorProfile, state: string): boolean {
  const aim = prof.turret ? sectorOf(e.turretAngle - e.facingAngle, AIM_STEPS) : 0;
  const blink = BLINKS[e.type];
  const recoil = recoilStep(e);
  const name = `t${aim}|k${recoil}${blink?.(clock.animTick) ? '|b' : ''}`;
  const key = keyOf(e, state, name);
  const moves = unitMoving(e) ? prof.anim : prof.restless && !blink;
  const picture = findCloseUp(e, prof, key, aim, moves);
  if (picture) blit(picture, e.x, e.y, e.facingAngle - NOSE_UP);
  return picture !== null;
}

function drawInLayers(e: Unit, type: Parameters<typeof drawTankLayers>[1], prof: UnitImpostorProfile, state: string) {
  const tread = unitMoving(e) ? treadStep(e) : 0;
  surface.noTurret = true;
  const hull = findCloseUp(e, prof, keyOf(e, state, `hull${tread}`), 0, false, drivenAt(tread));
  surface.noTurret = false;
  if (hull) drawTankLayers(e, type, hull);
  return hull !== null;
}

/** The key of a picture, to which its density is added. */
function keyOf(e: Unit, state: string, name: string): string {
  return `${e.type}|${e.side}|${e.upgradeLevel}|${name}|${lodPose(e)}|${state}|x`;
}

/**
 * The picture under a key, taken now if it is missing or out of date; null when it has to wait. Until a missing one is
 * taken, the picture for the other zooms is used if there is one.
 */
function findCloseUp(
  e: Unit,
  prof: UnitImpostorProfile,
  name: string,
  aim: number,
  moves: boolean,
  driven = 0,
): ImpostorEntry | null {
  const density = unitDensity();
  let key = name + density;
  let picture = cachedPicture(key);
  // Waits a moment with a new aim: a swinging turret has left it before its picture would be used again.
  const isDue = picture ? moves && isOutOfDate(picture) : picture === undefined && (aim === 0 || noteWish(key));
  if (isDue && claimPicture()) {
    picture = takePicture(e, key, 0, pinnedLook(e, aim, unitMoving(e), driven), density, prof.half);
  } else if (picture === undefined) {
    key = name + otherDensity();
    picture = cachedPicture(key);
  }
  if (picture) lodTouch(picture, key);
  return picture ?? null;
}

/** Steps in which a truck gun returns from its recoil: half a pixel each. */
const RECOIL_STEPS = 8;

export function hasRecoilSteps(type: UnitType): boolean {
  return hasLayers(type) || type === 'ARTILLERY';
}

/** The recoil step of a tank or a truck gun; 0 at rest. */
export function recoilStep(e: Unit): number {
  return hasRecoilSteps(e.type) ? Math.ceil(Math.min(1, e.recoil) * RECOIL_STEPS) : 0;
}

/** The heading at which a hull's edges lie along the pixels, which makes them sharp and several times as cheap. */
const NOSE_UP = -Math.PI / 2;

/** The look for a picture: one speed for all, and `driven` px past the last mark of the tracks. */
function pinnedLook(e: Unit, aim: number, isMoving: boolean, driven: number): Look {
  return {
    lastTrackX: e.x - driven,
    lastTrackY: e.y,
    facingAngle: NOSE_UP,
    turretAngle: NOSE_UP + (aim * 2 * Math.PI) / AIM_STEPS,
    vx: isMoving ? CRUISE * clock.simDt : 0,
    vy: 0,
    recoil: hasLayers(e.type) ? 0 : recoilStep(e) / RECOIL_STEPS,
  };
}
