import { spawnEffect } from '../effects/pool';
import { deathrayBlastFx } from '../effects/splash';
import { dealBlast } from '../strikes/blast';
import { missileFxEvent } from '../strikes/seeker';
import type { Entity, Unit } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { combatQuery, combatQueryCopy } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { clock } from '../world/state';
import { areAllies, isEnemySide } from '../world/teams';
import type { UnitDef } from '../world/units';
import { canAttack, distSq, getAttackDamage, getAttackRate, isAirTarget, reloadStart } from './attack-rules';
import { doDamage } from './damage';
import { loseCharge } from './targeting';
import { aimAt, pointAlong } from './weapons/aim';
import { recordShot } from './weapons/guest-records';

// ---------------------------------------------------------------- Prism

/** Seconds to a full charge of a type whose row doesn't say it. */
const CHARGE_TIME = 1.5;
/** While it charges, the tank comes back to its weapon this soon; the clock above 0 keeps it in its attack. */
const NEXT_VISIT = 0.01;
/** The lens stands so many px ahead of the tank's middle. */
const LENS_PX = 22;

/** Tanks that lend their beam: how far they may stand, how many, and the share of their damage that arrives. */
const BOOST_PX = 5 * TILE;
const BOOSTERS = 2;
const BOOST_SHARE = 0.6;

/** Builds up a charge for as long as the target is there, then fires all of it. */
export function chargePrism(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>, dt: number): void {
  const angle = aimAt(e, target);
  if (!e.prismCharging) {
    e.prismCharging = true;
    e.prismCharge = 0;
    e.prismTarget = target.id;
    e.prismChargeAt = clock.gameTime;
  }
  // By the clock and not by visits, or the rate of fire would depend on the display.
  const elapsed = e.prismChargeAt === NEVER ? dt : Math.max(0, clock.gameTime - e.prismChargeAt);
  e.prismChargeAt = clock.gameTime;
  e.prismCharge = Math.min(1, e.prismCharge + elapsed / (def.chargeTime ?? CHARGE_TIME));
  if (e.prismCharge < 1) {
    e.attackTimer = NEXT_VISIT;
    return;
  }
  loseCharge(e);
  reloadStart(e, 'attackTimer', 1 / getAttackRate(e));
  firePrism(e, target, damage, def, angle);
}

function firePrism(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>, angle: number): void {
  const boosters = takeBoosters(e);
  let total = damage;
  const ends: number[] = [];
  for (const booster of boosters) {
    total += Math.floor(getAttackDamage(booster, def.attack) * BOOST_SHARE);
    spawnEffect('prismLink', booster.x, booster.y, e.x, e.y);
    ends.push(booster.x, booster.y);
  }
  const lens = pointAlong(e, angle, LENS_PX);
  const beam = spawnEffect('prismBeam', lens.x, lens.y, target.x, target.y);
  if (beam) beam.boosted = boosters.length;
  spawnEffect('muzzle', lens.x, lens.y, target.x, target.y);
  doDamage(target, total, e);
  hooks.playPrismShot?.(e.x, e.y);
  recordShot(e, 'PRISM_TANK', { tx: target.x, ty: target.y, c: ends });
  spawnEffect('spark', target.x, target.y);
}

/** Takes the shots of friends nearby, whatever they are doing: each has to reload as if it had fired. */
function takeBoosters(e: Unit): Unit[] {
  const boosters: Unit[] = [];
  for (const other of combatQuery(e.x, e.y, BOOST_PX)) {
    if (boosters.length === BOOSTERS) break;
    if (other.isBuilding || other.type !== 'PRISM_TANK' || other.dead || other === e) continue;
    if (!areAllies(e.side, other.side) || distSq(e, other) > BOOST_PX * BOOST_PX) continue;
    loseCharge(other);
    other.attackTimer = 1 / getAttackRate(other);
    boosters.push(other);
  }
  return boosters;
}

// ---------------------------------------------------------------- Tesla

/** The bolt goes on from its target: how far, to how many, and with what share of the damage. */
const HOP_PX = 2.5 * TILE;
const HOPS = 2;
const HOP_SHARE = 0.5;

export function strikeLightning(e: Unit, target: Entity, damage: number): void {
  aimAt(e, target);
  strike(e, e, target, damage);
  const ends: number[] = [];
  const hopDamage = Math.floor(damage * HOP_SHARE);
  // A list of its own: what the damage sets off may ask the grid as well.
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

function strike(e: Unit, from: Entity, to: Entity, damage: number): void {
  const bolt = spawnEffect('lightning', from.x, from.y, to.x, to.y, damage);
  if (bolt) bolt.isEnemy = isEnemySide(e.side);
  doDamage(to, damage, e);
}

// ---------------------------------------------------------------- Deathray

/** Blast radius in px of a type whose row doesn't give it, and the share of the damage at its rim. */
const BLAST_PX = 120;
const RIM_SHARE = 0.35;

export function fireDeathray(e: Unit, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  // The target may be thrown about by its own hit; the blast stays where the beam came down.
  const { x, y } = target;
  const radius = def.aoeRadius ?? BLAST_PX;
  aimAt(e, target);
  const beam = spawnEffect('deathrayBeam', e.x, e.y, x, y);
  if (beam) beam.isEnemy = isEnemySide(e.side);
  hooks.playDeathrayShot?.(e.x, e.y);
  deathrayBlastFx(x, y, radius);
  recordShot(e, 'DEATHRAY', { tx: x, ty: y });
  missileFxEvent('dray', x, y);
  dealBlast({ x, y, radius, damage, rimShare: RIM_SHARE, side: e.side, attacker: e, spares: isAirTarget });
}
