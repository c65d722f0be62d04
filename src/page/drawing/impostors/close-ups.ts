import type { Unit } from '../../../match/world/entity';
import { clock, view } from '../../../match/world/state';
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
 * Close-ups are pictures from which land vehicles are drawn even near their full size. A vehicle's art turns as one
 * piece, so a single sharp picture, turned to the exact heading, looks just like the art. Each vehicle then takes one
 * to three drawing calls, which matters when there are hundreds.
 */

/** Turret directions for which pictures are taken. Half a step moves the muzzle by less than half a pixel. */
const AIM_STEPS = 128;

/** New pictures per frame. Many turning turrets would need more; vehicles without a picture are drawn in full. */
const CLOSE_UPS_PER_FRAME = 4;

/** Types whose art at rest only blinks, so two pictures are enough. The function tells whether the light is on. */
const BLINKS: { readonly [type in UnitType]?: (tick: number) => boolean } = { HEAVY_TANK: isSightLit };

/** Types that glow even at rest. The glow shows from zoom 1 on, in close-ups that are this much larger, px. */
const GLOWING: ReadonlySet<UnitType> = new Set<UnitType>(['TESLA_TANK', 'PRISM_TANK']);
const GLOW_ROOM = 6;

/** The speed that all moving units have in their pictures, px/s. */
const CRUISE = 60;

const claimPicture = allowance(CLOSE_UPS_PER_FRAME);

/**
 * Only vehicles with at most this ring radius, px, have close-ups: there are many of them, and their pictures are
 * small.
 */
const LARGEST_RING = 24;

/** Whether units of this kind may have close-ups; `drawCloseUp` also checks their art. */
export function hasCloseUps(e: Unit): boolean {
  return e.moveType === 'land' && e.def.ring <= LARGEST_RING;
}

/** Draws a vehicle from its picture; false when it needs its full art. */
export function drawCloseUp(e: Unit, prof: UnitImpostorProfile): boolean {
  // `live` marks art such as a turning dish, which would stutter in pictures.
  if (!hasCloseUps(e) || !prof.turns || prof.live) return false;
  const state = stateAtAnySpeed(e, prof);
  // A 'u' in the state is the aim of a second turret. Pictures show it in eight directions only, too few for a
  // close-up.
  if (state === null || state.includes('u')) return false;
  // A tank that drives or recoils would need a whole picture for every step at every aim, so it is drawn in layers.
  const isWhole = !hasLayers(e.type) || (e.recoil === 0 && !unitMoving(e));
  return (isWhole && drawWhole(e, prof, state)) || (hasLayers(e.type) && drawInLayers(e, e.type, prof, state));
}

function drawWhole(e: Unit, prof: UnitImpostorProfile, state: string): boolean {
  const aim = prof.turret ? sectorOf(e.turretAngle - e.facingAngle, AIM_STEPS) : 0;
  const blink = BLINKS[e.type];
  const recoil = recoilStep(e);
  const glows = GLOWING.has(e.type) && view.camZoom >= 1;
  const name = `t${aim}|k${recoil}${blink?.(clock.animTick) ? '|b' : ''}${glows ? '|g' : ''}`;
  const key = keyOf(e, state, name);
  const moves = unitMoving(e) ? prof.anim : prof.restless && !blink;
  // A blur is measured in pixels, and pictures have more of them than the screen.
  surface.bakedGlow = glows ? unitDensity() / Math.max(1, view.renderDpr) : 0;
  const picture = findCloseUp(e, prof, key, aim, moves);
  surface.bakedGlow = 0;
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

/** The key of a picture, without the density that `findCloseUp` adds. */
function keyOf(e: Unit, state: string, name: string): string {
  return `${e.type}|${e.side}|${e.upgradeLevel}|${name}|${lodPose(e)}|${state}|x`;
}

/**
 * The picture under a key, taken now if it is missing or out of date. If a missing picture has to wait, the one with
 * the other density is returned, or null when that is missing, too.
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
  // A new aim has to wait a moment for its picture: a turning turret would leave the aim before the picture could be
  // used again.
  const isDue = picture ? moves && isOutOfDate(picture) : picture === undefined && (aim === 0 || noteWish(key));
  if (isDue && claimPicture()) {
    const half = prof.half + (surface.bakedGlow > 0 ? GLOW_ROOM : 0);
    picture = takePicture(e, key, 0, pinnedLook(e, aim, unitMoving(e), driven), density, half);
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

/**
 * The heading that vehicles have in their pictures. The edges of a hull then lie along the pixels, so that they are
 * sharp and drawn several times faster.
 */
const NOSE_UP = -Math.PI / 2;

/**
 * The look of a vehicle in its picture. All moving ones have the same speed; `driven` is the distance since the last
 * track mark, px.
 */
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
