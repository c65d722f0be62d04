import { effectBudget } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import type { Entity, Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceActive } from '../world/peace';
import type { InterceptTarget } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import type { InterceptorFlight, Missile } from '../world/records/strikes';
import { field, frame } from '../world/state';
import { areAllies } from '../world/teams';
import { type InterceptorBattery, UDEF } from '../world/units';
import { INTERCEPTOR_FLIGHT } from './interceptor-flight';
import { buildInterceptorNetworks, claimInterceptTarget, interceptClaimedFor } from './interceptor-networks';
import { interceptInterval, interceptorSpec, interceptorSpeedMult, interceptReach } from './interceptor-specs';
import { makeMissile } from './missile';
import { layPuffs, type Puffs } from './trails';

/**
 * The missiles that any battery may engage, and those that one network sees. Both lists are emptied after use, so that
 * they don't keep old missiles in memory.
 */
const threats: Missile[] = [];
const seen: Missile[] = [];

/** One step of all batteries: each reloads, and fires at most once at what its network sees. */
export function updateInterceptorBatteries(dt: number): void {
  const batteries = frame.frameInterceptorUnits;
  if (batteries.length === 0) return;
  const known = cullInterceptSpec();
  for (const m of field.missiles) if (isInterceptableMissile(m, known)) threats.push(m);
  for (const battery of batteries) if (!battery.dead) tickInterceptorStock(battery, interceptorSpec(battery)!, dt);
  for (const network of buildInterceptorNetworks(batteries)) if (network.some(isReady)) engage(network);
  threats.length = 0;
}

/** The batteries with the most ammo fire first, so that an almost empty one stays in reserve. */
function engage(network: Unit[]): void {
  gatherSeen(network);
  if (network.length > 1) network.sort(byStock);
  for (const battery of network) {
    if (!isReady(battery)) continue;
    const spec = interceptorSpec(battery)!;
    const target = pickInterceptTarget(battery, spec, seen);
    if (target) launchInterceptor(battery, spec, target);
  }
  seen.length = 0;
}

function isReady({ interceptCooldown, ammo }: Unit): boolean {
  return interceptCooldown <= 0 && (ammo ?? 0) > 0;
}

function byStock(a: Unit, b: Unit): number {
  return (b.ammo ?? 0) - (a.ammo ?? 0) || a.id - b.id;
}

/** The squared distance at which each member of the network sees, px². */
const sightSq: number[] = [];

function gatherSeen(network: readonly Unit[]): void {
  sightSq.length = 0;
  for (const battery of network) {
    const spec = interceptorSpec(battery)!;
    sightSq.push(interceptReach(battery, spec, spec.detectRange === undefined ? 'range' : 'detectRange') ** 2);
  }
  for (const m of threats) if (isSeen(m, network)) seen.push(m);
}

function isSeen(m: Missile, network: readonly Unit[]): boolean {
  for (let i = 0; i < network.length; i++) if (distSq(m, network[i]) <= sightSq[i]) return true;
  return false;
}

/** Launch cells reload one at a time. Each launch restarts the reload that is in progress. */
function tickInterceptorStock(e: Unit, { max, reload }: Readonly<InterceptorBattery>, dt: number): void {
  e.interceptCooldown = Math.max(0, e.interceptCooldown - dt);
  let ammo = e.ammo ?? max;
  if (ammo < max) e.ammoReloadTimer += dt;
  for (; ammo < max && e.ammoReloadTimer >= reload / max; ammo++) e.ammoReloadTimer -= reload / max;
  if (ammo >= max) e.ammoReloadTimer = 0;
  e.ammo = Math.min(ammo, max);
}

// ---------------------------------------------------------------- threats

/** The missiles that every interceptor engages. Interceptors of Missile Shields engage no others. */
const INTERCEPT_THREAT_FLAGS = ['siloMissile', 'scudMissile', 'subMissile', 'tacticalMissile'] as const;

/** Whether a battery with this `spec` may engage the missile. Without `spec`, whether a Missile Shield may. */
export function isInterceptableMissile(
  m: Missile | null | undefined,
  spec?: Pick<InterceptorBattery, 'extraThreats'> | null,
): boolean {
  if (!m || m.interceptor) return false;
  for (const flag of INTERCEPT_THREAT_FLAGS) if (m[flag]) return true;
  if (spec) for (const flag of spec.extraThreats) if (m[flag]) return true;
  return false;
}

let allThreats: Pick<InterceptorBattery, 'extraThreats'> | null = null;

/** The threats of all batteries together. When there are too many missiles, these are removed last. */
export function cullInterceptSpec(): Pick<InterceptorBattery, 'extraThreats'> {
  allThreats ??= {
    extraThreats: [...new Set(Object.values(UDEF).flatMap((def) => def.interceptors?.extraThreats ?? []))],
  };
  return allThreats;
}

// ---------------------------------------------------------------- the choice of a target

/** Added to a squared distance, so that a candidate ranks behind all of a better kind, however near it is. */
const INTERCEPT_TIER = 1e12;

