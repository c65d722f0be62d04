import { BDEF, type BuildingDef, type BuildingType } from '../../../world/buildings';
import type { Entity } from '../../../world/entity';
import type { SideKey } from '../../../world/match-setup';
import type { UnitDef } from '../../../world/units';
import { AI_CALM_RAID_AT, aiCalmTopSide } from '../../calm/grievances';
import { AI_LAUNCHER_TYPES } from '../../economy/building-kinds';
import { aiMissileThreatRecent } from '../../knowledge/sight';
import type { Turn } from '../../turn';

/** Which sides the B-120 and B-2 bombers may attack, and which buildings the B-120 may aim at. */
export interface StrikeDoctrine {
  /** Null means any enemy, false means none for now. */
  sides: ReadonlySet<SideKey> | null | false;
  /** The types of building that may be the centre of a B-120's run; null means any. */
  focus: ReadonlySet<BuildingType> | null;
}

const STRIKE_ANYBODY: StrikeDoctrine = { sides: null, focus: null };

const AI_B120_HIGH_VALUE: ReadonlySet<BuildingType> = new Set<BuildingType>([
  ...AI_LAUNCHER_TYPES,
  'EXPERIMENTAL_FACTORY',
  'AIRFIELD',
  'TECH_CENTER',
  'NUCLEAR_PLANT',
  'COMMAND_CENTER',
]);

/** The threat level at which a side's base is under attack. */
const UNDER_ATTACK = 2;

/**
 * What the bombers may attack now. A turtle uses them only in danger, during its rage attack or against rivals that
 * have harmed it.
 */
export function aiB120Doctrine(t: Turn): StrikeDoctrine {
  const { pDef, now, military, calm } = t;
  if (!pDef.turtle) return STRIKE_ANYBODY;
  const focus = AI_B120_HIGH_VALUE;
  if (aiMissileThreatRecent(t) || military.threatLevel >= UNDER_ATTACK || military.rageCooldownUntil > now)
    return { sides: null, focus };
  const grudges = new Set<SideKey>();
  if (calm.calmRevenge) grudges.add(calm.calmRevenge.side);
  const worst = aiCalmTopSide(calm.grudge, AI_CALM_RAID_AT);
  if (worst) grudges.add(worst);
  return { sides: grudges.size > 0 && grudges, focus };
}

// ---------------------------------------------------------------- anti-air

/**
 * Whether a type fires at aircraft on its own. Launchers don't count, though their `attackType` is `both`: they fire
 * only on orders.
 */
export function aiShootsAir({ attackType, manualOnly }: Readonly<UnitDef | BuildingDef>): boolean {
  return (attackType === 'air' || attackType === 'both') && !manualOnly;
}

/** Whether an anti-air site fires homing missiles, which flares may lure away. */
export function aiMissileAA(a: Entity): boolean {
  if (a.isBuilding) return a.type === 'SAM_TOWER';
  const { fighterMissile, a2a, samDamage, aaBarrageCount } = a.def;
  return Boolean(fighterMissile || a2a || samDamage || aaBarrageCount);
}

/** How far an anti-air site shoots, in tiles. */
export function rangeOf(a: Entity): number {
  return (a.isBuilding ? BDEF[a.type].range : a.def.range) ?? 0;
}
