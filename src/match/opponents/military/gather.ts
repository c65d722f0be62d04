import type { Unit } from '../../world/entity';
import { match } from '../../world/state';
import { UDEF } from '../../world/units';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiAirReady } from './unit-roles';
import { isCommitted, isFreeForWaves } from './wave-orders';

/** Why units are gathered. */
type Sortie = 'wave' | 'rush' | 'allIn' | 'nukeFollowUp' | 'nukePush' | 'congestion' | 'rage';

/** What a sortie takes besides the combat units that every sortie takes. */
interface GatherRules {
  airPatrol?: boolean;
  ships?: boolean;
  shadowDrones?: boolean;
  /** Medics and scouts. */
  helpers?: boolean;
  /** Aircraft that are refuelling or flying home. They will be ready, since the force leaves a little later. */
  unreadyAircraft?: boolean;
  /** At most this many engineers; the others go on building. */
  engineers: number;
}

const RULES: Readonly<Record<Sortie, GatherRules>> = {
  wave: { engineers: 2, helpers: true, unreadyAircraft: true },
  rush: { engineers: 0, helpers: true, airPatrol: true },
  allIn: { engineers: 2, helpers: true, airPatrol: true },
  nukeFollowUp: { engineers: 2, helpers: true },
  nukePush: { engineers: 2, helpers: true, airPatrol: true },
  congestion: { engineers: Number.POSITIVE_INFINITY, helpers: true, airPatrol: true, ships: true, shadowDrones: true },
  rage: { engineers: 0 },
};

/** The units among `source` that a sortie may take, in their order. */
export function gather(t: Turn, source: readonly Unit[], sortie: Sortie): Unit[] {
  const rules = RULES[sortie];
  const force: Unit[] = [];
  let engineers = 0;
  for (const unit of source) {
    if (!isTakenBy(t, rules, unit)) continue;
    if (unit.type === 'ENGINEER' && ++engineers > rules.engineers) continue;
    force.push(unit);
  }
  return force;
}

function isTakenBy(t: Turn, rules: GatherRules, unit: Unit): boolean {
  const { type } = unit;
  if (type === 'SPY_DRONE' || type === 'RAPIER') return false;
  if (type === 'SHADOW_DRONE' && !rules.shadowDrones) return false;
  if ((type === 'MEDIC' || type === 'SCOUT') && !rules.helpers) return false;
  const { moveType } = UDEF[type];
  if (moveType === 'sea' && !rules.ships && !isSeaWar(t)) return false;
  // The Newbie sends no aircraft between islands: they would reach a beginner's base long before the ground troops.
  if (moveType === 'air' && match.islandMaps && t.pDef.staysSmall) return false;
  if (notesOn(unit).escorting !== null) return false;
  if (t.military.airPatrolIds.has(unit.id) && !rules.airPatrol) return false;
  return isFreeForWaves(unit) && (rules.unreadyAircraft || aiAirReady(unit)) && !isCommitted(unit);
}

/** Whether ships join the waves, as they do between islands. A turtle's fleet sails only with its rage wave. */
export function isSeaWar(t: Turn): boolean {
  return match.islandMaps && !t.pDef.turtle;
}
