import { explode } from '../effects/blasts';
import { spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { dealBlast } from '../strikes/blast';
import { type Entity, isAirTarget, type Unit } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { bearing, distSq, pointAlong } from '../world/geometry';
import { combatQuery, combatQueryCopy } from '../world/grids';
import { missileFxEvent, recordShot } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { Point } from '../world/records/geometry';
import { clock } from '../world/state';
import { areAllies, isEnemySide } from '../world/teams';
import { combatTimeout } from '../world/timers';
import { UDEF, type UnitDef } from '../world/units';
import { canAttack, getAttackDamage } from './attack-rules';
import { doDamage } from './damage';
import { getAttackRate, reloadStart } from './reload';
import { loseCharge } from './targeting';
import { aimAt } from './weapons/aim';

// ---------------------------------------------------------------- Prism

/** Default seconds to a full charge. */
const CHARGE_TIME = 1.5;
/** The `attackTimer` of a tank that is charging, in seconds: short, so that the charge goes on at once. */
const NEXT_VISIT = 0.01;
/** How far the lens stands ahead of the tank's middle, px. */
const LENS_PX = 22;

/**
 * Prism Tanks nearby add their beams: how far away they may be, px, how many can do so, and the share of their damage
 * that is added.
 */
const BOOST_PX = 5 * TILE;
const BOOSTERS = 2;
const BOOST_SHARE = 0.6;

/** Charges the tank while it has its target, and fires once the charge is full. */
export function chargePrism(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>, dt: number): void {
  aimAt(e, target);
  if (!e.prismCharging) {
    e.prismCharging = true;
    e.prismCharge = 0;
    e.prismTarget = target.id;
    e.prismChargeAt = clock.gameTime;
  }
  // Charges by match time, not by the number of calls, or the rate of fire would depend on the frame rate.
  const elapsed = e.prismChargeAt === NEVER ? dt : Math.max(0, clock.gameTime - e.prismChargeAt);
  e.prismChargeAt = clock.gameTime;
  e.prismCharge = Math.min(1, e.prismCharge + elapsed / (def.chargeTime ?? CHARGE_TIME));
  if (e.prismCharge < 1) {
    e.attackTimer = NEXT_VISIT;
    return;
  }
  loseCharge(e);
  reloadStart(e, 'attackTimer', 1 / getAttackRate(e));
  firePrism(e, target, damage, def);
}

function firePrism(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  const boosters = takeBoosters(e);
  let total = damage;
  for (const booster of boosters) total += Math.floor(getAttackDamage(booster, def.attack) * BOOST_SHARE);
  showPrism(e, target, boosters);
  hooks.playPrismShot?.(e.x, e.y);
  recordShot(e, 'PRISM_TANK', { tx: target.x, ty: target.y, c: boosters.flatMap(({ x, y }) => [x, y]) });
  doDamage(target, total, e);
}

/** Draws a beam and the beams that boost it. */
export function showPrism(from: Readonly<Point>, at: Readonly<Point>, boosters: readonly Readonly<Point>[]): void {
  for (const booster of boosters) spawnEffect('prismLink', booster.x, booster.y, from.x, from.y);
  const lens = pointAlong(from, bearing(from, at), LENS_PX);
  const beam = spawnEffect('prismBeam', lens.x, lens.y, at.x, at.y);
  if (beam) beam.boosted = boosters.length;
  spawnEffect('muzzle', lens.x, lens.y, at.x, at.y);
  spawnEffect('spark', at.x, at.y);
}

/**
 * Picks allied Prism Tanks nearby to boost the shot, whatever they are doing. Each has to reload as if it had fired.
 */
function takeBoosters(e: Unit): Unit[] {
  const boosters: Unit[] = [];
  for (const other of combatQuery(e.x, e.y, BOOST_PX)) {
    if (boosters.length === BOOSTERS) break;
    if (other.isBuilding || !other.def.prismBeam || other.dead || other === e) continue;
    if (!areAllies(e.side, other.side) || distSq(e, other) > BOOST_PX * BOOST_PX) continue;
    loseCharge(other);
    other.attackTimer = 1 / getAttackRate(other);
    boosters.push(other);
  }
  return boosters;
}

// ---------------------------------------------------------------- Tesla

/** The bolt jumps from its target to others: how far, px, to how many, and with what share of the damage. */
const HOP_PX = 2.5 * TILE;
const HOPS = 2;
const HOP_SHARE = 0.5;

export function strikeLightning(e: Unit, target: Entity, damage: number): void {
  aimAt(e, target);
  strike(e, e, target, damage);
  const ends: number[] = [];
  const hopDamage = Math.floor(damage * HOP_SHARE);
  // Uses a copy of the list: a death that the damage causes may run another query, which overwrites the original.
  for (const next of combatQueryCopy(target.x, target.y, HOP_PX)) {
    if (ends.length === HOPS * 2) break;
    if (next === target || next.dead || areAllies(e.side, next.side) || !canAttack(e, next, distSq(e, next))) continue;
    if (distSq(target, next) > HOP_PX * HOP_PX) continue;
    strike(e, target, next, hopDamage);
    ends.push(next.x, next.y);
  }
  spawnEffect('spark', target.x, target.y);
  hooks.playShot?.(e.x, e.y, e.type, { tx: target.x, ty: target.y, c: ends });
}

/** Strikes `to` with a bolt of `firer`. The bolt starts at `from`: the firer itself, or a target struck before. */
export function strike(firer: Entity, from: Entity, to: Entity, damage: number): void {
  showBolt(from, to, isEnemySide(firer.side));
  doDamage(to, damage, firer);
}

export function showBolt(from: Readonly<Point>, to: Readonly<Point>, isEnemy: boolean): void {
  const bolt = spawnEffect('lightning', from.x, from.y, to.x, to.y);
  if (bolt) bolt.isEnemy = isEnemy;
}

// ---------------------------------------------------------------- Deathray

/** Share of the damage at the rim of the blast. */
const RIM_SHARE = 0.35;

export function fireDeathray(e: Unit, target: Entity, damage: number): void {
  // The hit may throw the target aside; the blast stays where the beam came down.
  const { x, y } = target;
  const radius = UDEF.DEATHRAY.aoeRadius!;
  aimAt(e, target);
  spawnEffect('deathrayBeam', e.x, e.y, x, y);
  hooks.playDeathrayShot?.(e.x, e.y);
  deathrayBlastFx(x, y);
  recordShot(e, 'DEATHRAY', { tx: x, ty: y });
  missileFxEvent('dray', x, y);
  dealBlast({ x, y, radius, damage, rimShare: RIM_SHARE, side: e.side, attacker: e, spares: isAirTarget });
}

/** The beam's blast: further explosions within this many px, and the share of its radius that stays burnt. */
const DEATHRAY_SCATTER_PX = 80;
const DEATHRAY_BURN = 0.45;

/** Everything that is seen and heard of the beam's blast. */
export function deathrayBlastFx(x: number, y: number): void {
  hooks.playMissileImpact?.(x, y);
  triggerScreenShake(10, 0.7, x, y);
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  for (let i = 0; i < 6; i++) {
    const angle = cosmeticRandom() * Math.PI * 2;
    const distance = cosmeticRandom() * DEATHRAY_SCATTER_PX;
    const ex = x + Math.cos(angle) * distance;
    const ey = y + Math.sin(angle) * distance;
    combatTimeout(() => spawnEffect('explosion', ex, ey), i * 50 + cosmeticRandom() * 60);
  }
  spawnSome(10, 'smoke', x, y, 50);
  spawnSome(5, 'fire', x, y, 30);
  spawnSome(6, 'debris', x, y, 25);
  const burn = spawnEffect('scorch', x, y);
  if (burn) burn.scorchR = Math.max(burn.scorchR ?? 0, DEATHRAY_BURN * UDEF.DEATHRAY.aoeRadius!);
}
