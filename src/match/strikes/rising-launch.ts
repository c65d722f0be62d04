import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { type Entity, getById, isDived } from '../world/entity';
import { turnBetween } from '../world/geometry';
import { cosmeticRandom } from '../world/random';
import type { Missile } from '../world/records/strikes';
import { arrive } from './arrival';
import { flareDecoy } from './decoys';
import { flyAhead, moveAhead, steerAtAim } from './guidance';
import { missileImpact } from './impacts';
import { layPuffs, type Puffs, tickTrail } from './trails';

const UP = -Math.PI / 2;

/** A missile explodes this near to its aim, in px. */
const ARRIVAL = 16;

/** A missile that only circles its aim explodes after this many seconds. */
const MAX_AGE = 8;

const RISE_PUFFS: Puffs = { across: 5, down: 5, life: 0.8, moreLife: 0.4, drift: 5, fall: 2, moreFall: 4 };
const FLIGHT_PUFFS: Puffs = { across: 5, down: 5, life: 1.2, moreLife: 0.8, drift: 5, fall: -4, moreFall: -6 };

/**
 * Flies a missile that ships and tactical launchers fire straight up: it climbs, tips over, and only then chases its
 * aim.
 */
export function flyRisingLaunch(m: Missile, dt: number, onScreen: boolean): boolean {
  m.phase ??= m.battleshipMissile || m.zeusMissile || m.risingLaunch ? 'rising' : 'cruise';
  const isRising = m.phase === 'rising';
  if (isRising) rise(m, dt);
  else if (m.phase === 'turning') tipOver(m, dt);
  else if (!hunt(m, dt)) return false;

  if (tickTrail(m, m.smokeEvery || 0.03, dt, onScreen)) {
    const count = Math.round((isRising ? 3 : 2) * (m.smokeMul || 1));
    layPuffs(count, m.x, m.y, isRising ? RISE_PUFFS : FLIGHT_PUFFS);
  }
  if (m.phase === 'cruise' && arrive(m, ARRIVAL, dt)) return true;
  if (m.age <= MAX_AGE) return false;
  missileImpact(m);
  return true;
}

function rise(m: Missile, dt: number): void {
  m.angle = UP;
  flyAhead(m, 40, m.riseAccel || 200, m.riseSpeed || 120, dt);
  if (m.age < (m.riseDur || 0.5)) return;
  m.phase = 'turning';
  m.turnStart = m.age;
}

function tipOver(m: Missile, dt: number): void {
  const share = Math.min(1, (m.age - (m.turnStart ?? 0)) / (m.turnDur || 0.4));
  m.angle = UP + turnBetween(UP, Math.atan2(m.ty - m.y, m.tx - m.x)) * share * share;
  if (m.holdSpeedInTurn) moveAhead(m, m.speed ?? 0, dt);
  else flyAhead(m, 0, m.cruiseAccel || 300, m.maxSpeed || 300, dt);
  if (share < 1) return;
  m.phase = 'cruise';
  lightBooster(m);
}

function lightBooster(m: Missile): void {
  const backX = -Math.cos(m.angle);
  const backY = -Math.sin(m.angle);
  for (let i = m.burnPuffs ?? 0; i > 0; i--) {
    const puff = spawnEffect('smoke', m.x + 6 * backX + spread(4.5), m.y + 6 * backY + spread(4.5));
    if (!puff) continue;
    puff.maxLife = 0.55 + 0.5 * cosmeticRandom();
    puff.dx = 22 * backX + spread(7);
    puff.dy = 22 * backY + spread(7) - 4;
  }
}

/** False when a decoy has just fooled the missile. */
function hunt(m: Missile, dt: number): boolean {
  const contact = m.homingTargetId ? getById(m.homingTargetId) : null;
  if (contact) {
    if (!contact.dead && !contact.isBuilding && flareDecoy(m, contact)) {
      m.homingTargetId = null;
      return false;
    }
    if (isOutOfReach(contact)) {
      m.homingTargetId = null;
    } else if (!contact.dead) {
      m.tx = contact.x;
      m.ty = contact.y;
    }
  }
  steerAtAim(m, m.homingTurn || 4, dt);
  flyAhead(m, 60, m.cruiseAccel || 250, m.maxSpeed || 300, dt);
  return true;
}

/** Whether the contact has dived or is parked. The missile then flies on to where the contact was last. */
function isOutOfReach(contact: Entity): boolean {
  if (contact.isBuilding) return false;
  if (contact.state === 'docked') return true;
  return isDived(contact);
}
