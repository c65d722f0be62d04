import type { BuildingType } from '../../world/buildings';
import type { Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import type { UnitDef } from '../../world/units';
import { isInRuins } from '../defeat';
import type { Turn } from '../turn';
import type { AIIntel, ArmyCategory, ArmyMix, IntelPassCount, IntelSideRecord, KnownBuilding } from './memory';

/*
 * What an opponent believes about its rivals. Its strategy uses these beliefs and not the real map, so scouting
 * matters. A rival's army that hasn't been seen for a long time is believed to be as large as the opponent's own.
 */

/** A known building that hasn't been seen for this many seconds counts as half a building. */
const INTEL_FRESH_S = 180;
/**
 * For this many seconds, the size of a sighted army is believed. Within this many more, the belief drifts to the size
 * of the opponent's own army.
 */
const INTEL_ARMY_HOLD_S = 120;
const INTEL_ARMY_DRIFT_S = 120;
/** The weight of one pass in the remembered mix of a rival's army. */
const INTEL_MIX_ALPHA = 0.3;
/** A pass that sees fewer units than believed lowers the belief by this share of the difference. */
const INTEL_GLIMPSE_PULL = 0.02;
/** From this many known launchers on, the missile threat is 1, its maximum. */
const INTEL_MISSILE_FULL = 6;

const INTEL_CATEGORIES: readonly ArmyCategory[] = ['air', 'naval', 'armor', 'infantry', 'arty'];

/** A land unit with at least this range, in tiles, counts as artillery, whatever it fires. */
const ARTILLERY_RANGE = 20;

type CountedField = 'shields' | 'aa' | 'derricks' | 'launchers';

/** What a known building counts as. */
const COUNTED_AS: { readonly [type in BuildingType]?: CountedField } = {
  MISSILE_SHIELD: 'shields',
  AA_TURRET: 'aa',
  SAM_TOWER: 'aa',
  OIL_DERRICK: 'derricks',
  MISSILE_LAUNCHER: 'launchers',
  SHADOW_LAUNCHER: 'launchers',
  TACTICAL_LAUNCHER: 'launchers',
};

/** The building types that an opponent with `intel: 'partial'` knows exactly, even in fog. */
export const INTEL_PARTIAL_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'MISSILE_LAUNCHER',
  'SHADOW_LAUNCHER',
  'TACTICAL_LAUNCHER',
  'MISSILE_SHIELD',
  'AA_TURRET',
  'SAM_TOWER',
]);

// ---------------------------------------------------------------- a sighting pass

/** Gets the beliefs ready for a sighting pass. */
export function aiIntelBeginPass({ knowledge }: Turn): AIIntel {
  knowledge.intel ??= { sides: new Map(), seen: new Set(), counts: new Map() };
  const { seen, counts } = knowledge.intel;
  seen.clear();
  for (const count of counts.values()) {
    count.n = 0;
    for (const category of INTEL_CATEGORIES) count[category] = 0;
  }
  return knowledge.intel;
}

/** Counts one enemy unit in the running pass. */
export function aiIntelSeeUnit(intel: AIIntel, u: Unit): void {
  if (intel.seen.has(u.id)) return;
  intel.seen.add(u.id);
  const category = aiIntelCategory(u.def);
  if (!category) return;
  let count = intel.counts.get(u.side);
  if (!count) {
    count = { n: 0, ...emptyMix() };
    intel.counts.set(u.side, count);
  }
  count.n++;
  count[category]++;
}

/** The part of an army that a type belongs to; null for wildlife, civilians, Mini Drones and Shadow Drones. */
function aiIntelCategory(def: Readonly<UnitDef>): ArmyCategory | null {
  if (def.critter || !def.from || def.from === 'NONE') return null;
  if (def.moveType === 'air') return 'air';
  if (def.moveType !== 'land') return 'naval';
  if (def.artShell || def.mortarShell || def.scudMissile || def.range >= ARTILLERY_RANGE) return 'arty';
  return def.from === 'BARRACKS' ? 'infantry' : 'armor';
}

/**
 * Corrects the beliefs with what the pass has seen. If it saw no unit of a side, the belief about that side stays as it
 * was.
 */
