import { spawnEffect } from '../effects/pool';
import { type Entity, isAirTarget, isDived, type Unit } from '../world/entity';
import { bearing, pointAlong } from '../world/geometry';
import { hooks } from '../world/hooks';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import type { Missile } from '../world/records/strikes';
import { clock } from '../world/state';
import type { UnitDef } from '../world/units';
import { astray } from './weapons/aim';
import { launchMissile } from './weapons/missiles';

/** Fires a round of the unit after `delayMs` milliseconds of game time, unless the unit dies first. */
function unitRoundAfter(e: Unit, fn: () => void, delayMs: number): void {
  if (!(delayMs > 0)) {
    fn();
    return;
  }
  e.roundQueue ??= [];
  e.roundQueue.push({ at: clock.gameTime + delayMs / 1000, fn });
}

/** Fires the unit's rounds that are due. */
export function drainUnitRounds(e: Unit): void {
  const queue = e.roundQueue;
  if (!queue) return;
  for (let i = 0; i < queue.length; ) {
    const round = queue[i];
    if (round.at > clock.gameTime) {
      i++;
      continue;
    }
    queue.splice(i, 1);
    round.fn();
  }
  if (queue.length === 0) e.roundQueue = null;
}

// ---------------------------------------------------------------- the Destroyer's barrage

type RoundKind = 'antiAir' | 'torpedo' | 'surface';

/**
 * Defaults: rounds in a barrage, rounds if the target is an aircraft, seconds between rounds, damage factor against
 * aircraft, and blast radius of a `surface` round in px.
 */
const ROUNDS = 6;
const AIR_ROUNDS = 4;
const INTERVAL = 0.2;
const AIR_FACTOR = 0.8;
const SURFACE_AOE = 20;

/**
 * How far the tubes are from the ship's middle, px; the largest error in a round's direction, radians; how far from a
 * dead target's last position a round may fall, px.
 */
const TUBE_PX = 8;
const SPREAD = 0.075;
const LOST_PX = 15;

interface Barrage {
  ship: Unit;
  target: Entity;
  /** The target's position when the latest round was fired. It no longer changes when the target is dead. */
  lastSeen: Point;
  damage: number;
  def: Readonly<UnitDef>;
  kind: RoundKind;
}

/**
 * Fires the first round at once and the others one by one. All are of the kind that suits the target at the first
 * round.
 */
export function fireBarrage(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  const kind = roundFor(target);
  e.facingAngle = bearing(e, target);
  const isAir = kind === 'antiAir';
  const count = isAir ? (def.aaBarrageCount ?? AIR_ROUNDS) : (def.barrageCount ?? ROUNDS);
  const hurt = isAir ? Math.max(1, Math.round(damage * (def.aaAttackMult ?? AIR_FACTOR))) : damage;
  const interval = (def.barrageInterval ?? INTERVAL) * 1000;
  const barrage = { ship: e, target, lastSeen: { x: target.x, y: target.y }, damage: hurt, def, kind };
  for (let i = 0; i < count; i++) unitRoundAfter(e, () => fireRound(barrage, i), i * interval);
}

/** Only a torpedo can hit a dived submarine, and only an anti-air round can hit an aircraft. */
function roundFor(target: Entity): RoundKind {
  if (isAirTarget(target)) return 'antiAir';
  return isDived(target) ? 'torpedo' : 'surface';
}

function fireRound(barrage: Barrage, i: number): void {
  const { ship: e, target, damage, def, kind } = barrage;
  if (e.dead) return;
  const at = aimPoint(barrage);
  const angle = bearing(e, at) + (random() * 2 - 1) * SPREAD;
  const tube = pointAlong(e, angle + (i % 2 === 0 ? Math.PI / 2 : -Math.PI / 2), TUBE_PX);
  spawnEffect('muzzle', tube.x, tube.y, at.x, at.y);
  if (kind === 'torpedo') spawnEffect('splash', tube.x, tube.y);
  const round = ROUND[kind];
  launchMissile(e, tube, at, angle, round.speed, {
    damage,
    aoe: kind === 'surface' ? (def.barrageAoe ?? SURFACE_AOE) : round.aoe,
    speed: round.speed,
    maxSpeed: round.maxSpeed,
    fxScale: def.barrageFxScale,
    sourceId: e.id,
    ...round.marks(e, target),
  });
  hooks.playShot?.(e.x, e.y, e.type);
}

/**
 * When the target has died, the remaining rounds fall around its last position. They don't follow its falling body,
 * since that motion is only for show and must not affect the match.
 */
function aimPoint({ target, lastSeen }: Barrage): Readonly<Point> {
  if (target.dead) return astray(lastSeen, LOST_PX);
  lastSeen.x = target.x;
  lastSeen.y = target.y;
  return lastSeen;
}

/**
 * For each kind of round: starting speed and top speed, px/s; blast radius, px; and `marks`, the fields of the missile
 * that tell the kinds apart.
 */
const ROUND: Readonly<
  Record<
    RoundKind,
    { speed: number; maxSpeed: number; aoe: number; marks: (e: Unit, target: Entity) => Partial<Missile> }
  >
> = {
  antiAir: {
    speed: 120,
    maxSpeed: 380,
    aoe: 12,
    marks: (e, target) => ({
      fighterMissile: true,
      destroyerAA: true,
      airOnly: true,
      seeker: 'radar',
      targetId: target.id,
      attackerId: e.id,
    }),
  },
  torpedo: {
    speed: 60,
    maxSpeed: 120,
    aoe: 20,
    marks: (_, target) => ({ torpedoMissile: true, torpedoLife: 8, torpTargetId: target.id }),
  },
  surface: { speed: 100, maxSpeed: 350, aoe: SURFACE_AOE, marks: () => ({ destroyerMissile: true }) },
};
