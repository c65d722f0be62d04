import { stealthBlocks } from '../vision/stealth';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../world/buildings';
import {
  type Building,
  type Entity,
  isAirTarget,
  isDived,
  isShadowDrone,
  isStray,
  isSubmarine,
  type Unit,
} from '../world/entity';
import { distBetween } from '../world/geometry';
import { type SideKey, TILE } from '../world/match-setup';
import { peaceActive } from '../world/peace';
import type { SubmarineGear } from '../world/records/submarine-gear';
import { researchRangeMult } from '../world/research';
import { sides } from '../world/state';
import { areAllies } from '../world/teams';
import { subTorpedoWaterAt } from '../world/tiles';
import { type AttackType, type MoveType, UDEF, type UnitDef, type UnitType } from '../world/units';

/** An attacker: an entity, or a record that stands for one, such as a soldier in a bunker. */
export interface Shooter {
  type: UnitType | BuildingType;
  side: SideKey;
  isBuilding: boolean;
  tk?: number | undefined;
  subSurfaced?: boolean;
  subDivePhase?: string | null;
  submarine?: Readonly<Pick<SubmarineGear, 'torpLoaded'>> | null;
}

/** For each attack type, the move types of the targets that it can hit. */
const REACHES: Readonly<Record<AttackType, ReadonlySet<MoveType>>> = {
  land: new Set<MoveType>(['land', 'sea', 'amphibious']),
  air: new Set<MoveType>(['air']),
  sea: new Set<MoveType>(['sea', 'amphibious']),
  both: new Set<MoveType>(['land', 'sea', 'amphibious', 'air']),
  none: new Set<MoveType>(),
};

/** Share of its table damage and hit points that a unit gains with each rank. */
const VET_BONUS = 0.15;

/** Tiles that each level of Targeting Optics adds to a unit's reach. */
const OPTICS_TILES = 0.5;

/**
 * True when the attacker may engage the target. `dSq` is the squared distance between them. Without it, stealth isn't
 * checked.
 */
export function canAttack(attacker: Shooter, target: Entity | null | undefined, dSq?: number): boolean {
  if (!target || target.dead) return false;
  if (dSq !== undefined && stealthBlocks(target, dSq)) return false;
  if (isOutOfTheFight(target) || isFriend(attacker, target) || peaceActive()) return false;
  return attacker.isBuilding ? towerReaches(attacker, target) : unitReaches(attacker, target);
}

/**
 * Units that are parked on a base or inside something can't be attacked themselves; civilians and animals are never
 * targets.
 */
function isOutOfTheFight(target: Entity): boolean {
  if (target.state === 'docked' || target.state === 'garrisoned') return true;
  return isStray(target);
}

/** Entities carry this frame's alliance in `tk`, which spares a slower look-up; new ones have none yet. */
export function isFriend(attacker: Shooter, target: Entity): boolean {
  if (attacker.tk === undefined || target.tk === undefined) return areAllies(attacker.side, target.side);
  return attacker.tk === target.tk || attacker.tk === 0 || target.tk === 0;
}

function towerReaches(tower: Shooter, target: Entity): boolean {
  const def = BDEF[tower.type as BuildingType];
  if (!def || def.attackType === 'none') return false;
  if (isSubmarine(target)) {
    if (target.subDivePhase || !target.subSurfaced) return false;
    return def.attackType !== 'air';
  }
  // A tower's gun can't be aimed at a drone that flies low over it. The soldiers in a bunker can aim theirs.
  if (isShadowDrone(target) && !aimsAtAircraft(def.attackType)) return !def.attack;
  return REACHES[def.attackType].has(surfaceOf(target));
}

function unitReaches(unit: Shooter, target: Entity): boolean {
  const def = UDEF[unit.type as UnitType];
  if (!def || def.attackType === 'none') return false;
  const surface = surfaceOf(target);
  const firesTorpedoes = def.torpedoDrop || (def.subDive && !unit.subSurfaced);
  if (firesTorpedoes && surface === 'amphibious' && !subTorpedoWaterAt(target.x, target.y)) return false;
  if (def.subDive && unit.subDivePhase) return false;
  if (def.torpMag && !unit.subSurfaced && unit.submarine?.torpLoaded === 0) return false;
  if (isSubmarine(target)) {
    if (target.subDivePhase) return false;
    if (!target.subSurfaced && !hasTorpedoes(def)) return false;
  }
  if (def.subDive && unit.subSurfaced) return surfacedBoatReaches(def, target, surface);
  if (isSubmarine(target) && target.subSurfaced) return def.attackType !== 'air';
  if (isShadowDrone(target) && !aimsAtAircraft(def.attackType)) return reachesLowDrone(unit, def);
  return REACHES[def.attackType].has(surface);
}

/** What a target moves on, or stands on. */
function surfaceOf(target: Entity): MoveType {
  if (target.isBuilding) return target.def.onSeaOil ? 'sea' : 'land';
  return target.def.moveType;
}

/** A dived boat can be hit only with torpedoes. */
function hasTorpedoes(def: Readonly<UnitDef>): boolean {
  return Boolean(def.torpedoDrop || def.subDive || def.destroyerBarrage);
}

/** A surfaced submarine has only its missiles. They can't hit aircraft or ships; those of a Zeus can hit ships. */
function surfacedBoatReaches(def: Readonly<UnitDef>, target: Entity, surface: MoveType): boolean {
  if (surface === 'air') return false;
  if (def.zeusSub) return zeusCanTarget(target);
  return target.isBuilding || surface !== 'sea';
}

