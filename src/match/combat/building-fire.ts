import { spawnEffect } from '../effects/pool';
import { samMissileLife } from '../strikes/anti-air-flight';
import { makeMissile } from '../strikes/missile';
import { spawnGrenade, spawnShell } from '../strikes/shells';
import { isPickSeen } from '../vision/automatic-sight';
import { isWorking } from '../world/building-states';
import { BDEF, type BuildingDef, UPGRADE_DATA, type UpgradeDef } from '../world/buildings';
import { type Building, type Entity, getById, getLivingUnit, isAirTarget, type Unit } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { bearing, distSq } from '../world/geometry';
import { combatQuery, combatQueryHostile } from '../world/grids';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import { clock, field, frame } from '../world/state';
import type { UnitDef } from '../world/units';
import { canAttack, getAttackDamage, getAttackRange, isFriend, type Shooter } from './attack-rules';
import { strike } from './beams';
import { doDamage } from './damage';
import { towerMuzzle } from './mounts';
import { getAttackRate, reloadMainGun, reloadStart } from './reload';
import { fireBurst } from './return-fire';
import { RIFLE_SHOT_TYPES, spawnRifleShot } from './rifles';
import { minRangeSq } from './targeting';

/** Seconds between an armed building's searches for a target. */
const LOOK_EVERY = 0.1;

/**
 * Runs a building's weapons for one step: the soldiers in a bunker fire out of it, a loaded tower looks for a target.
 */
export function fireBuilding(building: Building, dt: number): void {
  if (!isWorking(building)) return;
  if (building.garrisoned) {
    if (building.garrisoned.length) fireGarrison(building, building.garrisoned, dt);
    return;
  }
  const { def } = building;
  if (!def.attack || def.manualOnly || (def.needsPower && !building.powered)) return;
  if (building.attackTimer > 0 || clock.gameTime < building.nextScanAt) return;
  building.nextScanAt = clock.gameTime + LOOK_EVERY;
  const fire = def.weapon ? WEAPONS[def.weapon] : fireGuns;
  fire(building, getAttackRange(building));
}

/** How the weapons other than guns fire; `reach` is in px. */
const WEAPONS: Readonly<Record<NonNullable<BuildingDef['weapon']>, (tower: Building, reach: number) => void>> = {
  sam: fireSams,
  coil: fireCoil,
  shell: fireTowerShell,
};

function fireGuns(turret: Building, reach: number): void {
  const target = pickAttacker(turret, reach, false);
  if (!target) return;
  fireBurst(turret, target);
  // The turret searches again as soon as it has reloaded, even if `LOOK_EVERY` isn't over.
  turret.nextScanAt = NEVER;
}

function reloadTower(tower: Building): void {
  reloadStart(tower, 'attackTimer', 1 / getAttackRate(tower));
}

/** The value for the building's level. */
function atLevel(tower: Building, key: 'attack' | 'aoeRadius' | 'shots' | 'chainTargets', otherwise: number): number {
  const levels: Readonly<UpgradeDef> | undefined = UPGRADE_DATA[tower.type];
  return levels?.[key]?.[tower.upgradeLevel - 1] ?? otherwise;
}

/** A foe that attacks the tower comes first, then one that attacks a building of its alliance, then the nearest. */
function pickAttacker(tower: Building, reach: number, needsSight: boolean): Entity | null {
  const reachSq = reach * reach;
  const near = combatQueryHostile(tower.x, tower.y, reach, tower.tk);
  let best: Entity | null = null;
  let bestUrgency = -1;
  let bestSq = 0;
  for (let i = 0; i < near.length; i++) {
    const foe = near[i];
    const dSq = distSq(tower, foe);
    if (dSq > reachSq) continue;
    const urgency = urgencyOf(tower, foe);
    if (urgency < bestUrgency || (urgency === bestUrgency && dSq >= bestSq)) continue;
    if (isFriend(tower, foe) || !canAttack(tower, foe, dSq)) continue;
    if (needsSight && !isPickSeen(tower, foe, dSq)) continue;
    best = foe;
    bestUrgency = urgency;
    bestSq = dSq;
  }
  return best;
}

function urgencyOf(tower: Building, foe: Entity): number {
  if (foe.isBuilding || foe.targetId === null) return 0;
  if (foe.targetId === tower.id) return 2;
  const victim = getById(foe.targetId);
  return victim?.isBuilding && isFriend(tower, victim) ? 1 : 0;
}

