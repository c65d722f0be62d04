import { spawnDeathEffects } from '../destruction/funnel';
import { explode } from '../effects/blasts';
import { spawnNear } from '../effects/bursts';
import { eitherWay, nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { dealBlast } from '../strikes/blast';
import { type Entity, isAirTarget, isShadowDrone, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { Point } from '../world/records/geometry';
import { selection } from '../world/state';
import { combatTimeout } from '../world/timers';
import { countDeath } from './death-accounting';

/** Default damage, and default blast radius in px, for types whose table row doesn't give them. */
const DEFAULT_CHARGE = 400;
const DEFAULT_RADIUS = 60;

/** Share of the damage that a target at the edge of the blast takes. */
const EDGE_SHARE = 0.4;

/** Detonates a robot dog: nobody is credited with its death, and its charge hurts friend and foe around it. */
export function triggerSelfDestruct(e: Unit | null | undefined): void {
  if (!e || e.dead) return;
  e.hp = 0;
  e.dead = true;
  countDeath(e);
  selection.selectedIds.delete(e.id);
  showSelfDestruct(e);
  hurtAround(e);
}

/** Kills a soldier because his player ordered it. */
export function selfKillFoot(u: Unit | null | undefined): void {
  if (!u || u.dead) return;
  countDeath(u, null, true);
  spawnDeathEffects(u);
  u.dead = true;
  u.hp = 0;
}

// ---------------------------------------------------------------- what is seen

export function showSelfDestruct(dog: Unit): void {
  showBlast(dog);
  throwHead(dog);
  showAftermath(dog);
}

function showBlast({ x, y }: Point): void {
  hooks.playExplosion?.(x, y, true);
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  spawnEffect('distortion', x, y);
  triggerScreenShake(8, 0.5, x, y);
  for (let i = 0; i < 6; i++) spawnNear('debris', x, y, 20);
  for (let i = 0; i < 5; i++) spawnNear('spark', x, y, 15);
  spawnEffect('scorch', x, y);
}

function throwHead({ x, y }: Point): void {
  const head = spawnEffect('dogLimb', x, y);
  if (!head) return;
  const angle = cosmeticRandom() * Math.PI * 2;
  const speed = 120 + cosmeticRandom() * 80;
  head.limbType = 'head';
  head.limbFlip = eitherWay(1);
  head.vx = Math.cos(angle) * speed;
  head.vy = Math.sin(angle) * speed;
  head.vz = 130 + cosmeticRandom() * 60;
  head.spinRate = eitherWay(10 + cosmeticRandom() * 8);
  head.maxLife = 2.5 + cosmeticRandom() * 0.5;
  head.smokeTrail = true;
  head.smokeTimer = 0;
}

/**
 * Shows smoke at once, then more blasts, smoke and fire. The delays run on the match's clock, which stops in a pause.
 */
function showAftermath({ x, y }: Point): void {
  for (let i = 0; i < 3; i++) risingSmoke(nearby(x, 10), nearby(y, 10), 8, 6);
  for (let i = 0; i < 4; i++) {
    const angle = cosmeticRandom() * Math.PI * 2;
    const distance = 15 + cosmeticRandom() * 25;
    const bx = x + Math.cos(angle) * distance;
    const by = y + Math.sin(angle) * distance;
    combatTimeout(
      () => {
        spawnEffect('explosion', bx, by);
        spawnNear('spark', bx, by, 5);
        if (i < 2) triggerScreenShake(2, 0.15, bx, by);
      },
      80 + i * 120 + cosmeticRandom() * 80,
    );
  }
  for (let i = 0; i < 3; i++) {
    const sx = nearby(x, 17.5);
    const sy = nearby(y, 17.5);
    combatTimeout(() => risingSmoke(sx, sy, 5, 4), 300 + i * 200 + cosmeticRandom() * 150);
  }
  for (let i = 0; i < 2; i++) {
    combatTimeout(() => spawnNear('fire', x, y, 15), 200 + cosmeticRandom() * 300);
  }
}

function risingSmoke(x: number, y: number, speed: number, spread: number): void {
  const smoke = spawnEffect('smoke', x, y);
  if (smoke) smoke.dy = -speed - cosmeticRandom() * spread;
}

// ---------------------------------------------------------------- what is hurt

function hurtAround(dog: Unit): void {
  const { selfDestructDamage: damage = DEFAULT_CHARGE, aoeRadius: radius = DEFAULT_RADIUS } = dog.def;
  const { x, y, side } = dog;
  dealBlast({ x, y, radius, damage, rimShare: EDGE_SHARE, side, attacker: dog, spares: isSheltered });
}

/** The blast doesn't reach docked aircraft. Of those in the air, it only reaches the Shadow Drone, which flies low. */
function isSheltered(target: Entity): boolean {
  return target.state === 'docked' || (isAirTarget(target) && !isShadowDrone(target));
}
