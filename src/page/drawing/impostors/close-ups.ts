import type { Unit } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { _selRings } from '../../../match/world/type-sets';
import type { UnitImpostorProfile } from '../types';
import { blit } from './blit';
import { _lodTouch, cachedPicture, isOutOfDate, takePicture, unitDensity } from './cache';
import { _lodPose, _unitMoving, stateAtAnySpeed } from './probes';
import { type Look, sectorOf } from './render';

/*
 * Land vehicles at their full size. Their art turns as one piece, so a single sharp picture, turned to the exact
 * heading, can't be told from the art itself, and a battle of hundreds costs a blit each.
 */

/** Steps of the turret on its hull: half a step is less than half a pixel at the muzzle. */
const AIM_STEPS = 128;

/** Turrets that all swing at once would have a picture taken of every step; the rest is drawn in full meanwhile. */
const CLOSE_UPS_PER_FRAME = 4;

/** The speed, in px a second, at which the tracks of all pictures run. */
const CRUISE = 60;

const budget = { frame: Number.NaN, left: 0 };

/** Ring radius up to which a vehicle is numerous enough, and small enough to keep. */
const LARGEST_RING = 24;

/** Whether units of this kind have close-ups, if their art allows. */
export function hasCloseUps(e: Unit): boolean {
  return e.moveType === 'land' && (_selRings[e.type] ?? 0) <= LARGEST_RING;
}

/** Draws a vehicle from its picture; false when it needs its full art. */
export function drawCloseUp(e: Unit, prof: UnitImpostorProfile): boolean {
  // A dish that turns would be seen to stutter.
  if (!hasCloseUps(e) || !prof.turns || prof.live) return false;
  const state = stateAtAnySpeed(e, prof);
  // A second turret comes in a few directions only.
  if (state === null || state.includes('u')) return false;
  const isMoving = _unitMoving(e);
  const aim = prof.turret ? sectorOf(e.turretAngle - e.facingAngle, AIM_STEPS) : 0;
  const density = unitDensity();
  const key = `${e.type}|${e.side}|${e.upgradeLevel}|x${density}|t${aim}|${_lodPose(e)}|${state}`;
  let picture = cachedPicture(key);
  const isOld = picture && (isMoving ? prof.anim : prof.restless) && isOutOfDate(picture);
  if ((picture === undefined || isOld) && mayTakeOne()) {
    picture = takePicture(e, key, 0, pinnedLook(e, aim, isMoving), density);
  }
  if (!picture) return false;
  _lodTouch(picture, key);
  blit(picture, e.x, e.y, e.facingAngle);
  return true;
}

function mayTakeOne(): boolean {
  if (budget.frame !== clock.animTick) {
    budget.frame = clock.animTick;
    budget.left = CLOSE_UPS_PER_FRAME;
  }
  return budget.left-- > 0;
}

/** Nose to the right, with its tracks running at the same speed as everyone's. */
function pinnedLook(e: Unit, aim: number, isMoving: boolean): Look {
  const turretAngle = (aim * 2 * Math.PI) / AIM_STEPS;
  return { facingAngle: 0, turretAngle, vx: isMoving ? CRUISE * clock._simDt : 0, vy: 0 };
}
