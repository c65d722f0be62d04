import { isAirBase } from '../air/bases';
import { carrierOnDestroyed } from '../air/re-homing';
import { applyBlastShove } from '../destruction/blast-shove';
import { spawnDeathEffects } from '../destruction/funnel';
import { noteBlast } from '../effects/blasts';
import { spawnNear } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { spawnSplash } from '../effects/splash';
import { garrisonHost } from '../movement/garrison';
import { makeMissile } from '../strikes/missile';
import { invalidateRadarCache } from '../vision/fog';
import {
  type Building,
  type Entity,
  getById,
  getLivingUnit,
  isAirTarget,
  isDived,
  isShadowDrone,
  type Unit,
} from '../world/entity';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceShields } from '../world/peace';
import { cosmeticRandom, random } from '../world/random';
import { type Attacker, DEATH_KIND, type DeathContext } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import { type ResearchKey, researchArmorPct } from '../world/research';
import { cheats, clock, field, match, sides } from '../world/state';
import { statsDamage } from '../world/statistics';
import { markBuildingGrid } from '../world/tiles';
import { LOST, MOURNING } from '../world/tones';
import { FOOT_SOLDIERS } from '../world/type-sets';
import { type MoveType, UDEF, type UnitTable } from '../world/units';
import { watchers } from '../world/watchers';
import { getAttackDamage } from './attack-rules';
import { countDeath, crashSurvivors, leaveCarrier, spendCarriedDeaths } from './death-accounting';
import { fireBack, returnFire } from './return-fire';

/** From `HEAVY_HIT` damage on, a hit flashes and throws more sparks; from `GREAT_HIT` on, it blows off pieces. */
const HEAVY_HIT = 40;
const GREAT_HIT = 80;

/** Seconds that the HUD shows its alert sign after a loss. */
const LOSS_ALERT_SECONDS = 3;

/** The missile that a loaded SCUD launches when it is destroyed. */
const COOK_OFF = { speed: 280, minTiles: 3, moreTiles: 6, damage: 220, aoe: 90 };

/**
 * Every hit in the match goes through here. `dctx` decides how a death looks; without it, a bullet was the cause. Only
 * a torpedo hurts a dived boat.
 */
export function doDamage(
  target: Entity | null | undefined,
  amount: number,
  attacker?: Attacker | null,
  dctx?: DeathContext | null,
  isTorpedo = false,
): void {
  if (!target || target.dead || isShielded(target, attacker, isTorpedo)) return;
  const damage = afterArmour(target, afterWeapon(target, amount, attacker));
  statsDamage(target, damage, attacker);
  target.hp -= damage;
  noteHit(target, damage, attacker, dctx);
  answer(target, damage, attacker);
  if (target.hp > 0 && dctx) applyBlastShove(target, dctx);
  showHit(target, damage);
  if (target.hp <= 0) kill(target, attacker, dctx);
}

function isShielded(target: Entity, attacker: Attacker | null | undefined, isTorpedo: boolean): boolean {
  if (peaceShields(attacker?.side, target) || cheats.godSides.has(target.side)) return true;
  return isDived(target) && !isTorpedo;
}

// ---------------------------------------------------------------- how much

/** Damage factors of some attackers, the same for all their weapons. Other types hurt everything alike. */
const ATTACKER_FACTOR: UnitTable<
  { robotDog: true } | { sniperRifle: true } | { infantryRocket: true; body: 'person' } | { battleshipCannons: true },
  (target: Entity, attacker: Attacker) => number
> = {
  // A Robot Dog's bite hurts people most. If the dog is dead, the damage comes from its explosive charge.
  ROBOT_DOG: (target, dog) => (isSoft(target) ? 2 : dog.dead ? 1 : 0.25),
  SNIPER: (target) => (isSoft(target) ? 1 : 0.1),
  ROCKET_LAUNCHER: (target) => (isSoft(target) ? 0.3 : isAirTarget(target) ? 1.8 : target.isBuilding ? 1 : 1.5),
  BATTLESHIP: (target) => (isAirTarget(target) ? 1.5 : 1),
};

function afterWeapon(target: Entity, amount: number, attacker: Attacker | null | undefined): number {
  const factor = attacker ? (ATTACKER_FACTOR[attacker.type]?.(target, attacker) ?? 1) : 1;
  return factor === 1 ? amount : Math.round(amount * factor);
}

