import { spawnSome } from '../effects/bursts';
import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import type { HeavyUnit, Unit } from '../world/entity';
import { bearing, distBetween, distSq, turnBetween } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { takeOut } from '../world/lists';
import { TILE } from '../world/match-setup';
import type { Missile, Shell } from '../world/records/strikes';
import { field } from '../world/state';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import { dreadCiwsWorld } from './mounts';

/*
 * A Dreadnought's two close-in guns shoot down small projectiles that come at the ship. A projectile is destroyed once
 * it has been under fire for long enough, from all guns and ships together.
 */

type Projectile = Missile | Shell;
type Guns = NonNullable<UnitDef['ciws']>;

/** What the guns ignore: interceptors deal with the big missiles, and torpedoes run under water. */
const LEFT_ALONE = [
  'interceptor',
  'siloMissile',
  'scudMissile',
  'tacticalMissile',
  'subMissile',
  'zeusMissile',
  'subTorpedo',
  'torpedoMissile',
] as const satisfies readonly (keyof Missile)[];

/** No mount stands farther from the ship's centre than this, in px. */
const MOUNT_REACH = 44;

/** A mount during one step: its place, the threat that it chose, and that threat's score. */
interface Mount {
  readonly k: 0 | 1;
  x: number;
  y: number;
  pick: Projectile | null;
  score: number;
}

/** Port and starboard; all ships use these records in turn. */
const MOUNTS: readonly [Mount, Mount] = [
  { k: 0, x: 0, y: 0, pick: null, score: 0 },
  { k: 1, x: 0, y: 0, pick: null, score: 0 },
];

/** Missiles and shells around the ship. Emptied after each step, so that none is kept in memory. */
const near: Projectile[] = [];

/** A Dreadnought's close-in guns for one step. */
export function dreadCiwsTick(e: HeavyUnit, udef: Readonly<UnitDef>, dt: number): void {
  const guns = udef.ciws;
  if (!guns) return;
  restock(e, guns, dt);
  gather(e, guns, field.missiles);
  gather(e, guns, field.shells);
  for (let k = 0; k < MOUNTS.length; k++) readyMount(e, guns, MOUNTS[k], dt);
  if (near.length > 0) shareThreats(e, guns);
  near.length = 0;
  for (let k = 0; k < MOUNTS.length; k++) workMount(e, guns, MOUNTS[k], dt);
}

function restock(ship: HeavyUnit, { ammo, reload }: Guns, dt: number): void {
  if (ship.armament.cwAmmo >= ammo) return;
  ship.armament.cwReload += dt;
  if (ship.armament.cwReload < reload) return;
  ship.armament.cwReload = 0;
  ship.armament.cwAmmo++;
}

function gather(ship: Unit, { range }: Guns, projectiles: readonly Projectile[]): void {
  const reach = range * TILE + MOUNT_REACH;
  for (let i = 0; i < projectiles.length; i++) {
    if (distSq(ship, projectiles[i]) <= reach * reach) near.push(projectiles[i]);
  }
}

/** Counts down the mount's timers, and drops a target that has landed, was shot down or flies elsewhere now. */
function readyMount(ship: HeavyUnit, guns: Guns, mount: Mount, dt: number): void {
  const { k } = mount;
  const { x, y } = dreadCiwsWorld(ship, k);
  mount.x = x;
  mount.y = y;
  ship.armament.cwCd[k] = Math.max(0, ship.armament.cwCd[k] - dt);
  ship.armament.cwFire[k] = Math.max(0, ship.armament.cwFire[k] - dt);
  const held = ship.armament.cwTgt[k];
  if (held && !(near.includes(held) && isThreat(ship, guns, mount, held))) ship.armament.cwTgt[k] = null;
}

// ---------------------------------------------------------------- what comes at the ship

/** A projectile whose goal is this close to the ship's centre, px, counts as aimed at the ship. */
const AIMED_AT = 80.5;

/** The guns ignore a shell that has flown this share of its way: it is about to land. */
const LANDING = 0.92;

/** A missile comes at the ship when it flies within 30° of the direction to the ship. */
const CLOSING_COS = 0.866;

function isThreat(ship: Unit, guns: Guns, mount: Mount, p: Projectile): boolean {
  if (distSq(mount, p) > (guns.range * TILE) ** 2 || areAllies(ship.side, p.side)) return false;
  const isAimedHere = (p.tx - ship.x) ** 2 + (p.ty - ship.y) ** 2 <= AIMED_AT * AIMED_AT;
  if (isShell(p)) return isAimedHere && p.life < LANDING * p.travel;
  for (let i = 0; i < LEFT_ALONE.length; i++) if (p[LEFT_ALONE[i]]) return false;
  return isAimedHere || p.homingTargetId === ship.id || p.targetId === ship.id || isClosing(ship, p);
}

