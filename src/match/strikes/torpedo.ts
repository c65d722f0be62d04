import { doDamage } from '../combat/damage';
import { blastPower, makeDeathContext } from '../destruction/cause';
import { effectBudget } from '../effects/bursts';
import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { type Entity, getById, type Unit } from '../world/entity';
import { bearing, distBetween, nearestOnWay } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { peaceShields } from '../world/peace';
import { cosmeticRandom } from '../world/random';
import { DEATH_KIND } from '../world/records/effects';
import type { Missile, MissileLaunch } from '../world/records/strikes';
import { field } from '../world/state';
import { subTorpedoWaterAt } from '../world/tiles';
import { DIVERS } from '../world/type-sets';
import { proxyAttacker } from './blast';
import { flyAhead, steerAtAim } from './guidance';
import { makeMissile } from './missile';
import { layEffect, layPuffs, type Puffs, tickTrail } from './trails';

/* The torpedo of a dived submarine. It runs under the surface, follows only its own target and hurts nothing else. */

/** In pixels, seconds and radians. */
const SUB_TORPEDO = {
  speed0: 100,
  accel: 450,
  /** Above the fastest ship's speed, so that no ship outruns it. */
  maxSpeed: 160,
  turn: 9,
  hitR: 12,
  maxLife: 4,
  /** Decides how hard the target is thrown; nothing else is hurt. */
  blastR: 20,
  wakeEvery: 0.045,
} as const;

/** The tube's distance ahead of the hull's centre, in px. */
const SUB_TORPEDO_BOW = 26;

/** A dived boat launches a torpedo at its target. */
export function fireSubTorpedo(e: Unit, target: Entity, damage: number): Missile {
  const angle = bearing(e, target);
  // Otherwise the torpedo would start beyond a target close by.
  const ahead = Math.min(SUB_TORPEDO_BOW, distBetween(target, e) / 2);
  let x = e.x + Math.cos(angle) * ahead;
  let y = e.y + Math.sin(angle) * ahead;
  if (!subTorpedoWaterAt(x, y)) ({ x, y } = e);
  const torpedo = makeMissile({
    x,
    y,
    tx: target.x,
    ty: target.y,
    vx: Math.cos(angle) * SUB_TORPEDO.speed0,
    vy: Math.sin(angle) * SUB_TORPEDO.speed0,
    angle,
    speed: SUB_TORPEDO.speed0,
    maxSpeed: SUB_TORPEDO.maxSpeed,
    damage,
    aoe: 0,
    side: e.side,
    smokeTimer: 0,
    age: 0,
    subTorpedo: true,
    targetId: target.id,
    attackerId: e.id,
    attackerType: e.type,
  });
  field.missiles.push(torpedo);
  subTorpedoLaunchFx(x, y, angle);
  hooks.playShot?.(x, y, e.type);
  return torpedo;
}

/** One step of a submarine's torpedo; true once it has exploded. `onScreen` only decides whether its wake is shown. */
export function updateSubTorpedo(m: Missile, dt: number, onScreen: boolean): boolean {
  const target = getById(m.targetId);
  const prey = target && !target.dead ? target : null;
  if (prey) {
    m.tx = prey.x;
    m.ty = prey.y;
  }
  const { x, y } = m;
  steerAtAim(m, SUB_TORPEDO.turn, dt);
  flyAhead(m, SUB_TORPEDO.speed0, SUB_TORPEDO.accel, m.maxSpeed || SUB_TORPEDO.maxSpeed, dt);
  if (stopAtAim(m, x, y)) {
    subTorpedoImpact(m, prey);
    return true;
  }
  const isAshore = !subTorpedoWaterAt(m.x, m.y);
  if (isAshore) {
    m.x = x;
    m.y = y;
  }
  if (isAshore || m.age > SUB_TORPEDO.maxLife) {
    subTorpedoImpact(m, null);
    return true;
  }
  subTorpedoWake(m, dt, onScreen);
  return false;
}

/**
 * If the last step, from (fromX, fromY), came near enough to the aim, stops the torpedo at the nearest point of that
 * step and returns true. The whole step is checked, since a long one may jump over the target.
 */
function stopAtAim(m: Missile, fromX: number, fromY: number): boolean {
  const wayX = m.x - fromX;
  const wayY = m.y - fromY;
  const share = nearestOnWay(wayX, wayY, m.tx - fromX, m.ty - fromY);
  const x = fromX + wayX * share;
  const y = fromY + wayY * share;
  if ((m.tx - x) ** 2 + (m.ty - y) ** 2 > SUB_TORPEDO.hitR ** 2 || !subTorpedoWaterAt(x, y)) return false;
  m.x = x;
  m.y = y;
  return true;
}

/** A submarine's torpedo explodes where it is; `target` is what it has hit, if anything. */
export function subTorpedoImpact(m: MissileLaunch, target: Entity | null): void {
  const { x, y, side } = m;
  missileFxEvent('torp', x, y);
  subTorpedoImpactFx(x, y);
  if (!target || target.dead || !(m.damage > 0) || peaceShields(side, target)) return;
  const boat = getById(m.attackerId);
  const attacker = boat && !boat.dead ? boat : proxyAttacker(m.attackerId, side);
  const power = blastPower(SUB_TORPEDO.blastR);
  const cause = makeDeathContext(DEATH_KIND.EXPLOSION, { x, y, power, attackerSide: side });
  doDamage(target, m.damage, attacker, cause, m.attackerType !== undefined && DIVERS.has(m.attackerType));
}

// ---------------------------------------------------------------- what is seen of it

/** The foam at the tube. */
export function subTorpedoLaunchFx(x: number, y: number, ang = 0): void {
  addFoam(x, y, 3.2, ang);
  if (cosmeticRandom() < effectBudget(field.effects.length)) addFoam(x + spread(2), y + spread(2), 2.2, ang);
}

/**
 * Lays foam in the torpedo's track. The timer also runs while the torpedo is out of view, so that the foam is evenly
 * spaced from the start.
 */
export function subTorpedoWake(m: Missile, dt: number, onScreen: boolean): void {
  if (!tickTrail(m, SUB_TORPEDO.wakeEvery, dt, true) || !onScreen) return;
  if (cosmeticRandom() >= effectBudget(field.effects.length)) return;
  const x = m.x - Math.cos(m.angle) * 6 + spread(0.75);
  const foam = layEffect('torpWake', x, m.y - Math.sin(m.angle) * 6 + spread(0.75), 0.9);
  foam.size = 1.5 + 0.6 * cosmeticRandom();
  foam.angle = m.angle;
}

/** The plume of a hit, with foam around it. */
export function subTorpedoImpactFx(x: number, y: number): void {
  const plume = spawnEffect('torpPlume', x, y);
  if (plume) plume.size = 1;
  hooks.playTorpedoHit?.(x, y);
  for (let i = Math.round(3 * effectBudget(field.effects.length)); i > 0; i--) {
    addFoam(x + spread(7), y + spread(5), 2 + 1.5 * cosmeticRandom(), Math.PI * cosmeticRandom());
  }
}

const BUBBLES: Puffs = { across: 4, down: 0, life: 0.6, moreLife: 0.3, drift: 2, fall: -8, moreFall: -6 };

/** The bubbles of a torpedo that sinks. */
export function torpedoSinkFx(x: number, y: number): void {
  layPuffs(3, x, y, BUBBLES);
}

function addFoam(x: number, y: number, size: number, angle: number): void {
  const foam = spawnEffect('torpWake', x, y);
  if (!foam) return;
  foam.size = size;
  foam.angle = angle;
}