/** Whether the target is a person. A Bastion walks, too, but is a machine. */
export function isSoft(target: Pick<Unit, 'isBuilding' | 'type'> | Pick<Building, 'isBuilding'>): boolean {
  return !target.isBuilding && FOOT_SOLDIERS.has(target.type) && !UDEF[target.type].mechanicalInfantry;
}

const ARMOUR_BY_MOVE: Readonly<Record<MoveType, ResearchKey>> = {
  air: 'aircraftArmor',
  sea: 'shipArmor',
  amphibious: 'shipArmor',
  land: 'vehicleArmor',
};

function afterArmour(target: Entity, amount: number): number {
  if (target.side === 'neutral') return amount;
  const level = sides.techResearch[target.side]?.[armourOf(target)];
  const percent = level ? researchArmorPct(level) : 0;
  return percent > 0 ? Math.round(amount * (1 - percent / 100)) : amount;
}

function armourOf(target: Entity): ResearchKey {
  if (target.isBuilding) return 'buildingArmor';
  return FOOT_SOLDIERS.has(target.type) ? 'infantryArmor' : ARMOUR_BY_MOVE[target.moveType];
}

// ---------------------------------------------------------------- who hears of it

function noteHit(
  target: Entity,
  damage: number,
  attacker: Attacker | null | undefined,
  dctx: DeathContext | null | undefined,
): void {
  target.lastHitTime = clock.animTick;
  if (!target.isBuilding) {
    target.lastHitGT = clock.gameTime;
  } else if (target.side === match.localSide && damage > 0) {
    const from = attacker?.side ?? dctx?.attackerSide ?? null;
    hooks.noteBuildingHit?.(target, target.hp, target.x, target.y, from);
  }
}

/** The target and its side react to the attacker, or to the bunker or vehicle that the attacker fires from. */
function answer(target: Entity, damage: number, attacker: Attacker | null | undefined): void {
  if (!attacker) return;
  const foe = attacker.dead || attacker.state !== 'garrisoned' ? attacker : garrisonHost(attacker);
  watchers.entityHit?.(target, damage, attacker, foe ?? attacker);
  if (!foe || foe.dead || target.hp <= 0) return;
  if (target.isBuilding) fireBack(target, foe);
  else returnFire(target, foe);
}

// ---------------------------------------------------------------- what is seen of it

export function showHit(target: Entity, damage: number): void {
  const { x, y } = target;
  spawnEffect('hit', x, y, undefined, undefined, Math.round(damage));
  for (let i = damage > HEAVY_HIT ? 2 : 1; i > 0; i--) spawnNear('spark', x, y, 4);
  if (damage >= GREAT_HIT) {
    noteBlast(x, y);
    spawnNear('explosion', x, y, 3);
    for (let i = 0; i < 3; i++) spawnEffect('debris', x, y);
    triggerScreenShake(2, 0.15, x, y);
  } else if (damage >= HEAVY_HIT) {
    spawnNear('muzzle', x, y, 2);
  }
  if (!target.isBuilding && target.moveType === 'sea') splashAtHull(target, damage);
}

function splashAtHull(ship: Unit, damage: number): void {
  const angle = cosmeticRandom() * Math.PI * 2;
  const hullPx = ship.def.ring * 0.75;
  const size = damage >= GREAT_HIT ? 'large' : damage >= HEAVY_HIT ? 'medium' : 'small';
  spawnSplash(ship.x + Math.cos(angle) * hullPx, ship.y + Math.sin(angle) * hullPx, size);
}

// ---------------------------------------------------------------- death

/**
 * Doesn't check for victory: that check uses the buildings listed when the frame began, so only the next frame notices.
 */
function kill(target: Entity, attacker: Attacker | null | undefined, dctx: DeathContext | null | undefined): void {
  target.hp = 0;
  target.dead = true;
  target.deathKind = dctx?.kind ?? DEATH_KIND.BULLET;
  target.deathCtx = dctx ?? null;
  if (target.creature?.civName) mourn(target.creature.civName);
  countDeath(target, attacker);
  if (target.isBuilding) leaveGround(target, attacker, dctx);
  else if (target.def.mobileRadar && target.deployed) invalidateRadarCache();
  else if (isShadowDrone(target)) watchers.shadowDroneShotDown?.(target, attacker ?? null);
  spawnDeathEffects(target, dctx);
  if (!target.isBuilding) takeAlong(target, attacker, dctx);
  if (target.side === match.localSide) reportLoss(target);
}