// ---------------------------------------------------------------- bunker

/** A soldier's reach is multiplied by this in a bunker. */
const PARAPET = 1.5;
/** A shot leaves the bunker this far from its centre, moved at random by up to this much on each axis, px. */
const LOOPHOLE = 15;
const LOOPHOLE_JITTER = 5;

/** Stands for the soldier who fires out of a bunker: the soldier's type, the bunker's side. */
const marksman: Shooter = { type: 'INFANTRY', side: 'neutral', isBuilding: false, tk: undefined };

/**
 * One query serves the whole garrison until a soldier fires: a shot may change what is near, and overwrites the query's
 * list.
 */
function fireGarrison(bunker: Building, garrison: number[], dt: number): void {
  let near: readonly Entity[] | null = null;
  let nearRadius = 0;
  for (let i = garrison.length - 1; i >= 0; i--) {
    const soldier = getLivingUnit(garrison[i]);
    if (!soldier) {
      garrison.splice(i, 1);
      continue;
    }
    reloadMainGun(soldier, dt);
    const { def } = soldier;
    if (soldier.attackTimer > 0 || !def.attack) continue;
    const reach = getAttackRange(soldier) * PARAPET;
    if (!near || reach > nearRadius) {
      nearRadius = Math.max(reach, widestReach(garrison, i, dt));
      near = combatQueryHostile(bunker.x, bunker.y, nearRadius, bunker.tk);
    }
    const target = pickFromBunker(bunker, soldier, def, reach, near);
    if (!target) continue;
    near = null;
    fireFromBunker(bunker, soldier, def, target);
  }
}

/** The longest reach among those soldiers before index `end` who can fire in this step. */
function widestReach(garrison: readonly number[], end: number, dt: number): number {
  let widest = 0;
  for (let i = 0; i < end; i++) {
    const soldier = getLivingUnit(garrison[i]);
    if (!soldier || soldier.attackTimer - dt > 0 || !soldier.def.attack) continue;
    widest = Math.max(widest, getAttackRange(soldier) * PARAPET);
  }
  return widest;
}

/** The nearest foe that the soldier may hit. */
function pickFromBunker(
  bunker: Building,
  soldier: Unit,
  def: Readonly<UnitDef>,
  reach: number,
  near: readonly Entity[],
): Entity | null {
  marksman.type = soldier.type;
  marksman.side = bunker.side;
  marksman.tk = bunker.tk;
  const tooCloseSq = minRangeSq(def);
  let best: Entity | null = null;
  let bestSq = reach * reach;
  for (let i = 0; i < near.length; i++) {
    const foe = near[i];
    const dSq = distSq(bunker, foe);
    if (dSq > bestSq || (best && dSq === bestSq) || dSq < tooCloseSq) continue;
    if (isFriend(marksman, foe) || !canAttack(marksman, foe, dSq)) continue;
    if (!isPickSeen(bunker, foe, dSq)) continue;
    best = foe;
    bestSq = dSq;
  }
  return best;
}

/** Where the current shot leaves the bunker. */
const loophole = { x: 0, y: 0 };

function fireFromBunker(bunker: Building, soldier: Unit, def: Readonly<UnitDef>, target: Entity): void {
  reloadStart(soldier, 'attackTimer', 1 / getAttackRate(soldier));
  const angle = bearing(bunker, target);
  loophole.x = bunker.x + Math.cos(angle) * LOOPHOLE + (random() * 2 - 1) * LOOPHOLE_JITTER;
  loophole.y = bunker.y + Math.sin(angle) * LOOPHOLE + (random() * 2 - 1) * LOOPHOLE_JITTER;
  const { x, y } = loophole;
  const { x: tx, y: ty } = target;
  const damage = getAttackDamage(soldier, def.attack);
  const isRifle = RIFLE_SHOT_TYPES.has(soldier.type);
  if (!isRifle) spawnEffect('muzzle', x, y, tx, ty);

  if (def.mortarShell) spawnShell(x, y, tx, ty, bunker.side, damage, def.aoeRadius ?? 50, soldier.id);
  else if (def.grenadeThrow) spawnGrenade(x, y, tx, ty, bunker.side, damage, def.aoeRadius ?? 40, soldier.id);
  else if (def.infantryRocket) launchRocket(bunker, soldier, def, target, damage);
  else {
    if (!isRifle || !spawnRifleShot(soldier, target, loophole)) spawnEffect('bullet', x, y, tx, ty);
    doDamage(target, damage, soldier);
    // Guests need the target to draw the tracer.
    hooks.playShot?.(bunker.x, bunker.y, soldier.type, { tx, ty });
    return;
  }
  hooks.playShot?.(bunker.x, bunker.y, soldier.type);
}

