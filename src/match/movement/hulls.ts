import { WAKE_GEO } from '../effects/marks';
import type { Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { gridQuery } from '../world/grids';
import { canStandAt } from './collision';
import { routeEnded } from './route';
import { isSubmergedSub } from './submarines';

/*
 * Ships keep apart by circles little wider than their beam, so that they pass each other anywhere. Those alone would
 * leave the long hulls of a fleet lying across each other and on the beach.
 */

/** How fast a ship drifts off what it lies across, in px a second. */
const DRIFT = 14;
/** The longest hull there is, in px. */
const LONGEST = 176;
/** Water between two hulls, in px. */
const ROPE = 4;

/** Where the overlaps of a ship push it, in px. */
const push = { x: 0, y: 0 };

/** Lets a ship at rest drift off the others at rest and off the shore; one under way falls back behind the others. */
export function driftClear(ship: Unit, dt: number): void {
  push.x = 0;
  push.y = 0;
  const isAtRest = routeEnded(ship);
  if (isAtRest) leaveShore(ship);
  const isSubmerged = isSubmergedSub(ship);
  const near = gridQuery(ship.x, ship.y, (WAKE_GEO[ship.type]!.len + LONGEST) / 2 + ROPE);
  for (let i = 0; i < near.length; i++) {
    const other = near[i]!;
    if (other === ship || other.moveType !== 'sea' || routeEnded(other) !== isAtRest) continue;
    if (!isAtRest && !isAhead(ship, other)) continue;
    if (isSubmergedSub(other) === isSubmerged) leaveHull(ship, other);
  }
  const distance = Math.hypot(push.x, push.y);
  if (distance === 0) return;
  const share = Math.min(1, (DRIFT * dt) / distance);
  const x = ship.x + push.x * share;
  const y = ship.y + push.y * share;
  if (!canStandAt(ship, x, y)) return;
  ship.x = x;
  ship.y = y;
}

function isAhead({ x, y, facingAngle }: Unit, other: Unit): boolean {
  return (other.x - x) * Math.cos(facingAngle) + (other.y - y) * Math.sin(facingAngle) > 0;
}

/** A hull is a row of discs as wide as its beam: so many lie between the middles of its first and its last. */
function gapsOf({ type }: Unit): number {
  const { len, beam } = WAKE_GEO[type]!;
  return Math.ceil((len - beam) / beam);
}

/** How far ahead of the ship's middle a disc of its hull lies, in px. */
function discAt({ type }: Unit, disc: number, gaps: number): number {
  const { stern, len, beam } = WAKE_GEO[type]!;
  return beam / 2 - stern + ((len - beam) * disc) / gaps;
}

function leaveShore(ship: Unit): void {
  const cos = Math.cos(ship.facingAngle);
  const sin = Math.sin(ship.facingAngle);
  const gaps = gapsOf(ship);
  for (let disc = 0; disc <= gaps; disc++) {
    const ahead = discAt(ship, disc, gaps);
    if (canStandAt(ship, ship.x + cos * ahead, ship.y + sin * ahead)) continue;
    push.x -= cos * ahead;
    push.y -= sin * ahead;
  }
}

function leaveHull(ship: Unit, other: Unit): void {
  const { len, beam } = WAKE_GEO[ship.type]!;
  const { len: otherLen, beam: otherBeam } = WAKE_GEO[other.type]!;
  const reach = (len + otherLen) / 2 + ROPE;
  if (distSq(ship, other) >= reach * reach) return;
  const contact = (beam + otherBeam) / 2 + ROPE;
  const cos = Math.cos(ship.facingAngle);
  const sin = Math.sin(ship.facingAngle);
  const otherCos = Math.cos(other.facingAngle);
  const otherSin = Math.sin(other.facingAngle);
  const gaps = gapsOf(ship);
  const otherGaps = gapsOf(other);
  let overlap = 0;
  for (let disc = 0; disc <= gaps; disc++) {
    const ahead = discAt(ship, disc, gaps);
    for (let otherDisc = 0; otherDisc <= otherGaps; otherDisc++) {
      const otherAhead = discAt(other, otherDisc, otherGaps);
      const dx = ship.x + cos * ahead - other.x - otherCos * otherAhead;
      const dy = ship.y + sin * ahead - other.y - otherSin * otherAhead;
      overlap = Math.max(overlap, contact - Math.hypot(dx, dy));
    }
  }
  // Middle from middle: two that lie in line would hold each other if every disc went its own way.
  const apart = Math.sqrt(distSq(ship, other));
  if (overlap === 0 || apart === 0) return;
  push.x += ((ship.x - other.x) / apart) * overlap;
  push.y += ((ship.y - other.y) / apart) * overlap;
}
