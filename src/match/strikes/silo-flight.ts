import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { turnBetween } from '../world/geometry';
import type { Missile } from '../world/records/strikes';
import { arrive } from './arrival';
import { moveAhead } from './guidance';
import { missileImpact } from './impacts';
import { siloRiseFrost } from './silo';
import { siloRiseDist, siloRoundGeo } from './silo-round';
import { splitterFly, splitterSplit } from './splitter';
import { layPuffs, type Puffs, tickTrail } from './trails';

const UP = -Math.PI / 2;

/** Seconds of the climb out of the silo and of the turn towards the target. */
const RISE_TIME = 1.2;
const TURN_TIME = 1;

/** The cruise: first speed in px/s, acceleration in px/s², and top speed in px/s. */
const CRUISE = { from: 160, accel: 120, top: 600 };

/** The missile explodes this near to its aim, in px. */
const ARRIVAL = 18;

/** A strategic missile climbs, turns over and flies to its aim. A Splitter opens on the way. */
export function flySilo(m: Missile, dt: number, onScreen: boolean): boolean {
  switch (m.phase) {
    case 'split':
      if (!splitterFly(m, dt, onScreen)) return false;
      missileImpact(m);
      return true;
    case 'rising':
      climb(m, dt, onScreen);
      return false;
    case 'turning':
      turnOver(m, dt, onScreen);
      return false;
    default:
      return cruise(m, dt, onScreen);
  }
}

// ---------------------------------------------------------------- out of the silo

const RISE_PUFFS: Puffs = { across: 8, down: 4, life: 2, moreLife: 1.5, drift: 10, fall: 6, moreFall: 10 };
const NUKE_RISE_PUFFS: Puffs = { across: 12, down: 4, life: 2.5, moreLife: 1.5, drift: 15, fall: 6, moreFall: 14 };

function climb(m: Missile, dt: number, onScreen: boolean): void {
  const { nose, tail } = siloRoundGeo(m);
  const mouthY = m.y + siloRiseDist(m) - nose;
  if (onScreen) siloRiseFrost(m, dt);
  m.angle = UP;
  m.vx = 0;
  m.vy = (-(20 + 60 * Math.min(1, m.age / RISE_TIME)) * (nose + tail + 10)) / 60;
  m.y += m.vy * dt;
  if (m.siloNuke && !m.launchFx) {
    m.launchFx = true;
    shakeGround(m.x, mouthY);
  }
  if (tickTrail(m, 0.025, dt, onScreen)) {
    layPuffs(m.siloNuke ? 5 : 3, m.x, mouthY + 10, m.siloNuke ? NUKE_RISE_PUFFS : RISE_PUFFS);
  }
  if (m.age < RISE_TIME) return;
  m.phase = 'turning';
  m.turnStart = m.age;
}

const LAUNCH_DUST: Puffs = { across: 20, down: 3, life: 2.5, moreLife: 1.5, drift: 25, fall: 2, moreFall: 8 };

function shakeGround(x: number, mouthY: number): void {
  triggerScreenShake(10, 0.7, x, mouthY);
  layPuffs(8, x, mouthY + 15, LAUNCH_DUST);
  for (let i = 0; i < 5; i++) spawnEffect('spark', x + spread(10), mouthY + 11 + spread(3));
}

// ---------------------------------------------------------------- under way

const TURN_PUFFS: Puffs = { across: 6, down: 6, life: 1.8, moreLife: 1, drift: 5, fall: -8, moreFall: -8 };
const NUKE_TURN_PUFFS: Puffs = { across: 9, down: 9, life: 2.2, moreLife: 1, drift: 7, fall: -8, moreFall: -12 };

/**
 * The bearing at launch decides whether the missile turns left or right; the current bearing only corrects the turn.
 * Otherwise a missile with a target almost due south could switch between left and right from frame to frame.
 */
function turnOver(m: Missile, dt: number, onScreen: boolean): void {
  const t = Math.min(1, (m.age - (m.turnStart ?? 0)) / TURN_TIME);
  const eased = t * t * (3 - 2 * t);
  const live = Math.atan2(m.ty - m.y, m.tx - m.x);
  const planned = m.targetAngle ?? live;
  m.angle = UP + (turnBetween(UP, planned) + turnBetween(planned, live)) * eased;
  moveAhead(m, 60 + 100 * eased, dt);
  if (tickTrail(m, 0.03, dt, onScreen)) {
    smokeFromTail(m, m.siloNuke ? 3 : 2, m.siloNuke ? NUKE_TURN_PUFFS : TURN_PUFFS);
  }
  if (t < 1) return;
  m.phase = 'cruising';
  m.cruiseStart = m.age;
  m.vx = Math.cos(m.angle) * CRUISE.from;
  m.vy = Math.sin(m.angle) * CRUISE.from;
}

const CRUISE_PUFFS: Puffs = { across: 5, down: 5, life: 1.5, moreLife: 1, drift: 4, fall: -6, moreFall: -8 };
const NUKE_CRUISE_PUFFS: Puffs = { across: 8, down: 8, life: 2.5, moreLife: 1.5, drift: 6, fall: -10, moreFall: -12 };

function cruise(m: Missile, dt: number, onScreen: boolean): boolean {
  moveAhead(m, Math.min(CRUISE.top, CRUISE.from + CRUISE.accel * (m.age - (m.cruiseStart ?? 0))), dt);
  if (tickTrail(m, m.siloNuke ? 0.025 : 0.035, dt, onScreen)) {
    smokeFromTail(m, m.siloNuke ? 3 : 2, m.siloNuke ? NUKE_CRUISE_PUFFS : CRUISE_PUFFS);
  }
  if (!m.siloSplitter) return arrive(m, ARRIVAL, dt);
  const dx = m.tx - m.x;
  const dy = m.ty - m.y;
  if (dx * dx + dy * dy > (m.splitR2 ?? 0) && m.vx * dx + m.vy * dy >= 0) return false;
  splitterSplit(m);
  return true;
}

function smokeFromTail(m: Missile, count: number, look: Readonly<Puffs>): void {
  const tail = m.siloNuke ? 37 : m.siloUpgraded ? 29 : 23;
  layPuffs(count, m.x - tail * Math.cos(m.angle), m.y - tail * Math.sin(m.angle), look);
}