const ROCKET_SPEED = 80;

function launchRocket(bunker: Building, soldier: Unit, def: Readonly<UnitDef>, target: Entity, damage: number): void {
  const angle = bearing(loophole, target);
  field.missiles.push(
    makeMissile({
      x: loophole.x,
      y: loophole.y,
      tx: target.x,
      ty: target.y,
      vx: Math.cos(angle) * ROCKET_SPEED,
      vy: Math.sin(angle) * ROCKET_SPEED,
      angle,
      damage,
      aoe: def.aoeRadius ?? 30,
      side: bunker.side,
      smokeTimer: 0,
      age: 0,
      infantryRocket: true,
      speed: ROCKET_SPEED,
      maxSpeed: 320,
      sourceId: soldier.id,
      homeAirId: isAirTarget(target) ? target.id : 0,
    }),
  );
}

// ---------------------------------------------------------------- SAM Tower

interface SamTarget {
  target: Entity | null;
  dSq: number;
  attacksTower: boolean;
}

/** The aircraft in reach of the firing tower. Their records come from the pool and are reused. */
const samTargets: SamTarget[] = [];
const samTargetPool: SamTarget[] = [];

/** How far apart the outermost missiles of a salvo start, px, and how fast each one starts, px/s. */
const SAM_SPREAD = 3.6;
const SAM_SPEED = 40;

/** Spreads the missiles over the aircraft in reach: first those attacking the tower, then the nearest. */
function fireSams(tower: Building, reach: number): void {
  const stock = tower.ammo ?? 0;
  if (stock <= 0) return;
  listAircraft(tower, reach);
  if (samTargets.length === 0) return;
  samTargets.sort(bySamOrder);
  const count = Math.min(atLevel(tower, 'shots', 2), stock);
  for (let i = 0; i < count; i++) {
    const target = samTargets[i % samTargets.length].target!;
    const angle = bearing(tower, target);
    if (i === 0) tower.lastAttackAngle = angle;
    const offset = count > 1 ? (i / (count - 1) - 0.5) * SAM_SPREAD : 0;
    launchSam(tower, target, angle, offset, reach);
  }
  tower.ammo = stock - count;
  // Otherwise the pool would keep dead units in memory.
  for (let i = 0; i < samTargets.length; i++) samTargets[i].target = null;
  samTargets.length = 0;
  reloadTower(tower);
  hooks.playSAMLaunch?.(tower.x, tower.y);
}

function listAircraft(tower: Building, reach: number): void {
  const aircraft = frame.frameAirUnits;
  const reachSq = reach * reach;
  let count = 0;
  for (let i = 0; i < aircraft.length; i++) {
    const unit = aircraft[i];
    const dSq = distSq(tower, unit);
    if (dSq > reachSq || isFriend(tower, unit) || !canAttack(tower, unit, dSq)) continue;
    if (count === samTargetPool.length) samTargetPool.push({ target: null, dSq: 0, attacksTower: false });
    const record = samTargetPool[count];
    record.target = unit;
    record.dSq = dSq;
    record.attacksTower = unit.targetId === tower.id;
    samTargets[count++] = record;
  }
}

function bySamOrder(a: SamTarget, b: SamTarget): number {
  return Number(b.attacksTower) - Number(a.attacksTower) || a.dSq - b.dSq;
}

function launchSam(tower: Building, target: Entity, angle: number, offset: number, reach: number): void {
  const x = tower.x + Math.cos(angle + Math.PI / 2) * offset;
  const y = tower.y + Math.sin(angle + Math.PI / 2) * offset;
  spawnEffect('muzzle', x, y, target.x, target.y);
  field.missiles.push(
    makeMissile({
      x,
      y,
      tx: target.x,
      ty: target.y,
      vx: Math.cos(angle) * SAM_SPEED,
      vy: Math.sin(angle) * SAM_SPEED,
      angle,
      damage: getAttackDamage(tower),
      aoe: 20,
      side: tower.side,
      smokeTimer: 0,
      age: 0,
      fighterMissile: true,
      targetId: target.id,
      speed: SAM_SPEED,
      maxSpeed: 380,
      originX: tower.x,
      originY: tower.y,
      maxRange: reach,
      samMissile: true,
      maxLife: samMissileLife(reach),
      attackerId: tower.id,
      coldLaunch: true,
      ignited: false,
      seeker: 'radar',
    }),
  );
}

