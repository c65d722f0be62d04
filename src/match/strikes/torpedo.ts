import { doDamage, torpedoHit } from '../combat/damage';
import { _allocEffect, spawnEffect } from '../effects/pool';
import { type Entity, getById, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { T_BRIDGE, T_WATER, TILE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import { DEATH_KIND } from '../world/records/effects';
import type { Missile, MissileLaunch } from '../world/records/strikes';
import { blastPower, effectBudget, makeDeathContext, peaceShields } from '../world/rules';
import { field, match } from '../world/state';
import { getTile } from '../world/tiles';
import { proxyAttacker } from './blast';
import { makeMissile } from './missile';

/*
 * What a dived boat fires: a torpedo that runs under the surface, follows the one unit it was meant for and hurts
 * nobody else. The gun's damage rides along unchanged.
 */

/** Pixels and seconds. */
const SUB_TORPEDO = {
  speed0: 100,
  accel: 450,
  /** Above the fastest hull's, so that no ship outruns it. */
  maxSpeed: 160,
  turn: 9,
  hitR: 12,
  maxLife: 4,
  /** How hard its victim is thrown; only the target takes damage. */
  blastR: 20,
  wakeEvery: 0.045,
} as const;

/** The tube's distance ahead of the hull's centre, in px. */
const SUB_TORPEDO_BOW = 26;

/** True where a torpedo can run: open water, and under a bridge as a hull does. */
export function subTorpedoWaterAt(x: number, y: number): boolean {
  const tile = getTile(Math.floor(x / TILE), Math.floor(y / TILE));
  return tile === T_WATER || tile === T_BRIDGE;
}

/** A dived boat launches a torpedo at its target. */
export function fireSubTorpedo(e: Unit, target: Entity, damage: number): Missile {
  const angle = Math.atan2(target.y - e.y, target.x - e.x);
  // A target alongside must not be launched past.
  const ahead = Math.min(SUB_TORPEDO_BOW, Math.hypot(target.x - e.x, target.y - e.y) / 2);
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

/** One step of a submarine's torpedo; true once it has gone off. `onScreen` decides on its wake alone. */
export function updateSubTorpedo(m: Missile, dt: number, onScreen: boolean): boolean {
  const target = getById(m.targetId);
  const prey = target && !target.dead ? target : null;
  if (prey) {
    m.tx = prey.x;
    m.ty = prey.y;
  }
  steerAtTarget(m, dt);
  const nextX = m.x + m.vx * dt;
  const nextY = m.y + m.vy * dt;
  if (arrives(m, nextX, nextY)) {
    subTorpedoImpact(m, prey);
    return true;
  }
  if (!subTorpedoWaterAt(nextX, nextY)) {
    subTorpedoImpact(m, null);
    return true;
  }
  m.x = nextX;
  m.y = nextY;
  if (m.age > SUB_TORPEDO.maxLife) {
    subTorpedoImpact(m, null);
    return true;
  }
  subTorpedoWake(m, dt, onScreen);
  return false;
}

function steerAtTarget(m: Missile, dt: number): void {
  const off = Math.atan2(m.ty - m.y, m.tx - m.x) - m.angle;
  const turn = Math.atan2(Math.sin(off), Math.cos(off));
  const most = SUB_TORPEDO.turn * dt;
  m.angle += Math.max(-most, Math.min(most, turn));
  m.speed = Math.min(m.maxSpeed ?? SUB_TORPEDO.maxSpeed, (m.speed ?? SUB_TORPEDO.speed0) + SUB_TORPEDO.accel * dt);
  m.vx = Math.cos(m.angle) * m.speed;
  m.vy = Math.sin(m.angle) * m.speed;
}

/**
 * Whether the step to the next place passes the target close enough, and then stops there. At triple speed a step is
 * longer than the reach, so its end alone would miss.
 */
function arrives(m: Missile, nextX: number, nextY: number): boolean {
  const dx = nextX - m.x;
  const dy = nextY - m.y;
  const lengthSq = dx * dx + dy * dy;
  const along = lengthSq > 0 ? ((m.tx - m.x) * dx + (m.ty - m.y) * dy) / lengthSq : 0;
  const share = Math.max(0, Math.min(1, along));
  const x = m.x + dx * share;
  const y = m.y + dy * share;
  if ((m.tx - x) ** 2 + (m.ty - y) ** 2 > SUB_TORPEDO.hitR ** 2 || !subTorpedoWaterAt(x, y)) return false;
  m.x = x;
  m.y = y;
  return true;
}

/** A submarine's torpedo goes off where it is; `target` is what it reached, if anything. */
export function subTorpedoImpact(m: MissileLaunch, target: Entity | null): void {
  const { x, y, side } = m;
  if (match.isMultiplayer && match.isHost) hooks.recordImpact?.({ t: 'torp', x: Math.round(x), y: Math.round(y) });
  subTorpedoImpactFx(x, y);
  if (!target || target.dead || !(m.damage > 0) || peaceShields(side, target)) return;
  const boat = getById(m.attackerId);
  const attacker = boat && !boat.dead ? boat : proxyAttacker(m.attackerId, side, x, y);
  const power = blastPower(SUB_TORPEDO.blastR);
  const cause = makeDeathContext(DEATH_KIND.EXPLOSION, { x, y, power, attackerSide: side });
  torpedoHit._torpedoImpactActive = m.attackerType === 'SUBMARINE' || m.attackerType === 'ZEUS_SUB';
  try {
    doDamage(target, m.damage, attacker, cause);
  } finally {
    torpedoHit._torpedoImpactActive = false;
  }
}

// ---------------------------------------------------------------- what is seen of it

/** The foam at the tube. */
export function subTorpedoLaunchFx(x: number, y: number, ang = 0): void {
  addFoam(x, y, 3.2, ang);
  if (cosmeticRandom() < effectBudget(field.effects.length)) addFoam(x + around(4), y + around(4), 2.2, ang);
}

/** Foam in its track. The clock runs off the screen too, so that the track is even when it comes into view. */
export function subTorpedoWake(m: Missile, dt: number, onScreen: boolean): void {
  m.smokeTimer = (m.smokeTimer ?? 0) + dt;
  if (m.smokeTimer < SUB_TORPEDO.wakeEvery) return;
  m.smokeTimer = 0;
  if (!onScreen || cosmeticRandom() >= effectBudget(field.effects.length)) return;
  const foam = _allocEffect();
  foam.type = 'torpWake';
  foam.x = m.x - Math.cos(m.angle) * 6 + around(1.5);
  foam.y = m.y - Math.sin(m.angle) * 6 + around(1.5);
  foam.maxLife = 0.9;
  foam.size = 1.5 + 0.6 * cosmeticRandom();
  foam.angle = m.angle;
  foam.seed = cosmeticRandom() * Math.PI * 2;
  field.effects.push(foam);
}

/** The plume of a hit, with foam around it. */
export function subTorpedoImpactFx(x: number, y: number): void {
  const plume = spawnEffect('torpPlume', x, y);
  if (plume) plume.size = 1;
  hooks.playTorpedoHit?.(x, y);
  for (let i = Math.round(3 * effectBudget(field.effects.length)); i > 0; i--) {
    addFoam(x + around(14), y + around(10), 2 + 1.5 * cosmeticRandom(), Math.PI * cosmeticRandom());
  }
}

/** The bubbles of a torpedo that sinks. */
export function torpedoSinkFx(x: number, y: number): void {
  for (let i = 0; i < 3; i++) {
    const bubble = _allocEffect();
    bubble.type = 'smoke';
    bubble.x = x + around(8);
    bubble.y = y;
    bubble.maxLife = 0.6 + 0.3 * cosmeticRandom();
    bubble.dx = around(4);
    bubble.dy = -8 - 6 * cosmeticRandom();
    bubble.seed = cosmeticRandom() * Math.PI * 2;
    field.effects.push(bubble);
  }
}

function addFoam(x: number, y: number, size: number, angle: number): void {
  const foam = spawnEffect('torpWake', x, y);
  if (!foam) return;
  foam.size = size;
  foam.angle = angle;
}

/** Somewhere within half of this many px to either side. */
function around(width: number): number {
  return (cosmeticRandom() - 0.5) * width;
}