export function aiIntelEndPass(intel: AIIntel, now: number, ownArmy: number): void {
  for (const [side, count] of intel.counts) {
    if (count.n === 0) continue;
    let record = intel.sides.get(side);
    if (!record) {
      record = { army: 0, armyT: 0, passes: 0, mix: emptyMix() };
      intel.sides.set(side, record);
    }
    const prior = aiIntelBelief(record, ownArmy, now);
    record.army = count.n >= prior ? count.n : prior - (prior - count.n) * INTEL_GLIMPSE_PULL;
    record.armyT = now;
    learnMix(record, count);
    record.passes++;
  }
}

/** The first sighting sets the mix, later ones correct it. */
function learnMix({ mix, passes }: IntelSideRecord, count: IntelPassCount): void {
  const weight = passes === 0 ? 1 : INTEL_MIX_ALPHA;
  for (const category of INTEL_CATEGORIES) mix[category] += weight * (count[category] / count.n - mix[category]);
}

function emptyMix(): ArmyMix {
  return { air: 0, naval: 0, armor: 0, infantry: 0, arty: 0 };
}

// ---------------------------------------------------------------- armies

/** The believed size of a rival's army, and its mix; the mix is null if the army was never seen. */
export function aiIntelSideArmy(
  { now, knowledge }: Turn,
  rival: SideKey,
  ownArmy: number,
): { est: number; mix: ArmyMix | null } {
  const record = knowledge.intel?.sides.get(rival);
  return { est: Math.round(aiIntelBelief(record, ownArmy, now)), mix: record?.passes ? record.mix : null };
}

function aiIntelBelief(record: IntelSideRecord | undefined, ownArmy: number, now: number): number {
  if (!record?.passes) return ownArmy;
  const drift = (now - record.armyT - INTEL_ARMY_HOLD_S) / INTEL_ARMY_DRIFT_S;
  return record.army + (ownArmy - record.army) * Math.min(1, Math.max(0, drift));
}

/**
 * The largest share of aircraft, of ships and of armour in any side's army, and the threat of `launchers`; all from 0
 * to 1.
 */
export function aiIntelThreatProfile(
  { knowledge }: Turn,
  sides: readonly SideKey[],
  launchers: number,
): { air: number; naval: number; armor: number; missile: number } {
  const profile = { air: 0, naval: 0, armor: 0, missile: Math.min(1, launchers / INTEL_MISSILE_FULL) };
  for (const side of sides) {
    const mix = knowledge.intel?.sides.get(side)?.mix;
    if (!mix) continue;
    profile.air = Math.max(profile.air, mix.air);
    profile.naval = Math.max(profile.naval, mix.naval);
    profile.armor = Math.max(profile.armor, mix.armor);
  }
  return profile;
}

// ---------------------------------------------------------------- buildings

/** What an opponent knows of all enemy buildings together; old sightings count half. */
interface IntelBuildingSummary {
  shields: number;
  aa: number;
  derricks: number;
  launchers: number;
  total: number;
  positions: KnownBuilding[];
}

/** Sums up the known enemy buildings. */
export function aiIntelBuildings(t: Turn): IntelBuildingSummary {
  const { side, now, knowledge } = t;
  const isInformed = t.pDef.intel === 'partial';
  const sum: IntelBuildingSummary = { shields: 0, aa: 0, derricks: 0, launchers: 0, total: 0, positions: [] };
  for (const known of knowledge.knownEnemyBldgMap.values()) {
    if (isInRuins(known.side)) continue;
    const weight = now - known.time <= INTEL_FRESH_S ? 1 : 0.5;
    sum.total += weight;
    sum.positions.push(known);
    const counted = COUNTED_AS[known.type];
    if (counted && !(isInformed && INTEL_PARTIAL_TYPES.has(known.type))) sum[counted] += weight;
  }
  if (isInformed) countExactly(sum, side);
  // Half a building is rounded up to 1, so that 0 always means that none is known.
  for (const key of ['shields', 'aa', 'derricks', 'launchers', 'total'] as const) sum[key] = Math.round(sum[key]);
  return sum;
}

function countExactly(sum: IntelBuildingSummary, side: SideKey): void {
  for (const building of frame.frameBuildings) {
    const { type } = building;
    const counted = COUNTED_AS[type];
    if (!counted || !INTEL_PARTIAL_TYPES.has(type) || building.constructing || areAllies(side, building.side)) continue;
    if (isInRuins(building.side)) continue;
    if (type !== 'MISSILE_SHIELD' || building.powered) sum[counted]++;
  }
}