/** The two civilians of every map get last words of their own. */
const LAST_WORDS: Readonly<Record<string, string>> = {
  Ommet: 'Ommet has fallen... A true commander, gone too soon. Rest in peace, soldier.',
  Varlo: 'Varlo is down... The legend has been lost. The battlefield weeps today.',
};

function mourn(name: string): void {
  const text = LAST_WORDS[name] ?? `${name} has been killed... A tragic loss.`;
  hooks.showNotification?.(text, MOURNING, 8000);
  if (match.isMultiplayer) hooks.announceInChat?.(text);
}

function leaveGround(
  building: Building,
  attacker: Attacker | null | undefined,
  dctx: DeathContext | null | undefined,
): void {
  markBuildingGrid(building, false);
  invalidateRadarCache();
  if (building.garrisoned) buryGarrison(building.garrisoned, attacker);
  if (isAirBase(building)) carrierOnDestroyed(building, dctx ?? null, attacker ?? null);
}

/** The soldiers die under the rubble, whatever destroyed the bunker. */
function buryGarrison(garrison: number[], attacker: Attacker | null | undefined): void {
  for (const id of garrison) {
    const soldier = getLivingUnit(id);
    if (!soldier) continue;
    soldier.hp = 0;
    soldier.dead = true;
    countDeath(soldier, attacker);
    spawnDeathEffects(soldier);
    leaveCarrier(soldier);
  }
  garrison.length = 0;
}

/** Kills what a destroyed unit carries, and sets off a SCUD's loaded missile. */
function takeAlong(unit: Unit, attacker: Attacker | null | undefined, dctx: DeathContext | null | undefined): void {
  if (unit.scudLoaded) cookOff(unit);
  if (unit.drones) {
    spendCarriedDeaths(unit.drones.droneIds, dctx, attacker);
    unit.drones.droneIds.length = 0;
  }
  if (unit.cargo) {
    crashSurvivors(unit);
    spendCarriedDeaths(unit.cargo, dctx, attacker);
    unit.cargo.length = 0;
  }
  if (isAirBase(unit)) carrierOnDestroyed(unit, dctx ?? null, attacker ?? null);
  if (unit.carrierId !== null) leaveDroneCarrier(unit);
}

/** The missile of a destroyed SCUD flies to a random place. It has no attacker, so no unit earns a rank by it. */
function cookOff(scud: Unit): void {
  const { def } = scud;
  const angle = random() * Math.PI * 2;
  const distance = (COOK_OFF.minTiles + random() * COOK_OFF.moreTiles) * TILE;
  field.missiles.push(
    makeMissile({
      x: scud.x,
      y: scud.y,
      tx: scud.x + Math.cos(angle) * distance,
      ty: scud.y + Math.sin(angle) * distance,
      vx: Math.cos(angle) * COOK_OFF.speed,
      vy: Math.sin(angle) * COOK_OFF.speed,
      angle,
      side: scud.side,
      damage: getAttackDamage(scud, def.attack || COOK_OFF.damage),
      aoe: def.aoeRadius ?? COOK_OFF.aoe,
      smokeTimer: 0,
      age: 0,
    }),
  );
  spawnEffect('muzzle', scud.x, scud.y);
  hooks.playMissileLaunch?.(scud.x, scud.y);
}

function leaveDroneCarrier(drone: Unit): void {
  const drones = getById(drone.carrierId)?.drones?.droneIds;
  const place = drones ? drones.indexOf(drone.id) : -1;
  if (place >= 0) drones!.splice(place, 1);
}

/** Tells the player that a unit or building of his was destroyed there. */
export function reportLoss({ x, y }: Readonly<Point>): void {
  hooks.showNotification?.('Unit/building lost!', LOST);
  if (clock.alertTimer <= 0) hooks.playUI?.('alert');
  clock.alertTimer = LOSS_ALERT_SECONDS;
  hooks.noteBaseAlert?.(x, y);
}
