import { spawnEffect } from '../effects/pool';
import { transportDelivering } from '../orders/boarding';
import { breakOffFor } from '../orders/interruptions';
import { BDEF, UPGRADE_DATA } from '../world/buildings';
import type { Building, Entity, Unit } from '../world/entity';
import { bearing, distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { isAISlot } from '../world/seats';
import type { UnitDef } from '../world/units';
import { canAttack, getAttackRange, gunsSkipAir } from './attack-rules';
import { doDamage } from './damage';
import { getAttackRate, reloadStart } from './reload';
import { canGetAt, savesShots } from './targeting';

/** Distance in px between the barrels of a turret, and the angle over which a burst fans out. */
const BARREL_GAP = 3;
const BURST_FAN = 0.15;

// ---------------------------------------------------------------- units

/** A unit that was hit attacks its foe if it is free to do so, can hit the foe and needn't wait for an order. */
export function returnFire(unit: Unit, foe: Entity): void {
  const { def } = unit;
  if (!isFree(unit, def) || !reaches(unit, def, foe) || waitsForOrders(unit, def)) return;
  // The unit keeps an order to hold, to patrol or to fire at the ground, and goes on with it when the foe is gone.
  if (unit.order.holdPos || unit.state === 'attackground' || unit.state === 'patrol') unit.targetId = foe.id;
  else breakOffFor(unit, foe);
}

function isFree(unit: Unit, def: Readonly<UnitDef>): boolean {
  if (unit.order.pressesOn || unit.returningToBase) return false;
  if (unit.targetId !== null || unit.state === 'attacking' || savesShots(unit, def)) return false;
  return !def.critter && !def.carpetBomb && !def.moab && !transportDelivering(unit);
}

function reaches(unit: Unit, def: Readonly<UnitDef>, foe: Entity): boolean {
  const dSq = distSq(unit, foe);
  const tooClosePx = (def.minRange ?? 0) * TILE;
  return dSq >= tooClosePx * tooClosePx && !gunsSkipAir(unit, foe) && canAttack(unit, foe, dSq) && canGetAt(unit, foe);
}

/** Some of a player's units fire only on the player's order; those of a computer opponent fire by themselves. */
function waitsForOrders(unit: Unit, def: Readonly<UnitDef>): boolean {
  if (def.zeusSub && unit.submarine?.weaponsHold && unit.subSurfaced) return true;
  return Boolean(def.rocketSalvo || (def.deployable && !unit.deployed)) && !isAISlot(unit.side);
}

// ---------------------------------------------------------------- gun turrets

/** A loaded gun turret fires back at once, without waiting for its next search. */
export function fireBack(tower: Building, foe: Entity): void {
  const def = BDEF[tower.type];
  if (!def.reactiveFire || !def.attack || def.manualOnly || !isReady(tower)) return;
  const dSq = distSq(tower, foe);
  const reach = getAttackRange(tower);
  if (dSq > reach * reach || !canAttack(tower, foe, dSq)) return;

  fireBurst(tower, foe);
}

/** Fires a turret's whole burst at one foe. The turret's level sets the number of shots. */
export function fireBurst(tower: Building, foe: Entity): void {
  const damage = BDEF[tower.type].attack ?? 0;
  reloadStart(tower, 'attackTimer', 1 / getAttackRate(tower));
  const rounds = takeRounds(tower);
  tower.lastAttackAngle = bearing(tower, foe);
  showBurst(tower, foe, rounds);
  for (let i = 0; i < rounds; i++) doDamage(foe, damage, tower);
  hooks.playShot?.(tower.x, tower.y, tower.type, { tx: foe.x, ty: foe.y, n: rounds });
}

function isReady(tower: Building): boolean {
  const def = BDEF[tower.type];
  if (tower.constructing || tower.upgrading || tower.attackTimer > 0) return false;
  return (!def.maxAmmo || (tower.ammo ?? 0) > 0) && (!def.needsPower || tower.powered);
}

function takeRounds(tower: Building): number {
  const rounds = UPGRADE_DATA[tower.type]?.shots?.[tower.upgradeLevel - 1] ?? 1;
  if (!BDEF[tower.type].maxAmmo) return rounds;
  const loaded = tower.ammo ?? 0;
  tower.ammo = Math.max(0, loaded - rounds);
  return Math.min(rounds, loaded);
}

/** The shots leave side by side and all fly to the same place. */
export function showBurst(from: Readonly<Point>, at: Readonly<Point>, rounds: number): void {
  const angle = bearing(from, at);
  for (let i = 0; i < rounds; i++) {
    const fan = rounds > 1 ? (i / (rounds - 1) - 0.5) * BURST_FAN : 0;
    const across = angle + fan + Math.PI / 2;
    const offset = BARREL_GAP * (i - (rounds - 1) / 2);
    const x = from.x + Math.cos(across) * offset;
    const y = from.y + Math.sin(across) * offset;
    spawnEffect('muzzle', x, y, at.x, at.y);
    spawnEffect('bullet', x, y, at.x, at.y);
  }
}
