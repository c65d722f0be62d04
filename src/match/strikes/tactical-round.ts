import { smokeColumn } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { type Entity, getById, isAirTarget } from '../world/entity';
import { hooks } from '../world/hooks';
import type { SideKey } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { Missile } from '../world/records/strikes';
import { field } from '../world/state';
import { safeStats } from '../world/statistics';
import { areAllies } from '../world/teams';
import { makeMissile } from './missile';

/** What differs between the missile of a launcher and that of a Dreadnought. */
interface TacticalShot {
  from: Readonly<Point>;
  wx: number;
  wy: number;
  targetId: number | null | undefined;
  damage: number;
  /** Blast radius in px. */
  aoe: number;
}

/** The missile turns this fast, rad/s: it can follow a ship or a tank, but misses one that turns sharply. */
const TL_HOMING_TURN = 0.6;

/** The missile climbs and tips over slowly, and lights its motor only then. Speeds px/s, times seconds. */
const FLIGHT = {
  speed: 40,
  risingLaunch: true,
  riseSpeed: 68,
  riseAccel: 140,
  riseDur: 0.62,
  turnDur: 0.68,
  holdSpeedInTurn: true,
  burnPuffs: 7,
  cruiseAccel: 500,
  maxSpeed: 520,
  smokeEvery: 0.05,
  smokeMul: 0.7,
};

/** Fires one tactical missile; the caller has checked that `firer` may fire. */
export function launchTacticalRound(firer: Entity, shot: TacticalShot): Missile {
  const { from, wx, wy, damage, aoe } = shot;
  const bearing = Math.atan2(wy - from.y, wx - from.x);
  firer.lastAttackAngle = bearing;
  if (firer.side !== 'neutral') safeStats(firer.side).tacticalFired++;
  const round = makeMissile({
    ...FLIGHT,
    x: from.x,
    y: from.y,
    tx: wx,
    ty: wy,
    angle: bearing,
    side: firer.side,
    damage,
    aoe,
    smokeTimer: 0,
    tacticalMissile: true,
    attackerId: firer.id,
    homingTargetId: strikableId(firer.side, shot.targetId),
    homingTurn: TL_HOMING_TURN,
  });
  field.missiles.push(round);
  hooks.playTacticalLaunch?.(from.x, from.y);
  return round;
}

/** The target's id if a missile may home in on it: a living foe that isn't an aircraft. Null otherwise. */
export function strikableId(side: SideKey, targetId: number | null | undefined): number | null {
  const target = getById(targetId);
  return !target || target.dead || areAllies(side, target.side) || isAirTarget(target) ? null : target.id;
}

const BILLOW = { rise: 14, riseVar: 16, drift: 26, life: 0.9, lifeVar: 0.9, every: 0 };

/** How much smoke a launch makes, and where, in px around and below the tube. */
export interface TubeSmoke {
  puffs: number;
  spread: number;
  spreadY: number;
  below?: number;
}

/** The flash and the smoke around the tube. */
export function showTubeLaunch({ x, y }: Readonly<Point>, { below = 0, ...smoke }: Readonly<TubeSmoke>): void {
  spawnEffect('muzzle', x, y);
  smokeColumn(x, y + below, { ...BILLOW, ...smoke });
}