/** Missiles aimed into the battery's reach come first, then those that pass through it, and last aircraft. */
function pickInterceptTarget(
  e: Unit,
  spec: Readonly<InterceptorBattery>,
  missiles: readonly Missile[],
): InterceptTarget | null {
  const reachSq = interceptReach(e, spec, 'range') ** 2;
  let best: Missile | null = null;
  let bestScore = Number.POSITIVE_INFINITY;
  for (const m of missiles) {
    const dSq = distSq(e, m);
    if (dSq > reachSq || areAllies(e.side, m.side) || !isInterceptableMissile(m, spec)) continue;
    const isAimedHere = (m.tx - e.x) ** 2 + (m.ty - e.y) ** 2 <= reachSq;
    const score = isAimedHere ? dSq : INTERCEPT_TIER + dSq;
    if (score >= bestScore || interceptClaimedFor(m, e)) continue;
    best = m;
    bestScore = score;
  }
  return best ?? pickAircraft(e, spec);
}

/** The nearest enemy aircraft in reach, Shadow Drones first. */
function pickAircraft(e: Unit, { airRange }: Readonly<InterceptorBattery>): Unit | null {
  if (!(airRange > 0) || peaceActive()) return null;
  let best: Unit | null = null;
  let bestScore = Number.POSITIVE_INFINITY;
  for (const plane of frame.frameAirUnits) {
    if (!isHostileInReach(plane, e, airRange) || interceptClaimedFor(plane, e)) continue;
    const score = (plane.def.shadowDrone ? 0 : INTERCEPT_TIER) + distSq(e, plane);
    if (score >= bestScore) continue;
    best = plane;
    bestScore = score;
  }
  return best;
}

/** Whether a battery with this `airRange`, in tiles, would fire at the aircraft. */
export function isHostileInReach(plane: Unit, e: Entity, airRange: number): boolean {
  if (plane.dead || plane.state === 'docked' || areAllies(e.side, plane.side)) return false;
  return distSq(e, plane) <= (airRange * TILE) ** 2;
}

// ---------------------------------------------------------------- the launch

const LAUNCH_PUFFS: Puffs = { across: 3, down: 3, life: 0.9, moreLife: 0.6, drift: 13, fall: -13, moreFall: 26 };

/** Launches an interceptor at a missile or an aircraft. */
function launchInterceptor(e: Unit, spec: Readonly<InterceptorBattery>, target: InterceptTarget): Missile {
  const ammo = e.ammo ?? spec.max;
  const { x, y } = interceptorCellWorld(e, spec, Math.max(0, ammo - 1));
  const flight = interceptorFlightFor(e, spec);
  const isAircraft = 'moveType' in target;
  const interceptor = makeMissile({
    x,
    y,
    tx: target.x,
    ty: target.y,
    angle: flight.launchAngle,
    launchAngle: flight.launchAngle,
    speed: flight.riseSpeed0,
    maxSpeed: flight.boostMax,
    damage: 0,
    aoe: 0,
    side: e.side,
    smokeTimer: 0,
    interceptor: true,
    vlsIntercept: true,
    phase: 'rising',
    flight,
    targetMissileRef: isAircraft ? undefined : target,
    targetEntityRef: isAircraft ? target : undefined,
    sourceId: e.id,
    airDamage: spec.airDamage ?? 0,
    shadowKill: spec.shadowKill ?? 0,
    claimKey: e.id,
  });
  field.missiles.push(interceptor);
  claimInterceptTarget(target, e.id);
  e.ammo = ammo - 1;
  e.interceptCooldown = interceptInterval(e, spec);
  e.ammoReloadTimer = 0;
  spawnEffect('muzzle', x, y);
  layPuffs(Math.round(5 * effectBudget(field.effects.length)), x, y, LAUNCH_PUFFS);
  if (spec.launchSound === 'interceptor') hooks.playInterceptorLaunch?.(x, y);
  else hooks.playMissileLaunch?.(x, y);
  return interceptor;
}

/** Research makes the flight faster but keeps its shape: times get shorter and speeds greater. */
function interceptorFlightFor(e: Entity, spec: Readonly<InterceptorBattery>): InterceptorFlight {
  const flight = { ...INTERCEPTOR_FLIGHT, ...spec.flight };
  const k = interceptorSpeedMult(e, spec);
  flight.riseDur /= k;
  flight.turnDur /= k;
  flight.riseSpeed0 *= k;
  flight.riseSpeed1 *= k;
  flight.turnSpeed *= k;
  flight.boostMax *= k;
  flight.homeRate *= k;
  flight.boostAccel *= k * k;
  return flight;
}

/** The position of launch cell `i` on the hull, whose bow points along +x. */
export function interceptorCellOffset({ cells, max }: Readonly<InterceptorBattery>, i: number): Point {
  const { x0, dx, dy, cols, y0 = 0, scale = 1 } = cells;
  const rows = Math.ceil(max / cols);
  const row = Math.floor(i / cols);
  return { x: (x0 + (i % cols) * dx) * scale, y: (y0 + (row - (rows - 1) / 2) * 2 * dy) * scale };
}

/** The position of launch cell `i` in the world. The last full cell fires first. */
function interceptorCellWorld(e: Unit, spec: Readonly<InterceptorBattery>, i: number): Point {
  const { x, y } = interceptorCellOffset(spec, i);
  const cos = Math.cos(e.facingAngle);
  const sin = Math.sin(e.facingAngle);
  return { x: e.x + x * cos - y * sin, y: e.y + x * sin + y * cos };
}
