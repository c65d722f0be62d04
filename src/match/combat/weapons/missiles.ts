import { f6RailFire, heliWeaponPoint, jetRoundSpeed, rapierFire } from '../../air/air-to-air';
import { spawnEffect } from '../../effects/pool';
import { makeMissile } from '../../strikes/missile';
import { isPickSeen } from '../../vision/automatic-sight';
import { type Aircraft, type Entity, isAirTarget, type Unit } from '../../world/entity';
import { bearing, distSq, pointAlong } from '../../world/geometry';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import type { Point } from '../../world/records/geometry';
import type { Missile } from '../../world/records/strikes';
import { field } from '../../world/state';
import type { UnitDef } from '../../world/units';
import { canAttack } from '../attack-rules';
import { spiderTubes } from '../mounts';
import { aimAt } from './aim';

/** The fields that differ from missile to missile. A missile with constant speed has no `speed` or `maxSpeed`. */
type Warhead = Pick<Missile, 'damage' | 'aoe'> & Partial<Missile>;

/** Launches a missile that flies from `from` to `at`; `px` is its starting speed in px/s. */
export function launchMissile(
  unit: Unit,
  from: Readonly<Point>,
  at: Readonly<Point>,
  angle: number,
  px: number,
  warhead: Warhead,
): void {
  field.missiles.push(
    makeMissile({
      x: from.x,
      y: from.y,
      tx: at.x,
      ty: at.y,
      vx: Math.cos(angle) * px,
      vy: Math.sin(angle) * px,
      angle,
      side: unit.side,
      smokeTimer: 0,
      age: 0,
      ...warhead,
    }),
  );
}

// ---------------------------------------------------------------- rockets

const ROCKET = { speed: 80, maxSpeed: 320, aoe: 30 };

export function fireRockets(unit: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  const angle = bearing(unit, target);
  unit.facingAngle = angle;
  if (def.dualRocket) {
    firePodRocket(unit, target, damage, def, angle, -1);
    firePodRocket(unit, target, damage, def, angle, 1);
  } else {
    spawnEffect('muzzle', unit.x, unit.y, target.x, target.y);
    launchRocket(unit, unit, target, angle, damage, def);
  }
  hooks.playShot?.(unit.x, unit.y, unit.type);
}

/**
 * The intended path of each rocket of a pair: it starts this many px beside the aircraft's middle, and turns outwards
 * by this many radians.
 */
const PAIR_GAP = 6;
const PAIR_FAN = 0.08;
/**
 * `firePodRocket` corrects the aim only if the target is farther away than this, px. At a nearer target, the rocket
 * would fly off sideways.
 */
const MERGE_PX = 20;

/**
 * Fires the rocket of one pod. The pods hang farther out than `PAIR_GAP`, so the rocket is turned inwards: it passes
 * the target where a rocket that started at `PAIR_GAP` would.
 */
function firePodRocket(
  unit: Unit,
  target: Entity,
  damage: number,
  def: Readonly<UnitDef>,
  aim: number,
  hand: 1 | -1,
): void {
  const start = pointAlong(unit, aim + (hand * Math.PI) / 2, PAIR_GAP);
  let angle = aim + hand * PAIR_FAN;
  const ahead = (target.x - start.x) * Math.cos(angle) + (target.y - start.y) * Math.sin(angle);
  const pod = heliWeaponPoint(unit, hand, aim);
  if (ahead > MERGE_PX) angle = bearing(pod, pointAlong(start, angle, ahead));
  spawnEffect('muzzle', pod.x, pod.y, target.x, target.y);
  launchRocket(unit, pod, target, angle, damage, def);
}

function launchRocket(
  unit: Unit,
  from: Point,
  target: Entity,
  angle: number,
  damage: number,
  def: Readonly<UnitDef>,
): void {
  launchMissile(unit, from, target, angle, ROCKET.speed, {
    damage,
    aoe: def.aoeRadius ?? ROCKET.aoe,
    speed: ROCKET.speed,
    maxSpeed: ROCKET.maxSpeed,
    infantryRocket: true,
    sourceId: unit.id,
    homeAirId: isAirTarget(target) ? target.id : 0,
  });
}

// ---------------------------------------------------------------- the Spider's pair

const SPIDER = { speed: 250, maxSpeed: 600, aoe: 60 };

/**
 * Fires one missile at the target and one at the nearest other enemy in reach. If there is none, both fly to the
 * target.
 */
export function fireSpiderMissiles(
  unit: Unit,
  target: Entity,
  damage: number,
  def: Readonly<UnitDef>,
  _dt: number,
  reachPx: number,
): void {
  const [one, other] = spiderTubes(unit);
  launchFromTube(unit, one, target, damage, def);
  launchFromTube(unit, other, secondTarget(unit, target, reachPx) ?? target, damage, def);
  hooks.playSpiderMissileSound?.(unit.x, unit.y);
}

function secondTarget(unit: Unit, first: Entity, reachPx: number): Entity | null {
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  const around = combatQuery(unit.x, unit.y, reachPx);
  for (let i = 0; i < around.length; i++) {
    const other = around[i];
    const dSq = distSq(unit, other);
    if (other === first || dSq > reachPx * reachPx || dSq >= nearestSq) continue;
    if (!canAttack(unit, other, dSq) || !isPickSeen(unit, other, dSq)) continue;
    nearest = other;
    nearestSq = dSq;
  }
  return nearest;
}

function launchFromTube(unit: Unit, mouth: Point, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  spawnEffect('muzzle', mouth.x, mouth.y, target.x, target.y);
  launchMissile(unit, mouth, target, bearing(mouth, target), SPIDER.speed, {
    damage,
    aoe: def.aoeRadius ?? SPIDER.aoe,
    speed: SPIDER.speed,
    maxSpeed: SPIDER.maxSpeed,
    spiderBlack: true,
    targetId: target.id,
    attackerId: unit.id,
    seeker: 'radar',
  });
}

// ---------------------------------------------------------------- jets

const AIR_MISSILE = { maxSpeed: 380, aoe: 20 };

/** A jet doesn't turn toward its target: its missile does. */
export function fireFighterMissile(unit: Aircraft, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  if (!def.fixedWing) aimAt(unit, target);
  const { x, y } = f6RailFire(unit);
  const rail = { x, y };
  const speed = jetRoundSpeed(def, 1);
  spawnEffect('muzzle', x, y, target.x, target.y);
  launchMissile(unit, rail, target, bearing(rail, target), speed, {
    damage,
    aoe: def.aoeRadius ?? AIR_MISSILE.aoe,
    speed,
    maxSpeed: Math.max(speed, AIR_MISSILE.maxSpeed),
    fighterMissile: true,
    airLaunched: true,
    targetId: target.id,
    attackerId: unit.id,
    seeker: 'ir',
  });
  hooks.playShot?.(x, y, unit.type);
}

export function fireRapier(unit: Aircraft, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  rapierFire(unit, def, target, damage);
  hooks.playShot?.(unit.x, unit.y, unit.type);
}