function isShell(p: Projectile): p is Shell {
  return 'travel' in p;
}

function isClosing(ship: Unit, m: Missile): boolean {
  const dx = ship.x - m.x;
  const dy = ship.y - m.y;
  const distance = Math.hypot(dx, dy);
  const speed = Math.hypot(m.vx, m.vy);
  return speed > 1 && distance > 1 && dx * m.vx + dy * m.vy > CLOSING_COS * distance * speed;
}

// ---------------------------------------------------------------- who takes what

/**
 * Each free mount takes a threat of its own. If both choose the same, the one that can fire sooner takes it, and the
 * other chooses again.
 */
function shareThreats(ship: HeavyUnit, guns: Guns): void {
  const [port, starboard] = MOUNTS;
  choose(ship, guns, port, null);
  choose(ship, guns, starboard, null);
  if (port.pick && port.pick === starboard.pick) {
    choose(ship, guns, starboard.score < port.score ? port : starboard, port.pick);
  }
  for (let k = 0; k < MOUNTS.length; k++) {
    const mount = MOUNTS[k];
    if (mount.pick) ship.armament.cwTgt[mount.k] = mount.pick;
    mount.pick = null;
  }
}

/** When a mount chooses a threat, a px of distance counts as this many seconds of turning. */
const DISTANCE_WEIGHT = 1 / 2000;

/** Picks the threat that the mount can fire at soonest, or none if the mount already has a target. */
function choose(ship: HeavyUnit, guns: Guns, mount: Mount, skipped: Projectile | null): void {
  mount.pick = null;
  mount.score = Number.POSITIVE_INFINITY;
  const held = ship.armament.cwTgt;
  if (held[mount.k]) return;
  for (let i = 0; i < near.length; i++) {
    const p = near[i];
    if (p === skipped || p === held[0] || p === held[1] || !isThreat(ship, guns, mount, p)) continue;
    const turn = Math.abs(turnBetween(ship.armament.cwAng[mount.k], bearing(mount, p)));
    const score = turn / guns.slew + distBetween(mount, p) * DISTANCE_WEIGHT;
    if (score >= mount.score) continue;
    mount.pick = p;
    mount.score = score;
  }
}

// ---------------------------------------------------------------- fire

/** A mount fires once it points this close to its target, in radians. */
const CIWS_ALIGN = 0.35;

/** Turns the mount to its threat and fires at it; without a threat, turns it away from the ship. */
function workMount(ship: HeavyUnit, guns: Guns, mount: Mount, dt: number): void {
  const { k } = mount;
  const target = ship.armament.cwTgt[k];
  const outboard = ship.facingAngle + (k === 0 ? -Math.PI : Math.PI) / 2;
  const turn = turnBetween(ship.armament.cwAng[k], target ? bearing(mount, target) : outboard);
  const step = Math.min(Math.abs(turn), guns.slew * dt);
  ship.armament.cwAng[k] += Math.sign(turn) * step;
  if (!target) return;
  ship.armament.cwLen[k] = distBetween(mount, target);
  if (Math.abs(turn) - step <= CIWS_ALIGN) fireOn(ship, guns, mount, target, dt);
}

/** Seconds that a burst goes on after its target is gone. */
const AFTER_KILL = 0.06;

function fireOn(ship: HeavyUnit, guns: Guns, mount: Mount, target: Projectile, dt: number): void {
  const { k } = mount;
  const fire = ship.armament.cwFire;
  if (fire[k] <= 0 && ship.armament.cwCd[k] <= 0 && ship.armament.cwAmmo > 0) {
    fire[k] = guns.burst;
    ship.armament.cwCd[k] = guns.burst + guns.cooldown;
    ship.armament.cwAmmo--;
    hooks.playShot?.(mount.x, mount.y, 'DREAD_CIWS');
  }
  if (fire[k] <= 0) return;
  target.cwHit = (target.cwHit ?? 0) + dt;
  if (target.cwHit < guns.killTime) return;
  shootDown(target);
  ship.armament.cwTgt[k] = null;
  fire[k] = Math.min(fire[k], AFTER_KILL);
}

function shootDown(p: Projectile): void {
  if (isShell(p)) takeOut(field.shells, p);
  else takeOut(field.missiles, p);
  dreadCiwsKillFx(p.x, p.y);
  missileFxEvent('ciws', p.x, p.y);
}

/** Sparks, smoke and sound where a projectile was shot down. */
export function dreadCiwsKillFx(x: number, y: number): void {
  spawnSome(4, 'spark', x, y, 5);
  const puff = spawnEffect('smoke', x, y);
  if (puff) {
    puff.maxLife = 0.8;
    puff.dx = spread(5);
    puff.dy = -8;
  }
  hooks.playExplosion?.(x, y);
}
