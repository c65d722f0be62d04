import { effectBudget } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { isUnitInView } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { dropRemainsOf } from '../effects/remains';
import { spawnSplash } from '../effects/splash';
import type { Entity, Fallen } from '../world/entity';
import { cosmeticRandom } from '../world/random';
import type { EffectKind } from '../world/records/effects';
import { field } from '../world/state';
import { isWaterAt, keepInsideWorld } from '../world/tiles';
import { FOOT_SOLDIERS } from '../world/type-sets';
import { UDEF } from '../world/units';
import { airCrashAlt } from './aircraft';
import { shedAircraftPart } from './aircraft-parts';
import { spawnAircraftCrashImpact } from './crash-impact';
import { AIR_GROUND_SHADOW } from './falls';
import { corpseFlightTick } from './infantry-deaths';

/** Share of its speed that a thrown body keeps each second, in the air and on the ground. */
const AIR_KEEPS = 0.6;
const GROUND_KEEPS = 0.02;
/** A sliding body stops when it is slower than this on both axes, px/s. */
const REST_SPEED = 1;

/** How fast a falling aircraft turns for each radian that it leans to one side, rad/s. */
const AIR_BANK_TURN = 1.1;
/**
 * Seconds between two effects: the trail of a falling aircraft, the parts that it loses, the foam around a sinking
 * ship, and the flames on a dead body or wreck.
 */
const CRASH_TRAIL_INTERVAL = 0.09;
const AIR_SHED_INTERVAL = 0.22;
const NAVAL_SINK_FOAM_INTERVAL = 0.26;
const BURN_INTERVAL = 0.22;
/** This many seconds after its death, a body stops burning and only smokes. */
const FLAMES_UNTIL = 2.4;

/**
 * Moves one dead entity by `dt` seconds: thrown bodies slide, aircraft fall, ships sink, burning bodies give off flames
 * and smoke. Guests do the same with the data from the host, so a body ends up at the same place for everybody.
 */
export function moveDead(body: Fallen<Entity>, dt: number): void {
  const wasFalling = body.death.crashFall > 0 && body.death.crashAlt > 0;
  if (!body.isBuilding) {
    corpseFlightTick(body, dt);
    if (body.death.corpseVX !== 0 || body.death.corpseVY !== 0) slide(body, dt);
    if (goesUnder(body)) drown(body);
    if (wasFalling) fall(body, dt);
    if (body.death.sinkTime > 0 && body.death.sinkT < body.death.sinkTime) sink(body, dt);
  }
  if (body.death.burning && !wasFalling) burn(body, dt);
}

function slide(body: Fallen, dt: number): void {
  body.x += body.death.corpseVX * dt;
  body.y += body.death.corpseVY * dt;
  keepInsideWorld(body);
  const keeps = (body.death.corpseZ > 0 ? AIR_KEEPS : GROUND_KEEPS) ** dt;
  body.death.corpseVX *= keeps;
  body.death.corpseVY *= keeps;
  if (Math.abs(body.death.corpseVX) >= REST_SPEED || Math.abs(body.death.corpseVY) >= REST_SPEED) return;
  body.death.corpseVX = 0;
  body.death.corpseVY = 0;
}

/** Whether a dead land unit has just come down on water, because it was thrown there or died aboard a ship. */
function goesUnder({ type, x, y, death }: Fallen): boolean {
  if (death.drowned || death.corpseZ > 0 || death.corpseVZ > 0) return false;
  return UDEF[type].moveType === 'land' && isWaterAt(x, y);
}

function drown(body: Fallen): void {
  body.death.drowned = true;
  body.death.burning = false;
  dropRemainsOf(body);
  spawnSplash(body.x, body.y, FOOT_SOLDIERS.has(body.type) ? 'medium' : 'large');
}

