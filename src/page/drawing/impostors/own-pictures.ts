import type { Entity } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { halfSide } from '../entity-picture';
import { notesOfEach } from '../memory';
import { allowance } from '../pictures/allowance';
import { blit } from '../pictures/blit';
import { grid } from '../pictures/pixel-grid';
import type { ImpostorEntry } from '../types';
import { liftOff } from '../units/aircraft';
import { cachedPicture, isOutOfDate, lodTouch, takePicture } from './cache';
import { lodProbeType } from './probes';
import { takeTurns } from './turns';
import { noteWish } from './wishes';

/*
 * A launcher that reloads, a tank that fires or a building under repair looks like no other, so it can't share a
 * picture. From afar, its art is drawn only a few times a second: in between, its last picture moves and turns with it.
 */

/** Up to this many screen pixels per world pixel, nobody sees that the art changes only a few times a second. */
const AFAR = 0.5;

/** Per frame, at most this many new pictures are taken, and as many old ones are taken again. */
const PICTURES_PER_FRAME = 2;

/**
 * A picture is drawn unturned until its entity has turned by this many radians, which moves its ends by half a pixel.
 */
const STRAIGHT_ON = 0.025;

/** A picture not used for this many seconds may be out of date: it may show a building site that is finished by now. */
const SAME_STATE = 0.5;

const claimPicture = allowance(PICTURES_PER_FRAME);
const claimRetake = takeTurns(PICTURES_PER_FRAME);

/** The number in the next key. Entity ids can't be used as keys, since the next match uses the same ids again. */
let keys = 0;

const notesOf = notesOfEach(() => ({
  key: '',
  scale: 0,
  heading: 0,
  state: 0,
  askedAt: -Infinity,
  isFromBefore: true,
}));

/**
 * Draws a building, a land unit or a parked aircraft from a picture of its own; false when the view is too close or the
 * picture has to wait.
 */
export function drawOwnPicture(e: Entity): boolean {
  const { scale } = grid;
  if (scale === 0 || scale > AFAR || !isWorthIt(e)) return false;
  const notes = notesOf(e);
  if (notes.scale !== scale) Object.assign(notes, { key: `own${keys++}`, scale });
  const state = stateOf(e);
  if (clock.animTick - notes.askedAt > SAME_STATE || notes.state !== state) notes.isFromBefore = true;
  notes.askedAt = clock.animTick;
  notes.state = state;
  let picture = cachedPicture(notes.key);
  if (picture === null) return false;
  // Most entities need a picture of their own only until their shared one is taken, so wait a moment.
  if (picture ? claimUpdate(e, picture, notes.isFromBefore) : noteWish(notes.key) && claimPicture()) {
    const half = e.isBuilding ? halfSide(e) : lodProbeType(e)?.half;
    if (half === undefined) return false;
    // Drops the copies of the old picture, since they were turned for its old heading.
    if (picture && notes.heading !== e.facingAngle) picture.copies = new Map();
    notes.heading = e.facingAngle;
    picture = takePicture(e, notes.key, 0, { facingAngle: notes.heading }, scale, half);
    notes.isFromBefore = false;
  }
  if (!picture || notes.isFromBefore) return false;
  lodTouch(picture, notes.key);
  const turn = e.facingAngle - notes.heading;
  blit(picture, e.x, e.y, Math.abs(turn) < STRAIGHT_ON ? 0 : turn);
  return true;
}

/**
 * A number that changes when an order changes a building's look at once, for example an order to repair it. While the
 * time of a sandbox stands still, pictures don't age, so only this number tells that a new one is due.
 */
function stateOf(e: Entity): number {
  if (!e.isBuilding) return 0;
  const isWhole = e.hp >= e.maxHp;
  return 16 * e.upgradeLevel + 8 * +e.constructing + 4 * +e.upgrading + 2 * +e.repairing + +isWhole;
}

/**
 * Whether the entity gains from a picture of its own. A wall's art is drawn as quickly as a picture, and in the air
 * even a short lag shows.
 */
function isWorthIt(e: Entity): boolean {
  return e.isBuilding ? !e.def.wall : e.moveType === 'land' || isParked(e);
}

function isParked(e: Entity): boolean {
  return e.state === 'docked' && liftOff.height === 0;
}

/** Seconds between two pictures of a parked aircraft, whose look hardly changes. */
const PARKED_SECONDS = 1;

function claimUpdate(e: Entity, picture: ImpostorEntry, isFromBefore: boolean): boolean {
  const isFresh = isParked(e) ? clock.gameTime - picture.bakedAt < PARKED_SECONDS : !isOutOfDate(picture);
  return (isFromBefore || !isFresh) && claimRetake(picture);
}