function aimsAtAircraft(attackType: AttackType): boolean {
  return attackType === 'air' || attackType === 'both';
}

/** The Shadow Drone flies so low that most ground weapons can be aimed at it. Artillery, bombs and torpedoes can't. */
function reachesLowDrone(unit: Shooter, def: Readonly<UnitDef>): boolean {
  if (isIndirectFire(def)) return false;
  return !(def.robotDog || def.bombDrop || def.torpedoDrop || def.deathrayBeam || (def.subDive && !unit.subSurfaced));
}

/** Weapons that fire at a place, not at a unit. */
function isIndirectFire(def: Readonly<UnitDef>): boolean {
  return Boolean(def.artShell || def.mortarShell || def.rocketSalvo || def.scudMissile || def.minRange);
}

/** True for hulls whose main guns can't fire at the target because it is an aircraft; their other mounts can. */
export function gunsSkipAir(e: Entity, t: Entity): boolean {
  if (e.isBuilding || !isAirTarget(t)) return false;
  const { def } = e;
  return Boolean(def.megaTank || def.battleshipCannons || def.dreadnought);
}

/** Whether a ship can hit the target only with torpedoes, which never leave the water. */
export function needsTorpedo(ship: Unit, target: Entity): boolean {
  if (ship.moveType !== 'sea') return false;
  return ship.submarine ? !ship.subSurfaced : ship.def.destroyerBarrage === true && isDived(target);
}

/** A torpedo's way is tested for land in steps of this length, px: about what it covers in two frames. */
const BANK_STEP = 4;

/** Whether a ship's torpedo would run ashore on its way to the target. */
export function isBehindBank(ship: Unit, target: Entity): boolean {
  if (!needsTorpedo(ship, target)) return false;
  const steps = Math.ceil(distBetween(ship, target) / BANK_STEP);
  const dx = (target.x - ship.x) / steps;
  const dy = (target.y - ship.y) / steps;
  for (let i = 1; i < steps; i++) if (!subTorpedoWaterAt(ship.x + dx * i, ship.y + dy * i)) return true;
  return false;
}

// ---------------------------------------------------------------- reach and cadence

/** Reach in px. */
export function getAttackRange(e: Entity): number {
  if (e.isBuilding) {
    const { def } = e;
    const grows = def.attack && !def.manualOnly;
    return (grows ? tilesAtLevel(e) : (def.range ?? 0)) * TILE * towerRangeMult(e);
  }
  const range = e.def.rocketSalvo ? e.range * researchRangeMult(e.side, 'himarsRange') : e.range;
  return e.def.robotDog ? range : range + opticsLevel(e.side) * OPTICS_TILES * TILE;
}

/** Reach in px as the range ring and the info panel show it, even for buildings that never fire on their own. */
export function turretRangePx(e: Building): number {
  return tilesAtLevel(e) * TILE * towerRangeMult(e);
}

function tilesAtLevel(e: Building): number {
  const byLevel = UPGRADE_DATA[e.type]?.range;
  if (!byLevel) return e.def.range ?? 0;
  return byLevel[Math.min(Math.max(e.upgradeLevel, 1), byLevel.length) - 1];
}

function towerRangeMult(e: Building): number {
  return e.def.weapon === 'sam' ? researchRangeMult(e.side, 'samRange') : 1;
}

function opticsLevel(side: SideKey): number {
  return side === 'neutral' ? 0 : (sides.techResearch[side]?.targetingOptics ?? 0);
}

// ---------------------------------------------------------------- damage figures

/** The factor that a unit's rank gives its damage and its hit points. */
export function vetMult(e: { vetLevel: number } | null | undefined): number {
  return 1 + VET_BONUS * (e?.vetLevel ?? 0);
}

/** A second weapon's damage at the unit's rank. The main weapon's `attack` already includes the rank. */
export function vetDamage(e: Unit, base: number | undefined): number {
  return Math.round((base ?? 0) * vetMult(e));
}

/** Damage of the main weapon. */
export function getAttackDamage(
  e: { type: UnitType | BuildingType; isBuilding: boolean; attack?: number } | null | undefined,
  fallback = 0,
): number {
  if (!e) return fallback;
  if (e.isBuilding) return BDEF[e.type as BuildingType].attack ?? fallback;
  return e.attack ?? UDEF[e.type as UnitType].attack;
}

/** Whether a missile for surface targets can be aimed at the entity. It can't hit aircraft or dived submarines. */
export function zeusCanTarget(t: Entity | null | undefined): boolean {
  if (!t || t.dead) return false;
  if (t.isBuilding) return true;
  if (isSubmarine(t)) return t.subSurfaced;
  return t.def.moveType !== 'air';
}

/** True for types with a weapon that can be fired at a place; the others would only walk there. */
export function attackGroundCapable(ud: Readonly<UnitDef> | null | undefined): boolean {
  if (!ud) return false;
  return Boolean(
    ud.scudMissile ||
      ud.rocketSalvo ||
      ud.subDive ||
      ud.spiderMissile ||
      ud.artShell ||
      ud.mortarShell ||
      ud.grenadeThrow ||
      (ud.bombDrop && ud.fixedWing && !ud.carpetBomb),
  );
}