// ---------------------------------------------------------------- Tesla Coil

/** How far the lightning jumps from its first target to others, px. */
const CHAIN_PX = 2.5 * TILE;

const hops: Entity[] = [];

function fireCoil(coil: Building, reach: number): void {
  const target = pickAttacker(coil, reach, true);
  if (!target) return;
  const damage = atLevel(coil, 'attack', getAttackDamage(coil));
  strike(coil, coil, target, damage);

  // Collects the other targets first: striking them may cause deaths, which can overwrite the query's list.
  listHops(coil, target, atLevel(coil, 'chainTargets', 0));
  const ends: number[] = [];
  for (let i = 0; i < hops.length; i++) {
    ends.push(hops[i].x, hops[i].y);
    strike(coil, target, hops[i], Math.floor(damage / 2));
  }
  hops.length = 0;
  hooks.playShot?.(coil.x, coil.y, 'TESLA_COIL', { tx: target.x, ty: target.y, c: ends });
  reloadTower(coil);
  coil.lastAttackAngle = bearing(coil, target);
  hooks.playShot?.(coil.x, coil.y, 'TESLA_TANK');
}

function listHops(coil: Building, first: Entity, most: number): void {
  const near = combatQuery(first.x, first.y, CHAIN_PX);
  for (let i = 0; i < near.length && hops.length < most; i++) {
    const foe = near[i];
    if (foe === first || distSq(first, foe) > CHAIN_PX * CHAIN_PX) continue;
    if (!isFriend(coil, foe) && canAttack(coil, foe)) hops.push(foe);
  }
}

// ---------------------------------------------------------------- Artillery Tower

/** Foes within this squared distance of a target, px², count as its crowd. */
const CROWD_SQ = 70 * 70;
/** A unit attacking the tower counts as this many extra foes. */
const SELF_DEFENCE = 5;

/** All foes near the firing tower, listed once and counted around each possible target. */
const atFoes: Entity[] = [];

function fireTowerShell(tower: Building, reach: number): void {
  const target = pickCrowd(tower, reach);
  if (!target) return;
  const def = BDEF[tower.type];
  tower.lastAttackAngle = bearing(tower, target);
  const { x, y } = towerMuzzle(tower);
  spawnEffect('muzzle', x, y, target.x, target.y);
  const damage = atLevel(tower, 'attack', getAttackDamage(tower));
  const splash = atLevel(tower, 'aoeRadius', def.aoeRadius ?? 0);
  const shell = spawnShell(x, y, target.x, target.y, tower.side, damage, splash, tower.id);
  shell.arcH /= 2;
  shell.noFriendlyFire = true;
  tower.recoil = 1;
  reloadTower(tower);
  hooks.playArtilleryTowerShot?.(tower.x, tower.y);
}

/** The target with the most foes around it; if several have as many, the nearest of them. */
function pickCrowd(tower: Building, reach: number): Entity | null {
  const reachSq = reach * reach;
  const near = combatQuery(tower.x, tower.y, reach);
  atFoes.length = 0;
  let best: Entity | null = null;
  let bestWorth = 0;
  let bestSq = 0;
  for (let i = 0; i < near.length; i++) {
    const foe = near[i];
    const dSq = distSq(tower, foe);
    if (dSq > reachSq || isFriend(tower, foe) || !canAttack(tower, foe)) continue;
    if (!isPickSeen(tower, foe, dSq)) continue;
    if (atFoes.length === 0) listFoes(tower, near);
    const worth = crowdAround(foe) + (!foe.isBuilding && foe.targetId === tower.id ? SELF_DEFENCE : 0);
    if (worth < bestWorth || (worth === bestWorth && dSq >= bestSq)) continue;
    best = foe;
    bestWorth = worth;
    bestSq = dSq;
  }
  return best;
}

function listFoes(tower: Building, near: readonly Entity[]): void {
  for (let i = 0; i < near.length; i++) if (!near[i].dead && !isFriend(tower, near[i])) atFoes.push(near[i]);
}

function crowdAround(foe: Entity): number {
  let count = 0;
  for (let i = 0; i < atFoes.length; i++) if (distSq(foe, atFoes[i]) < CROWD_SQ) count++;
  return count;
}