function fall(plane: Fallen, dt: number): void {
  plane.x += plane.death.crashVX * dt;
  plane.y += plane.death.crashVY * dt;
  keepInsideWorld(plane);
  plane.death.crashT += dt;
  // The height is calculated from the time since the death, not step by step, so that it ends at 0 at any frame rate.
  plane.death.crashAlt = airCrashAlt(
    plane.death.crashT,
    plane.death.crashFall,
    plane.death.crashAlt0,
    plane.death.crashPeak || plane.death.crashAlt0,
  );
  if (plane.death.crashSpin) plane.facingAngle += plane.death.crashSpin * dt;
  else if (plane.death.crashBank) plane.facingAngle += plane.death.crashBank * AIR_BANK_TURN * dt;
  if (plane.death.burning) trailFire(plane, dt);
  if (plane.death.crashShed > 0) {
    plane.death.crashShedT += dt;
    if (plane.death.crashShedT > AIR_SHED_INTERVAL) {
      plane.death.crashShedT = 0;
      shedAircraftPart(plane);
    }
  }
  if (plane.death.crashAlt <= 0 && !plane.death.crashHit) {
    plane.death.crashHit = true;
    // The aircraft comes down on its shadow.
    const { dx, dy } = AIR_GROUND_SHADOW[plane.type]!;
    plane.x += dx;
    plane.y += dy;
    keepInsideWorld(plane);
    spawnAircraftCrashImpact(plane);
  }
}

function trailFire(plane: Fallen, dt: number): void {
  plane.death.crashTrail += dt;
  if (plane.death.crashTrail <= CRASH_TRAIL_INTERVAL) return;
  plane.death.crashTrail = 0;
  if (!isWorthShowing(plane)) return;
  puff('fire', plane, 8, 0, 0.45 + 0.4 * cosmeticRandom());
  puff('smoke', plane, 8, -6 - 8 * cosmeticRandom(), 1.1 + 0.9 * cosmeticRandom());
}

function sink(ship: Fallen, dt: number): void {
  ship.death.sinkT += dt;
  heel(ship, dt);
  ship.death.sinkFoamT += dt;
  if (ship.death.sinkFoamT > NAVAL_SINK_FOAM_INTERVAL) {
    ship.death.sinkFoamT = 0;
    if (isWorthShowing(ship)) foam(ship);
  }
  if (ship.death.sinkT >= ship.death.sinkTime) ship.death.burning = false;
}

function heel(ship: Fallen, dt: number): void {
  const turn = ship.death.sinkListRate * dt;
  const left = ship.death.sinkListTarget - ship.death.sinkList;
  ship.death.sinkList =
    Math.abs(left) <= turn ? ship.death.sinkListTarget : ship.death.sinkList + Math.sign(left) * turn;
}

function foam(ship: Fallen): void {
  const done = Math.min(1, ship.death.sinkT / ship.death.sinkTime);
  const spread = (8 + 26 * done) * (ship.death.sinkSubmerged ? 0.5 : 1);
  if (!ship.death.sinkSubmerged) spawnSplash(nearby(ship.x, spread / 2), nearby(ship.y, spread / 2), 'small');
  puff('smoke', ship, spread, -8 - 7 * cosmeticRandom(), 0.7 + 0.6 * cosmeticRandom());
}

function burn(body: Fallen<Entity>, dt: number): void {
  body.death.burnTimer += dt;
  if (body.death.burnTimer <= BURN_INTERVAL) return;
  body.death.burnTimer = 0;
  if (body.deadTimer >= FLAMES_UNTIL) puff('smoke', body, 6, -9 - 6 * cosmeticRandom(), 1.3 + cosmeticRandom());
  else if (isWorthShowing(body)) puff('fire', body, 7, 0, 0.7 + 0.6 * cosmeticRandom());
}

/** Whether to spawn an effect: never out of view, and less often when there are many effects. */
function isWorthShowing(body: Entity): boolean {
  return isUnitInView(body) && cosmeticRandom() < effectBudget(field.effects.length);
}

/** Spawns a puff near the body. It moves by `dy` px/s, where negative is up, and lasts `life` seconds. */
function puff(kind: EffectKind, body: Entity, spread: number, dy: number, life: number): void {
  const effect = spawnEffect(kind, nearby(body.x, spread / 2), nearby(body.y, spread / 2));
  if (!effect) return;
  if (dy) effect.dy = dy;
  effect.maxLife = life;
}
