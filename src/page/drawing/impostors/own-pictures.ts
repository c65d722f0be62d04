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
import { isStillAsked } from './wishes';

/*
 * A launcher that reloads, a tank that fires or a yard under repair looks like no other, so it can't share a picture.
 * From afar it still needs its full art only a few times a second: in between, its last picture moves and turns with it.
 */

/** Screen pixels for each of the world's, up to which the steps in between can't be seen. */
const AFAR = 0.5;

/** Both taken for the first time and taken again. */
const PICTURES_PER_FRAME = 2;

/** Radians by which it may turn before its picture does: half a pixel at its ends. */
const STRAIGHT_ON = 0.025;

/** Seconds without being asked for, after which a picture may show what was long over: a yard that was under way. */
const SAME_STATE = 0.5;

const mayTakeOne = allowance(PICTURES_PER_FRAME);
const mayRetake = takeTurns(PICTURES_PER_FRAME);

/** Counts the keys: an entity's number comes again in the next match. */
let keys = 0;

const notesOf = notesOfEach(() => ({ key: '', scale: 0, heading: 0, askedAt: -Infinity, isFromBefore: true }));

/**
 * Draws a building, a land unit or a parked aircraft from a picture of its own; false when it is near, or when its
 * picture has to wait.
 */
export function drawOwnPicture(e: Entity): boolean {
  const { scale } = grid;
  if (scale === 0 || scale > AFAR || !isWorthIt(e)) return false;
  const notes = notesOf(e);
  if (notes.scale !== scale) Object.assign(notes, { key: `own${keys++}`, scale });
  if (clock.animTick - notes.askedAt > SAME_STATE) notes.isFromBefore = true;
  notes.askedAt = clock.animTick;
  let picture = cachedPicture(notes.key);
  if (picture === null) return false;
  // Most are only waiting for their turn to have a shared one taken.
  if (picture ? isDue(e, picture, notes.isFromBefore) : isStillAsked(notes.key) && mayTakeOne()) {
    const half = e.isBuilding ? halfSide(e) : lodProbeType(e)?.half;
    if (half === undefined) return false;
    // Copies of the last picture are turned from the heading that it had.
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

/** A wall is drawn as quickly as its picture, and in the air even a short lag shows. */
function isWorthIt(e: Entity): boolean {
  return e.isBuilding ? !e.def.wall : e.moveType === 'land' || isParked(e);
}

function isParked(e: Entity): boolean {
  return e.state === 'docked' && liftOff.height === 0;
}

/** On a parked aircraft there is little to see. */
const PARKED_SECONDS = 1;

function isDue(e: Entity, picture: ImpostorEntry, isFromBefore: boolean): boolean {
  const isFresh = isParked(e) ? clock.gameTime - picture.bakedAt < PARKED_SECONDS : !isOutOfDate(picture);
  return (isFromBefore || !isFresh) && mayRetake(picture);
}
