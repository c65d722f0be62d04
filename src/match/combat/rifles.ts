import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import type { BuildingType } from '../world/buildings';
import type { Building, Entity, Unit } from '../world/entity';
import { bearing, distBetween } from '../world/geometry';
import { hooks } from '../world/hooks';
import type { Point } from '../world/records/geometry';
import type { UnitType } from '../world/units';
import { canAttack } from './attack-rules';
import { doDamage, isSoft } from './damage';
import { SOL_GUNPOSE, SOL_VIEWPOSE, SOLDIER_STANCES, soldierStance } from './soldier-pose';

/*
 * Shots that start at the muzzle of the weapon as it is drawn, not in the middle of the unit. Guests draw them with the
 * same functions.
 */

/** Types whose shots are drawn as a flash, a glint and a hit. */
export const RIFLE_SHOT_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>(['INFANTRY', 'RANGER']);

/** The glint's speed, px/s, and its shortest flight, seconds. */
const RIFLE_GLINT_SPEED = 1500;
const SHORTEST_FLIGHT = 0.03;

/** Offset of the barrel's tip from the firing hand, in px: `x` along the barrel, `y` across it. */
const SOL_MUZZLE_TIP: { readonly [type in UnitType | BuildingType]?: Readonly<Point> } = {
  INFANTRY: { x: 6.1, y: -0.05 },
  RANGER: { x: 7.4, y: -0.05 },
};

/**
 * How far from the target's middle a shot may hit: px on soldiers, px on vehicles, and a share of a building's shorter
 * side.
 */
const SOFT_SCATTER = 2.5;
const HARD_SCATTER = 7;
const BUILDING_SCATTER = 0.3;

type Soldier = Pick<Entity, 'x' | 'y' | 'type' | 'facingAngle'>;
/** The target of a shot. A guest that can't find the entity itself passes a stand-in at the same place. */
export type Struck = Pick<Unit, 'x' | 'y' | 'type' | 'isBuilding'> | Building;

/** Draws a rifleman's shot; returns false if the shooter is no rifleman. In a bunker, `muzzle` is the loophole. */
export function spawnRifleShot(
  shooter: Soldier,
  target: Struck,
  muzzle: Readonly<Point> = soldierMuzzle(shooter),
): boolean {
  if (!RIFLE_SHOT_TYPES.has(shooter.type)) return false;
  const isFlesh = isSoft(target);
  const scatter = scatterOn(target, isFlesh);
  const hit = {
    x: nearby(target.x, scatter),
    y: nearby(target.y - (isFlesh ? 3.5 : 1), scatter),
  };
  const flight = Math.max(SHORTEST_FLIGHT, distBetween(muzzle, hit) / RIFLE_GLINT_SPEED);

  const flash = spawnEffect('rifleFlash', muzzle.x, muzzle.y, hit.x, hit.y);
  if (flash) flash.angle = bearing(muzzle, hit);
  const glint = spawnEffect('rifleGlint', muzzle.x, muzzle.y, hit.x, hit.y);
  if (glint) glint.maxLife = flight;
  const impact = spawnEffect(isFlesh ? 'rifleHit' : 'rifleSpark', hit.x, hit.y);
  if (impact) {
    // The hit shows when the glint has arrived.
    impact.age = -flight;
    impact.angle = bearing(hit, muzzle);
  }
  return true;
}

function scatterOn(target: Struck, isFlesh: boolean): number {
  if (isFlesh) return SOFT_SCATTER;
  return target.isBuilding ? BUILDING_SCATTER * Math.min(target.w, target.h) : HARD_SCATTER;
}

/** Where the tip of a rifleman's barrel is drawn. For any other type, its middle. */
export function soldierMuzzle(soldier: Soldier): Point {
  const tip = SOL_MUZZLE_TIP[soldier.type];
  if (!tip) return { x: soldier.x, y: soldier.y };
  const { view, mirror } = SOLDIER_STANCES[soldierStance(soldier.facingAngle)];
  const hand = SOL_VIEWPOSE[view];
  const carried = SOL_GUNPOSE[soldier.type as UnitType];
  const cos = Math.cos(hand.rot + (carried?.rot ?? 0));
  const sin = Math.sin(hand.rot + (carried?.rot ?? 0));
  return {
    x: soldier.x + mirror * (hand.x + tip.x * cos - tip.y * sin),
    y: soldier.y + hand.y + (carried?.dy ?? 0) + tip.x * sin + tip.y * cos,
  };
}

// ---------------------------------------------------------------- Bastion

/**
 * Where a Bastion's barrels end, in px from its middle: ahead, to each side, and up. `depth` shortens distances on the
 * ground in the vertical direction of the screen.
 */
const BASTION_GUNS = { ahead: 24, aside: 11, depth: 0.65, height: 19.5 };

/** The ends of a Bastion's two barrels. */
export function bastionMuzzles(e: Pick<Entity, 'x' | 'y' | 'facingAngle'>): [Point, Point] {
  return [bastionMuzzle(e, -BASTION_GUNS.aside), bastionMuzzle(e, BASTION_GUNS.aside)];
}

function bastionMuzzle({ x, y, facingAngle }: Pick<Entity, 'x' | 'y' | 'facingAngle'>, side: number): Point {
  const { ahead, depth, height } = BASTION_GUNS;
  const cos = Math.cos(facingAngle);
  const sin = Math.sin(facingAngle);
  return { x: x + ahead * cos - side * sin, y: y + (ahead * sin + side * cos) * depth - height };
}

/** Fires both guns of a Bastion once; `damage` is the sum of both. */
export function fireBastion(e: Unit, target: Entity, damage: number): void {
  if (e.dead || !canAttack(e, target)) return;
  e.facingAngle = bearing(e, target);
  showVolley(e, target);
  doDamage(target, damage, e);
  // The Bastion may turn before a guest hears of the shot, so its bearing is sent along.
  hooks.playShot?.(e.x, e.y, e.type, { tx: target.x, ty: target.y, a: e.facingAngle });
}

/** Draws a shot from each barrel. */
export function showVolley(from: Pick<Entity, 'x' | 'y' | 'facingAngle'>, at: Readonly<Point>): void {
  for (const muzzle of bastionMuzzles(from)) {
    spawnEffect('muzzle', muzzle.x, muzzle.y, at.x, at.y);
    spawnEffect('bullet', muzzle.x, muzzle.y, at.x, at.y);
  }
}
